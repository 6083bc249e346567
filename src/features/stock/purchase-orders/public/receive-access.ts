import { useDrawnAccess } from '@/common/access-guards/use-drawn-access';
import type { AccessKey } from '@/common/access/access-tree';
import { canByKeysOrLegacy } from '@/common/access/session-access';

/** Each screen that receives orders has a key of its own. */
export const usePuedeRecibirPedido = (key: AccessKey): boolean =>
  useDrawnAccess((access) => canByKeysOrLegacy(access, [key], ['inventory:create', 'inventory:update']));
