/** What the two tables of payroll payments share: the columns, the menu of a row, and the panel with a payment's origin. */
import { Ban, Check, Trash2 } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import type { AccessKey, FigureKey } from '@/common/access/access-tree';
import type { FigureMode } from '@/common/access/effective-access';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { formatDay, parseDateTime } from '@/common/days/date-texts';
import { formatMoney, formatMoneyChange } from '@/common/money/money-display';
import { formatDuration } from '@/common/rules/payroll/checker-times';
import {
  formatRate,
  paymentRateExplanation,
  PAYROLL_METHOD_LABELS,
  payPeriodLabel,
} from '@/common/rules/payroll/payment-texts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { CellText } from '@/common/ui/lists/table';
import { Sheet, SheetBody, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import { EMPLOYEE_PAYMENT_METHODS } from '@main/powersync/tables/enums';
import type { PayrollPaymentRow } from '../public/payroll-payments';
import {
  paymentOriginText,
  paymentPayoutDifference,
  paymentProgress,
  payrollMethodLabel,
  shortOriginLabel,
  tramoLine,
} from './payment-origin';
import { AMOUNT_COLUMNS } from './payment-reads';

/** What a table gives its cells. */
export interface PayrollPaymentsTableMeta {
  /** The figure that guards the amounts; without one they are masked. */
  amounts?: FigureKey;
  /** Without its key nobody is offered the action. */
  access: { approve?: AccessKey; delete?: AccessKey };
  /**
   * The menu of a row calls these with the whole payment. The components here start no server call
   * of their own, so a confirmation or an error message is up to whoever supplies the callbacks.
   */
  onApprove: (payment: PayrollPaymentRow) => void;
  onCancel: (payment: PayrollPaymentRow) => void;
  onDelete: (payment: PayrollPaymentRow) => void;
}

/**
 * One map feeds both the badge and the options of the status filter, and the filter lists them in
 * this order. A state added here appears in both places at once.
 */
const STATUSES: Record<string, { tone: StatusTone; label: string }> = {
  PAID: { tone: 'ok', label: 'Pagado' },
  PARTIALLY_PAID: { tone: 'warning', label: 'Pagado en parte' },
  PENDING: { tone: 'warning', label: 'Pendiente' },
  CANCELLED: { tone: 'danger', label: 'Cancelado' },
};

function PayrollStatusBadge({ status }: { status: string }) {
  // A state without an entry is shown by its raw name in the "off" tone instead of breaking the
  // row. It has no option in the status filter, though, because the options come from the same
  // map.
  const { tone, label } = STATUSES[status] ?? { tone: 'off', label: status };
  return <Status tone={tone}>{label}</Status>;
}

/**
 * Hides by default: without a figure key the children are dropped and the mask takes their place.
 * With a key, SensitiveValue decides. Any new amount in a cell or in the panel has to go through
 * here, or it is shown to everybody who can open the table.
 */
const PaymentFigure = ({ figure, children }: { figure: FigureKey | undefined; children: ReactNode }) =>
  figure ? <SensitiveValue figure={figure}>{children}</SensitiveValue> : <MaskedFigure />;

/**
 * Uses || and not ??, so that an empty label also turns into the dash.
 */
const periodLabel = ({ periodStart, periodEnd }: PayrollPaymentRow) => payPeriodLabel(periodStart, periodEnd) || '—';

interface PaymentProps {
  payment: PayrollPaymentRow;
  /**
   * Required although it may be undefined: a caller who forgets to pass it gets a type error
   * instead of a table that is masked without a reason.
   */
  figure: FigureKey | undefined;
}

/**
 * Shows the short origin and keeps the full sentence in the title. The badge appears only when the
 * payout differs from its suggestion: 1150 paid against 1000 suggested gives a change of 150.
 * Whether the badge appears doesn't depend on the figure; only the number inside it is guarded.
 */
function PaymentOriginCell({ payment, figure }: PaymentProps) {
  const zone = useGymTimeZone();
  const difference = paymentPayoutDifference(payment);
  return (
    <span className="flex max-w-56 items-center gap-1.5">
      <span className="truncate" title={paymentOriginText(payment, zone)}>
        {shortOriginLabel(payment)}
      </span>
      {difference !== null && (
        // The hidden text is placed by the badge: by the page it would widen the whole window.
        <Badge color="orange" title="vs. sugerido" className="relative">
          <PaymentFigure figure={figure}>{formatMoneyChange(difference)}</PaymentFigure>
          <span className="sr-only"> vs. sugerido</span>
        </Badge>
      )}
    </span>
  );
}

const Section = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <section className="flex flex-col gap-2">
    <h3 className="text-xs font-medium tracking-wide text-secondary uppercase">{title}</h3>
    {children}
  </section>
);

