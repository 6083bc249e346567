/** The card of a member's or a user's page through which staff reach that person. */
import { MessageSquareText } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { tiempoRelativo } from '@/common/days/clock-times';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import { MemberLinkSection, NonMemberSection } from '../card/link-section';
import { announcementFeatureFlags } from '../compose/announcement-feature-flags';
import { usableContact } from '../compose/recipient';
import { AnnouncementTemplatesDialog } from '../manager/announcement-templates-dialog';
import { ComposeAnnouncementDialog } from './compose-announcement-dialog';
import { InviteToNuboButton } from './invite-to-nubo-button';
import { lastAnnouncementFor, useRecentAnnouncementsStore } from './recent-announcements';

interface NotifyMemberCardProps {
  /** Null for a user who is no member. */
  memberId: string | null;
  /**
   * Needed even without a membership: the last notice is looked up by it, not by `memberId`.
   */
  userId: string;
  displayName: string;
  /**
   * May hold a placeholder such as "N/A", which `usableContact` turns into null.
   */
  phone?: string | null;
  email?: string | null;
  className?: string;
  /** The page's own rights to invite to the member app and to send through it. */
  acceso: { invitarNubo: AccessKey; envioNubo: AccessKey };
}

/**
 * Covers the four combinations of the two channels. With the app closed and a usable phone,
 * (false, true) gives "Se enviará por WhatsApp."
 */
function channelsText(byApp: boolean, byPhone: boolean): string {
  if (byApp) return byPhone ? 'Se puede enviar por Nubo o por WhatsApp.' : 'Se enviará por Nubo.';
  return byPhone ? 'Se enviará por WhatsApp.' : 'Esta persona no tiene teléfono registrado.';
}

/**
 * One status query feeds the link section, the invitation button, the channel text and the compose
 * dialog, so they agree with each other. A null `memberId` swaps the link section for the one for
 * non-members. The phone stays in `props`, which keeps the raw value apart from the cleaned
 * `phone` that the rest of the card uses.
 */
export function NotifyMemberCard({
  memberId,
  userId,
  displayName,
  email,
  className,
  acceso,
  ...props
}: NotifyMemberCardProps) {
  // One value for both dialogs, so they cannot be open together.
  const [dialog, setDialog] = useState<'compose' | 'templates' | null>(null);
  // Ignores the argument of `onOpenChange`: whatever change a dialog reports closes it. Opening
  // happens only through the buttons.
  const close = () => setDialog(null);
  const link = useNuboLinkStatusQuery({ memberId });
  // Undefined until the first answer and after a failed first read; the person then counts as not
  // linked, and WhatsApp remains usable.
  const status = link.data;
  // An active status without a partner name does not count as linked.
  const isLinked = status?.status === 'active' && Boolean(status.partnerName);
  const isAppEnabled = announcementFeatureFlags.GYM_ANNOUNCEMENTS;
  // Both are needed: for a linked member with the flag off, only the phone counts.
  const byApp = isAppEnabled && isLinked;
  // Null when there is no usable number. If `byApp` is false as well, the compose button is
  // disabled and gives the reason.
  const phone = usableContact(props.phone);

  return (
    <Card className={className}>
      <CardHeader className="justify-between">
        <CardTitle>Notificar</CardTitle>
        <PermissionGuard access="settings.announcement_templates">
          <Button variant="neutral" text size="small" className="-my-2 -mr-2" onClick={() => setDialog('templates')}>
            Plantillas
          </Button>
        </PermissionGuard>
      </CardHeader>
      <CardContent className="gap-3 pt-3">
        {memberId ? (
          <MemberLinkSection
            link={link}
            inviteButton={
              <PermissionGuard access={acceso.invitarNubo}>
                <InviteToNuboButton
                  memberId={memberId}
                  memberDisplayName={displayName}
                  memberEmail={email}
                  status={status}
                />
              </PermissionGuard>
            }
          />
        ) : (
          <NonMemberSection userId={userId} />
        )}
        <div className="flex flex-col gap-1.5 text-xs text-secondary">
          <Button
            variant={byApp ? 'primary' : 'neutral'}
            outline={byApp}
            icon={<MessageSquareText aria-hidden />}
            disabledReason={!byApp && !phone && 'Sin Nubo vinculado y sin teléfono no hay por dónde avisarle'}
            onClick={() => setDialog('compose')}
          >
            Escribir aviso
          </Button>
          <p>{channelsText(byApp, phone !== null)}</p>
          <LastNotice userId={userId} />
        </div>
      </CardContent>
      <ComposeAnnouncementDialog
        open={dialog === 'compose'}
        onOpenChange={close}
        memberId={memberId}
        userId={userId}
        displayName={displayName}
        phone={phone}
        canSendToNubo={isLinked}
        destinatarioPendiente={isAppEnabled && link.isLoading}
        vinculoDesconocido={link.isLoadingError}
        envioNuboAccess={acceso.envioNubo}
      />
      <AnnouncementTemplatesDialog open={dialog === 'templates'} onOpenChange={close} />
    </Card>
  );
}

/**
 * Being a component of its own, it takes the clock's ticks without rendering the whole card again.
 */
function LastNotice({ userId }: { userId: string }) {
  // Each tick renders anew, which ages the relative time and also runs the selector below again,
  // so a notice disappears once it is more than 24 hours old.
  const now = useClockTick();
  // Returns the entry object held in the store, so the result stays the same between reads.
  // Selecting the pruned list instead would give a new array each time, which looks like a change
  // on every read.
  const last = useRecentAnnouncementsStore(({ recent }) => lastAnnouncementFor(recent, userId));
  return (
    last && <p className="text-main">Ya le enviaste un aviso {tiempoRelativo(last.sentAt, now)} · en este equipo</p>
  );
}
