/** The dated sessions of the classes for screens, live from the replica. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { hasMomentPassed, withoutSeconds } from '@/common/days/clock-times';
import { personFullName } from '@/common/people/person-name';
import { branchNameSql } from '@/common/replica/branch-name-sql';
import { useRows } from '@/common/replica/use-rows';
import { placeholders } from '@/common/text/sql-lists';
import type { SqlRow } from '@main/bridge/types/db.types';

/**
 * What one database row tells by itself. Anything that depends on the present moment stays out,
 * because a row is transformed when it is read and not again as time passes.
 */
interface StoredSession {
  id: string;
  date: DayString;
  /** "HH:mm", as the end. */
  startTime: string;
  endTime: string;
  status: string;
  templateId: string;
  className: string;
  classType: string;
  location: string | null;
  /** Null in a gym with one branch. */
  branchName: string | null;
  /** Who gives this session: the substitute, else the instructor of the class. */
  instructorId: string;
  instructorName: string;
  maxCapacity: number;
  currentEnrollment: number;
  /**
   * Equal counts are already full: 20 enrolled of 20 gives true, 19 of 20 false. Missing numbers
   * are read as 0, so a row without either count is full too.
   */
  isFull: boolean;
  /** With VAT. */
  classPrice: number;
  classTaxRate: number;
}

export interface ClassSession extends StoredSession {
  /** Somebody can still be enrolled now. */
  esInscribible: boolean;
}

/**
 * For alias `i` this joins `i` to the instructor and `iu` to that instructor's user, the names the
 * SELECT relies on. LEFT JOIN keeps a session whose instructor is missing or deleted, with an
 * empty name. The unary `+` stops SQLite from choosing an index on `deleted_at`.
 */
const PERSON_OF = (alias: string, id: string) =>
  `LEFT JOIN "INSTRUCTORS" ${alias} ON ${alias}.id = ${id} AND +${alias}.deleted_at IS NULL
   LEFT JOIN "USERS" ${alias}u ON ${alias}u.id = ${alias}.user_id AND +${alias}u.deleted_at IS NULL`;

/** CROSS JOIN keeps the order, so that the date's index narrows the sessions first. */
const SESSIONS_SQL = `SELECT s.id, substr(s.date, 1, 10) AS date, s.start_time, s.end_time, s.status, s.template_id,
    s.max_capacity, s.current_enrollment, t.name AS class_name, t.type AS class_type, t.location, t.class_price,
    t.class_tax_rate, COALESCE(s.substitute_instructor_id, t.instructor_id) AS instructor_id,
    iif(s.substitute_instructor_id IS NULL, iu.name, xu.name) AS first_name,
    iif(s.substitute_instructor_id IS NULL, iu.last_name, xu.last_name) AS last_name,
    ${branchNameSql('s.branch_id')} AS branch_name
  FROM "CLASS_SESSIONS" s CROSS JOIN "CLASS_TEMPLATES" t ON t.id = s.template_id AND +t.deleted_at IS NULL
    ${PERSON_OF('i', 't.instructor_id')}
    ${PERSON_OF('x', 's.substitute_instructor_id')}
  WHERE s.date >= ? AND s.date < ? AND +s.deleted_at IS NULL`;

/**
 * Null text becomes '' and null numbers become 0, so screens need no null checks on them.
 * `location` and `branch_name` bypass these helpers and stay null, which lets a screen leave them
 * out.
 */
function toSession(row: SqlRow): StoredSession {
  const text = (column: string) => (row[column] as string | null) ?? '';
  const number = (column: string) => (row[column] as number | null) ?? 0;
  return {
    id: text('id'),
    date: text('date'),
    startTime: withoutSeconds(text('start_time')),
    endTime: withoutSeconds(text('end_time')),
    status: text('status'),
    templateId: text('template_id'),
    className: text('class_name'),
    classType: text('class_type'),
    location: (row.location as string | null) ?? null,
    branchName: (row.branch_name as string | null) ?? null,
    instructorId: text('instructor_id'),
    instructorName: personFullName({ name: text('first_name'), lastName: text('last_name') }),
    maxCapacity: number('max_capacity'),
    currentEnrollment: number('current_enrollment'),
    isFull: number('current_enrollment') >= number('max_capacity'),
    classPrice: number('class_price'),
    classTaxRate: number('class_tax_rate'),
  };
}

/**
 * Both filters are applied in the SQL. An empty `instructorId` or an empty `statuses` narrows
 * nothing, the same as leaving it out.
 */
export interface SessionFilters {
  instructorId?: string;
  /** By default every status. */
  statuses?: readonly string[];
}

/** Both days included, in order of time. While other days are read, `data` still holds the last ones. */
export function useClassSessionsInRange(
  from: DayString,
  to: DayString,
  { instructorId = '', statuses = [] }: SessionFilters = {},
): Read<ClassSession[]> {
  // Uses the same COALESCE as the selected `instructor_id`: a session with a substitute is found
  // under the substitute and not under the usual instructor. An empty id makes the whole
  // expression '', which adds nothing to the query.
  const ofInstructor = instructorId && ' AND COALESCE(s.substitute_instructor_id, t.instructor_id) = ?';
  const withStatus = statuses.length > 0 ? ` AND s.status IN (${placeholders(statuses)})` : '';
  // The values must follow the order of the question marks: start, end, instructor, statuses. The
  // end is exclusive, so `to` is moved one day on: Monday to Sunday asks for dates before the next
  // Monday, which also takes in a Sunday stored with a time after it. Whatever changes the query
  // has to be in the key as well.
  const read = useRows(
    ['class-sessions', from, to, instructorId, statuses.join()],
    `${SESSIONS_SQL}${ofInstructor}${withStatus} ORDER BY s.date, s.start_time`,
    [from, addDaysToDay(to, 1), ...(instructorId ? [instructorId] : []), ...statuses],
    { transform: toSession, keepPrevious: true },
  );
  const zone = useGymTimeZone();
  // A new `now` recomputes `esInscribible` although no row changed, so a class stops being open to
  // enrolment soon after it starts, even on a screen left open.
  const now = useClockTick(60_000);
  // All three conditions must hold. With 19 of 20 places taken, a scheduled class at 18:00 is open
  // until 18:00 passes in the gym's time zone; with 20 of 20 it is closed even if it starts
  // tomorrow.
  return useMemo(
    () =>
      mapRead(read, (sessions) =>
        sessions.map((session) => ({
          ...session,
          esInscribible:
            session.status === 'scheduled' &&
            !session.isFull &&
            !hasMomentPassed(session.date, session.startTime, zone, now),
        })),
      ),
    [read, zone, now],
  );
}

const SCHEDULED = ['scheduled'];

/**
 * The same day serves as both ends because the range includes them. Sessions that have already
 * begun today stay in the list, with `esInscribible` false.
 */
export function useTodayClassSessions(): Read<ClassSession[]> {
  const today = useTodayDateString();
  return useClassSessionsInRange(today, today, { statuses: SCHEDULED });
}
