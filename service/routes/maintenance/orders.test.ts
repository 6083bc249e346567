/*
 * Runs maintenance orders through requests and simulated technician steps, and checks who may
 * close, confirm, reopen or reassign them and what reaches the books. The tests share one gym, one
 * open cash drawer and two technicians, all set up as the module loads. A test gets its own orders
 * from the helper, which returns functions tied to one order id: some send requests, some play the
 * technician straight on the store, others read the stored rows. Because the drawer keeps its
 * total between tests, cash checks compare it with a figure read just before the payment.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { cashRegisterSessions, expenses } from '@main/powersync/tables/cash.tables';
import {
  equipment,
  maintenanceOrderCosts,
  maintenanceOrders,
  maintenanceProviders,
} from '@main/powersync/tables/maintenance.tables';
import { playTechnician, type TechnicianStep } from '../../demo/technician-steps';
import { drawerBody, now } from '../../testing/request-bodies';
import type { SignedIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants, dropsOf } = await startTestGym();
const [owner, manager] = [as('owner'), as('manager')];
const { gym_id } = store.get<{ gym_id: string }>('SELECT id AS gym_id FROM "GYMS"')!;

/**
 * Cash bodies below name this session by its id, so it has to be opened before the tests run.
 */
const drawer = drawerBody(manager, 5000);
await manager.call('POST /cash-register-sessions/open', drawer);
/**
 * A running total over the whole module. Tests take the difference between two readings, never the
 * bare figure.
 */
const takenOut = () => store.find(cashRegisterSessions, drawer.id)!.total_cash_out;

/**
 * Each technician gets a user of their own. The ids come back in the order of the names, so the
 * first serves new orders and the second is there to take one over.
 */
const [technician, other] = store.transaction(() =>
  ['Arturo', 'Silvia'].map((name) =>
    store.insert(maintenanceProviders, { gym_id, name, phone: '4420000000', user_id: withGrants('reception').userId }),
  ),
);

/**
 * A caller may choose the id, which the photo test needs because it uploads files for an order
 * before creating it. The machine goes straight into the store, while the order goes through the
 * route, so the 201 is checked for each test.
 */
async function order(id: string = randomUUID()) {
  const machine = store.transaction(() =>
    store.insert(equipment, { gym_id, branch_id: manager.branchId, name: `Caminadora ${id}`, category: 'CARDIO' }),
  );
  const body = { id, equipmentId: machine, providerId: technician, type: 'CORRECTIVE', requestedAt: now() };
  expect((await manager.call('POST /maintenance-orders', body)).status).toBe(201);
  return {
    id,
    // Sends as the manager unless a test names another user, which is how the checks on rights
    // reuse it.
    act: (step: string, sent: object = {}, user: SignedIn = manager) =>
      user.call(`POST /maintenance-orders/${id}/${step}`, sent),
    change: (sent: object) => manager.call(`PATCH /maintenance-orders/${id}`, sent),
    // Steps run synchronously in the given order and without a request. A step that the order's
    // state forbids throws here, so tests expect an exception and not a status.
    play: (...steps: TechnicianStep[]) => steps.forEach((step) => playTechnician(store, id, step)),
    // Reads the row anew at each call, so a test that compares before and after must keep the
    // earlier result in a variable.
    row: () => store.find(maintenanceOrders, id)!,
    cost: () => store.find(maintenanceOrderCosts, id)!.cost,
    kinds: () =>
      store
        .all('SELECT kind FROM maintenance_order_events WHERE order_id = ? ORDER BY created_at', id)
        .map(({ kind }) => kind),
  };
}

/**
 * Each call makes a new expense id. A repeated confirmation therefore cannot be refused merely for
 * reusing an expense; the refusal has to come from the order itself.
 */
const cash = (cost: number) => ({ payment: 'CASH', cost, sessionId: drawer.id, expenseId: randomUUID() });
const pending = (cost: number) => ({ payment: 'PENDING', cost, expenseId: randomUUID() });
/**
 * Orders that share one expense give one row because of DISTINCT, which the invoice test relies
 * on. Two separate expenses with equal status and amount would look like one as well.
 */
