/*
 * Follows sale and member numbers through the routes that set their prefixes. Most tests share one
 * gym and its counters, so their order counts: the first needs a gym without sales. The test of
 * the new year starts services of its own on a temporary folder, because it needs a restart.
 */
import { expect, test } from 'vitest';
import { folioNumber } from '@/common/text/folios';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { startService } from '../../start';
import { cashPayment, memberBody, saleBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const otherBranchId = store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', owner.branchId)!.id;

const SALES = `/sales-folios/${owner.branchId}`;
const COUNTERS = 'SELECT prefix, year FROM member_folios ORDER BY year, prefix';
const sell = async () => (await owner.call('POST /sales', saleBody(90, [cashPayment(90)]))).body.folio;
const preview = async (query = '') => (await owner.call(`GET ${SALES}/next-folio${query}`)).body.nextFolio;

test('a new sales prefix begins at 1, an earlier one goes on, and each sale gets the previewed folio', async () => {
  expect([await sell(), await sell()]).toEqual(['QRO-000001', 'QRO-000002']);
  // The rows build on each other, since each one sets its prefix and sells once. QRO stands at 2
  // from the sales above, gives 3, rests while three other series begin, and goes on with 4. Q_O
  // would match QRO if its underscore were read as a LIKE wildcard, and QRO-2 begins with QRO, so
  // a loose search would give wrong numbers.
  for (const [prefix, folio] of [
    ['QRO', 'QRO-000003'],
    ['Q_O', 'Q_O-000001'],
    ['QRO-2', 'QRO-2-000001'],
    ['', 'V-000001'],
    ['QRO', 'QRO-000004'],
  ]) {
    // An empty prefix leaves the query out altogether, which tests the default of the preview.
    expect(await preview(prefix && `?prefix=${prefix}`)).toBe(folio);
    expect((await owner.call(`PATCH ${SALES}`, { prefix })).body).toEqual({ prefix: prefix || null });
    expect((await owner.call(`GET ${SALES}`)).body).toEqual({ prefix: prefix || null });
    // The sale still gets the previewed folio, so looking at it used up no number.
    expect(await sell()).toBe(folio);
  }
});

test('branches with the same prefix, or with none, never give a sale folio twice', async () => {
  const { id: newId } = (await owner.call('POST /branches', { id: crypto.randomUUID(), name: 'Norte' })).body;
  const setPrefix = (branchId: string, prefix: string) => owner.call(`PATCH /sales-folios/${branchId}`, { prefix });
  const sellAt = async (branchId: string) =>
    (await owner.call('POST /sales', { ...saleBody(90, [cashPayment(90)]), branchId })).body.folio;

  await setPrefix(owner.branchId, '');
  const unprefixed = await sell();
  await setPrefix(owner.branchId, 'MX');
  // The new branch has no prefix yet and shares the unprefixed series, which goes on although the
  // first branch has moved to MX. After V-000001 in the test above, these two are numbers 2 and 3.
  expect(folioNumber(await sellAt(newId))).toBe(folioNumber(unprefixed)! + 1);

  await setPrefix(newId, 'MX');
  expect([await sell(), await sellAt(newId), await sellAt(newId)]).toEqual(['MX-000001', 'MX-000002', 'MX-000003']);
  await setPrefix(newId, 'NTE');
  // MX goes on after 3 although one of the branches that used it has left.
  expect([await preview('?prefix=MX'), await sell()]).toEqual(['MX-000004', 'MX-000004']);
});

test('a new year has its counter, with the prefix of the last one, before anybody joins', async () => {
  const folder = temporaryFolder();
  const lastYear = await startService({ folder });
  const before = lastYear.store.all<{ prefix: string; year: number }>(COUNTERS);
  // Makes the counters a year older, so that the next start finds none for the current year.
  lastYear.store.transaction(() => lastYear.store.all('UPDATE member_folios SET year = year - 1 RETURNING id'));
  await lastYear.close();

  const service = await startService({ folder });
  const after = service.store.all(COUNTERS);
  await service.close();
  // Sorted by year, the aged counters come first, followed by new ones with the same prefixes for
  // the current year, though no member has joined.
  expect(after).toEqual([...before.map((counter) => ({ ...counter, year: counter.year - 1 })), ...before]);
});

const setMemberPrefix = (branchId: string, prefix: unknown) =>
  owner.call(`PATCH /members/folio-config/${branchId}/prefix`, { prefix });
const join = async (branchId: string) =>
  (await owner.call('POST /members', { ...memberBody(), branchId })).body.memberNumber;

test('a new member prefix numbers the next member, and branches that share one never give a number twice', async () => {
  await join(owner.branchId);
  const { config } = (await setMemberPrefix(owner.branchId, 'GDL')).body;
  expect(config).toMatchObject({ exists: true, branchId: owner.branchId, prefix: 'GDL', lastNumber: 0 });
  await setMemberPrefix(otherBranchId, 'GDL');
  // The last two digits of the year, so 2031 gives GDL-31.
  const series = `GDL-${config.year % 100}`;
  expect([await join(owner.branchId), await join(otherBranchId), await join(owner.branchId)]).toEqual([
    `${series}-00001`,
    `${series}-00002`,
    `${series}-00003`,
  ]);
  await setMemberPrefix(owner.branchId, null);
  // Without a prefix the number shows the full year and has its own series, which the three GDL
  // members did not advance.
  expect(await join(owner.branchId)).toBe(`${config.year}-00001`);
});

test('a prefix that is too long, a branch of nobody and a cashier are refused', async () => {
  // The null is refused here for sales, though the test above clears a member prefix with it.
  const answers = [
    await setMemberPrefix(owner.branchId, 'ONCE LETRAS'),
    await owner.call(`PATCH ${SALES}`, { prefix: null }),
    await setMemberPrefix(crypto.randomUUID(), 'GDL'),
    await as('cashier').call(`PATCH ${SALES}`, { prefix: 'GDL' }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([400, 400, 404, 403]);
});
