/** Expenses with their branch and the employee who authorised them. */
import { camelizeRow } from '@/common/powersync/rows';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { Expense } from '@main/powersync/tables/row-types';

/**
 * Both relations are optional because the joins keep an expense whose branch or authorising
 * employee is not found.
 */
export interface ExpenseWithRelations extends Expense {
  branch?: { id: string; name: string };
  authorizedByEmployee?: { id: string; position: string; user: { name: string; lastName: string | null } };
}

/** Continue it with `AND …` on the alias `e`. */
export const EXPENSE_SELECT_SQL = `
  SELECT e.*, b.name AS branch_name, ae.position AS authorized_by_position,
    au.name AS authorized_by_first_name, au.last_name AS authorized_by_last_name
  FROM "EXPENSES" e
  LEFT JOIN "BRANCHES" b ON b.id = e.branch_id
  LEFT JOIN "EMPLOYEES" ae ON ae.id = e.authorized_by AND ae.deleted_at IS NULL
  LEFT JOIN "USERS" au ON au.id = ae.user_id AND au.deleted_at IS NULL
  WHERE e.deleted_at IS NULL`;

/**
 * These names must match the aliases in `EXPENSE_SELECT_SQL` once they are camelized, as
 * `branch_name` becomes `branchName`. Change both together.
 */
type Joined = Record<
  'branchName' | 'authorizedByPosition' | 'authorizedByFirstName' | 'authorizedByLastName',
  string | null
>;

export function mapExpenseRow(row: SqlRow): ExpenseWithRelations {
  // The four joined columns are taken out here, so `expense` keeps the table's own columns and the
  // result has no loose `branchName`.
  const {
    branchName,
    authorizedByPosition: position,
    authorizedByFirstName: name,
    authorizedByLastName: lastName,
    ...expense
  } = camelizeRow<Expense & Joined>(row);
  const { branchId, authorizedBy } = expense;
  // A join without a match gives null names, and the relation is then left undefined. If the
  // employee or their user was deleted, `authorizedByEmployee` is missing while `authorizedBy`
  // still holds the id. A null position becomes ''.
  return {
    ...expense,
    branch: branchId && branchName !== null ? { id: branchId, name: branchName } : undefined,
    authorizedByEmployee:
      authorizedBy && name !== null
        ? { id: authorizedBy, position: position ?? '', user: { name, lastName } }
        : undefined,
  };
}
