/** The form element and its fields, bound to `useZodForm`. */
import {
  type ComponentProps,
  createContext,
  type ReactElement,
  type ReactNode,
  use,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import {
  useController,
  type Control,
  type ControllerRenderProps,
  type FieldPath,
  type FieldValues,
} from 'react-hook-form';
import { isBadText } from '../fields/bad-text';
import { Field, type FieldProps } from '../fields/field';
import { useCloseWarning } from '../hooks/use-close-warning';
import { UnsavedChangesGuard } from './unsaved-changes-guard';
import type { SaveHandler, ZodForm } from './use-zod-form';
import { beforeUse, useGuardedBy } from './user-changes';

const FormContext = createContext<Pick<ZodForm<FieldValues>, 'isBusy' | 'markOf'>>({
  isBusy: false,
  markOf: () => undefined,
});

/**
 * A day or time that is impossible or lacks a part reads as an empty one, and would be saved as none. Its field says so
 * and gets the focus, unless it has an error of its own for it (`data-own-partial-error`).
 */
export function hasBadText(form: HTMLFormElement): boolean {
  const field = [...form.elements].filter(isBadText).find(({ dataset }) => !('ownPartialError' in dataset));
  if (!field) return false;
  field.reportValidity();
  field.focus();
  return true;
}

/**
 * The library gives the focus to the first invalid field that was registered with it. Others may stand above it, such as
 * an e-mail that is looked up or a confirmation.
 */
function focusFirstError(form: HTMLFormElement | null): void {
  if (!form?.contains(document.activeElement)) return;
  const invalid = [...form.querySelectorAll<HTMLElement>('[aria-invalid=true]')];
  invalid.find((field) => field.checkVisibility())?.focus();
}

export interface FormProps<Values extends FieldValues, Output> extends Omit<
  ComponentProps<'form'>,
  'onSubmit' | 'ref'
> {
  form: ZodForm<Values, Output>;
  onSubmit: SaveHandler<Output>;
  onSaved?: () => void;
  /** Submitting does nothing, also by Enter. */
  disabled?: boolean;
  /** Busy with something other than its own submit. */
  isBusy?: boolean;
  /** The field that is focused and selected after a failure, such as a password. */
  retryField?: FieldPath<Values>;
  /** Leaving its page never asks, as with a sign-in. */
  closesAtOnce?: boolean;
}

/**
 * Its `FormField`s are disabled while it is busy, and get the focus back afterwards. What was typed is never lost unasked:
 * the page asks before it is left, or the `GuardedDialog` around before it closes.
 */
export function Form<Values extends FieldValues, Output>(props: FormProps<Values, Output>) {
  const {
    form,
    onSubmit,
    onSaved,
    disabled,
    isBusy: isOtherwiseBusy = false,
    retryField,
    closesAtOnce,
    children,
    ...rest
  } = props;
  const isBusy = form.isBusy || isOtherwiseBusy;
  const isInDialog = useGuardedBy(form);
  // Saving may take several steps, and the window would lose those that are left.
  useCloseWarning(form.isBusy && !closesAtOnce);
  const element = useRef<HTMLFormElement>(null);
  const submittedFrom = useRef<Element | null>(null);

  const restoreFocus = useEffectEvent(() => {
    const { activeElement } = document;
    const from = submittedFrom.current;
    // Only while the focus is where it fell or was: the user, or another dialog, may have taken it.
    if (!from || !(activeElement === from || activeElement?.contains(element.current))) return;
    // Not the library's `setFocus`, which waits for a timer: the keys typed meanwhile would be lost.
    const retry = retryField && element.current!.querySelector<HTMLInputElement>(`input[name="${retryField}"]`);
    (retry || element.current!.querySelector<HTMLElement>('[aria-invalid=true]') || (from as HTMLElement)).focus();
    if (retry) retry.select();
  });
  useLayoutEffect(() => {
    if (!isBusy) restoreFocus();
  }, [isBusy]);

  return (
    <>
      <form
        {...rest}
        ref={element}
        {...beforeUse(form.noteUse)}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          // React also bubbles the submit of a form in a nested dialog or popover.
          if (event.target !== event.currentTarget || disabled || isBusy || hasBadText(event.currentTarget)) return;
          submittedFrom.current = document.activeElement;
          const saved = () => {
            submittedFrom.current = null;
            onSaved?.();
          };
          void form.submit(onSubmit, saved).then(() => setTimeout(focusFirstError, 0, element.current));
        }}
      >
        <FormContext value={{ isBusy, markOf: form.markOf }}>{children}</FormContext>
      </form>
      {!isInDialog && !closesAtOnce && <UnsavedChangesGuard guardsHistory guardsProgram when={form.hasChanges} />}
    </>
  );
}

interface FormFieldProps<Values extends FieldValues, Name extends FieldPath<Values>> extends Omit<
  FieldProps,
  'error' | 'children'
> {
  control: Control<Values, unknown, any>;
  name: Name;
  /** One that the schema can't know of. The schema's own comes first. */
  error?: ReactNode;
  children: (field: ControllerRenderProps<Values, Name>) => ReactElement;
}

/** Binds a control to the form: its value, its error and the focus on the first invalid field. */
export function FormField<Values extends FieldValues, Name extends FieldPath<Values>>({
  control,
  name,
  error,
  children,
  ...rest
}: FormFieldProps<Values, Name>): ReactNode {
  const { field, fieldState } = useController({ control, name });
  const { isBusy: disabled, markOf } = use(FormContext);
  return (
    <Field mark={markOf(name)} {...rest} error={fieldState.error?.message ?? error}>
      {children({ ...field, disabled })}
    </Field>
  );
}
