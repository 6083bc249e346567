/*
 * Runs filterSessions over four sessions on consecutive days, with 2026-03-11 as today. Each case
 * changes a few of the default filters and names the ids that must remain, in their original
 * order.
 */
import { expect, it } from 'vitest';
import { CLASS_CALENDAR_DEFAULT_FILTERS, type ClassCalendarFilters, filterSessions } from './calendar-filters';
import type { ClassSession } from './public/class-sessions';

/**
 * The trailing space in the location is deliberate test data: the filter "Sala 1" matches only
 * because the session's location is trimmed first.
 */
const session = (id: string, date: string, more: Partial<ClassSession> = {}) =>
  ({
    id,
    date,
    classType: 'yoga',
    className: 'Yoga',
    instructorName: 'Ana Ruiz',
    location: 'Sala 1 ',
    ...more,
  }) as ClassSession;

/**
 * "tomorrow" has no location, so it drops out both of the location case and of the search for
 * "ruiz sala".
 */
const SESSIONS = [
  session('yesterday', '2026-03-10'),
  session('today', '2026-03-11', { esInscribible: true, className: 'Meditación' }),
  session('tomorrow', '2026-03-12', { location: null }),
  session('later', '2026-03-13', { classType: 'hiit', esInscribible: true }),
];

it.each<[Partial<ClassCalendarFilters>, string]>([
  [{}, 'yesterday today tomorrow later'],
  [{ onlyNext24Hours: true }, 'today tomorrow'],
  [{ onlyNext24Hours: true, onlyToday: true }, 'today'],
  [{ location: 'Sala 1' }, 'yesterday today later'],
  [{ onlyAvailable: true, classType: 'hiit' }, 'later'],
  [{ search: ' meditacion ' }, 'today'],
  [{ search: 'ruiz sala' }, 'yesterday today later'],
])('%o', (filters, expected) => {
  const found = filterSessions(SESSIONS, { ...CLASS_CALENDAR_DEFAULT_FILTERS, ...filters }, '2026-03-11');
  expect(found.map(({ id }) => id).join(' ')).toBe(expected);
});
