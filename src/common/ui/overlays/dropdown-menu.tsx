/** A menu of actions opened from a button. */
import { Menu as Base } from '@base-ui/react/menu';
import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { POP } from '../motion';

export const DropdownMenu = Base.Root;
export const DropdownMenuTrigger = Base.Trigger;
/**
 * Holds the chosen value, so DropdownMenuRadioItem has to stand inside it. By default the library
 * keeps the menu open after such a choice, hence the item's closeOnClick.
 */
export const DropdownMenuRadioGroup = Base.RadioGroup;
export const DropdownMenuGroup = Base.Group;

/**
 * These belong to the positioner, not to the popup. DropdownMenuContent takes both kinds in one
 * set of props and separates them by name; one that is added here must be taken out there too, or
 * it ends up on the popup.
 */
type Placing = Pick<Base.Positioner.Props, 'side' | 'align' | 'sideOffset' | 'alignOffset' | 'collisionPadding'>;

export interface DropdownMenuContentProps extends Omit<Base.Popup.Props, 'className'>, Placing {
  className?: string;
}

export function DropdownMenuContent({
  side,
  align = 'start',
  sideOffset = 4,
  alignOffset,
  collisionPadding = 8,
  className,
  ...rest
}: DropdownMenuContentProps) {
  // The portal takes the menu out of the trigger's ancestors, so none of them can clip it. The
  // positioner sets --available-height to the room left on its side, and a longer menu scrolls
  // within that.
  return (
    <Base.Portal>
      <Base.Positioner {...{ side, align, sideOffset, alignOffset, collisionPadding }}>
        <Base.Popup
          {...rest}
          className={mergeClassNames(
            'glass-menu max-h-(--available-height) min-w-40 overflow-y-auto p-1',
            POP,
            className,
          )}
        />
      </Base.Positioner>
    </Base.Portal>
  );
}

/**
 * Icons get the secondary colour unless their own class contains "text-", so the check mark of
 * DropdownMenuCheckedItem keeps its text-main.
 */
export const MENU_ITEM =
  'flex min-h-8 cursor-default items-center gap-2 rounded-[6px] px-2 py-1 text-base outline-none select-none ' +
  'data-highlighted:bg-accent-soft data-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0 [&_svg:not([class*=text-])]:text-secondary';

interface ItemProps extends Omit<Base.Item.Props, 'className'> {
  variant?: 'default' | 'destructive';
  /** Lines the entry up with entries that carry an indicator. */
  inset?: boolean;
  className?: string;
}

/**
 * The icon rule in MENU_ITEM is more specific than a plain colour class, so the destructive
 * variant needs its "!" to turn icons red too. The inset is the pl-8 that DropdownMenuRadioItem
 * has, which puts both texts on one line.
 */
export const DropdownMenuItem = ({ variant = 'default', inset, className, ...rest }: ItemProps) => (
  <Base.Item
    {...rest}
    data-variant={variant}
    className={mergeClassNames(
      MENU_ITEM,
      variant === 'destructive' && 'text-danger data-highlighted:bg-danger-soft [&_svg]:text-danger!',
      inset && 'pl-8',
      className,
    )}
  />
);

/** An entry that stays marked while it holds; choosing it closes the menu. */
export const DropdownMenuRadioItem = ({
  className,
  children,
  ...rest
}: Omit<Base.RadioItem.Props, 'className'> & { className?: string }) => (
  <Base.RadioItem closeOnClick {...rest} className={mergeClassNames(MENU_ITEM, 'relative pl-8', className)}>
    <Base.RadioItemIndicator className="absolute left-3 flex size-2 rounded-full bg-accent" />
    {children}
  </Base.RadioItem>
);

/** The same with a check mark at its end, for menus that choose a look or a view. */
export const DropdownMenuCheckedItem = ({
  checked,
  className,
  children,
  ...rest
}: Omit<ItemProps, 'variant' | 'inset'> & { checked: boolean; children?: ReactNode }) => (
  <Base.Item {...rest} className={mergeClassNames(MENU_ITEM, className)}>
    <span className="flex min-w-0 flex-1 items-center gap-2">{children}</span>
    {checked && <Check aria-hidden className="text-main" />}
  </Base.Item>
);

/**
 * A plain div, so it also works without a DropdownMenuGroup around it.
 */
export const DropdownMenuLabel = ({ inset, className, ...rest }: ComponentProps<'div'> & { inset?: boolean }) => (
  <div
    {...rest}
    className={mergeClassNames('px-2 pt-2 pb-1 text-xs font-medium text-secondary', inset && 'pl-8', className)}
  />
);

export const DropdownMenuSeparator = ({
  className,
  ...rest
}: Omit<Base.Separator.Props, 'className'> & { className?: string }) => (
  <Base.Separator {...rest} className={mergeClassNames('my-1 h-px bg-line', className)} />
);
