/** A modal panel over the dimmed page. Esc closes it and the focus goes back to where it was. */
import { Dialog as Base } from '@base-ui/react/dialog';
import { X } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { CancelButton } from '../controls/cancel-button';
import { DialogPopup } from './dialog-popup';

export const Dialog = Base.Root;
export const DialogTrigger = Base.Trigger;
export const DialogClose = Base.Close;

export const PANEL =
  'glass-dialog relative flex max-h-full w-full flex-col gap-4 overflow-y-auto p-(--dialog-padding) outline-none [--dialog-padding:--spacing(6)] ' +
  'transition-[opacity,scale] duration-150 data-ending-style:scale-98 data-ending-style:opacity-0 data-starting-style:scale-98 data-starting-style:opacity-0';

/** The only widths of a dialog. A class of its own is for heights and paddings. */
export const DIALOG_WIDTHS = {
  narrow: 'max-w-[440px]',
  normal: 'max-w-[560px]',
  wide: 'max-w-[800px]',
  extraWide: 'max-w-[1120px]',
};
export type DialogSize = keyof typeof DIALOG_WIDTHS;

export const Backdrop = () => (
  <Base.Backdrop
    forceRender
    className="fixed inset-0 bg-(--backdrop) transition-opacity duration-150 data-ending-style:opacity-0 data-starting-style:opacity-0"
  />
);

export const CloseButton = ({ className }: { className?: string }) => (
  <Base.Close
    className={mergeClassNames(
      'absolute top-4 right-4 flex size-8 items-center justify-center rounded-control text-secondary hover:bg-hovered hover:text-main',
      className,
    )}
  >
    <X aria-hidden className="size-4" />
    <span className="sr-only">Close</span>
  </Base.Close>
);

export interface DialogContentProps extends Omit<Base.Popup.Props, 'className'> {
  size?: DialogSize;
  className?: string;
  /** Only where leaving is a decision of its own, such as a forced password change. */
  hideClose?: boolean;
  children?: ReactNode;
}

export const DialogContent = ({ size = 'normal', className, hideClose, children, ...rest }: DialogContentProps) => (
  <Base.Portal>
    <Backdrop />
    <Base.Viewport className="fixed inset-0 flex items-center justify-center p-4">
      <DialogPopup
        // The buttons of a wide one reach the corner where notices appear.
        data-main-card={size === 'wide' || size === 'extraWide' || undefined}
        {...rest}
        className={mergeClassNames(PANEL, DIALOG_WIDTHS[size], className)}
      >
        {children}
        {!hideClose && <CloseButton />}
      </DialogPopup>
    </Base.Viewport>
  </Base.Portal>
);

export const DialogHeader = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={mergeClassNames('flex flex-col gap-1 pr-8 text-center sm:text-left', className)} {...rest} />
);

/** It takes the focus when the dialog opens without a field. */
export const DialogTitle = ({ className, ...rest }: Omit<Base.Title.Props, 'className'> & { className?: string }) => (
  <Base.Title
    tabIndex={-1}
    {...rest}
    className={mergeClassNames('font-display text-xl font-semibold outline-none', className)}
  />
);

export const DialogDescription = ({
  className,
  ...rest
}: Omit<Base.Description.Props, 'className'> & { className?: string }) => (
  <Base.Description {...rest} className={mergeClassNames('text-base text-secondary', className)} />
);

interface DialogFooterProps {
  /** At the left: what is missing, or why the main action is disabled. */
  hint?: ReactNode;
  /** `DialogCancel` first, the main action last. */
  children: ReactNode;
}

/** The last child of every dialog. It reaches the panel's edges, whatever the panel's padding. */
export const DialogFooter = ({ hint, children }: DialogFooterProps) => (
  <footer className="-mx-(--dialog-padding) -mb-(--dialog-padding) flex shrink-0 flex-wrap items-center justify-end gap-x-4 gap-y-2 self-stretch border-t border-line bg-recessed px-6 py-3">
    <p aria-live="polite" className="min-w-0 flex-1 text-left text-sm text-secondary not-empty:basis-28">
      {hint}
    </p>
    <div className="flex flex-wrap justify-end gap-2">{children}</div>
  </footer>
);

/** Closes the dialog, as Esc does. */
export const DialogCancel = (props: ComponentProps<typeof CancelButton>) => (
  <Base.Close disabled={props.disabled} render={<CancelButton {...props} />} />
);