const expensesOf = (...orderIds: string[]) =>
  store.all(
    `SELECT DISTINCT e.status, e.amount FROM "EXPENSES" e JOIN maintenance_orders o ON o.expense_id = e.id
     WHERE o.id IN (${orderIds.map(() => '?').join()})`,
    ...orderIds,
  );

test('an order from the request to its payment; a second confirmation pays nothing', async () => {
  const { id, act, play, row, cost, kinds } = await order();
  // The agreed 1000, the reported 1200 and the confirmed 1100 differ on purpose of the checks:
  // each assertion shows which of the three figures was used.
  await manager.call(`PUT /maintenance-orders/${id}/cost`, { cost: 1000 });
  play('see', 'accept', 'start', 'hold');
  // The first answer settles the technician's request, so the second finds none open. Approval
  // does not end the hold: the hold columns stay filled until the technician resumes.
  expect((await act('hold-response', { decision: 'APPROVED' })).status).toBe(201);
  expect((await act('hold-response', { decision: 'APPROVED' })).body.code).toBe('SIN_PETICION');
  expect(row()).toMatchObject({ on_hold_at: expect.any(String), on_hold_reason: 'PARTS' });
  expect((await act('confirm', cash(1000))).body.code).toBe('SIN_TERMINAR');
  play('resume', 'comment', 'finish');
  expect((await manager.call(`GET /maintenance-orders/${id}/cobro`)).body).toEqual({
    agreedCost: 1000,
    reportedAmount: 1200,
  });

  // Read directly before the payment, since other tests take cash from the same drawer.
  const before = takenOut()!;
  expect((await act('confirm', { ...cash(1100), notes: 'A Arturo' })).status).toBe(201);
  // Repeats the confirmation once as cash and once as pending by another user. Had either gone
  // through, the drawer would differ by 2200 or the order would carry another expense.
  const answers = [await act('confirm', cash(1100)), await act('confirm', pending(1100), owner)];
  expect(answers.map(({ status, body }) => [status, body.code])).toEqual(Array(2).fill([409, 'YA_REVISADA']));
  expect([takenOut()! - before, cost(), expensesOf(id)]).toEqual([1100, 1100, [{ status: 'PAID', amount: 1100 }]]);
  // The refused calls leave no trace: the second hold answer, the early confirmation and both
  // repetitions add no event to this list.
  expect(kinds()).toEqual(
    'CREATED ASSIGNED ESTIMATE SEEN ACCEPTED STARTED ON_HOLD HOLD_APPROVED RESUMED COMMENT COMPLETED CONFIRMED'.split(
      ' ',
    ),
  );
  // The public part of the events must not give away amounts, whether agreed, reported or paid.
  const told = store.all('SELECT data_public FROM maintenance_order_events WHERE order_id = ?', id);
  expect(JSON.stringify(told)).not.toMatch(/1000|1100|1200|1850/);
});

test('finished work is sent back until somebody has reviewed it; one that was paid meanwhile stays closed', async () => {
  const { id, act, play, row } = await order();
  // The reason stays the same in each attempt, so the answers differ only by the order's state and
  // the user.
  const reopen = (user = manager) => act('reopen', { reason: 'Sigue patinando' }, user);
  expect((await reopen()).body.code).toBe('SIN_TERMINAR');
  play('finish');
  expect((await reopen(withGrants('members'))).status).toBe(403);
  expect((await reopen(as('cashier'))).status).toBe(201);
  // Reopening empties the completion columns as well as changing the status, and the technician
  // can then finish a second time.
  expect(row()).toMatchObject({ status: 'IN_PROGRESS', completed_at: null, reviewed_at: null, completed_by: null });
  play('finish');
  await act('confirm', pending(300));
  // Keeps the whole row, so that the comparison at the end proves the refused reopening touched no
  // column.
  const paid = row();
  expect(await reopen()).toMatchObject({
    status: 409,
    body: { code: 'YA_REVISADA', message: expect.stringMatching(/ya no se puede reabrir/) },
  });
  expect([row(), expensesOf(id)]).toEqual([paid, [{ status: 'PENDING', amount: 300 }]]);
});

