/** From what was charged down to the net profit. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { Pesos } from '@/common/money/cents';
import { formatMoney, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { FIGURE_ROW } from '../parts/report-card';
import { percentText, shareOf } from '../parts/shares';

/**
 * The permission that governs the four tiles as one figure: they are shown, masked or hidden
 * together.
 */
export const AMOUNTS_FIGURE = 'reports.statistics.amounts';

interface StatisticsSummaryCardsProps {
  totalIncome: Pesos;
  totalCardCommission: Pesos;
  totalExpense: Pesos;
}

export function StatisticsSummaryCards({
  totalIncome,
  totalCardCommission,
  totalExpense,
}: StatisticsSummaryCardsProps) {
  const mode = useFigure(AMOUNTS_FIGURE);
  if (mode === 'hide') return null;
  // The commission comes off first because this amount is also the base of the margin. 1,000.00
  // less 35.00 is 965.00, and less expenses of 1,200.00 it leaves -235.00.
  const incomeAfterCommission = subtractMoney(totalIncome, totalCardCommission);
  const netProfit = subtractMoney(incomeAfterCommission, totalExpense);
  // A share of the income after commission: -235.00 of 965.00 is -24.4 %, where over the gross
  // income it would be -23.5 %. The note is a text put together here, so the mask is applied here
  // too.
  const margin = mode === 'show' ? percentText(shareOf(netProfit, incomeAfterCommission)) : MASKED_AMOUNT_TEXT;
  // A masked loss must not show through its colour.
  const showsLoss = mode === 'show' && netProfit < 0;
  // Spread into each tile, so that none of them can be left without the mode.
  const tile = { large: true, mode, figure: AMOUNTS_FIGURE };
  return (
    <div className={FIGURE_ROW}>
      <FigureTile
        {...tile}
        label="Ingresos Brutos"
        tone="success"
        value={formatMoney(totalIncome)}
        note="Total cobrado en el período"
      />
      <FigureTile
        {...tile}
        label="Comisión TPV"
        tone="neutral"
        value={formatMoney(totalCardCommission)}
        note="Retenido por terminal"
      />
      <FigureTile {...tile} label="Egresos" tone="danger" value={formatMoney(totalExpense)} note="Gastos operativos" />
      <FigureTile
        {...tile}
        label="Utilidad Neta"
        tone={showsLoss ? 'danger' : 'success'}
        value={<span className={showsLoss ? 'text-danger' : 'text-success'}>{formatMoney(netProfit)}</span>}
        note={`Margen: ${margin}`}
      />
    </div>
  );
}
