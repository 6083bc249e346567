/*
 * Checks payroll payments and wages paid from a drawer through the routes, with flags, sums and
 * the list of payable staff read back from the store. Helpers build request bodies that are valid
 * as they stand, and each test overrides what it is about. The gym is shared by the whole run, and
 * the drawers set up between the tests are opened while the module loads, before the first test
 * starts. Tests add employees of their own, so one test's periods don't overlap another's.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay, dayStringInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { branches } from '@main/powersync/tables/gym.tables';
import { cashPayableEmployees, employeePayments, employeePositions } from '@main/powersync/tables/staff.tables';
import { refreshCashPayable } from '../../books/payroll';
import { Clock } from '../../core/clock';
import { drawerBody, now } from '../../testing/request-bodies';
import type { SignedIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';
import { addEmployee } from '../../testing/test-staff';

const { store, as, withGrants, dropsOf } = await startTestGym();
const owner = as('owner');
/** Holds a drawer of its own. */
const payingCashier = () =>
  withGrants('reception', 'reception.payroll_payout', 'sales', 'sales.day_sales.open_session');
/**
 * Counts back from today in the default time zone: dayAgo(0) is today and dayAgo(1) yesterday.
 * Relative days keep the wages recent whenever the tests run.
 */
const dayAgo = (days: number) => addDaysToDay(dayStringInZone(Date.now(), DEFAULT_TIME_ZONE), -days);

/**
 * Has three outcomes: null if the employee is not offered for payment from the drawer, [null,
 * null] if offered without a standing payment, and otherwise the end and status of the latest
 * period.
 */
const payable = (id: string) => {
  const row = store.find(cashPayableEmployees, id);
  return row && !row.deleted_at ? [row.last_period_end, row.last_period_status] : null;
};
const post = async (user: SignedIn, path: string, body: object = {}) => {
  const answer = await user.call(`POST ${path}`, body);
  return { status: answer.status, body: answer.body as Record<string, unknown> };
};
const paymentBody = (employeeId: string, periodStart: string, periodEnd: string, more: object = {}) => ({
  employeeId,
  periodStart,
  periodEnd,
  baseAmount: 4000,
  ...more,
});

/**
 * The status is checked here so that a failed setup shows up at once and not as a puzzling flag
 * later.
 */
async function openDrawer(user: SignedIn, balance = 500) {
  const drawer = drawerBody(user, balance);
  expect((await post(user, '/cash-register-sessions/open', drawer)).status).toBe(201);
  return drawer.id;
}
const closeDrawer = (user: SignedIn, id: string, actualClosingBalance: number) =>
  post(user, `/cash-register-sessions/${id}/close`, { actualClosingBalance });

/**
 * Without overrides this wage raises no flag when a paying cashier takes it from their own drawer:
 * total, cash and suggestion are equal, and the period ended yesterday. In dayBasis, c is in
 * cents, so a total of 1000 gives 100000. Each call draws new ids, so a repeat has to send the
 * same object again.
 */
const wageBody = (employeeId: string, sessionId: string, total: number, more: object = {}) => ({
  id: randomUUID(),
  sessionId,
  employeeId,
  periodStart: dayAgo(8),
  periodEnd: dayAgo(1),
  totalAmount: total,
  cashAmount: total,
  suggestedAmount: total,
  hourlyRate: 50,
  payRules: '{"holidayMultiplier": 2}',
  dayBasis: JSON.stringify([{ d: dayAgo(2), m: 480, c: total * 100 }]),
  cashTransactionId: randomUUID(),
  paidAt: now(),
  ...more,
});
/**
 * Sorted, so expected flags are written in alphabetical order. It throws if the wage has no review
 * row, which also proves that one was made.
 */
const flagsOf = (payoutId: string) => {
  const row = store.get<{ flags: string }>('SELECT flags FROM cash_payroll_payout_reviews WHERE id = ?', payoutId);
  return (JSON.parse(row!.flags) as string[]).toSorted();
};
/**
 * Follows the wage to the payroll payment that was created for it.
 */