/**
 * The name may shrink and wrap, while the amount keeps its width. Digits of equal width keep the
 * amounts of a list aligned under each other.
 */
const Line = ({ name, children }: { name: string; children: ReactNode }) => (
  <li className="flex items-baseline justify-between gap-4">
    <span className="min-w-0">{name}</span>
    <span className="shrink-0 tabular-nums">{children}</span>
  </li>
);

function PaymentOriginDetail({ payment, figure }: PaymentProps) {
  const zone = useGymTimeZone();
  const { payout, tramos } = payment;
  // The state weighs more than the stored paid amount. With a net of 1000, PAID counts as 1000
  // paid even if the stored amount is 0, PARTIALLY_PAID with 400 leaves 600 pending at 40 percent,
  // and CANCELLED gives zeros, so the line for the pending part disappears.
  const { net, paid, pending, percent } = paymentProgress(payment);
  // Takes text that is already formatted, so that the amounts in the lists and in the heading
  // below share one guard. The progress bar is wrapped separately, since its length would give
  // away the proportion.
  const amount = (text: string) => <PaymentFigure figure={figure}>{text}</PaymentFigure>;
  // Null means that there is no difference to report. The cell then leaves out its badge, but the
  // panel, which lists the suggestion anyway, writes a plain zero.
  const difference = paymentPayoutDifference(payment);
  // Compared with null on purpose: a suggestion of 0 is still a suggestion and gets its section.
  // The payout has to stay a const, because TypeScript carries the check over to the markup below
  // only for a variable that can't be reassigned.
  const hasSuggestion = payment.source === 'CASH_REGISTER' && payout && payout.suggestedAmount !== null;
  return (
    <div className="flex flex-col gap-5">
      <Section title="De dónde salió">
        <p>{paymentOriginText(payment, zone)}</p>
      </Section>
      {hasSuggestion && (
        <Section title="Contra lo sugerido">
          <ul className="flex flex-col gap-1.5">
            <Line name="Sugerido">{amount(formatMoney(payout.suggestedAmount!))}</Line>
            <Line name="Neto">{amount(formatMoney(payout.totalAmount))}</Line>
            <Line name="Diferencia">
              {amount(difference === null ? formatMoney(0) : formatMoneyChange(difference))}
            </Line>
          </ul>
          {payout.differenceReason && <p className="text-secondary">Motivo: «{payout.differenceReason}»</p>}
        </Section>
      )}
      <Section
        title={
          <>
            Tramos · {amount(formatMoney(paid))} de {amount(formatMoney(net))}
          </>
        }
      >
        <PaymentFigure figure={figure}>
          <ProgressBar value={percent} aria-label="Pagado del neto" />
        </PaymentFigure>
        <ul className="flex flex-col gap-1.5">
          {tramos.map((tramo) => (
            <Line key={tramo.id} name={tramoLine(tramo, zone)}>
              {amount(formatMoney(tramo.amount))}
            </Line>
          ))}
          {pending > 0 && <Line name="Pendiente">{amount(formatMoney(pending))}</Line>}
        </ul>
      </Section>
    </div>
  );
}

function PaymentDetailSheet({ payment, figure }: PaymentProps) {
  const [isOpen, setOpen] = useState(false);
  // A panel costs more than the rest of its row, so it is mounted when it is first opened.
  const [isMounted, setMounted] = useState(false);
  // React applies both changes in one render, so the panel is already open when it first mounts.
  // Closing only resets isOpen. The panel then stays mounted, which keeps it in place while it
  // closes and makes the next opening cheaper.
  const open = () => {
    setMounted(true);
    setOpen(true);
  };
  return (
    <>
      <Button variant="neutral" text size="small" onClick={open}>
        Detalle
      </Button>
      {isMounted && (
        <Sheet open={isOpen} onOpenChange={setOpen}>
          <SheetContent className="w-110">
            <SheetHeader>
              <SheetDescription>Origen del pago</SheetDescription>
              <SheetTitle>{periodLabel(payment)}</SheetTitle>
              <p className="flex items-center gap-2">
                <PayrollStatusBadge status={payment.status} />
                {payment.employeeName}
              </p>
            </SheetHeader>
            <SheetBody>
              <PaymentOriginDetail payment={payment} figure={figure} />
            </SheetBody>
          </SheetContent>
        </Sheet>
      )}
    </>
  );
}

