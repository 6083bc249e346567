/** The menu of what can be done with a member from the list. */
import { CalendarCheck, CreditCard, Eye, Fingerprint, RefreshCw, Trash2, UserCheck, UserX } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { type RowActionGroups, RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { isDesktopApp } from '@/common/desktop-app';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import type { MemberMenuAction } from '@/features/members/actions/public/use-member-actions';
import type { MemberRecord } from '@/features/members/records/public/member-record';

/**
 * The menu only reports what was picked and for whom; carrying it out is up to the receiver.
 */
export type OnMenuAction = (action: MemberMenuAction, member: MemberRecord) => void;

/** What the viewer may do with any member. */
export interface RowPermissions {
  ver: boolean;
  renovar: boolean;
  /** Why no renewal can be charged. */
  sinVenta?: string | false;
  asistencia: boolean;
  /**
   * Asked for both syncing a member and registering a fingerprint.
   */
  dispositivo: boolean;
  /**
   * Covers both directions, suspending and reactivating.
   */
  suspender: boolean;
}

/**
 * Takes no member, so one call can serve all the rows; what depends on the member is decided in
 * menuEntriesOf.
 */
export function useRowPermissions(): RowPermissions {
  const opensPage = useOpensPage();
  // The literal ':id' fills the address because the question is about the page, not about one
  // member.
  const ver = opensPage(ROUTES.MEMBERS.DETAIL(':id'));
  const renovar = opensPage(ROUTES.MEMBERS.RENEW(':id'));
  const { hasAccess: asistencia } = usePermissionGuard({ access: 'members.check_in' });
  const { hasAccess: dispositivo } = usePermissionGuard({ access: 'members.device' });
  const { hasAccess: suspender } = usePermissionGuard({ access: 'members.suspend' });
  const sinVenta = useNoSaleReason();
  // The object stays the same until one of its values changes, so rows that receive it as a prop
  // can compare it by identity.
  return useMemo(
    () => ({ ver, renovar, sinVenta, asistencia, dispositivo, suspender }),
    [ver, renovar, sinVenta, asistencia, dispositivo, suspender],
  );
}

/**
 * Builds three groups: the membership, the access terminals and the account. An entry that does
 * not apply stays in its place as false, so positions within a group are fixed. It reads no hooks
 * or globals, which lets the tests call it directly with any permissions and platform.
 */
export function menuEntriesOf(
  member: MemberRecord,
  may: RowPermissions,
  isDesktop: boolean,
): RowActionGroups<MemberMenuAction> {
  const state = member.calculatedMembershipStatus;
  // A membership that has not started counts too, so the member can be synced before the first
  // day.
  const mayEnter = state === 'active' || state === 'expiring-soon' || state === 'not-started';
  const isOnTerminals = Boolean(member.deviceEmployeeNo);
  // INACTIVE: taken off the terminals, and renewed since where there is none.
  const needsSync = ['NOT_SYNCED', 'ERROR', 'INACTIVE'].includes(member.accessControlStatus || 'NOT_SYNCED');
  // A deleted member counts as not active whatever the status says. Suspend and reactivate both
  // hang on this one value, so the menu never offers the two together.
  const isActive = member.status === 'ACTIVE' && !member.deletedAt;
  // All four must hold. An active member who is NOT_SYNCED gets the entry in the desktop app, and
  // the same member in a browser does not.
  const canSync = isDesktop && may.dispositivo && mayEnter && needsSync;
  // The state of the membership plays no part: a number on the terminals is enough, so someone
  // already enrolled can register a fingerprint again.
  const canEnrol = isDesktop && may.dispositivo && isOnTerminals;
  // Staff enter by their employment, and a removal destroys their fingerprints.
  const canRemove = isDesktop && state === 'expired' && isOnTerminals && !member.isStaff;
  // When sinVenta holds a reason, the renewal stays visible but disabled, with the reason as its
  // title; without the permission to renew it is not there at all.
  return [
    [
      may.ver && { action: 'view', label: 'Ver Detalles', Icon: Eye },
      may.renovar && {
        action: 'renew',
        label: 'Renovar Membresía',
        Icon: CreditCard,
        ...(may.sinVenta && { isDisabled: true, title: may.sinVenta }),
      },
      may.asistencia && { action: 'attendance', label: 'Registrar Asistencia', Icon: CalendarCheck },
    ],
    [
      canSync && { action: 'syncToAccessControl', label: 'Sincronizar Control Acceso', Icon: RefreshCw },
      canEnrol && { action: 'registerFingerprint', label: 'Registrar Huella', Icon: Fingerprint },
      canRemove && {
        action: 'removeFromAccessControl',
        label: 'Eliminar del Dispositivo',
        Icon: Trash2,
        isDestructive: true,
      },
    ],
    [
      may.suspender && isActive && { action: 'suspend', label: 'Suspender', Icon: UserX, isDestructive: true },
      may.suspender && !isActive && { action: 'reactivate', label: 'Reactivar', Icon: UserCheck },
    ],
  ];
}

interface MemberRowActionsProps {
  member: MemberRecord;
  permissions: RowPermissions;
  onMenuAction: OnMenuAction;
}

/**
 * The platform is read here and passed on as a plain value, and the member is added to the action
 * because the menu itself knows only the action.
 */
export const MemberRowActions = ({ member, permissions, onMenuAction }: MemberRowActionsProps) => (
  <RowActionsMenu
    label="Acciones del socio"
    groups={menuEntriesOf(member, permissions, isDesktopApp())}
    onAction={(action) => onMenuAction(action, member)}
  />
);
