/** The gym's rules for lateness, absences and pay. The replica may hold NULL in any of them, so all reads go through here. */
import { DEFAULT_AUTO_CLOCK_OUT_HOURS } from './checker-times';

export const PAY_PERIODS = ['weekly', 'biweekly', 'monthly'] as const;
export type PayPeriod = (typeof PAY_PERIODS)[number];

export interface AttendanceConfigInput {
  /** Minutes after which late arrivals cost money. */
  lateToleranceMinutes: number;
  /** Pesos. */
  minimumLateDeduction: number;
  /** Minutes after which a late arrival counts as an absence. */
  absentToleranceMinutes: number;
  defaultPayPeriod: PayPeriod;
  holidayMultiplier: number;
  /** Minutes after which the server marks an entry as late. */
  toleranceMinutesLate: number;
  autoClockOutAfterHours: number;
}

/** Without a stored row the identity is empty. */
export interface AttendanceConfig extends AttendanceConfigInput {
  id: string;
  gymId: string;
  createdAt: string;
  updatedAt: string;
}

export const ATTENDANCE_CONFIG_DEFAULTS: Readonly<AttendanceConfigInput> = {
  lateToleranceMinutes: 15,
  minimumLateDeduction: 50,
  absentToleranceMinutes: 60,
  defaultPayPeriod: 'biweekly',
  holidayMultiplier: 2,
  toleranceMinutesLate: 10,
  autoClockOutAfterHours: DEFAULT_AUTO_CLOCK_OUT_HOURS,
};

function numberOrDefault(value: unknown, fallback: number): number {
  if (typeof value === 'number') return value;
  if (value == null || value === '') return fallback;
  const number = Number(value);
  return Number.isFinite(number) ? number : fallback;
}

const normalizePayPeriod = (value: unknown): PayPeriod =>
  PAY_PERIODS.find((period) => period === value) ?? ATTENDANCE_CONFIG_DEFAULTS.defaultPayPeriod;

type StoredConfig = Readonly<Partial<Record<keyof AttendanceConfig, unknown>>> | null | undefined;

/** The seven values that the configuration form edits. */
export function toAttendanceConfigInput(config: StoredConfig): AttendanceConfigInput {
  const number = (field: Exclude<keyof AttendanceConfigInput, 'defaultPayPeriod'>) =>
    numberOrDefault(config?.[field], ATTENDANCE_CONFIG_DEFAULTS[field]);
  return {
    lateToleranceMinutes: number('lateToleranceMinutes'),
    minimumLateDeduction: number('minimumLateDeduction'),
    absentToleranceMinutes: number('absentToleranceMinutes'),
    defaultPayPeriod: normalizePayPeriod(config?.defaultPayPeriod),
    holidayMultiplier: number('holidayMultiplier'),
    toleranceMinutesLate: number('toleranceMinutesLate'),
    autoClockOutAfterHours: number('autoClockOutAfterHours'),
  };
}

export function resolveAttendanceConfig(row: StoredConfig): AttendanceConfig {
  const text = (field: 'id' | 'gymId' | 'createdAt' | 'updatedAt') => (row?.[field] as string | null | undefined) ?? '';
  return {
    id: text('id'),
    gymId: text('gymId'),
    ...toAttendanceConfigInput(row),
    createdAt: text('createdAt'),
    updatedAt: text('updatedAt'),
  };
}
