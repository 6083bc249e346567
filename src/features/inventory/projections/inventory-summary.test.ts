/*
 * Checks the inventory summary with small product lists whose figures can be worked out by hand. A
 * factory supplies an ordinary product worth 250 at cost and 500 at sale price, and each test
 * overrides what matters to it. The cases cover stock with known, absent and hidden costs, and a
 * stock of nothing, where the percentages have no base.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { summarizeInventoryValue, type ValuedProduct } from './inventory-summary';

const SINCE = '2026-02-19T06:00:00.000Z';

/**
 * `own` is spread last, so it overrides any default, including an explicit null for the category
 * or the cost.
 */
const product = (id: string, own: Partial<ValuedProduct> = {}): ValuedProduct => ({
  id,
  currentStock: 10,
  salePrice: 50,
  cost: 25,
  createdAt: '2025-01-01 10:00:00Z',
  category: { id: 'drinks', name: 'Bebidas' },
  isService: false,
  ...own,
});

const FOOD = { category: { id: 'food', name: 'Alimentos' } };

test('the value counts stock with a known cost, now and 30 days ago', () => {
  const products = [
    product('changed'),
    product('owed', { currentStock: -3 }),
    // Came in since, though the text of its creation sorts before the other's form.
    product('new', { ...FOOD, currentStock: 4, createdAt: '2026-02-19 06:00:00.5Z' }),
    product('no cost', { cost: 0, category: null }),
    product('class', { cost: null, isService: true, category: null }),
  ];
  // Stock now minus the change gives the stock before: `changed` had 10 - 3 = 7, worth 175. `new`
  // didn't exist yet and adds nothing, so the value went from 175 to 250 + 100 = 350, which is 100
  // %.
  const changes: Record<string, number> = { changed: 3, new: 1 };
  // The negative stock of `owed` is worth 0, not -75. The margin is (700 - 350) / 700 = 50 %,
  // without the sale price of the products that have no cost. `class` has no cost either, but as a
  // service it isn't counted among those lacking one.
  expect(summarizeInventoryValue(products, (id) => changes[id] ?? 0, SINCE)).toEqual({
    totalProducts: 5,
    inventoryValue: 350,
    valueChangePercent: 100,
    averageMargin: 50,
    productsWithoutCost: 1,
    categoryBreakdown: [
      { categoryId: 'drinks', categoryName: 'Bebidas', productCount: 2, inventoryValue: 250, percentage: 71.4 },
      { categoryId: 'food', categoryName: 'Alimentos', productCount: 1, inventoryValue: 100, percentage: 28.6 },
      {
        categoryId: 'uncategorized',
        categoryName: 'Sin categoría',
        productCount: 2,
        inventoryValue: 0,
        percentage: 0,
      },
    ],
  });
});

test('one hidden cost hides every figure that it is part of, and the order by value', () => {
  const products = [
    product('dear', { currentStock: 90 }),
    product('hidden', { ...FOOD, cost: MASKED_AMOUNT }),
    product('b', FOOD),
  ];
  // Food comes first with two products against one, although drinks hold 2250. That value may
  // still be shown, as no cost in its category is hidden, but its percentage may not, because the
  // total is.
  expect(summarizeInventoryValue(products, () => 0, SINCE)).toMatchObject({
    inventoryValue: MASKED_AMOUNT,
    valueChangePercent: MASKED_AMOUNT,
    averageMargin: MASKED_AMOUNT,
    productsWithoutCost: 0,
    categoryBreakdown: [
      { categoryId: 'food', inventoryValue: MASKED_AMOUNT, percentage: MASKED_AMOUNT },
      { categoryId: 'drinks', inventoryValue: 2250, percentage: MASKED_AMOUNT },
    ],
  });
});

test('an empty stock has no change and no margin', () => {
  expect(summarizeInventoryValue([product('empty', { currentStock: 0 })], () => 0, SINCE)).toMatchObject({
    inventoryValue: 0,
    valueChangePercent: null,
    averageMargin: null,
    categoryBreakdown: [{ percentage: 0 }],
  });
});
