/** The sales of a cash session, or of one day of the gym. */
import { type ReactNode, useMemo } from 'react';
import type { FigureKey } from '@/common/access/access-tree';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { TableQuery, TableQueryHook } from '@/common/data-table/table-query';
import type { DayString } from '@/common/days/calendar-days';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { currentStatusOf } from '@/features/sales/drawer/public/sale-state';
import { maskSaleAmounts, maySeeSaleAmounts, useSaleAmountsViewer } from '@/features/sales/records/public/sale-amounts';
import {
  type SaleListEntry,
  useDailySales,
  useSessionSales,
  useUnpaidSales,
} from '@/features/sales/records/public/use-sales';
import { okListResult } from '@main/bridge/envelope';
import { findSales } from '../day-sales/find-sales';
import { salesTableColumns, type SalesTableOptions } from '../day-sales/sales-table-columns';

export type { SalesTableAction } from '../day-sales/sales-table-columns';

/**
 * Two props decide which sales are read: `unpaidIn` goes before `sessionId`, and with neither of
 * them the table shows one day. `onMenuAction` has to be given, since opening a row goes through
 * it as well as the menu does.
 */
interface SalesQueryDataTableProps extends Pick<SalesTableOptions, 'onMenuAction'> {
  sessionId?: string;
  /** In place of a session: everything that customers owe this branch. */
  unpaidIn?: string | undefined;
  /** Only sales with this status. */
  status?: string;
  /** The day of which the sales are, without a session or branch; by default today. */
  date?: DayString;
  /** Without it everybody sees every amount. */
  amountsFigure?: FigureKey;
  /**
   * Takes payment and cancellation out of the columns, even where the two flags below grant them.
   */
  readOnly?: boolean;
  canCancel?: boolean;
  canRecordPayment?: boolean;
  /** Beside the search. */
  filterTabs?: ReactNode;
  /** At the end of the toolbar. */
  extraButtons?: ReactNode;
}

/** One page of the sales that were read. */
function useFoundSales(sales: Read<SaleListEntry[]>, query: TableQuery) {
  // The page is worked out again only when `sales` or `query` is another object, so the caller has
  // to keep `sales` stable between renders.
  return useMemo(
    () =>
      mapRead(sales, (all) => {
        const { rows, total } = findSales(all, query);
        return okListResult(rows, total);
      }),
    [sales, query],
  );
}

export function SalesQueryDataTable(props: SalesQueryDataTableProps) {
  const { sessionId, unpaidIn, status, date, amountsFigure, readOnly = false, filterTabs, extraButtons } = props;
  const { canCancel = false, canRecordPayment = false } = props;
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  // Compared with undefined, so an empty string counts as a given session or branch.
  const isDaily = sessionId === undefined && unpaidIn === undefined;
  // All three hooks run on every render, because React needs the same hooks in the same order. The
  // daily read is held back by `enabled`; the other two are told by their argument.
  const unpaid = useUnpaidSales(unpaidIn);
  const ofSession = useSessionSales(sessionId);
  const ofDay = useDailySales(date ?? today, { enabled: isDaily });
  const read = unpaidIn !== undefined ? unpaid : isDaily ? ofDay : ofSession;
  const viewer = useSaleAmountsViewer(amountsFigure);
  // Taken apart so that the memo below depends on the two values and not on the identity of the
  // viewer object.
  const { modo, yo } = viewer;

  // Masking comes before `findSales`, so search and paging work on what this viewer may see. The
  // status filter comes first and looks at the unmasked sale.
  const sales = useMemo(
    () =>
      mapRead(read, (all) =>
        all
          .filter((sale) => !status || currentStatusOf(sale) === status)
          .map((sale) => (maySeeSaleAmounts({ modo, yo }, sale.cashierUserId) ? sale : maskSaleAmounts(sale))),
      ),
    [read, status, modo, yo],
  );

  // A new function on each render, which is fine for a hook as long as it calls the same hooks
  // inside: here just `useFoundSales`.
  const useSales: TableQueryHook<SaleListEntry> = (query) => useFoundSales(sales, query);

  // A parent may pass a new callback on each render; through the ref the columns stay the same and
  // still call the latest one.
  const onMenuAction = useLatestRef(props.onMenuAction);
  const columns = useMemo(
    () =>
      salesTableColumns({
        onMenuAction: (action, sale) => onMenuAction.current(action, sale),
        canRecordPayment: canRecordPayment && !readOnly,
        canCancel: canCancel && !readOnly,
        zone,
        today: unpaidIn === undefined ? undefined : today,
      }),
    [canRecordPayment, canCancel, readOnly, zone, unpaidIn, today, onMenuAction],
  );
  const isOpenSession = status === 'COMPLETED' && !readOnly;
  // The first text that applies wins: debts, then an open session's completed sales, then the
  // general one.
  const firstStep =
    (unpaidIn !== undefined && 'Nadie debe una venta en esta sucursal.') ||
    (isOpenSession ? 'Cobra la primera en «Punto de Venta».' : 'El corte no tiene ventas con este estado.');
  return (
    <QueryDataTable
      queryHook={useSales}
      columns={columns}
      columnPicker={{ storageKey: 'nubo.columnas.ventas' }}
      // Only so that another choice starts at the first page.
      externalFilters={{ filters: { status, sessionId, unpaidIn }, areGiven: true }}
      firstStep={firstStep}
      onOpenRow={(sale) => props.onMenuAction('view', sale)}
      filterTabs={filterTabs}
      extraButtons={extraButtons}
    />
  );
}