function PayrollPaymentRowActions({ payment, meta }: { payment: PayrollPaymentRow; meta: PayrollPaymentsTableMeta }) {
  const { access, onApprove, onCancel, onDelete } = meta;
  // Hooks have to run in the same order in each render, so the guard is asked even when the table
  // gave no key. That is why the check for undefined comes later, in canApprove and canDelete, and
  // must not be dropped there.
  const approver = usePermissionGuard({
    access: access.approve,
    accion: 'aprobarPagoDeNomina',
    module: 'payroll',
    permissionLevel: 'update',
  });
  const deleter = usePermissionGuard({
    access: access.delete,
    accion: 'eliminarPagoDeNomina',
    module: 'payroll',
    permissionLevel: 'delete',
  });
  // Approving and cancelling share this one condition, so both disappear as soon as the payment
  // leaves PENDING. The guard's answer alone isn't enough: the table must also have supplied the
  // key.
  const canApprove = access.approve !== undefined && approver.hasAccess && payment.status === 'PENDING';
  // Once money has gone out, fully or in part, the payment can't be deleted from here. PENDING and
  // CANCELLED ones can, and so can a state that this code doesn't know.
  const hasMoneyLeft = payment.status === 'PAID' || payment.status === 'PARTIALLY_PAID';
  const canDelete = access.delete !== undefined && deleter.hasAccess && !hasMoneyLeft;
  // The keys of this object are the type of the menu's actions, which ties each entry of the menu
  // to a callback. A new action needs its line here as well as its entry in a group.
  const actions = { approve: onApprove, cancel: onCancel, delete: onDelete };
  return (
    <RowActionsMenu<keyof typeof actions>
      label="Abrir menu"
      heading="Acciones"
      onAction={(action) => actions[action](payment)}
      groups={[
        [
          canApprove && { action: 'approve', label: 'Aprobar Pago', Icon: Check },
          canApprove && { action: 'cancel', label: 'Cancelar Pago', Icon: Ban },
        ],
        [canDelete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true }],
      ]}
    />
  );
}

/**
 * The cast isn't checked at run time. A table that uses these columns must put a
 * PayrollPaymentsTableMeta in its options, because the cells read its fields without testing
 * whether it is there.
 */
const metaOf = ({ options }: { options: { meta?: object | undefined } }) => options.meta as PayrollPaymentsTableMeta;

/** Bonuses and deductions: nothing to see when there are none. */
const SignedAmount = ({ sign, amount, tone }: { sign: string; amount: number; tone: string }) =>
  amount > 0 ? (
    <span className={tone}>
      {sign}
      {formatMoney(amount)}
    </span>
  ) : (
    <span className="text-secondary">$0</span>
  );

/**
 * Kept at module level, so that the array is the same in each render. The cells get what differs
 * between tables through the table's meta. A new column with amounts needs an accessorKey that is
 * listed in AMOUNT_COLUMNS too; otherwise it can still be sorted and filtered while its figures
 * are masked.
 */
