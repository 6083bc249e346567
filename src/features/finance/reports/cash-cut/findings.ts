/** What deserves a look in the cuts of a period. */
import { formatMoney } from '@/common/money/money-display';
import { countOf, formatCount } from '@/common/text/counts';
import type { CashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';

/**
 * The card uses `kind` as the kind of its alert and `title` as its React key, so two findings in
 * one list must not share a title.
 */
export interface Finding {
  kind: 'success' | 'warning' | 'info' | 'danger';
  title: string;
  description: string;
}

/** With fewer sales an average says little. */
const LEAST_SALES_FOR_AVERAGE = 5;

/**
 * Narrowed to the fields that are read, so a whole summary fits and a test can pass a small
 * object.
 */
export interface FindingsInput extends Pick<CashSessionsRangeSummary, 'sessions' | 'salesStats'> {
  cashDrawer: Pick<CashSessionsRangeSummary['cashDrawer'], 'totalDiscrepancy'>;
  financials: Pick<CashSessionsRangeSummary['financials'], 'balance'>;
}

/**
 * Each check stands alone and several can apply at once. The order of the checks is the order on
 * screen. A negative discrepancy is graded as danger and a positive one as a warning.
 */
export function findingsOf({ sessions, salesStats, cashDrawer, financials }: FindingsInput): Finding[] {
  const { pending, partial, avgTicket, totalSalesCount } = salesStats;
  const { totalDiscrepancy } = cashDrawer;
  const { balance } = financials;
  const findings: Finding[] = [];
  const add = (kind: Finding['kind'], title: string, description: string) =>
    findings.push({ kind, title, description });

  // The sign is dropped because the end of each sentence, "de más" or "de menos", gives the
  // direction.
  const difference = `Se detectó una diferencia de ${formatMoney(Math.abs(totalDiscrepancy))}`;
  if (totalDiscrepancy > 0) add('warning', 'Sobrante en caja', `${difference} de más en el efectivo.`);
  if (totalDiscrepancy < 0) add('danger', 'Faltante en caja', `${difference} de menos en el efectivo.`);
  if (sessions.open > 0)
    add(
      'warning',
      'Sesiones sin cerrar',
      `Hay ${countOf(sessions.open, 'sesión de caja que no ha sido cerrada', 'sesiones de caja que no han sido cerradas')}.`,
    );
  if (pending.count > 0)
    add(
      'warning',
      'Ventas pendientes de pago',
      `Hay ${countOf(pending.count, 'venta pendiente', 'ventas pendientes')} por ${formatMoney(pending.total)}.`,
    );
  if (partial.count > 0)
    add(
      'info',
      'Ventas con pago parcial',
      `Hay ${countOf(partial.count, 'venta', 'ventas')} con pago parcial por ${formatMoney(partial.total)}.`,
    );
  if (balance < 0)
    add(
      'danger',
      'Balance negativo',
      `El balance del período es negativo: ${formatMoney(balance)}. Los egresos superan a los ingresos.`,
    );
  if (sessions.closed > 0)
    add(
      'info',
      'Sesiones pendientes de conciliar',
      `Hay ${countOf(sessions.closed, 'sesión cerrada que no ha sido conciliada', 'sesiones cerradas que no han sido conciliadas')}.`,
    );
  if (findings.length === 0)
    add(
      'success',
      'Todo en orden',
      'No se detectaron anomalías en el período seleccionado. Las sesiones están conciliadas correctamente.',
    );
  // Informative only, so it can follow either the problems or the all-clear. With 4 sales it is
  // left out; with 5 it appears, provided that the average is above 0.
  if (avgTicket > 0 && totalSalesCount >= LEAST_SALES_FOR_AVERAGE)
    add(
      'info',
      'Ticket promedio',
      `El ticket promedio del período es de ${formatMoney(avgTicket)} con ${formatCount(totalSalesCount)} ventas.`,
    );
  return findings;
}
