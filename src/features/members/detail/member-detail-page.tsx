/** Everything that staff see and do about one member. */
import { UserX } from 'lucide-react';
import { Redirect } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { Skeleton, SkeletonLines } from '@/common/ui/feedback/skeleton';
import { MemberAgreementsCard } from '@/features/engagement/agreements/public/member-agreements-card';
import { MemberLoyaltyCard } from '@/features/engagement/loyalty/public/member-loyalty-card';
import { useFirmasDelSocio } from '@/features/members/documents/public/member-document-states';
import { currentPeriodStart, memberDisplayName } from '@/features/members/records/public/member-record';
import { useMember } from '@/features/members/records/public/use-member';
import { NotifyMemberCard } from '@/features/people/notices/public/notify-member-card';
import { MemberHeader } from './member-header';
import { MemberTabs } from './member-tabs';
import { PlanCard } from './plan-card';
import { ProfileCard } from './profile-card';
import { useMemberPeriods } from './use-member-periods';

const BACK = 'Volver a la lista';
/**
 * Shared by the loaded page and its skeleton, so the columns stay in place when the data arrives.
 * The zero minimum lets the main column shrink below the width of its content.
 */
const COLUMNS = 'grid items-start gap-3 lg:grid-cols-[minmax(0,1fr)_20rem]';

/**
 * The id `new` belongs to the form for new members, and the redirect replaces the history entry so
 * that going back does not land here again. The guard wraps the inner component, which holds the
 * data hooks, so without the permission the fallback takes its place.
 */
export function MemberDetailPage({ id = '' }: { id?: string }) {
  if (id === 'new') return <Redirect to={ROUTES.MEMBERS.NEW} replace />;
  return (
    <PermissionGuard
      access="members.detail"
      fallback={
        <PermissionDenied
          description="No tienes permisos para ver los detalles de este socio."
          backTo={ROUTES.MEMBERS.LIST}
          backLabel={BACK}
        />
      }
    >
      {/* Another member begins on the first tab, without what was typed for this one. */}
      <MemberDetail key={id} id={id} />
    </PermissionGuard>
  );
}

/**
 * All three hooks run before the first return, and the order of those returns matters: loading,
 * then failure, then absence, then the page.
 */
function MemberDetail({ id }: { id: string }) {
  const { data: member, error, isLoading, refetch } = useMember(id);
  const { inicio, desde, cargando } = useMemberPeriods(id);
  const documents = useFirmasDelSocio(id);

  // Waits for the periods as well as the member; otherwise the page could first show a period
  // start worked out without the history and then jump to another. The documents are not waited
  // for, so the header's mark for unsigned ones may come later.
  if (isLoading || cargando) return <LoadingMember />;
  const back = (
    <Button variant="neutral" linkTo={ROUTES.MEMBERS.LIST}>
      {BACK}
    </Button>
  );
  // Must be tested before the missing member: a failed read may also leave no member, and staff
  // would be told that the person does not exist.
  if (error)
    return (
      <div className="m-auto flex flex-col items-center">
        <FailedNotice
          title="No pudimos cargar al socio"
          message={error.message || 'Ocurrió un error inesperado. Inténtalo de nuevo.'}
          retry={refetch}
        />
        {back}
      </div>
    );
  // A deleted member ends here too, with the same words as an id that matches nobody.
  if (!member)
    return (
      <Notice
        icon={<UserX aria-hidden />}
        title="No encontramos a este socio"
        description="El socio no existe o el enlace es incorrecto. Vuelve al listado para buscarlo."
        action={back}
      />
    );

  const name = memberDisplayName(member);
  // Worked out once and given to both the tabs and the plan card, so they count from the same day.
  // For a renewal bought early this is the start of the period that was already running, which can
  // be earlier than the start on the member's row.
  const periodStart = currentPeriodStart(inicio, member, desde);
  return (
    <Page>
      <MemberHeader member={member} hasUnsignedDocuments={documents.pendientes.length > 0} />
      <div className={COLUMNS}>
        <MemberTabs member={member} periodStart={periodStart} documents={documents} />
        <div className="flex min-w-0 flex-col gap-3">
          <ProfileCard member={member} />
          <PlanCard member={member} periodStart={periodStart} />
          <MemberLoyaltyCard memberId={id} />
          <NotifyMemberCard
            memberId={id}
            userId={member.userId ?? ''}
            displayName={name}
            phone={member.userPhone}
            email={member.userEmail}
            acceso={{ envioNubo: 'members.detail.notify', invitarNubo: 'members.detail.nubo' }}
          />
          <MemberAgreementsCard memberId={id} memberName={name} />
        </div>
      </div>
    </Page>
  );
}

/**
 * The skeleton says nothing to a screen reader, so a hidden status line announces the loading. The
 * blocks reuse the page's column layout.
 */
const LoadingMember = () => (
  <Page>
    <p role="status" className="sr-only">
      Cargando datos del miembro...
    </p>
    <Skeleton className="m-1 h-10 w-72" />
    <div className={COLUMNS}>
      <Card className="p-4">
        <SkeletonLines lines={8} />
      </Card>
      <Card className="p-4">
        <SkeletonLines />
      </Card>
    </div>
  </Page>
);
