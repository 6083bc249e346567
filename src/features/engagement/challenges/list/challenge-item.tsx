/** One challenge of the list, with what can be done to it now. */
import { Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { hasPassed, isUnderWay } from '@/common/rules/challenges/challenge-rules';
import { labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import {
  type Challenge,
  CHALLENGE_DELIVERY_LABELS,
  formatChallengeWindow,
  formatGoal,
  KIND_LABELS,
  VALIDATION_LABELS,
} from '../records/challenge';
import { ChallengeStatusBadge } from '../records/challenge-status-badge';

export type ChallengeAction = 'publish' | 'cancel' | 'edit' | 'delete';

interface ChallengeItemProps {
  challenge: Challenge;
  /**
   * Handed in by the list, so that its rows judge the dates by the same moment.
   */
  now: number;
  /** Undefined while it isn't known. */
  pendingPrizes: number | undefined;
  onAction: (action: ChallengeAction) => void;
}

/**
 * Undefined means that the count isn't known, which blocks the deletion just as pending prizes do;
 * only a known zero gives null and lets it go ahead. With 1 pending the text says "1 premio". The
 * confirmation also calls this with the number of winners that the app reports.
 */
export function whyNotDeletable(pending: number | undefined) {
  if (pending === undefined) return 'Comprobando si quedan premios por entregar…';
  if (pending === 0) return null;
  return `Este reto tiene ${countOf(pending, 'premio', 'premios')} sin entregar. Entrégalos o anúlalos (desde el detalle del reto) antes de eliminarlo.`;
}

/**
 * The status and the clock decide which buttons appear. A draft can be edited at any time, even
 * after its end, but published only until then. A published challenge can be cancelled, and edited
 * while it isn't under way. A cancelled one offers nothing but its deletion. The row itself writes
 * nothing: it reports the chosen action through `onAction`.
 */
export function ChallengeItem({ challenge, now, pendingPrizes, onAction }: ChallengeItemProps) {
  const { status, prizes, requiresValidation, nuboDeliveryStatus: delivery } = challenge;
  const [isDraft, isPublished] = [status === 'DRAFT', status === 'PUBLISHED'];
  // Parts that don't apply are `false` and are filtered out before joining, so no stray separator
  // remains.
  const details = [
    formatChallengeWindow(challenge),
    requiresValidation !== 'none' && labelOf(VALIDATION_LABELS, requiresValidation),
    prizes.length > 0 && countOf(prizes.length, 'premio', 'premios'),
  ];
  // Becomes the delete button's `disabledReason`: null leaves it enabled, a text disables it and
  // says why.
  const kept = whyNotDeletable(pendingPrizes);
  // The title link's `after:inset-0` stretches it over the whole row, so a click anywhere opens
  // the detail. The buttons lie in a `relative` container that comes later and so is painted above
  // the link; without that, their clicks would land on the link.
  const button = (action: ChallengeAction, label: string) => (
    <Button variant="neutral" size="small" onClick={() => onAction(action)}>
      {label}
    </Button>
  );

  return (
    <li className="relative flex items-center gap-4 px-4 py-3 has-[a:hover]:bg-hovered">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <PageLink
            href={ROUTES.CHALLENGES.DETAIL(challenge.id)}
            className="truncate font-medium after:absolute after:inset-0"
          >
            {challenge.title}
          </PageLink>
          <ChallengeStatusBadge status={status} />
          {isPublished && delivery && delivery !== 'delivered' && (
            <Badge color={delivery === 'pending' ? 'default' : 'red'}>
              {labelOf(CHALLENGE_DELIVERY_LABELS, delivery)}
            </Badge>
          )}
        </div>
        <p className="text-sm text-secondary">
          {formatGoal(challenge)} · {labelOf(KIND_LABELS, challenge.kind)}
        </p>
        <p className="text-sm text-secondary">{details.filter(Boolean).join(' · ')}</p>
      </div>
      <div className="relative flex items-center gap-2">
        <PermissionGuard access="challenges.edit">
          {isDraft && !hasPassed(challenge.endsAt, now) && button('publish', 'Publicar')}
          {isPublished && button('cancel', 'Cancelar')}
          {(isDraft || (isPublished && !isUnderWay(challenge, now))) && button('edit', 'Editar')}
        </PermissionGuard>
        <PermissionGuard access="challenges.delete">
          <IconButton
            variant="danger"
            label="Eliminar reto"
            disabledReason={kept}
            icon={<Trash2 aria-hidden />}
            onClick={() => onAction('delete')}
          />
        </PermissionGuard>
      </div>
    </li>
  );
}
