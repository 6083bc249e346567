/** What a position brings to the form. It follows the position until the user chooses something else. */
import { useEffect, useState } from 'react';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import type { EmployeeFormState } from './employee-form';

export function useProposals({ watch, getValues, setValue }: ZodForm<EmployeeFormState>) {
  const [proposed] = useState(() => new Map<string | undefined, string>());
  useEffect(() => {
    // Only what the user does has a type. Choosing what is proposed is a choice too.
    const { unsubscribe } = watch((_, { name, type }) => {
      if (type) proposed.delete(name);
    });
    return unsubscribe;
  }, [watch, proposed]);

  /** An empty `value` takes back the proposal of an earlier position. */
  return (field: 'department' | 'roleId', value: string) => {
    const present = getValues(field);
    if (present === value || (present && present !== proposed.get(field))) return;
    proposed.set(field, value);
    setValue(field, value, { shouldDirty: true });
  };
}
