/** A trainer's link to the member app: its state, how many members they advise there, and what may be done about it. */
import { formatDistanceToNow } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { Mail, RotateCw, Unlink } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatInZone, parseDateTime } from '@/common/days/date-texts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { NuboLinkStatus } from '@/features/people/nubo-link/public/nubo-link';
import {
  useInviteTrainer,
  useRefreshTrainerLink,
  useRevokeTrainerLink,
  useTrainerLinkStats,
  useTrainerLinkStatus,
} from './use-trainer-link';

interface TrainerLinkCardProps {
  employeeId: string;
  trainerDisplayName: string;
  /**
   * Without one the trainer can't be invited: the button is disabled and says why.
   */
  trainerEmail: string | null | undefined;
}

/** The server's answer decides who may have one. */
export function TrainerLinkCard(props: TrainerLinkCardProps) {
  // The badge and the buttons are chosen from this one status; the parts below don't read it
  // themselves.
  const { data: link } = useTrainerLinkStatus(props.employeeId);
  // Covers both a status that hasn't arrived and one without a partner name: the card then takes
  // no space at all.
  if (!link?.partnerName) return null;
  // A status that is neither of these two is told apart by lastInviteAt: set means an invitation
  // was sent, empty means none was.
  const isLinked = link.status === 'active';
  const isUnlinked = link.status === 'revoked';
  // The check above has ruled out a missing partner name, so the buttons can take it as a plain
  // string.
  const details = { ...props, partner: link.partnerName };
  // Refreshing is offered once there is or was a link, and the member count only while there is
  // one. Inviting is for trainers who were unlinked or never invited; after a first invitation
  // only the badge shows. Inviting and unlinking need the permission, refreshing doesn't.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
      <LinkBadge link={link} />
      {(isLinked || isUnlinked) && <RefreshButton employeeId={props.employeeId} />}
      {isLinked && <AdvisedMembers employeeId={props.employeeId} partner={link.partnerName} />}
      <PermissionGuard access="hr.employees.detail.nubo">
        {(isUnlinked || (!isLinked && !link.lastInviteAt)) && <InviteButton {...details} isAgain={isUnlinked} />}
        {isLinked && <UnlinkButton {...details} />}
      </PermissionGuard>
    </div>
  );
}

function LinkBadge({ link }: { link: NuboLinkStatus }) {
  // Read before the early returns, since hooks must run in the same order on every render.
  const zone = useGymTimeZone();
  const { status, partnerName, nuboDisplayName, lastInviteAt, lastInviteExpiresAt } = link;
  if (status === 'active')
    return (
      <Status>
        Vinculado a {partnerName}
        {nuboDisplayName && ` como @${nuboDisplayName}`}
      </Status>
    );
  if (status === 'revoked')
    return (
      <Badge color="red">
        <Unlink aria-hidden />
        Desvinculado de {partnerName}
      </Badge>
    );
  // Not linked, not unlinked and never invited: there is no state to show, only the invite button
  // beside it.
  if (!lastInviteAt) return null;
  const expiry = parseDateTime(lastInviteExpiresAt);
  // The expiry is written in the gym's time zone: 02:00 UTC on the 15th is still the 14th for a
  // gym at UTC-6. Without an expiry the text ends at "enviada".
  return (
    <Badge color="orange">
      <Mail aria-hidden />
      Invitación a {partnerName} enviada
      {expiry &&
        ` · expira ${formatInZone(expiry, { day: 'numeric' }, zone)} de ${formatInZone(expiry, { month: 'short' }, zone)}`}
    </Badge>
  );
}

const REFRESH = 'Actualizar vínculo desde Nubo';

function RefreshButton({ employeeId }: { employeeId: string }) {
  const refresh = useRefreshTrainerLink();
  return (
    <IconButton
      label={REFRESH}
      icon={<RotateCw aria-hidden />}
      isLoading={refresh.isPending}
      onClick={() => refresh.mutate(employeeId)}
    />
  );
}