const PAYROLL_PAYMENT_COLUMNS: readonly DataTableColumn<PayrollPaymentRow>[] = [
  {
    id: 'period',
    // Sorts by the end of the period, although the cell shows the label made from both dates.
    accessorFn: ({ periodEnd }) => periodEnd,
    header: 'Periodo',
    enableSorting: true,
    enableHiding: false,
    meta: { className: 'font-medium' },
    cell: ({ row }) => periodLabel(row.original),
  },
  {
    accessorKey: 'baseAmount',
    header: 'Sueldo Base',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    // The hours and the rate stay inside the guard, because multiplying them would reveal the
    // masked salary. Boolean() covers null and 0 alike; a bare 0 before && would be printed as
    // text in the cell.
    cell: ({ row: { original }, table }) => (
      <PaymentFigure figure={metaOf(table).amounts}>
        {formatMoney(original.baseAmount)}
        {Boolean(original.workedHours) && (
          <span className="ml-1.5 text-xs text-secondary">
            {formatDuration(original.workedHours!)} × {formatRate(original.hourlyRate ?? 0)}/hr
          </span>
        )}
      </PaymentFigure>
    ),
  },
  {
    accessorKey: 'hourlyRate',
    header: '$/hr',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    // Without a rate there is nothing to hide, so the dash appears unguarded. The explanation in
    // the title sits inside the guard together with the rate.
    cell: ({ row: { original }, table }) =>
      original.hourlyRate === null ? (
        '—'
      ) : (
        <PaymentFigure figure={metaOf(table).amounts}>
          <span title={paymentRateExplanation(original)}>{formatRate(original.hourlyRate)}</span>
        </PaymentFigure>
      ),
  },
  {
    accessorKey: 'bonuses',
    header: 'Bonos',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    cell: ({ row, table }) => (
      <PaymentFigure figure={metaOf(table).amounts}>
        <SignedAmount sign="+" amount={row.original.bonuses} tone="text-success" />
      </PaymentFigure>
    ),
  },
  {
    accessorKey: 'deductions',
    header: 'Descuentos',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    // The sign is only text put in front, so deductions have to arrive as positive numbers: 10 is
    // shown as a minus and the formatted 10, while zero or less is shown as $0.
    cell: ({ row, table }) => (
      <PaymentFigure figure={metaOf(table).amounts}>
        <SignedAmount sign="-" amount={row.original.deductions} tone="text-danger" />
      </PaymentFigure>
    ),
  },
  {
    accessorKey: 'netAmount',
    header: 'Neto',
    enableSorting: true,
    meta: { align: 'right', filterVariant: 'range', className: 'font-semibold' },
    // A range filter narrows the rows by value and could give away a masked amount step by step,
    // which is the reason for withoutAmountTools.
    cell: ({ row, table }) => (
      <PaymentFigure figure={metaOf(table).amounts}>{formatMoney(row.original.netAmount)}</PaymentFigure>
    ),
  },
  {
    accessorKey: 'paidAt',
    header: 'Fecha de Pago',
    enableSorting: true,
    meta: { filterVariant: 'date' },
    cell: ({ row }) => formatDay(parseDateTime(row.original.paidAt)),
  },
  {
    accessorKey: 'paymentMethod',
    header: 'Método de Pago',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: EMPLOYEE_PAYMENT_METHODS.map((value) => ({ value, label: PAYROLL_METHOD_LABELS[value] })),
    },
    cell: ({ row }) => payrollMethodLabel(row.original.paymentMethod) ?? '—',
  },
  {
    id: 'origin',
    header: 'Origen',
    enableSorting: false,
    meta: { yields: true },
    cell: ({ row, table }) => <PaymentOriginCell payment={row.original} figure={metaOf(table).amounts} />,
  },
  {
    accessorKey: 'status',
    header: 'Estado',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: Object.entries(STATUSES).map(([value, { label }]) => ({ value, label })),
    },
    cell: ({ row }) => <PayrollStatusBadge status={row.original.status} />,
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row, table }) => (
      <span className="flex items-center justify-end gap-1">
        <PaymentDetailSheet payment={row.original} figure={metaOf(table).amounts} />
        <PayrollPaymentRowActions payment={row.original} meta={metaOf(table)} />
      </span>
    ),
  },
];

/** Whoever doesn't see the amounts can't sort or filter by them. */
const withoutAmountTools = (column: DataTableColumn<PayrollPaymentRow>): DataTableColumn<PayrollPaymentRow> =>
  'accessorKey' in column && AMOUNT_COLUMNS.has(String(column.accessorKey))
    ? { ...column, enableSorting: false, meta: { ...column.meta, filterVariant: 'none' } }
    : column;

const EMPLOYEE_COLUMN: DataTableColumn<PayrollPaymentRow> = {
  id: 'employee',
  // Returns the bare name, which may be null. The word shown in its place belongs to the cell only
  // and is not what the table sorts by.
  accessorFn: ({ employeeName }) => employeeName,
  header: 'Empleado',
  enableSorting: true,
  enableHiding: false,
  meta: { width: '20%', minWidth: '12rem', className: 'font-medium' },
  cell: ({ row }) => <CellText>{row.original.employeeName ?? 'Empleado'}</CellText>,
};

/** Beside the employees' names a narrow table has no room for these either. */
const BESIDE_NAMES: ReadonlySet<string> = new Set(['paidAt', 'paymentMethod']);

/**
 * Copies a column and its meta before changing them. PAYROLL_PAYMENT_COLUMNS also serves the table
 * of a single employee, where these two columns must keep their place.
 */
const COLUMNS_OF_ALL = [
  EMPLOYEE_COLUMN,
  ...PAYROLL_PAYMENT_COLUMNS.map((column) =>
    'accessorKey' in column && BESIDE_NAMES.has(String(column.accessorKey))
      ? { ...column, meta: { ...column.meta, yields: true as const } }
      : column,
  ),
];

/** `ofAll`: the table has the payments of all employees, so each row names its own. */
export function usePayrollPaymentColumns(figure: FigureKey, { ofAll = false } = {}) {
  // Only the mode "show" leaves the columns as they are; any other mode takes sorting and
  // filtering off the amounts.
  const mode: FigureMode = useFigure(figure);
  // The memo matters for the masked case, where map builds a new array: without it the table would
  // get new columns in each render.
  return useMemo(() => {
    const columns = ofAll ? COLUMNS_OF_ALL : PAYROLL_PAYMENT_COLUMNS;
    return mode === 'show' ? columns : columns.map(withoutAmountTools);
  }, [mode, ofAll]);
}
