/** Lots of a product: what came in with one expiry day, until it is sold, withdrawn or set aside. */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { useAuthStore } from '@/common/session/session';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { productBatches } from '@main/powersync/tables/products.tables';
import type { ProductBatch } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { productBatchesLocalService, type ProductBatchInput } from '../product-batches-local-service';
import { invalidarExistencias, invalidarLotes, productsQueryKeys } from './products-queries';
import { productsRemoteService } from './products-remote-service';

export type { ProductBatchInput } from '../product-batches-local-service';

/** Open ones first, each group by expiry day. */
export const useLotesDelProducto = (productId: string | null | undefined) =>
  useReplicaQuery(
    productsQueryKeys.BATCHES_OF(productId ?? ''),
    `SELECT * FROM product_batches WHERE product_id = ? AND deleted_at IS NULL
      ORDER BY status = 'ACTIVE' DESC, expiration_date`,
    [productId ?? ''],
    { transform: (row) => recordOf(productBatches, row), enabled: Boolean(productId) },
  );

export function useRegistrarLote() {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: async (input: ProductBatchInput) =>
      unwrapApiResponse(await productBatchesLocalService.create(input), 'No se pudo registrar el lote').data,
    onSuccess: () => invalidarLotes(cache),
  });
}

export interface LoteAResolver extends Pick<ProductBatch, 'id' | 'productId'> {
  productName: string;
}

/** `remove` takes the pieces out of the stock, `acknowledge` leaves them there. */
export type AccionDeLote = { notes?: string } & ({ type: 'remove'; quantity: number } | { type: 'acknowledge' });

/** The stock moves on the server, so that it comes first: without it the lot stays open. */
export async function resolverLote(batch: LoteAResolver, action: AccionDeLote): Promise<void> {
  const { user, currentGymContext } = useAuthStore.getState();
  const branchId = currentGymContext?.branchId;
  if (!user?.id || !branchId) throw new Error('No se pudo obtener el contexto del usuario');
  if (action.type === 'remove') {
    const withdrawal = {
      quantity: -action.quantity,
      adjustmentType: 'EXPIRATION' as const,
      reason: 'expired_batch',
      notes: action.notes ?? `Retiro de lote caducado (${batch.productName})`,
      userId: user.id,
      branchId,
    };
    // A lot is withdrawn once, also when closing it here failed and is tried again.
    const key = `retirar:lote:${batch.id}`;
    unwrapApiResponse(
      await productsRemoteService.updateStock(batch.productId, withdrawal, key),
      'No se pudo retirar el stock caducado',
    );
  }
  const resolutionType = action.type === 'remove' ? 'REMOVED_EXPIRED' : 'ACKNOWLEDGED';
  const resolution = { resolutionType, resolvedBy: user.id, notes: action.notes } as const;
  unwrapApiResponse(await productBatchesLocalService.resolve(batch.id, resolution), 'No se pudo resolver el lote');
}

export function useResolverLote() {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: ({ batch, action }: { batch: LoteAResolver; action: AccionDeLote }) => resolverLote(batch, action),
    onSuccess() {
      invalidarLotes(cache);
      invalidarExistencias(cache);
    },
  });
}
