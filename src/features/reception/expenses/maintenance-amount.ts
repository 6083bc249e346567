/** What reception sees of a finished job's price, before it opens the review. */
import { formatMoney, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { diferenciaDeCosto, parDeCostos } from '@/features/admin/maintenance/public/maintenance-costs';

export interface AmountToShow {
  amount: MaybeMasked | null;
  caption: string;
  /** The technician charges more than was agreed. */
  over: boolean;
}

/**
 * Stands in for two cases: no pair of costs to read on the order, and a viewer who may know that
 * there is a price but not its figure.
 */
export const MASKED_MAINTENANCE_AMOUNT: AmountToShow = {
  amount: MASKED_AMOUNT,
  caption: 'Se ve al revisar',
  over: false,
};

export function maintenanceAmountToShow(order: Parameters<typeof parDeCostos>[0]): AmountToShow {
  const costs = parDeCostos(order);
  if (!costs) return MASKED_MAINTENANCE_AMOUNT;
  const { acordado, reportado } = costs;
  // A missing difference counts as 0, so the surcharge caption needs a real positive excess: 150
  // gives `over: true` with the reported amount, 0 or less falls through.
  const excess = diferenciaDeCosto(costs) ?? 0;
  if (excess > 0) return { amount: reportado, caption: `+${formatMoney(excess)} sobre lo acordado`, over: true };
  if (reportado !== null) return { amount: reportado, caption: 'Lo que cobra', over: false };
  return { amount: acordado, caption: acordado === null ? 'Sin importe' : 'Lo acordado', over: false };
}
