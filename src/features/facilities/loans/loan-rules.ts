/** When a loan is overdue, and which reminder its borrower gets. */
import { DAY_MS, HOUR_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

export function isLoanOverdue(dueDate: string | null, now: number): boolean {
  const due = leerMarcaDeTiempo(dueDate);
  return due !== null && due < now;
}

/** "3 días", or hours within the first day. */
export function overdueDurationText(moment: string, now: number): string {
  const elapsed = Math.max(0, now - (leerMarcaDeTiempo(moment) ?? now));
  const days = Math.floor(elapsed / DAY_MS);
  if (days > 0) return `${days} ${days === 1 ? 'día' : 'días'}`;
  const hours = Math.floor(elapsed / HOUR_MS);
  return `${hours} ${hours === 1 ? 'hora' : 'horas'}`;
}

/** The notice template and the item's name to put into it. */
export function loanReminderSeed(itemName: string | null | undefined, isOverdue: boolean) {
  const articulo = itemName?.trim() || null;
  if (!articulo) return { templateId: 'seed-pasa-a-recepcion', articulo };
  return { templateId: isOverdue ? 'seed-devolver-equipo-vencido' : 'seed-devolver-equipo', articulo };
}
