/** The menu of what can be done with an employee from the list. */
import { CalendarClock, Eye, Fingerprint, KeyRound, Pencil, ScanFace, UserCheck, UserX } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { type RowActionGroups, RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { isDesktopApp } from '@/common/desktop-app';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import type { Employee } from '@/features/staff/records/public/employees';

/**
 * The names tie the menu entries to the handlers: `menuEntriesOf` puts one on each entry, and
 * `EmployeesTable` looks up its handler by the same name. A new action needs both, because a name
 * without a handler does nothing there.
 */
export type EmployeeAction = 'view' | 'edit' | 'checker' | 'schedule' | 'password' | 'fingerprint' | 'toggle';

export type OnEmployeeAction = (action: EmployeeAction, employee: Employee) => void;

export interface EmployeeRowPermissions {
  detail: boolean;
  edit: boolean;
  checker: boolean;
  schedule: boolean;
}

/**
 * `EmployeesTable` calls this once and passes the result to its columns, so the guards belong to
 * the table and the menu gets plain booleans.
 */
export function useEmployeeRowPermissions(): EmployeeRowPermissions {
  const opensPage = useOpensPage();
  // The ':id' placeholder takes the place of a real id, since the question is about the page and
  // not about one employee.
  const detail = opensPage(ROUTES.EMPLOYEES.DETAIL(':id'));
  const checker = opensPage(ROUTES.ATTENDANCE_CHECKER);
  const { hasAccess: edit } = usePermissionGuard({ access: 'hr.employees.edit' });
  const { hasAccess: schedule } = usePermissionGuard({ access: 'hr.employees.detail.schedule' });
  // The object stays the same while the four answers do. `EmployeesTable` has it among the
  // dependencies of its columns, which a new object on each render would rebuild each time.
  return useMemo(() => ({ detail, edit, checker, schedule }), [detail, edit, checker, schedule]);
}

/**
 * What isn't allowed stays in its group as `false`. Somebody with only `detail` gets [[view,
 * false], [false, false], [false, false, false]].
 */
function menuEntriesOf(
  { userId, isActive }: Pick<Employee, 'userId' | 'isActive'>,
  may: EmployeeRowPermissions,
  isDesktop: boolean,
): RowActionGroups<EmployeeAction> {
  // Without an account id the password and fingerprint entries are still listed, but disabled.
  // Activating and editing don't depend on it.
  const isDisabled = !userId;
  return [
    [
      may.detail && { action: 'view', label: 'Ver detalles', Icon: Eye },
      may.edit && { action: 'edit', label: 'Editar información', Icon: Pencil },
    ],
    [
      may.checker && { action: 'checker', label: 'Ver en Checador', Icon: ScanFace },
      may.schedule && { action: 'schedule', label: 'Ver horario', Icon: CalendarClock },
    ],
    [
      may.edit && { action: 'password', label: 'Restablecer contraseña', Icon: KeyRound, isDisabled },
      may.edit && isDesktop && { action: 'fingerprint', label: 'Registrar huella', Icon: Fingerprint, isDisabled },
      may.edit &&
        (isActive
          ? { action: 'toggle', label: 'Desactivar', Icon: UserX, isDestructive: true }
          : { action: 'toggle', label: 'Activar', Icon: UserCheck }),
    ],
  ];
}

interface EmployeeRowActionsProps {
  employee: Employee;
  permissions: EmployeeRowPermissions;
  onAction: OnEmployeeAction;
}

/**
 * Adds the employee to the chosen action, so one `onAction` can serve all rows.
 */
export const EmployeeRowActions = ({ employee, permissions, onAction }: EmployeeRowActionsProps) => (
  <RowActionsMenu
    label="Abrir menu"
    heading="Acciones"
    groups={menuEntriesOf(employee, permissions, isDesktopApp())}
    onAction={(action) => onAction(action, employee)}
  />
);
