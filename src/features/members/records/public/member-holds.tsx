/** What keeps a paid member out, for whoever sells to them: a frozen membership, or an account that isn't active. */
import { useRecord } from '@/common/replica/use-rows';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import type { MemberRecord } from './member-record';

type Holds = Pick<MemberRecord, 'status' | 'membershipStatus'>;

export const FROZEN_LABEL = 'Congelada';

export const isFrozen = ({ membershipStatus }: Partial<Holds>): boolean => membershipStatus === 'FROZEN';

export const isAccountSuspended = ({ status }: Partial<Holds>): boolean =>
  status === 'SUSPENDED' || status === 'CANCELLED';

/** Stands beside the label that follows from the dates. */
export const FrozenBadge = ({ member }: { member: Partial<Holds> }) =>
  isFrozen(member) && <Badge color="blue">{FROZEN_LABEL}</Badge>;

/** Live: the account may be suspended at another desk while its member stands at the counter. */
export const useMemberHolds = (memberId: string | undefined): Partial<Holds> =>
  useRecord<Holds>(
    ['member-holds', memberId],
    'SELECT status, membership_status FROM members WHERE id = ?',
    [memberId ?? ''],
    { enabled: memberId !== undefined },
  ).data ?? {};

/** Before a sale. A frozen membership only matters to whoever buys another one. */
export function MemberHoldsAlert({ member, buysMembership }: { member: Partial<Holds>; buysMembership: boolean }) {
  if (isAccountSuspended(member))
    return (
      <Alert kind="warning" className="py-1.5">
        La cuenta de este socio está {member.status === 'SUSPENDED' ? 'suspendida' : 'cancelada'}: el torniquete no le
        abrirá hasta que se reactive.
      </Alert>
    );
  return (
    buysMembership &&
    isFrozen(member) && (
      <Alert kind="warning" className="py-1.5">
        Su membresía está congelada: otra empezaría al terminar ese periodo.
      </Alert>
    )
  );
}
