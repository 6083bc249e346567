/** A choice of one among a few, with its options as children. */
import { Select as Base } from '@base-ui/react/select';
import { Check, ChevronsUpDown } from 'lucide-react';
import {
  Children,
  isValidElement,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent as KeyEvent,
  type ReactNode,
  type Ref,
} from 'react';
import { flushSync } from 'react-dom';
import { searchKey } from '@/common/text/search';
import { mergeClassNames } from '../class-names';
import { useEnterGoesOn } from '../hooks/use-enter-goes-on';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { isCharacter, isLongAsCode } from '../key-burst';
import { POP } from '../motion';
import { MENU_ITEM } from '../overlays/dropdown-menu';
import { CONTROL, TRIGGER } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';

type Value = string | null | undefined;

export interface SelectFieldProps {
  id?: string;
  name?: string;
  value?: Value;
  defaultValue?: string;
  onValueChange?: (value: string) => void;
  onBlur?: () => void;
  placeholder?: string;
  error?: ReactNode;
  disabled?: boolean;
  className?: string;
  'aria-label'?: string;
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
  ref?: Ref<HTMLButtonElement>;
  children?: ReactNode;
}

export function SelectField(props: SelectFieldProps) {
  const { defaultValue, onValueChange, placeholder, error, disabled, className, children } = props;
  const [ownValue, setOwnValue] = useState<Value>(defaultValue);
  const value = props.value === undefined ? ownValue : props.value;
  const state = useControlState(props);
  const items = itemsOf(children);
  const { trigger, triggerProps, noteChoice, forgetChoice } = useEnterGoesOn();
  const refs = useMergedRefs(trigger, props.ref);
  const list = useRef<HTMLDivElement>(null);
  const change = (next: Value) => {
    setOwnValue(next);
    // A form gets back what it gave, whatever its way to say that nothing is chosen.
    onValueChange?.(next as string);
  };

  const isOpen = () => trigger.current?.ariaExpanded === 'true';
  const options = () => [...(list.current?.querySelectorAll<HTMLElement>('[role=option]') ?? [])];
  const followTyping = useTypedChoice(
    items,
    () => (isOpen() ? items[options().findIndex((option) => option === document.activeElement)]?.value : value),
    (next, isFound) => {
      if (isOpen()) return options()[items.findIndex((item) => item.value === next)]?.focus();
      // At once, because the next key may lead to a field that this choice brings up.
      if (next !== value) flushSync(() => change(next));
      if (isFound) noteChoice();
      else forgetChoice();
    },
  );
  return (
    <WithError error={error}>
      <Base.Root
        name={props.name}
        // An empty text is a form's way to say that nothing is chosen.
        value={value || null}
        onValueChange={(next) => next !== null && change(next)}
        onOpenChange={(_, { reason }) => reason === 'item-press' && noteChoice()}
        disabled={disabled}
        modal={false}
      >
        <Base.Trigger
          {...state}
          {...triggerProps}
          ref={refs}
          aria-label={props['aria-label']}
          aria-labelledby={
            props['aria-labelledby'] ?? (state.id && !props['aria-label'] ? `${state.id}-label` : undefined)
          }
          onBlur={props.onBlur}
          onKeyDownCapture={(event) => {
            followTyping(event);
            triggerProps.onKeyDownCapture(event);
          }}
          className={mergeClassNames(CONTROL, TRIGGER, 'h-10', className)}
        >
          <Base.Value className="min-w-0 flex-1 truncate data-placeholder:text-placeholder [&>svg]:mr-2 [&>svg]:inline">
            {(chosen: string | null) => items.find((item) => item.value === (chosen ?? ''))?.children ?? placeholder}
          </Base.Value>
          <Base.Icon>
            <ChevronsUpDown aria-hidden />
          </Base.Icon>
        </Base.Trigger>
        <Base.Portal>
          <Base.Positioner sideOffset={4} alignItemWithTrigger={false} collisionPadding={8}>
            <Base.Popup
              onKeyDownCapture={followTyping}
              className={mergeClassNames('glass-menu min-w-(--anchor-width)', POP)}
            >
              <Base.List
                ref={list}
                aria-labelledby={state.id}
                className="max-h-[min(20rem,var(--available-height))] overflow-y-auto p-1"
              >
                {children}
              </Base.List>
            </Base.Popup>
          </Base.Positioner>
        </Base.Portal>
      </Base.Root>
    </WithError>
  );
}

