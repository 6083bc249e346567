/*
 * Drives the expense and policy routes as users with different rights, then compares the answers
 * with the stored rows, the history and the cash taken from a drawer. The store is shared by the
 * tests, so each makes its own expenses and drawers under fresh ids. The helpers create an
 * expense, open a drawer and act on an expense; most of them act as the manager.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { cashRegisterSessions, expenses } from '@main/powersync/tables/cash.tables';
import { drawerBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const [manager, cashier] = [as('manager'), as('cashier')];
const [DAY, PAY_DAY] = ['2026-03-02', '2026-03-09'];

const expenseBody = (more: object = {}) => ({
  id: randomUUID(),
  branchId: manager.branchId,
  concept: 'Garrafones',
  amount: 120.5,
  category: 'OTHERS',
  date: DAY,
  ...more,
});

const fromDrawer = (sessionId: string) => ({ expenseType: 'PETTY_CASH', sessionId, pettyCashCategory: 'SUPPLIES' });

/**
 * Checks the 201 itself, so a failed setup shows here and not in a later assertion.
 */
async function created(more: object = {}) {
  const body = expenseBody(more);
  expect((await manager.call('POST /expenses', body)).status).toBe(201);
  return body.id;
}

/** Of a new user each time, because a person has one open drawer. */
async function openDrawer(openingBalance = 500) {
  const owner = withGrants('sales.day_sales', 'sales.day_sales.open_session', 'sales.day_sales.close_session');
  const drawer = drawerBody(owner, openingBalance);
  await owner.call('POST /cash-register-sessions/open', drawer);
  return {
    id: drawer.id,
    // A function, because the total has to be read again after each step.
    cashOut: () => store.find(cashRegisterSessions, drawer.id)!.total_cash_out,
    close: () => owner.call(`POST /cash-register-sessions/${drawer.id}/close`, { actualClosingBalance: 0 }),
  };
}

const stored = (id: string) => store.find(expenses, id);
/**
 * One line per entry, in order of insertion. filter(Boolean) drops nulls and empty texts, so a
 * creation, which has no previous status, reads "CREATED APPROVED".
 */
const historyOf = (id: string) =>
  store
    .all(
      'SELECT action, previous_status, new_status, comments FROM "EXPENSE_HISTORY" WHERE expense_id = ? ORDER BY rowid',
      id,
    )
    .map((entry) => Object.values(entry).filter(Boolean).join(' '));
const act = (id: string, action: string, body: object = {}) => manager.call(`POST /expenses/${id}/${action}`, body);
/**
 * The null reference is deliberate: it must clear a reference that was stored earlier. BY_TRANSFER
 * leaves it out, which must keep it.
 */
const inCash = (sessionId: string) => ({ paymentMethod: 'CASH', sessionId, paymentReference: null, date: PAY_DAY });
const BY_TRANSFER = { paymentMethod: 'TRANSFER', date: PAY_DAY };

test('petty cash leaves the drawer once, also under a new key, and returns when it is cancelled', async () => {
  const drawer = await openDrawer();
  const body = expenseBody(fromDrawer(drawer.id));
  // The same body and id twice: both answers are 201, but the drawer total below is 120.5 and not
  // 241.
  for (let attempt = 0; attempt < 2; attempt++) expect((await cashier.call('POST /expenses', body)).status).toBe(201);
  expect(stored(body.id)).toMatchObject({ status: 'APPROVED', created_by: cashier.userId, payment_method: 'CASH' });
  expect(drawer.cashOut()).toBe(120.5);

  // The status is APPROVED, which would normally allow payment, so this 409 depends on the money
  // having left already.
  expect((await act(body.id, 'mark-paid', inCash(drawer.id))).status).toBe(409);
  expect((await as('owner').call(`DELETE /expenses/${body.id}`)).status).toBe(409);
  const movement = `/cash-register-transactions/${stored(body.id)!.transaction_id}`;
  // The drawer movement belongs to the expense, so it can't be changed or deleted by itself.
  // Otherwise the two amounts would disagree.
  expect((await as('support').call(`PATCH ${movement}`, { amount: 1 })).status).toBe(409);
  expect((await as('support').call(`DELETE ${movement}`)).status).toBe(409);
  expect(drawer.cashOut()).toBe(120.5);

  await act(body.id, 'cancel', { comments: 'mal capturado' });
  // A second cancellation must not return the money again. It leaves no history entry either, as
  // the list below shows.
  expect((await act(body.id, 'cancel')).status).toBe(409);
  expect(drawer.cashOut()).toBe(0);
  expect(historyOf(body.id)).toEqual(['CREATED APPROVED', 'CANCELLED APPROVED CANCELLED mal capturado']);
});

test('a drawer pays only what it holds, for its own branch and while it is open; its signed cut stays', async () => {
  const drawer = await openDrawer(200);
  const otherBranch = store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', manager.branchId)!.id;
  const isRefused = async (more: object) => {
    const body = expenseBody({ ...fromDrawer(drawer.id), amount: 1, ...more });
    const { status } = await manager.call('POST /expenses', body);
    // Also requires that no row is left. The drawer is asked after the row is created, so its
    // refusal has to undo the insert too.
    return [404, 409].includes(status) && !stored(body.id);
  };
  // One cent more than the 200 in the drawer, a branch that isn't the drawer's, and a session that
  // doesn't exist.
  for (const fault of [{ amount: 200.01 }, { branchId: otherBranch }, { sessionId: randomUUID() }])
    expect(await isRefused(fault)).toBe(true);
  // 150 leaves 50 in the drawer, so the next expense takes exactly the rest. Its cancellation
  // brings the total out from 200 back to 150.
  const first = await created({ ...fromDrawer(drawer.id), amount: 150, paidNow: true, paymentMethod: 'CASH' });
  await act(await created({ ...fromDrawer(drawer.id), amount: 50 }), 'cancel');

  await drawer.close();
  expect(await isRefused({})).toBe(true);
  // Returning the cash now would alter a drawer that has been counted and closed, so the expense
  // stays PAID and the total stays 150.
  expect((await act(first, 'cancel')).body.message).toContain('ya se cerró');
  expect([stored(first)!.status, drawer.cashOut()]).toEqual(['PAID', 150]);
});

