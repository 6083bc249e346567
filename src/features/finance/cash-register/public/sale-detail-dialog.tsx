/** One sale whole: what was sold, how it was paid and what is still owed. */
import { Printer, Tag } from 'lucide-react';
import type { ReactNode } from 'react';
import type { AccessKey, FigureKey } from '@/common/access/access-tree';
import { canAccessNode } from '@/common/access/session-access';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay, formatInZone, parseDateTime } from '@/common/days/date-texts';
import { formatMoney, hasAmountToShow } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { capitalized } from '@/common/text/words';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { dataStateOf } from '@/common/ui/feedback/data-state';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { currentStatusOf } from '@/features/sales/drawer/public/sale-state';
import { outflowAdvice } from '@/features/sales/records/public/role-advice';
import { maySeeSaleAmounts, useSaleAmountsViewer } from '@/features/sales/records/public/sale-amounts';
import { customerOrNoted, saleLineName, saleReference } from '@/features/sales/records/public/sale-texts';
import { usePrintSaleTicket } from '@/features/sales/records/public/use-print-sale-ticket';
import {
  type PaymentHistoryEntry,
  type SaleWithDetails,
  useSaleDetail,
} from '@/features/sales/records/public/use-sales';
import { useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import { isCancelled } from '../day-sales/find-sales';
import { saleStanding } from '../day-sales/sale-standing';
import { methodLabel } from '../day-sales/sales-table-columns';

type Standing = ReturnType<typeof saleStanding>;

const WEEKDAY: Intl.DateTimeFormatOptions = { weekday: 'long' };
const TIME: Intl.DateTimeFormatOptions = { hour: '2-digit', minute: '2-digit' };
const SHORT_DAY: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short' };

function useMoment() {
  const zone = useGymTimeZone();
  return (text: string | null, options: Intl.DateTimeFormatOptions) => {
    const instant = parseDateTime(text);
    return instant ? formatInZone(instant, options, zone) : '';
  };
}

const Section = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <section className="flex flex-col gap-1">
    <h3 className="text-xs font-medium text-secondary">{title}</h3>
    {children}
  </section>
);

function OwedPanel({ standing: { sale, progress } }: { standing: Standing }) {
  return (
    <div className="flex flex-col gap-2 rounded-control bg-warning-soft px-3.5 py-3">
      <p className="flex items-baseline justify-between gap-4">
        <span className="font-medium text-warning">Falta por pagar</span>
        <span className="text-xl font-semibold tabular-nums">{formatMoney(sale.remainingAmount)}</span>
      </p>
      {progress !== null && <ProgressBar value={progress} aria-label="Pagado" />}
      <p className="text-sm text-secondary">
        Pagado {formatMoney(sale.paidAmount)} de {formatMoney(sale.total)}
      </p>
    </div>
  );
}

const KINDS: Partial<Record<string, string>> = { MEMBERSHIP: 'Membresía', LOCKER_RENTAL: 'Renta de Casillero' };

function LineNote({ line }: { line: SaleWithDetails['saleDetails'][number] }) {
  const note = KINDS[line.itemType] ?? (line.sku && `SKU: ${line.sku}`);
  // A line without a description has its kind for a name.
  return note && note !== saleLineName(line) ? <p className="text-xs text-secondary">{note}</p> : null;
}

