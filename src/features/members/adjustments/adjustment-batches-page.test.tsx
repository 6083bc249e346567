/*
 * Drives the page of adjustment batches in a browser, with rows put into the replica and a fake
 * server answering the undo requests. The rows pass through the page's own grouping query, so the
 * tests cover order, limit and counts as well as the words. The undo test holds its second page
 * back with a deferred answer, which lets it look at the screen while a run is under way and then
 * break the run off.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { MembershipAdjustmentBatchesPage } from './adjustment-batches-page';
import { post, revertedFor, watchResyncs } from './testing/adjustment-answers';

/**
 * Each batch is one list item, so an item's position is the batch's place in the order.
 */
const batches = page.getByRole('listitem');

/**
 * One batch of 12 rows, of which rows 0 to 2 are already reverted: 12 members, 3 undone, 9
 * pending. The end date carries a time and the start date doesn't; both must read as plain days.
 */
const closure = Array.from({ length: 12 }, (_, at): TestRow<'membershipAdjustments'> => ({
  batch_id: 'cierre',
  days: 3,
  reason_code: 'MAINTENANCE_CLOSURE',
  closure_start_date: '2025-03-01',
  closure_end_date: '2025-03-03T00:00:00.000Z',
  created_at: '2025-03-09T12:00:00.000Z',
  reverted_at: at < 3 ? '2025-03-10T12:00:00.000Z' : null,
}));

test('the newest 100 batches show, whatever the form of their instants; undoing needs its right', async () => {
  // With the closure and the sanction this makes 101 batches, one more than the page shows.
  const older = Array.from({ length: 99 }, (_, at) => ({
    batch_id: `b${at}`,
    days: 1,
    created_at: '2025-01-01 12:00:00Z',
  }));
  // One hour later than the closure, but written with a space instead of "T". Compared as plain
  // text it would sort before the closure, because a space comes before "T".
  const sanction = { batch_id: 'sancion', days: -5, reason_code: 'PENALTY', created_at: '2025-03-09 13:00:00Z' };
  await renderScreen(<MembershipAdjustmentBatchesPage />, {
    rows: { membershipAdjustments: [...older, ...closure, sanction] },
    grants: { members: 'on', 'members.adjustments': 'on' },
  });
  await expect.element(batches.first()).toHaveTextContent(/^−5 días · Sanción por reglamento1 socio\d/);
  await expect
    .element(batches.nth(1))
    .toHaveTextContent('12 socios · 3 ya deshechosCerrado del 01/03/2025 al 03/03/2025');
  expect(batches.elements()).toHaveLength(100);
  // The grants above open the page but don't include the right to revert a batch.
  expect(page.getByRole('button', { name: 'Deshacer' }).query()).toBeNull();
});

test('an undo shows its progress, says where it broke off, and starts again from the beginning with new keys', async () => {
  const slow = deferred();
  const requests = installFakeServer({
    // The first page has no cursor and leaves 7 pending; the second waits for the test and then
    // loses its answer.
    [post('/batches/cierre/revert')]: ({ body }) =>
      body.cursor ? slow.promise.then(lostAnswer) : revertedFor(['ana', 'eva'], { pending: 7, nextCursor: 'p2' }),
  });
  const resyncs = watchResyncs();
  await renderScreen(<MembershipAdjustmentBatchesPage />, { rows: { membershipAdjustments: closure } });
  async function undo() {
    await batches.getByRole('button', { name: 'Deshacer' }).click();
    await expectText('Se les quitarán 3 días a 9 socios.');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Deshacer' }).click();
  }
  await undo();
  await expectText('Deshaciendo… 2 de 9');
  expect(resyncs()).toEqual([['ana', 'eva']]);
  slow.resolve();
  await expectText('Se deshicieron 2 de 9.');
  await expectText('Se interrumpió la conexión con el servidor.');

  await undo();
  // The second attempt starts without a cursor instead of resuming at "p2".
  await expect.poll(() => requests.map(({ body }) => body.cursor)).toEqual([undefined, 'p2', undefined, 'p2']);
  // Four requests, four keys: the retry doesn't reuse a key even where it repeats a cursor.
  expect(new Set(requests.map(({ key }) => key)).size).toBe(4);
});

test('a history that cannot be read does not look empty', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<MembershipAdjustmentBatchesPage />, { unreadable: ['membershipAdjustments'] });
  await expectText('Esto NO significa que no se hayan otorgado días.');
});