test('a desk that closed the order offline comes too late: its expense is withdrawn, its repetition changes nothing', async () => {
  const expense = () => ({
    id: randomUUID(),
    concept: 'Mantenimiento',
    amount: 500,
    category: 'MAINTENANCE',
    date: now().slice(0, 10),
  });
  const { act, play, change, row, cost } = await order();
  // Two expenses for one order stand for two closings that compete. Both must be stored before a
  // closing can name them.
  const [first, second] = [expense(), expense()];
  for (const body of [first, second]) await manager.call('POST /expenses', body);

  // Sending the identical closing twice succeeds both times and keeps the first expense, so an
  // upload that is repeated does no harm.
  const closing = { status: 'COMPLETED', completedAt: now(), expenseId: first.id, cost: 500 };
  expect([(await change(closing)).status, (await change(closing)).status]).toEqual([200, 200]);
  expect(row()).toMatchObject({ completed_by: 'STAFF', reviewed_at: expect.any(String), expense_id: first.id });
  // Another expense on a closed order is a conflict. The order keeps its cost of 500 and its first
  // expense, and the second expense ends as CANCELLED and not as an open debt.
  const answer = await change({ status: 'COMPLETED', completedAt: '2027-01-01T00:00:00Z', expenseId: second.id });
  expect(answer).toMatchObject({ status: 409 });
  expect([first, second].map(({ id }) => store.find(expenses, id)!.status)).toEqual(['PENDING', 'CANCELLED']);
  expect([cost(), row().expense_id]).toEqual([500, first.id]);
  // A closing by staff already counts as reviewed, so there is nothing left to confirm, and the
  // technician can no longer finish it either.
  expect((await act('confirm', cash(500))).body.code).toBe('YA_REVISADA');
  expect(() => play('finish')).toThrow('COMPLETED');
});

test('work that was closed offline is uploaded under the next user, whose right is missing: its expense stays with it', async () => {
  const { id, row } = await order();
  const expense = { id: randomUUID(), concept: 'Remo', amount: 80, category: 'MAINTENANCE', date: now().slice(0, 10) };
  await manager.call('POST /expenses', expense);
  // A user without any grants. The bare closing is refused with 403, but the one that carries an
  // expense is accepted, because that expense is already in the books and would otherwise belong
  // to no order.
  const next = withGrants();
  const send = (changes: object) => next.call(`PATCH /maintenance-orders/${id}`, changes);
  expect((await send({ status: 'COMPLETED', completedAt: now() })).status).toBe(403);
  expect((await send({ status: 'COMPLETED', completedAt: now(), expenseId: expense.id, cost: 80 })).status).toBe(200);
  expect(row()).toMatchObject({ status: 'COMPLETED', expense_id: expense.id });
  expect(dropsOf(id)).toEqual(['ACCESS_ACTION_UNAUTHORIZED']);
});

