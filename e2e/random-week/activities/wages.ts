/** Wages paid from the drawer, also without a network. */
import { todayInZone } from '@/common/days/calendar-days';
import { PAYABLE_READ, payableEmployeesOf, PAYOUTS_READ } from '@/features/staff/wages/wage-figures';
import { wagePayoutService } from '@/features/staff/wages/wage-payout-writer';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { type Turn, ZONE } from '../gym';
import { openDrawer } from './drawer';

export async function payWage(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const [employees, payouts] = await Promise.all([desk.rows(PAYABLE_READ.sql), desk.rows(PAYOUTS_READ.sql)]);
  const payable = payableEmployeesOf(
    employees.map(PAYABLE_READ.transform),
    payouts.map(PAYOUTS_READ.transform),
    todayInZone(ZONE),
  ).filter(({ periodo }) => periodo.estado === 'pagable');
  const { id: sessionId, drawer } = await openDrawer(turn);
  if (payable.length === 0 || drawer.cash === 0) return;
  const { id: employeeId, fullName: employeeName, periodo } = random.pick(payable);
  const cashCents = random.int(1, drawer.cash);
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
  gym.wages.set(payoutId, { employeeId, totalCents, cashCents });
  drawer.cash -= cashCents;
}
