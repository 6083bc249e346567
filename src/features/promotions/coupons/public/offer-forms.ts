/** What the forms of coupons, loyalty levels and the employee discount share in checking and converting values. */
import { z } from 'zod';

export type FieldMessages<Values> = { [Name in keyof Values]?: string | false | null };

/** A form schema from a function that gives the message of each field that is wrong. */
export const schemaChecking = <Values extends object>(validate: (values: Values) => FieldMessages<Values>) =>
  z.custom<Values>().superRefine((values, context) => {
    for (const [name, message] of Object.entries(validate(values)))
      if (typeof message === 'string') context.addIssue({ code: 'custom', path: [name], message });
  }) as z.ZodType<Values, Values>;

/** An empty field is not wrong. */
export function wholeNumberMessage(value: number | null, min: number, max = Infinity): string | null {
  if (value === null) return null;
  if (value < min || value > max)
    return max === Infinity ? `Debe ser al menos ${min}` : `Debe ser entre ${min} y ${max}`;
  return Number.isInteger(value) ? null : 'Debe ser un número entero';
}

export function percentageMessage(percent: number): string | null {
  if (percent < 0.01 || percent > 100) return 'Debe ser entre 0.01% y 100%';
  return Number(percent.toFixed(2)) === percent ? null : 'Usa como máximo dos decimales';
}
