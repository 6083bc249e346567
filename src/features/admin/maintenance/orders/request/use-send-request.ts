/**
 * Sends a request for one or several machines: one order for each. What is done stays done: after a failure the next
 * attempt goes on from the first order that is missing.
 */
import { useRef } from 'react';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { formatInZone } from '@/common/days/date-texts';
import { useBranchName } from '@/common/gym-identity';
import { openWhatsApp } from '@/common/links/outside-links';
import type { Pesos } from '@/common/money/cents';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import { enlaceDeOrdenEnElPortal } from '@/features/people/provider-access/public/portal-address';
import type { FotoSubida } from '../../maintenance-portal';
import type { MaintenanceProvider } from '../../providers/providers';
import { subirFotoDeOrden } from '../photos/order-photos';
import {
  useAddRequestPhotos,
  useCreateMaintenanceOrder,
  useMarkNotified,
  useSetEstimate,
} from '../records/order-changes';
import type { MaintenanceType } from '../records/orders-local-service';
import { type MaintenanceRequestTarget, mensajeDeSolicitud, repartirCosto } from './request-message';

/**
 * What the user chose for one sending; the same values apply to every machine in it, except that
 * the estimate is divided and the photos need a single machine.
 */
export interface MaintenanceRequest {
  provider: MaintenanceProvider | null;
  type: MaintenanceType;
  priority: PrioridadDeOrden;
  comment: string;
  /**
   * Total for all machines together, not per order. Null skips the saving of estimates.
   */
  estimate: Pesos | null;
  /**
   * Used only when there is exactly one target; `send` ignores them for several machines.
   */
  photos: readonly File[];
  /** Opens WhatsApp with the notice. Needs a provider. */
  notify: boolean;
}

/**
 * Lives in a ref across attempts, so a retry keeps the same order ids, the same request time and
 * the photos that were already uploaded.
 */
interface Progress {
  requestedAt: string;
  /** Drawn beforehand, since photos are stored under them. */
  orderIds: Map<string, string>;
  /**
   * Holds machine ids, not order ids.
   */
  created: Set<string>;
  /**
   * Keyed by the File object itself: the same picture picked again is a new object and is uploaded
   * again.
   */
  photos: Map<File, FotoSubida>;
}

const NOT_REGISTERED = 'La solicitud todavía no se registró. Inténtalo de nuevo o quita las fotos.';

const newProgress = (): Progress => ({
  requestedAt: new Date().toISOString(),
  orderIds: new Map(),
  created: new Set(),
  photos: new Map(),
});

const LONG_DATE: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'long', year: 'numeric' };

/**
 * The notice decides first, then whether the provider has a `userId`, then the count: three
 * machines without a portal user and without a notice give "3 solicitudes registradas".
 */
function successText({ provider, notify }: MaintenanceRequest, count: number): string {
  if (notify) return 'WhatsApp abierto con el aviso listo para enviar';
  if (!provider?.userId) return count > 1 ? `${count} solicitudes registradas` : 'Solicitud registrada';
  return count > 1
    ? `${count} órdenes asignadas a ${provider.name}`
    : `Asignada a ${provider.name}: la ve en su portal y le llega un correo`;
}

/** Without the portal and without a notice nobody tells the technician. */
const untoldText = ({ provider, notify }: MaintenanceRequest): string | undefined =>
  provider && !provider.userId && !notify ? `${provider.name} no usa el portal: avísale tú.` : undefined;

/**
 * `send` uploads photos, creates the orders, and then saves estimate, photos and notice. A failure
 * in the first two steps throws and can be resumed; failed saves after them end in a warning at
 * most, because the orders exist by then. Progress is not cleared on success, so the caller has to
 * call `forget` before the next request, or machines already done would be skipped.
 */