test('an expense that was paid before its closing came too late is the payment of the order, also once reopened', async () => {
  const { id, act, play, change } = await order();
  const expense = { id: randomUUID(), concept: 'Remo', amount: 80, category: 'MAINTENANCE', date: now().slice(0, 10) };
  await manager.call('POST /expenses', expense);
  // The expense has to be approved and paid before the late closing arrives. An unpaid one would
  // be withdrawn, as in the test of the offline desk.
  await owner.call(`POST /expenses/${expense.id}/approve`, {});
  await owner.call(`POST /expenses/${expense.id}/mark-paid`, { paymentMethod: 'TRANSFER', date: expense.date });
  play('finish');
  // The closing is refused, yet its paid expense is tied to the order. That is why the cash
  // confirmation that follows is turned down: the order would be paid twice.
  expect((await change({ status: 'COMPLETED', completedAt: now(), expenseId: expense.id })).status).toBe(409);
  expect((await act('confirm', cash(80))).body.code).toBe('ORDEN_CON_GASTO');

  await act('reopen', { reason: 'Sigue patinando' });
  // Same details under a new id, so the store sees a second expense. Reopening did not loosen the
  // first one, and this one is cancelled.
  const late = { ...expense, id: randomUUID() };
  await manager.call('POST /expenses', late);
  expect((await change({ status: 'COMPLETED', expenseId: late.id, cost: 80 })).body.code).toBe('ORDEN_CON_GASTO');
  play('finish');
  expect((await act('confirm', cash(80))).body.code).toBe('ORDEN_CON_GASTO');
  // With the payment already made, the review can only be recorded without a new one.
  expect((await act('confirm', { payment: 'NONE' })).status).toBe(201);
  expect([expensesOf(id), store.find(expenses, late.id)!.status]).toEqual([
    [{ status: 'PAID', amount: 80 }],
    'CANCELLED',
  ]);
});

test('one invoice closes open orders and confirms finished ones, all or none of them, and once', async () => {
  // One order for each state an invoice can meet: not finished, finished but not reviewed, and
  // already reviewed.
  const [open, finished, paid] = [await order(), await order(), await order()];
  finished.play('finish');
  paid.play('finish');
  await paid.act('confirm', pending(50));
  // Builds a new expense id at each call, so a test that wants to repeat an invoice must send the
  // same body object again.
  const bill = (orders: { id: string }[], more: object = {}) => ({
    orderIds: orders.map(({ id }) => id),
    amount: 900,
    payment: 'CASH',
    sessionId: drawer.id,
    expenseId: randomUUID(),
    ...more,
  });
  const send = (body: object) => manager.call('POST /maintenance-orders/close-batch', body);
  const before = takenOut()!;
  expect(await send(bill([open, paid]))).toMatchObject({
    status: 409,
    body: { message: expect.stringContaining(paid.id) },
  });
  expect((await send(bill([open], { amount: 99_999 }))).status).toBe(409);
  // Neither refused invoice left anything behind: the open order was not closed and the drawer did
  // not move.
  expect([open.row().status, takenOut()]).toEqual(['REQUESTED', before]);

  // The technician's completion time must survive the invoice, which only adds the review to a
  // finished order.
  const { completed_at } = finished.row();
  const body = bill([open, finished], { notes: 'Servicio general' });
  expect((await send(body)).body).toEqual({ cerradas: [open.id], confirmadas: [finished.id] });
  // The same expense id with 901 in place of 900 is recognised as the invoice already stored, and
  // the new amount is not taken over.
  expect((await send({ ...body, amount: 901 })).body.code).toBe('FACTURA_YA_REGISTRADA');
  expect(expensesOf(open.id, finished.id)).toEqual([{ status: 'PAID', amount: 900 }]);
  // The 900 leaves the drawer once and is not divided: both orders keep a null cost and share the
  // expense.
  expect([takenOut()! - before, open.cost(), finished.cost()]).toEqual([900, null, null]);
  expect(finished.row()).toMatchObject({ completed_at, completed_by: 'PROVIDER', reviewed_at: expect.any(String) });
  expect(open.row()).toMatchObject({ completed_by: 'STAFF', resolution_notes: 'Servicio general' });
});