const paymentOf = (payoutId: string) =>
  store.get<{ id: string; status: string; paid_amount: number }>(
    `SELECT p.id, p.status, p.paid_amount FROM employee_payments p
     JOIN cash_payroll_payouts o ON o.employee_payment_id = p.id WHERE o.id = ?`,
    payoutId,
  )!;

test('a payroll payment: no overlap without an approver, paid once, and its days count only while it stands', async () => {
  // The clerk may create payments but not approve them, which the two refusals below depend on.
  const { id } = addEmployee(store, owner);
  const clerk = withGrants('hr.employees', 'hr.employees.payroll', 'hr.employees.payroll.create');
  const first = await post(
    clerk,
    '/employee-payments',
    paymentBody(id, '2026-01-01', '2026-01-15', { bonuses: 100.5 }),
  );
  // The net amount is 4000 + 100.5, with no deductions.
  expect(first.body).toMatchObject({ status: 'PENDING', netAmount: 4100.5, source: 'PAYROLL' });
  expect(payable(id)).toEqual(['2026-01-15', 'PENDING']);

  // It shares a single day with the first payment, 15 January, and that is enough to overlap.
  const overlapping = paymentBody(id, '2026-01-15', '2026-01-31');
  expect(await post(clerk, '/employee-payments', overlapping)).toMatchObject({
    status: 409,
    body: { message: expect.stringContaining('se solapa') },
  });
  // The same body with the flag is refused for the person and no longer for the days: 403 instead
  // of 409.
  expect((await post(clerk, '/employee-payments', { ...overlapping, allowOverlap: true })).status).toBe(403);
  const corrective = await post(owner, '/employee-payments', { ...overlapping, allowOverlap: true });
  expect(corrective.status).toBe(201);

  // The days on either side of a paid period are payments of their own.
  for (const [start, end] of [
    ['2025-12-29', '2025-12-31'],
    ['2026-02-01', '2026-02-01'],
  ] as const) {
    // 31 December and 1 February border on the paid days without sharing one, so they need no
    // approver. Each is cancelled at once, or it would change the latest period checked further
    // down.
    const rest = await post(clerk, '/employee-payments', paymentBody(id, start, end));
    expect(rest.status).toBe(201);
    expect((await post(owner, `/employee-payments/${String(rest.body.id)}/cancel`)).status).toBe(201);
  }

  const act = async (payment: typeof first, step: string, body?: object) =>
    (await post(owner, `/employee-payments/${String(payment.body.id)}/${step}`, body)).status;
  const paidAt = '2026-01-16T18:00:00.000Z';
  expect(await act(first, 'mark-paid', { paymentMethod: 'CHECK', paidAt })).toBe(201);
  // Marking as paid settles the status without counting a partial amount, so paid_amount stays 0.
  // The given method and time are stored, with the user who approved.
  expect(store.find(employeePayments, String(first.body.id))).toMatchObject({
    status: 'PAID',
    paid_amount: 0,
    payment_method: 'CHECK',
    paid_at: paidAt,
    paid_by_user_id: owner.userId,
  });
  // Somebody else has paid it meanwhile: paying again must not look like a success.
  expect([await act(first, 'mark-paid'), await act(first, 'cancel')]).toEqual([409, 409]);
  // A paid payment can't be deleted either.
  expect((await owner.call(`DELETE /employee-payments/${String(first.body.id)}`)).status).toBe(409);
  // The later period decides, although it is still pending and the earlier one has been paid.
  expect(payable(id)).toEqual(['2026-01-31', 'PENDING']);
  expect(await act(corrective, 'cancel')).toBe(201);
  // With the corrective payment cancelled, the list falls back to the period before it.
  expect(payable(id)).toEqual(['2026-01-15', 'PAID']);
});

