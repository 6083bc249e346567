/** Which sessions the class calendars show; all calendars of the window share it, and nothing is saved. */
import { create } from 'zustand';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { onNextUser } from '@/common/session/on-next-user';
import { matchesSearch } from '@/common/text/search';
import { locationLabel } from '@/features/classes/templates/public/class-labels';
import type { ClassSession } from './public/class-sessions';

export interface ClassCalendarFilters {
  /** Empty for all, as the next two. */
  classType: string;
  instructorId: string;
  location: string;
  search: string;
  /** Only sessions in which somebody can still be enrolled. */
  onlyAvailable: boolean;
  onlyToday: boolean;
  /** Today and tomorrow, as whole days. */
  onlyNext24Hours: boolean;
}

export const CLASS_CALENDAR_DEFAULT_FILTERS: ClassCalendarFilters = {
  classType: '',
  instructorId: '',
  location: '',
  search: '',
  onlyAvailable: false,
  onlyToday: false,
  onlyNext24Hours: false,
};

interface FilterStore {
  filters: ClassCalendarFilters;
  setFilter: <Field extends keyof ClassCalendarFilters>(field: Field, value: ClassCalendarFilters[Field]) => void;
  reset: () => void;
}

export const useClassCalendarFilters = create<FilterStore>((set) => ({
  filters: CLASS_CALENDAR_DEFAULT_FILTERS,
  setFilter: (field, value) => set(({ filters }) => ({ filters: { ...filters, [field]: value } })),
  reset: () => set({ filters: CLASS_CALENDAR_DEFAULT_FILTERS }),
}));

onNextUser(() => useClassCalendarFilters.getState().reset());

/** The instructor is already a condition of the read. */
export function filterSessions(
  sessions: readonly ClassSession[],
  filters: ClassCalendarFilters,
  today: DayString,
): ClassSession[] {
  const { classType, location, search, onlyAvailable, onlyToday, onlyNext24Hours } = filters;
  const lastDay = onlyToday ? today : addDaysToDay(today, 1);
  const isInWindow = (date: DayString) => !(onlyToday || onlyNext24Hours) || (date >= today && date <= lastDay);
  return sessions.filter(
    (session) =>
      (!classType || session.classType === classType) &&
      (!location || session.location?.trim() === location) &&
      (!onlyAvailable || session.esInscribible) &&
      isInWindow(session.date) &&
      matchesSearch([session.className, session.instructorName, locationLabel(session.location)], search),
  );
}
