import { Ban, Ellipsis, Eye, HandCoins } from 'lucide-react';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { formatMoney, hasAmountToShow, isMaskedAmount } from '@/common/money/money-display';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { saleReference } from '@/features/sales/records/public/sale-texts';
import type { SaleListEntry } from '@/features/sales/records/public/use-sales';
/** The columns of a table of sales, and the menu of what can be done with one. */
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { customerOf, isCancelled } from './find-sales';

export type SalesTableAction = 'view' | 'recordPayment' | 'cancel';

export interface SalesTableOptions {
  onMenuAction: (action: SalesTableAction, sale: SaleListEntry) => void;
  canRecordPayment: boolean;
  canCancel: boolean;
  /** The gym's. */
  zone: string;
}

export const methodLabel = (method: string): string =>
  method === 'MIXED' ? 'Mixto' : (PAYMENT_METHOD_LABELS[method as PaymentMethod] ?? method);

const NOTHING = <span className="text-secondary">—</span>;

function StateBadge({ sale }: { sale: SaleListEntry }) {
  if (isCancelled(sale)) return <Badge color="red">Anulada</Badge>;
  return sale.paymentStatus === 'paid' ? <Badge color="green">Pagada</Badge> : <Badge color="yellow">Debe</Badge>;
}

function SaleActions({ sale, onMenuAction, canRecordPayment, canCancel }: SalesTableOptions & { sale: SaleListEntry }) {
  const stands = !isCancelled(sale);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="neutral"
            text
            size="small"
            aria-label={`Acciones de la venta ${saleReference(sale)}`}
            className="w-8 p-0"
            icon={<Ellipsis aria-hidden />}
          />
        }
      />
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => onMenuAction('view', sale)}>
          <Eye aria-hidden /> Ver Detalles
        </DropdownMenuItem>
        {canRecordPayment && stands && sale.paymentStatus !== 'paid' && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => onMenuAction('recordPayment', sale)}>
              <HandCoins aria-hidden /> Registrar Pago
            </DropdownMenuItem>
          </>
        )}
        {canCancel && stands && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onClick={() => onMenuAction('cancel', sale)}>
              <Ban aria-hidden /> Anular Venta
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

export const salesTableColumns = (options: SalesTableOptions): DataTableColumn<SaleListEntry>[] => [
  {
    id: 'id',
    header: 'Folio',
    enableSorting: true,
    enableHiding: false,
    meta: { className: 'font-medium whitespace-nowrap' },
    cell: ({ row }) => `#${saleReference(row.original)}`,
  },
  {
    id: 'createdAt',
    header: 'Hora',
    enableSorting: true,
    meta: { className: 'text-secondary' },
    cell: ({ row }) => timeOfDayInZone(Date.parse(row.original.createdAt), options.zone),
  },
  {
    id: 'cliente',
    header: 'Cliente',
    enableSorting: true,
    cell: ({ row: { original: sale } }) => (
      <>
        {customerOf(sale)}{' '}
        <span className="inline-block text-sm text-secondary">
          {sale.itemCount} {sale.itemCount === 1 ? 'producto' : 'productos'} · {methodLabel(sale.paymentMethod)}
        </span>
      </>
    ),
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
      if (!isMaskedAmount(owed) && (isCancelled(sale) || !hasAmountToShow(owed))) return NOTHING;
      return <span className={isMaskedAmount(owed) ? undefined : 'text-warning'}>{formatMoney(owed)}</span>;
    },
  },
  {
    id: 'paymentStatus',
    header: 'Estado',
    enableSorting: true,
    cell: ({ row }) => <StateBadge sale={row.original} />,
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    meta: { align: 'right' },
    cell: ({ row }) => <SaleActions sale={row.original} {...options} />,
  },
];
