/** The form of a profile tab, which shows the stored values until somebody edits them. */
import { useState } from 'react';
import { type FieldValues, useWatch } from 'react-hook-form';
import type { z } from 'zod';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';

export interface ProfileForm<Values extends FieldValues, Output> {
  form: ZodForm<Values, Output>;
  /** What is typed while editing, else what is stored. */
  values: Values;
  isEditing: boolean;
  edit: () => void;
  close: () => void;
}

export function useProfileForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  stored: NoInfer<Values>,
): ProfileForm<Values, Output> {
  const form = useStoredForm(schema, stored);
  const typed = useWatch({ control: form.control }) as Values;
  const [isEditing, setEditing] = useState(false);

  return {
    form,
    values: isEditing ? typed : stored,
    isEditing,
    edit() {
      form.restart();
      setEditing(true);
    },
    close() {
      form.restart();
      setEditing(false);
    },
  };
}
