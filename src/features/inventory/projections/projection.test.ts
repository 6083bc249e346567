/*
 * Runs handmade records through the whole calculation: recordsOf fills in what a case leaves out,
 * prepareProduct and projectProduct work product by product, and assembleProjection builds the
 * sorted lists and totals. The dates hang on one fixed day and zone, so the results don't depend
 * on when or where the tests run. Most cases name just the fields they are about and leave the
 * others unchecked. Runs through projectAll also compare the quick count of countProjected with
 * the full result.
 */
import { expect, test } from 'vitest';
import { addDaysToDay, type DayString, zonedDayStartUtc } from '@/common/days/calendar-days';
import { HOUR_MS } from '@/common/days/time-zones';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { PROJECTION_DEFAULTS, type ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';
import type { ProjectionLot } from './lots';
import { assembleProjection, countProjected, prepareProduct, type ProductRecords, projectProduct } from './projection';
import { projectIncomingLot } from './public/expiry';
import { defaultProjectionConfig, mergeProjectionConfig } from './public/projection-config';
import type { ProjectionProduct } from './public/restock';

/**
 * Fixed, since expected dates and day counts are reckoned from it.
 */
const TODAY = '2026-03-20';
const ZONE = 'America/Mexico_City';
const GYM_TODAY = { today: TODAY, zone: ZONE };

/**
 * A negative number gives a day to come: daysAgo(-30) is 2026-04-19.
 */
const daysAgo = (days: number): DayString => addDaysToDay(TODAY, -days);
/** Late in the evening, when it is already the next day in UTC. */
const evening = (days: number): number => zonedDayStartUtc(daysAgo(days), ZONE) + 22 * HOUR_MS;
/**
 * The text carries the UTC date, a day after the gym's: at(0) is 2026-03-21T04:00:00.000Z, though
 * it is still the 20th at the gym. Code that cut the day out of the text instead of converting it
 * would be a day off.
 */
const at = (days: number): string => new Date(evening(days)).toISOString();

/**
 * Product fields and records lie side by side here, so a case can state both at one level;
 * recordsOf sorts them apart.
 */
type Given = Partial<Omit<ProductRecords, 'product' | 'lots'>> &
  Partial<ProjectionProduct> & { lots?: Partial<ProjectionLot>[] };

/**
 * The named records are taken out first; whatever is left in `own` belongs to the product.
 */
function recordsOf({ sales = [], movements = [], lastSaleAt = null, lots = [], onOrder = null, ...own }: Given) {
  // By default the product is 400 days old, so that it doesn't count as new, and has no
  // consumption days, so that the margin comes from the settings.
  const product: ProjectionProduct = {
    id: 'p1',
    name: 'Agua',
    sku: null,
    currentStock: 0,
    minimumStock: 0,
    salePrice: 20,
    cost: 10,
    createdAt: at(400),
    category: null,
    supplier: null,
    unitAbbreviation: null,
    consumptionDays: null,
    ...own,
  };
  // Lots are numbered in the order given, so expectations can name `lot-0` and `lot-1`. They came
  // in 300 days ago by default, before the sales of these cases, because a sale is not taken from
  // a lot that came in later.
  const whole = lots.map((lot, index): ProjectionLot => ({
    id: `lot-${index}`,
    productId: product.id,
    quantity: 1,
    expirationDate: daysAgo(-30),
    createdAt: at(300),
    status: 'ACTIVE',
    ...lot,
  }));
  return { product, sales, movements, lastSaleAt, lots: whole, onOrder };
}

/**
 * The changes replace whole settings, not parts of a nested one.
 */
function projectAll(products: readonly Given[], changes: Partial<ProjectionEngineConfig> = {}) {
  const config = { ...PROJECTION_DEFAULTS, ...changes };
  const prepared = products.map((given) => prepareProduct(recordsOf(given), GYM_TODAY));
  const projected = prepared.map((product) => projectProduct(product, GYM_TODAY, config));
  const projection = assembleProjection(projected, GYM_TODAY, config);
  const { summary, deadStock, expiry } = projection;
  // Lots that are fine or only to be watched are left out, as in countProjected.
  const porCaducar = expiry.summary.vencido + expiry.summary.fueraDePlazo + expiry.summary.enRiesgo;
  // The count takes a shorter way without sorting or building lists. This line makes each case run
  // through here check that both ways give the same numbers.
  expect(countProjected(projected, config)).toEqual({ ...summary, deadStock: deadStock.deadStockCount, porCaducar });
  return projection;
}

/**
 * With a single product given, the first item is its own row.
 */
const project = (given: Given, config?: Partial<ProjectionEngineConfig>) => projectAll([given], config).items[0]!;

/**
 * One sale for each day, all at 22:00 at the gym; the quantity is per day, not a total.
 */
const onDays = (days: readonly number[], quantity = 1) =>
  days.map((day) => ({ soldAt: evening(day), quantity: quantity }));
/**
 * Both ends are included: range(0, 19) has 20 days.
 */
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index);

