/** Renews or changes a member's membership: staff choose the plan here, the point of sale takes the payment. */
import { UserX } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { formatDayLocale } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { FrozenBadge, MemberHoldsAlert, useMemberHolds } from '@/features/members/records/public/member-holds';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { useMemberRecordQuery } from '@/features/members/records/public/use-member';
import { PlanChoice } from './plan-choice';

const BACK = 'Volver al Miembro';

/**
 * One read of the member feeds both cards. The guard stands after that read because its refusal
 * links back to the member's own page, so the loading, failure and not-found screens don't depend
 * on the permission checked here.
 */
export function RenewMembershipPage({ id = '' }: { id?: string }) {
  const { data: member, error, isLoading, refetch } = useMemberRecordQuery(id);
  // While the first read runs there is no member yet. This must come before the test for an absent
  // one, or the page would say that nobody was found before the answer arrives.
  if (isLoading) return <LoadingSpinner size="lg" text="Cargando información del miembro..." className="m-auto" />;
  // A failed read is told apart from an empty one: it offers another try instead of claiming that
  // the person doesn't exist.
  if (error) return <FailedNotice what="los datos del socio" retry={refetch} />;
  if (!member)
    return (
      <Notice
        icon={<UserX aria-hidden />}
        title="No se encontró el miembro"
        action={<Button linkTo={ROUTES.MEMBERS.LIST}>Volver a Miembros</Button>}
      />
    );

  const detail = ROUTES.MEMBERS.DETAIL(member.id);
  return (
    <PermissionGuard
      access="members.renew"
      fallback={
        <PermissionDenied
          subtitle="No tienes permisos para renovar membresías"
          description="Necesitas permisos de actualización en el módulo de Socios para renovar membresías."
          backTo={detail}
          backLabel={BACK}
        />
      }
    >
      <Page fill>
        <PageHeader
          title="Renovar / Actualizar Membresía"
          subtitle={`Selecciona un plan para ${memberDisplayName(member)}`}
          backTo={detail}
          backLabel={BACK}
        />
        <div className="grid items-start gap-3 lg:min-h-0 lg:grid-cols-[18rem_minmax(0,1fr)] lg:grid-rows-[minmax(0,1fr)]">
          <CurrentMembership member={member} />
          {/* Another member begins without a choice. */}
          <PlanChoice key={member.id} member={member} />
        </div>
      </Page>
    </PermissionGuard>
  );
}

/**
 * Shown in two places: as the plan when the member has none, and as the state when the status has
 * no entry in STATES.
 */
const NO_MEMBERSHIP = 'Sin membresía';

/**
 * Keyed by the stored status exactly as written, in capitals. A status without an entry, such as
 * CANCELLED, takes the fallback pair in CurrentMembership.
 */
const STATES: Readonly<Record<string, [label: string, tone: StatusTone]>> = {
  ACTIVE: ['Activa', 'ok'],
  EXPIRED: ['Expirada', 'danger'],
  PENDING: ['Pendiente', 'off'],
};

function CurrentMembership({ member }: { member: MemberRecord }) {
  const { membershipStatus: status, membershipExpirationDate: expiration, currentMembership } = member;
  // A null status becomes '', which has no entry, so the card says «Sin membresía» in the off
  // tone; 'EXPIRED' gives «Expirada» in the danger tone.
  const [label, tone] = STATES[status ?? ''] ?? [NO_MEMBERSHIP, 'off'];
  // The hook needs the member's id, which the page has only after its early returns, where React
  // allows no hook call. This component gets a member that is already loaded, so the call runs on
  // every render.
  const holds = useMemberHolds(member.id);
  // The expiration is cut to its first ten characters: of '2026-03-10T00:00:00Z' only '2026-03-10'
  // reaches the formatter, without a time that a zone could shift. The holds are spread after the
  // member, so they win over fields of the same name.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Membresía Actual</CardTitle>
      </CardHeader>
      <CardContent className="py-2">
        <Facts>
          <Fact name="Plan">{currentMembership?.name ?? NO_MEMBERSHIP}</Fact>
          <Fact name="Estado">
            <span className="inline-flex flex-wrap gap-1.5">
              <Status tone={tone}>{label}</Status>
              <FrozenBadge member={member} />
            </span>
          </Fact>
          <Fact name={status === 'ACTIVE' ? 'Vence el' : 'Venció el'}>
            {expiration
              ? formatDayLocale(expiration.slice(0, 10), { day: 'numeric', month: 'long', year: 'numeric' })
              : 'N/A'}
          </Fact>
        </Facts>
        <MemberHoldsAlert member={{ ...member, ...holds }} buysMembership />
      </CardContent>
    </Card>
  );
}
