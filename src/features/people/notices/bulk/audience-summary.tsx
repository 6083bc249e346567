/** Whom a notice to many members would reach, and why not the others. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type AnnouncementAudiencePreview, SKIP_REASON_LABELS, type SkipReason } from '@/common/rules/notices/audience';
import { formatCount } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { describeSendTime } from '../sending/describe-send-time';
import type { useAudience } from '../sending/use-audience';

/**
 * Serves the estimate of how long sending takes; changing it here alters the text shown and
 * nothing else in this component.
 */
const MEMBER_NOTICES_PER_MINUTE = 20;

/**
 * The order of the cases decides what is seen. An error hides an audience that is still held, and
 * an audience that is there stays visible while a newer one loads. With none of the three, the
 * result is false and React draws nothing.
 */
export function AudienceSummary({ audience, error, isLoading, retry }: ReturnType<typeof useAudience>) {
  if (error)
    return (
      <Alert kind="danger" action={<RetryButton onClick={retry} />}>
        No se pudo calcular a cuántos socios les llegaría. {error.message}
      </Alert>
    );
  if (audience) return <Reach {...audience} />;
  return isLoading && <Alert title="Calculando a cuántos les llegaría…" />;
}

/**
 * Mounted only with an audience at hand, so the counts need no empty case and the time zone hook
 * isn't called conditionally in the parent.
 */
function Reach({ eligible, total, skipped, quotaResetsAt, truncated }: AnnouncementAudiencePreview) {
  const zone = useGymTimeZone();
  const reached = eligible.length;
  // Walks the labels and not the counts, which fixes the order of the list and drops reasons whose
  // count is zero or absent.
  const reasons = (Object.keys(SKIP_REASON_LABELS) as SkipReason[]).filter((reason) => skipped[reason]);
  // The reset time is described only if somebody was left out by the quota; otherwise the sentence
  // about the first of them is omitted.
  const quotaFrees = skipped.QUOTA_EXHAUSTED ? describeSendTime(quotaResetsAt, zone) : null;
  // Rounds up: 45 recipients make 2.25, told as 3 minutes. Up to 20 recipients give 1, which is
  // worded as less than a minute, and 21 already give 2. With 0 the sentence isn't shown.
  const minutes = Math.ceil(reached / MEMBER_NOTICES_PER_MINUTE);
  // A cut audience is a warning even though many are reached, because the rest of the filter's
  // matches get nothing from this sending.
  return (
    <Alert
      kind={reached === 0 || truncated ? 'warning' : 'info'}
      title={
        reached === 0
          ? 'No le llegará a ninguno de estos socios.'
          : `Le llegará a ${formatCount(reached)} de los ${formatCount(total)} socios.`
      }
    >
      <div className="mt-1 flex flex-col gap-1.5">
        {reasons.length > 0 && (
          <div>
            <p>No les llegará a:</p>
            <ul>
              {reasons.map((reason) => (
                <li key={reason}>{`· ${skipped[reason]} ${SKIP_REASON_LABELS[reason]}`}</li>
              ))}
            </ul>
            {quotaFrees && <p>El primero de ellos vuelve a estar disponible {quotaFrees}.</p>}
          </div>
        )}
        {reached > 0 && (
          <p>
            {minutes <= 1
              ? 'Tardará menos de un minuto en salir.'
              : `Tardará unos ${minutes} minutos en salir a todos.`}
          </p>
        )}
        {truncated && (
          <p>
            El filtro alcanza a más socios de los que caben en un envío. Se mandará a los primeros {reached}; afina el
            filtro para llegar al resto.
          </p>
        )}
      </div>
    </Alert>
  );
}