function AdvisedMembers({ employeeId, partner }: { employeeId: string; partner: string }) {
  // The answer covers a list of trainers, from which this employee's entry is picked below.
  const { data: stats } = useTrainerLinkStats();
  if (!stats) return null;
  const own = stats.trainers.find((trainer) => trainer.employeeId === employeeId);
  // The age is given only beside a count of the trainer's own; next to a dash or "no disponible"
  // it would date nothing.
  const countedAt = stats.available && own ? parseDateTime(stats.generatedAt) : null;
  // Three outcomes: the number, a dash when the figures are available but hold none for this
  // trainer, and "no disponible" when they aren't. A count of 0 stays 0, because ?? replaces only
  // null and undefined.
  const count = stats.available ? (own?.advisedMembersCount ?? '—') : 'no disponible';
  return (
    <span className="text-sm text-secondary">
      Socios asesorando en {partner}: <strong className="font-semibold text-main">{count}</strong>
      {countedAt && ` · actualizado ${formatDistanceToNow(countedAt, { locale: es, addSuffix: true })}`}
    </span>
  );
}

interface LinkActionProps extends TrainerLinkCardProps {
  partner: string;
}

/**
 * Asks for confirmation before sending. While the request is pending, onOpenChange ignores
 * attempts to close the dialog, so it stays until there is an answer.
 */
function InviteButton({
  employeeId,
  trainerDisplayName,
  trainerEmail,
  partner,
  isAgain,
}: LinkActionProps & { isAgain: boolean }) {
  const [isAsking, setAsking] = useState(false);
  // Runs with the server's answer: the message names the address found there, not the one from the
  // props, and the dialog closes only now.
  const invitation = useInviteTrainer(({ sentToEmail }) => {
    toast.success(`Invitación enviada a ${sentToEmail}`, { description: 'Expira en 7 días.' });
    setAsking(false);
  });
  // An address of nothing but spaces becomes '' and disables the button just as a missing one
  // does.
  const email = trainerEmail?.trim();
  const verb = isAgain ? 'Reinvitar' : 'Invitar';
  return (
    <>
      <Button
        variant="neutral"
        size="small"
        icon={<Mail aria-hidden />}
        isLoading={invitation.isPending}
        disabledReason={email ? invitation.reason : 'El entrenador no tiene email registrado'}
        onClick={() => setAsking(true)}
      >
        {invitation.isPending ? 'Enviando…' : isAgain ? 'Reinvitar a Nubo' : 'Invitar a Nubo'}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(open) => invitation.isPending || setAsking(open)}
        title={`¿${verb} a ${partner}?`}
        description={
          <>
            Se enviará un correo a <strong className="wrap-anywhere text-main">{email}</strong> con un enlace para que{' '}
            <strong className="text-main">{trainerDisplayName}</strong> {isAgain ? 'vuelva a vincular' : 'vincule'} su
            cuenta de entrenador. El enlace expira en 7 días y solo puede usarse una vez.
          </>
        }
        actionLabel="Enviar invitación"
        isLoading={invitation.isPending}
        disabledReason={invitation.reason}
        onConfirm={(event) => {
          // Confirming must not close the dialog by itself: it shows the progress, and the
          // callback above closes it.
          event.preventDefault();
          // It is still on screen while it fades out, and a second invitation would void the first.
          if (isAsking) invitation.mutate(employeeId);
        }}
      />
    </>
  );
}

/**
 * Works like the invitation: ask first, keep the dialog open while the request runs, close it from
 * the answer.
 */
function UnlinkButton({ employeeId, trainerDisplayName, partner }: LinkActionProps) {
  const [isAsking, setAsking] = useState(false);
  // The partner's name in the message comes from the answer, while the dialog's texts use the one
  // from the card.
  const unlink = useRevokeTrainerLink(({ partnerName }) => {
    toast.success(`${trainerDisplayName} desvinculado de ${partnerName}`);
    setAsking(false);
  });
  return (
    <>
      <Button
        variant="neutral"
        text
        size="small"
        icon={<Unlink aria-hidden />}
        isLoading={unlink.isPending}
        onClick={() => setAsking(true)}
      >
        {unlink.isPending ? 'Desvinculando…' : 'Desvincular'}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(open) => unlink.isPending || setAsking(open)}
        title={`¿Desvincular de ${partner}?`}
        description={
          <>
            Se cancelará la vinculación de <strong className="text-main">{trainerDisplayName}</strong> con {partner}. El
            entrenador dejará de ser accionable en la app y se le notificará. Podrás volver a invitarlo más adelante.
          </>
        }
        actionLabel="Desvincular"
        variant="danger"
        isLoading={unlink.isPending}
        disabledReason={unlink.reason}
        onConfirm={(event) => {
          event.preventDefault();
          // isAsking is already false once the callback has closed the dialog, so a late click on
          // the fading button sends no second request.
          if (isAsking) unlink.mutate(employeeId);
        }}
      />
    </>
  );
}