/** 60 pieces on 40 days, out of stock on 10 of the 90. */
const STEADY: Given = {
  currentStock: 5,
  minimumStock: 3,
  sales: [...onDays(range(0, 19), 2), ...onDays(range(30, 49), 1)],
  movements: [
    { at: evening(81), before: 0, after: 30 },
    { at: evening(60), before: 30, after: 5 },
  ],
};

// Follows one product from its rate to the quantity to buy, then repeats it with open orders that
// cover a part and more than all of the need.
test('a product sells at the rate of the days on which it had stock, and open orders count as bought', () => {
  // No product can reach 99 days with stock in a window of 90, so the expected rate is the plain
  // average without the trend.
  const flat = { TREND_MIN_AVAILABLE_DAYS: 99 };
  // Stock first came in 81 days ago, so the 8 days before that don't count: 90 - 8 = 82. The sales
  // are 20 * 2 + 20 * 1 = 60. Five pieces at 60 / 82 a day last 6.8 days, given as 6 whole days,
  // and the target of 25 less the 5 on hand leaves 20 to buy.
  expect(project(STEADY, flat)).toMatchObject({
    soldInWindow: 60,
    daysWithSales: 40,
    availableDays: 82,
    dailyRate: 60 / 82,
    confidence: 'alta',
    coverageDays: 6,
    level: 'urgente',
    reason: 'cobertura',
    runOutDate: addDaysToDay(TODAY, 6),
    orderByDate: addDaysToDay(TODAY, 3),
    reorderPoint: 3,
    targetStock: 3 + 22,
    suggestedQty: 20,
    coveredByOrders: false,
  });
  // Of the 20 pieces needed, 15 are on their way, which leaves 5.
  expect(project({ ...STEADY, onOrder: { qty: 15, folios: ['P-0007'] } }, flat)).toMatchObject({
    suggestedQty: 5,
    onOrderFolios: ['P-0007'],
    coveredByOrders: false,
  });
  // More is on order than the 20 needed; the suggestion stops at 0 instead of going negative.
  expect(project({ ...STEADY, onOrder: { qty: 30, folios: [] } }, flat)).toMatchObject({
    suggestedQty: 0,
    coveredByOrders: true,
  });
});

