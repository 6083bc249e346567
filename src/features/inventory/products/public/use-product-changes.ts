import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { datosOError, esRechazoSeguro } from '@/common/server/server-error';
/** Changes of products and suppliers from screens. A failure is thrown with its reason. */
import { type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import { type SupplierInput, suppliersLocalService } from '../suppliers-local-service';
import { type ProductInput, productsLocalService } from './products-local-service';
import { invalidarExistencias, invalidarProductos, invalidarProveedores } from './products-queries';
import { productsRemoteService, type StockAdjustmentInput } from './products-remote-service';

export type { SupplierInput } from '../suppliers-local-service';

function useChange<Input, Result>(
  change: (input: Input) => Promise<ResultEnvelope<Result>>,
  failureText: string,
  renew: (cache: QueryClient) => void,
) {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: async (input: Input) => unwrapApiResponse(await change(input), failureText).data,
    onSuccess: () => renew(cache),
  });
}

export const useCrearProducto = () =>
  useChange(productsLocalService.create, 'No se pudo crear el producto', invalidarProductos);

export const useActualizarProducto = () =>
  useChange(
    ({ id, data }: { id: string; data: Partial<ProductInput> }) => productsLocalService.update(id, data),
    'No se pudo actualizar el producto',
    invalidarProductos,
  );

export const useEliminarProducto = () =>
  useChange(productsLocalService.delete, 'No se pudo eliminar el producto', invalidarProductos);

export const useCrearProveedor = () =>
  useChange(suppliersLocalService.create, 'No se pudo crear el proveedor', invalidarProveedores);

export const useActualizarProveedor = () =>
  useChange(
    ({ id, data }: { id: string; data: Partial<SupplierInput> }) => suppliersLocalService.update(id, data),
    'No se pudo actualizar el proveedor',
    invalidarProveedores,
  );

export const useEliminarProveedor = () =>
  useChange(suppliersLocalService.delete, 'No se pudo eliminar el proveedor', invalidarProveedores);

/**
 * Moves the stock on the server. Call it in the dialog itself: until a certain answer comes, every try carries the same
 * key, so that pressing again never moves the stock twice.
 */
export function useAjustarExistencias() {
  const cache = useQueryClient();
  const key = useRef(crypto.randomUUID());
  return useMutation({
    mutationFn: async ({ productId, input }: { productId: string; input: StockAdjustmentInput }) =>
      datosOError(
        await productsRemoteService.updateStock(productId, input, key.current),
        'No se pudo actualizar el stock',
      ),
    onSettled(_, error) {
      if (!error || esRechazoSeguro(error)) key.current = crypto.randomUUID();
    },
    onSuccess: () => invalidarExistencias(cache),
  });
}
