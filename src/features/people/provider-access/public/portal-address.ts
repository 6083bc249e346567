/** Where providers work on what the gym assigns them. */
import { providerPortalUrl } from '../portal-texts';

export const enlaceDeOrdenEnElPortal = (orderId: string): string =>
  `${providerPortalUrl().replace(/\/+$/, '')}/ordenes/${orderId}`;
