/** Recurring classes for screens, live from the replica. Only the server changes them. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { personFullName } from '@/common/people/person-name';
import { parseJsonList } from '@/common/powersync/rows';
import type { QueryKey } from '@/common/query-keys';
import { branchNameSql } from '@/common/replica/branch-name-sql';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { matchesSearch } from '@/common/text/search';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { classTemplates } from '@main/powersync/tables/schedule.tables';

/**
 * The two lists are stored as JSON text, so their columns are taken out of the record type and
 * declared again as arrays.
 */
export interface ClassTemplate extends Omit<RecordOf<typeof classTemplates>, 'equipment' | 'weekDays'> {
  equipment?: string[];
  /** monday…sunday */
  weekDays?: string[];
  /** Absent when the instructor was deleted. */
  /** Null in a gym with one branch. */
  branchName: string | null;
  /**
   * Depends on the instructor's own row. If only the user behind it was deleted, this is still
   * set, with empty first and last names.
   */
  instructor?: { id: string; firstName: string; lastName: string; fullName: string };
}

/**
 * Status, type and instructor are filtered in the query, the other three afterwards in memory.
 */
export interface ClassTemplateFilters {
  status?: string;
  type?: string;
  instructorId?: string;
  /** In the name or the description. */
  search?: string;
  /**
   * Counts the classes left after the search, not the stored rows.
   */
  offset?: number;
  limit?: number;
}

const classTemplateKeys = {
  list: (filters: ClassTemplateFilters = {}): QueryKey => ['class-templates', 'list', filters],
  detail: (id?: string | null): QueryKey => ['class-templates', 'detail', id || 'none'],
};

/**
 * The checks for deleted rows stand in the joins, not in a WHERE, so a class stays in the list
 * when its instructor is gone. The unary plus keeps SQLite from using an index on deleted_at.
 */
const SELECT = `SELECT t.*, i.id AS live_instructor_id, u.name AS first_name, u.last_name,
    ${branchNameSql('t.branch_id')} AS branch_name
  FROM "CLASS_TEMPLATES" t
    LEFT JOIN "INSTRUCTORS" i ON i.id = t.instructor_id AND +i.deleted_at IS NULL
    LEFT JOIN "USERS" u ON u.id = i.user_id AND +u.deleted_at IS NULL`;

function toClassTemplate(row: SqlRow): ClassTemplate {
  // The two JSON columns are split off first, so their raw text can't slip into the result when
  // they are empty.
  const { equipment, weekDays, ...template } = recordOf(classTemplates, row);
  // The joined columns aren't part of the table's record, so they are read from the raw row.
  const { live_instructor_id: id, first_name, last_name, branch_name } = row as Record<string, string | null>;
  const names = { firstName: first_name ?? '', lastName: last_name ?? '' };
  return {
    ...template,
    branchName: branch_name ?? null,
    ...(equipment && { equipment: parseJsonList<string>(equipment) }),
    ...(weekDays && { weekDays: parseJsonList<string>(weekDays) }),
    ...(id && { instructor: { id, ...names, fullName: personFullName({ name: first_name, lastName: last_name }) } }),
  };
}

/** Every status, the newest first. */
export function useClassTemplates(filters: ClassTemplateFilters = {}): Read<ClassTemplate[]> {
  const { status, type, instructorId, search = '', offset = 0, limit = Infinity } = filters;
  // An empty filter adds neither clause nor value, so placeholders and parameters stay in step.
  // With only a type set, the query gets " AND t.type = ?" and one parameter.
  const wanted = Object.entries({ 't.status': status, 't.type': type, 't.instructor_id': instructorId }).flatMap(
    ([column, value]) => (value ? [{ clause: ` AND ${column} = ?`, value }] : []),
  );
  // The key names only the filters that are in the query. Search, offset and limit are left out,
  // so typing a search works on the rows already read.
  const read = useRows(
    classTemplateKeys.list({ ...(status && { status }), ...(type && { type }), ...(instructorId && { instructorId }) }),
    `${SELECT} WHERE t.deleted_at IS NULL${wanted.map(({ clause }) => clause).join('')}
     ORDER BY t.start_date DESC, t.start_time ASC`,
    wanted.map(({ value }) => value),
    { transform: toClassTemplate },
  );
  // Search comes before the cut: offset 10 and limit 5 give the 11th to 15th match. The memo keeps
  // the same list between renders until an input changes.
  return useMemo(
    () =>
      mapRead(read, (templates) =>
        templates
          .filter(({ name, description }) => matchesSearch([name, description], search))
          .slice(offset, offset + limit),
      ),
    [read, search, offset, limit],
  );
}

/** Null when this computer doesn't have it. */
export const useClassTemplate = (id: string | null | undefined) =>
  useRecord(classTemplateKeys.detail(id), `${SELECT} WHERE t.id = ? AND +t.deleted_at IS NULL LIMIT 1`, [id ?? ''], {
    transform: toClassTemplate,
  });
