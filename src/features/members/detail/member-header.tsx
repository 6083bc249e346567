/** The member's name, what is to be known at a glance, and the two main actions. */
import { CalendarPlus, CreditCard, Hash, PenLine } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { PageHeader } from '@/common/page/page-header';
import type { HeaderBadge } from '@/common/page/page-header-parts';
import { ROUTES } from '@/common/routing/routes';
import { GrantCourtesyDaysDialog } from '@/features/members/adjustments/public/grant-courtesy-days-dialog';
import { FROZEN_LABEL, isFrozen } from '@/features/members/records/public/member-holds';
import {
  memberDisplayName,
  memberMembershipState,
  type MemberRecord,
} from '@/features/members/records/public/member-record';
import { mediumDay, planNameOf } from './member-texts';

/**
 * Keyed by the result of `memberMembershipState`. The lookup in `MemberHeader` gives "Sin
 * membresía" for a state that has no entry here, so a new state needs its own line or it reads as
 * no membership at all.
 */
const MEMBERSHIP_BADGES: Readonly<Record<string, HeaderBadge>> = {
  active: { label: 'Vigente', color: 'emerald', pulse: true },
  'expiring-soon': { label: 'Por vencer', color: 'amber', pulse: true },
  expired: { label: 'Vencida', color: 'rose' },
  'not-started': { label: 'Aún no inicia', color: 'amber' },
};

/**
 * Holds just the account statuses that call for a badge. Any other status, or none, adds nothing
 * to the header.
 */
const ACCOUNT_BADGES: Readonly<Record<string, HeaderBadge>> = {
  SUSPENDED: { label: 'Cuenta suspendida', color: 'rose' },
  CANCELLED: { label: 'Cuenta cancelada' },
};

const FROZEN: HeaderBadge = { label: FROZEN_LABEL, color: 'blue' };

const UNSIGNED: HeaderBadge = { label: 'Firma pendiente', color: 'amber', icon: <PenLine aria-hidden /> };

/**
 * Builds the header from the member record and keeps the courtesy days dialog beside it, since the
 * dialog's open state is set by one of the header's actions.
 */
export function MemberHeader({
  member,
  hasUnsignedDocuments,
}: {
  member: MemberRecord;
  hasUnsignedDocuments: boolean;
}) {
  // The same access key guards the documents tab in `DETAIL_TABS`, so the pending signature badge
  // isn't shown to a user who lacks that access.
  const { hasAccess: seesDocuments } = usePermissionGuard({ access: 'members.detail.documents' });
  const { id, memberNumber, membershipExpirationDate: expiration } = member;
  const name = memberDisplayName(member);
  const [isGranting, setGranting] = useState(false);
  // Goes to the renew action as its `disabledReason`. Granting days doesn't take it into account.
  const noSaleReason = useNoSaleReason();
  // An absent badge is an empty array, which `flat()` removes, so no null reaches `PageHeader`.
  // The membership badge comes first and is the one that is present for every member. An active,
  // frozen member without a status, pending signatures or a number ends with two badges: "Vigente"
  // and the frozen one.
  const badges = [
    MEMBERSHIP_BADGES[memberMembershipState(member)] ?? { label: 'Sin membresía' },
    isFrozen(member) ? FROZEN : [],
    ACCOUNT_BADGES[member.status ?? ''] ?? [],
    hasUnsignedDocuments && seesDocuments ? UNSIGNED : [],
    memberNumber ? { label: memberNumber, icon: <Hash aria-hidden /> } : [],
  ].flat();
  // The expiration date decides the subtitle: with one it reads as plan and "Vence 5 mar 2025",
  // without one it falls back to the join date.
  return (
    <>
      <PageHeader
        title={name}
        subtitle={
          expiration
            ? `${planNameOf(member)} · Vence ${mediumDay(expiration)}`
            : `Miembro desde ${mediumDay(member.joinDate)}`
        }
        badges={badges}
        backTo={ROUTES.MEMBERS.LIST}
        backLabel="Volver al listado"
        actions={[
          {
            label: 'Agregar Días',
            icon: <CalendarPlus aria-hidden />,
            variant: 'secondary',
            access: 'members.detail.add_days',
            onClick: () => setGranting(true),
          },
          {
            label: 'Renovar Membresía',
            icon: <CreditCard aria-hidden />,
            access: 'members.renew',
            href: ROUTES.MEMBERS.RENEW(id),
            disabledReason: noSaleReason,
          },
        ]}
      />
      <GrantCourtesyDaysDialog
        open={isGranting}
        onOpenChange={setGranting}
        targets={[{ memberId: id, name, expirationDate: expiration, birthDate: member.userBirthDate }]}
      />
    </>
  );
}
