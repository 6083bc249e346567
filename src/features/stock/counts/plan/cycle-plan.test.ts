/*
 * Checks the choice of products and their classification as plain functions on made-up rows, with
 * a fixed clock and no database. Most cases start from one product that isn't due and change only
 * what matters to them. The plan tests cover priority, reserved places, the first count and the
 * warnings; the last two tests feed raw rows to the classifier.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import { classifyCountCandidates, type PlanCandidateRow } from './count-classes';
import { buildCyclePlan, type PlanCandidate } from './cycle-plan';

const NOW = Date.parse('2026-03-10T18:00:00Z');
const daysAgo = (days: number) => new Date(NOW - days * DAY_MS).toISOString();

/**
 * Not due unless a case changes it: counted 1 day ago at an interval of 7, its overdue ratio is (1
 * - 7) / 7, which is below 0.
 */
const candidate = (name: string, changes: Partial<PlanCandidate> = {}): PlanCandidate => ({
  id: name,
  name,
  categoryId: 'c',
  categoryName: 'Bebidas',
  abcClass: 'A',
  classReason: 'PARETO',
  currentStock: 5,
  unitsPerDay: 1,
  effectiveIntervalDays: 7,
  isWatched: false,
  watchExplanation: null,
  lastCountedAt: daysAgo(1),
  ...changes,
});

type Options = Partial<Parameters<typeof buildCyclePlan>[0]>;

/**
 * An everCountedCount of 1 puts the plan in cycle mode. A case that wants the first count of a gym
 * passes 0.
 */
const planOf = (candidates: PlanCandidate[], options: Options = {}) =>
  buildCyclePlan({ candidates, policy: COUNT_POLICY_DEFAULTS, nowMs: NOW, everCountedCount: 1, ...options });

/**
 * Padding the index to two digits makes the order by name the same as the order by index, which
 * the expected lists rely on.
 */
const series = (count: number, prefix: string, changesOf: (index: number) => Partial<PlanCandidate>) =>
  Array.from({ length: count }, (_, index) =>
    candidate(`${prefix}${String(index).padStart(2, '0')}`, changesOf(index)),
  );

const namesOf = ({ lines }: Pick<ReturnType<typeof planOf>, 'lines'>) => lines.map(({ name }) => name);

// The expected priorities are sums. The watched product has 500 plus a ratio of (3 - 2) / 2 times
// 3 for class A, so 501.5. The class C product that was never counted has 200 plus a ratio of 1
// times 1, so 201.
test.each<[string, Partial<PlanCandidate>, { priority: number; reason: string } | null]>([
  ['twice its interval since the last count', { lastCountedAt: daysAgo(14) }, { priority: 3, reason: 'CYCLE' }],
  ['due to the day', { lastCountedAt: daysAgo(7) }, { priority: 0, reason: 'CYCLE' }],
  ['a day before it is due', { lastCountedAt: daysAgo(6) }, null],
  [
    'class B',
    { abcClass: 'B', lastCountedAt: daysAgo(45), effectiveIntervalDays: 30 },
    { priority: 1, reason: 'CYCLE' },
  ],
  [
    'watched',
    { isWatched: true, lastCountedAt: daysAgo(3), effectiveIntervalDays: 2 },
    { priority: 501.5, reason: 'WATCH' },
  ],
  ['never counted', { abcClass: 'C', lastCountedAt: null }, { priority: 201, reason: 'NEVER_COUNTED' }],
  [
    'less than nothing in stock',
    { currentStock: -1, lastCountedAt: daysAgo(7) },
    { priority: 1000, reason: 'NEGATIVE_STOCK' },
  ],
  ['out of rotation', { abcClass: 'Z', effectiveIntervalDays: Infinity, currentStock: -1 }, null],
  ['an interval of 0', { effectiveIntervalDays: 0 }, { priority: 0, reason: 'CYCLE' }],
])('what is due: %s', (_case, changes, expected) => {
  // These take the three reserved places, which have a reason of their own.
  const oldest = series(3, 'oldest', () => ({ lastCountedAt: daysAgo(100) }));
  // A product that wasn't selected has no line here, and the next statement turns that into null.
  const line = planOf([...oldest, candidate('one', changes)]).lines.find(({ name }) => name === 'one');
  expect(line ? { priority: line.priority, reason: line.selectionReason } : null).toEqual(expected);
});

test('of more than fit, those counted longest ago have their reserved places and the others go by priority', () => {
  // Class C products are further behind, but never reach the priority of those that were never counted.
  const never = series(26, 'new', () => ({ lastCountedAt: null }));
  // Even the oldest, 103 days after its count at an interval of 7, only gets (103 - 7) / 7, about
  // 13.7. A never counted product of class A gets 200 + 1 * 3 = 203.
  const old = series(4, 'old', (index) => ({ abcClass: 'C', lastCountedAt: daysAgo(100 + index) }));
  const plan = planOf([...old, ...never]);
  expect(plan).toMatchObject({ mode: 'CYCLE', totalDue: 30, warnings: [{ code: 'CAPPED', dropped: 5, totalDue: 30 }] });
  // Three of the 25 places are reserved and go to the counts of 103, 102 and 101 days ago, so
  // old00 is left out. The 22 others have equal priorities and are taken by name. The old ones
  // come last because the sheet is sorted by name within a category.
  expect(namesOf(plan)).toEqual([...never.slice(0, 22).map(({ name }) => name), 'old01', 'old02', 'old03']);
  expect(plan.lines.at(-1)).toMatchObject({ selectionReason: 'STARVATION' });

  // Both settings are raised to 1: the session still holds one product and that one place is
  // reserved, so the oldest count beats all those never counted.
  const policy = { maxSkusPerSession: 0, starvationQuota: 0 };
  expect(namesOf(planOf([...old, ...never], { policy }))).toEqual(['old03']);
});

