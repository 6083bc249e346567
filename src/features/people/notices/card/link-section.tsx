/** Whether the member app reaches a person, and what to do when it doesn't. */
import { Smartphone, UserPlus } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import type { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import { useRecipientSignals } from '../compose/use-recipient-reads';

/**
 * Without children the line holds only its text, as it does for an employee; a retry, invite or
 * add button goes to the right and wraps below the text when space is short.
 */
const Row = ({ text, children }: { text: ReactNode; children?: ReactNode }) => (
  <div className="flex flex-wrap items-center justify-between gap-2">
    <p className="text-sm text-secondary">{text}</p>
    {children}
  </div>
);

interface MemberLinkSectionProps {
  /**
   * The whole query result comes in, not just its data, because the section also needs its loading
   * and fetching states and `refetch` for the retry button.
   */
  link: ReturnType<typeof useNuboLinkStatusQuery>;
  inviteButton: ReactNode;
}

export function MemberLinkSection({ link, inviteButton }: MemberLinkSectionProps) {
  // Loading must be tested before the missing data below, or the first lookup would show up as a
  // failure.
  if (link.isLoading) return <SkeletonLines lines={2} />;
  // An error counts even when `data` still holds an answer, so a failed lookup shows the retry row
  // rather than a status that may be outdated.
  if (link.isError || !link.data)
    return (
      <Row text="No se pudo consultar el vínculo de Nubo.">
        <RetryButton isLoading={link.isFetching} onClick={() => void link.refetch()} />
      </Row>
    );

  const { status, partnerName, nuboDisplayName } = link.data;
  // Without a partner name nothing is drawn, whatever the status: neither the badge nor the invite
  // button.
  if (!partnerName) return null;
  // Only 'revoked' has its own wording. Every other status that isn't 'active' reads as an account
  // not linked yet, and all of them offer the invite button.
  if (status !== 'active')
    return (
      <Row text={status === 'revoked' ? 'Desvinculó su cuenta de Nubo.' : 'Aún no vincula su cuenta de Nubo.'}>
        {inviteButton}
      </Row>
    );
  return (
    <p className="flex flex-wrap items-center gap-2 text-sm text-secondary">
      <Badge color="green">
        <Smartphone aria-hidden />
        {partnerName}
      </Badge>
      {nuboDisplayName && <span>@{nuboDisplayName}</span>}
    </p>
  );
}

export function NonMemberSection({ userId }: { userId: string }) {
  const { signals } = useRecipientSignals(userId);
  // Signals are missing both during the read and after a failed one, so this sentence says nothing
  // about the person's job and offers no button.
  if (!signals) return <Row text="Los avisos en Nubo son para socios." />;
  if (signals.isEmployee)
    return (
      <Row text="Forma parte del personal, así que no recibe avisos en Nubo —esos son para socios—. Por WhatsApp sí se le puede escribir." />
    );
  // The guard wraps only the button; the sentence stands outside it and doesn't depend on the
  // user's rights.
  return (
    <Row text="Solo los socios reciben avisos en Nubo.">
      <PermissionGuard access="members.new">
        <Button variant="neutral" size="small" icon={<UserPlus aria-hidden />} linkTo={ROUTES.MEMBERS.NEW}>
          Agregar función de socio
        </Button>
      </PermissionGuard>
    </Row>
  );
}
