/** How the period's sales and sessions stand and, on request, what looks wrong in them. */
import { useId } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { Switch } from '@/common/ui/fields/switch';
import type { CashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import { CardSection, Columns, FIGURE_ROW, ReportCard } from '../parts/report-card';
import { SalesStateRing } from '../parts/sales-state-ring';
import { StatTile } from '../parts/stat-tile';
import { findingsOf } from './findings';

/**
 * The parent owns the switch: the card reports each change through `onShowAnomalies` and shows the
 * new state only when `showsAnomalies` comes back changed.
 */
interface SalesSummaryCardProps {
  data: CashSessionsRangeSummary;
  showsAnomalies: boolean;
  onShowAnomalies: (shows: boolean) => void;
}

/**
 * The sales and session figures are shown whatever the switch says. The findings are mounted only
 * while it is on, so `findingsOf` doesn't run when nobody asked for it.
 */
export function SalesSummaryCard({ data, showsAnomalies, onShowAnomalies }: SalesSummaryCardProps) {
  // Ties the label to the switch, so that a click on the text toggles it. A generated id stays
  // unique if the card is on the page more than once.
  const switchId = useId();
  return (
    <ReportCard
      title="Resumen de Ventas"
      description="Desglose de ventas por categoría"
      aside={
        <div className="flex items-center gap-2 text-sm">
          <label htmlFor={switchId}>Detectar anomalias</label>
          <Switch id={switchId} checked={showsAnomalies} onCheckedChange={onShowAnomalies} />
        </div>
      }
    >
      <SalesStatusSummary data={data} />
      {showsAnomalies && <CashCutAnomalies data={data} />}
    </ReportCard>
  );
}

/**
 * Shows the summary's counts and amounts without recalculating them; the session tiles don't check
 * that their parts add up to the total. The warning below appears only with at least one partly
 * paid sale, and sets what was collected against the full price: 5 of 10 reads as 5 / 10, so the
 * balance due is the difference.
 */
function SalesStatusSummary({ data: { sessions, salesStats } }: { data: CashSessionsRangeSummary }) {
  // `pending` isn't taken here because it has no tile of its own in this block; the ring receives
  // the whole of `salesStats`.
  const { totalSalesCount, completed, partial, avgTicket } = salesStats;
  return (
    <>
      <Columns className="gap-8">
        <SalesStateRing title="Estado de Ventas" stats={salesStats} />
        <CardSection title="Resumen de Sesiones">
          <div className="my-auto grid grid-cols-2 gap-3">
            <StatTile label="Total Sesiones" value={sessions.total} />
            <StatTile label="Conciliadas" value={sessions.reconciled} color="success" />
            <StatTile label="Cerradas" value={sessions.closed} color="chart-1" />
            <StatTile label="Abiertas" value={sessions.open} color="warning" />
          </div>
        </CardSection>
      </Columns>
      <div className={`${FIGURE_ROW} border-t border-line pt-4`}>
        <StatTile label="Total Ventas" value={totalSalesCount} />
        <StatTile label="Completadas" value={completed.count} color="chart-1" />
        <StatTile label="Pago Parcial" value={partial.count} color="warning" />
        <StatTile label="Ticket Promedio" value={formatMoney(avgTicket)} />
      </div>
      {partial.count > 0 && (
        <Alert
          kind="warning"
          title="Pagos Parciales Pendientes"
          action={
            <p className="text-right font-medium tabular-nums">
              {formatMoney(partial.paidAmount)} / {formatMoney(partial.total)}
              <span className="block text-sm font-normal text-main/85">cobrado / total</span>
            </p>
          }
        >
          {countOf(partial.count, 'venta', 'ventas')} con saldo pendiente
        </Alert>
      )}
    </>
  );
}

const CashCutAnomalies = ({ data }: { data: CashSessionsRangeSummary }) => (
  <CardSection title="Análisis de Patrones">
    {data.sessions.total === 0 ? (
      <EmptyNotice title="Sin sesiones" description="No hay sesiones de caja registradas en el período seleccionado." />
    ) : (
      <div className="grid gap-2 lg:grid-cols-2">
        {findingsOf(data).map(({ kind, title, description }) => (
          <Alert key={title} kind={kind} title={title}>
            {description}
          </Alert>
        ))}
      </div>
    )}
  </CardSection>
);
