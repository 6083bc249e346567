/** Changes of lockers from screens. Each tells its own outcome; a failure is also thrown with its reason. */
import type { Pesos } from '@/common/money/cents';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { waitForCreation } from '@/common/replica/wait-for-uploads';
import type { IdempotencyKey } from '@/common/rest/api-client';
import type { RentalPeriod } from '@/common/rules/lockers/rental-periods';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import type { LockerSize } from '@main/powersync/tables/enums';
import { lockers } from '@main/powersync/tables/reception.tables';
import { type CreateLockerInput, type LockerChanges, lockersLocalService } from './lockers-local-service';
import { lockerPricingService, lockerRentalsService, lockersService, type SizePrices } from './lockers-services';

/**
 * Shows the error's own message, so what the user reads is decided where the error is made. `void`
 * drops the toast's return value.
 */
const tellError = ({ message }: Error) => void toast.error(message);
/**
 * Takes the text when a hook is set up and gives back a handler that ignores the result. Hooks
 * whose text depends on counts from the server write their own handler instead.
 */
const tell = (text: string) => () => void toast.success(text);
/**
 * For actions whose whole input is a locker's id, that id is also the target.
 */
const sameId = (id: string) => id;

/**
 * Creating, updating and deleting a single locker go through the local writer, not through a
 * server action. That is why the actions below that change a locker's state wait for its creation
 * to arrive first.
 */
export const useCreateLocker = () =>
  useLocalWrite({
    write: (input: CreateLockerInput) => lockersLocalService.create(input),
    failure: 'Error al crear casillero',
    onSuccess: tell('Casillero creado exitosamente'),
    onError: tellError,
  });

/** Its caller tells the success, which may also depend on the server. */
export const useUpdateLocker = () =>
  useLocalWrite({
    // The branch goes along with the locker's id, whereas deleting needs the id alone.
    write: ({ branchId, id, data }: { branchId: string; id: string; data: LockerChanges }) =>
      lockersLocalService.update(branchId, id, data),
    failure: 'Error al actualizar casillero',
    onError: tellError,
  });

export const useDeleteLocker = () =>
  useLocalWrite({
    write: (id: string) => lockersLocalService.delete(id),
    failure: 'Error al eliminar casillero',
    onSuccess: tell('Casillero eliminado exitosamente'),
    onError: tellError,
  });

/** A locker that was added on this computer a moment ago may still be on its way to the server. */
const onceCreated =
  (send: typeof lockersService.reserve) =>
  async (id: string, key: IdempotencyKey): ReturnType<typeof send> =>
    (await waitForCreation(lockers.name, id))
      ? send(id, key)
      : notSentResult('El casillero todavía no llega al servidor. Espera a que la sincronización acabe.');

/**
 * With onceCreated in front, nothing is sent while the wait for the locker's creation ends without
 * success. The result then says that the request wasn't sent, which differs from a lost answer,
 * where `mayHaveHappened` applies.
 */
export const useSetLockerMaintenance = () =>
  useServerAction({
    send: onceCreated(lockersService.setMaintenance),
    targetOf: sameId,
    failure: 'Error al marcar mantenimiento',
    mayHaveHappened: 'el casillero sí haya quedado en mantenimiento',
    onSuccess: tell('Casillero marcado en mantenimiento'),
    onError: tellError,
  });

/** It also cancels the locker's running rental. */
export const useReleaseLocker = () =>
  useServerAction({
    send: onceCreated(lockersService.release),
    targetOf: sameId,
    failure: 'Error al liberar casillero',
    mayHaveHappened: 'el casillero sí se haya liberado',
    onSuccess: tell('Casillero liberado exitosamente'),
    onError: tellError,
  });

/** Call it in a dialog that starts anew for each opening: a lost answer must not make the next attempt fail. */
export const useReserveLocker = () =>
  useServerAction({
    send: onceCreated(lockersService.reserve),
    key: 'kept',
    targetOf: sameId,
    failure: 'Error al reservar casillero',
    mayHaveHappened: 'el casillero sí se haya reservado',
  });

/**
 * Only the first three fields reach the server. `endDate` isn't sent; it serves to tell one
 * renewal of a rental from the next.
 */
interface Renewal {
  rentalId: string;
  period: RentalPeriod;
  amount: Pesos;
  /** The present end of the rental. */
  endDate: string | undefined;
}

/** Of renewals whose outcome isn't known. */
const renewalKeys = new Map<string, string>();

/**
 * After a lost answer the next attempt goes under the same key, also from a new dialog, so that nobody pays twice, until
 * the rental's end has moved.
 */
