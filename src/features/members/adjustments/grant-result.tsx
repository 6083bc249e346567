/** What a grant to chosen members did, and what can follow from it. */
import { BellOff, Mail } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { type AdjustmentApplyResult, countSkips } from '@/common/rules/membership/adjustments';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { skipsOf, suppressedNoticesText } from './adjustment-texts';
import { ResultLines, StillExpiredNotice, TerminalsFollowLine } from './days-dialog-parts';
import { NotifyBatchDialog } from './notify-batch-dialog';

interface GrantResultProps {
  resultado: AdjustmentApplyResult;
  /** The reason's label. */
  motivo: string;
  /**
   * Handed on to the notice dialog, where it selects the text about a closure over the one that
   * quotes motivo.
   */
  conCierre: boolean;
}

/**
 * Puts the summary above the follow-ups. The notice dialog sits outside the footer's condition and
 * is steered by isNotifying alone.
 */
export function GrantResult({ resultado, motivo, conCierre }: GrantResultProps) {
  const [isNotifying, setNotifying] = useState(false);
  // Decides whether the link and the notice are offered, since a grant that reached nobody has no
  // one to notify. It is also the number of recipients the notice dialog names; skipped and failed
  // members aren't in it.
  const { applied } = resultado.counts;
  return (
    <>
      <GrantResultSummary resultado={resultado} esEscritorio={Boolean(window.api?.accessControl?.enqueueResync)} />
      <DialogFooter>
        {applied > 0 && (
          <>
            <BatchLink />
            <Button variant="neutral" icon={<Mail aria-hidden />} onClick={() => setNotifying(true)}>
              Avisar a los socios
            </Button>
          </>
        )}
        <DialogCancel autoFocus>Cerrar</DialogCancel>
      </DialogFooter>
      <NotifyBatchDialog
        open={isNotifying}
        onOpenChange={setNotifying}
        batchId={resultado.batchId}
        totalSocios={applied}
        motivo={motivo}
        conCierre={conCierre}
      />
    </>
  );
}

/**
 * The guard is part of the link, so it can be placed anywhere without checking the access first.
 */
export const BatchLink = () => (
  <PermissionGuard access="members.adjustments">
    <Button variant="neutral" linkTo={ROUTES.MEMBERS.ADJUSTMENTS}>
      Ver este lote
    </Button>
  </PermissionGuard>
);

/**
 * The headline is there even when nobody got days; the lines about restored, failed and suppressed
 * members need a count above zero. The line about terminals also needs esEscritorio, which the
 * caller derives from whether the window offers enqueueResync.
 */
function GrantResultSummary({ resultado, esEscritorio }: { resultado: AdjustmentApplyResult; esEscritorio: boolean }) {
  // counts holds totals, while applied and skipped hold rows. The skip lines use the reason as
  // their React key, so skipsOf must give each reason once.
  const { counts, notificationsSuppressed } = resultado;
  // Counted from the applied rows, so these members are among counts.applied and not on top of it:
  // 12 applied with 3 restored means that 12 got days, 3 of whom were reactivated.
  const restored = resultado.applied.filter(({ statusRestored }) => statusRestored).length;
  return (
    <ResultLines headline={`${countOf(counts.applied, 'socio recibió', 'socios recibieron')} los días.`}>
      {restored > 0 && (
        <p>
          {countOf(
            restored,
            'tenía la membresía vencida y se le reactivó.',
            'tenían la membresía vencida y se les reactivó.',
          )}
        </p>
      )}
      <StillExpiredNotice served={resultado.applied} />
      {skipsOf(countSkips(resultado.skipped)).map(({ reason, count, phrase }) => (
        <p key={reason}>
          {countOf(count, 'quedó fuera', 'quedaron fuera')}: {phrase}.
        </p>
      ))}
      {counts.failed > 0 && (
        <p className="text-danger">
          {countOf(counts.failed, 'falló', 'fallaron')}. Vuelve a intentarlo con esos socios: la operación no duplica
          días.
        </p>
      )}
      {notificationsSuppressed > 0 && (
        <p className="flex gap-2 text-secondary">
          <BellOff aria-hidden className="mt-0.5 size-4 shrink-0" />
          {suppressedNoticesText(notificationsSuppressed, counts.applied)}
        </p>
      )}
      {counts.applied > 0 && esEscritorio && <TerminalsFollowLine />}
    </ResultLines>
  );
}
