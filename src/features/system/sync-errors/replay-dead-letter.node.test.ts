/** Refused changes, sent again from the real replica to the test backend. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { camelizeRow } from '@/common/powersync/rows';
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { suppliers } from '@main/powersync/tables/products.tables';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import type { RunningService } from '../../../../service/start';
import { openTestDesk, signInAs, soon, startTestService } from '../../../../service/testing/test-desk';
import { discardDeadLetter, retryDeadLetter, type DeadLetter } from './replay-dead-letter';

/**
 * A signed-in desk whose first sync has arrived, seen by the one row in GYMS. Its replica is
 * registered as the adapter of the whole module, so retryDeadLetter and discardDeadLetter work on
 * the desk opened last.
 */
async function openSyncedDesk(service: RunningService) {
  const desk = openTestDesk(service);
  const { token } = await signInAs(service, 'owner');
  await desk.connect(token);
  await soon(async () => expect(await desk.rows('SELECT id FROM GYMS')).toHaveLength(1));
  // Only the two calls that these tests need; the cast below hides that the rest is absent.
  const adapter: Pick<PowerSyncAdapter, 'query' | 'executeBatch'> = {
    query: (sql, params) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  };
  registerReplicaAdapter(adapter as PowerSyncAdapter);
  const letters = async () =>
    (await desk.rows('SELECT * FROM upload_dead_letters ORDER BY created_at')).map((row) =>
      camelizeRow<DeadLetter>(row),
    );
  return {
    ...desk,
    letters,
    /** One transaction, of which the server refuses the call of this route. */
    async writeRefused(route: string, ...statements: SqlStatement[]): Promise<DeadLetter> {
      // The letters are sorted by creation, so the new one stands at the index that equals the
      // earlier count.
      const before = (await letters()).length;
      // Must be set before the write, since the upload may start at once.
      service.next({ route, refuse: 409 });
      await desk.write(...statements);
      return soon(async () => {
        const all = await letters();
        expect(all).toHaveLength(before + 1);
        return all[before]!;
      });
    },
  };
}

/**
 * Matches a refusal meant for the user by a part of its message, as the advice after it is long.
 */
const refusal = (text: string) => ({ error: { isForUser: true, message: expect.stringContaining(text) } });

const supplier = (id: string, name: string) => buildInsert('suppliers', { id, name, createdAt: 'x', updatedAt: 'x' });

test('a refused transaction reaches the server whole at the next try, also when its beginning had been accepted', async () => {
  const service = await startTestService();
  const desk = await openSyncedDesk(service);
  const [a, b] = [randomUUID(), randomUUID()];
  const onServer = () => service.store.all('SELECT name, notes FROM suppliers ORDER BY name');
  await desk.write(supplier(a, 'Aguas del Valle'));
  await soon(() => expect(onServer()).toHaveLength(1));
  // The server takes the first update and refuses the creation of b. At the retry the split falls
  // on that PUT: the update of a counts as accepted, and the PUT and the last update as unsent.
  const letter = await desk.writeRefused(
    'POST /suppliers',
    buildUpdate(suppliers, a, { notes: 'Entrega los lunes' }),
    supplier(b, 'Barras Norte'),
    buildUpdate(suppliers, b, { notes: 'Entrega los martes' }),
  );
  expect(onServer()).toEqual([{ name: 'Aguas del Valle', notes: 'Entrega los lunes' }]);
  // Waits until the replica has dropped b, as the server never had it. The retry must then bring
  // it back by itself: the check notes the row of the PUT first, so the update after it finds a
  // row to change.
  await soon(async () => expect(await desk.rows('SELECT name FROM suppliers')).toHaveLength(1));

  // All three operations are written again, also the accepted one. That one changes nothing now,
  // which is no reason to refuse, because only the unsent part is checked.
  await retryDeadLetter(letter);
  expect(await desk.letters()).toMatchObject([{ status: 'retried', retriedAt: expect.stringMatching(/Z$/) }]);
  await soon(() => expect(onServer()[1]).toEqual({ name: 'Barras Norte', notes: 'Entrega los martes' }));
});

test('what would upload nothing is not taken for sent', async () => {
  const service = await startTestService();
  const desk = await openSyncedDesk(service);
  const [a, b] = [randomUUID(), randomUUID()];
  await desk.write(supplier(a, 'Aguas del Valle'), supplier(b, 'Barras Norte'));
  await soon(() => expect(service.store.all('SELECT id FROM suppliers')).toHaveLength(2));
  const renamed = await desk.writeRefused('PATCH /suppliers/:id', buildUpdate(suppliers, a, { name: 'Aguas' }));
  const deleted = await desk.writeRefused('DELETE /suppliers/:id', buildDelete('suppliers', b));
  // The refused deletion has been undone by the sync, so both rows are there again before the
  // connection is cut.
  await soon(async () => expect(await desk.rows('SELECT id FROM suppliers')).toHaveLength(2));

  // Away from the server the replica keeps what was written last.
  service.set({ restUp: false, syncUp: false });
  // Puts the replica in the state that both letters ask for: a already has the new name and b is
  // gone. Writing that again would upload nothing.
  await desk.write(buildUpdate(suppliers, a, { name: 'Aguas' }), buildDelete('suppliers', b));
  expect(await retryDeadLetter(renamed)).toMatchObject(refusal('ya muestra esos datos'));
  expect(await retryDeadLetter(deleted)).toMatchObject(refusal('ya no está en esta computadora'));
  // The reason is returned before the statement that marks a letter as retried is written, so both
  // can still be retried or discarded.
  expect((await desk.letters()).map(({ status }) => status)).toEqual(['pending', 'pending']);

  await discardDeadLetter(renamed);
  // Discarding only sets the status and the deletion time; the row stays in the table, and this
  // query doesn't filter it out. The empty object stands for the other letter, whatever it holds.
  expect(await desk.letters()).toMatchObject([{ status: 'discarded', deletedAt: expect.any(String) }, {}]);
});

