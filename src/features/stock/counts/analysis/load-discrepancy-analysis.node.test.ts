/*
 * Runs the loader against a replica in memory, so its SQL, the choice of the window and the
 * reconciliation are tested together. Before each test the replica is rebuilt with one product and
 * two of its counts a week apart: 10 pieces, then 9. A test adds movements, sales or further
 * counts and then loads the later count. The token is faked as well, because its claims decide
 * whether the sales are checked.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { authTokenService } from '@/common/session/session';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { loadDiscrepancyAnalysis } from './load-discrepancy-analysis';

/**
 * Earlier counts are looked up by gym, so all lines must carry the same one.
 */
const GYM = { gym_id: 'g1' };
const START = '2026-03-02T18:00:00.000Z';
const END = '2026-03-09T18:00:00.000Z';

/**
 * Replaced before each test. The helpers read the variable when they are called, so they write to
 * the current replica.
 */
let replica = createMemoryReplica();

/**
 * Only the payload, the middle part of the token, is filled. The header and the signature stay
 * empty.
 */
const tokenWith = (claims: object) => `.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.`;

/**
 * The id of the count follows from that of the line: "now" belongs to "count-now", which is what
 * the loader is asked for.
 */
const line = (id: string, counted_at: string, counted_qty: number | null, status: string, more = {}) => ({
  ...GYM,
  id,
  count_id: `count-${id}`,
  product_id: 'agua',
  counted_at,
  counted_qty,
  status,
  ...more,
});

/**
 * The random id keeps movements apart. A test that needs a known one, such as a correction linked
 * to a count, overwrites it. The notes link a movement to its sale, as in "sale:half".
 */
const move = (
  date_time: string,
  quantity_adjustment: number,
  adjustment_type = 'SALE',
  notes: string | null = null,
) => ({
  id: crypto.randomUUID(),
  product_id: 'agua',
  date_time,
  quantity_adjustment,
  adjustment_type,
  notes,
});

/**
 * A sale is spread over three tables. It is created when it is paid, unless the last argument
 * gives another time.
 */
function sell(id: string, quantity: number, paidAt: string, sale: object = {}) {
  replica.put('sales', { id, created_at: paidAt, ...sale });
  replica.put('sale_details', { id: `d-${id}`, sale_id: id, item_reference_id: 'agua', quantity });
  replica.put('sale_payments', { id: `p-${id}`, sale_id: id, payment_date_time: paidAt });
}

// Spies are restored first so that none carries over from the test before. The claim in the token
// is what allows the sales to be read.
beforeEach(() => {
  vi.restoreAllMocks();
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(tokenWith({ perm_cash_cut: true }));
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  // The product is deleted on purpose: its name and unit must still appear in the analysis.
  replica.put('products', { id: 'agua', name: 'Agua', sku: 'A-1', unit_id: 'u', deleted_at: '2026-03-20' });
  replica.put('unit_of_measures', { id: 'u', abbreviation: 'bot' });
  replica.put(
    'inventory_count_lines',
    line('before', START, 10, 'MATCHED'),
    line('now', END, 9, 'PENDING_APPROVAL', { expected_qty_server: 12, adjustment_id: 'own' }),
  );
  replica.put('inventory_count_line_costs', { id: 'now', cost_per_unit: 50 });
});

const load = (branchCount = 1) => loadDiscrepancyAnalysis('count-now', 'agua', branchCount);