test('a scheduled expense counts on the day of its payment; an approved one keeps its date and reference', async () => {
  const drawer = await openDrawer();
  const scheduled = await created({ dueDate: '2026-03-05', paymentMethod: 'CHECK', paymentReference: '0042' });
  // Paid without an approval, which is allowed because the expense has a due date. The cash
  // payment moves its date from DAY to PAY_DAY and clears the reference 0042.
  await cashier.call(`POST /expenses/${scheduled}/mark-paid`, inCash(drawer.id));
  expect(stored(scheduled)).toMatchObject({ status: 'PAID', date: PAY_DAY, payment_reference: null });

  const draft = await created({ paymentReference: 'R-1' });
  await act(draft, 'approve', { comments: 'va' });
  expect((await act(draft, 'reject')).status).toBe(409);
  await act(draft, 'mark-paid', BY_TRANSFER);
  // There is no due date, so the PAY_DAY sent with the transfer is ignored, and the omitted
  // reference leaves R-1 in place.
  expect(stored(draft)).toMatchObject({ date: DAY, payment_reference: 'R-1', approved_by: manager.userId });
  expect(historyOf(draft)).toEqual(['CREATED PENDING', 'APPROVED PENDING APPROVED va', 'PAID APPROVED PAID']);
  // Only the cash payment touched the drawer; the transfer of the same amount did not.
  expect(drawer.cashOut()).toBe(120.5);
});

test('an edit leaves alone the money that has left, and a rejected expense is neither edited nor paid', async () => {
  const patch = async (id: string, body: object) => (await manager.call(`PATCH /expenses/${id}`, body)).status;
  const id = await created({ paidNow: true, paymentMethod: 'CARD', invoiceNumber: 'A-1' });
  for (const money of [{ amount: 1 }, { date: PAY_DAY }, { paymentMethod: null }])
    expect(await patch(id, money)).toBe(409);
  // The amount equals the stored one, so only the invoice number counts as changed and the paid
  // expense accepts the edit. The second pass changes nothing, hence a single UPDATED entry.
  for (let attempt = 0; attempt < 2; attempt++) await patch(id, { amount: 120.5, invoiceNumber: null });
  expect([stored(id)!.invoice_number, historyOf(id)]).toEqual([null, ['CREATED PAID', 'UPDATED PAID PAID']]);

  const rejected = await created();
  await act(rejected, 'reject');
  expect([await patch(rejected, { amount: 1 }), (await act(rejected, 'mark-paid', BY_TRANSFER)).status]).toEqual([
    409, 409,
  ]);
});

test('an approval holds for the amount that was approved, and without one only a scheduled expense is paid', async () => {
  const id = await created();
  const change = async (body: object) => {
    expect((await manager.call(`PATCH /expenses/${id}`, body)).status).toBe(200);
    const { status, approved_by } = stored(id)!;
    return [status, approved_by];
  };
  await act(id, 'approve');
  expect(await change({ concept: 'Cables' })).toEqual(['APPROVED', manager.userId]);
  // Changing the concept kept the approval, but going from 120.5 to 650 ends it and clears the
  // approver. Payment is then refused until the new amount is approved.
  expect(await change({ amount: 650 })).toEqual(['PENDING', null]);
  expect((await act(id, 'mark-paid', BY_TRANSFER)).status).toBe(409);
  await act(id, 'approve');
  expect((await act(id, 'mark-paid', BY_TRANSFER)).status).toBe(201);
});

test.each([
  { status: 'PAID' },
  { paidAt: '2026-03-02T10:00:00.000Z' },
  { amount: 0 },
  { amount: 10.005 },
  { concept: '  ' },
  { date: '2026-03-02T10:00:00.000Z' },
  { sessionId: randomUUID() },
  { paidNow: true },
  { paidNow: true, paymentMethod: 'CARD', ...fromDrawer(randomUUID()) },
])('a new expense with %o is refused', async (fault) => {
  // All of these fail while the body is read, hence 400 and not the 404 or 409 of a later check.
  // The random session ids are therefore never looked up.
  expect((await manager.call('POST /expenses', expenseBody(fault))).status).toBe(400);
});

test('the right to settle is not the right to approve, edit or cancel, nor to record an expense as paid', async () => {
  const id = await created();
  // The cashier may create expenses, so this 403 comes from the extra right that createExpense
  // asks for when paidNow is set. The other three are stopped by the right of their route.
  const answers = [
    await cashier.call('POST /expenses', expenseBody({ paidNow: true, paymentMethod: 'CARD' })),
    await cashier.call(`PATCH /expenses/${id}`, { amount: 1 }),
    await cashier.call(`POST /expenses/${id}/approve`, {}),
    await cashier.call(`POST /expenses/${id}/cancel`, {}),
  ];
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403]);
});

test('a gym has one policy: its upload may be repeated, but a second one is refused', async () => {
  const save = async (id: string) => (await manager.call('POST /expense-policies', { id })).status;
  const first = randomUUID();
  // The check for another policy leaves out the row's own id, so the repeated upload passes. The
  // third call has a new id, finds the first policy and gets the 409.
  expect([await save(first), await save(first), await save(randomUUID())]).toEqual([201, 201, 409]);
});