test('what another version wrote is sent without the columns and tables that this one lacks', async () => {
  const service = await startTestService();
  const desk = await openSyncedDesk(service);
  const id = randomUUID();
  await desk.write(supplier(id, 'Aguas del Valle'));
  await soon(() => expect(service.store.all('SELECT id FROM suppliers')).toHaveLength(1));
  const letter = await desk.writeRefused('PATCH /suppliers/:id', buildUpdate(suppliers, id, { notes: 'Lunes' }));
  await soon(async () => expect(await desk.rows('SELECT notes FROM suppliers')).toEqual([{ notes: null }]));
  // Keeps the id and the refused operation of the real letter, so that the outcome is marked on a
  // row that exists.
  const withOps = (...ops: object[]): DeadLetter => ({ ...letter, opsJson: JSON.stringify(ops) });
  // Without fax only bookkeeping columns remain, which don't count as a change. Before the
  // filtering fax does count, and that is why the answer speaks of the version and not of an empty
  // transaction.
  const faxOnly = { table: 'suppliers', op: 'PATCH', id, opData: { fax: '55', updated_at: 'x', is_synced: 0 } };
  const gone = { table: 'supplier_faxes', op: 'PUT', id, opData: { fax: '55' } };
  // A column that has become the server's is no different.
  const serverOwned = { table: 'suppliers', op: 'PATCH', id, opData: { user_id: 'u' } };

  const nothingLeft = await retryDeadLetter(withOps(faxOnly, gone, serverOwned));
  expect(nothingLeft).toMatchObject(refusal('Esta versión de Nubo Desk no tiene esos datos'));
  expect(await desk.letters()).toMatchObject([{ status: 'pending' }]);

  const update = { ...faxOnly, opData: { ...faxOnly.opData, notes: 'Lunes' } };
  // The operation on the unknown table is dropped and fax is cut from the update, but notes
  // remains, and that is enough to send.
  expect(await retryDeadLetter(withOps(gone, update))).toMatchObject({ success: true });
  await soon(() => expect(service.store.all('SELECT notes FROM suppliers')).toEqual([{ notes: 'Lunes' }]));
  expect(await desk.letters()).toMatchObject([{ status: 'retried' }]);
});

// Each case fails at another step: reading the JSON, the check for a list, the search for a real
// change, and the check of table and column names. Names need it because they become part of the
// SQL text, whereas values are bound as parameters.
test.each([
  ['damaged text', '[{', 'ops_json corrupto'],
  ['no list', '{}', 'se esperaba un arreglo'],
  ['only empty updates', '[{"table":"suppliers","op":"PATCH","id":"a","opData":{}}]', 'operaciones reproducibles'],
  ['a forged table', '[{"table":"a\\" SET x","op":"DELETE","id":"a","opData":null}]', 'Identificador SQL inválido'],
  ['a forged column', '[{"table":"a","op":"PUT","id":"a","opData":{"b\\")--":1}}]', 'Identificador SQL inválido'],
])('%s is refused before anything is read or written', async (_, opsJson, reason) => {
  const unreachable = () => expect.unreachable('The replica was used');
  registerReplicaAdapter({ query: unreachable, executeBatch: unreachable } as unknown as PowerSyncAdapter);
  // The letter has no table, type or row id, so no operation matches the refused one and the whole
  // list counts as unsent.
  expect(await retryDeadLetter({ opsJson } as DeadLetter)).toMatchObject(refusal(reason));
});

test('a value that the replica holds in another form is nothing to send', async () => {
  const replica = createMemoryReplica();
  replica.put('gym_challenges', {
    id: 'c',
    ends_at: '2026-03-31 00:00:00Z',
    prizes: '[{"rank": 1, "label": "Termo"}]',
  });
  // The same instant and the same prize as in the stored row, but with T and milliseconds in the
  // time, and other spacing and key order in the JSON. Compared as plain text, both columns would
  // seem changed, and the letter would be marked as sent without need.
  const opData = { ends_at: '2026-03-31T00:00:00.000Z', prizes: '[{"label":"Termo","rank":1}]' };
  const opsJson = JSON.stringify([{ table: 'gym_challenges', op: 'PATCH', id: 'c', opData }]);
  const letter = { id: 'l', tableName: 'gym_challenges', opType: 'PATCH', rowId: 'c', opsJson } as DeadLetter;
  registerReplicaAdapter(replica.adapter);
  expect(await retryDeadLetter(letter)).toMatchObject(refusal('ya muestra esos datos'));
});
