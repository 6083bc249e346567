/** Wages paid from a cash drawer, as the session's figures and its cut name them. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { fromCents, type Pesos, sumMoney } from '@/common/money/cents';
import { numberOrNull, textOrNull } from '@/common/powersync/row-values';
import { payoutDifferenceCents } from '@/common/rules/payroll/day-adjustments';
import type { SqlRow } from '@main/bridge/types/db.types';

/** One parameter: the session. */
export const SESSION_WAGE_OUTS_SQL = `
  SELECT t.id, t.amount, t.reason, t.date_time, p.id AS payout_id, p.period_start, p.period_end, p.total_amount,
    p.suggested_amount, p.adjustments, p.difference_reason, e.full_name, e.position_name
  FROM cash_register_transactions t
  LEFT JOIN cash_payroll_payouts p ON p.id = t.related_payroll_payout_id AND p.deleted_at IS NULL
  LEFT JOIN cash_payable_employees e ON e.id = p.employee_id AND e.deleted_at IS NULL
  WHERE t.session_id = ? AND +t.transaction_type = 'CASH_OUT' AND +t.related_payroll_payout_id <> '' AND +t.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('t.date_time', 'DESC')}`;

/**
 * One row of `SESSION_WAGE_OUTS_SQL`. Its payout and employee come from left joins, so what is
 * read from them can be missing while the movement itself still counts.
 */
export interface DrawerPayrollLine {
  id: string;
  payoutId: string;
  /** "Sueldo · " and the name, where it is known. */
  concepto: string;
  positionName: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  /** What left the drawer. */
  amount: Pesos;
  /** What was agreed. */
  totalAmount: Pesos | null;
  /** Paid beyond the suggestion and the corrections of days already paid. */
  diferencia: Pesos | null;
  differenceReason: string | null;
  dateTime: string;
}

/**
 * Put on by `mapDrawerPayrollRow` and taken off by `wageConceptName`, so both must use this same
 * text.
 */
const PREFIX = 'Sueldo · ';

/**
 * Without a name, the concept falls back to the movement's reason, then to plain "Sueldo". The
 * amount loses its sign, so a movement of -1200 gives 1200, and a missing one gives 0.
 */
export function mapDrawerPayrollRow(row: SqlRow): DrawerPayrollLine {
  const name = textOrNull(row.full_name);
  const totalAmount = numberOrNull(row.total_amount);
  const suggestedAmount = numberOrNull(row.suggested_amount);
  // In cents, and turned into pesos below. It stays null when it can't be worked out, so that an
  // unknown difference isn't shown as zero.
  const difference = payoutDifferenceCents({ totalAmount, suggestedAmount, adjustments: textOrNull(row.adjustments) });
  return {
    id: String(row.id),
    payoutId: textOrNull(row.payout_id) ?? '',
    concepto: name ? PREFIX + name : (textOrNull(row.reason) ?? 'Sueldo'),
    positionName: textOrNull(row.position_name),
    periodStart: textOrNull(row.period_start),
    periodEnd: textOrNull(row.period_end),
    amount: Math.abs(numberOrNull(row.amount) ?? 0),
    totalAmount,
    diferencia: totalAmount === null || difference === null ? null : fromCents(difference),
    differenceReason: textOrNull(row.difference_reason),
    dateTime: textOrNull(row.date_time) ?? '',
  };
}

/**
 * Adds what left the drawer, not the agreed totals, which can differ from it or be null.
 */
export const sumWagePayouts = (lines: readonly DrawerPayrollLine[]): Pesos =>
  sumMoney(lines.map(({ amount }) => amount));

/**
 * "Sueldo · Ana" gives "Ana". A concept taken from the reason, or plain "Sueldo", lacks the prefix
 * and comes back whole.
 */
export const wageConceptName = ({ concepto }: DrawerPayrollLine): string =>
  concepto.startsWith(PREFIX) ? concepto.slice(PREFIX.length) : concepto;
