/** What was sold in a span: by type, by how it was paid, by item, and the products sold most. One read gives all. */
import { groupBy } from '@/common/group-by';
import type { Pesos } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { compareTexts } from '@/common/text/collation';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { LineGroup, SpanReads } from './range-reads';
import { centsOf, countOf } from './sums';

export interface IncomeOfType {
  type: string;
  /** Without what it cost. */
  total: Pesos;
  count: number;
  /** These two only where the type has a cost. */
  collected?: Pesos;
  cost?: Pesos;
}

type MethodKey = PaymentMethod | 'MIXED' | 'UNPAID';
type MethodTotals = Record<MethodKey, { count: number; total: Pesos; cost?: Pesos }>;

export interface SoldItems {
  /** By units sold, most first, under the names that they have now. */
  topProducts: { productId: string; productName: string; quantity: number; total: Pesos }[];
  incomeByType: IncomeOfType[];
  paymentMethodsByConcept: Record<string, MethodTotals>;
  /** The largest total first. */
  revenueByItem: { itemId: string; itemName: string; type: string; quantity: number; total: Pesos }[];
}

const TOP_PRODUCTS = 10;

export const emptyPaymentMethodTotals = (): MethodTotals => ({
  CASH: { count: 0, total: 0 },
  CARD: { count: 0, total: 0 },
  TRANSFER: { count: 0, total: 0 },
  MIXED: { count: 0, total: 0 },
  UNPAID: { count: 0, total: 0 },
});

const totalOf = (lines: readonly LineGroup[]) => centsOf(lines, ({ total }) => total);
const costOf = (lines: readonly LineGroup[]) => centsOf(lines, ({ cost }) => cost);
const quantityOf = (lines: readonly LineGroup[]) => lines.reduce((sum, { quantity }) => sum + quantity, 0);

function incomeOfType(type: string, lines: readonly LineGroup[]): IncomeOfType {
  const [collected, cost] = [totalOf(lines), costOf(lines)];
  return { type, total: subtractMoney(collected, cost), count: countOf(lines), ...(cost > 0 && { collected, cost }) };
}

function methodTotalsOf(lines: readonly LineGroup[]): MethodTotals {
  const methods = emptyPaymentMethodTotals();
  for (const [method, paid] of groupBy(lines, (line) => line.method)) {
    const cost = costOf(paid);
    methods[method as MethodKey] = { count: countOf(paid), total: totalOf(paid), ...(cost > 0 && { cost }) };
  }
  return methods;
}

/** In the order of their keys, so that equal totals always stand in the same order. */
const groupsOf = (lines: readonly LineGroup[], keyOf: (line: LineGroup) => string) =>
  [...groupBy(lines, keyOf)].sort(([a], [b]) => compareTexts(a, b));

/** Their reference is the single place or appointment that was sold. */
const SOLD_ONCE: readonly (string | null)[] = ['CLASS_ENROLLMENT', 'APPOINTMENT'];

/** What was sold under one name. A product that was renamed since has a row for each of its names. */
const itemKeyOf = ({ itemId, type, description }: LineGroup) =>
  `${SOLD_ONCE.includes(type) ? '' : itemId} ${type} ${description}`;

/**
 * Also of those that were deleted since. Of every product, because waiting for the best sellers' ids would put this read
 * behind all the others.
 */
async function readProductNames(): Promise<Map<string, string | null>> {
  const products = await readRows<{ id: string; name: string | null }>('SELECT id, name FROM products');
  return new Map(products.map(({ id, name }) => [id, name]));
}

const topProductsOf = (items: readonly LineGroup[], names: ReadonlyMap<string, string | null>) =>
  groupsOf(
    items.filter(({ type }) => type === 'PRODUCT'),
    ({ itemId }) => itemId!,
  )
    .map(([productId, lines]) => ({
      productId,
      productName: names.get(productId) ?? 'Unknown Product',
      quantity: quantityOf(lines),
      total: totalOf(lines),
    }))
    .sort((a, b) => b.quantity - a.quantity)
    .slice(0, TOP_PRODUCTS);

export async function readSoldItems(read: SpanReads): Promise<SoldItems> {
  const [lines, productNames] = await Promise.all([read.lineGroups(), readProductNames()]);
  const byType = groupsOf(lines, ({ type }) => type ?? '');
  const items = lines.filter(({ itemId }) => itemId !== null);
  const byItem = groupsOf(items, itemKeyOf);
  return {
    topProducts: topProductsOf(items, productNames),
    incomeByType: byType.map(([type, ofType]) => incomeOfType(type, ofType)),
    paymentMethodsByConcept: Object.fromEntries(byType.map(([type, ofType]) => [type, methodTotalsOf(ofType)])),
    revenueByItem: byItem
      .map(([, ofItem]) => ({
        itemId: ofItem[0].itemId!,
        itemName: ofItem[0].description || 'Desconocido',
        type: ofItem[0].type ?? '',
        quantity: quantityOf(ofItem),
        total: totalOf(ofItem),
      }))
      .sort((a, b) => b.total - a.total),
  };
}
