/** A short text that names or explains what the pointer or the focus is on. */
import { Tooltip as Base } from '@base-ui/react/tooltip';
import type { ReactElement, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { POP } from '../motion';

export const TooltipProvider = Base.Provider;
export const Tooltip = Base.Root;
export const TooltipTrigger = Base.Trigger;
export const TooltipPortal = Base.Portal;

interface TooltipContentProps extends Omit<Base.Popup.Props, 'className'> {
  side?: Base.Positioner.Props['side'];
  sideOffset?: number;
  /** What it points at, when there is no trigger. */
  anchor?: Base.Positioner.Props['anchor'];
  className?: string;
}

export const TooltipContent = ({ side, sideOffset = 4, anchor, className, ...rest }: TooltipContentProps) => (
  <Base.Portal>
    <Base.Positioner side={side} sideOffset={sideOffset} anchor={anchor} collisionPadding={8}>
      <Base.Popup
        {...rest}
        className={mergeClassNames(
          'max-w-72 rounded-control border border-line-strong bg-bar px-2 py-1 text-sm text-main shadow-float',
          POP,
          className,
        )}
      />
    </Base.Positioner>
  </Base.Portal>
);

/** The usual case in one piece: a control and its hint. */
export const Hint = ({ text, children }: { text: ReactNode; children: ReactElement }) => (
  <Tooltip>
    <TooltipTrigger render={children} />
    <TooltipContent>{text}</TooltipContent>
  </Tooltip>
);
