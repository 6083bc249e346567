/** The cash sessions whose money may cover the rest of a wage. */
import type { Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { fromCents, type Pesos, toCents } from '@/common/money/cents';
import { numberOrZero, textOrNull } from '@/common/powersync/row-values';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import type { CashCutToCover } from '@/common/rules/payroll/cash-cuts';
import { useGymContext } from '@/common/session/use-gym-context';
import { loadCashSessionDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import type { SqlRow } from '@main/bridge/types/db.types';
import { cashRegisterSessions, cashRegisterTransactions, expenses } from '@main/powersync/tables/cash.tables';
import { salePayments, sales } from '@main/powersync/tables/sales.tables';
import { personFullNameSql } from '../records/payment-reads';

/**
 * Counts open drawers and closed cuts together: with two drawers open, at most ten closed cuts are
 * listed.
 */
const LATEST_CUTS = 12;

/** One parameter: the gym. Open drawers come first, then the latest cuts. */
const CASH_CUTS_TO_COVER_SQL = `
  SELECT s.id, s.status, s.register_id, s.opened_at, s.closed_at, s.actual_closing_balance,
    ${personFullNameSql('u')} AS cashier_name,
    (SELECT COALESCE(SUM(ABS(t.amount)), 0) FROM cash_register_transactions t
     WHERE t.session_id = s.id AND +t.transaction_type = 'CASH_OUT' AND t.is_post_close_adjustment = 1
       AND datetime(t.date_time) >= datetime(s.closed_at) AND +t.deleted_at IS NULL) AS salidas_tras_la_firma
  FROM cash_register_sessions s LEFT JOIN "USERS" u ON u.id = s.user_id
  WHERE s.gym_id = ? AND +s.deleted_at IS NULL
  ORDER BY (s.closed_at IS NULL) DESC, ${expresionDeInstante('COALESCE(s.closed_at, s.opened_at)', 'DESC')}
  LIMIT ${LATEST_CUTS}`;

/** A signed cut holds what was counted, less what has left it since. The columns of an open one are computed at its close. */
async function cashLeftInCut(row: SqlRow, zone: string): Promise<Pesos> {
  // `closed_at` alone decides which way the money is worked out; the status isn't looked at. A
  // count of 500.00 with 120.50 taken out after the close gives 50000 - 12050 = 37950 cents, so
  // 379.50 is left. Subtracting in cents avoids the rounding errors of decimal fractions.
  if (textOrNull(row.closed_at))
    return fromCents(
      toCents(numberOrZero(row.actual_closing_balance)) - toCents(numberOrZero(row.salidas_tras_la_firma)),
    );
  // For an open drawer the amount is the cash expected in it according to its summary, since
  // nobody has counted it yet.
  const { cashDrawer } = await loadCashSessionDaySummary(String(row.id), zone);
  return cashDrawer.expectedCash;
}

/**
 * The amounts are worked out at the same time, and `Promise.all` keeps the order of the query,
 * open drawers first. If the summary of one open drawer fails, the whole reading fails, so no list
 * with a cut missing is returned.
 */
async function readCashCuts(gymId: string, zone: string): Promise<CashCutToCover[]> {
  const rows = await readRows(CASH_CUTS_TO_COVER_SQL, [gymId]);
  return Promise.all(
    rows.map(async (row) => ({
      id: String(row.id),
      status: String(row.status ?? ''),
      // The desk's own drawer has only a code, which tells nobody anything.
      registerId: row.register_id === MAIN_REGISTER_ID ? null : textOrNull(row.register_id),
      openedAt: textOrNull(row.opened_at),
      closedAt: textOrNull(row.closed_at),
      cashierName: textOrNull(row.cashier_name),
      disponible: await cashLeftInCut(row, zone),
    })),
  );
}

/**
 * Without a gym the report stays disabled, which is what allows `gymId!` in the reading. The zone
 * is part of the key because the summary of an open drawer is computed with it: another zone must
 * not reuse the earlier result.
 */
export function useCashCutsToCover(enabled: boolean): Read<CashCutToCover[]> {
  const zone = useGymTimeZone();
  const { gymId } = useGymContext();
  return useReport(['employeePayments', 'turnosParaCubrir', gymId, zone], () => readCashCuts(gymId!, zone), {
    tables: [cashRegisterSessions, cashRegisterTransactions, salePayments, sales, expenses],
    enabled: enabled && gymId !== null,
  });
}
