/**
 * A searchable list of things to do or to choose: search field, list, groups, items. The list hides the items that the
 * typed text doesn't match; ↑ ↓ move, Enter chooses.
 */
import { Autocomplete as Base } from '@base-ui/react/autocomplete';
import { Search } from 'lucide-react';
import {
  createContext,
  use,
  useCallback,
  useLayoutEffect,
  useMemo,
  useState,
  type ComponentProps,
  type ReactNode,
} from 'react';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '../class-names';
import { Kbd } from '../controls/kbd';
import { Dialog, DialogContent, DialogTitle } from './dialog';

/**
 * What Command shares with the parts inside it. The text and the filter switch go down to the
 * items; the count comes back up, because each item in sight enlists itself and CommandEmpty reads
 * the sum.
 */
interface CommandList {
  search: string;
  filters: boolean;
  /**
   * Counts the mounted ListedItems, not the items given. It is 0 in the very first render, until
   * their layout effects have run.
   */
  count: number;
  /** Called by every item in sight; the answer takes it out again. */
  enlist: () => () => void;
}

/**
 * Without a Command around them, items filter by an empty text and enlist nowhere, so the count
 * stays 0.
 */
const CommandContext = createContext<CommandList>({ search: '', filters: true, count: 0, enlist: () => () => {} });

interface CommandProps {
  /** The typed text, where the screen itself searches with it. */
  search?: string;
  /**
   * Hears of typed changes whether or not search is given, but not of the change that choosing an
   * item causes.
   */
  onSearchChange?: (search: string) => void;
  /** Off when the items given are already the ones that match. */
  shouldFilter?: boolean;
  className?: string;
  children: ReactNode;
}

export function Command({ search: given, onSearchChange, shouldFilter = true, className, children }: CommandProps) {
  const [typed, setTyped] = useState('');
  const [count, setCount] = useState(0);
  // A given empty string still counts as given; only undefined falls back to the text kept here.
  const search = given ?? typed;
  // Must keep its identity: it is the effect of every ListedItem, and a new function would make
  // them all leave the count and enter it again.
  const enlist = useCallback(() => {
    // Items that mount together enlist in one go, so each adds to the latest value: three of them
    // lead from 0 to 3, where adding to the rendered count would end at 1.
    setCount((before) => before + 1);
    return () => setCount((before) => before - 1);
  }, []);
  const list = useMemo(() => ({ search, filters: shouldFilter, count, enlist }), [search, shouldFilter, count, enlist]);
  return (
    <CommandContext value={list}>
      <Base.Root
        open
        inline
        mode="none"
        autoHighlight="always"
        keepHighlight
        value={search}
        onValueChange={(text, { reason }) => {
          // Choosing an item runs it; its name doesn't belong into the search field.
          if (reason === 'item-press') return;
          setTyped(text);
          onSearchChange?.(text);
        }}
      >
        <div className={mergeClassNames('flex min-h-0 flex-col', className)}>{children}</div>
      </Base.Root>
    </CommandContext>
  );
}

export const CommandInput = ({
  className,
  children,
  ...rest
}: Omit<Base.Input.Props, 'className'> & { className?: string }) => (
  <div className={mergeClassNames('flex h-10 shrink-0 items-center gap-2.5 border-b border-line px-3', className)}>
    <Search aria-hidden className="size-4 shrink-0 text-secondary" />
    <Base.Input {...rest} className="h-full min-w-0 flex-1 bg-transparent outline-none" />
    {children}
  </div>
);

export const CommandItems = ({ className, ...rest }: Omit<Base.List.Props, 'className'> & { className?: string }) => (
  <Base.List {...rest} className={mergeClassNames('max-h-75 overflow-y-auto p-1 outline-none', className)} />
);

/** Only while no item is left. */
export function CommandEmpty({ className, ...rest }: ComponentProps<'div'>) {
  const { count } = use(CommandContext);
  return count === 0 ? (
    <div role="status" className={mergeClassNames('py-6 text-center text-sm text-secondary', className)} {...rest} />
  ) : null;
}

/**
 * Items that don't match render nothing, which the group can't tell from its children. So CSS asks
 * the DOM: without an option inside, the group hides, heading included.
 */
export const CommandGroup = ({ heading, children }: { heading?: ReactNode; children: ReactNode }) => (
  <Base.Group className="not-has-[[role=option]]:hidden">
    {heading && (
      <Base.GroupLabel className="px-2.5 pt-2.5 pb-1.5 text-xs font-medium text-secondary">{heading}</Base.GroupLabel>
    )}
    {children}
  </Base.Group>
);

interface CommandItemProps extends Omit<Base.Item.Props, 'className' | 'value' | 'onSelect'> {
  /** What the typed text is compared with. */
  value: string;
  onSelect?: (value: string) => void;
  className?: string;
}

/**
 * Filters before ListedItem mounts, so that an item leaving the list also leaves the count. If the
 * text matches one of three items, two unmount and the count falls from 3 to 1.
 */
export function CommandItem({ value, ...rest }: CommandItemProps) {
  const { search, filters } = use(CommandContext);
  return !filters || matchesSearch(value, search) ? <ListedItem value={value} {...rest} /> : null;
}

function ListedItem({ value, onSelect, onClick, className, ...rest }: CommandItemProps) {
  const { enlist } = use(CommandContext);
  // A layout effect, because its state change is rendered before the browser paints. With a plain
  // effect CommandEmpty could flash before the items are counted.
  useLayoutEffect(enlist, [enlist]);
  return (
    <Base.Item
      {...rest}
      value={value}
      onClick={(event) => {
        onClick?.(event);
        onSelect?.(value);
      }}
      className={mergeClassNames(LIST_ITEM, className)}
    />
  );
}

export const LIST_ITEM =
  'group flex min-h-9 cursor-default items-center gap-2.5 rounded-control px-2.5 py-1.5 outline-none select-none ' +
  'data-highlighted:bg-accent-soft data-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-secondary data-highlighted:[&_svg]:text-accent-tone';

interface CommandDialogProps {
  open: boolean;
  /**
   * Choosing an item doesn't call this; the caller closes the palette from the item's onSelect.
   */
  onOpenChange: (open: boolean) => void;
  /** Names the palette for screen readers. */
  title: string;
  placeholder?: string;
  children: ReactNode;
}

/** The palette over the page: type, choose, done. */
export const CommandDialog = ({ open, onOpenChange, title, placeholder, children }: CommandDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent hideClose className="mt-28 mb-auto max-h-[min(30rem,calc(100dvh-9rem))] gap-0 overflow-hidden p-0">
      <DialogTitle className="sr-only">{title}</DialogTitle>
      <Command className="flex-1">
        <CommandInput aria-label={title} placeholder={placeholder} className="h-12 px-4 text-lg">
          <Kbd>Esc</Kbd>
        </CommandInput>
        <CommandItems className="max-h-none min-h-0 flex-1 p-1.5">{children}</CommandItems>
      </Command>
    </DialogContent>
  </Dialog>
);
