/** One employee: who they are, their week, their pay and their attendance. */
import { Banknote, CalendarClock, ClipboardCheck, Fingerprint, KeyRound, Pencil } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { useTodayDateString } from '@/common/clock/use-today';
import { isDesktopApp } from '@/common/desktop-app';
import { isMaskedAmount } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { useRows } from '@/common/replica/use-rows';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useUserRoles } from '@/features/people/users/public/user-roles';
import { EmployeeFingerprintDialog } from '@/features/staff/fingerprints/public/staff-fingerprint-dialog';
import { EmployeePaymentsTab } from '@/features/staff/payroll/public/employee-payments-tab';
import {
  type EmployeeWithSchedules,
  SCHEDULES_LOAD_FAILED,
  useEmployeeDetail,
} from '@/features/staff/records/public/employees';
import { EmployeeAttendanceTab } from '../attendance/employee-attendance-tab';
import { EditEmployeeDialog } from '../form/edit-employee-dialog';
import { ResetPasswordDialog } from '../password/reset-password-dialog';
import { employeeName, salaryText } from '../records/employee-texts';
import { SalaryFigure } from '../records/salary-figure';
import { EmployeeScheduleTable } from '../schedules/employee-schedule-table';
import { TrainerLinkCard } from '../trainer-link/trainer-link-card';
import { birthdayText, employeeSeniority, staffRoleName } from './employee-facts';
import { EmployeeProfileCard } from './employee-profile-card';

/**
 * Spread into the header of each state of the page, so that the way back is there while loading,
 * after a failure and without permission.
 */
const BACK = { backTo: ROUTES.EMPLOYEES.LIST, backLabel: 'Volver a Empleados' };

/**
 * The reads start in EmployeePage, inside the guard, and so only once the guard renders its
 * children. The key mounts a fresh page for another id; otherwise an open dialog or a half-typed
 * form could carry over to the next employee.
 */
export const EmployeeDetailPage = ({ id }: { id: string }) => (
  <PermissionGuard
    access="hr.employees.detail"
    fallback={
      <PermissionDenied
        {...BACK}
        subtitle="No tienes permisos para ver detalles del empleado"
        description="Necesitas permisos de lectura en el módulo de Empleados para acceder a esta sección."
      />
    }
  >
    <EmployeePage key={id} id={id} />
  </PermissionGuard>
);

/**
 * Owns the read and the edit dialog, and switches between the employee and the notice for having
 * none. The dialog works on the employee handed over when the button was pressed, not on later
 * reads.
 */
function EmployeePage({ id }: { id: string }) {
  // Data decides, not the loading state: as long as there is an employee, a refresh in the
  // background leaves the page standing.
  const read = useEmployeeDetail(id);
  const editing = useDialogFor<EmployeeWithSchedules>();
  return (
    <>
      {read.data ? <EmployeeDetail employee={read.data} onEdit={editing.show} /> : <NoEmployee id={id} read={read} />}
      {/* Out here, a failed read or the deletion of the employee doesn't take away what is being typed. */}
      {editing.subject && <EditEmployeeDialog key={editing.key} {...editing.dialog} employee={editing.subject} />}
    </>
  );
}

/**
 * Covers loading, failure and an unknown id. Unread schedules get a notice of their own, because
 * an edit over a week that wasn't loaded could lose the stored one. No edit button exists in this
 * state.
 */
function NoEmployee({ id, read }: { id: string; read: ReturnType<typeof useEmployeeDetail> }) {
  // The last child draws nothing, since this component is rendered only while the read has no
  // data.
  return (
    <Page>
      <PageHeader {...BACK} title={read.isLoading ? 'Cargando información del empleado...' : 'Empleado'} />
      {read.error?.code === SCHEDULES_LOAD_FAILED ? (
        <FailedNotice
          title="No se pudieron cargar los horarios"
          message="La replica local no respondió a tiempo. Intenta refrescar la página antes de editar el empleado para evitar perder sus horarios guardados."
          retry={() => void read.refetch()}
          retrying={read.isFetching}
        />
      ) : (
        <DataView
          read={read}
          what="los datos del empleado"
          empty={{
            title: 'Empleado no encontrado',
            description: `No se pudo cargar la información del empleado con ID: ${id}`,
            action: <Button linkTo={ROUTES.EMPLOYEES.LIST}>Volver a la lista de empleados</Button>,
          }}
        >
          {() => null}
        </DataView>
      )}
    </Page>
  );
}

/**
 * Combines two reads, the roles of the user and the ids of the roles whose key is "member", and
 * leaves the choice to staffRoleName. An employee without a user passes null.
 */
function useStaffRoleName(userId: string | null): string | undefined {
  const { data: roles } = useUserRoles(userId);
  const { data: memberRoles } = useRows<{ id: string }>(
    ['roles', 'ids-de-socio'],
    `SELECT id FROM "ROLES" WHERE key = 'member' AND deleted_at IS NULL`,
  );
  // Until the ids are read, undefined is passed on and not an empty list, so that "not known yet"
  // stays distinct from "there are none".
  return staffRoleName(
    roles,
    memberRoles?.map(({ id }) => id),
  );
}

interface EmployeeDetailProps {
  /**
   * Comes with its schedules: if those can't be read, there is no employee to show here.
   */
  employee: EmployeeWithSchedules;
  /**
   * Called with the employee as shown at the moment of the click.
   */
  onEdit: (employee: EmployeeWithSchedules) => void;
}

