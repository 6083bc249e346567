/** The dated sessions of a class: the server makes them ahead of time from its template and follows every change of it. */
import { addMonths } from 'date-fns';
import {
  addDaysToDay,
  type DayString,
  daysBetween,
  parseDay,
  toDayString,
  weekdayOf,
} from '@/common/days/calendar-days';
import { hasMomentPassed } from '@/common/days/clock-times';
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import { TAKES_PLACE } from '@/common/rules/classes/class-places';
import { classEnrollments, classSessions, classTemplates } from '@main/powersync/tables/schedule.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { giveUpPlace } from './reservations';

type Template = RowOf<typeof classTemplates>;
type Session = RowOf<typeof classSessions>;

/** Counted from today, or from the first class if that is later. */
const DAYS_AHEAD = 56;

/** Marks the sessions that a pause took out of the calendar, so that resuming brings them back. */
const PAUSED = 'Clase en pausa';

const daysUntil = (first: DayString, last: DayString) =>
  Array.from({ length: Math.max(0, daysBetween(first, last) + 1) }, (_, index) => addDaysToDay(first, index));

/** The days on which the class takes place, from the first to the last. */
function classDays(template: Template, first: DayString, last: DayString): DayString[] {
  const start = template.start_date!;
  const end = template.end_date && template.end_date < last ? template.end_date : last;
  const days = daysUntil(first > start ? first : start, end);
  const weekDays = JSON.parse(template.week_days ?? '[]') as string[];
  const isWeekDay = (day: DayString) => weekDays.includes(WEEKDAY_KEYS[weekdayOf(day)]!);
  const monday = addDaysToDay(start, -((weekdayOf(start) + 6) % 7));
  switch (template.frequency) {
    case 'once':
      return days.filter((day) => day === start);
    case 'weekly':
      return days.filter(isWeekDay);
    case 'biweekly':
      return days.filter((day) => isWeekDay(day) && Math.floor(daysBetween(monday, day) / 7) % 2 === 0);
    case 'monthly': {
      // A class of the 31st is on the last day of a shorter month.
      const months = Array.from({ length: Math.ceil(daysBetween(start, end) / 28) + 1 }, (_, index) => index);
      const monthly = new Set(months.map((count) => toDayString(addMonths(parseDay(start), count))));
      return days.filter((day) => monthly.has(day));
    }
    default:
      return days;
  }
}

export function hasStarted(keeper: Bookkeeper, { date, start_time }: Pick<Session, 'date' | 'start_time'>): boolean {
  return hasMomentPassed(date!, start_time!, gymZone(keeper), keeper.clock.now());
}

const placesOf = ({ store }: Bookkeeper, { id }: Session) =>
  store.all<RowOf<typeof classEnrollments>>(
    `SELECT * FROM "CLASS_ENROLLMENTS" e WHERE session_id = ? AND ${TAKES_PLACE} AND deleted_at IS NULL`,
    id,
  );

/** The sessions that haven't begun, whatever their status. */
const comingSessions = (keeper: Bookkeeper, { id }: Template): Session[] =>
  keeper.store
    .all<Session>(
      'SELECT * FROM "CLASS_SESSIONS" WHERE template_id = ? AND date >= ? AND deleted_at IS NULL ORDER BY date',
      id,
      gymDay(keeper),
    )
    .filter((session) => !hasStarted(keeper, session));

/** A session in which somebody has a place is never taken away: staff must talk to them first. */
function dropIfEmpty(keeper: Bookkeeper, session: Session): boolean {
  if (placesOf(keeper, session).length > 0) return false;
  keeper.store.update(classSessions, session.id, { deleted_at: keeper.clock.iso() });
  return true;
}

const sessionForm = ({ branch_id, start_time, end_time, max_capacity }: Template) => ({
  branch_id,
  start_time,
  end_time,
  max_capacity,
});

