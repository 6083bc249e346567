/** The staff: searched, filtered and sorted, with what can be done with each. */
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useGymContext } from '@/common/session/use-gym-context';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { useBranches } from '@/features/settings/branches/public/branches';
import { EmployeeFingerprintDialog } from '@/features/staff/fingerprints/public/staff-fingerprint-dialog';
import { type Employee, useEmployeeListTable } from '@/features/staff/records/public/employees';
import { EditEmployeeDialog } from '../form/edit-employee-dialog';
import { ResetPasswordDialog } from '../password/reset-password-dialog';
import { useEmployeePositions } from '../positions/use-employee-positions';
import { employeeName } from '../records/employee-texts';
import { EmployeeScheduleTable } from '../schedules/employee-schedule-table';
import { ActivationDialog } from './activation-dialog';
import { employeeListColumns } from './employee-columns';
import { type EmployeeAction, useEmployeeRowPermissions } from './employee-row-actions';

/**
 * Holds one dialog state for each action that opens a dialog. A choice in a row goes through
 * `onAction`, which navigates or sets the subject of one of them, and the matching dialog is then
 * rendered beside the table, not inside the row.
 */
export function EmployeesTable() {
  const navigate = useAppNavigate();
  const permissions = useEmployeeRowPermissions();
  // Only the full 'show' counts: a masked salary gives false here, just like a hidden one.
  const showsSalaries = useFigure('hr.employees.list.salary') === 'show';
  // Undefined until the positions are read, hence the empty list in the columns below.
  const { data: positions } = useEmployeePositions();
  const { data: branches } = useBranches(useGymContext().gymId);
  // The five states are separate, so each dialog keeps its own subject and showing one doesn't
  // touch the others.
  const editing = useDialogFor<Employee>();
  const schedule = useDialogFor<Employee>();
  const password = useDialogFor<Employee>();
  const fingerprint = useDialogFor<Employee>();
  const activation = useDialogFor<Employee>();

  // The callback has to keep its identity between renders, because the columns depend on it. The
  // map inside is built anew at each call.
  const onAction = useStableCallback((action: EmployeeAction, employee: Employee) => {
    const actions: Partial<Record<EmployeeAction, (employee: Employee) => void>> = {
      view: ({ id }) => navigate(ROUTES.EMPLOYEES.DETAIL(id)),
      // The checker is opened with a search by name, not by id. The name must be encoded, or a
      // space or an accent would break the query: "Ana Núñez" becomes "Ana%20N%C3%BA%C3%B1ez".
      checker: () => navigate(`${ROUTES.ATTENDANCE_CHECKER}?search=${encodeURIComponent(employeeName(employee))}`),
      edit: editing.show,
      schedule: schedule.show,
      password: password.show,
      fingerprint: fingerprint.show,
      toggle: activation.show,
    };
    // The map is partial, so an action without an entry is ignored instead of throwing.
    actions[action]?.(employee);
  });
  // Rebuilt only when an option list, a permission or the salary mode changes. Branches go in as
  // id and label, positions as bare names, so a position is identified by its name here.
  const columns = useMemo(
    () =>
      employeeListColumns({
        branches: branches.map(({ id, name }) => ({ value: id, label: name })),
        positions: positions?.map(({ name }) => name) ?? [],
        showsSalaries,
        permissions,
        onAction,
      }),
    [branches, positions, showsSalaries, permissions, onAction],
  );

  // Opening a row takes the same path as the 'view' entry, and is left undefined for those who may
  // not open the detail page. The edit and activation dialogs carry a key, so a new key mounts
  // them afresh and no field from an earlier employee survives. The password dialog also requires
  // a `userId`, which narrows the type for its prop and matches the disabled menu entry.
  return (
    <>
      <QueryDataTable
        queryHook={useEmployeeListTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.empleados' }}
        firstStep={{ access: 'hr.employees.create', text: 'Registra al primero con «Nuevo Empleado».' }}
        onOpenRow={permissions.detail ? (employee) => onAction('view', employee) : undefined}
      />
      {editing.subject && <EditEmployeeDialog key={editing.key} {...editing.dialog} employee={editing.subject} />}
      {schedule.subject && (
        <Dialog {...schedule.dialog}>
          <DialogContent size="wide">
            <DialogHeader>
              <DialogTitle>Horario de Trabajo - {employeeName(schedule.subject)}</DialogTitle>
            </DialogHeader>
            <EmployeeScheduleTable employeeId={schedule.subject.id} />
          </DialogContent>
        </Dialog>
      )}
      {password.subject?.userId && (
        <ResetPasswordDialog
          {...password.dialog}
          userId={password.subject.userId}
          userName={employeeName(password.subject)}
        />
      )}
      {fingerprint.subject && <EmployeeFingerprintDialog {...fingerprint.dialog} employee={fingerprint.subject} />}
      {activation.subject && (
        <ActivationDialog key={activation.key} {...activation.dialog} employee={activation.subject} />
      )}
    </>
  );
}
