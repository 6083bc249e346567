/*
 * Runs drawers through the REST routes of a test gym and then reads the session rows straight from
 * the store. The scenarios are a signed cut and what reaches it later, a payment stamped ahead of
 * the server's clock, a session that arrives after its payments, and refunds paid from one drawer
 * or another. The gym is shared and the tests run in order, so drawers left open matter: a person
 * can't open a second one, and the cashier and the manager can open theirs again because earlier
 * tests closed them.
 */
import { expect, test } from 'vitest';
import { cashPayment, drawerBody, movementBody, saleBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

/**
 * dropsOf lists the problem codes noted for a row; an empty list means that nothing is held
 * against it.
 */
const { store, as, dropsOf } = await startTestGym();
const cashier = as('cashier');

test('a cut compares the count with what moved; only cash from before it, reported later, corrects the difference', async () => {
  // The drawer starts with 500. The sale adds 1000, the deposit 100, and the withdrawal takes 300,
  // so 1300 is expected; the count of 1350.5 leaves 50.5 too much.
  const drawer = drawerBody(cashier, 500);
  const sessionId = drawer.id;
  await cashier.call('POST /cash-register-sessions/open', drawer);
  await cashier.call('POST /sales', saleBody(1000, [cashPayment(1000, sessionId)]));
  await cashier.call('POST /cash-register-transactions', movementBody(sessionId, 'CASH_IN', 100));
  await cashier.call('POST /cash-register-transactions', movementBody(sessionId, 'CASH_OUT', 300));
  const count = { actualClosingBalance: 1350.5, closingNotes: null };
  const { body } = await cashier.call(`POST /cash-register-sessions/${sessionId}/close`, count);
  expect(body).toMatchObject({ status: 'CLOSED', expectedClosingBalance: 1300, discrepancy: 50.5, totalSales: 1000 });
  // The same close may be repeated, but not with another count.
  expect((await cashier.call(`POST /cash-register-sessions/${sessionId}/close`, count)).status).toBe(201);
  // The count alone differs here, which is enough for a conflict.
  const other = { ...count, actualClosingBalance: 1 };
  expect((await cashier.call(`POST /cash-register-sessions/${sessionId}/close`, other)).status).toBe(409);

  const drawerNow = () =>
    store.get(
      `SELECT expected_closing_balance AS expected, discrepancy, adjusted_discrepancy AS adjusted, total_sales,
         total_cash_out FROM cash_register_sessions WHERE id = ?`,
      sessionId,
    );
  // Dated at the opening, this payment was in the drawer when it was counted, though it is
  // reported after the close.
  const beforeCount = { ...cashPayment(50, sessionId), paymentDateTime: drawer.openedAt };
  await cashier.call('POST /sales', saleBody(50, [beforeCount]));
  const late = store.get<{ id: string }>(
    'SELECT id FROM cash_register_transactions WHERE session_id = ? AND is_post_close_adjustment = 1',
    sessionId,
  )!;
  expect(dropsOf(late.id)).toEqual(['CASH_SESSION_NOT_OPEN']);
  const signed = { expected: 1300, discrepancy: 50.5 };
  // The signed figures stay as they were. The late 50 raises what should have been there to 1350,
  // so the adjusted difference is 1350.5 - 1350 = 0.5.
  expect(drawerNow()).toEqual({ ...signed, adjusted: 0.5, total_sales: 1050, total_cash_out: 300 });
  // This sale and the withdrawal after it are dated after the count. They raise the totals to 1120
  // and 500 but can't explain the counted cash, so the adjusted difference stays at 0.5.
  await cashier.call('POST /sales', saleBody(70, [cashPayment(70, sessionId)]));
  await cashier.call('POST /cash-register-transactions', movementBody(sessionId, 'CASH_OUT', 200));
  expect(drawerNow()).toEqual({ ...signed, adjusted: 0.5, total_sales: 1120, total_cash_out: 500 });
  await as('support').call(`PATCH /cash-register-sessions/${sessionId}`, { openingBalance: 400 });
  // An opening balance lower by 100 lowers the corrected expectation to 1250, and 1350.5 - 1250 =
  // 100.5. The signed discrepancy doesn't move.
  expect(drawerNow()).toMatchObject({ ...signed, adjusted: 100.5 });
});

test('cash that a desk with a fast clock took before the count stays counted when something moves later', async () => {
  const manager = as('manager');
  const drawer = drawerBody(manager, 500);
  await manager.call('POST /cash-register-sessions/open', drawer);
  // The payment's time lies after the close by the server's clock, although the sale was booked
  // before it.
  const inTenMinutes = new Date(Date.now() + 600_000).toISOString();
  const sold = { ...cashPayment(100, drawer.id), paymentDateTime: inTenMinutes };
  await manager.call('POST /sales', saleBody(100, [sold]));
  await manager.call(`POST /cash-register-sessions/${drawer.id}/close`, { actualClosingBalance: 600 });
  // This movement makes the drawer recount. Judged by its time alone, the 100 would now fall
  // outside the count of 600 and leave an adjusted difference of 100.
  await manager.call('POST /cash-register-transactions', movementBody(drawer.id, 'CASH_OUT', 50));
  expect(
    store.get('SELECT discrepancy, adjusted_discrepancy FROM cash_register_sessions WHERE id = ?', drawer.id),
  ).toEqual({ discrepancy: 0, adjusted_discrepancy: 0 });
});

test('a session that arrives late gets its payments, also a refunded one, but none that was moved elsewhere', async () => {
  const manager = as('manager');
  // The receptionist's session is only a body so far; it is sent at the end, after the payments
  // that name it.
  const [late, own] = [drawerBody(as('receptionist')), drawerBody(manager)];
  await manager.call('POST /cash-register-sessions/open', own);
  const [refunded, moved] = [cashPayment(70, late.id), cashPayment(11, late.id)];
  const cancelled = saleBody(70, [refunded], { sessionId: late.id });
  await manager.call('POST /sales', cancelled);
  await manager.call('POST /sales', saleBody(11, [moved]));
  // The refund of 70 has to come from an open drawer, and the manager's is the one at hand.
  await manager.call(`POST /sales/${cancelled.id}/cancel`, {});
  // After this the payment of 11 belongs to the manager's drawer and must not be pulled back when
  // the late session arrives.
  await manager.call(`PATCH /sale-payments/${moved.id}`, { sessionId: own.id });
  expect(dropsOf(cancelled.id)).toEqual(['SALE_DEGRADED']);

  // Opening twice must not link the payment twice: 70 both times, and without the 11 that was
  // moved.
  for (let attempt = 0; attempt < 2; attempt++)
    expect((await manager.call('POST /cash-register-sessions/open', late)).body).toMatchObject({ totalSales: 70 });
  const sums = 'SELECT total_sales, total_returns FROM cash_register_sessions WHERE id = ?';
  // The manager's drawer keeps the 11 as a sale and the 70 that it paid back as a return.
  expect(store.get(sums, own.id)).toEqual({ total_sales: 11, total_returns: 70 });
  // The arrival of the session also clears the note that the sale had been degraded.
  expect([cancelled, refunded, moved].flatMap(({ id }) => dropsOf(id))).toEqual([]);
});

test("a colleague's cash sale is paid back out of the own drawer, or else of the one that took the money", async () => {
  const [owner, theirs] = [as('owner'), drawerBody(cashier)];
  await cashier.call('POST /cash-register-sessions/open', theirs);
  // The cashier sells into their own drawer and the owner cancels, so the refund's drawer can
  // differ from the sale's.
  const cancelOne = async (amount: number) => {
    const sale = saleBody(amount, [cashPayment(amount, theirs.id)], { sessionId: theirs.id });
    await cashier.call('POST /sales', sale);
    return (await owner.call(`POST /sales/${sale.id}/cancel`, {})).status;
  };
  const moved = (id: string) =>
    store.get('SELECT total_sales, total_returns FROM cash_register_sessions WHERE id = ?', id);

  // The owner has no drawer yet, so the money goes back out of the one that took it.
  expect(await cancelOne(150.1)).toBe(201);
  expect(moved(theirs.id)).toEqual({ total_sales: 150.1, total_returns: 150.1 });

  const own = drawerBody(owner);
  await owner.call('POST /cash-register-sessions/open', own);
  // Now the owner's own drawer pays: the cashier's sales rise to 150.1 + 20.2 = 170.3, while its
  // returns stay at 150.1.
  expect(await cancelOne(20.2)).toBe(201);
  expect([moved(theirs.id), moved(own.id)]).toEqual([
    { total_sales: 170.3, total_returns: 150.1 },
    { total_sales: 0, total_returns: 20.2 },
  ]);

  await owner.call(`POST /cash-register-sessions/${own.id}/pause`, {});
  await cashier.call(`POST /cash-register-sessions/${theirs.id}/pause`, {});
  // With both drawers paused there is none to pay from, and the cancellation is refused.
  expect(await cancelOne(5)).toBe(422);
});
