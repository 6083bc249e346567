/** A floating panel opened from a trigger. */
import { Popover as Base } from '@base-ui/react/popover';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { type BadTextWatch, useBadText } from '../fields/bad-text';
import { POP } from '../motion';

export const Popover = Base.Root;
export const PopoverTrigger = Base.Trigger;
export const PopoverTitle = Base.Title;
export const PopoverClose = Base.Close;

interface PopoverFormProps {
  children: (fields: Omit<BadTextWatch<HTMLFormElement>, 'around'>) => ReactNode;
}

/**
 * Lets Enter in a field press the panel's submit button, and no form around the trigger. That button must be disabled
 * while a field has text that can't be read.
 */
export function PopoverForm({ children }: PopoverFormProps) {
  const { around, ...fields } = useBadText<HTMLFormElement>();
  return (
    <form
      {...around}
      noValidate
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      {children(fields)}
    </form>
  );
}

type Placing = Pick<Base.Positioner.Props, 'side' | 'align' | 'sideOffset' | 'anchor' | 'collisionPadding'>;

export interface PopoverContentProps extends Omit<Base.Popup.Props, 'className'>, Placing {
  className?: string;
}

export function PopoverContent({
  side,
  align = 'start',
  sideOffset = 4,
  anchor,
  collisionPadding = 12,
  className,
  ...rest
}: PopoverContentProps) {
  return (
    <Base.Portal>
      <Base.Positioner {...{ side, align, sideOffset, anchor, collisionPadding }}>
        <Base.Popup
          {...rest}
          className={mergeClassNames('glass-float max-h-(--available-height) p-3', POP, className)}
        />
      </Base.Positioner>
    </Base.Portal>
  );
}