function SoldLines({ standing: { sale, isHidden, show } }: { standing: Standing }) {
  // Of other people's sales the lines stay away with the amounts.
  if (isHidden && sale.saleDetails.length === 0)
    return (
      <Section title="Productos">
        <p className="text-secondary">La hizo otra persona: no tienes permiso para ver qué se vendió.</p>
      </Section>
    );
  const isDiscountOnWhole = sale.saleDetails.every(({ discount }) => discount === 0) && hasAmountToShow(sale.discount);
  return (
    <Section title={`Productos (${sale.saleDetails.length})`}>
      <Table>
        <TableHeader>
          <tr>
            <TableHead>Producto</TableHead>
            <TableHead className="text-right">Cant.</TableHead>
            <TableHead className="text-right">Precio</TableHead>
            <TableHead className="text-right">Importe</TableHead>
          </tr>
        </TableHeader>
        <TableBody>
          {sale.saleDetails.map((line) => (
            <TableRow key={line.id}>
              <TableCell className="w-full py-1.5 whitespace-normal">
                {saleLineName(line, 'Producto eliminado')}
                {line.discount > 0 && (
                  <Tag aria-label="Con descuento" className="ml-1.5 inline size-3.5 align-text-bottom text-success" />
                )}
                <LineNote line={line} />
              </TableCell>
              <TableCell className="text-right">{line.quantity}</TableCell>
              <TableCell className="text-right">{show(line.unitPrice)}</TableCell>
              <TableCell className="text-right">{show(line.total)}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
      {isDiscountOnWhole && <p className="text-xs text-secondary">* Descuento aplicado a nivel de venta</p>}
    </Section>
  );
}

function Payment({ payment, standing }: { payment: PaymentHistoryEntry; standing: Standing }) {
  const momentOf = useMoment();
  const { sale, show, labelOf } = standing;
  const label = labelOf(payment);
  const paidAt = payment.paymentDateTime ?? payment.createdAt;
  const isCash = payment.paymentMethod === 'CASH';
  return (
    <Fact
      name={
        <span className="flex flex-col">
          <span className={mergeClassNames('text-main', payment.cancelled && 'line-through')}>
            {label} · {methodLabel(payment.paymentMethod)}
          </span>
          <span className="text-xs">
            {momentOf(paidAt, SHORT_DAY)} · {momentOf(paidAt, TIME)}
            {payment.reference && ` · Ref: ${payment.reference}`}
          </span>
          {isCash && payment.atCheckout && !payment.cancelled && hasAmountToShow(sale.change) && (
            <span className="text-xs">
              Recibido {formatMoney(sale.cashReceived)} · Cambio {formatMoney(sale.change)}
            </span>
          )}
          {payment.cancelled && (
            <span className="text-xs text-danger">
              {[
                `${label} cancelado`,
                isCash &&
                  payment.sessionId &&
                  payment.amount > 0 &&
                  (standing.cashGivenBack.includes(payment)
                    ? `se sacaron ${show(payment.amount)} de la caja`
                    : 'no se sacó de la caja'),
                momentOf(payment.deletedAt, TIME),
              ]
                .filter(Boolean)
                .join(' · ')}
            </span>
          )}
        </span>
      }
    >
      <span className={payment.cancelled ? 'text-secondary line-through' : undefined}>{show(payment.amount)}</span>
    </Fact>
  );
}

function Totals({ standing: { sale, owes } }: { standing: Standing }) {
  const { branchId } = sale;
  const showsTaxes = useDesglosaImpuestos(branchId);
  const hasDiscount = hasAmountToShow(sale.discount);
  return (
    <Facts>
      {showsTaxes && <Fact name="Subtotal (sin IVA)">{formatMoney(sale.subtotal)}</Fact>}
      {showsTaxes && <Fact name="IVA">{formatMoney(sale.vat)}</Fact>}
      {hasDiscount && (
        <Fact name={showsTaxes ? 'Descuento (ya restado del subtotal y del IVA)' : 'Descuento'}>
          -{formatMoney(sale.discount)}
        </Fact>
      )}
      <Fact name={<b className="text-main">Total</b>}>
        <b>{formatMoney(sale.total)}</b>
      </Fact>
      <Fact name="Pagado">{isCancelled(sale) ? '—' : `\u2212${formatMoney(sale.paidAmount)}`}</Fact>
      {owes && (
        <Fact name="Falta por pagar">
          <span className="font-semibold text-warning">{formatMoney(sale.remainingAmount)}</span>
        </Fact>
      )}
    </Facts>
  );
}

const SALE_STATES: Partial<Record<string, string>> = { CANCELLED: 'Anulada', PENDING: 'Pendiente' };

function paymentText({ sale }: Standing): string {
  if (isCancelled(sale)) return '—';
  if (sale.paymentStatus === 'paid') return 'Pagado';
  return sale.paymentStatus === 'partial' ? `Pago parcial · debe ${formatMoney(sale.remainingAmount)}` : 'Pendiente';
}

function Detail({ standing }: { standing: Standing }) {
  const { sale, owes, lacksPayments, excess } = standing;
  return (
    <>
      {owes && <OwedPanel standing={standing} />}
      <Facts>
        <Fact name="Cliente">{customerOrNoted(sale)}</Fact>
        <Fact name="Sucursal">{sale.branchName ?? 'No especificada'}</Fact>
        <Fact name="Venta">{SALE_STATES[currentStatusOf(sale) ?? ''] ?? 'Vigente'}</Fact>
        <Fact name="Pago">{paymentText(standing)}</Fact>
      </Facts>
      <SoldLines standing={standing} />
      {(sale.paymentHistory.length > 0 || lacksPayments) && (
        <Section title="Pagos">
          <Facts>
            {sale.paymentHistory.map((payment) => (
              <Payment key={payment.id} payment={payment} standing={standing} />
            ))}
          </Facts>
          {excess > 0 && (
            <Alert kind="warning">
              {isCancelled(sale)
                ? `Después de anular la venta se cobraron ${formatMoney(excess)}, quizá en una caja sin conexión.`
                : `Se cobraron ${formatMoney(excess)} de más, quizá porque dos cajas cobraron el mismo saldo.`}{' '}
              Ese dinero no se devuelve solo: regrésalo al cliente y, si sale del cajón, {outflowAdvice()}.
            </Alert>
          )}
          {lacksPayments && (
            <Alert>
              Esta lista no incluye todos los pagos de la venta: pueden ser de otra persona o estar por sincronizar.
            </Alert>
          )}
        </Section>
      )}
      <Totals standing={standing} />
      {sale.notes && (
        <Section title="Notas">
          <p className="whitespace-pre-wrap">{sale.notes}</p>
        </Section>
      )}
    </>
  );
}

interface SaleDetailDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  saleId: string | null;
  amountsFigure?: FigureKey;
  /** Without it anybody may print the ticket again. */
  reprintAccess?: AccessKey;
  /** Without it no payment can be taken from here. */
  onRecordPayment?: ((sale: SaleWithDetails) => void) | undefined;
}

export function SaleDetailDialog(props: SaleDetailDialogProps) {
  const { open, onOpenChange, saleId, amountsFigure, reprintAccess, onRecordPayment } = props;
  const read = useSaleDetail(saleId, { enabled: open });
  const state = dataStateOf(read);
  const viewer = useSaleAmountsViewer(amountsFigure);
  const mayReprint = useAuthStore((session) => !reprintAccess || canAccessNode(session, reprintAccess));
  const { printFromSale, isReprinting } = usePrintSaleTicket();
  const momentOf = useMoment();
  const zone = useGymTimeZone();

  const found = state.kind === 'data' ? state.data : null;
  const standing = found && saleStanding(found, maySeeSaleAmounts(viewer, found.cashierUserId));
  const description = found
    ? [
        `${momentOf(found.createdAt, WEEKDAY)}, ${formatDay(found.createdAt, zone)}`,
        momentOf(found.createdAt, TIME),
        found.vendedor && `vendió ${found.vendedor}`,
      ]
        .filter(Boolean)
        .join(' · ')
    : `ID: ${saleId?.slice(-8).toUpperCase() ?? ''}`;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title={found ? `Venta ${saleReference(found)}` : 'Detalle de venta'}
          description={capitalized(description)}
        />
        {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- so that the keyboard can scroll it */}
        <div tabIndex={0} className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-6 pt-1 -outline-offset-2">
          {state.kind === 'loading' && <LoadingSpinner text="Cargando detalles..." className="py-10" />}
          {state.kind === 'failed' && <FailedNotice title="Error al cargar la venta" {...state} />}
          {state.kind === 'empty' && <Alert kind="warning">Esta venta no está en esta computadora.</Alert>}
          {standing && <Detail standing={standing} />}
        </div>
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
          {found && standing && !isCancelled(found) && mayReprint && !standing.isHidden && (
            <Button
              variant="neutral"
              icon={<Printer aria-hidden />}
              isLoading={isReprinting}
              onClick={() => printFromSale(found)}
            >
              Reimprimir Ticket
            </Button>
          )}
          {found && onRecordPayment && standing?.owes && !standing.isHidden && (
            <Button onClick={() => onRecordPayment(found)}>Registrar abono</Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
