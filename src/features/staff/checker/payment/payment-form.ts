/** The form that pays a period from its attendance. The period's own figures come from outside and may change meanwhile. */
import { z } from 'zod';
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, type Pesos } from '@/common/money/cents';
import {
  acknowledgementKey,
  hasNegativeAdjustment,
  type ManualAdjustment,
  reviewAcknowledgementErrors,
  totalBonusesAndDeductions,
} from '@/common/rules/payroll/payment-texts';
import { payrollNetAmount, type PayrollPeriodSummary } from '@/common/rules/payroll/period-pay';
import { EMPLOYEE_PAYMENT_METHODS } from '@main/powersync/tables/enums';

/** Days that the user has to have looked at before the period is paid. */
export interface DaysToReview {
  autoClosedDates: readonly DayString[];
  missingClockOutDates: readonly DayString[];
  /** Today and later days. */
  unfinishedDates: readonly DayString[];
}

export type PeriodMoney = Pick<PayrollPeriodSummary, 'baseSalary' | 'holidayBonuses' | 'lateDeductions'>;

export interface PaymentAmounts {
  base: Pesos;
  bonuses: Pesos;
  deductions: Pesos;
  net: Pesos;
}

/** A line as it is typed, in cents. */
const adjustment = z.object({
  id: z.string(),
  type: z.enum(['bonus', 'deduction']),
  description: z.string(),
  amount: z.number().nullable(),
});
export type AdjustmentLine = z.infer<typeof adjustment>;

export const toAdjustments = (lines: readonly AdjustmentLine[]): ManualAdjustment[] =>
  lines.map((line) => ({ ...line, amount: fromCents(line.amount ?? 0) }));

export function paymentAmounts(money: PeriodMoney, adjustments: readonly ManualAdjustment[]): PaymentAmounts {
  const { bonuses, deductions } = totalBonusesAndDeductions(money, adjustments);
  const base = money.baseSalary;
  return { base, bonuses, deductions, net: payrollNetAmount(base, bonuses, deductions) };
}

function amountError({ base, net }: PaymentAmounts): string | false {
  if (base < 0) return 'El sueldo base no puede ser negativo';
  if (net === 0) return 'El monto es $0: no hay horas trabajadas ni sueldo para pagar en este periodo';
  return net < 0 && 'Los descuentos superan el sueldo base más los bonos: el neto quedaría negativo';
}

function adjustmentsError(adjustments: readonly ManualAdjustment[]): string | false {
  if (hasNegativeAdjustment(adjustments))
    return 'Los montos de los ajustes no pueden ser negativos: usa el tipo Descuento';
  return (
    adjustments.some(({ amount, description }) => amount > 0 && !description.trim()) &&
    'Todos los ajustes con monto deben tener descripción'
  );
}

const acknowledgement = z.string().nullable();

const paymentFields = z.object({
  paymentDate: z.string().min(1, 'La fecha de pago es requerida'),
  paymentMethod: z.enum(EMPLOYEE_PAYMENT_METHODS, 'El método de pago es requerido'),
  /** Null until the user types: the breakdown of the payment then stands in for them. */
  notes: z.string().nullable(),
  adjustments: z.array(adjustment),
  /** Holds no value: it is where an error of the total shows. */
  amount: z.null(),
  // Each is the key of the days that were confirmed.
  autoClosed: acknowledgement,
  missingClockOut: acknowledgement,
  unfinished: acknowledgement,
});
export type PaymentForm = z.infer<typeof paymentFields>;

export const paymentSchema = (money: PeriodMoney, days: DaysToReview, today: DayString) =>
  paymentFields.superRefine((form, context) => {
    const adjustments = toAdjustments(form.adjustments);
    const { unfinishedDates } = days;
    const errors: Partial<Record<keyof PaymentForm, string | false>> = {
      ...reviewAcknowledgementErrors(days, form),
      unfinished:
        unfinishedDates.length > 0 &&
        form.unfinished !== acknowledgementKey(unfinishedDates) &&
        'Confirma que esos días quedarán como pagados',
      amount: amountError(paymentAmounts(money, adjustments)),
      adjustments: adjustmentsError(adjustments),
      paymentDate: form.paymentDate > today && 'La fecha de pago no puede ser después de hoy',
    };
    for (const [field, message] of Object.entries(errors))
      if (message) context.addIssue({ code: 'custom', path: [field], message });
  });

export const emptyPayment = (today: DayString): PaymentForm => ({
  paymentDate: today,
  paymentMethod: 'TRANSFER',
  notes: null,
  adjustments: [],
  amount: null,
  autoClosed: null,
  missingClockOut: null,
  unfinished: null,
});
