/** Which category filters the catalogue offers, and which of them fit into one row. */
import type { CategoryConfig, CategoryConfigs } from '@/features/inventory/categories/public/category-look';
import { compararNombres } from '@/features/inventory/products/public/variant-names';
import type { CatalogProduct } from './catalog-products';

export interface CategoryChip {
  id: string;
  config: CategoryConfig;
  /** Products of the whole catalogue. */
  cantidad: number;
}

export function categoryChips(products: readonly CatalogProduct[], categories: CategoryConfigs): CategoryChip[] {
  const counts = new Map<string, number>();
  for (const { categoryId } of products) counts.set(categoryId, (counts.get(categoryId) ?? 0) + 1);
  return [...counts]
    .flatMap(([id, cantidad]) => (categories[id] ? { id, config: categories[id], cantidad } : []))
    .sort((a, b) => b.cantidad - a.cantidad || compararNombres(a.config.label, b.config.label));
}

const CHIP_GAP = 2;
const RESERVE = 8;

export interface MeasuredBar {
  room: number;
  all: number;
  chips: readonly number[];
  overflow: number;
}

/** How many chips fit beside "Todos" and, unless all do, beside the button that holds the others. */
export function chipsThatFit({ room, all, chips, overflow }: MeasuredBar): number {
  const widthOf = (items: readonly number[]) => items.reduce((sum, width) => sum + CHIP_GAP + width, all);
  const available = room - RESERVE;
  if (widthOf(chips) <= available) return chips.length;
  let count = 0;
  while (widthOf([overflow, ...chips.slice(0, count + 1)]) <= available) count++;
  return count;
}

/** The active one is never hidden: it takes the last place in sight. */
export function splitChips(chips: readonly CategoryChip[], count: number, activeId: string) {
  const shown = chips.slice(0, count);
  const active = chips.slice(count).find(({ id }) => id === activeId);
  if (active && shown.length > 0) shown[shown.length - 1] = active;
  return { shown, hidden: chips.filter((chip) => !shown.includes(chip)) };
}
