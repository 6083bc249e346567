/** When a member owes the annual maintenance fee. */
import { addYears, subDays } from 'date-fns';
import { esDiaValido, parseDay, storedDay } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

interface FeePayments {
  lastMaintenancePaidAt?: string | null;
  inscriptionPaidAt?: string | null;
}

/** With the payments as the gym's days, so that a fee is due for the whole of the day that screens show. */
export function withFeeDays<Member extends FeePayments>(member: Member, zone: TimeZone): Member {
  const dayOf = (paidAt: string | null | undefined) => paidAt && storedDay(paidAt, zone);
  return {
    ...member,
    inscriptionPaidAt: dayOf(member.inscriptionPaidAt),
    lastMaintenancePaidAt: dayOf(member.lastMaintenancePaidAt),
  };
}

/** A year less a day after the last maintenance payment, or else after the inscription; null without either. */
export function maintenanceDeadline({ lastMaintenancePaidAt, inscriptionPaidAt }: FeePayments): Date | null {
  const paidAt = lastMaintenancePaidAt || inscriptionPaidAt;
  const paid = esDiaValido(paidAt) ? parseDay(paidAt) : leerMarcaDeTiempo(paidAt);
  return paid === null ? null : subDays(addYears(paid, 1), 1);
}

export function isMaintenanceDue(member: FeePayments, now: Date = new Date()): boolean {
  const deadline = maintenanceDeadline(member);
  return deadline !== null && now >= deadline;
}
