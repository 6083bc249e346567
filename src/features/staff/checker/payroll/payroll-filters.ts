/** The pay period and the search of the payroll tab. */
import { useState } from 'react';
import { useSearch } from 'wouter';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import type { DayString } from '@/common/days/calendar-days';
import { payPeriodBounds, type PayPeriodType } from '@/common/rules/payroll/period-pay';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';

/** Both days belong to the period. They are empty while a date of a custom period is missing. */
export interface PayrollPeriodDates {
  startDate: DayString;
  endDate: DayString;
}

export interface PayrollFilters extends PayrollPeriodDates {
  periodType: PayPeriodType;
  /** As it was applied; empty finds everybody. */
  employeeSearch: string;
}

/**
 * Until the user chooses a period, it is the gym's own, also when that arrives after the page. The dates follow the
 * calendar, so that a page left open shows the new period from its first day on.
 */
export function usePayrollFilters() {
  const zone = useGymTimeZone();
  const { defaultPayPeriod } = useAttendanceConfig().data;
  const address = useSearch();
  const [chosen, setChosen] = useState<PayPeriodType | null>(null);
  const [custom, setCustom] = useState<PayrollPeriodDates>({ startDate: '', endDate: '' });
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
