/** Records a later payment of a sale that was left unpaid or part-paid, with or without a network. */
import { type Pesos, sumMoney } from '@/common/money/cents';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { writeLocally } from '@/common/replica/write-locally';
import { paymentStateOf } from '@/common/rules/sales/sale-payments';
import { useAuthStore } from '@/common/session/session';
import {
  errorMessageOr,
  failedResult,
  refusedResult,
  type ResultEnvelope,
  unwrapApiResponse,
} from '@main/bridge/envelope';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { SalePaymentRecord } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { salePayments, sales } from '@main/powersync/tables/sales.tables';
import { resyncAfterPayment } from '../access-after-change';
import { watchMoney } from '../money-watch';
import { lostOnSale, watchReservations } from './lost-on-sale';

export interface RecordSalePaymentInput {
  saleId: string;
  amount: Pesos;
  paymentMethod: PaymentMethod;
  /** The cash session that the money enters. */
  sessionId: string | null;
  /** Who takes the money. */
  receivedById: string | null;
  reference?: string | null;
  notes?: string | null;
}

const FAILURE = 'Failed to record payment locally';
/** It was removed, or it is a colleague's and the sync took it away after a change of shift or of rights. */
export const SALE_GONE =
  'Esta venta ya no está en esta computadora: el pago NO se registró. Búscala de nuevo o pide a quien la hizo que lo registre.';
const PAYMENT_OPTIONS = writeOptionsOf(salePayments);

export const salePaymentsLocalRecorder = {
  /**
   * The sale's balance changes with it, until the server's own figures arrive. Nobody pays off what they no longer have: the
   * server can't refuse the payment any more, because by then the money has been taken.
   */
  async create(input: RecordSalePaymentInput): Promise<ResultEnvelope<SalePaymentRecord>> {
    try {
      const adapter = await getPowerSyncAdapter();
      const found = await adapter.query(
        'SELECT total, paid_amount FROM sales WHERE id = ? AND deleted_at IS NULL LIMIT 1',
        [input.saleId],
      );
      const [sale] = unwrapApiResponse(found, FAILURE).data;
      if (!sale) return refusedResult(SALE_GONE);
      const lost = await lostOnSale(input.saleId).catch((error: unknown) => {
        console.error('No se pudo comprobar lo que reservó la venta:', error);
        return null;
      });
      if (lost) return refusedResult(`${lost} Hay que anular esta venta y cobrar lo demás en una nueva.`);
      const now = new Date().toISOString();
      const payment: SalePaymentRecord = {
        id: crypto.randomUUID(),
        gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
        ...input,
        reference: input.reference ?? null,
        notes: input.notes ?? null,
        isReversal: false,
        paymentDateTime: now,
        commissionRate: null,
        commissionAmount: null,
        netAmount: null,
        createdAt: now,
        updatedAt: now,
        deletedAt: null,
        isSynced: false,
      };
      const paid = sumMoney([Number(sale.paid_amount ?? 0), input.amount]);
      const statements = [
        buildInsert('sale_payments', { ...payment }, PAYMENT_OPTIONS),
        buildUpdate(sales, input.saleId, paymentStateOf(Number(sale.total), paid)),
      ];
      return await writeLocally(statements, payment, FAILURE);
    } catch (error) {
      return failedResult(errorMessageOr(error, FAILURE));
    }
  },
};

export const useRecordSalePayment = () =>
  useLocalWrite({
    write: salePaymentsLocalRecorder.create,
    onSuccess: ({ id, saleId }) => {
      watchMoney({ kind: 'payment', id, saleId });
      watchReservations(saleId);
      void resyncAfterPayment(saleId);
    },
  });