// Each row projects one product alone under the default settings. In the first, 14 pieces were
// sold in the 3 days with stock, but the rate divides by at least 7 days: 14 / 7 = 2. A faster
// recent rate is taken whole, 4 a day. A slower one is averaged with that of the window: (318 / 90
// + 1) / 2, about 2.27. Coverage ends at 365 days and then gives no dates, and a suggestion ends
// at 9999.
test.each<[string, Given, object]>([
  [
    'stock for a few days only: the rate is no average over less than a week',
    { currentStock: 0, sales: onDays([0, 1], 7), movements: [{ at: evening(2), before: 0, after: 14 }] },
    { availableDays: 3, observedDays: 7, dailyRate: 2 },
  ],
  [
    'no sales, but a minimum',
    { currentStock: 0, minimumStock: 2 },
    { level: 'agotado', targetStock: 4, suggestedQty: 4, coverageDays: null },
  ],
  ['no stock, minimum or sales', { currentStock: 0 }, { level: 'ok', reason: 'sin-demanda', suggestedQty: 0 }],
  [
    'sold more than the system had',
    { currentStock: -2, sales: onDays(range(0, 20)) },
    { level: 'agotado', coverageDays: 0, runOutDate: TODAY, orderByDate: TODAY },
  ],
  [
    'at its minimum, but nobody buys it',
    { currentStock: 4, minimumStock: 4, lastSaleAt: evening(70) },
    { level: 'revisar', reason: 'sin-rotacion', daysSinceLastSale: 70, suggestedQty: 1 },
  ],
  [
    'the same, but new',
    { currentStock: 4, minimumStock: 4, createdAt: at(20) },
    { level: 'pronto', reason: 'en-minimo', isNew: true, suggestedQty: 4 },
  ],
  [
    'lasts for years',
    { currentStock: 400, sales: onDays(range(0, 89)) },
    { coverageDays: 365, coverageCapped: true, runOutDate: null, orderByDate: null, level: 'ok', reason: 'estable' },
  ],
  ['a bulk seller', { sales: onDays(range(0, 89), 400) }, { suggestedQty: 9999 }],
  [
    'a sale that a fast clock dated tomorrow',
    { currentStock: 9, sales: onDays([-1]) },
    { soldInWindow: 1, daysSinceLastSale: 0 },
  ],
  [
    'sells faster than before',
    { currentStock: 500, sales: [...onDays(range(0, 13), 4), ...onDays(range(14, 89), 1)] },
    { trend: 'increasing', dailyRate: 4 },
  ],
  [
    'sells slower than before',
    { currentStock: 500, sales: [...onDays(range(0, 13), 1), ...onDays(range(14, 89), 4)] },
    { trend: 'decreasing', dailyRate: ((14 + 76 * 4) / 90 + 1) / 2 },
  ],
])('%s', (_, given, expected) => expect(project(given)).toMatchObject(expected));

// The shelf life comes from lots already closed: they hold no stock any more, but still tell how
// long the product keeps.
test('what keeps for ten days is bought for the days on which it may be sold, and warns accordingly', () => {
  // Each lot expired ten days after it came in: the one from 20 days ago expired 10 days ago.
  const perishable: Given = {
    currentStock: 4,
    sales: onDays(range(0, 89), 2),
    lots: [20, 40, 60].map((days) => ({ createdAt: at(days), expirationDate: daysAgo(days - 10), status: 'RESOLVED' })),
  };
  // Of the ten days, 3 are kept as a margin, so 7 days at 2 a day cap the target at 14; less the 4
  // on hand, 10 are to be bought. Two days of coverage would be urgent for other goods, but the
  // thresholds shrink with the shelf life.
  expect(project(perishable)).toMatchObject({
    shelfLifeDays: 10,
    shelfCapUnits: 14,
    thresholdsScaled: true,
    coverageDays: 2,
    level: 'pronto',
    targetStock: 14,
    cappedByShelfLife: true,
    suggestedQty: 10,
  });
});

// One prepared product must serve any number of settings, because it holds only what they don't
// change.
test('other settings project the same records anew', () => {
  const prepared = prepareProduct(recordsOf(STEADY), GYM_TODAY);
  // Going back to 90 after 30 would reveal a projection that had altered the shared history.
  for (const HISTORICAL_DAYS of [90, 30, 90]) {
    const { row } = projectProduct(prepared, GYM_TODAY, { ...PROJECTION_DEFAULTS, HISTORICAL_DAYS });
    // The other side is prepared from scratch, so reuse must make no difference.
    expect(row).toEqual(project(STEADY, { HISTORICAL_DAYS }));
    // The 30 days hold only the 20 days with 2 pieces each, 40 in all; the sales of 30 to 49 days
    // ago fall outside.
    expect(row.soldInWindow).toBe(HISTORICAL_DAYS === 90 ? 60 : 40);
  }
});

