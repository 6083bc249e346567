/** Where the photos of a maintenance order are stored. */
import type { WorkPhoto } from '../../books/maintenance-orders';
import { Refusal } from '../../core/errors';
import type { Call } from '../../core/routes';

export const photoFolder = (orderId: string) => `maintenance-orders/${orderId}/`;

/** Only what was stored for this order, so that nobody reads another file through it. */
export function requirePhotos(call: Call, orderId: string, photos: readonly Pick<WorkPhoto, 'r2Key'>[]): void {
  for (const { r2Key } of photos)
    if (!r2Key.startsWith(photoFolder(orderId)) || !call.objects.sizeOf(call.session.gymId, r2Key))
      throw new Refusal(400, 'La foto no llegó completa. Súbela de nuevo.');
}
