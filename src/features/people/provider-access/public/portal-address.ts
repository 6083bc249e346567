/** Where providers work on what the gym assigns them. */
import { providerPortalUrl } from '../portal-texts';

/** Null where the installation names no portal. */
export function enlaceDeOrdenEnElPortal(orderId: string): string | null {
  const portal = providerPortalUrl().replace(/\/+$/, '');
  return portal ? `${portal}/ordenes/${orderId}` : null;
}
