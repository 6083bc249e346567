/** The pay period and the search of the payroll tab. */
import { useState } from 'react';
import { useSearch } from 'wouter';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import type { DayString } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { payPeriodBounds, type PayPeriodType } from '@/common/rules/payroll/period-pay';
import { daysInclusive, MAX_PAY_PERIOD_DAYS } from '@/common/rules/payroll/wage-suggestion';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';

/** Both days belong to the period. */
export interface PayrollPeriodDates {
  startDate: DayString;
  endDate: DayString;
}

export interface PayrollFilters extends PayrollPeriodDates {
  periodType: PayPeriodType;
  /** As it was applied; empty finds everybody. */
  employeeSearch: string;
}

const NO_PERIOD: PayrollPeriodDates = { startDate: '', endDate: '' };

/**
 * A date that is still being typed can name a period of centuries, whose computation would stop the window. One that
 * ends before it starts has no days, and its total of $0 would look like a payroll without wages.
 */
export function periodError({ startDate, endDate }: PayrollPeriodDates): string | null {
  if (hasShortYear(startDate) || hasShortYear(endDate)) return SHORT_YEAR_TEXT;
  if (startDate && endDate && endDate < startDate) return 'Es anterior a la de inicio';
  return daysInclusive(startDate, endDate) > MAX_PAY_PERIOD_DAYS
    ? `Elige un periodo de hasta ${MAX_PAY_PERIOD_DAYS} días`
    : null;
}

/** The days to compute: none while a date is missing or wrong. */
export const periodOf = ({ startDate, endDate }: PayrollFilters): PayrollPeriodDates =>
  startDate && endDate && !periodError({ startDate, endDate }) ? { startDate, endDate } : NO_PERIOD;

/**
 * Until the user chooses a period, it is the gym's own, also when that arrives after the page. The dates follow the
 * calendar, so that a page left open shows the new period from its first day on.
 */
export function usePayrollFilters() {
  const zone = useGymTimeZone();
  const { defaultPayPeriod } = useAttendanceConfig().data;
  const address = useSearch();
  const [chosen, setChosen] = useState<PayPeriodType | null>(null);
  const [custom, setCustom] = useState(NO_PERIOD);
  const [employeeSearch, setEmployeeSearch] = useState(() => new URLSearchParams(address).get('search') ?? '');

  const periodType = chosen ?? defaultPayPeriod;
  const dates = periodType === 'custom' ? custom : payPeriodBounds(periodType, zone);
  const filters: PayrollFilters = { periodType, ...dates, employeeSearch };
  const change = (changes: Partial<PayrollFilters>) => {
    const next = { ...filters, ...changes };
    if (changes.periodType) setChosen(changes.periodType);
    setCustom({ startDate: next.startDate, endDate: next.endDate });
    setEmployeeSearch(next.employeeSearch);
  };
  return [filters, change] as const;
}
