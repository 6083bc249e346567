/** Asks before something that can't be undone. Closing it counts as "Cancelar". */
import { AlertDialog as Base } from '@base-ui/react/alert-dialog';
import type { MouseEvent, ReactNode } from 'react';
import { Button } from '../controls/button';
import type { ButtonVariant } from '../controls/button-variants';
import { useFocusWhenBack } from '../hooks/use-focus-when-back';
import {
  Backdrop,
  DIALOG_WIDTHS,
  DialogCancel,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  PANEL,
} from './dialog';
import { DialogPopup } from './dialog-popup';

export interface ConfirmDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description?: ReactNode;
  /** What the description can't hold: a list, a field. */
  children?: ReactNode;
  cancelLabel?: string;
  /** A verb. Null while the action is impossible, which the description explains, and where there is only something to read. */
  actionLabel: string | null;
  variant?: ButtonVariant;
  isLoading?: boolean;
  /** Disables the action, and is shown in the footer. */
  disabledReason?: string | false | null;
  /** A second way to go on, beside the action. */
  alternative?: { label: string; onChoose: () => void };
  /** Closing it leads back to the field that was being typed in, whichever button asked. */
  returnsToField?: boolean;
  /** Closes the dialog, unless the handler prevents the event's default. */
  onConfirm?: (event: MouseEvent<HTMLButtonElement>) => void;
}

export function ConfirmDialog(props: ConfirmDialogProps) {
  const {
    open,
    onOpenChange,
    title,
    description,
    children,
    actionLabel,
    variant,
    isLoading,
    disabledReason,
    alternative,
  } = props;
  const disabled = Boolean(disabledReason);
  const action = useFocusWhenBack<HTMLButtonElement>(disabled);
  return (
    <Base.Root open={open} onOpenChange={onOpenChange}>
      <Base.Portal>
        <Backdrop />
        <Base.Viewport className="fixed inset-0 flex items-center justify-center p-4">
          <DialogPopup className={`${PANEL} ${DIALOG_WIDTHS.narrow}`} returnsToField={props.returnsToField}>
            <DialogHeader className="pr-0">
              <DialogTitle>{title}</DialogTitle>
              {description && <DialogDescription>{description}</DialogDescription>}
            </DialogHeader>
            {children}
            <DialogFooter hint={disabledReason}>
              <DialogCancel disabled={isLoading}>{props.cancelLabel}</DialogCancel>
              {alternative && (
                <Button
                  variant="neutral"
                  disabled={isLoading}
                  onClick={() => {
                    alternative.onChoose();
                    onOpenChange(false);
                  }}
                >
                  {alternative.label}
                </Button>
              )}
              {actionLabel !== null && (
                <Button
                  ref={action}
                  variant={variant}
                  isLoading={isLoading}
                  disabled={disabled}
                  onClick={(event) => {
                    props.onConfirm?.(event);
                    if (!event.defaultPrevented) onOpenChange(false);
                  }}
                >
                  {actionLabel}
                </Button>
              )}
            </DialogFooter>
          </DialogPopup>
        </Base.Viewport>
      </Base.Portal>
    </Base.Root>
  );
}