export const useRenewLockerRental = () =>
  useServerAction({
    // Period and amount travel together under the key, so the server receives the sum that was put
    // to the user along with the period.
    send: ({ rentalId, period, amount }: Renewal, key) => lockerRentalsService.renew(rentalId, { period, amount }, key),
    key: 'kept',
    keptKeys: renewalKeys,
    // Rental r7 ending on day A has the target "r7 A". Once a renewal has moved the end to day B,
    // the target is "r7 B", so a further renewal isn't mistaken for a repeat of the last one.
    // Without the end day, two wanted renewals would share one target.
    targetOf: ({ rentalId, endDate }) => `${rentalId} ${endDate}`,
    failure: 'Error al renovar renta',
    mayHaveHappened: 'la renta sí se haya renovado y cobrado',
    onSuccess: tell('Renta renovada exitosamente'),
    onError: tellError,
  });

/**
 * The key is kept, as for reserving and renewing, because after a lost answer the lockers may
 * already exist. No shared map is passed here, unlike for renewals.
 */
export const useBulkCreateLockers = () =>
  useServerAction({
    send: lockersService.bulkCreate,
    key: 'kept',
    failure: 'Error al crear casilleros en lote',
    mayHaveHappened: 'los casilleros sí se hayan creado',
    // Skipped duplicates don't make the batch fail; they are told within the success message. 8
    // created and 2 skipped reads "8 casillero(s) creado(s). 2 omitido(s) por duplicado.", and
    // with 0 skipped the shorter text is shown. A count missing from the answer is taken as 0.
    onSuccess: ({ created = 0, skipped = 0 }) =>
      void toast.success(
        skipped > 0
          ? `${created} casillero(s) creado(s). ${skipped} omitido(s) por duplicado.`
          : `${created} casillero(s) creado(s) exitosamente`,
      ),
    onError: tellError,
  });

export const useBulkUpdateLockers = () =>
  useServerAction({
    send: lockersService.bulkUpdate,
    failure: 'Error al actualizar casilleros en lote',
    mayHaveHappened: 'los casilleros sí se hayan actualizado',
    // There is no skipped count here, unlike for creating and deleting in bulk, so the message
    // tells the updated number alone.
    onSuccess: ({ updated = 0 }) => void toast.success(`${updated} casillero(s) actualizado(s) exitosamente`),
    onError: tellError,
  });

export const useBulkDeleteLockers = () =>
  useServerAction({
    send: lockersService.bulkDelete,
    failure: 'Error al eliminar casilleros en lote',
    mayHaveHappened: 'los casilleros sí se hayan eliminado',
    // Lockers with active rentals are left standing and counted as skipped, so a success can still
    // mean that some remain. 5 deleted and 1 skipped names both numbers.
    onSuccess: ({ deleted = 0, skipped = 0 }) =>
      void toast.success(
        skipped > 0
          ? `${deleted} casillero(s) eliminado(s). ${skipped} omitido(s) por tener rentas activas.`
          : `${deleted} casillero(s) eliminado(s) exitosamente`,
      ),
    onError: tellError,
  });

export const useSaveLockerPricing = () =>
  useServerAction({
    // Splits the branch off, since the service takes it as an argument of its own; the size stays
    // with the prices.
    send: ({ branchId, ...prices }: SizePrices & { branchId: string; size: LockerSize }, key) =>
      lockerPricingService.savePricingConfig(branchId, prices, key),
    // The size alone is the target, so saving the prices of one size is a different action from
    // saving those of another.
    targetOf: ({ size }) => size,
    failure: 'Error al guardar configuración de precios',
    mayHaveHappened: 'los precios sí se hayan guardado',
    onSuccess: tell('Configuración de precios guardada'),
    onError: tellError,
  });

export const useApplyDefaultLockerPricing = () =>
  useServerAction({
    // `overwriteExisting` is passed on unchanged; the choice between replacing and keeping prices
    // is the caller's, and this hook asks nothing.
    send: ({ branchId, overwriteExisting }: { branchId: string; overwriteExisting: boolean }, key) =>
      lockerPricingService.applyDefaultPricing(branchId, overwriteExisting, key),
    failure: 'Error al aplicar precios por defecto',
    mayHaveHappened: 'los precios sí se hayan aplicado',
    // The two counts may differ: 3 updated of 10 reads "Precios aplicados a 3 de 10 casillero(s)",
    // and that is still a success.
    onSuccess: ({ updated = 0, total = 0 }) =>
      void toast.success(`Precios aplicados a ${updated} de ${total} casillero(s)`),
    onError: tellError,
  });
