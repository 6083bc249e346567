/** The figures of one drawer for screens: read again whenever something that they are made of changes. */
import { cashRegisterQueryKeys } from '@/common/cash-session-queries';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { useReport } from '@/common/replica/use-report';
import { cashRegisterSessions, cashRegisterTransactions, expenses } from '@main/powersync/tables/cash.tables';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import { cashPayableEmployees, cashPayrollPayouts } from '@main/powersync/tables/staff.tables';
import { loadCashSessionDaySummary } from './cash-day-summary';

/**
 * Reads nothing until there is a session, which is why the loader can assert `sessionId` as
 * present.
 */
export function useCashSessionDaySummary(sessionId: string | null | undefined, { enabled = true } = {}) {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  // `today` isn't passed to the loader: it is in the key so that a new day gets a reading of its
  // own. A table that the figures come to depend on must be added to `tables`, or its changes
  // would leave old figures on screen.
  return useReport(
    [...cashRegisterQueryKeys.CASH_REGISTER_SESSIONS.DAY_SUMMARY(sessionId ?? ''), zone, today],
    () => loadCashSessionDaySummary(sessionId!, zone),
    {
      tables: [
        cashRegisterSessions,
        cashRegisterTransactions,
        salePayments,
        sales,
        saleDetails,
        expenses,
        cashPayrollPayouts,
        cashPayableEmployees,
      ],
      enabled: enabled && Boolean(sessionId),
    },
  );
}
