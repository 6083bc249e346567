/** What the replica knows about a notice's recipient. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRecord, useRows } from '@/common/replica/use-rows';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecipientSignals } from './recipient';

/**
 * The one-row `q` with a LEFT JOIN yields a row even for somebody who isn't an employee;
 * `employee_id` is then NULL. Only employees who aren't deleted, aren't inactive (a NULL
 * `is_active` counts as active) and have no end date can match, and the newest wins. In SQLite the
 * unary + leaves the value alone and only keeps that term from using an index.
 */
const SIGNALS_SQL = `
  SELECT EXISTS(SELECT 1 FROM members WHERE user_id = ? AND +deleted_at IS NULL) AS is_member,
    e.id AS employee_id, e.is_trainer, e.position, e.department
  FROM (SELECT ? AS uid) AS q
  LEFT JOIN "EMPLOYEES" e ON e.id IN (SELECT id FROM "EMPLOYEES" WHERE user_id = q.uid AND +deleted_at IS NULL
    AND COALESCE(is_active, 1) = 1 AND (end_date IS NULL OR end_date = ''))
  ORDER BY ${expresionDeInstante('e.created_at')} DESC LIMIT 1`;

const toSignals = (row: SqlRow): RecipientSignals => ({
  isMember: Boolean(row.is_member),
  isEmployee: Boolean(row.employee_id),
  isTrainer: Boolean(row.is_trainer),
  position: row.position as string | null,
  department: row.department as string | null,
});

/** `signals` is null until they are read, and when the read failed. */
export function useRecipientSignals(userId: string, { enabled = true } = {}) {
  // The user's id is passed twice because the query has two markers, one for the members and one
  // for `q`.
  const key = QUERY_KEYS.ANNOUNCEMENTS.RECIPIENT_SIGNALS(userId);
  const { data, isLoading } = useRecord(key, SIGNALS_SQL, [userId, userId], { enabled, transform: toSignals });
  return { signals: data ?? null, isLoading };
}

interface ActiveLoan {
  id: string;
  loanItemId: string;
  /** Null until the item has been synced. */
  itemName: string | null;
  loanedAt: string | null;
}

/**
 * The LEFT JOIN keeps a loan whose item row is absent, so the form can tell a nameless loan from
 * no loan. The newest loan comes first.
 */
const LOANS_SQL = `
  SELECT ml.id, ml.loan_item_id, li.name AS loan_item_name, ml.loaned_at
  FROM member_loans ml LEFT JOIN loan_items li ON ml.loan_item_id = li.id
  WHERE ml.user_id = ? AND +ml.status = 'ACTIVE' AND +ml.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('ml.loaned_at')} DESC`;

/**
 * A missing and a blank name both become null, so callers need a single check.
 */
const toLoan = (row: SqlRow): ActiveLoan => ({
  id: String(row.id),
  loanItemId: String(row.loan_item_id ?? ''),
  itemName: String(row.loan_item_name ?? '').trim() || null,
  loanedAt: row.loaned_at as string | null,
});

/**
 * `loans` is empty while reading, after a failure without data and when the read is disabled;
 * callers must consult `isLoading` and `isError` before concluding that there are none.
 */
export function useMemberActiveLoans(userId: string, { enabled = true } = {}) {
  const key = QUERY_KEYS.ANNOUNCEMENTS.ACTIVE_LOANS(userId);
  const { data, isLoading, error } = useRows(key, LOANS_SQL, [userId], { enabled, transform: toLoan });
  return { loans: data ?? [], isLoading, isError: error !== null };
}
