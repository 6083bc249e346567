/*
 * Takes one recipient through adding, pausing, removal and adding again, each step building on the
 * row the last one left.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const PATH = '/branch-notification-recipients';

test('an address is listed once for a branch, and can come back after its removal', async () => {
  const recipient = { branchId: owner.branchId, email: 'contador@despacho.example', reportTypes: ['CASH_CUT'] };
  expect((await as('cashier').call(`POST ${PATH}`, recipient)).status).toBe(403);
  const { id } = (await owner.call(`POST ${PATH}`, recipient)).body;
  // Differs from the first address by its capital C alone.
  expect((await owner.call(`POST ${PATH}`, { ...recipient, email: 'Contador@despacho.example' })).status).toBe(409);

  expect((await owner.call(`PATCH ${PATH}/${id}`, { reportTypes: [] })).status).toBe(400);
  await owner.call(`PATCH ${PATH}/${id}`, { isActive: false });
  // The refused empty list left the report types as they were, and the pause changed nothing but
  // is_active.
  expect(store.get('SELECT report_types, is_active FROM "BRANCH_NOTIFICATION_RECIPIENTS" WHERE id = ?', id)).toEqual({
    report_types: '["CASH_CUT"]',
    is_active: 0,
  });

  await owner.call(`DELETE ${PATH}/${id}`);
  // The same body that met a 409 above is accepted now that the row is deleted.
  expect((await owner.call(`POST ${PATH}`, recipient)).status).toBe(201);
});