test('the first count of a gym begins with the best class and what sells most', () => {
  // Both class A products get in although they sell nothing. The 23 places left go to class B, the
  // odd indices from 57 down to 13, and none to class C, although slow56 sells more than most of
  // them.
  const rows = [
    ...series(58, 'slow', (index) => ({ abcClass: index % 2 ? 'B' : 'C', unitsPerDay: index, lastCountedAt: null })),
    candidate('Zumo', { abcClass: 'A', unitsPerDay: 0, lastCountedAt: null }),
    candidate('Agua', { abcClass: 'A', unitsPerDay: 0, categoryName: 'Zapatos', lastCountedAt: null }),
  ];
  const plan = planOf(rows, { everCountedCount: 0 });
  expect(plan).toMatchObject({ mode: 'BOOTSTRAP', totalDue: 60, warnings: [{ code: 'CAPPED', dropped: 35 }] });
  expect(plan.lines).toHaveLength(25);
  expect(new Set(plan.lines.map(({ selectionReason }) => selectionReason))).toEqual(new Set(['BOOTSTRAP']));
  // The sheet follows the shelves, not the priority.
  expect([namesOf(plan)[0], ...namesOf(plan).slice(-2)]).toEqual(['slow13', 'Zumo', 'Agua']);
});

test('nothing due is no empty catalogue, and the warnings keep their order', () => {
  // A product that is merely not due stays in the pool, so there is no EMPTY_CATALOG. Only a
  // catalogue without any product outside class Z gives that warning.
  expect(planOf([candidate('counted')])).toEqual({ lines: [], mode: 'CYCLE', totalDue: 0, warnings: [] });
  // Nothing was ever counted here, yet the mode is CYCLE: the empty pool returns before a first
  // count is considered.
  const counts = { branchCount: 2, inactiveWithStockCount: 1, costMissingCount: 3, everCountedCount: 0 };
  expect(planOf([candidate('z', { abcClass: 'Z' })], counts)).toEqual({
    lines: [],
    mode: 'CYCLE',
    totalDue: 0,
    warnings: [
      { code: 'MULTI_BRANCH_STOCK_UNPARTITIONED', branchCount: 2 },
      { code: 'INACTIVE_WITH_STOCK', count: 1 },
      { code: 'COST_MISSING', count: 3 },
      { code: 'EMPTY_CATALOG' },
    ],
  });
});

test.each<[string, Partial<PlanCandidateRow>, string]>([
  [
    "the server's class",
    { claseDelServidor: { abcClass: 'C', reason: 'COST_MISSING' }, soldUnits: 9 },
    'C COST_MISSING',
  ],
  ["the server's class without a reason", { claseDelServidor: { abcClass: 'Z', reason: null } }, 'Z PARETO'],
  [
    'a class that this version does not know',
    { claseDelServidor: { abcClass: 'D', reason: 'NEW' } },
    'C SIN_CLASE_DEL_SERVIDOR',
  ],
  ['new and selling', { soldUnits: 1 }, 'B SIN_CLASE_DEL_SERVIDOR'],
  ['more returned than sold', { soldUnits: -2, currentStock: 0 }, 'Z NO_MOVEMENT'],
  ['inactive and below zero', { isActive: false, currentStock: -2 }, 'A NEGATIVE_STOCK'],
  ['inactive with stock', { isActive: false }, 'Z INACTIVE_WITH_STOCK'],
  ['inactive and sold out', { isActive: false, currentStock: 0, soldUnits: 4 }, 'Z NO_MOVEMENT'],
])('a product is classified by %s', (_case, changes, expected) => {
  // The abcClass and classReason that come with candidate have no effect. The classifier reads the
  // server's class, or else falls back on stock, activity and sales.
  const row: PlanCandidateRow = {
    ...candidate('one'),
    isActive: true,
    soldUnits: 0,
    claseDelServidor: null,
    cost: 10,
    ...changes,
  };
  const { products, inactiveWithStockCount, costMissingCount } = classifyCountCandidates([row], COUNT_POLICY_DEFAULTS);
  expect(products.map(({ abcClass, classReason }) => `${abcClass} ${classReason}`)).toEqual([expected]);
  // This total goes by the row and not by the class, so an inactive product below zero is included
  // although its reason is NEGATIVE_STOCK.
  expect(inactiveWithStockCount).toBe(!row.isActive && row.currentStock !== 0 ? 1 : 0);
  expect(costMissingCount).toBe(expected.endsWith('COST_MISSING') ? 1 : 0);
});

test('the held value of a product keeps hidden, missing and nothing apart', () => {
  // Stock below zero is worth 0 and not a negative amount, an absent cost gives null, and a masked
  // cost stays masked.
  const rows = [
    [3, 12.5],
    [-3, 12.5],
    [3, null],
    [3, MASKED_AMOUNT],
  ] as const;
  const { products } = classifyCountCandidates(
    rows.map(([currentStock, cost]) => ({
      ...candidate('one'),
      isActive: true,
      soldUnits: 30,
      claseDelServidor: null,
      currentStock,
      cost,
    })),
    COUNT_POLICY_DEFAULTS,
  );
  expect(products.map(({ heldValue }) => heldValue)).toEqual([37.5, 0, null, MASKED_AMOUNT]);
  // 30 units over the 60 days of the default rotation window.
  expect(products[0]!.unitsPerDay).toBe(0.5);
});