/**
 * Lays out the header with its actions, the figures, the tabs and the profile card.
 */
function EmployeeDetail({ employee, onEdit }: EmployeeDetailProps) {
  const { id, userId, user, isActive, position, department, branchName } = employee;
  const name = employeeName(employee);
  const role = useStaffRoleName(userId);
  // This state and the next one live with the content, unlike the edit dialog. If the employee can
  // no longer be read, both dialogs close with it.
  const [isResetting, setResetting] = useState(false);
  const [isEnrolling, setEnrolling] = useState(false);
  // The first three have a substitute text and are always present. The role has none: while it is
  // unknown it is filtered out of the subtitle, so that no separator is left dangling.
  const facts = [
    position || 'Sin puesto',
    department || 'Sin departamento',
    branchName || 'Sin sucursal',
    role && `Rol: ${role}`,
  ];
  return (
    <Page>
      <PageHeader
        {...BACK}
        title={name}
        subtitle={facts.filter(Boolean).join(' • ')}
        badges={[isActive ? { label: 'Activo', color: 'normal' } : { label: 'Inactivo', color: 'rose' }]}
        actions={[
          {
            label: 'Restablecer Contraseña',
            icon: <KeyRound aria-hidden />,
            variant: 'secondary',
            access: 'hr.employees.edit',
            onClick: () => setResetting(true),
          },
          ...(isDesktopApp()
            ? [
                {
                  label: 'Registrar Huella',
                  icon: <Fingerprint aria-hidden />,
                  variant: 'secondary' as const,
                  access: 'hr.employees.edit' as const,
                  disabled: !userId,
                  // The action is offered only in the desktop app, and stays disabled for an
                  // employee without a user.
                  onClick: () => setEnrolling(true),
                },
              ]
            : []),
          {
            label: 'Editar Perfil',
            icon: <Pencil aria-hidden />,
            access: 'hr.employees.edit',
            // Hands over the whole employee, so the form starts from what is on the screen and
            // needs no read of its own to open.
            onClick: () => onEdit(employee),
          },
        ]}
      >
        <TrainerLinkCard employeeId={id} trainerDisplayName={name} trainerEmail={user?.email} />
      </PageHeader>
      <div className="grid items-start gap-3 xl:grid-cols-[minmax(0,1fr)_19rem]">
        <div className="flex min-w-0 flex-col gap-3">
          <Figures employee={employee} />
          <EmployeeTabs employee={employee} />
        </div>
        <EmployeeProfileCard employee={employee} />
      </div>
      <EmployeeFingerprintDialog open={isEnrolling} onOpenChange={setEnrolling} employee={employee} />
      {userId && <ResetPasswordDialog open={isResetting} onOpenChange={setResetting} userId={userId} userName={name} />}
    </Page>
  );
}

/**
 * A masked salary is already a text that may be shown, so it is printed as it is. Real amounts,
 * and the "N/A" of a missing one, go through SalaryFigure, which gets the access key and the user
 * of the employee.
 */
function Figures({ employee }: { employee: EmployeeWithSchedules }) {
  const { monthlySalary, userId, user, startDate, branchName } = employee;
  // Seniority is measured against this day, so it is passed in and not taken from the clock inside
  // the calculation.
  const today = useTodayDateString();
  return (
    <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
      <FigureTile
        label="Salario Mensual"
        value={
          isMaskedAmount(monthlySalary) ? (
            monthlySalary
          ) : (
            <SalaryFigure figure="hr.employees.detail.salary" employeeUserId={userId}>
              {salaryText(monthlySalary, 'N/A')}
            </SalaryFigure>
          )
        }
      />
      <FigureTile label="Antigüedad" value={employeeSeniority(startDate, today)} />
      <FigureTile label="Cumpleaños" value={birthdayText(user?.birthDate)} />
      <FigureTile label="Sucursal" value={branchName || 'N/A'} />
    </div>
  );
}

function EmployeeTabs({ employee }: { employee: EmployeeWithSchedules }) {
  // Each entry names the access it needs, and the order here is the order on the screen. Creating
  // the content elements reads nothing yet: a tab's component starts its queries only when it is
  // rendered.
  const { tabs } = useVisibleTabs([
    {
      key: 'horario',
      label: 'Horario',
      icon: CalendarClock,
      access: 'hr.employees.detail.schedule',
      content: (
        <Card>
          <CardHeader>
            <CardTitle>Horario de Trabajo</CardTitle>
            <CardDescription>Horario semanal asignado a {employeeName(employee)}.</CardDescription>
          </CardHeader>
          <CardContent className="px-0 pb-0">
            <EmployeeScheduleTable employeeId={employee.id} />
          </CardContent>
        </Card>
      ),
    },
    {
      key: 'pagos',
      label: 'Pagos',
      icon: Banknote,
      access: 'hr.employees.detail.payments',
      content: <EmployeePaymentsTab employee={employee} />,
    },
    {
      key: 'asistencia',
      label: 'Asistencia',
      icon: ClipboardCheck,
      access: 'hr.employees.detail.attendance',
      content: <EmployeeAttendanceTab employee={employee} />,
    },
  ]);
  // Draws the tabs that useVisibleTabs returned, not the full list above.
  return <DynamicTabs tabs={tabs} contentClassName="pt-3 pb-0" />;
}
