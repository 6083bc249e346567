/** Every dialog with a form: title, scrolling fields, the failure line and a footer that always stays in view. */
import { type ComponentProps, type ReactNode, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { type FieldValues, useFormState } from 'react-hook-form';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';
import type { ButtonVariant } from '../controls/button-variants';
import { Alert } from '../feedback/alert';
import { useElementSize } from '../hooks/use-element-size';
import {
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  type DialogSize,
  DialogTitle,
} from '../overlays/dialog';
import { Form, type FormProps } from './form';
import { GuardedDialog } from './guarded-dialog';

export const FORM_DIALOG_CLASS = 'flex max-h-[calc(100dvh-32px)] flex-col gap-0 overflow-clip [--dialog-padding:0px]';
export const FORM_LABEL_CLASS = 'text-sm font-medium text-main';
export const FORM_INPUT_CLASS = 'h-10';

export const FormDialogHeader = ({ title, description }: { title: ReactNode; description?: ReactNode }) => (
  <header className="flex flex-col gap-0.5 px-6 pt-5 pr-14 pb-4">
    <DialogTitle>{title}</DialogTitle>
    {description && <DialogDescription>{description}</DialogDescription>}
  </header>
);

/** Two columns of fields; a field that needs the whole width takes `col-span-2`. */
export const FormDialogBody = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div
    className={mergeClassNames(
      'grid min-h-0 flex-1 grid-cols-1 content-start gap-x-4 gap-y-1.5 overflow-y-auto px-6 pt-0.5 pb-1.5 sm:grid-cols-2',
      className,
    )}
    {...rest}
  />
);

/** It may appear while somebody types, in the place of the very field that they type in. */
function Notice({ children }: { children: ReactNode }) {
  const [ref, size] = useElementSize();
  const height = size?.height;
  useEffect(() => {
    if (height) document.activeElement?.scrollIntoView({ block: 'nearest' });
  }, [height]);
  return (
    <div ref={ref} className="mx-6 mb-3 shrink-0 empty:mb-0">
      {children}
    </div>
  );
}

export interface FormDialogProps<Values extends FieldValues, Output> extends Pick<
  FormProps<Values, Output>,
  'form' | 'onSubmit' | 'onSaved' | 'isBusy' | 'retryField'
> {
  open: boolean;
  /**
   * Also called with false once `onSubmit` has saved, just before `onSaved`. What the user changed is only given up once
   * they agree; a dialog that the program closes doesn't ask.
   */
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description?: ReactNode;
  /** `narrow` has one column of fields, the others two. */
  size?: DialogSize;
  /** A verb. */
  submitLabel: string;
  submitIcon?: ReactNode;
  busyLabel?: string;
  variant?: ButtonVariant;
  /** Disables the main action, and is shown in the footer. */
  disabledReason?: string | false | null;
  /** What saving leads to. It stays in view above the footer while the fields scroll. */
  notice?: ReactNode;
  /** How many fields are invalid that the form doesn't hold itself. */
  alsoInvalid?: number;
  /** In the footer, while nothing else is to say there. */
  hint?: ReactNode;
  /** Before the main action. One of type "submit" submits the form too, and is what Enter presses. */
  otherActions?: ReactNode;
  /** Disables only the main action, which `hint` should explain. */
  submitDisabled?: boolean;
  cancelLabel?: string;
  /** For a dialog that can't be dismissed: rendered in place of "Cancelar", and Esc does nothing. */
  exit?: ReactNode;
  hideClose?: boolean;
  /** It can be closed while it saves. `onSubmit` must then report the outcome by toast. */
  closeWhileSaving?: boolean;
  /** Closing keeps what was typed for the next opening; only saving clears it. */
  keepValues?: boolean;
  /** Closing never asks, whatever was typed. */
  closesAtOnce?: boolean;
  children: ReactNode;
}

export function FormDialog<Values extends FieldValues, Output>(props: FormDialogProps<Values, Output>) {
  const { form, open, onOpenChange, size = 'normal', submitLabel, disabledReason, exit, keepValues = false } = props;
  const isBusy = form.isBusy || Boolean(props.isBusy);
  const mustStay = isBusy && !props.closeWhileSaving;
  const ownInvalid = Object.keys(useFormState({ control: form.control }).errors).length;
  const invalidCount = ownInvalid + (props.alsoInvalid ?? 0);
  const toCorrect = invalidCount === 1 ? 'Hay 1 campo por corregir' : `Hay ${invalidCount} campos por corregir`;

  const restart = useEffectEvent(() => form.restart({ keepValues }));
  useLayoutEffect(() => {
    if (open) restart();
  }, [open]);

  return (
    <GuardedDialog
      open={open}
      closesAtOnce={keepValues || props.closesAtOnce || isBusy}
      mustStay={mustStay || Boolean(exit)}
      onOpenChange={onOpenChange}
      // What was typed, a password for instance, doesn't stay in memory.
      onOpenChangeComplete={(isOpen) => isOpen || form.restart({ keepValues })}
    >
      <DialogContent size={size} hideClose={props.hideClose || Boolean(exit)} className={FORM_DIALOG_CLASS}>
        <Form
          form={form}
          onSubmit={props.onSubmit}
          onSaved={() => {
            if (keepValues) form.restart();
            onOpenChange(false);
            props.onSaved?.();
          }}
          // It is still on screen while it fades out.
          disabled={!open || Boolean(disabledReason)}
          isBusy={isBusy}
          retryField={props.retryField}
          className="flex min-h-0 flex-col"
        >
          <FormDialogHeader title={props.title} description={props.description} />
          <FormDialogBody className={size === 'narrow' ? 'sm:grid-cols-1' : undefined}>
            <fieldset disabled={isBusy} className="contents">
              {props.children}
            </fieldset>
          </FormDialogBody>
          {props.notice && <Notice>{props.notice}</Notice>}
          {form.failure && (
            <Alert kind="danger" className="mx-6 mb-3 shrink-0">
              {form.failure}
            </Alert>
          )}
          <DialogFooter hint={disabledReason || (invalidCount > 0 && toCorrect) || props.hint}>
            {exit ?? <DialogCancel disabled={mustStay}>{props.cancelLabel}</DialogCancel>}
            {props.otherActions}
            <Button
              type="submit"
              variant={props.variant}
              icon={props.submitIcon}
              isLoading={isBusy}
              disabled={Boolean(disabledReason) || props.submitDisabled}
            >
              {(isBusy && props.busyLabel) || submitLabel}
            </Button>
          </DialogFooter>
        </Form>
      </DialogContent>
    </GuardedDialog>
  );
}
