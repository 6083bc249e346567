/**
 * Two desks may change one sale at once, and both are right for the server. Whoever has money to give back because of
 * that is told so here.
 */
import { compareInstants } from '@/common/days/timestamps';
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { readRows } from '@/common/replica/read-rows';
import { waitForRow } from '@/common/replica/wait-for-row';
import { toast } from '@/common/ui/feedback/toast';
import type { SalePaymentRecord } from '@main/powersync/tables/row-types';
import { outflowAdvice } from './public/outflow-advice';

/** Also when the network was away for a while: the server always stores a payment that was taken. */
const WAIT_MS = 30 * 60_000;

/** Once the server's own figures are here, which the sale shows by not being marked as changed on this computer. */
const EXCESS_SQL = `SELECT folio, status, total FROM sales
  WHERE id = ? AND COALESCE(is_synced, 1) <> 0 AND (status = 'CANCELLED' OR paid_amount > total + 0.001) LIMIT 1`;

type StoredPayment = { id: string; amount: Pesos; payment_date_time: string | null };

/** How much of the payment came after the sale was covered: the desk that was first has nothing to give back. */
async function excessOf(paymentId: string, saleId: string, due: Pesos): Promise<Pesos> {
  const payments = await readRows<StoredPayment>(
    'SELECT id, amount, payment_date_time FROM sale_payments WHERE sale_id = ? AND +deleted_at IS NULL',
    [saleId],
  );
  payments.sort(
    (one, other) =>
      compareInstants(one.payment_date_time, other.payment_date_time) ||
      (one.id < other.id ? -1 : Number(one !== other)),
  );
  const position = payments.findIndex(({ id }) => id === paymentId);
  if (position === -1) return 0;
  const paid = sumMoney(payments.slice(0, position + 1).map(({ amount }) => amount));
  return Math.max(0, Math.min(payments[position]!.amount, roundMoney(paid - due)));
}

/** After a payment: another desk had taken the same debt, or cancelled the sale. Never rejects. */
export async function reportExcess({ id, saleId }: Pick<SalePaymentRecord, 'id' | 'saleId'>): Promise<void> {
  const sale = await waitForRow(EXCESS_SQL, [saleId], WAIT_MS);
  if (!sale) return;
  const isCancelled = sale.status === 'CANCELLED';
  const excess = await excessOf(id, saleId, isCancelled ? 0 : Number(sale.total)).catch((error: unknown) => {
    console.error('No se pudieron leer los pagos de la venta:', error);
    return 0;
  });
  if (excess === 0) return;
  toast.warning(
    isCancelled
      ? 'Cobraste una venta que ya estaba anulada'
      : 'Cobraste una venta que ya se había cobrado en otra caja',
    {
      description: `Venta #${String(sale.folio)}: devuelve ${formatMoney(excess)} al cliente. Si sale del cajón, ${outflowAdvice()} para que el corte cuadre.`,
      duration: Infinity,
    },
  );
}

const CANCELLED_SQL = `SELECT folio FROM sales WHERE id = ? AND status = 'CANCELLED' LIMIT 1`;

/**
 * After a cancellation: another desk had just taken money for the sale. `knownPayments` are the ids of those that its user
 * saw. Never rejects.
 */
export async function reportUnseenPayments(saleId: string, knownPayments: readonly string[]): Promise<void> {
  const sale = await waitForRow(CANCELLED_SQL, [saleId], WAIT_MS);
  if (!sale) return;
  const reversed = await readRows<Pick<StoredPayment, 'id' | 'amount'>>(
    'SELECT id, amount FROM sale_payments WHERE sale_id = ? AND is_reversal = 1',
    [saleId],
  ).catch((error: unknown) => {
    console.error('No se pudieron leer los pagos de la venta anulada:', error);
    return [];
  });
  const unseen = sumMoney(reversed.flatMap(({ id, amount }) => (knownPayments.includes(id) ? [] : amount)));
  if (unseen === 0) return;
  toast.warning('Otra caja cobró la venta mientras la anulabas', {
    description: `Venta #${String(sale.folio)}: devuelve ${formatMoney(unseen)} al cliente. El detalle de la venta dice si ya salió de tu caja.`,
    duration: Infinity,
  });
}