/** After a longer pause a letter begins a new text. */
const TEXT_PAUSE_MS = 1000;
/** After a longer pause so does a letter that doesn't fit: somebody presses the first one of another option. */
const LETTER_PAUSE_MS = 250;
const ENDS_TEXT = /^(Tab|Enter|Escape|Arrow)/;

/** The letters typed so far choose the option that begins with them. In the open list they lead to it. */
function useTypedChoice(
  items: readonly SelectItemProps[],
  readPresent: () => Value,
  choose: (next: Value, isFound: boolean) => void,
) {
  const typed = useRef({ text: '', at: 0, before: null as Value, beforeRun: null as Value });
  return (event: KeyEvent) => {
    const { key, timeStamp: at } = event;
    const last = typed.current;
    if (ENDS_TEXT.test(key)) last.text = '';
    const isErased = key === 'Backspace';
    if (!isErased && !isCharacter(event)) return;
    const pause = at - last.at;
    const written = pause < TEXT_PAUSE_MS ? last.text : '';
    if (isErased && written === '') return;
    const present = readPresent();
    let text = isErased ? written.slice(0, -1) : written + searchKey(key);
    let found = findTyped(items, text, present);
    if (!found && !isErased && pause > LETTER_PAUSE_MS) {
      found = findTyped(items, searchKey(key), present);
      // Any other key is a slip, which may be erased.
      if (found || key === ' ') text = searchKey(key);
    }
    const before = text.length === 1 && !isErased ? present : last.before;
    const beforeRun = written === '' || pause > LETTER_PAUSE_MS ? present : last.beforeRun;
    typed.current = { text: text.trimStart(), at, before, beforeRun };
    // A blank alone opens the list, or chooses in it.
    if (text === ' ') return;
    event.preventDefault();
    event.stopPropagation();
    if (found) choose(found.value, true);
    else if (text === '') choose(before, false);
    // A scanned code, or a word that no option begins with. Who types slowly sees what the letters have chosen.
    else if (isLongAsCode(text) && pause <= LETTER_PAUSE_MS) choose(beforeRun, false);
  };
}

/** One letter again and again goes through the options that begin with it. */
function findTyped(items: readonly SelectItemProps[], text: string, present: Value): SelectItemProps | undefined {
  const options = items
    .filter(({ disabled }) => !disabled)
    .map((item) => ({ item, label: searchKey(textOf(item.children)).trim() }));
  const whole = options.find(({ label }) => label === text) ?? options.find(({ label }) => label.startsWith(text));
  if (text.length > 1 && whole) return whole.item;
  if (!/^(.)\1*$/.test(text)) return undefined;
  const next = options.findIndex(({ item }) => item.value === present) + 1;
  return [...options.slice(next), ...options].find(({ label }) => label.startsWith(text[0]!))?.item;
}

function textOf(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (isValidElement<{ children?: ReactNode }>(node)) return textOf(node.props.children);
  return Array.isArray(node) ? node.map(textOf).join('') : '';
}

/** The closed select may not have rendered its options yet, so it reads them from its children. */
function itemsOf(children: ReactNode, found: SelectItemProps[] = []) {
  Children.forEach(children, (child) => {
    if (!isValidElement<SelectItemProps>(child)) return;
    if (child.type === SelectItem) found.push(child.props);
    else itemsOf(child.props.children, found);
  });
  return found;
}

interface SelectItemProps {
  value: string;
  disabled?: boolean;
  className?: string;
  children: ReactNode;
}

export const SelectItem = ({ className, children, ...rest }: SelectItemProps) => (
  // Without a label the library finds no option by its letters, which `useTypedChoice` does.
  <Base.Item {...rest} label="" className={mergeClassNames(MENU_ITEM, className)}>
    <Base.ItemText className="flex min-w-0 flex-1 items-center gap-2">{children}</Base.ItemText>
    <Base.ItemIndicator className="flex">
      <Check aria-hidden className="text-main" />
    </Base.ItemIndicator>
  </Base.Item>
);

export const SelectGroup = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <Base.Group>
    <Base.GroupLabel className="px-2 pt-2 pb-1 text-xs font-medium text-secondary">{label}</Base.GroupLabel>
    {children}
  </Base.Group>
);

/** The system's own choice list, for a handful of short values such as page sizes. */
export const NativeSelect = ({ className, ...rest }: ComponentProps<'select'>) => (
  <select {...rest} className={mergeClassNames(CONTROL, 'h-8 w-auto px-2 text-sm', className)} />
);
