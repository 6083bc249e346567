/** Cash sessions for screens, live from the replica. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { cashRegisterQueryKeys } from '@/common/cash-session-queries';
import type { TableQuery } from '@/common/data-table/table-query';
import { type ClauseWithParams } from '@/common/days/day-clauses';
import { expresionDeInstante, instanteDesde, instanteHasta } from '@/common/days/instant-clauses';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { UNCLOSED_SESSION_CLAUSE } from '@/common/rules/sales/unclosed-sessions';
import { holdsOwnPair } from '@/common/session/own-pairs';
import { useAuthStore } from '@/common/session/session';
import { sqlContainsWords } from '@/common/text/search';
import { okListResult } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { ColumnDefinition } from '@main/powersync/tables/define-table';
import type { CashSessionStatus } from '@main/powersync/tables/enums';
import { propertyOf } from '@main/powersync/tables/rows';
import { CASH_SESSION_SELECT_SQL, cashSessionOf } from './cash-sessions';

const { CURRENT, LIST } = cashRegisterQueryKeys.CASH_REGISTER_SESSIONS;

/**
 * Right after a change of shift the replica still holds what the colleague was sent, and without internet for longer. Who
 * isn't sent other people's drawers must neither see one nor sell into it.
 */
const useIsOwnOnly = () =>
  useAuthStore((state) => state.permissions !== null && !holdsOwnPair(state, 'cash_cut', 'read'));

/**
 * The session of the branch that money goes to now, open or paused: the signed-in user's own, else the one of the given
 * drawer, else the latest.
 */
export function useCurrentCashSession(
  { branchId = null, registerId = null }: { branchId?: string | null; registerId?: string | null },
  { enabled = true } = {},
) {
  const userId = useAuthStore((state) => state.user?.id ?? null);
  const isOwnOnly = useIsOwnOnly();
  const { connected, awaitsOwnRows } = useSyncStatus();
  const read = useRecord(
    [...CURRENT({ branchId, registerId }, userId), isOwnOnly],
    `${CASH_SESSION_SELECT_SQL}
     WHERE s.${UNCLOSED_SESSION_CLAUSE} AND s.deleted_at IS NULL ${branchId === null ? '' : 'AND s.branch_id = ?'}
       ${isOwnOnly ? 'AND s.user_id = ?' : ''}
     ORDER BY (s.user_id = ?) DESC, (s.register_id = ?) DESC, ${expresionDeInstante('s.opened_at', 'DESC')} LIMIT 1`,
    [...(branchId === null ? [] : [branchId]), ...(isOwnOnly ? [userId] : []), userId, registerId],
    { transform: cashSessionOf, enabled },
  );
  // Their own drawer may be open, and only on its way here: nobody sells into a colleague's meanwhile, or opens a second one.
  const isUncertain = connected && awaitsOwnRows && read.data !== undefined && read.data?.userId !== userId;
  return useMemo(() => (isUncertain ? { ...read, data: undefined, isLoading: true } : read), [isUncertain, read]);
}

export interface CashSessionListFilters extends Partial<
  Pick<TableQuery, 'page' | 'pageSize' | 'globalFilter' | 'sorting'>
> {
  status?: CashSessionStatus;
  branchId?: string | null;
  userId?: string;
  registerId?: string;
  /** Instants between which the session was opened. */
  dateFrom?: string;
  dateTo?: string;
}

const SEARCHED = ['s.register_id', 's.opening_notes', 's.closing_notes', 'u.name', 'u.last_name', 'u.email', 'b.name'];

function listOrder([sort]: TableQuery['sorting']): string {
  const columns = Object.entries<ColumnDefinition>(cashRegisterSessions.columns);
  const [name, column] = columns.find(([one]) => propertyOf(one) === sort?.id) ?? [];
  if (!column) return expresionDeInstante('s.opened_at', 'DESC');
  const value = column.format === 'instant' ? expresionDeInstante(`s.${name}`) : `s.${name}`;
  return `s.${name} IS NULL, ${value} ${sort?.desc ? 'DESC' : 'ASC'}`;
}

function listQuery(filters: CashSessionListFilters) {
  const { page = 1, pageSize = 10, globalFilter, sorting = [], dateFrom, dateTo } = filters;
  const equal = (column: string, value: SqlValue | undefined): ClauseWithParams[] =>
    value ? [{ clause: `s.${column} = ?`, params: [value] }] : [];
  const conditions = [
    { clause: 's.deleted_at IS NULL', params: [] },
    ...equal('status', filters.status),
    ...equal('branch_id', filters.branchId),
    ...equal('user_id', filters.userId),
    ...equal('register_id', filters.registerId),
    ...(dateFrom ? [instanteDesde('s.opened_at', dateFrom)] : []),
    ...(dateTo ? [instanteHasta('s.opened_at', dateTo)] : []),
    ...(globalFilter?.trim() ? [sqlContainsWords(globalFilter, SEARCHED)] : []),
  ];
  return {
    // The window counts before the limit cuts.
    sql: `${CASH_SESSION_SELECT_SQL.replace('SELECT', 'SELECT COUNT(*) OVER () AS total_records,')}
      WHERE ${conditions.map(({ clause }) => clause).join(' AND ')} ORDER BY ${listOrder(sorting)} LIMIT ? OFFSET ?`,
    params: [...conditions.flatMap(({ params }) => params), pageSize, (page - 1) * pageSize],
  };
}

const listEntryOf = (row: SqlRow) => ({ session: cashSessionOf(row), total: Number(row.total_records) });

const pageOfEntries = (entries: ReturnType<typeof listEntryOf>[]) =>
  okListResult(
    entries.map(({ session }) => session),
    entries[0]?.total ?? 0,
  );

/** A page of sessions, by default the latest first. */
export function useCashRegisterSessions(filters: CashSessionListFilters, { enabled = true } = {}) {
  const userId = useAuthStore((state) => state.user?.id);
  const visible = useIsOwnOnly() ? { ...filters, userId } : filters;
  const { sql, params } = listQuery(visible);
  const read = useRows(LIST(visible), sql, params, { transform: listEntryOf, keepPrevious: true, enabled });
  return useMemo(() => mapRead(read, pageOfEntries), [read]);
}
