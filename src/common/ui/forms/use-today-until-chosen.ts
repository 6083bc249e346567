import { useEffect } from 'react';
import type { FieldValues, Path, PathValue } from 'react-hook-form';
import type { DayString } from '../../days/calendar-days';
import type { ZodForm } from './use-zod-form';

/** A form may stay open over midnight: its date moves on with the day, unless somebody chose one. */
export function useTodayUntilChosen<Values extends FieldValues, Output, Name extends Path<Values>>(
  { formState, getFieldState, resetField }: ZodForm<Values, Output>,
  name: Name,
  today: DayString & PathValue<Values, Name>,
): void {
  const isChosen = getFieldState(name, formState).isDirty;
  useEffect(() => {
    if (!isChosen) resetField(name, { defaultValue: today });
  }, [name, today, isChosen, resetField]);
}