test('a wage that the drawer paid in part: the owner covers the rest from a signed cut and by transfer', async () => {
  const { id } = addEmployee(store, owner);
  const cashier = payingCashier();
  const drawer = await openDrawer(cashier, 700);
  // The wage is 1000 and the drawer holds 700, so 300 remains to be covered.
  const wage = wageBody(id, drawer, 1000, { cashAmount: 700 });
  // Sending the same wage twice must leave one movement: the total below is 700 and not 1400.
  for (let attempt = 0; attempt < 2; attempt++)
    expect((await post(cashier, '/cash-register/payroll-payouts', wage)).status).toBe(201);
  expect(flagsOf(wage.id)).toEqual([]);
  const { id: paymentId, ...payment } = paymentOf(wage.id);
  expect(payment).toEqual({ status: 'PARTIALLY_PAID', paid_amount: 700 });
  // The expected closing balance is set by the cut, so it is still null for an open drawer.
  expect(store.find(cashRegisterSessions, drawer)).toMatchObject({
    total_cash_out: 700,
    expected_closing_balance: null,
  });
  const { recent_cash_periods, last_period_end } = store.find(cashPayableEmployees, id)!;
  expect(last_period_end).toBe(wage.periodEnd);
  // This is what the desk knows of earlier wages when it works out corrections. The total equals
  // the suggestion, so nothing counts as overpaid.
  expect(JSON.parse(recent_cash_periods!)).toEqual([
    {
      id: wage.id,
      period_start: wage.periodStart,
      period_end: wage.periodEnd,
      hourly_rate: 50,
      pay_rules: wage.payRules,
      days: [{ d: dayAgo(2), m: 480, c: 100_000 }],
      overpaid_cents: 0,
    },
  ]);

  // The owner's drawer is closed with exactly its opening balance, which makes a signed cut of 200
  // with no difference.
  const signed = await openDrawer(owner, 200);
  await closeDrawer(owner, signed, 200);
  const cover = (body: object) => post(owner, `/employee-payments/${paymentId}/disbursements`, body);
  const fromCut = { method: 'CASH_REGISTER', sessionId: signed };
  // One cent more than the signed drawer holds.
  expect((await cover({ ...fromCut, amount: 200.01 })).status).toBe(409);
  // 700 from the cashier and 200 from the cut make 900.
  expect((await cover({ ...fromCut, amount: 200 })).body).toMatchObject({
    payment: { employeeId: id, status: 'PARTIALLY_PAID', paidAmount: 900 },
  });
  // The wage still lacks 100, so it is the emptied drawer that stands in the way.
  expect((await cover({ ...fromCut, amount: 1 })).status).toBe(409);
  // The money leaves a closed drawer as an adjustment after the close, with a reason that names
  // the employee.
  const out = store.get<{ id: string }>(
    `SELECT id FROM cash_register_transactions WHERE session_id = ? AND is_post_close_adjustment = 1
     AND reason = 'Ajuste posterior al cierre · Resto del sueldo de Rosa Luna'`,
    signed,
  )!;
  // What was counted and signed stays right.
  expect(store.find(cashRegisterSessions, signed)).toMatchObject({
    expected_closing_balance: 200,
    discrepancy: 0,
    adjusted_discrepancy: 0,
    total_cash_out: 200,
  });
  // It was meant for the signed cut, so nobody has to be told.
  expect(dropsOf(out.id)).toEqual([]);
  // The role may delete movements, but this one covered a wage, which would stay paid with its
  // cash back in the drawer.
  expect((await as('support').call(`DELETE /cash-register-transactions/${out.id}`)).status).toBe(409);
  // 1000 - 900 leaves 100, so a transfer of 100.5 would pay too much.
  expect((await cover({ method: 'TRANSFER', amount: 100.5 })).status).toBe(409);
  expect((await cover({ method: 'TRANSFER', amount: 100 })).body).toMatchObject({ payment: { status: 'PAID' } });

  // Without its payment the wage counts for nothing, and its days are to be paid again.
  expect((await post(owner, `/employee-payments/${paymentId}/cancel`)).status).toBe(201);
  // Still offered, but with no period. Unlike the payroll payment in the test above, this one
  // could be cancelled after it was paid.
  expect(payable(id)).toEqual([null, null]);
  expect(store.find(cashPayableEmployees, id)!.recent_cash_periods).toBe('[]');
});

/**
 * This cashier serves several of the tests that follow. The balance of 100,000 is far above their
 * wages together, so a lack of cash doesn't add a flag where none is meant.
 */
const cashier = payingCashier();
const otherBranch = store.transaction(() =>
  store.insert(branches, { gym_id: store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id, name: 'Norte' }),
);
/**
 * The signed drawer's id is filled in below, and that has to happen before the table of cases
 * reads it.
 */
