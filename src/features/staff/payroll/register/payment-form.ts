/** The form that registers a payroll payment. Amounts are in cents; an empty field is null. */
import { z } from 'zod';
import { type Cents, fromCents, type Pesos } from '@/common/money/cents';
import { payrollNetAmount } from '@/common/rules/payroll/period-pay';
import { EMPLOYEE_PAYMENT_METHODS } from '@main/powersync/tables/enums';

interface PaymentAmounts {
  baseAmount: Cents | null;
  bonuses: Cents | null;
  deductions: Cents | null;
}

/**
 * An empty field counts as 0, and cents become pesos before the sum: 100000, null and 20000 go in
 * as 1000, 0 and 200. The schema and the total shown in the dialog both use it, so they can't
 * disagree.
 */
export const netOf = ({ baseAmount, bonuses, deductions }: PaymentAmounts): Pesos =>
  payrollNetAmount(fromCents(baseAmount ?? 0), fromCents(bonuses ?? 0), fromCents(deductions ?? 0));

/**
 * Null and 0 both pass; a negative number gets the text of its own field.
 */
const amount = (negativeText: string) => z.number().min(0, negativeText).nullable();

/**
 * Dates are compared as text, which works for year-first strings. A missing date skips that
 * comparison, having its own message, and equal dates pass as a period of one day.
 */
export const payrollPaymentFormSchema = z
  .object({
    employeeId: z.string().min(1, 'Debes seleccionar un empleado'),
    periodStart: z.string().min(1, 'El inicio del periodo es requerido'),
    periodEnd: z.string().min(1, 'El fin del periodo es requerido'),
    baseAmount: z
      .number()
      .nullable()
      .refine((cents) => cents !== null && cents > 0, 'El sueldo base debe ser mayor a 0'),
    bonuses: amount('Los bonos no pueden ser negativos'),
    deductions: amount('Los descuentos no pueden ser negativos'),
    paymentMethod: z.enum(EMPLOYEE_PAYMENT_METHODS),
    notes: z.string(),
  })
  .refine(({ periodStart, periodEnd }) => !periodStart || !periodEnd || periodStart <= periodEnd, {
    path: ['periodEnd'],
    error: 'El inicio del periodo no puede ser posterior al fin',
  })
  .refine((values) => netOf(values) >= 0, {
    path: ['deductions'],
    error: 'Los descuentos superan el sueldo base más los bonos',
  });

/**
 * The input type keeps baseAmount nullable, although the schema refuses null.
 */
export type PayrollPaymentForm = z.input<typeof payrollPaymentFormSchema>;
