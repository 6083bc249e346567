/** How far a grant to the branch or the gym got, and how to finish it. */
import { formatCount } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { skipsOf, suppressedNoticesText } from './adjustment-texts';
import { ResultLines, StillExpiredNotice, TerminalsFollowLine } from './days-dialog-parts';
import { CAP_REACHED, someFailedText } from './grant-outcomes';
import { BatchLink } from './grant-result';
import type { BulkGrantTotals } from './paged-runs';

/**
 * Takes the totals gathered over all pages of a run, whether it finished or broke off. The notices
 * don't exclude one another: a run may have members left out, members that failed and an
 * interruption, and each is told.
 */
export function ClosureResult({ totals }: { totals: BulkGrantTotals }) {
  const { applied, skipped, failed, notificationsSuppressed, detenidoPor } = totals;
  // Reasons with a count of zero are dropped by skipsOf, so FROZEN 2 and NO_HISTORY 0 give just "2
  // con la membresía congelada".
  const reasons = skipsOf(totals.skippedPorMotivo).map(({ count, phrase }) => `${formatCount(count)} ${phrase}`);
  // The text in detenidoPor is set in the middle of the warning and must end with its own full
  // stop, as in "Sin permiso." The warning insists on equal parameters because a changed grant
  // wouldn't continue the old one and would give days again.
  return (
    <>
      <ResultLines headline={`${formatCount(applied)} socios recibieron los días.`}>
        <StillExpiredNotice served={totals.members} />
        {skipped > 0 && (
          <p>
            {formatCount(skipped)} quedaron fuera: {reasons.join(', ')}.
          </p>
        )}
        {detenidoPor && (
          <Alert kind="warning">
            Se interrumpió antes de terminar: {detenidoPor} Vuelve a lanzarlo con LOS MISMOS parámetros y continuará
            donde se quedó; cambiarlos les daría días otra vez.
          </Alert>
        )}
        {failed > 0 && <Alert kind="danger">{someFailedText(failed)}</Alert>}
        {totals.stopReason === 'OPERATION_CAP' && <Alert kind="warning">{CAP_REACHED}</Alert>}
        {notificationsSuppressed > 0 && (
          <p className="text-secondary">{suppressedNoticesText(notificationsSuppressed, applied)}</p>
        )}
        <TerminalsFollowLine />
      </ResultLines>
      <DialogFooter>
        <BatchLink />
        <DialogCancel autoFocus>Cerrar</DialogCancel>
      </DialogFooter>
    </>
  );
}
