/** How money screens say that the cost of phone top-ups is already taken off the income. */
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import type { IncomeOfType } from './cash-range-summary';

export const TOPUP_COST_LABEL = 'Costo de recargas';

/**
 * The cost comes in as a positive amount and is shown as taken away: 120 is formatted as -120.
 * Zero, a missing cost and a negative one show nothing.
 */
export function TopupCostNote({ cost = 0, className }: { cost?: Pesos; className?: string }) {
  if (cost <= 0) return null;
  return (
    <p className={mergeClassNames('flex items-baseline justify-between gap-3', className)}>
      <span>
        {TOPUP_COST_LABEL} <span className="ml-1 text-xs text-secondary">ya restado de los ingresos</span>
      </span>
      <span className="tabular-nums">{formatMoney(0 - cost)}</span>
    </p>
  );
}

interface TopupIncomeLineProps {
  incomeByType?: readonly IncomeOfType[];
  className?: string;
}

/**
 * Takes the first entry of type TOPUP and shows its three figures as they come, without adding
 * anything up.
 */
export function TopupIncomeLine({ incomeByType, className }: TopupIncomeLineProps) {
  const topups = incomeByType?.find(({ type }) => type === 'TOPUP');
  // Covers a missing list, a list without top-ups and a cost of zero alike; past this line `cost`
  // is a number other than zero.
  if (!topups?.cost) return null;
  const { collected, cost, total } = topups;
  return (
    <p className={mergeClassNames('text-xs text-secondary tabular-nums', className)}>
      Recargas: cobrado {formatMoney(collected)} · costo {formatMoney(cost)} · ganancia {formatMoney(total)}
    </p>
  );
}
