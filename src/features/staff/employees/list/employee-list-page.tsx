/** The gym's staff: who they are, their figures, their pay and their positions. */
import { Banknote, BarChart3, Briefcase, Plus, Users } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { TabSection } from '@/common/page/tab-section';
import { BACK_TO_HR } from '@/common/page/ways-back';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { usePrefillEmailFromUrl } from '@/features/people/identity/public/prefill-email';
import { PayrollTabContent } from '@/features/staff/payroll/public/payroll-tab';
import { NewEmployeeDialog } from '../form/new-employee-dialog';
import { EmployeePositionsCatalog } from '../positions/employee-positions-catalog';
import { EmployeeStatsTab } from './employee-stats-tab';
import { EmployeesTable } from './employees-table';

/**
 * The inner component is separate so that its hooks, among them the one that reads an e-mail from
 * the URL, belong to what the guard lets through.
 */
export const EmployeesListPage = () => (
  <PermissionGuard
    access="hr.employees"
    fallback={
      <PermissionDenied
        {...BACK_TO_HR}
        subtitle="No tienes permisos para ver empleados"
        description="Necesitas permisos de lectura en el módulo de Empleados para acceder a esta sección."
      />
    }
  >
    <Employees />
  </PermissionGuard>
);

/**
 * Each tab names its own access on top of the page's, so two people may see different sets. The
 * contents take no props, which is why they can be created once here instead of on each render.
 */
const EMPLOYEES_PAGE_TABS = [
  {
    key: 'empleados',
    label: 'Empleados',
    icon: Users,
    access: 'hr.employees.list',
    content: (
      <TabSection title="Empleados" description="Gestiona la información de los empleados del gimnasio.">
        <EmployeesTable />
      </TabSection>
    ),
  },
  {
    key: 'estadisticas',
    label: 'Estadísticas',
    icon: BarChart3,
    access: 'hr.employees.stats',
    content: <EmployeeStatsTab />,
  },
  {
    key: 'nomina',
    label: 'Nómina',
    icon: Banknote,
    access: 'hr.employees.payroll',
    content: <PayrollTabContent />,
  },
  {
    key: 'puestos',
    label: 'Puestos',
    icon: Briefcase,
    access: 'hr.employees.positions',
    content: <EmployeePositionsCatalog />,
  },
] as const;

function Employees() {
  const { tabs } = useVisibleTabs(EMPLOYEES_PAGE_TABS);
  // The subject is what the dialog opens with, and without one it isn't mounted. Its `key` changes
  // the identity of the form, so that what was typed in one opening doesn't carry over to another.
  const creating = useDialogFor<{ email?: string }>();
  // The button states its own access, but an e-mail in the URL opens the form without passing by
  // the button, so the permission has to be checked for that way too.
  const { hasAccess: mayCreate } = usePermissionGuard({ access: 'hr.employees.create' });
  // The page of a person who isn't an employee yet leads here.
  usePrefillEmailFromUrl(useStableCallback((email: string) => mayCreate && creating.show({ email })));
  return (
    <Page>
      <PageHeader
        {...BACK_TO_HR}
        title="Gestión de Empleados"
        subtitle="Administra el equipo de trabajo del gimnasio"
        actions={[
          {
            label: 'Nuevo Empleado',
            icon: <Plus aria-hidden />,
            access: 'hr.employees.create',
            // An empty object still counts as a subject, so the form opens with no e-mail filled
            // in; null or undefined would leave it closed.
            onClick: () => creating.show({}),
          },
        ]}
      />
      <DynamicTabs tabs={tabs} contentClassName="py-3" />
      {creating.subject && (
        <NewEmployeeDialog key={creating.key} {...creating.dialog} initialEmail={creating.subject.email} />
      )}
    </Page>
  );
}
