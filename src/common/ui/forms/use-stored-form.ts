/**
 * The form of a stored record. Another desk's change reaches the fields that the user has left alone, so that saving doesn't
 * undo it. What they typed stays: a record may change with every entry at the door. Of a list of plain values each entry is
 * such a field.
 */
import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import type { FieldValues, Path, PathValue } from 'react-hook-form';
import type { z } from 'zod';
import { withEdit } from './list-edit';
import { useZodForm, type ZodForm, type ZodFormOptions } from './use-zod-form';

interface StoredForm<Values extends FieldValues, Output> extends ZodForm<Values, Output> {
  isChanged: boolean;
}

export function useStoredForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  stored: NoInfer<Values>,
  options?: Pick<ZodFormOptions, 'alsoEdited'>,
): StoredForm<Values, Output> {
  const form = useZodForm(schema, stored, options);
  // Read here also because the form keeps track only of what is read.
  const isChanged = Object.keys(form.formState.dirtyFields).length > 0;
  const known = useRef(stored);
  const follow = useEffectEvent(() => {
    const [before, typed] = [known.current, form.getValues()];
    known.current = stored;
    form.reset(stored, { keepDirtyValues: true, keepErrors: true, keepIsSubmitted: true });
    for (const name of Object.keys(stored) as Path<Values>[])
      if (Array.isArray(stored[name])) {
        const list = withEdit(stored[name], { from: before[name], to: typed[name] });
        form.setValue(name, list as PathValue<Values, typeof name>, { shouldDirty: true });
      }
  });
  const storedText = JSON.stringify(stored);
  useEffect(() => follow(), [storedText]);

  const { setValue: set } = form;
  // A switch that fills in other fields edits them too: the next change from elsewhere must not take that back.
  const setValue = useCallback<typeof set>(
    (name, value, setting) => set(name, value, { shouldDirty: true, ...setting }),
    [set],
  );
  return { ...form, setValue, isChanged };
}
