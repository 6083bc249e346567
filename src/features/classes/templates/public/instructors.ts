/** Instructors for screens, live from the replica. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { personFullName } from '@/common/people/person-name';
import { parseJsonList } from '@/common/powersync/rows';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { instructors } from '@main/powersync/tables/schedule.tables';

/** By weekday, monday…sunday. */
export type InstructorWorkingHours = Record<string, { enabled?: boolean; start?: string; end?: string } | null>;

/**
 * The omitted columns hold JSON as text in the replica, so they are declared again here in their
 * parsed form.
 */
export interface Instructor extends Omit<
  RecordOf<typeof instructors>,
  'specialties' | 'certifications' | 'workingHours'
> {
  specialties: string[];
  certifications?: string[];
  workingHours?: InstructorWorkingHours;
  /** The person's, as the next ones; null when the person is missing. */
  firstName: string | null;
  lastName: string | null;
  email: string | null;
  phone: string | null;
  fullName: string;
}

/**
 * The status is applied in the SQL. The others work in memory on the rows it returned, because the
 * full name and the list of specialties exist only after toInstructor.
 */
export interface InstructorFilters {
  status?: string;
  /** In the name or a specialty. */
  search?: string;
  /** A whole specialty, in capitals or not. */
  specialty?: string;
  /**
   * Counted after the other filters, so a page is cut from the matches and not from the whole
   * list.
   */
  offset?: number;
  limit?: number;
}

/**
 * The LEFT JOIN keeps an instructor whose person is missing, with nulls for the joined columns. It
 * ends before any WHERE because its users add their own, relying on the aliases i and u.
 */
export const INSTRUCTOR_SQL = `SELECT i.*, u.name AS first_name, u.last_name, u.email, u.phone
  FROM "INSTRUCTORS" i LEFT JOIN "USERS" u ON u.id = i.user_id`;

/**
 * Gives undefined for a null column, for text that isn't JSON and for JSON that isn't an object,
 * such as 5. The days inside are not checked, so the type is a promise of the stored data.
 */
function parseHours(text: string | null): InstructorWorkingHours | undefined {
  try {
    // A null column is read as the JSON null, which the next test turns into undefined.
    const parsed: unknown = JSON.parse(text ?? 'null');
    return parsed && typeof parsed === 'object' ? (parsed as InstructorWorkingHours) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * The person's columns come from the join and not from the instructors table, so they are read
 * from the raw row. Certifications and hours are left out when there are none, while specialties
 * are set in either case.
 */
export function toInstructor(row: SqlRow): Instructor {
  const { specialties, certifications, workingHours, ...instructor } = recordOf(instructors, row);
  const { first_name, last_name, email, phone } = row as Record<string, string | null>;
  const hours = parseHours(workingHours);
  return {
    ...instructor,
    specialties: parseJsonList<string>(specialties),
    ...(certifications && { certifications: parseJsonList<string>(certifications) }),
    ...(hours && { workingHours: hours }),
    firstName: first_name ?? null,
    lastName: last_name ?? null,
    email: email ?? null,
    phone: phone ?? null,
    fullName: personFullName({ name: first_name, lastName: last_name }),
  };
}

/** By name. */
export function useInstructors(filters: InstructorFilters = {}): Read<Instructor[]> {
  // Without a limit the slice runs to the end, as offset + Infinity is Infinity. An offset of 20
  // with a limit of 10 keeps the matches 20 to 29.
  const { status, search = '', specialty = '', offset = 0, limit = Infinity } = filters;
  // The status is in the key because it changes the SQL and its parameters. Search, specialty and
  // paging stay out of it, so typing in a search box filters the same rows again without another
  // query.
  const read = useRows(
    ['instructors', 'list', status],
    `${INSTRUCTOR_SQL} WHERE i.deleted_at IS NULL${status ? ' AND i.status = ?' : ''} ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`,
    status ? [status] : [],
    { transform: toInstructor },
  );
  return useMemo(
    () =>
      mapRead(read, (all) =>
        all
          .filter(({ fullName, specialties }) => matchesSearch([fullName, ...specialties], search))
          .filter(
            ({ specialties }) =>
              !specialty || specialties.some((one) => one.toLowerCase() === specialty.trim().toLowerCase()),
          )
          .slice(offset, offset + limit),
      ),
    [read, search, specialty, offset, limit],
  );
}

/** Null when this computer doesn't have them, or they were deleted. */
export const useInstructor = (id: string | null | undefined) =>
  useRecord(
    ['instructors', 'detail', id],
    `${INSTRUCTOR_SQL} WHERE i.id = ? AND +i.deleted_at IS NULL LIMIT 1`,
    [id ?? ''],
    {
      transform: toInstructor,
    },
  );