// The products are given in mixed order, so that the expected one can only come from sorting.
test('the most urgent come first, and within a level the most pressing', () => {
  // Sells the same quantity on each of the 90 days, so stock divided by `daily` is the number of
  // days it lasts.
  const seller = (name: string, currentStock: number, daily: number, more: Given = {}): Given => ({
    id: name,
    name,
    currentStock,
    sales: onDays(range(0, 89), daily),
    ...more,
  });
  const { items, summary } = projectAll([
    seller('Zumo', 900, 1),
    seller('Árnica', 900, 1),
    seller('lasts 5 days', 5, 1),
    seller('out, slow', 0, 1),
    seller('lasts 2 days, far below its minimum', 2, 1, { minimumStock: 10 }),
    seller('lasts 2 days', 4, 2, { minimumStock: 5 }),
    seller('lasts 12 days', 12, 1),
    seller('out, fast', 0, 3),
  ]);
  // Among those out of stock the faster seller leads. Two products last 2 days, and the one with 2
  // of its 10 minimum pieces goes before the one with 4 of 5. Árnica precedes Zumo by Spanish
  // rules; by character codes it would follow.
  expect(items.map(({ name }) => name)).toEqual([
    'out, fast',
    'out, slow',
    'lasts 2 days, far below its minimum',
    'lasts 2 days',
    'lasts 5 days',
    'lasts 12 days',
    'Árnica',
    'Zumo',
  ]);
  // To be restocked are 2 + 3 + 1 = 6; the two that are fine don't count.
  expect(summary).toEqual({ agotado: 2, urgente: 3, pronto: 1, revisar: 0, ok: 2, porReabastecer: 6 });
});

test("dead stock is what stands for 60 days; hidden values don't show in its order", () => {
  // Null stands for a product that never sold, whereas a number puts the last sale on that
  // evening.
  const standing = (name: string, days: number | null, more: Given = {}): Given => ({
    id: name,
    name,
    currentStock: 4,
    lastSaleAt: days === null ? null : evening(days),
    ...more,
  });
  // Both sides of the limit are here: 59 days is not yet dead stock, 60 is. The product created 59
  // days ago never sold, but is still new and stays out.
  const products = [
    standing('sold 59 days ago', 59),
    standing('cheap', 60, { cost: 1 }),
    standing('dear', 75, { cost: 50 }),
    standing('never sold', null, { cost: null }),
    standing('new', null, { createdAt: at(59) }),
  ];
  const { deadStock } = projectAll(products);
  // 4 * 1 + 4 * 50 = 204. The product without a cost adds nothing to the total, but is counted as
  // dead stock and as lacking a cost.
  expect(deadStock).toMatchObject({ totalFrozenValue: 204, withoutCost: 1, deadStockCount: 3, thresholdDays: 60 });
  // By value, 200 before 4; the one without a value comes last.
  expect(deadStock.products.map(({ name }) => name)).toEqual(['dear', 'cheap', 'never sold']);

  // The same products with the cost masked: the total is masked too, which switches the order from
  // value to idle days.
  const hidden = projectAll(products.map((product) => ({ ...product, cost: MASKED_AMOUNT }))).deadStock;
  expect(hidden.totalFrozenValue).toEqual(MASKED_AMOUNT);
  // Never sold counts as the longest wait, then 75 days, then 60.
  expect(hidden.products.map(({ name }) => name)).toEqual(['never sold', 'dear', 'cheap']);
});

/**
 * Reads better for expiry days, which mostly lie ahead.
 */
const inDays = (days: number) => daysAgo(-days);
/** One piece a day, all along. */
const DAILY: Given = { sales: onDays(range(0, 89)) };

