import { useMutation, useQueryClient } from '@tanstack/react-query';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { paymentStateOf } from '@/common/rules/sales/sale-payments';
import { useAuthStore } from '@/common/session/session';
/** Records a later payment of a sale that was left unpaid or part-paid, with or without a network. */
import { errorMessageOr, failedResult, okResult, type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { SalePaymentRecord } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { salePayments } from '@main/powersync/tables/sales.tables';
import { invalidateSalePaymentQueries } from './sales-queries';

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
const PAYMENT_OPTIONS = writeOptionsOf(salePayments);

export const salePaymentsLocalRecorder = {
  /** The sale's balance changes with it, until the server's own count arrives. */
  async create(input: RecordSalePaymentInput): Promise<ResultEnvelope<SalePaymentRecord>> {
    try {
      const adapter = await getPowerSyncAdapter();
      const found = await adapter.query(
        'SELECT total, paid_amount FROM sales WHERE id = ? AND deleted_at IS NULL LIMIT 1',
        [input.saleId],
      );
      const [sale] = unwrapApiResponse(found, FAILURE).data;
      if (!sale) return failedResult(`Sale ${input.saleId} not found in replica`);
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
      const written = await adapter.executeBatch([
        buildInsert('sale_payments', { ...payment }, PAYMENT_OPTIONS),
        buildUpdate('sales', input.saleId, { ...paymentStateOf(Number(sale.total), paid) }),
      ]);
      unwrapApiResponse(written, FAILURE);
      return okResult(payment);
    } catch (error) {
      return failedResult(errorMessageOr(error, FAILURE));
    }
  },
};

export function useRecordSalePayment() {
  const cache = useQueryClient();
  return useMutation({
    mutationKey: ['salePayments', 'create'],
    mutationFn: async (input: RecordSalePaymentInput) =>
      unwrapApiResponse(await salePaymentsLocalRecorder.create(input), 'Failed to record payment').data,
    onSuccess: () => invalidateSalePaymentQueries(cache),
  });
}