export function useSendRequest(zone: string) {
  const progress = useRef<Progress | null>(null);
  const branchName = useBranchName();
  const requesterName = useAuthStore((state) => state.user?.name);
  const creating = useCreateMaintenanceOrder();
  const estimating = useSetEstimate();
  const attaching = useAddRequestPhotos();
  const marking = useMarkNotified();

  /** False when one of several changes could not be saved; the others are all the same. */
  async function isSaved(saves: readonly (() => Promise<unknown>)[]): Promise<boolean> {
    let isComplete = true;
    // Takes functions instead of promises so that each save starts only after the one before it
    // has settled.
    for (const save of saves) await save().catch(() => (isComplete = false));
    return isComplete;
  }

  async function storePhotos({ photos }: Progress, orderId: string, files: readonly File[]): Promise<void> {
    for (const file of files) {
      // Uploaded by an earlier attempt.
      if (photos.has(file)) continue;
      try {
        photos.set(file, await subirFotoDeOrden(orderId, file));
      } catch (error) {
        // The final period is dropped because the next line adds its own before the second
        // sentence.
        const reason = messageForUser(error, 'No se pudieron subir las fotos').replace(/\.$/, '');
        throw new ActionError(`${reason}. ${NOT_REGISTERED}`);
      }
    }
  }

  async function send(targets: readonly MaintenanceRequestTarget[], request: MaintenanceRequest): Promise<void> {
    const { provider, type, priority, estimate, notify } = request;
    // Picks up the progress of a failed attempt if there is one.
    const done = (progress.current ??= newProgress());
    const idOf = ({ id }: MaintenanceRequestTarget): string => {
      // One machine keeps one order id however often this is called, so the photos, the order and
      // its link all agree.
      const orderId = done.orderIds.get(id) ?? crypto.randomUUID();
      done.orderIds.set(id, orderId);
      return orderId;
    };
    const [first] = targets;
    if (!first) return;
    const photos = targets.length === 1 ? request.photos : [];
    // Comes before the creation so that a failed upload stops here, with no order created by this
    // attempt.
    await storePhotos(done, idOf(first), photos);

    for (const target of targets) {
      if (done.created.has(target.id)) continue;
      // A rejection leaves `send` at once. If the second of three fails, the next attempt skips
      // the first and goes on with the second under the same id.
      await creating.mutateAsync({
        id: idOf(target),
        equipmentId: target.id,
        providerId: provider?.id ?? null,
        type,
        priority,
        problemComment: request.comment.trim() || null,
        requestedAt: done.requestedAt,
      });
      done.created.add(target.id);
    }

    const orderIds = targets.map(idOf);
    // 100.00 for three orders is 10000 cents: base 3333 and one odd cent, so 33.34, 33.33 and
    // 33.33. The shares follow the order of `targets`, as `orderIds` does.
    const shares = estimate === null ? [] : repartirCosto(estimate, orderIds.length);
    const isEstimateSaved = await isSaved(
      shares.map((cost, at) => () => estimating.mutateAsync({ id: orderIds[at]!, cost })),
    );
    // Each file has its entry here, since `storePhotos` throws on the first one it can't upload.
    const fotos = photos.map((file) => done.photos.get(file)!);
    const arePhotosSaved = await isSaved(
      fotos.length > 0 ? [() => attaching.mutateAsync({ orderId: orderIds[0]!, fotos })] : [],
    );
    if (notify && provider) {
      const machines = targets.map((target) => ({
        target,
        link: provider.userId ? enlaceDeOrdenEnElPortal(idOf(target)) : null,
      }));
      const date = formatInZone(Date.now(), LONG_DATE, zone);
      // Relies on the caller to ask for a notice only when the provider has a phone.
      openWhatsApp(
        provider.phone!,
        mensajeDeSolicitud(provider.name, machines, request.comment, { branchName, requesterName, date }),
      );
      // The result is dropped: a failed mark gives no warning.
      await isSaved(orderIds.map((id) => () => marking.mutateAsync(id)));
    }

    toast.success(successText(request, targets.length), { description: untoldText(request) });
    if (!isEstimateSaved)
      toast.warning('No se guardó el costo estimado', {
        description: 'La solicitud sí quedó registrada. Captura el costo al completarla.',
      });
    if (!arePhotosSaved)
      toast.warning('No se guardaron las fotos', {
        description: 'La solicitud sí quedó registrada. Puedes mandarlas en la conversación de la orden.',
      });
  }

  return { send, /** The next request is a new one. */ forget: () => void (progress.current = null) };
}