const drawers = {
  own: await openDrawer(cashier, 100_000),
  colleague: await openDrawer(as('cashier'), 100_000),
  signed: '',
};
/**
 * Another person is needed here, since the first cashier's drawer stays open.
 */
const early = payingCashier();
drawers.signed = await openDrawer(early, 100_000);
await closeDrawer(early, drawers.signed, 100_000);

// Each case bends the valid wage in one respect, or in two where two flags are listed. A
// difference of 100 from the suggestion needs a reason, and with one it is still shown. Cash may
// not exceed the total (1001 of 1000) nor have fractions of a cent (999.999). A period may not
// reach today, nor start after it ends. A correction must name a wage that is known. Wages of
// 200,000 exceed the colleague's 100,000.
test.for<[flags: string[], wage: object, staff?: Parameters<typeof addEmployee>[2]]>([
  [['turno_ajeno'], { sessionId: drawers.colleague }],
  [['turno_ajeno', 'turno_firmado'], { sessionId: drawers.signed }],
  [['sin_turno'], { sessionId: randomUUID() }],
  [['turno_otra_sede'], {}, { branchId: otherBranch }],
  [['empleado_inactivo'], {}, { isActive: false }],
  [['puesto_no_pagable'], {}, { payableFromCash: false }],
  [['empleado_desconocido'], { employeeId: randomUUID() }],
  [['sin_motivo'], { suggestedAmount: 900 }],
  [['con_motivo'], { suggestedAmount: 900, differenceReason: 'Cubrió el sábado' }],
  [
    ['excede_efectivo', 'turno_ajeno'],
    { sessionId: drawers.colleague, totalAmount: 200_000, cashAmount: 200_000, suggestedAmount: 200_000 },
  ],
  [['importe_invalido'], { cashAmount: 1001 }],
  [['importe_invalido'], { cashAmount: 999.999 }],
  [['periodo_invalido'], { periodEnd: dayAgo(0) }],
  [['periodo_invalido'], { periodStart: dayAgo(0) }],
  [['ajuste_invalido'], { adjustments: JSON.stringify([{ payout_id: randomUUID(), d: dayAgo(20) }]) }],
])('the owner is shown %j', async ([flags, more, staff]) => {
  // A new employee for every case keeps an earlier case from counting as a payment for the same
  // days. The overrides come last, so a case can still name an employee who doesn't exist.
  const wage = wageBody(addEmployee(store, owner, staff).id, drawers.own, 1000, more);
  // The wage is accepted whatever is odd about it; the flags are how the owner learns of it.
  expect((await post(cashier, '/cash-register/payroll-payouts', wage)).status).toBe(201);
  expect(flagsOf(wage.id)).toEqual(flags);
});