function lastPlannedDay(keeper: Bookkeeper, { start_date }: Template): DayString {
  const today = gymDay(keeper);
  return addDaysToDay(start_date! > today ? start_date! : today, DAYS_AHEAD);
}

/** A class that is still to come today isn't moved to an hour that has passed. */
const comingDays = (keeper: Bookkeeper, template: Template): DayString[] =>
  classDays(template, gymDay(keeper), lastPlannedDay(keeper, template)).filter(
    (date) => !hasStarted(keeper, { date, start_time: template.start_time }),
  );

/** A day has one session, which may have been cancelled, or begun under another time. */
function addSessions(keeper: Bookkeeper, template: Template, days: readonly DayString[]): void {
  const { store } = keeper;
  const { id: template_id, gym_id } = template;
  for (const date of days) {
    const isOn = store.get(
      'SELECT 1 FROM "CLASS_SESSIONS" WHERE template_id = ? AND date = ? AND deleted_at IS NULL',
      template_id,
      date,
    );
    if (!isOn) store.insert(classSessions, { ...sessionForm(template), gym_id, template_id, date });
  }
  store.update(classTemplates, template_id, { last_generated_date: lastPlannedDay(keeper, template) });
}

/** Adds the sessions that are missing, moves those that the template moved, and drops the empty ones that it no longer has. */
export function planSessions(keeper: Bookkeeper, template: Template): void {
  const { store } = keeper;
  const wanted = comingDays(keeper, template);
  const form = sessionForm(template);
  for (const session of comingSessions(keeper, template)) {
    if (session.status === 'cancelled' && session.cancellation_reason === PAUSED) {
      const back = { status: 'scheduled', cancellation_reason: null } as const;
      store.update(classSessions, session.id, back);
      Object.assign(session, back);
    }
    if (session.status === 'scheduled' && !wanted.includes(session.date!) && dropIfEmpty(keeper, session)) continue;
    const isMoved = Object.entries(form).some(([column, value]) => session[column as keyof typeof form] !== value);
    if (session.status === 'scheduled' && wanted.includes(session.date!) && isMoved)
      store.update(classSessions, session.id, form);
  }
  addSessions(keeper, template, wanted);
}

/**
 * What passes with the days: sessions are over, and running classes get further ones. Days that were planned before are left
 * alone, because somebody may have moved or cancelled one of their sessions.
 */
export function continueClasses(keeper: Bookkeeper): void {
  const { store, session } = keeper;
  const past = store.all<{ id: string }>(
    `SELECT id FROM "CLASS_SESSIONS" WHERE gym_id = ? AND status = 'scheduled' AND date < ? AND deleted_at IS NULL`,
    session.gymId,
    gymDay(keeper),
  );
  for (const { id } of past) store.update(classSessions, id, { status: 'completed' });
  const running = store.all<Template>(
    `SELECT * FROM "CLASS_TEMPLATES" WHERE gym_id = ? AND status = 'active' AND deleted_at IS NULL`,
    session.gymId,
  );
  for (const template of running) {
    const planned = template.last_generated_date ?? '';
    if (planned < lastPlannedDay(keeper, template))
      addSessions(
        keeper,
        template,
        comingDays(keeper, template).filter((date) => date > planned),
      );
  }
}

/** Empty sessions leave the calendar; the others stay in it as cancelled, with their places. */
export function pauseSessions(keeper: Bookkeeper, template: Template): void {
  for (const session of comingSessions(keeper, template))
    if (session.status === 'scheduled' && !dropIfEmpty(keeper, session))
      keeper.store.update(classSessions, session.id, { status: 'cancelled', cancellation_reason: PAUSED });
}

/** With them go the places, so that a plan gets its classes back. */
export function deleteSessions(keeper: Bookkeeper, template: Template): void {
  for (const session of comingSessions(keeper, template)) {
    for (const place of placesOf(keeper, session)) giveUpPlace(keeper, place);
    dropIfEmpty(keeper, session);
  }
}