// The window excludes its start and includes its end: the -100 at START and the one a second after
// END don't count, while the -3 at END does. The count's own correction is dropped too. That
// leaves 10 + 5 - 3 = 12 expected against 9 counted, so 3 are missing, worth 3 × 50 = 150.
test('the movements since the last count explain part of a difference', async () => {
  replica.put(
    'inventory_adjustments',
    move(START, -100),
    move('2026-03-02 18:00:01.5Z', 5, 'PURCHASE'),
    move('2026-03-09 18:00:00Z', -3),
    move('2026-03-09T18:00:01.000Z', -100),
    { ...move('2026-03-09T17:00:00.000Z', -3, 'CORRECTION'), id: 'own' },
  );
  expect(await load()).toMatchObject({
    productName: 'Agua',
    unitAbbreviation: 'bot',
    window: { kind: 'ANCHORED', anchor: { physicalQty: 10, quality: 'CLEAN' }, windowDays: 7 },
    movements: [{ quantityAdjustment: 5 }, { quantityAdjustment: -3 }],
    reconciliation: {
      buckets: [
        { key: 'RETURNS', units: 5 },
        { key: 'SALES', units: -3 },
      ],
      expectedFromKardex: 12,
      unexplainedUnits: -3,
      unexplainedValue: 150,
      bookDrift: 0,
      flags: [],
      signal: 'REVIEW',
    },
  });
});

// The correction of -2 is dated after the anchor, which had already counted 10. Applying it would
// lower the expected quantity to 8 and show 1 missing instead of 3.
test('a shortage that two counts found is corrected once, and hides no later one', async () => {
  // Of 12 pieces, both counts found 10. Both were approved after the second.
  replica.put(
    'inventory_count_lines',
    line('first', '2026-02-27T18:00:00.000Z', 10, 'APPROVED', { adjustment_id: 'first' }),
    line('before', START, 10, 'APPROVED'),
    line('now', END, 7, 'PENDING_APPROVAL', { expected_qty_server: 10 }),
  );
  replica.put('inventory_adjustments', { ...move('2026-03-03T18:00:00.000Z', -2, 'CORRECTION'), id: 'first' });
  expect((await load())!.reconciliation).toMatchObject({ buckets: [], unexplainedUnits: -3, bookDrift: 0, flags: [] });
});

// The time of payment decides which sales belong to the window: "paid-later" was created inside it
// but paid after it, and is left out. A movement after the window doesn't cover a sale within it,
// so the 5 of "late" are still added. The piece that came back for "half" doesn't widen its gap,
// which stays 3 - 1 = 2.
test('sales are compared with what they took out of the stock, whenever it left', async () => {
  const during = '2026-03-05 02:00:00.5Z';
  sell('complete', 2, during);
  sell('half', 3, during);
  sell('queued', 4, during, { is_synced: 0 });
  sell('late', 5, during);
  sell('other-week', 50, '2026-03-01T10:00:00.000Z');
  sell('paid-later', 6, '2026-03-10T10:00:00.000Z', { created_at: during });
  replica.put(
    'inventory_adjustments',
    move(during, -2, 'SALE', 'sale:complete'),
    move('2026-03-10T10:00:00.000Z', -2, 'SALE', 'sale:complete'),
    move(during, -1, 'SALE', 'sale:half'),
    move(during, 1, 'SALE', 'sale:half'),
    move('2026-03-10T10:00:00.000Z', -5, 'SALE', 'sale:late'),
  );
  // The result is -3, as the expected quantity isn't held at zero.
  const { reconciliation } = (await load())!;
  // 10 counted before, 2 moved in the window, and 2 + 4 + 5 that left without a movement.
  expect(reconciliation).toMatchObject({
    expectedFromKardex: 10 - 2 - 11,
    flags: expect.arrayContaining(['KARDEX_INCOMPLETE', 'SALES_PENDING_UPLOAD', 'LATE_SYNCED_SALES']),
  });
});

// The movements add up to -7, since the cancelled sale cancels itself out, so 3 are expected and
// the 9 counted are a surplus of 6. Seven pieces were charged before the anchor and taken out
// after it, but only 6 of them are used. The seventh would turn the surplus into a loss.
test('goods charged before the earlier count and taken out after it only make a surplus smaller', async () => {
  sell('before', 6, '2026-03-02T17:45:00.000Z');
  sell('just-before', 1, '2026-03-02T17:46:00.000Z');
  sell('cancelled', 3, '2026-03-02T12:00:00.000Z');
  replica.put(
    'inventory_adjustments',
    move('2026-03-03T10:00:00.000Z', -6, 'SALE', 'sale:before'),
    move('2026-03-03T10:00:00.000Z', -1, 'SALE', 'sale:just-before'),
    move('2026-03-03T10:00:00.000Z', -3, 'SALE', 'sale:cancelled'),
    move('2026-03-03T11:00:00.000Z', 3, 'SALE', 'sale:cancelled'),
  );
  expect((await load())!.reconciliation).toMatchObject({
    expectedFromKardex: 3,
    expectedFromAnchor: 9,
    unexplainedUnits: 0,
    buckets: [{ key: 'SALES' }, { key: 'PRE_ANCHOR', units: 6 }],
    reason: 'NO_UNEXPLAINED_LOSS',
  });
});