test('a second wage for the same days and a correction that was paid before are flagged; only what was seen is reviewed', async () => {
  // One employee throughout, so that each wage is compared with those before it.
  const { id } = addEmployee(store, owner);
  const pay = async (body: ReturnType<typeof wageBody>) => {
    expect((await post(cashier, '/cash-register/payroll-payouts', body)).status).toBe(201);
    return flagsOf(body.id);
  };
  // The empty day basis means that days seen later in this period come from corrections alone.
  const first = wageBody(id, drawers.own, 100, { periodStart: dayAgo(20), periodEnd: dayAgo(15), dayBasis: '[]' });
  expect(await pay(first)).toEqual([]);
  // Raises one day of the first wage from 0 to 5000 cents, which is 50.
  const correction = { payout_id: first.id, d: dayAgo(16), m_from: 0, m_to: 60, c_from: 0, c_to: 5000 };
  // 150 is paid where 100 was suggested, and the correction of 50 accounts for the rest. That is
  // why no reason is asked for.
  const corrected = (start: number, end: number, more: object = {}) =>
    wageBody(id, drawers.own, 150, {
      periodStart: dayAgo(start),
      periodEnd: dayAgo(end),
      suggestedAmount: 100,
      adjustments: JSON.stringify([{ ...correction, ...more }]),
    });
  const second = corrected(14, 10);
  expect(await pay(second)).toEqual(['incluye_ajuste']);
  // The correction travelled in the second wage, but it is recorded in the period of the first,
  // whose day it changes.
  const [period] = JSON.parse(store.find(cashPayableEmployees, id)!.recent_cash_periods!).filter(
    (one: { id: string }) => one.id === first.id,
  );
  expect(period.days).toEqual([{ d: dayAgo(16), m: 60, c: 5000 }]);
  // The same correction was paid with the wage before, and this one brings it again.
  expect(await pay(corrected(9, 8))).toEqual(['incluye_ajuste', 'posible_doble_ajuste']);
  // Day 18 has not been corrected before, so the doubt comes from the two equal entries within
  // this wage: 100 + 2 × 50 = 200.
  const bothTimes = { ...correction, d: dayAgo(18) };
  const doubled = wageBody(id, drawers.own, 200, {
    periodStart: dayAgo(4),
    periodEnd: dayAgo(4),
    suggestedAmount: 100,
    adjustments: JSON.stringify([bothTimes, bothTimes]),
  });
  expect(await pay(doubled)).toEqual(['incluye_ajuste', 'posible_doble_ajuste']);
  // A discarded correction no longer explains the extra 50, so the missing reason is flagged.
  // Having been paid before is still noted.
  expect(await pay(corrected(7, 6, { descartado: true }))).toEqual([
    'ajuste_descartado',
    'posible_doble_ajuste',
    'sin_motivo',
  ]);
  // Days 12 to 5 run into the wages for days 14 to 10, 9 to 8 and 7 to 6.
  const twice = wageBody(id, drawers.own, 100, { periodStart: dayAgo(12), periodEnd: dayAgo(5) });
  expect(await pay(twice)).toEqual(['posible_doble_pago']);

  // The reviewer sends the flags that were on screen, and they have to match the stored ones.
  const review = (flags: string[], user = owner) =>
    user.call(`PATCH /cash-register/payroll-payouts/${twice.id}/review`, { flags, note: 'Lo devolvió' });
  expect((await review(['posible_doble_pago'], cashier)).status).toBe(403);
  // An empty list is not what the wage shows, so nothing is reviewed.
  expect((await review([])).status).toBe(409);
  expect((await review(['posible_doble_pago'])).status).toBe(200);
  // The second identical review is refused, since the wage has been reviewed already.
  expect((await review(['posible_doble_pago'])).status).toBe(409);
});

test('a correction is marked when another payment has its day, or when its wage was paid above the suggestion', async () => {
  const { id } = addEmployee(store, owner);
  const pay = async (body: ReturnType<typeof wageBody>) => {
    expect((await post(cashier, '/cash-register/payroll-payouts', body)).status).toBe(201);
    return flagsOf(body.id);
  };
  // Paid 50 above the suggestion, with a reason. That surplus is what the corrections below run
  // into.
  const overpaid = wageBody(id, drawers.own, 150, {
    periodStart: dayAgo(20),
    periodEnd: dayAgo(15),
    suggestedAmount: 100,
    differenceReason: 'Propina',
    dayBasis: '[]',
  });
  expect(await pay(overpaid)).toEqual(['con_motivo']);
  const corrected = (start: number, end: number, d: string) =>
    wageBody(id, drawers.own, 150, {
      periodStart: dayAgo(start),
      periodEnd: dayAgo(end),
      suggestedAmount: 100,
      adjustments: JSON.stringify([{ payout_id: overpaid.id, d, m_from: 0, m_to: 60, c_from: 0, c_to: 5000 }]),
    });
  // The extra 50 may have covered the corrected day already, so the owner is told that the
  // correction follows an overpayment.
  expect(await pay(corrected(14, 12, dayAgo(20)))).toEqual(['ajuste_tras_sobrepago', 'incluye_ajuste']);
  // Day 16 lies inside the first wage's period of days 20 to 15, so this payment needs the
  // approver's flag.
  const corrective = paymentBody(id, dayAgo(16), dayAgo(16), { allowOverlap: true });
  expect((await post(owner, '/employee-payments', corrective)).status).toBe(201);
  // Day 16 now belongs to two payments, and the correction may have been settled by the other one.
  expect(await pay(corrected(11, 9, dayAgo(16)))).toEqual([
    'ajuste_dia_solapado',
    'ajuste_tras_sobrepago',
    'incluye_ajuste',
  ]);
});

