/*
 * Exercises the tax-rate endpoints on a started test gym and judges them by the regime that the
 * sales rules derive from the stored rows. The tests share one store and depend on their order:
 * the first one deletes the rates it creates, so the next finds the gym's own rate where it was.
 */
import { expect, test } from 'vitest';
import { buildRegimeMap, GYM_REGIME_KEY, regimeForBranch, taxRegimeRowsQuery } from '@/common/rules/sales/tax-regime';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const { branchId } = owner;

/**
 * Queries the store anew on each call, so an assertion sees what the last request left.
 */
function regimeOf(key: string) {
  const { sql, params } = taxRegimeRowsQuery(store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id, '2026-03-09');
  return regimeForBranch(buildRegimeMap(store.all(sql, ...params)), key);
}

const body = (rate: number, more: object = {}) => ({ name: 'IVA', rate, factorType: 'TASA', ...more });
const create = (rate: number) => owner.call('POST /tax-rates', body(rate, { taxType: 'VAT', branchId }));

test("the latest rate of a branch is charged there, leaves the gym's alone, and gives way to it when deleted", async () => {
  const ids: string[] = [];
  for (const rate of [0.08, 0.1, 0.11, 0.12]) {
    // Kept in order of creation, so `ids[0]` below is the rate of 0.08.
    ids.push((await create(rate)).body.id);
    expect(regimeOf(branchId)).toMatchObject({ rate, origen: 'sucursal' });
  }
  await owner.call(`PATCH /tax-rates/${ids[0]}/set-default`, {});
  // The last creation had made 0.12 the default; now 0.08 is charged again, and the gym's 0.16 has
  // not moved.
  expect([regimeOf(branchId).rate, regimeOf(GYM_REGIME_KEY).rate]).toEqual([0.08, 0.16]);
  for (const id of ids) await owner.call(`DELETE /tax-rates/${id}`);
  expect(regimeOf(branchId)).toMatchObject({ rate: 0.16, origen: 'gimnasio' });
});

test('saving a seeded rate as it is confirms it', async () => {
  // Takes the confirmation off the stored rates, so the PUT has to set `confirmed_at` again.
  store.run('UPDATE tax_rates SET confirmed_at = NULL');
  await owner.call(`PUT /tax-rates/${regimeOf(GYM_REGIME_KEY).rowId}`, body(0.16));
  expect(regimeOf(GYM_REGIME_KEY).origen).toBe('gimnasio');
});

// 16 is above the schema's maximum of 1. The random branch id is a valid UUID, so it passes the
// schema and is refused only afterwards.
test.for([
  ['a percentage in place of a fraction', body(16, { taxType: 'VAT' })],
  ['an unknown factor', body(0.16, { taxType: 'VAT', factorType: 'CUOTA' })],
  ['a branch of nobody', body(0.16, { taxType: 'VAT', branchId: crypto.randomUUID() })],
] as const)('%s is refused', async ([, sent]) => {
  expect((await owner.call('POST /tax-rates', sent)).status).toBe(400);
});
