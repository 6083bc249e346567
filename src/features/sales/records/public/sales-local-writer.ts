/** Records sales on this computer, with or without a network. The upload takes them to the server later. */
import { buildInsert } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { MAX_REQUEST_BYTES, sentBytes } from '@/common/rules/net/request-size';
import { useAuthStore } from '@/common/session/session';
import { fetchBranchById } from '@/features/settings/branches/public/branches';
import { errorMessageOr, failedResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SaleDetailRecord, SaleRecord } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import { saleRowsOf } from '../sale-rows';
import type { SaleRequest } from './sale-request';

export interface RecordedSale extends SaleRecord {
  saleDetails: SaleDetailRecord[];
}

const WRITE_OPTIONS = {
  sale: writeOptionsOf(sales),
  detail: writeOptionsOf(saleDetails),
  payment: writeOptionsOf(salePayments),
};

const FAILURE = 'Failed to create sale locally';

/** The server settles what a top-up cost: a rate that is missing here must not stop the sale. */
async function topupCommissionRate(branchId: string): Promise<number | null> {
  const branch = await fetchBranchById(branchId).catch(() => null);
  const rate = branch?.topupCommissionRate ?? null;
  if (rate === null)
    console.warn(
      `[sales] Recarga en una sucursal sin tasa de recargas (${branchId}): el costo local es el importe entero.`,
    );
  return rate;
}

export const salesLocalWriter = {
  /** Everything or nothing: the rows are one transaction, here and in the upload. */
  async create(request: SaleRequest): Promise<ResultEnvelope<RecordedSale>> {
    if (request.items.length === 0) return failedResult('A sale requires at least one item');
    if (!request.branchId) return failedResult('branchId is required');
    try {
      const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
      const hasTopup = request.items.some(({ itemType }) => itemType === 'TOPUP');
      const topupRate = hasTopup ? await topupCommissionRate(request.branchId) : null;
      const { sale, details, payments } = saleRowsOf(request, gymId, topupRate);
      // More than what is sent of them, so that no sale is charged that the server would refuse for its size.
      if (sentBytes([sale, details, payments]) > MAX_REQUEST_BYTES)
        return refusedResult('Son demasiados renglones para una sola venta: quita algunos y cóbralos aparte.');
      const statements = [
        buildInsert('sales', { ...sale }, WRITE_OPTIONS.sale),
        ...details.map((row) => buildInsert('sale_details', { ...row }, WRITE_OPTIONS.detail)),
        ...payments.map((row) => buildInsert('sale_payments', { ...row }, WRITE_OPTIONS.payment)),
      ];
      return await writeLocally(statements, { ...sale, saleDetails: details }, FAILURE);
    } catch (error) {
      return failedResult(errorMessageOr(error, FAILURE));
    }
  },
};
