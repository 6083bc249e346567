/** The control panel: this month's money and members at a glance. */
import { ChartColumn, EyeOff } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDayLocale } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { rangoDelPreset } from '@/common/ui/dates/date-range-presets';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { useMembersStats } from '@/features/members/list/public/use-members-stats';
import { Columns, ReportSkeleton } from '../parts/report-card';
import { FinancialSummaryCard } from './financial-summary-card';
import { MemberCards, MoneyCards } from './kpi-cards';
import { PlanDistributionCard } from './plan-distribution-card';
import { useMonthMoney } from './use-month-money';

/**
 * Shows the control panel only to users with dashboard access, then builds it from two groups of
 * figures, money and members, that are restricted separately. The current day gives the month's
 * range, and each group's mode decides whether its query runs and which cards appear. The reads
 * are made once in the panel and handed down, so the cards of a group share the same results. A
 * user who may see neither group gets a notice in place of the cards.
 */
export const DashboardPage = () => (
  <PermissionGuard
    access="dashboard"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para acceder al Panel de Control"
        description="Necesitas permisos de lectura en el módulo de Dashboard para acceder a esta página."
        backTo={ROUTES.HOME}
        backLabel="Volver a Inicio"
      />
    }
  >
    <ControlPanel />
  </PermissionGuard>
);

/**
 * Built once outside the component because nothing in it depends on the user; whether it is
 * offered is decided at render time.
 */
const REPORTS_ACTION = { label: 'Ver Reportes Completos', icon: <ChartColumn aria-hidden />, href: ROUTES.STATISTICS };

function ControlPanel() {
  // The range and the heading both come from this one string, so the month named above the cards
  // is the month queried. The heading takes the year from the first four characters: "2026-12-21"
  // gives "2026".
  const today = useTodayDateString();
  const { desde, hasta } = rangoDelPreset('mes', today);
  const [moneyMode, membersMode] = [useFigure('dashboard.money'), useFigure('dashboard.members')];
  const maySeeReports = usePermissionGuard({ access: 'reports.statistics' }).hasAccess;
  // The money is read even when it is masked, because the summary card still needs the data to
  // know which payment methods to list. Only "hide" stops the query.
  const money = useMonthMoney({ dateFrom: desde, dateTo: hasta }, { enabled: moneyMode !== 'hide' });
  // Masked member tiles draw no data and the plan card needs "show", so any other mode can skip
  // this query. The skeleton below waits on both reads, which relies on a disabled read not
  // reporting that it is loading.
  const members = useMembersStats({ enabled: membersMode === 'show' });

  const hasFigures = moneyMode !== 'hide' || membersMode !== 'hide';

  return (
    <Page>
      <PageHeader title="Panel de Control" showGreeting actions={maySeeReports ? [REPORTS_ACTION] : []} />
      {!hasFigures ? (
        <EmptyStateCard
          icon={<EyeOff />}
          title="Tu rol no incluye las cifras de este panel"
          description="Lo demás sigue en el menú. Si las necesitas, pídelas a quien administra el gimnasio."
        />
      ) : money.both.isLoading || members.isLoading ? (
        <ReportSkeleton text="Cargando estadísticas..." />
      ) : (
        <>
          <h2 className="px-1 text-xs font-medium tracking-wider text-secondary uppercase">
            Resumen de {formatDayLocale(today, { month: 'long' })} {today.slice(0, 4)}
          </h2>
          {moneyMode !== 'hide' && <MoneyCards money={money} mode={moneyMode} />}
          {membersMode !== 'hide' && <MemberCards stats={members} mode={membersMode} />}
          <Columns>
            {moneyMode !== 'hide' && <FinancialSummaryCard read={money.both} isMasked={moneyMode === 'mask'} />}
            {membersMode === 'show' && <PlanDistributionCard stats={members} />}
          </Columns>
        </>
      )}
    </Page>
  );
}
