/** Appointments as the replica has them, with the names of their client and specialist. */
import { withoutSeconds } from '@/common/days/clock-times';
import { personFullName } from '@/common/people/person-name';
import { branchNameSql } from '@/common/replica/branch-name-sql';
import { matchesSearch } from '@/common/text/search';
import { placeholders } from '@/common/text/sql-lists';
import type { SqlRow, SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import type { AppointmentStatus, SpecialtyType } from '@main/powersync/tables/enums';

type Text = string | null;

/**
 * Built by mapAppointmentRow from one row of SELECT. The ids of specialist and member are the
 * appointment's own columns and stay filled when the joined record is gone, so test `specialist`
 * or `member` to know whether there is one.
 */
export interface Appointment {
  id: string;
  specialistId: string;
  /** The client, member or not. */
  userId: string;
  memberId: Text;
  date: string;
  /** "HH:MM", as the end. */
  startTime: string;
  endTime: string;
  /**
   * In minutes.
   */
  duration: number;
  status: AppointmentStatus;
  serviceId: Text;
  serviceName: Text;
  servicePrice: number | null;
  reason: Text;
  notes: Text;
  isFirstAppointment: boolean;
  sendReminder: boolean;
  createdAt: string;
  updatedAt: string;
  /** Absent once the specialist is deleted, as the name. */
  specialist?: {
    id: string;
    firstName: string;
    lastName: string;
    specialty: string;
    specialtyType: SpecialtyType;
    photo?: string;
  };
  specialistName?: string;
  user: { id: string; name: string; lastName: Text; email: string; phone: Text; profilePictureUrl: Text };
  member?: {
    id: string;
    userId?: string;
    memberNumber?: string;
    firstName: string;
    lastName: string;
    email?: string;
    phone?: string;
    membershipStatus: Text;
  };
  /**
   * The member's name, else the user's, else a fixed text, so it isn't empty even when both
   * records are gone.
   */
  clientName: string;
  /** Where the specialist works, which may be another branch than the one that booked. Null in a gym with one. */
  branchName: string | null;
}

/**
 * Two functions share these. buildAppointmentsQuery turns specialist, days and status into SQL;
 * filterAppointments applies the search, user, member, start window and paging to the mapped rows.
 * A caller that runs only one of them gets only its half.
 */
export interface AppointmentFilters {
  specialistId?: string;
  date?: string;
  dateFrom?: string;
  dateTo?: string;
  status?: AppointmentStatus | readonly AppointmentStatus[];
  search?: string;
  userId?: string;
  memberId?: string;
  /** "2026-12-21 18:30", as the next; both included. */
  startingAfter?: string;
  startingBefore?: string;
  offset?: number;
  limit?: number;
}

const EXTERNAL_CLIENT_NAME = 'Cliente externo';

/**
 * The deletion check belongs in the ON clause: a deleted specialist then leaves null columns,
 * while in WHERE it would drop the whole appointment from the result.
 */
const joinLive = (table: string, alias: string, id: string) =>
  `LEFT JOIN "${table}" ${alias} ON ${alias}.id = ${id} AND +${alias}.deleted_at IS NULL`;

/**
 * Exactly one space between names and none at the ends, because SELECT turns each space into a
 * comma.
 */
const OWN_COLUMNS =
  'id specialist_id user_id member_id date start_time end_time duration status service_id service_name service_price ' +
  'reason notes is_first_appointment send_reminder created_at updated_at';

/**
 * "id date" becomes "a.id a.date" and then "a.id, a.date". `found_specialist` and `found_member`
 * are the ids from the joined tables, null when no live record was found, and mapAppointmentRow
 * decides by them. The text ends in WHERE, so whoever uses it has to add at least one condition.
 */
const SELECT = `SELECT ${OWN_COLUMNS.replaceAll(/\w+/g, 'a.$&').replaceAll(' ', ', ')},
    s.id AS found_specialist, s.specialty, s.specialty_type, s.photo,
    su.name AS specialist_first_name, su.last_name AS specialist_last_name,
    m.id AS found_member, m.user_id AS member_user_id, m.member_number, m.membership_status,
    mu.name AS member_first_name, mu.last_name AS member_last_name, mu.email AS member_email, mu.phone AS member_phone,
    u.name AS user_name, u.last_name AS user_last_name, u.email AS user_email, u.phone AS user_phone,
    u.profile_picture_url AS user_photo, ${branchNameSql('COALESCE(s.branch_id, a.branch_id)')} AS branch_name
  FROM "APPOINTMENTS" a
    ${joinLive('SPECIALISTS', 's', 'a.specialist_id')}
    ${joinLive('USERS', 'su', 's.user_id')}
    ${joinLive('members', 'm', 'a.member_id')}
    ${joinLive('USERS', 'mu', 'm.user_id')}
    ${joinLive('USERS', 'u', 'a.user_id')}
  WHERE`;

export const appointmentStatement = (id: string): SqlStatement => ({
  sql: `${SELECT} a.id = ? AND +a.deleted_at IS NULL LIMIT 1`,
  params: [id],
});

/** Only a list from a day on begins with the earliest. */
export function buildAppointmentsQuery(filters: AppointmentFilters = {}): SqlStatement {
  const { specialistId, date, dateFrom, dateTo, status } = filters;
  // Any of the three day filters is enough. Specialist and status then get a leading plus, as in
  // `+a.specialist_id = ?`, which keeps SQLite from picking their indexes; without a day they stay
  // open to an index.
  const hasDay = Boolean(date || dateFrom || dateTo);
  // The index on days finds the fewest rows.
  const other = hasDay ? '+' : '';
  // Starts with one condition, so there is something after WHERE even without filters.
  const conditions = ['+a.deleted_at IS NULL'];
  const params: SqlValue[] = [];
  // Condition and values are added in one step, because the question marks are matched to `params`
  // by position.
  const add = (condition: string, ...values: SqlValue[]) => {
    conditions.push(condition);
    params.push(...values);
  };
  if (specialistId) add(`${other}a.specialist_id = ?`, specialistId);
  if (date) add('a.date = ?', date);
  if (dateFrom) add('a.date >= ?', dateFrom);
  if (dateTo) add('a.date <= ?', dateTo);
  // A single status is compared directly, and a list gets one placeholder for each of its values.
  if (typeof status === 'string') add(`${other}a.status = ?`, status);
  else if (status) add(`${other}a.status IN (${placeholders(status)})`, ...status);
  const direction = dateFrom && !dateTo && !date ? 'ASC' : 'DESC';
  return {
    sql: `${SELECT} ${conditions.join(' AND ')} ORDER BY a.date ${direction}, a.start_time ${direction}`,
    params,
  };
}

/**
 * Turns null and an empty text into undefined, for the fields that are optional rather than
 * nullable.
 */
const optional = (value: unknown) => (value as string | null) || undefined;

/**
 * Expects the column aliases of SELECT; renaming one there without changing it here would silently
 * give empty values, since a column that isn't found reads as undefined.
 */
export function mapAppointmentRow(row: SqlRow): Appointment {
  // Null becomes an empty text here, whereas `textOrNull` turns an empty text into null. Which one
  // a field uses follows from whether its type allows null.
  const text = (column: string) => (row[column] as Text) ?? '';
  const textOrNull = (column: string) => (row[column] as Text) || null;
  // 'specialist' reads `specialist_first_name` and `specialist_last_name`. A blank name is falsy,
  // which lets the callers below move on to their fallback.
  const nameIn = (prefix: string) =>
    personFullName({ name: text(`${prefix}_first_name`), lastName: text(`${prefix}_last_name`) });
  const userName = personFullName({ name: text('user_name'), lastName: text('user_last_name') });
  return {
    id: text('id'),
    specialistId: text('specialist_id'),
    userId: text('user_id'),
    memberId: textOrNull('member_id'),
    date: text('date'),
    startTime: withoutSeconds(text('start_time')),
    endTime: withoutSeconds(text('end_time')),
    duration: Number(row.duration ?? 0),
    status: row.status as AppointmentStatus,
    serviceId: textOrNull('service_id'),
    serviceName: textOrNull('service_name'),
    servicePrice: (row.service_price as number | null) ?? null,
    reason: textOrNull('reason'),
    notes: textOrNull('notes'),
    isFirstAppointment: Boolean(row.is_first_appointment),
    sendReminder: Boolean(row.send_reminder),
    createdAt: text('created_at'),
    updatedAt: text('updated_at'),
    specialist: row.found_specialist
      ? {
          id: text('found_specialist'),
          firstName: text('specialist_first_name'),
          lastName: text('specialist_last_name'),
          specialty: text('specialty'),
          specialtyType: row.specialty_type as SpecialtyType,
          photo: optional(row.photo),
        }
      : undefined,
    specialistName: nameIn('specialist') || undefined,
    user: {
      id: text('user_id'),
      name: text('user_name'),
      lastName: textOrNull('user_last_name'),
      email: text('user_email'),
      phone: textOrNull('user_phone'),
      profilePictureUrl: textOrNull('user_photo'),
    },
    member: row.found_member
      ? {
          id: text('found_member'),
          userId: optional(row.member_user_id),
          memberNumber: optional(row.member_number),
          firstName: text('member_first_name'),
          lastName: text('member_last_name'),
          email: optional(row.member_email),
          phone: optional(row.member_phone),
          membershipStatus: textOrNull('membership_status'),
        }
      : undefined,
    clientName: nameIn('member') || userName || EXTERNAL_CLIENT_NAME,
    branchName: textOrNull('branch_name'),
  };
}

/** What the query leaves to do. `total` counts the rows of all pages. */
export function filterAppointments(
  all: readonly Appointment[],
  filters: AppointmentFilters = {},
): { rows: Appointment[]; total: number } {
  const { search = '', userId, memberId, startingAfter = '', startingBefore, offset = 0, limit = Infinity } = filters;
  const matching = all.filter((one) => {
    // Day and time in fixed width sort as text in the order of time, so plain string comparison is
    // enough: "2026-12-21 18:30" comes before "2026-12-22 09:00". It relies on withoutSeconds
    // having cut the time to the form that the limits use.
    const start = `${one.date} ${one.startTime}`;
    return (
      matchesSearch([one.clientName, one.specialistName, one.reason, one.notes], search) &&
      (!userId || one.userId === userId) &&
      (!memberId || one.memberId === memberId) &&
      start >= startingAfter &&
      (!startingBefore || start <= startingBefore)
    );
  });
  // With 45 matches, an offset of 20 and a limit of 10, the rows are the 21st to the 30th and
  // `total` is 45. Without a limit the slice runs to the end.
  return { rows: matching.slice(offset, offset + limit), total: matching.length };
}
