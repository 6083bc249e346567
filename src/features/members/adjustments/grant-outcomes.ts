/** The toast at the end of a grant. */
import { MAX_MEMBERS_PER_BATCH } from '@/common/rules/membership/adjustments';
import { formatCount } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import type { BulkGrantTotals } from './paged-runs';

export const BATCH_CAP_TEXT = formatCount(MAX_MEMBERS_PER_BATCH);

export const CAP_REACHED = `Se alcanzó el tope de ${BATCH_CAP_TEXT} socios atendidos por operación: quedaron más sin atender. Vuelve a lanzarlo para continuar con el resto.`;

export const someFailedText = (failed: number) =>
  `${formatCount(failed)} fallaron. Vuelve a lanzarlo: continúa donde se quedó y no duplica días.`;

const NOBODY = 'Ningún socio recibió días';

export function showGrantOutcome(applied: number): void {
  if (applied === 0) toast.warning(NOBODY);
  else toast.success(applied === 1 ? 'Días otorgados' : `Días otorgados a ${formatCount(applied)} socios`);
}

export function showBulkGrantOutcome({ applied, failed, stopReason, detenidoPor }: BulkGrantTotals): void {
  // A selection's run has no result view, so the toast must not hide the members who were not served.
  const description = failed > 0 ? someFailedText(failed) : stopReason ? CAP_REACHED : undefined;
  if (detenidoPor)
    toast.warning(`Se interrumpió con ${formatCount(applied)} socios atendidos`, { description: detenidoPor });
  else if (applied > 0) toast.success(`Días otorgados a ${formatCount(applied)} socios`, { description });
  else toast.warning(NOBODY, { description });
}
