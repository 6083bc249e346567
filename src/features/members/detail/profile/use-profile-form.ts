/** The form of a profile tab, which shows the stored values until somebody edits them. */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type FieldPath, type FieldValues, useWatch } from 'react-hook-form';
import type { z } from 'zod';
import { useZodForm, type ZodForm } from '@/common/ui/forms/use-zod-form';

export interface ProfileForm<Values extends FieldValues, Output> {
  form: ZodForm<Values, Output>;
  /** What is typed while editing, else what is stored. */
  values: Values;
  isEditing: boolean;
  edit: () => void;
  close: () => void;
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export function useProfileForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  stored: NoInfer<Values>,
): ProfileForm<Values, Output> {
  const form = useZodForm(schema, stored);
  const typed = useWatch({ control: form.control }) as Values;
  const [isEditing, setEditing] = useState(false);

  // Another desk's change reaches the fields that the user has left alone, so that saving doesn't undo it. What they
  // typed stays: the member's row also changes with every entry at the door.
  const previous = useRef(stored);
  const follow = useEffectEvent(() => {
    for (const name of Object.keys(stored) as FieldPath<Values>[])
      if (isSame(form.getValues(name), previous.current[name])) form.setValue(name, stored[name]);
    previous.current = stored;
  });
  const storedText = JSON.stringify(stored);
  useEffect(() => follow(), [storedText]);

  return {
    form,
    values: isEditing ? typed : stored,
    isEditing,
    edit() {
      form.restart();
      setEditing(true);
    },
    close: () => setEditing(false),
  };
}
