/** What the shopping list buys of its own accord; the supplier's catalogue in an order proposes the same. */
import {
  MAX_SUGGESTED_QTY,
  RESTOCK_LEVELS,
  type RestockLevel,
  type RestockSuggestion,
} from '@/features/inventory/projections/public/restock';

export const suggestedPieces = ({ suggestedQty }: Pick<RestockSuggestion, 'suggestedQty'>): number =>
  Math.min(MAX_SUGGESTED_QTY, Math.max(1, suggestedQty));

type PickedItem = Pick<RestockSuggestion, 'level' | 'coveredByOrders' | 'notSellingRecently'>;

/** Whether an item is bought unless the user says otherwise. */
export const isPickedByDefault = ({ level, coveredByOrders, notSellingRecently }: PickedItem): boolean =>
  !coveredByOrders && (level === 'urgente' || (level === 'agotado' && !notSellingRecently));

/** Lower is more urgent. */
export const urgencyRank = (level: RestockLevel): number => RESTOCK_LEVELS.indexOf(level);
