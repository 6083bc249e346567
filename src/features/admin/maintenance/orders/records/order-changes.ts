/** Changes of maintenance orders that also work offline. A failure is thrown with its reason. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import type { MaintenanceOrderStatus } from '@main/powersync/tables/enums';
import {
  type AdvanceExtra,
  closeWithExpense,
  maintenanceOrdersLocalService as orders,
  type StoredPhoto,
} from './orders-local-service';

/**
 * For writes whose argument is an object with the order's id: it tells useLocalWrite which order
 * the write is about.
 */
const ofId = { targetOf: ({ id }: { id: string }) => id };

/** Without a target: a screen creates its orders one after another. */
export const useCreateMaintenanceOrder = () =>
  useLocalWrite({ write: orders.create, failure: 'No se pudo registrar la solicitud' });

/**
 * Has no target either, and its argument calls the order orderId, so ofId would not fit it.
 */
export const useAddRequestPhotos = () =>
  useLocalWrite({
    write: ({ orderId, fotos }: { orderId: string; fotos: readonly StoredPhoto[] }) =>
      orders.addRequestPhotos(orderId, fotos),
    failure: 'No se pudieron guardar las fotos',
  });

/**
 * Serves any change of status. The orders table calls it without extra, to start an order or to
 * cancel it.
 */
export const useAdvanceOrder = () =>
  useLocalWrite({
    write: ({ id, status, extra }: { id: string; status: MaintenanceOrderStatus; extra?: AdvanceExtra }) =>
      orders.advance(id, status, extra),
    failure: 'No se pudo actualizar la orden',
    ...ofId,
  });

/**
 * Goes through closeWithExpense and not through advance, because the expense and the closed order
 * have to be written together.
 */
export const useCloseWithExpense = () =>
  useLocalWrite({ write: closeWithExpense, failure: 'No se pudo registrar el mantenimiento y su gasto' });

/**
 * A null cost is a valid argument and is passed on as such, distinct from a cost of 0.
 */
export const useSetEstimate = () =>
  useLocalWrite({
    write: ({ id, cost }: { id: string; cost: number | null }) => orders.setEstimate(id, cost),
    failure: 'No se pudo guardar el costo estimado',
    ...ofId,
  });

/**
 * The argument is the id itself and not an object, so the target is read directly.
 */
export const useMarkNotified = () =>
  useLocalWrite({ write: orders.markNotified, failure: 'No se pudo registrar el aviso', targetOf: (id) => id });

export const useAssignProvider = () =>
  useLocalWrite({
    write: ({ id, providerId }: { id: string; providerId: string }) => orders.assign(id, providerId),
    failure: 'No se pudo asignar el proveedor',
    ...ofId,
  });
