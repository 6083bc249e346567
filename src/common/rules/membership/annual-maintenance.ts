/** When a member owes the annual maintenance fee. */
import { addYears, subDays } from 'date-fns';
import { esDiaValido, parseDay } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

interface FeePayments {
  lastMaintenancePaidAt?: string | null;
  inscriptionPaidAt?: string | null;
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
