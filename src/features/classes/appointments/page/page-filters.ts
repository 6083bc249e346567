/** What narrows the calendar and the list of the appointments page. */
import { useMemo } from 'react';
import { useMinuteOfDay, useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay } from '@/common/days/calendar-days';
import { timeOfMinutes } from '@/common/days/clock-times';
import type { AppointmentStatus, SpecialtyType } from '@main/powersync/tables/enums';
import type { Appointment, AppointmentFilters } from '../public/appointment-reads';

/**
 * Null or false means that a field doesn't narrow anything. countFilters and usePageFilters both
 * rely on this, so a new field needs a falsy value for "off".
 */
export interface AppointmentFilterState {
  specialistType: SpecialtyType | null;
  specialist: string | null;
  status: AppointmentStatus | null;
  /** At most one of these two. */
  todayOnly: boolean;
  next24Hours: boolean;
}

export const NO_FILTERS: AppointmentFilterState = {
  specialistType: null,
  specialist: null,
  status: null,
  todayOnly: false,
  next24Hours: false,
};

/**
 * Counts the truthy fields: a specialist, a status and `todayOnly` make 3, and NO_FILTERS makes 0.
 */
export const countFilters = (filters: AppointmentFilterState): number => Object.values(filters).filter(Boolean).length;

export interface PageFilters extends AppointmentFilters {
  /**
   * Compared with the type on the joined specialist, so an appointment whose specialist is deleted
   * passes for no type.
   */
  specialistType?: SpecialtyType;
}

/** A window of 24 hours moves on with the clock. */
export function usePageFilters({ specialistType, specialist, status, ...days }: AppointmentFilterState): PageFilters {
  const today = useTodayDateString();
  const now = timeOfMinutes(useMinuteOfDay());
  const { todayOnly, next24Hours } = days;
  // Null unless the 24-hour window is on. The memo depends on this and not on `now`, so without
  // the window its result doesn't change with each minute.
  const since = next24Hours ? now : null;
  // Filters that are off leave their key out altogether. On 2026-12-21 at 18:30 the window gives
  // the days 2026-12-21 to 2026-12-22, starting after "2026-12-21 18:30" and before "2026-12-22
  // 18:30".
  return useMemo(() => {
    const tomorrow = addDaysToDay(today, 1);
    return {
      ...(specialistType && { specialistType }),
      ...(specialist && { specialistId: specialist }),
      ...(status && { status }),
      ...(todayOnly && { dateFrom: today, dateTo: today }),
      ...(since !== null && {
        dateFrom: today,
        dateTo: tomorrow,
        startingAfter: `${today} ${since}`,
        startingBefore: `${tomorrow} ${since}`,
      }),
    };
  }, [specialistType, specialist, status, todayOnly, since, today]);
}

/** Whole days: a calendar shows today and tomorrow for the next 24 hours. */
export const passesInCalendar = (one: Appointment, filters: PageFilters): boolean =>
  (!filters.specialistType || one.specialist?.specialtyType === filters.specialistType) &&
  (!filters.specialistId || one.specialistId === filters.specialistId) &&
  (!filters.status || one.status === filters.status) &&
  (!filters.dateFrom || one.date >= filters.dateFrom) &&
  (!filters.dateTo || one.date <= filters.dateTo);
