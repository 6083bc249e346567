/** The toast at the end of a grant. */
import type { DayString } from '@/common/days/calendar-days';
import { MAX_MEMBERS_PER_BATCH } from '@/common/rules/membership/adjustments';
import { formatCount } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import { stillExpiredText } from './adjustment-texts';
import type { BulkGrantTotals } from './paged-runs';

export const BATCH_CAP_TEXT = formatCount(MAX_MEMBERS_PER_BATCH);

export const CAP_REACHED = `Se alcanzó el tope de ${BATCH_CAP_TEXT} socios atendidos por operación: quedaron más sin atender. Vuelve a lanzarlo para continuar con el resto.`;

export const someFailedText = (failed: number) =>
  `${formatCount(failed)} fallaron. Vuelve a lanzarlo: continúa donde se quedó y no duplica días.`;

const NOBODY = 'Ningún socio recibió días';

/**
 * A count of one has its own text without a number, as the plural "socios" would be wrong for it.
 */
export function showGrantOutcome(applied: number): void {
  if (applied === 0) toast.warning(NOBODY);
  else toast.success(applied === 1 ? 'Días otorgados' : `Días otorgados a ${formatCount(applied)} socios`);
}

/**
 * An interrupted run warns even if members got days. Otherwise one served member is enough for
 * success: 40 applied and 3 failed gives a success toast whose description tells of the 3.
 */
export function showBulkGrantOutcome(totals: BulkGrantTotals, today: DayString): void {
  // At most one cause is told: detenidoPor outranks failures, and failures outrank the cap.
  // Whatever stopReason is left after those two reads as the cap.
  const { applied, failed, stopReason, detenidoPor } = totals;
  // A selection's run has no result view, so the toast must not hide whom it didn't help.
  const unserved = detenidoPor || (failed > 0 ? someFailedText(failed) : stopReason && CAP_REACHED);
  // Members who are still expired are told after the cause. With neither part, the empty text
  // becomes undefined, so the toast gets no blank description.
  const description = [unserved, stillExpiredText(totals.members, today)].filter(Boolean).join(' ') || undefined;
  if (detenidoPor) toast.warning(`Se interrumpió con ${formatCount(applied)} socios atendidos`, { description });
  else if (applied > 0) toast.success(`Días otorgados a ${formatCount(applied)} socios`, { description });
  else toast.warning(NOBODY, { description });
}
