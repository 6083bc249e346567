/** The columns of a table of sales, and the menu of what can be done with one. */
import { Ban, Eye, HandCoins } from 'lucide-react';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { formatDay, formatTime, parseDateTime } from '@/common/days/date-texts';
import { formatMoney, hasAmountToShow, isMaskedAmount } from '@/common/money/money-display';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { isOwed } from '@/common/rules/sales/owed-sales';
import { isOneOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { Status } from '@/common/ui/display/status';
import { CellText } from '@/common/ui/lists/table';
import { customerOf, saleReference } from '@/features/sales/records/public/sale-texts';
import type { SaleListEntry } from '@/features/sales/records/public/use-sales';
import { type PaymentMethod, SALE_STATUSES } from '@main/powersync/tables/enums';
import { isCancelled } from './find-sales';

/**
 * OpenSessionView opens the detail for any name it doesn't single out, so an action added here has
 * to be handled there too.
 */
export type SalesTableAction = 'view' | 'recordPayment' | 'cancel';

/**
 * The cells close over these options when the columns are built, so a changed permission, zone or
 * day needs the columns built again.
 */
export interface SalesTableOptions {
  onMenuAction: (action: SalesTableAction, sale: SaleListEntry) => void;
  canRecordPayment: boolean;
  canCancel: boolean;
  /** The gym's. */
  zone: string;
  /** Given for sales of several days: those of any other day show theirs in place of the time. */
  today?: DayString | undefined;
}

/**
 * The cast is only for the lookup. A code without a label misses the table and is shown as it is.
 */
export const methodLabel = (method: string): string =>
  method === 'MIXED' ? 'Mixto' : (PAYMENT_METHOD_LABELS[method as PaymentMethod] ?? method);

/**
 * Marks an amount that is nil or no longer matters, as distinct from a masked one, which exists
 * but may not be seen.
 */
const NOTHING = <span className="text-secondary">—</span>;

/**
 * Cancellation is tested first, since a cancelled sale may still carry a payment status. A state
 * unknown here shows its raw code. For the rest the payment status decides and not the state, so a
 * completed sale that is partly paid reads "Debe".
 */
function SaleStatus({ sale }: { sale: SaleListEntry }) {
  if (isCancelled(sale)) return <Status tone="danger">Anulada</Status>;
  if (!isOneOf(SALE_STATUSES, sale.status)) return <Status tone="off">{sale.status}</Status>;
  return sale.paymentStatus === 'paid' ? <Status>Pagada</Status> : <Status tone="warning">Debe</Status>;
}

/**
 * Each action has its own group, and a condition that fails leaves false in place of the item. A
 * payment needs both the permission and something owed; cancelling needs the permission and a sale
 * that still stands.
 */
function SaleActions({ sale, onMenuAction, canRecordPayment, canCancel }: SalesTableOptions & { sale: SaleListEntry }) {
  const stands = !isCancelled(sale);
  return (
    <RowActionsMenu<SalesTableAction>
      label={`Acciones de la venta ${saleReference(sale)}`}
      groups={[
        [{ action: 'view', label: 'Ver Detalles', Icon: Eye }],
        [canRecordPayment && isOwed(sale) && { action: 'recordPayment', label: 'Registrar Pago', Icon: HandCoins }],
        [canCancel && stands && { action: 'cancel', label: 'Anular Venta', Icon: Ban, isDestructive: true }],
      ]}
      onAction={(action) => onMenuAction(action, sale)}
    />
  );
}

/**
 * Days are compared in the gym's zone and not in UTC: at six hours behind, 2026-03-11T01:00Z still
 * belongs to 10 March and shows its time if that is today. Without `today`, or with a moment that
 * can't be parsed, it also takes the way of the time.
 */
function momentOf({ createdAt }: SaleListEntry, { zone, today }: SalesTableOptions): string {
  const instant = parseDateTime(createdAt);
  const day = instant && dayStringInZone(instant, zone);
  if (!today || !day || day === today) return formatTime(createdAt, zone);
  return formatDay(day);
}

/**
 * The filter drops a missing payment method, so that the note ends with the count and not with a
 * stray separator.
 */
const contentsOf = ({ itemCount, paymentMethod }: SaleListEntry) =>
  [countOf(itemCount, 'producto', 'productos'), paymentMethod && methodLabel(paymentMethod)]
    .filter(Boolean)
    .join(' · ');

/**
 * The column ids double as sort keys: findSales is given them in `sorting`, so renaming one here
 * has to go along with a change there.
 */
export const salesTableColumns = (options: SalesTableOptions): DataTableColumn<SaleListEntry>[] => [
  {
    id: 'id',
    header: 'Folio',
    enableSorting: true,
    enableHiding: false,
    meta: { className: 'font-medium' },
    cell: ({ row }) => `#${saleReference(row.original)}`,
  },
  {
    id: 'createdAt',
    header: 'Hora',
    enableSorting: true,
    meta: { className: 'text-secondary' },
    cell: ({ row }) => momentOf(row.original, options),
  },
  {
    id: 'cliente',
    header: 'Cliente',
    enableSorting: true,
    meta: { width: '40%', minWidth: '10rem' },
    cell: ({ row }) => <CellText note={contentsOf(row.original)}>{customerOf(row.original)}</CellText>,
  },
  {
    id: 'total',
    header: 'Total',
    enableSorting: true,
    meta: { align: 'right' },
    cell: ({ row }) => formatMoney(row.original.total),
  },
  {
    id: 'pagado',
    header: 'Pagado',
    enableSorting: true,
    meta: { align: 'right' },
    // A cancelled sale shows a dash, but a masked amount stays masked even then, so that a hidden
    // figure doesn't pass for none.
    cell: ({ row: { original: sale } }) =>
      isCancelled(sale) && !isMaskedAmount(sale.paidAmount) ? NOTHING : formatMoney(sale.paidAmount),
  },
  {
    id: 'porCobrar',
    header: 'Por cobrar',
    enableSorting: true,
    meta: { align: 'right' },
    cell: ({ row: { original: sale } }) => {
      const { remainingAmount: owed } = sale;
      // The mask is tested before anything else, because a masked value can't be judged as owed or
      // not. Otherwise a cancelled sale, or one with nothing left to pay, gets the dash even if
      // the row still holds a remainder.
      if (!isMaskedAmount(owed) && (isCancelled(sale) || !hasAmountToShow(owed))) return NOTHING;
      // The warning colour would claim a debt, which a masked amount can't tell.
      return <span className={isMaskedAmount(owed) ? undefined : 'text-warning'}>{formatMoney(owed)}</span>;
    },
  },
  {
    id: 'paymentStatus',
    header: 'Estado',
    enableSorting: true,
    cell: ({ row }) => <SaleStatus sale={row.original} />,
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row }) => <SaleActions sale={row.original} {...options} />,
  },
];
