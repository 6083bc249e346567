/** Lots of a product: what came in with one expiry day, until it is sold, withdrawn or set aside. */
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { ErrorDelServidor, KEY_REUSED } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { useAuthStore } from '@/common/session/session';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import { productBatches } from '@main/powersync/tables/products.tables';
import type { ProductBatch } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { productBatchesLocalService } from '../product-batches-local-service';
import { productsRemoteService, type StockAdjustmentInput } from './products-remote-service';

/** Open ones first, each group by expiry day. */
export const useLotesDelProducto = (productId: string | null | undefined) =>
  useReplicaQuery(
    productsQueryKeys.BATCHES_OF(productId ?? ''),
    `SELECT * FROM product_batches WHERE product_id = ? AND deleted_at IS NULL
      ORDER BY status = 'ACTIVE' DESC, expiration_date`,
    [productId ?? ''],
    { transform: (row) => recordOf(productBatches, row), enabled: Boolean(productId) },
  );

export const useRegistrarLote = () =>
  useLocalWrite({
    write: productBatchesLocalService.create,
    failure: 'No se pudo registrar el lote',
  });

export interface LoteAResolver extends Pick<ProductBatch, 'id' | 'productId'> {
  productName: string;
}

/** `remove` takes the pieces out of the stock, `acknowledge` leaves them there. */
export type AccionDeLote = { notes?: string } & ({ type: 'remove'; quantity: number } | { type: 'acknowledge' });

interface Withdrawal extends Pick<StockAdjustmentInput, 'quantity' | 'userId' | 'branchId'> {
  batch: LoteAResolver;
  notes: string | undefined;
}

const useWithdrawBatch = () =>
  useServerAction({
    send: ({ batch, quantity, notes, ...who }: Withdrawal, key) =>
      productsRemoteService.updateStock(
        batch.productId,
        {
          quantity: -quantity,
          adjustmentType: 'EXPIRATION',
          reason: 'expired_batch',
          notes: notes ?? `Retiro de lote caducado (${batch.productName})`,
          ...who,
        },
        key,
      ),
    // A lot is withdrawn once, also when closing it fails and is tried again.
    key: ({ batch }) => `retirar:lote:${batch.id}`,
    failure: 'No se pudo retirar el stock caducado',
    mayHaveHappened: 'el stock sí se haya retirado',
  });

const useCloseBatch = () =>
  useLocalWrite({
    write: (step: Parameters<typeof productBatchesLocalService.resolve>) => productBatchesLocalService.resolve(...step),
    failure: 'No se pudo resolver el lote',
  });

/** How many pieces an attempt without an answer wanted to withdraw; null after several that wanted different numbers. */
const unansweredWithdrawals = new Map<string, number | null>();

/** Lots whose pieces left the stock while closing them failed, with how many: another attempt only closes them. */
const withdrawnLots = new Map<string, number | null>();

/**
 * The stock moves first, on the server: if that fails, the lot stays open. Resolves to how many pieces have left it, which
 * may be those of an earlier attempt; null when that isn't known, and for a lot that is only closed.
 */
export function useResolverLote() {
  const withdrawal = useWithdrawBatch();
  const closing = useCloseBatch();
  return useAction(async ({ batch, action }: { batch: LoteAResolver; action: AccionDeLote }) => {
    const { user, currentGymContext } = useAuthStore.getState();
    const branchId = currentGymContext?.branchId;
    if (!user?.id || !branchId) throw new ActionError('No se pudo obtener el contexto del usuario');
    const { notes } = action;
    if (action.type === 'remove' && !withdrawnLots.has(batch.id)) {
      const { quantity } = action;
      const unanswered = unansweredWithdrawals.get(batch.id);
      try {
        await withdrawal.mutateAsync({ batch, quantity, notes, userId: user.id, branchId });
      } catch (error) {
        // An earlier attempt with another quantity had arrived after all.
        if (error instanceof ActionError && error.code === KEY_REUSED) withdrawnLots.set(batch.id, unanswered ?? null);
        else if (error instanceof ErrorDelServidor && error.incierto)
          unansweredWithdrawals.set(batch.id, unanswered === undefined || unanswered === quantity ? quantity : null);
        throw error;
      }
      withdrawnLots.set(batch.id, quantity);
    }
    const resolutionType = withdrawnLots.has(batch.id) ? 'REMOVED_EXPIRED' : 'ACKNOWLEDGED';
    await closing.mutateAsync([batch.id, { resolutionType, resolvedBy: user.id, notes }]);
    const withdrawn = withdrawnLots.get(batch.id) ?? null;
    withdrawnLots.delete(batch.id);
    unansweredWithdrawals.delete(batch.id);
    return withdrawn;
  });
}
