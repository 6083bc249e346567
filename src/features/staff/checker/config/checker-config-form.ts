/** What the checker's rules may be. */
import { z } from 'zod';
import { PAY_PERIODS } from '@/common/rules/payroll/attendance-config';

/**
 * Both limits are also written into the messages below, so the text follows when a limit changes.
 */
const HOLIDAY_MULTIPLIER_MIN = 1;
const HOLIDAY_MULTIPLIER_MAX = 3;

const NEGATIVE = 'No puede ser negativo';
/**
 * Refuses 7.5 as well as NaN. The range is added by each rule.
 */
const whole = () => z.number().int('Debe ser un número entero');

/**
 * The two tolerances are checked against each other: with a late tolerance of 15, an absence
 * tolerance of 10 is refused and 15 passes. The error is placed on the absence field.
 */
export const checkerConfigSchema = z
  .object({
    toleranceMinutesLate: whole().min(0, NEGATIVE).max(120, 'Máximo 120 minutos'),
    autoClockOutAfterHours: whole().min(1, 'Mínimo 1 hora').max(24, 'Máximo 24 horas'),
    lateToleranceMinutes: whole().min(0, NEGATIVE).max(120, 'Máximo 120 minutos'),
    /** In cents. */
    minimumLateDeduction: z.number().min(0, NEGATIVE),
    absentToleranceMinutes: whole().min(0, NEGATIVE).max(480, 'Máximo 480 minutos'),
    holidayMultiplier: z
      .number()
      .min(HOLIDAY_MULTIPLIER_MIN, `Mínimo ${HOLIDAY_MULTIPLIER_MIN}x`)
      .max(HOLIDAY_MULTIPLIER_MAX, `Máximo ${HOLIDAY_MULTIPLIER_MAX}x`),
    defaultPayPeriod: z.enum(PAY_PERIODS),
  })
  .refine((rules) => rules.absentToleranceMinutes >= rules.lateToleranceMinutes, {
    path: ['absentToleranceMinutes'],
    error: 'Debe ser mayor o igual que la tolerancia para retardo',
  });

/**
 * A key added to the schema also becomes a field name in the dialog.
 */
export type CheckerConfigForm = z.infer<typeof checkerConfigSchema>;
