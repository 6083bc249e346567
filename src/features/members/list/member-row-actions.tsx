/** The menu of what can be done with a member from the list. */
import {
  CalendarCheck,
  CreditCard,
  Ellipsis,
  Eye,
  type LucideIcon,
  RefreshCw,
  Trash2,
  UserCheck,
  UserX,
} from 'lucide-react';
import { cloneElement, Fragment, useEffect, useRef, useState } from 'react';
import { isDesktopApp } from '@/common/desktop-app';
import { Button } from '@/common/ui/controls/button';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import type { MemberMenuAction } from '@/features/members/actions/public/use-member-actions';
import type { MemberRecord } from '@/features/members/records/public/member-record';

export type OnMenuAction = (action: MemberMenuAction, member: MemberRecord) => void;

/** What the viewer may do with any member. */
export interface RowPermissions {
  ver: boolean;
  renovar: boolean;
  asistencia: boolean;
  dispositivo: boolean;
  suspender: boolean;
}

interface Entry {
  action: MemberMenuAction;
  label: string;
  Icon: LucideIcon;
  isDestructive?: boolean;
}

/** In groups, which a line divides. */
export function menuEntriesOf(member: MemberRecord, may: RowPermissions, isDesktop: boolean): Entry[][] {
  const state = member.calculatedMembershipStatus;
  const mayEnter = state === 'active' || state === 'expiring-soon' || state === 'not-started';
  const isOnTerminals = Boolean(member.deviceEmployeeNo);
  const needsSync = ['NOT_SYNCED', 'ERROR'].includes(member.accessControlStatus || 'NOT_SYNCED');
  const isActive = member.status === 'ACTIVE' && !member.deletedAt;

  const entry = (shows: boolean, action: MemberMenuAction, label: string, Icon: LucideIcon, isDestructive = false) =>
    shows ? [{ action, label, Icon, isDestructive }] : [];
  return [
    [
      ...entry(may.ver, 'view', 'Ver Detalles', Eye),
      ...entry(may.renovar, 'renew', 'Renovar Membresía', CreditCard),
      ...entry(may.asistencia, 'attendance', 'Registrar Asistencia', CalendarCheck),
    ],
    isDesktop
      ? [
          ...entry(
            may.dispositivo && mayEnter && needsSync,
            'syncToAccessControl',
            'Sincronizar Control Acceso',
            RefreshCw,
          ),
          ...entry(
            state === 'expired' && isOnTerminals,
            'removeFromAccessControl',
            'Eliminar del Dispositivo',
            Trash2,
            true,
          ),
        ]
      : [],
    isActive
      ? entry(may.suspender, 'suspend', 'Suspender', UserX, true)
      : entry(may.suspender, 'reactivate', 'Reactivar', UserCheck),
  ].filter((group) => group.length > 0);
}

interface MemberRowActionsProps {
  member: MemberRecord;
  permissions: RowPermissions;
  onMenuAction: OnMenuAction;
}

export function MemberRowActions({ member, permissions, onMenuAction }: MemberRowActionsProps) {
  // A menu takes longer to prepare than the rest of its row, and most are never opened.
  const [isWanted, setIsWanted] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  // Like the press that asked for it, and every later one.
  useEffect(() => {
    if (isWanted) trigger.current!.click();
  }, [isWanted]);
  const button = (
    <Button
      variant="neutral"
      text
      size="small"
      aria-label="Acciones del socio"
      className="w-8 p-0"
      icon={<Ellipsis aria-hidden />}
    />
  );
  if (!isWanted) return cloneElement(button, { 'aria-haspopup': 'menu', onClick: () => setIsWanted(true) });
  return (
    <DropdownMenu>
      <DropdownMenuTrigger ref={trigger} render={button} />
      <DropdownMenuContent align="end" onClick={(event) => event.stopPropagation()}>
        {menuEntriesOf(member, permissions, isDesktopApp()).map((group, index) => (
          <Fragment key={group[0]!.action}>
            {index > 0 && <DropdownMenuSeparator />}
            {group.map(({ action, label, Icon, isDestructive }) => (
              <DropdownMenuItem
                key={action}
                variant={isDestructive ? 'destructive' : 'default'}
                onClick={() => onMenuAction(action, member)}
              >
                <Icon aria-hidden />
                {label}
              </DropdownMenuItem>
            ))}
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
