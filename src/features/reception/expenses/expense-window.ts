/** Which expenses reception looks at: those due around today, and those that the user recorded in this shift. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { diaPrometidoCorto } from '@/common/rules/orders/urgency-texts';
import { useExpensePolicy } from '@/features/finance/expenses/public/use-expense-policy';
import { useCurrentCashSession } from '@/features/sales/drawer/public/use-cash-sessions';

export interface ExpenseWindow {
  hoy: DayString;
  desde: DayString;
  hasta: DayString;
  lookbackDays: number;
  lookaheadDays: number;
}

export function useReceptionExpenseWindow(): ExpenseWindow {
  const hoy = useTodayDateString();
  const { policy } = useExpensePolicy();
  const { receptionLookbackDays: lookbackDays, receptionLookaheadDays: lookaheadDays } = policy;
  return {
    hoy,
    desde: addDaysToDay(hoy, -lookbackDays),
    hasta: addDaysToDay(hoy, lookaheadDays),
    lookbackDays,
    lookaheadDays,
  };
}

/** A shift that was opened last night goes on today. */
export function useShiftStartDay(branchId: string | null): DayString {
  const today = useTodayDateString();
  const zone = useGymTimeZone();
  const session = useCurrentCashSession({ branchId }, { enabled: branchId !== null });
  const opened = leerMarcaDeTiempo(session.data?.openedAt ?? null);
  const day = opened === null ? today : dayStringInZone(opened, zone);
  return day < today ? day : today;
}

/** `days` from today to the due day; negative once it has passed. */
export function scheduledDueLabel(days: number, dueDay: DayString): string {
  if (days === 0) return 'hoy';
  if (days === 1) return 'mañana';
  if (days === -1) return 'esperado ayer';
  if (days < 0) return `esperado hace ${-days} días`;
  return diaPrometidoCorto(dueDay);
}

/** "día" and "días" follow the window's size, not the number of expenses. */
const beyond = (words: string, days: number) => `${words} de ${days} ${days === 1 ? 'día' : 'días'}`;

/** What is due outside the window, each with its count. */
export function notesBeyondWindow(
  { lookbackDays, lookaheadDays }: Pick<ExpenseWindow, 'lookbackDays' | 'lookaheadDays'>,
  overdue: number,
  upcoming: number,
): string[] {
  const notes: string[] = [];
  if (overdue > 0) {
    const noun = overdue === 1 ? 'gasto vencido' : 'gastos vencidos';
    notes.push(`${overdue} ${noun} ${lookbackDays === 0 ? 'de días anteriores' : beyond('hace más', lookbackDays)}`);
  }
  if (upcoming > 0) {
    const noun = upcoming === 1 ? 'gasto programado' : 'gastos programados';
    notes.push(
      `${upcoming} ${noun} ${lookaheadDays === 0 ? 'de días posteriores' : beyond('dentro de más', lookaheadDays)}`,
    );
  }
  return notes;
}
