/** The read-only history of cash cuts: the totals of a period, where they came from, and its sessions. */
import { Eye } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { useGymIdentity } from '@/common/gym-identity';
import { MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_FINANCE } from '@/common/page/ways-back';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { rangoDelPreset } from '@/common/ui/dates/date-range-presets';
import { sigueAHoy } from '@/common/ui/dates/use-range-following-today';
import { badgeVariants } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { Hint } from '@/common/ui/overlays/tooltip';
import { useCashSessionsRangeSummary, usePastBalance } from '@/features/finance/cash-register/public/use-cash-reports';
import { IncomeDistributionCard } from '../parts/income-distribution-card';
import { periodText } from '../parts/period-texts';
import { ReportSkeleton } from '../parts/report-card';
import { CashCutKpiCards } from './cash-cut-kpi-cards';
import { PaymentMethodBreakdown } from './payment-method-breakdown';
import { CASH_CUT_PERIOD_PRESETS, type Period, previousPeriod } from './period';
import { SalesSummaryCard } from './sales-summary-card';
import { SessionHistoryCard } from './session-history-card';

/**
 * The hooks that read the cuts live in CutHistory, below the guard, so they run only once the
 * guard renders it.
 */
export const CashCutPage = () => (
  <PermissionGuard
    access="finance.cash_cut"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para ver el historial de cortes de caja"
        description="Necesitas permisos de administrador en el módulo de Corte de Caja para acceder a esta sección."
        {...BACK_TO_FINANCE}
      />
    }
  >
    <CutHistory />
  </PermissionGuard>
);

/**
 * Holds the chosen period for the whole page. The subtitle, the presets, the date picker and the
 * figures all take their dates from it, so they cannot disagree.
 */
function CutHistory() {
  const today = useTodayDateString();
  const { gymName } = useGymIdentity();
  // Null: this month, moving with today.
  const [fixed, setFixed] = useState<Period | null>(null);
  // Worked out on each render and not stored: with `fixed` null, the 15th of March gives 1–15
  // March and the 17th gives 1–17 March, without any click.
  const period = fixed ?? rangoDelPreset('mes', today);
  const { desde, hasta } = period;

  return (
    <Page>
      <PageHeader
        title="Corte de Caja"
        subtitle={`Histórico de cortes ${periodText(desde, hasta)}${gymName ? ` · ${gymName}` : ''}`}
        rightContent={<ReadOnlyChip />}
        {...BACK_TO_FINANCE}
      />
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <ToggleGroup
          label="Periodo"
          options={CASH_CUT_PERIOD_PRESETS}
          isPressed={(key) => {
            // Compares dates, as no pressed key is remembered. Dates picked by hand light up the
            // preset they happen to equal, two presets that cover the same days are both pressed,
            // and a fixed "7 días" is released after midnight.
            const preset = rangoDelPreset(key, today);
            return preset.desde === desde && preset.hasta === hasta;
          }}
          onPress={(key) => setFixed(key === 'mes' ? null : rangoDelPreset(key, today))}
        />
        <DateRangePicker
          showPresets={false}
          className="h-8"
          initialDateFrom={parseDay(desde)}
          initialDateTo={parseDay(hasta)}
          onUpdate={(change) => {
            const { from, to } = change.range;
            // A picked range that follows today as this month does is stored as null, just as the
            // "mes" preset is. Stored as dates, it would stop at the day on which it was picked.
            // Other ranges go back to day strings, the form in which presets are compared.
            setFixed(sigueAHoy(change, 'mes') ? null : { desde: toDayString(from), hasta: toDayString(to) });
          }}
        />
        {hasta === today && (
          <p className="text-xs text-secondary">
            Incluye hoy: sus datos se actualizan cuando el corte se cierre desde «Ventas del corte».
          </p>
        )}
      </div>
      <PeriodFigures {...period} />
    </Page>
  );
}

/**
 * A button without an action of its own, so that the hint can be reached with the keyboard too.
 */
const ReadOnlyChip = () => (
  <Hint text="Aquí sólo se consultan los cortes ya cerrados y los totales del periodo; nada de esta pantalla cambia datos. El corte se cierra en «Ventas del Corte», con el botón «Cerrar Corte».">
    <button type="button" className={badgeVariants({ className: 'h-6 cursor-help' })}>
      <Eye aria-hidden />
      Solo lectura
    </button>
  </Hint>
);

/**
 * Reads the period and the one before it, then shows one of four things: the failure, the
 * skeleton, a notice about the role, or the cards. All hooks stand above the first return, because
 * React needs them in the same order on every render.
 */
function PeriodFigures({ desde, hasta }: Period) {
  const mode = useFigure('finance.cash_cut.amounts');
  const { data, error, refetch, isFetching } = useCashSessionsRangeSummary({
    dateFrom: desde,
    dateTo: hasta,
    porDia: true,
  });
  // Here and not in the cards, so that it is read beside the period itself.
  const before = previousPeriod({ desde, hasta });
  // Only `data` is taken, so neither a slow nor a failed comparison holds up the page: the cards
  // get undefined and leave the change out. It is not read for a role that would not see the
  // amounts.
  const previous = usePastBalance({ dateFrom: before.desde, dateTo: before.hasta }, { enabled: mode === 'show' }).data;
  // Here, so that it outlasts the loading of another period.
  const [showsAnomalies, setShowsAnomalies] = useState(false);

  // Comes before the check for data, so an error is shown even where figures from an earlier read
  // are at hand. The period controls are outside this component and stay usable.
  if (error)
    return (
      <Card className="min-h-64">
        <FailedNotice
          title="Error"
          message={`No se pudieron leer los cortes de este periodo. ${error.message}`}
          retry={() => void refetch()}
          retrying={isFetching}
        />
      </Card>
    );
  if (!data) return <ReportSkeleton text="Cargando resumen..." />;
  // The cards below are reached only with "show". Any other mode replaces all of them, and "mask"
  // merely gets its own wording.
  if (mode !== 'show')
    return (
      <Alert title="Importes no disponibles">
        {mode === 'mask'
          ? `Los importes de los cortes salen como ${MASKED_AMOUNT_TEXT} para tu rol.`
          : 'Tu rol no incluye los importes de los cortes.'}
      </Alert>
    );
  // All five cards draw on the same summary. The anomaly switch is passed down with its setter
  // because its state lives here and not in the card.
  return (
    <>
      <CashCutKpiCards data={data} previous={previous} />
      <PaymentMethodBreakdown data={data} />
      <SalesSummaryCard data={data} showsAnomalies={showsAnomalies} onShowAnomalies={setShowsAnomalies} />
      <IncomeDistributionCard data={data} />
      <SessionHistoryCard summary={data} />
    </>
  );
}
