import type { AbcClass } from '@main/powersync/tables/enums';

interface StockedProduct {
  stock: number;
  isActive: boolean;
  hasSold: boolean;
}

/** How often a product is counted for which its stock alone decides; null for the others. */
export function classByStock({
  stock,
  isActive,
  hasSold,
}: StockedProduct): { abcClass: AbcClass; reason: 'NEGATIVE_STOCK' | 'INACTIVE_WITH_STOCK' | 'NO_MOVEMENT' } | null {
  if (stock < 0) return { abcClass: 'A', reason: 'NEGATIVE_STOCK' };
  if (!isActive && stock > 0) return { abcClass: 'Z', reason: 'INACTIVE_WITH_STOCK' };
  return !isActive || (stock === 0 && !hasSold) ? { abcClass: 'Z', reason: 'NO_MOVEMENT' } : null;
}
