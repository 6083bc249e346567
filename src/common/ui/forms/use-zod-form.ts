/** The state of every form, in a dialog or on a page: react-hook-form, a zod schema and a guard against a second submit. */
import { zodResolver } from '@hookform/resolvers/zod';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { type DefaultValues, type FieldValues, useForm, type UseFormProps, type UseFormReturn } from 'react-hook-form';
import { z } from 'zod';
import { ActionError, messageForUser } from '../../async/action-error';
import type { FieldMark } from '../fields/label';
import { type UserChanges, useUserChanges } from './user-changes';

// Otherwise the first schema tries `new Function`, which the Content-Security-Policy refuses.
z.config({ jitless: true });

/**
 * Saves the parsed values. To stay on the form, throw (the failure line shows the message) or return false (the handler
 * has told the user itself).
 */
export type SaveHandler<Output> = (values: Output) => unknown;

export interface ZodForm<Values extends FieldValues, Output = Values>
  extends UseFormReturn<Values, unknown, Output>, UserChanges {
  /** Validates, then saves. Does nothing while an earlier submit is under way. Never rejects. */
  submit: (save: SaveHandler<Output>, onSaved?: () => void) => Promise<void>;
  isBusy: boolean;
  /** Why the last submit failed. */
  failure: string | null;
  /** What the schema says about leaving the field empty; undefined for one that can't be, such as a switch. */
  markOf: (field: string) => FieldMark | undefined;
  /** Back to the current default values. A submit that is still under way no longer reports to this form. */
  restart: (options?: { keepValues?: boolean }) => void;
}

export interface ZodFormOptions extends Pick<UseFormProps, 'mode' | 'reValidateMode'> {
  /** A submit was stopped by errors, which the fields show. */
  onInvalid?: () => void;
  /** What the user edits beside the form's own values, such as a photo. `hasChanges` follows it too. */
  alsoEdited?: object;
}

/** What an emptied field holds; undefined for a switch and the like, which always have a value. */
function emptyFor(value: unknown): unknown {
  if (typeof value === 'string') return '';
  if (Array.isArray(value)) return [];
  return value === null || typeof value === 'number' ? null : undefined;
}

/** With the present values, because another field may decide whether this one is needed. */
function markFrom(schema: z.ZodType, values: FieldValues, field: string, initial: unknown): FieldMark | undefined {
  const empty = emptyFor(initial);
  if (empty === undefined) return undefined;
  const { error } = schema.safeParse({ ...values, [field]: empty });
  if (error?.issues.some(({ path }) => path[0] === field)) return 'required';
  // An emptied number may count as zero, and a list without entries says something too.
  return initial === null || typeof initial === 'string' ? 'optional' : undefined;
}

const NOT_SAVED = 'No se pudo guardar. Vuelve a intentarlo.';

export function useZodForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  defaultValues: NoInfer<Values>,
  { onInvalid, alsoEdited, ...options }: ZodFormOptions = {},
): ZodForm<Values, Output> {
  const form = useForm<Values, unknown, Output>({
    ...options,
    resolver: zodResolver(schema),
    defaultValues: defaultValues as DefaultValues<Values>,
  });
  const { setValue: set, getFieldState } = form;
  // What the program fills in is no longer missing.
  const setValue = useCallback<typeof set>(
    (name, value, setting) => set(name, value, { shouldValidate: getFieldState(name).invalid, ...setting }),
    [set, getFieldState],
  );
  const [status, setStatus] = useState({ isBusy: false, failure: null as string | null });
  const isLocked = useRef(false);
  const restarts = useRef(0);
  const changes = useUserChanges(
    () => ({ ...form.getValues(), ...alsoEdited }),
    () => form.control._defaultValues,
  );

  // Unlocked only once the outcome is rendered: until then a dialog that has saved still takes key presses.
  useLayoutEffect(() => {
    if (!status.isBusy) isLocked.current = false;
  }, [status]);

  async function submit(save: SaveHandler<Output>, onSaved?: () => void) {
    if (isLocked.current) return;
    isLocked.current = true;
    const startedAt = restarts.current;
    const isCurrent = () => restarts.current === startedAt;
    let failure: string | null = null;
    try {
      await form.handleSubmit(async (values) => {
        setStatus({ isBusy: true, failure: null });
        if ((await save(values)) === false || !isCurrent()) return;
        changes.forget();
        onSaved?.();
      }, onInvalid)();
    } catch (error) {
      if (!(error instanceof ActionError)) console.error('[Form] Submit failed:', error);
      failure = messageForUser(error, NOT_SAVED);
    }
    setStatus({ isBusy: false, failure: isCurrent() ? failure : null });
  }

  function restart({ keepValues = false } = {}) {
    restarts.current++;
    changes.forget();
    form.reset(defaultValues, { keepValues });
    setStatus((known) => (known.failure ? { ...known, failure: null } : known));
  }

  const markOf = (field: string) => markFrom(schema, form.getValues(), field, defaultValues[field]);
  // What is being saved is not lost.
  const hasChanges = (except?: readonly string[]) => !isLocked.current && changes.hasChanges(except);
  return { ...form, setValue, ...status, submit, markOf, restart, ...changes, hasChanges };
}
