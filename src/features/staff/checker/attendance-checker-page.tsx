/** The time clock of the staff: who is here today, and what a pay period comes to. */
import { CalendarCheck, Settings, Wallet } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_HR } from '@/common/page/ways-back';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { CheckerConfigDialog } from './config/checker-config-dialog';
import { usePayrollFilters } from './payroll/payroll-filters';
import { PayrollTab } from './payroll/payroll-tab';
import { usePeriodPayroll } from './payroll/use-period-payroll';
import { TodayAttendanceTab } from './today/today-attendance-tab';

/**
 * Each key must also be a key of `contents` below, and `access` decides whether the tab is
 * offered. `as const` keeps the keys as literal types, so a missing entry is a type error.
 */
const ATTENDANCE_CHECKER_TABS = [
  { key: 'today', access: 'hr.checker.today', label: 'Asistencia del día', icon: CalendarCheck },
  { key: 'payroll', access: 'hr.checker.payroll', label: 'Nómina del periodo', icon: Wallet },
] as const;

/**
 * The guard stands outside the component that reads, so the hooks for payroll and rules run only
 * once access has been granted.
 */
export const AttendanceCheckerPage = () => (
  <PermissionGuard
    access="hr.checker"
    fallback={
      <PermissionDenied
        {...BACK_TO_HR}
        subtitle="No tienes permisos para ver el checador"
        description="Necesitas permisos de lectura en el módulo de Empleados para acceder a esta sección."
      />
    }
  >
    <AttendanceChecker />
  </PermissionGuard>
);

function AttendanceChecker() {
  // Comes from a hook, so the page renders again with the new day when the date changes.
  const today = useTodayDateString();
  /** Null follows today, also past midnight. */
  const [chosenDay, setChosenDay] = useState<DayString | null>(null);
  // Kept here, above the tabs, so the chosen period doesn't depend on the payroll tab staying
  // mounted.
  const [filters, changeFilters] = usePayrollFilters();
  // Read with the page, so that the second tab opens with its figures.
  const payroll = usePeriodPayroll(filters);
  // Only the loading state is needed here; it drives the key of the dialog.
  const { isLoading: isConfigLoading } = useAttendanceConfig();
  const [isConfiguring, setConfiguring] = useState(false);
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(ATTENDANCE_CHECKER_TABS, { urlParam: 'tab' });
  // Choosing today stores null instead of the date. If today is the 10th, picking the 9th stays on
  // the 9th, while picking the 10th moves on to the 11th at midnight.
  const contents = {
    today: (
      <TodayAttendanceTab
        day={chosenDay ?? today}
        today={today}
        onDayChange={(day) => setChosenDay(day === today ? null : day)}
      />
    ),
    payroll: <PayrollTab payroll={payroll} filters={filters} onFiltersChange={changeFilters} />,
  };
  // The contents are joined to the visible tabs by key, so a tab that the person may not see isn't
  // handed on. When the key of the dialog turns from "true" to "false", React mounts it anew and
  // its fields take the rules just read; `isConfiguring` lives out here, so a dialog already open
  // stays open.
  return (
    <Page>
      <PageHeader
        {...BACK_TO_HR}
        title="Checador de Asistencias"
        subtitle="Control de asistencia y cálculo de nómina"
        rightContent={
          <PermissionGuard access="hr.checker.config">
            <Button variant="neutral" icon={<Settings aria-hidden />} onClick={() => setConfiguring(true)}>
              Configuraciones
            </Button>
          </PermissionGuard>
        }
      />
      <DynamicTabs
        value={activeTab ?? undefined}
        onValueChange={setActiveTab}
        contentClassName="flex flex-col gap-3 py-3"
        tabs={tabs.map((tab) => ({ ...tab, content: contents[tab.key] }))}
      />
      {/* Filled on opening, so it starts again once the rules have been read. */}
      <CheckerConfigDialog key={String(isConfigLoading)} open={isConfiguring} onOpenChange={setConfiguring} />
    </Page>
  );
}
