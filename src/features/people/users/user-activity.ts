/** A person's appointments and class places as one list, the newest first. */
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { branchNameSql } from '@/common/replica/branch-name-sql';
import { useRows } from '@/common/replica/use-rows';

/**
 * Both halves of the query fill the same fields, so a list can show them without asking which kind
 * a row is.
 */
export interface ActivityEntry {
  kind: 'appointment' | 'class';
  /** Of the appointment or of the enrolment. */
  id: string;
  date: string;
  startTime: string | null;
  status: string;
  /**
   * For an appointment the service's name, or else its reason; for a class the template's name,
   * null once the session or the template is deleted.
   */
  title: string | null;
  /** The specialist or the instructor. */
  personName: string | null;
  /**
   * Null for each class place: only appointments carry a price of their own.
   */
  price: number | null;
  /** Null in a gym with one branch. */
  branchName: string | null;
}

/**
 * The halves of a UNION ALL are matched by position and named by the first, so a new column goes
 * in the same place in both, and ORDER BY 3, 4 means date and start time. The joins are LEFT so
 * that a deleted specialist or session doesn't hide the entry: a place whose session is gone is
 * listed under its enrolment date. In SQLite the unary plus keeps a condition from choosing the
 * index.
 */
const USER_ACTIVITY_SQL = `
  SELECT 'appointment' AS kind, a.id, COALESCE(a.date, '') AS date, a.start_time, COALESCE(a.status, '') AS status,
    COALESCE(a.service_name, a.reason) AS title, ${USER_FULL_NAME_SQL} AS person_name, a.service_price AS price,
    ${branchNameSql('COALESCE(p.branch_id, a.branch_id)')} AS branch_name
  FROM appointments a
    LEFT JOIN "SPECIALISTS" p ON p.id = a.specialist_id AND +p.deleted_at IS NULL
    LEFT JOIN "USERS" u ON u.id = p.user_id AND +u.deleted_at IS NULL
  WHERE a.user_id = ? AND +a.deleted_at IS NULL AND a.id <> ?
  UNION ALL
  SELECT 'class', e.id, COALESCE(s.date, e.enroll_date, ''), s.start_time, COALESCE(e.status, ''),
    t.name, ${USER_FULL_NAME_SQL}, NULL, ${branchNameSql('s.branch_id')}
  FROM "CLASS_ENROLLMENTS" e
    LEFT JOIN "CLASS_SESSIONS" s ON s.id = e.session_id AND +s.deleted_at IS NULL
    LEFT JOIN "CLASS_TEMPLATES" t ON t.id = s.template_id AND +t.deleted_at IS NULL
    LEFT JOIN "INSTRUCTORS" p ON p.id = t.instructor_id AND +p.deleted_at IS NULL
    LEFT JOIN "USERS" u ON u.id = p.user_id AND +u.deleted_at IS NULL
  WHERE e.user_id = ? AND +e.deleted_at IS NULL
  ORDER BY 3 DESC, 4 DESC LIMIT ?`;

/**
 * The values follow the order of the question marks, so the user is bound twice. Without a user
 * NULL is bound, which equals nothing, and the list is empty. The limit counts both kinds
 * together.
 */
export const useUserActivity = (userId: string | null | undefined, limit = 50, excludeAppointmentId = '') =>
  useRows<ActivityEntry>(['userActivityHistory', userId ?? 'none', limit, excludeAppointmentId], USER_ACTIVITY_SQL, [
    userId ?? null,
    excludeAppointmentId,
    userId ?? null,
    limit,
  ]);