test('a new technician gets the order without the answers of the one before, also once the work has begun', async () => {
  const { play, change, row, kinds } = await order();
  play('accept', 'hold');
  // The answers belonged to the technician who gave them, so changing the provider clears them,
  // the hold included.
  await change({ providerId: other });
  expect(row()).toMatchObject({
    provider_id: other,
    seen_at: null,
    accepted_at: null,
    scheduled_for: null,
    on_hold_at: null,
  });
  // Declining leaves the order without a provider, ready to be assigned again.
  play('decline');
  expect(row().provider_id).toBeNull();
  expect(kinds().slice(-3)).toEqual(['ON_HOLD', 'ASSIGNED', 'DECLINED']);

  // Finishing and reopening leaves work in progress with a reported amount, the state in which a
  // takeover must also drop the first technician's report.
  const begun = await order();
  begun.play('finish');
  await begun.act('reopen', { reason: 'Sigue patinando' });
  await begun.change({ providerId: other });
  const reported = () => store.find(maintenanceOrderCosts, begun.id)!.reported_amount;
  expect([reported(), begun.row().reported_note]).toEqual([null, null]);
  // The new technician accepts although the work has begun. A second acceptance throws, because
  // the first one now stands.
  begun.play('accept');
  expect(() => begun.play('accept')).toThrow('IN_PROGRESS');
  begun.play('finish');
  expect(begun.row()).toMatchObject({ status: 'COMPLETED', accepted_at: expect.any(String) });
  expect(reported()).toBe(1200);
});

test('photos are stored before their order exists, and only those of the order can be attached', async () => {
  const id = randomUUID();
  // Asks for an upload address and then really puts the file there, so a later refusal cannot be
  // due to a file that was never stored.
  const photo = async (orderId: string) => {
    const sent = { orderId, mimeType: 'image/png' };
    const { body } = await manager.call('POST /maintenance-orders/attachments/upload-url', sent);
    await fetch(body.uploadUrl, { method: 'PUT', body: 'png', headers: { 'Content-Type': 'image/png' } });
    return { r2Key: body.r2Key, mimeType: 'image/png' };
  };
  // The foreign photo is stored as well, but under another order id, which leaves ownership as the
  // only difference between the two.
  const [own, foreign] = [await photo(id), await photo(randomUUID())];
  const { act } = await order(id);
  const attach = (file: object) =>
    manager.call('POST /maintenance-order-attachments', {
      id: randomUUID(),
      orderId: id,
      uploadedByKind: 'STAFF',
      ...file,
    });
  const attached = await attach(own);
  expect([attached.status, (await attach(foreign)).status]).toEqual([201, 400]);
  // Changing the key of an accepted attachment is checked like a new one; otherwise a foreign
  // photo could get in by an update.
  const moved = { r2Key: foreign.r2Key };
  expect((await manager.call(`PATCH /maintenance-order-attachments/${attached.body.id}`, moved)).status).toBe(400);
  expect((await act('comments', { fotos: [foreign] })).status).toBe(400);
  // A comment may consist of photos alone, but a text that is sent must not be blank, even with a
  // valid photo beside it.
  expect((await act('comments', { body: ' ', fotos: [own] })).status).toBe(400);
  expect((await act('comments', { fotos: [own] })).status).toBe(201);
});

/**
 * These users split the rights: one may review but not pay, one may pay but not review, and one
 * may only look.
 */
const reviewer = withGrants('reception', 'reception.expenses', 'reception.expenses.review_maintenance');
const payer = withGrants('reception', 'reception.expenses', 'reception.expenses.pay_maintenance');
const viewer = withGrants('resources.maintenance', 'resources.maintenance.orders');

// The bodies are functions, so each case builds its own, with a new expense id, when it runs.
test.for<[who: string, user: SignedIn, sent: () => object, status: number]>([
  ['who only reviews leaves it pending', reviewer, () => pending(10), 201],
  ['who only reviews takes no cash', reviewer, () => cash(10), 403],
  ['who only pays takes cash', payer, () => cash(10), 201],
  ['who only pays closes nothing without an expense', payer, () => ({ payment: 'NONE' }), 403],
  ['who only looks confirms nothing', viewer, () => pending(10), 403],
])('%s', async ([, user, sent, status]) => {
  const { act, play } = await order();
  play('finish');
  expect((await act('confirm', sent(), user)).status).toBe(status);
});
