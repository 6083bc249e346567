/** The gym's staff: who they are, their figures, their pay and their positions. */
import { Banknote, BarChart3, Briefcase, Users } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { PayrollTabContent } from '@/features/staff/payroll/public/payroll-tab';
import { EmployeePositionsCatalog } from '../positions/employee-positions-catalog';
import { EmployeeStatsTab } from './employee-stats-tab';
import { EmployeesTable } from './employees-table';

const BACK = { backTo: ROUTES.ADMIN.HR, backLabel: 'Volver a Recursos Humanos' };

export const EmployeesListPage = () => (
  <PermissionGuard
    access="hr.employees"
    fallback={
      <PermissionDenied
        {...BACK}
        subtitle="No tienes permisos para ver empleados"
        description="Necesitas permisos de lectura en el módulo de Empleados para acceder a esta sección."
      />
    }
  >
    <Employees />
  </PermissionGuard>
);

const EMPLOYEES_PAGE_TABS = [
  {
    key: 'empleados',
    label: 'Empleados',
    icon: Users,
    color: 'indigo',
    access: 'hr.employees.list',
    content: <EmployeesTable />,
  },
  {
    key: 'estadisticas',
    label: 'Estadísticas',
    icon: BarChart3,
    color: 'indigo',
    access: 'hr.employees.stats',
    content: <EmployeeStatsTab />,
  },
  {
    key: 'nomina',
    label: 'Nómina',
    icon: Banknote,
    color: 'indigo',
    access: 'hr.employees.payroll',
    content: <PayrollTabContent />,
  },
  {
    key: 'puestos',
    label: 'Puestos',
    icon: Briefcase,
    color: 'indigo',
    access: 'hr.employees.positions',
    content: <EmployeePositionsCatalog />,
  },
] as const;

function Employees() {
  const { tabs } = useVisibleTabs(EMPLOYEES_PAGE_TABS);
  return (
    <Page>
      <PageHeader {...BACK} title="Gestión de Empleados" subtitle="Administra el equipo de trabajo del gimnasio" />
      <DynamicTabs tabs={tabs} contentClassName="py-3" />
    </Page>
  );
}
