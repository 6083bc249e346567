/** Shows a member's link to the member app, reads it again, and ends it. Without a status they show nothing. */
import { useQueryClient } from '@tanstack/react-query';
import { RotateCw, Unlink } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { refreshUnwatched } from '@/common/query-keys';
import { useServerAction } from '@/common/server/use-server-action';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { linkBadgeOf } from '../link-badge';
import { nuboLinkService, type NuboLinkStatus } from './nubo-link';

interface LinkProps {
  memberId: string;
  status: NuboLinkStatus | undefined;
}

/**
 * Words the status in the gym's time zone, and renders nothing when `linkBadgeOf` gives null. The
 * class names let a long text wrap instead of being cut to one line.
 */
export function NuboLinkBadge({ status }: Pick<LinkProps, 'status'>) {
  const badge = linkBadgeOf(status, useGymTimeZone());
  return (
    badge && (
      <Badge
        color={badge.color}
        className="h-auto min-h-5 shrink rounded-control text-center wrap-anywhere whitespace-normal"
      >
        {badge.text}
      </Badge>
    )
  );
}

const REFRESH = 'Actualizar vínculo desde Nubo';

/** A failure leaves the status as it is, without a message. */
export function NuboLinkRefreshButton({ memberId, status }: LinkProps) {
  // The hooks come before the early return because React needs them in the same order on each
  // render, also while there is no status.
  const cache = useQueryClient();
  const refresh = useServerAction({
    send: nuboLinkService.refreshLinkInfo,
    failure: 'No se pudo actualizar el vínculo Nubo',
    // Puts the answer straight into the cache, so whatever reads this key shows it without another
    // request. The `id` is the one that was sent, so a late answer is still filed under its own
    // member.
    onSuccess: (current, id) => cache.setQueryData(['nuboLinkStatus', id], current),
  });
  // A revoked link can still be read again; one that never existed has nothing to refresh.
  if (!status?.partnerName || status.status === 'never_linked') return null;
  return (
    <IconButton
      label={REFRESH}
      icon={<RotateCw aria-hidden />}
      isLoading={refresh.isPending}
      onClick={() => refresh.mutate(memberId)}
    />
  );
}

/**
 * Asks for confirmation before ending an active link. The dialog's state lives here, beside the
 * request, so that success can close it while a failure leaves it open for another try.
 */
export function NuboUnlinkButton({ memberId, memberDisplayName, status }: LinkProps & { memberDisplayName: string }) {
  const [isAsking, setAsking] = useState(false);
  const unlink = useServerAction({
    send: nuboLinkService.revokeLink,
    failure: 'Error desconocido',
    mayHaveHappened: 'el socio sí se haya desvinculado',
    // Uses the same key as the refresh button's cache entry, for the member that was sent.
    invalidate: (cache, id) => refreshUnwatched(cache, ['nuboLinkStatus', id]),
    // The partner's name comes from the answer, not from `status`, which may have changed by then.
    onSuccess({ partnerName }) {
      toast.success(`${memberDisplayName} desvinculado de ${partnerName}`);
      setAsking(false);
    },
    // Does not touch `isAsking`, so the question remains behind the message.
    onError: ({ message }) => toast.error('No se pudo desvincular', { description: message }),
  });
  const partner = status?.partnerName;
  const isLinked = status?.status === 'active';
  // After a lost answer the question must not come back with the member's next link.
  if (isAsking && !isLinked) setAsking(false);
  // Stands after the reset above: the component stays mounted while it renders nothing, and an
  // `isAsking` left true would reopen the dialog once the member is linked again.
  if (!partner || !isLinked) return null;
  return (
    <PermissionGuard module="members" permissionLevel="update">
      <Button variant="danger" text icon={<Unlink aria-hidden />} onClick={() => setAsking(true)}>
        Desvincular de {partner}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(open) => unlink.isPending || setAsking(open)}
        title={`¿Desvincular de ${partner}?`}
        description={`Se cancelará la vinculación de ${memberDisplayName} con ${partner}. El socio dejará de ver la información del gimnasio en la app y se le notificará. Podrás volver a invitarlo más adelante.`}
        actionLabel={unlink.isPending ? 'Desvinculando...' : 'Desvincular'}
        variant="danger"
        isLoading={unlink.isPending}
        disabledReason={unlink.blocked && unlink.reason}
        onConfirm={(event) => {
          // Holds back the default reaction to the click, so that closing is left to `onSuccess`.
          // While the request runs, `onOpenChange` ignores attempts to close as well.
          event.preventDefault();
          unlink.mutate(memberId);
        }}
      />
    </PermissionGuard>
  );
}
