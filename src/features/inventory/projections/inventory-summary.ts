/** What the stock on hand is worth, how that has changed, and which categories hold it. */
import { compareInstants } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import { compareSpanish } from '@/common/text/collation';
import { totalConCostos, valorDeExistencias } from '@/features/inventory/records/public/product-costs';

/**
 * The summary below doesn't read this: it takes `since` and `changeOf` from its caller, and both
 * must describe the same period.
 */
export const INVENTORY_VALUE_COMPARISON_DAYS = 30;

/** An active product; services have no stock, but count as products. */
export interface ValuedProduct {
  id: string;
  currentStock: number;
  salePrice: Pesos;
  cost: MaybeMasked | null;
  /**
   * Null counts as having existed before the period began.
   */
  createdAt: string | null;
  category: { id: string; name: string } | null;
  isService: boolean;
}

export interface CategoryValue {
  categoryId: string;
  categoryName: string;
  productCount: number;
  inventoryValue: MaybeMasked;
  /** Of the whole value. */
  percentage: MaybeMasked;
}

export interface InventorySummary {
  totalProducts: number;
  inventoryValue: MaybeMasked;
  /** Null when there was nothing to compare with. */
  valueChangePercent: MaybeMasked | null;
  averageMargin: MaybeMasked | null;
  /** 0 while some cost is hidden. */
  productsWithoutCost: number;
  categoryBreakdown: CategoryValue[];
}

/**
 * Rounds to one decimal: 250 of 350 gives 71.4. `whole` must be above zero, which the callers
 * check first.
 */
const percentOf = (part: number, whole: number): number => Number(((part / whole) * 100).toFixed(1));

function changeInPercent(now: MaybeMasked, before: MaybeMasked): InventorySummary['valueChangePercent'] {
  if (isMaskedAmount(now) || isMaskedAmount(before)) return MASKED_AMOUNT;
  // From 175 to 350 is 100. Without the check, a start at zero would give Infinity or NaN.
  return before > 0 ? percentOf(now - before, before) : null;
}

function shareOf(value: MaybeMasked, total: MaybeMasked): MaybeMasked {
  if (isMaskedAmount(value) || isMaskedAmount(total)) return MASKED_AMOUNT;
  // An empty total gives 0 here and not null, because a category's share always has to be a figure
  // or the mask.
  return total > 0 ? percentOf(value, total) : 0;
}

/** For lists whose values may not be seen: an order by value would betray them. */
export const compareCategoriesBySize = (a: CategoryValue, b: CategoryValue): number =>
  b.productCount - a.productCount || compareSpanish(a.categoryName, b.categoryName);

/** `changeOf` is how much a product's stock has changed since `since`. */
export function summarizeInventoryValue(
  products: readonly ValuedProduct[],
  changeOf: (productId: string) => number,
  since: string,
): InventorySummary {
  // Both values use today's cost, so the change between them reflects quantities and not a new
  // price. The products keep their other fields, which the margin and the categories need further
  // down.
  const valued = products.map((product) => {
    const { id, currentStock, salePrice, cost, createdAt } = product;
    // Compared as instants because the stored forms differ: as text, a space sorts before a «T»
    // and would make a product of the same day look older. One created exactly at `since` counts
    // as new, with nothing in stock before.
    const existed = createdAt === null || compareInstants(createdAt, since) < 0;
    return {
      ...product,
      value: valorDeExistencias(currentStock, cost),
      valueBefore: valorDeExistencias(existed ? currentStock - changeOf(id) : 0, cost),
      saleValue: roundMoney(Math.max(0, currentStock) * salePrice),
    };
  });
  // A single hidden cost decides the margin, the count of products without cost and the order of
  // the categories, even when that product's own category isn't the one being looked at.
  const hasHiddenCosts = valued.some(({ cost }) => isMaskedAmount(cost));
  const totalOf = (values: readonly (MaybeMasked | null)[]) => totalConCostos(values).total;
  const inventoryValue = totalOf(valued.map(({ value }) => value));
  const valueBefore = totalOf(valued.map((product) => product.valueBefore));

  function averageMargin(): InventorySummary['averageMargin'] {
    // The second check also narrows `inventoryValue` to a number for the subtraction below.
    if (hasHiddenCosts || isMaskedAmount(inventoryValue)) return MASKED_AMOUNT;
    // Products without a value are left out so that both sums cover the same ones. With 700 at
    // sale price and 350 at cost the margin is 50 %; adding 500 for a product of unknown cost
    // would raise it to 70.8 %.
    const atSalePrice = sumMoney(valued.filter(({ value }) => value !== null).map(({ saleValue }) => saleValue));
    return atSalePrice > 0 ? percentOf(atSalePrice - inventoryValue, atSalePrice) : null;
  }

  // A group has at least one product, so `own[0]` exists and lends its category name to the whole
  // group. `Array.from` builds a new array, which the sort at the end may reorder in place.
  const categories = Array.from(
    groupBy(valued, ({ category }) => category?.id ?? 'uncategorized'),
    ([categoryId, own]): CategoryValue => {
      // Masked totals are kept per category: one hidden cost doesn't hide the value of the
      // categories that it isn't in.
      const value = totalOf(own.map((product) => product.value));
      return {
        categoryId,
        categoryName: own[0].category?.name ?? 'Sin categoría',
        productCount: own.length,
        inventoryValue: value,
        percentage: shareOf(value, inventoryValue),
      };
    },
  );

  return {
    totalProducts: products.length,
    inventoryValue,
    valueChangePercent: changeInPercent(inventoryValue, valueBefore),
    averageMargin: averageMargin(),
    productsWithoutCost: hasHiddenCosts
      ? 0
      : products.filter(({ isService, cost }) => !isService && usableUnitCost(cost) === null).length,
    categoryBreakdown: categories.sort(
      hasHiddenCosts ? compareCategoriesBySize : (a, b) => Number(b.inventoryValue) - Number(a.inventoryValue),
    ),
  };
}