test('a wage without the right to pay it, and one whose cash has left the drawer already, are kept and marked', async () => {
  // These rights allow opening a drawer but leave out the one for paying wages.
  const unauthorized = withGrants('reception', 'sales', 'sales.day_sales.open_session');
  const drawer = await openDrawer(unauthorized, 1000);
  const wage = wageBody(addEmployee(store, owner).id, drawer, 300);
  // Another employee and another wage, but the same cash movement as the first.
  const again = wageBody(addEmployee(store, owner).id, drawer, 300, { cashTransactionId: wage.cashTransactionId });
  for (const body of [wage, again])
    expect((await post(unauthorized, '/cash-register/payroll-payouts', body)).status).toBe(201);
  expect(flagsOf(wage.id)).toEqual(['sin_permiso']);
  expect(flagsOf(again.id)).toEqual(['movimiento_duplicado', 'sin_permiso']);
  // Two wages of 300 share one movement, so 300 has left the drawer and not 600.
  expect(store.find(cashRegisterSessions, drawer)!.total_cash_out).toBe(300);
  // The second wage still gets its payment, marked as paid; the duplicate shows in its flags.
  expect(paymentOf(again.id).status).toBe('PAID');
});

test('a wage whose drawer is opened later is taken out of it then', async () => {
  const late = payingCashier();
  // Only the body is made here, so the wage names a session that the service doesn't know yet.
  const drawer = drawerBody(late, 400);
  const wage = wageBody(addEmployee(store, owner).id, drawer.id, 300);
  await post(late, '/cash-register/payroll-payouts', wage);
  expect(flagsOf(wage.id)).toEqual(['sin_turno']);
  await post(late, '/cash-register-sessions/open', drawer);
  // Opening the drawer links the waiting wage and works out its flags again, and the cash leaves
  // the drawer at that point.
  expect(flagsOf(wage.id)).toEqual([]);
  expect(store.find(cashRegisterSessions, drawer.id)!.total_cash_out).toBe(300);
});

test('reception is offered the staff whose position is paid from the drawer, but nobody who pays wages', async () => {
  const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
  // Has just what refreshCashPayable needs of a call, so it can run without a request.
  const keeper = { store, clock: new Clock(), session: { gymId, userId: owner.userId } };
  const { id, positionId } = addEmployee(store, owner, { payableFromCash: false });
  expect(payable(id)).toBeNull();
  store.transaction(() => {
    // The position is changed directly in the store, so the list of payable staff has to be
    // refreshed by hand, in the same transaction.
    store.update(employeePositions, positionId, { payable_from_cash: true });
    refreshCashPayable(keeper, { position_id: positionId });
  });
  expect(payable(id)).toEqual([null, null]);
  // The position is payable here, but the employee is the cashier who holds the right to pay
  // wages, and so isn't offered.
  expect(payable(addEmployee(store, owner, { userId: cashier.userId }).id)).toBeNull();
});

test('the export has the payments that touch the period, in the chosen states', async () => {
  const { id } = addEmployee(store, owner, { name: 'Zoe' });
  // Lies in 2024, away from the periods of the other tests, so the export below finds this payment
  // alone.
  await post(owner, '/employee-payments', paymentBody(id, '2024-02-20', '2024-03-05'));
  const rowsOf = async (periodStart: string, periodEnd: string, more: object = {}) =>
    (await post(owner, '/employee-payments/export', { periodStart, periodEnd, ...more })).body;
  // The period begins in February and is in the export of March because its last five days are.
  expect(await rowsOf('2024-03-01', '2024-03-31')).toMatchObject({
    rows: [{ employeeName: 'Zoe', employeeLastName: 'Luna', status: 'PENDING', periodStart: '2024-02-20' }],
    truncated: false,
  });
  expect(await rowsOf('2024-03-01', '2024-03-31', { statuses: ['PAID'] })).toEqual({ rows: [], truncated: false });
  // One day after the period's end, nothing touches it any more.
  expect(await rowsOf('2024-03-06', '2024-03-31')).toEqual({ rows: [], truncated: false });
});
