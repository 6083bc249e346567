/** Changes of products and suppliers from screens. A failure is thrown with its reason. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useServerAction } from '@/common/server/use-server-action';
import { okResult } from '@main/bridge/envelope';
import { type SupplierInput, suppliersLocalService } from '../suppliers-local-service';
import { ErrorDeSubidaDeImagen, uploadProductImage } from './product-image-upload';
import { type ProductChanges, productsLocalService } from './products-local-service';
import { productsRemoteService, type StockAdjustmentInput } from './products-remote-service';

export type { SupplierInput } from '../suppliers-local-service';

/**
 * Two kinds of hooks: products and suppliers are written to the replica through `useLocalWrite`,
 * while stock and pictures go to the server through `useServerAction`. Since a server call can end
 * without a clear answer, the latter also carry a text for what may have happened all the same.
 */
export const useCrearProducto = () =>
  useLocalWrite({
    write: productsLocalService.create,
    failure: 'No se pudo crear el producto',
  });

export const useActualizarProducto = () =>
  useLocalWrite({
    // `write` takes a single argument, so the id and the changes travel in one object and are
    // parted here.
    write: ({ id, data }: { id: string; data: ProductChanges }) => productsLocalService.update(id, data),
    failure: 'No se pudo actualizar el producto',
  });

/**
 * The method is handed over without its object, so it mustn't come to rely on `this`.
 */
export const useEliminarProducto = () =>
  useLocalWrite({
    write: productsLocalService.delete,
    failure: 'No se pudo eliminar el producto.',
  });

export const useCrearProveedor = () =>
  useLocalWrite({
    write: suppliersLocalService.create,
    failure: 'No se pudo crear el proveedor',
  });

export const useActualizarProveedor = () =>
  useLocalWrite({
    // Partial, since an edit may hold only some of the supplier's fields.
    write: ({ id, data }: { id: string; data: Partial<SupplierInput> }) => suppliersLocalService.update(id, data),
    failure: 'No se pudo actualizar el proveedor',
  });

export const useEliminarProveedor = () =>
  useLocalWrite({
    write: suppliersLocalService.delete,
    failure: 'No se pudo eliminar el proveedor.',
  });

/** Call it in the dialog itself: the key is kept until a certain answer, so pressing again never moves the stock twice. */
export const useAjustarExistencias = () =>
  useServerAction({
    // The key has to be passed on: it is what lets the server tell a repeated adjustment from a
    // second one.
    send: ({ productId, input }: { productId: string; input: StockAdjustmentInput }, key) =>
      productsRemoteService.updateStock(productId, input, key),
    key: 'kept',
    // The product alone is the target; quantity, reason and the other details play no part in it.
    targetOf: ({ productId }) => productId,
    failure: 'No se pudo actualizar el stock',
    mayHaveHappened: 'el stock sí se haya actualizado',
  });

/**
 * Turns the upload, which reports failure by throwing, into the envelope that `useServerAction`
 * works with.
 */
async function sendImage({ productId, file }: { productId: string; file: Blob }) {
  try {
    return okResult(await uploadProductImage(productId, file));
  } catch (error) {
    // This error carries an answer of its own, which is returned like that of any other call.
    // Everything else is thrown on unchanged.
    if (error instanceof ErrorDeSubidaDeImagen) return error.answer;
    throw error;
  }
}

export const useSubirImagenDeProducto = () =>
  useServerAction({
    send: sendImage,
    failure: 'No se pudo guardar la foto',
    mayHaveHappened: 'la foto sí se haya guardado',
  });

/**
 * `deleteImage` fits as it is, because it takes the product's id first and the key second, just as
 * `send` is called.
 */
export const useBorrarImagenDeProducto = () =>
  useServerAction({
    send: productsRemoteService.deleteImage,
    failure: 'No se pudo quitar la foto',
    mayHaveHappened: 'la foto sí se haya quitado',
  });
