/** Orders written as the window writes them, uploaded by the real sync client to the service. */
import { expect, test, vi } from 'vitest';
import { openTestDesk, signInAs, soon, startTestService } from '../../../../../../service/testing/test-desk';

// Their types need a window, which these tests have not.
const { maintenanceOrdersLocalService, closeWithExpense } = await vi.importActual<any>('./orders-local-service');
const { registerReplicaAdapter } = await vi.importActual<any>('@/common/replica/adapter');

test('an order that is requested, estimated and closed offline reaches the server whole, with one expense', async () => {
  const service = await startTestService();
  const { store } = service;
  const desk = openTestDesk(service);
  registerReplicaAdapter({
    query: (sql: string, params: []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements: []) => desk.ask('db:powersync:execute-batch', statements),
  });
  const manager = await signInAs(service, 'manager');
  await manager.call('POST /equipment', { id: MACHINE, name: 'Remo', category: 'CARDIO' });

  const dataOf = async (answer: Promise<any>) => {
    expect(await answer).toMatchObject({ success: true });
    return (await answer).data;
  };
  const { id } = await dataOf(maintenanceOrdersLocalService.create({ equipmentId: MACHINE, type: 'CORRECTIVE' }));
  await dataOf(maintenanceOrdersLocalService.setEstimate(id, 450.5));
  await dataOf(maintenanceOrdersLocalService.advance(id, 'IN_PROGRESS'));
  const target = { orderId: id, equipmentName: 'Remo', branchId: null };
  const closing = { targets: [target], amount: 500, resolutionNotes: 'Listo' };
  await dataOf(closeWithExpense(closing));
  expect(await closeWithExpense(closing)).toMatchObject({ success: false });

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
  expect(store.get('SELECT count(*) AS n FROM "EXPENSES"')).toEqual({ n: 1 });
});

const MACHINE = '6f1f7a34-2f0e-4a53-9d0b-1f9a5a1f0c11';
