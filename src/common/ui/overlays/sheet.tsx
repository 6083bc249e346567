/** A side panel: looking something up, or editing it, without losing the list behind. */
import { Dialog as Base } from '@base-ui/react/dialog';
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { Backdrop, CloseButton } from './dialog';
import { DialogPopup } from './dialog-popup';

export const Sheet = Base.Root;
export const SheetTrigger = Base.Trigger;
export const SheetClose = Base.Close;

export interface SheetContentProps extends Omit<Base.Popup.Props, 'className'> {
  className?: string;
  /** Dims the page behind; a panel that only shows something leaves the list usable (with `modal={false}` on `Sheet`). */
  backdrop?: boolean;
  children?: ReactNode;
}

export const SheetContent = ({ className, backdrop = true, children, ...rest }: SheetContentProps) => (
  <Base.Portal>
    {backdrop && <Backdrop />}
    <DialogPopup
      {...rest}
      data-side-panel
      data-beside={backdrop ? undefined : ''}
      className={mergeClassNames(
        // No z-index: it would cover the menus and dialogs that are opened from it.
        'glass-dialog fixed inset-y-2 right-2 flex w-88 max-w-[calc(100vw-16px)] flex-col overflow-hidden outline-none',
        'transition-[opacity,translate] duration-180 data-ending-style:translate-x-8 data-ending-style:opacity-0 data-starting-style:translate-x-8 data-starting-style:opacity-0',
        className,
      )}
    >
      {children}
      <CloseButton className="top-3.5 right-3.5" />
    </DialogPopup>
  </Base.Portal>
);

export const SheetHeader = ({ className, ...rest }: ComponentProps<'header'>) => (
  <header className={mergeClassNames('flex flex-col gap-1.5 border-b border-line p-4 pr-14', className)} {...rest} />
);

export const SheetTitle = ({ className, ...rest }: Omit<Base.Title.Props, 'className'> & { className?: string }) => (
  <Base.Title
    tabIndex={-1}
    {...rest}
    className={mergeClassNames('font-display text-xl leading-5 font-semibold outline-none', className)}
  />
);

export const SheetDescription = ({
  className,
  ...rest
}: Omit<Base.Description.Props, 'className'> & { className?: string }) => (
  <Base.Description {...rest} className={mergeClassNames('text-sm text-secondary', className)} />
);

export const SheetBody = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={mergeClassNames('min-h-0 flex-1 overflow-y-auto p-4', className)} {...rest} />
);

/** The actions, each as wide as the others. */
export const SheetFooter = ({ className, ...rest }: ComponentProps<'footer'>) => (
  <footer className={mergeClassNames('flex gap-2 border-t border-line p-3 *:flex-1', className)} {...rest} />
);
