/** What a provider's row offers for its portal access. */
import { KeyRound, LogOut, UserRoundPlus } from 'lucide-react';
import type { RowActionGroups } from '@/common/data-table/row-actions-menu';

export type PortalAction = 'give' | 'reset' | 'revoke';

interface ProviderAccount {
  userId: string | null;
  directoryId: string | null;
}

const UNDER_PORTAL = { groupHeading: 'Portal de proveedores' };

/** Somebody from the directory keeps a password of their own. */
export function portalActionsOf({ userId, directoryId }: ProviderAccount): RowActionGroups<PortalAction>[number] {
  if (!userId) return [{ action: 'give', label: 'Dar acceso al portal', Icon: UserRoundPlus, ...UNDER_PORTAL }];
  return [
    !directoryId && { action: 'reset', label: 'Nueva contraseña del portal', Icon: KeyRound, ...UNDER_PORTAL },
    { action: 'revoke', label: 'Quitar acceso al portal', Icon: LogOut, ...UNDER_PORTAL },
  ];
}