// The number and order of the lots must match, but only the named fields of each. With one sale a
// day and a margin of 3, a lot that expires in 6 days can be sold today and on 3 more days: 4
// sold, 8 left, 12 / 4 = 3 needed daily. Later lots wait for earlier ones, so 10 pieces behind 5
// need 15 / 21 a day. In the last case the sales leave 0 and 15, but 25 are on hand: the lot that
// expires last is filled up to 20 first, and the other gets the remaining 5.
test.each<[string, Given, object[]]>([
  [
    'too much for its days of sale',
    { ...DAILY, currentStock: 12, lots: [{ quantity: 12, createdAt: at(0), expirationDate: inDays(6) }] },
    [{ projectedSold: 4, projectedLeftover: 8, level: 'en-riesgo', reason: 'no-alcanza', requiredDailyRate: 3 }],
  ],
  [
    'buyers need a week to use it up',
    {
      ...DAILY,
      consumptionDays: 7,
      currentStock: 12,
      lots: [{ quantity: 12, createdAt: at(0), expirationDate: inDays(6) }],
    },
    [{ level: 'fuera-de-plazo', marginFromProduct: true, valueAtRisk: 120 }],
  ],
  [
    'the lot that expires first is sold first',
    {
      ...DAILY,
      consumptionDays: 0,
      currentStock: 15,
      lots: [
        { quantity: 10, createdAt: at(0), expirationDate: inDays(20) },
        { quantity: 5, createdAt: at(0), expirationDate: inDays(10) },
      ],
    },
    [
      { id: 'lot-1', level: 'ok', sellOutDate: inDays(4), requiredDailyRate: 5 / 11 },
      { id: 'lot-0', level: 'ok', sellOutDate: inDays(14), requiredDailyRate: 15 / 21 },
    ],
  ],
  [
    'few sales: half the rate, and only a warning',
    {
      currentStock: 40,
      sales: onDays([1, 2], 7),
      movements: [{ at: evening(3), before: 0, after: 54 }],
      lots: [{ quantity: 54, createdAt: at(3), expirationDate: inDays(10) }],
    },
    [{ remainingQty: 40, projectedDailyRate: 1, projectedSold: 8, level: 'vigilar', reason: 'pocas-ventas' }],
  ],
  [
    'its last day of sale, without any sales',
    { currentStock: 2, lots: [{ quantity: 2, expirationDate: inDays(3) }] },
    [{ level: 'en-riesgo', reason: 'ultimo-dia' }],
  ],
  [
    'nobody buys it',
    { currentStock: 2, lots: [{ quantity: 2, expirationDate: inDays(30) }] },
    [{ level: 'en-riesgo', reason: 'sin-ventas' }],
  ],
  [
    'a new product',
    { currentStock: 2, createdAt: at(10), lots: [{ quantity: 2, expirationDate: inDays(30) }] },
    [{ level: 'vigilar', reason: 'nuevo-sin-ventas' }],
  ],
  [
    'closed, empty and undated lots are no concern',
    {
      currentStock: 9,
      lots: [{ status: 'RESOLVED' }, { quantity: 0 }, { expirationDate: 'pronto' }, { expirationDate: '2026-13-45' }],
    },
    [],
  ],
  [
    'a sale after the expiry day was taken from the next lot, one on that day from the lot itself',
    {
      currentStock: 7,
      sales: onDays([5, 4], 1),
      lots: [
        { quantity: 4, expirationDate: daysAgo(5) },
        { quantity: 5, expirationDate: inDays(60) },
      ],
    },
    [
      { id: 'lot-0', remainingQty: 3, level: 'vencido' },
      { id: 'lot-1', remainingQty: 4 },
    ],
  ],
  [
    'a sale at the moment when a lot came in was not taken from it',
    {
      currentStock: 8,
      sales: onDays([5], 2),
      lots: [
        { quantity: 5, createdAt: at(5), expirationDate: inDays(50) },
        { quantity: 5, createdAt: at(9), expirationDate: inDays(60) },
      ],
    },
    [{ remainingQty: 5 }, { remainingQty: 3 }],
  ],
  [
    'less stock than the lots hold: the first to expire went first',
    { currentStock: 30, lots: [20, 40].map((days) => ({ quantity: 20, expirationDate: inDays(days) })) },
    [{ remainingQty: 10 }, { remainingQty: 20 }],
  ],
  [
    'more stock than the sales leave: the last to expire still has it',
    {
      currentStock: 25,
      sales: onDays([3], 25),
      lots: [20, 40].map((days) => ({ quantity: 20, expirationDate: inDays(days) })),
    },
    [{ remainingQty: 5 }, { remainingQty: 20 }],
  ],
])('lots: %s', (_, given, expected) =>
  expect(projectAll([given]).expiry.lots).toEqual(expected.map((lot) => expect.objectContaining(lot))),
);

