/** Orders written as the window writes them, uploaded by the real sync client to the service. */
import { expect, test, vi } from 'vitest';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { playTechnician } from '../../../../../../service/demo/technician-steps';
import { openTestDesk, signInAs, soon, startTestService } from '../../../../../../service/testing/test-desk';

// Their types need a window, which these tests have not.
const { maintenanceOrdersLocalService, closeWithExpense } = await vi.importActual<any>('./orders-local-service');
const { registerReplicaAdapter } = await vi.importActual<any>('@/common/replica/adapter');

/**
 * Starts a service and a desk, and routes the replica reads and writes of the code under test to
 * that desk. The desk is not connected yet: what a test writes before `desk.connect` waits there
 * for upload.
 */
async function openDesk() {
  const service = await startTestService();
  const desk = openTestDesk(service);
  registerReplicaAdapter({
    query: (sql: string, params: []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements: []) => desk.ask('db:powersync:execute-batch', statements),
  });
  const manager = await signInAs(service, 'manager');
  // Created on the service directly, so the orders that are uploaded later refer to a machine it
  // knows.
  await manager.call('POST /equipment', { id: MACHINE, name: 'Remo', category: 'CARDIO' });
  return { store: service.store, desk, manager };
}

/**
 * Fails the test on a refused answer. Awaiting the same promise twice doesn't write twice.
 */
const dataOf = async (answer: Promise<any>) => {
  expect(await answer).toMatchObject({ success: true });
  return (await answer).data;
};

test('an order that is requested, estimated and closed offline reaches the server whole, with one expense', async () => {
  const { store, desk, manager } = await openDesk();
  const { id } = await dataOf(maintenanceOrdersLocalService.create({ equipmentId: MACHINE, type: 'CORRECTIVE' }));
  await dataOf(maintenanceOrdersLocalService.setEstimate(id, 450.5));
  await dataOf(maintenanceOrdersLocalService.advance(id, 'IN_PROGRESS'));
  const target = { orderId: id, equipmentName: 'Remo', branchId: null };
  const closing = { targets: [target], amount: 500, resolutionNotes: 'Listo' };
  await dataOf(closeWithExpense(closing));
  // The first closing already made the order COMPLETED in the replica, so the repeat is refused
  // before anything has been uploaded.
  expect(await closeWithExpense(closing)).toMatchObject({ success: false });

  // Only now can the four waiting writes leave the desk.
  await desk.connect(manager.token);
  const uploaded = () =>
    store.get(
      `SELECT o.status, o.completed_by, c.cost, e.status AS expense, e.amount,
         (SELECT group_concat(kind) FROM (SELECT kind FROM maintenance_order_events WHERE order_id = o.id ORDER BY created_at))
           AS log
       FROM maintenance_orders o JOIN maintenance_order_costs c ON c.id = o.id LEFT JOIN "EXPENSES" e ON e.id = o.expense_id
       WHERE o.id = ?`,
      id,
    );
  // The final 500 has replaced the estimate of 450.5, and with a single order it is also the whole
  // expense. The window writes no events: the log is read from the service's store and has one
  // entry for each write, in order.
  await soon(() =>
    expect(uploaded()).toEqual({
      status: 'COMPLETED',
      completed_by: 'STAFF',
      cost: 500,
      expense: 'PENDING',
      amount: 500,
      log: 'CREATED,ESTIMATE,STARTED,COMPLETED',
    }),
  );
  expect(await desk.rows('SELECT error_message FROM upload_dead_letters')).toEqual([]);
  // Counts the whole table, so an expense left by the refused second closing would show up here.
  expect(store.get('SELECT count(*) AS n FROM "EXPENSES"')).toEqual({ n: 1 });
});

test("the offline change of technician empties the former one's answers; choosing the same one again keeps theirs", async () => {
  const { store, desk, manager } = await openDesk();
  // Inserted straight into the service's store, so both technicians exist before the order names
  // the first one.
  const [before, after] = store.transaction(() =>
    ['Arturo', 'Silvia'].map((name) =>
      store.insert(maintenanceProviders, { gym_id: gymOf(store), name, phone: '4420000000', user_id: manager.userId }),
    ),
  );
  const id = crypto.randomUUID();
  const requestedAt = '2026-03-09T18:00:00Z';
  const order = { id, equipmentId: MACHINE, providerId: before, type: 'CORRECTIVE', requestedAt };
  await manager.call('POST /maintenance-orders', order);
  playTechnician(store, id, 'accept');
  await desk.connect(manager.token);
  const stored = async () => (await desk.rows('SELECT provider_id, accepted_at FROM maintenance_orders'))[0];
  // The replica must hold the acceptance before the technician is changed, or there would be
  // nothing for `assign` to empty.
  await soon(async () => expect(await stored()).toEqual({ provider_id: before, accepted_at: expect.any(String) }));

  await dataOf(maintenanceOrdersLocalService.assign(id, after));
  // Checked at once, without `soon`: the local write itself has to empty the answer, not the row
  // that comes back from the server.
  expect(await stored()).toEqual({ provider_id: after, accepted_at: null });
  const log = () =>
    store
      .all('SELECT kind FROM maintenance_order_events WHERE order_id = ? ORDER BY created_at', id)
      .map((row) => row.kind);
  // The service must have the new technician before the next step accepts. Otherwise that
  // acceptance could be recorded ahead of the change and be emptied by it.
  await soon(() => expect(log()).toEqual(['CREATED', 'ASSIGNED', 'ACCEPTED', 'ASSIGNED']));
  playTechnician(store, id, 'accept');
  const accepted = { provider_id: after, accepted_at: expect.any(String) };
  await soon(async () => expect(await stored()).toEqual(accepted));
  // `assign` finds the same technician stored and returns without writing, so the acceptance just
  // received survives.
  await dataOf(maintenanceOrdersLocalService.assign(id, after));
  expect(await stored()).toEqual(accepted);
  expect(await desk.rows('SELECT error_message FROM upload_dead_letters')).toEqual([]);
  expect(store.all('SELECT reason FROM _drops')).toEqual([]);
});

const gymOf = (store: any): string => store.get('SELECT id FROM "GYMS"').id;
/**
 * Used only inside functions that run after the module has loaded, so it may stand below them.
 */
const MACHINE = '6f1f7a34-2f0e-4a53-9d0b-1f9a5a1f0c11';
