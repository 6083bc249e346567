/** Wages paid from the drawer, also without a network. */
import { expect } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { toCents } from '@/common/money/cents';
import { toDisbursementBody } from '@/common/rules/payroll/cash-cuts';
import { employeePaymentsService } from '@/features/staff/payroll/records/employee-payments-service';
import { PAYABLE_READ, payableEmployeesOf, PAYOUTS_READ } from '@/features/staff/wages/wage-figures';
import { wagePayoutService } from '@/features/staff/wages/wage-payout-writer';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { type Turn, ZONE } from '../gym';
import { openDrawer } from './drawer';
import { press } from './press';

/**
 * Pays a wage for a period that can be paid now, in full or with a rest left over, and enters it
 * in the gym's books for payRestOfWage and the later checks.
 */
export async function payWage(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const [employees, payouts] = await Promise.all([desk.rows(PAYABLE_READ.sql), desk.rows(PAYOUTS_READ.sql)]);
  // Uses the same figures as the wage screen and keeps only employees whose period is payable
  // today.
  const payable = payableEmployeesOf(
    employees.map(PAYABLE_READ.transform),
    payouts.map(PAYOUTS_READ.transform),
    todayInZone(ZONE),
  ).filter(({ periodo }) => periodo.estado === 'pagable');
  const { id: sessionId, drawer } = await openDrawer(turn);
  // An empty drawer would leave no valid range for the amount drawn below.
  if (payable.length === 0 || drawer.cash === 0) return;
  const { id: employeeId, fullName: employeeName, periodo } = random.pick(payable);
  const cashCents = random.int(1, drawer.cash);
  // Two times in three the cash covers the whole wage. Otherwise 10,050 cents stay owed: 3,000 in
  // cash makes a total of 13,050.
  const totalCents = cashCents + random.pick([0, 0, 10_050]);
  const { payoutId } = unwrapApiResponse(
    await wagePayoutService.pagar({
      sessionId,
      employeeId,
      employeeName,
      periodStart: periodo.periodStart,
      periodEnd: periodo.periodEnd,
      totalCents,
      cashCents,
      suggestedCents: null,
      hourlyRate: null,
      payRules: null,
      horarios: [],
      dayBasis: [],
      adjustments: [],
      differenceReason: null,
    }),
    '',
  ).data;
  // Filed under the payout's id, not the employee's. The later payment finds its way back to this
  // entry through that id.
  gym.wages.set(payoutId, { employeeId, totalCents, paidCents: cashCents });
  drawer.cash -= cashCents;
}

export async function payRestOfWage(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  // The rest is an amount of money and not cents, so it is converted before use.
  const owed = await desk.rows<{ id: string; rest: number }>(
    `SELECT id, net_amount - paid_amount AS rest FROM employee_payments WHERE status = 'PARTIALLY_PAID' ORDER BY created_at, id`,
  );
  const { id: sessionId, drawer } = await openDrawer(turn);
  if (owed.length === 0 || drawer.cash === 0) return;
  const { id, rest } = random.pick(owed);
  const inCash = random.chance(0.7);
  // Bound by both the debt and the drawer: with 10,050 owed and 4,000 in the drawer, at most 4,000
  // is paid. The same limit applies to transfers.
  const cents = random.int(1, Math.min(toCents(rest), drawer.cash));
  const body = toDisbursementBody({ metodo: inCash ? 'CASH_REGISTER' : 'TRANSFER', sessionId, importeCentavos: cents });
  // Reads the backend's paid amount, with the payout id that the gym's books are keyed by. It is
  // called before and after the press.
  const paid = () =>
    gym.store.get<{ amount: number; payout: string }>(
      `SELECT e.paid_amount AS amount, p.id AS payout FROM employee_payments e
       JOIN cash_payroll_payouts p ON p.employee_payment_id = e.id WHERE e.id = ?`,
      id,
    )!;
  const before = toCents(paid().amount);
  await press((key) => employeePaymentsService.cubrir(id, body, key));
  const { amount, payout } = paid();
  // An unchanged amount means that nothing was booked, so the books stay as they are.
  if (toCents(amount) === before) return;
  // If the amount moved at all, it moved by this payment exactly once, however often the button
  // was pressed.
  expect(toCents(amount)).toBe(before + cents);
  gym.wages.get(payout)!.paidCents += cents;
  // A transfer settles the debt without touching the drawer.
  if (inCash) drawer.cash -= cents;
}