// Two lines lie between the anchor and the present count, one rejected and one without a quantity.
// Neither may start the window, and only one of them adds to skippedAnchors.
test('counts made since then don’t hide the earlier one, and rejected ones are passed over', async () => {
  replica.put(
    'inventory_count_lines',
    ...Array.from({ length: 25 }, (_, at) => line(`later-${at}`, `2026-04-${at + 1} 10:00:00Z`, 1, 'MATCHED')),
    line('rejected', '2026-03-07T18:00:00.000Z', 3, 'REJECTED'),
    line('missing', '2026-03-08T18:00:00.000Z', null, 'NOT_FOUND'),
  );
  expect((await load())!.window).toMatchObject({ startsAt: START, skippedAnchors: 1 });
});

// Loads the older of the two counts, which has none before it.
test('without an earlier count there is nothing to compare with', async () => {
  const first = () => loadDiscrepancyAnalysis('count-before', 'agua', 1);
  expect(await first()).toMatchObject({ window: { kind: 'NO_BASELINE' }, reconciliation: null, movements: [] });
  // Any movement of the product counts as history, whatever its date. This one is a week after the
  // count and still changes the kind of window.
  replica.put('inventory_adjustments', move(END, -1));
  expect(await first()).toMatchObject({ window: { kind: 'FIRST_COUNT' }, reconciliation: null });
  expect(await loadDiscrepancyAnalysis('count-before', 'barra', 1)).toBeNull();
});

// Without the claim the sales aren't read at all, so the 3 pieces sold without a movement go
// unnoticed: 10 expected, 9 counted, 1 missing. The second branch adds the flag about sales
// without a branch.
test('without the sales history the sales can’t be checked, and without the costs the value stays hidden', async () => {
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(tokenWith({ user_id: 'u1' }));
  sell('half', 3, '2026-03-05T10:00:00.000Z');
  replica.put('inventory_count_line_costs', { id: 'now', deleted_at: END });
  expect((await load(2))!.reconciliation).toMatchObject({
    unexplainedUnits: -1,
    unexplainedValue: MASKED_AMOUNT,
    bookDrift: null,
    flags: ['SALES_NOT_VERIFIABLE', 'BRANCHLESS_SALES_AMBIGUOUS', 'COST_HIDDEN'],
    signal: 'REVIEW',
  });
});

test('a failed read of the movements fails; a failed check of the sales only makes the result less certain', async () => {
  // Taken before the spy replaces it, so that the mock can still call the real query.
  const { query } = replica.adapter;
  let unreadable = 'sale_details';
  vi.spyOn(console, 'warn').mockReturnValue();
  // A statement that contains the chosen text is swapped for one that SQLite can't parse, because
  // NOTHING is a keyword. The others run as usual.
  vi.spyOn(replica.adapter, 'query').mockImplementation((sql, params) =>
    query(sql.includes(unreadable) ? 'SELECT nothing' : sql, params),
  );
  // With no movements 10 are expected, while the line recorded 12, hence the drift.
  expect((await load())!.reconciliation!.flags).toEqual(['SALES_NOT_VERIFIABLE', 'BOOK_DRIFT']);
  // Among the loader's own statements this ordering is found only in the read of the movements, so
  // the line and the earlier counts still load.
  unreadable = 'ORDER BY datetime(date_time)';
  await expect(load()).rejects.toThrow('syntax error');
});
