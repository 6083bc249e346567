/**
 * The form of a stored record. Another desk's change reaches the fields that the user has left alone, so that saving doesn't
 * undo it. What they typed stays: a record may change with every entry at the door.
 */
import { useEffect, useEffectEvent } from 'react';
import type { FieldValues } from 'react-hook-form';
import type { z } from 'zod';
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
  const follow = useEffectEvent(() =>
    form.reset(stored, { keepDirtyValues: true, keepErrors: true, keepIsSubmitted: true }),
  );
  const storedText = JSON.stringify(stored);
  useEffect(() => follow(), [storedText]);
  return { ...form, isChanged };
}