// The delivery is not among the records; it is placed among lots already projected, with no margin
// because the consumption days are 0.
test('a delivery sells after the lots that expire no later than it', () => {
  const { items, expiry } = projectAll([
    {
      ...DAILY,
      consumptionDays: 0,
      currentStock: 5,
      lots: [{ quantity: 5, createdAt: at(0), expirationDate: inDays(9) }],
    },
  ]);
  const incoming = (quantity: number, expirationDate: string) =>
    projectIncomingLot(items[0]!, expiry.lots, { quantity, expirationDate }, TODAY);
  // Only whole pieces count, so 5.7 becomes 5. The lot on hand sells from today to day 4, the
  // delivery from day 5 to day 9.
  expect(incoming(5.7, inDays(9))).toMatchObject({ remainingQty: 5, projectedSold: 5, sellOutDate: inDays(9) });
  // Today and the 9 days after it give 10 sales, 5 of them for the lot on hand; the sixth piece of
  // the delivery is left over.
  expect(incoming(6, inDays(9))).toMatchObject({ projectedSold: 5, projectedLeftover: 1 });
  // It expires a day before the lot on hand and so goes first: six pieces, from today to day 5.
  expect(incoming(6, inDays(8))).toMatchObject({ projectedSold: 6, sellOutDate: inDays(5) });
  // Neither a delivery of nothing nor a text that is no full day can be projected.
  expect([incoming(0, inDays(9)), incoming(1, '2026-02')]).toEqual([null, null]);
});

test('the value at risk counts lots that will be thrown away, not those to keep an eye on', () => {
  // The product and its lot share an id, which keeps the lots of different products apart.
  const lot = (id: string, days: number, more: Given = {}): Given => ({
    id,
    currentStock: 2,
    lots: [{ id, productId: id, quantity: 2, expirationDate: inDays(days) }],
    ...more,
  });
  // Two expired, one that nobody buys and one too new to judge; each has 2 pieces.
  const products = [
    lot('expired', -1),
    lot('unsold', 30),
    lot('new', 30, { createdAt: at(3) }),
    lot('no cost', -2, { cost: 0 }),
  ];
  // The expired and the unsold lot are worth 2 * 10 each, 40 in all. The new one needs attention
  // but adds no value, and a cost of 0 counts as no cost.
  expect(projectAll(products).expiry.summary).toEqual({
    vencido: 2,
    fueraDePlazo: 0,
    enRiesgo: 1,
    vigilar: 1,
    ok: 0,
    porAtender: 4,
    valueAtRisk: 40,
    withoutCost: 1,
  });
});

test('a product is due soon at least a day before it is urgent, and a margin is never negative', () => {
  // Both thresholds are equal and the margin is below zero, values that must not reach the
  // calculation as they are.
  const stored = {
    ...defaultProjectionConfig('b1'),
    criticalThreshold: 12,
    warningThreshold: 12,
    expiryMarginDays: -2,
  };
  // The warning threshold is raised to 12 + 1, and the margin of -2 becomes 0.
  expect(mergeProjectionConfig(stored)).toMatchObject({
    STATUS_THRESHOLDS: { CRITICAL: 12, WARNING: 13 },
    EXPIRY_MARGIN_DAYS: 0,
  });
  // A branch that saved nothing gets the defaults.
  expect(mergeProjectionConfig(null)).toEqual(PROJECTION_DEFAULTS);
});
