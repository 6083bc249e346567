/**
 * What whoever sells to a member must know first: what keeps them out though they pay, and a membership that they have paid
 * here already.
 */
import type { ReactNode } from 'react';
import { DEAD_LETTER_TABLE } from '@/common/powersync/dead-letters';
import { useRecord } from '@/common/replica/use-rows';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import type { MemberRecord } from './member-record';

type Holds = Pick<MemberRecord, 'status' | 'membershipStatus'>;

/** The plan of a membership sold at this computer that isn't in the member's record yet; null when there is none. */
interface PaidHere {
  /** Its sale waits for its upload. */
  unsentPlan: string | null;
  /** Its sale didn't get through, and is kept among the sync errors. */
  refusedPlan: string | null;
}

type MemberHolds = Partial<Holds & PaidHere>;

export const FROZEN_LABEL = 'Congelada';

export const isFrozen = ({ membershipStatus }: Partial<Holds>): boolean => membershipStatus === 'FROZEN';

export const isAccountSuspended = ({ status }: Partial<Holds>): boolean =>
  status === 'SUSPENDED' || status === 'CANCELLED';

/** Stands beside the label that follows from the dates. */
export const FrozenBadge = ({ member }: { member: Partial<Holds> }) =>
  isFrozen(member) && <Badge color="blue">{FROZEN_LABEL}</Badge>;

/** The lines `d` of sales `s` that the server doesn't have yet: it gives each its folio, and changes the member only then. */
export const UNSENT_LINES = `sales s JOIN sale_details d ON d.sale_id = s.id
  AND +s.folio IS NULL AND +s.status <> 'CANCELLED' AND +s.deleted_at IS NULL AND +d.deleted_at IS NULL`;

/** A damaged one must not hide the others. The sale is the first change of its transaction. */
const REFUSED_SALES = `SELECT iif(json_valid(ops_json), ops_json, '[]') AS changes FROM ${DEAD_LETTER_TABLE}
  WHERE table_name = 'sales' AND status = 'pending' AND deleted_at IS NULL`;

const READ_HOLDS = `SELECT m.status, m.membership_status,
    (SELECT d.description FROM ${UNSENT_LINES} WHERE s.user_id = m.user_id AND +d.item_type = 'MEMBERSHIP') AS unsent_plan,
    (SELECT line.value ->> '$.opData.description' FROM (${REFUSED_SALES}) sale, json_each(sale.changes) line
      WHERE sale.changes ->> '$[0].opData.user_id' = m.user_id
        AND line.value ->> '$.opData.item_type' = 'MEMBERSHIP') AS refused_plan
  FROM members m WHERE m.id = ?`;

const UNKNOWN: MemberHolds = {};

/** Live: the account may be suspended at another desk while its member stands at the counter. */
export const useMemberHolds = (memberId: string | undefined): MemberHolds =>
  useRecord<Holds & PaidHere>(['member-holds', memberId], READ_HOLDS, [memberId ?? ''], {
    enabled: memberId !== undefined,
  }).data ?? UNKNOWN;

const Notice = ({ children }: { children: ReactNode }) => (
  <Alert kind="warning" className="py-1.5">
    {children}
  </Alert>
);

/** Until the server has the sale, every screen shows the membership as it was before. */
export function PaidMembershipAlert({ member: { unsentPlan, refusedPlan } }: { member: MemberHolds }) {
  if (refusedPlan)
    return (
      <Notice>
        Ya pagó «{refusedPlan}», pero esa venta no llegó al servidor. Pide a quien administra que la revise en Errores
        de sincronización.
      </Notice>
    );
  return (
    unsentPlan && <Notice>Ya pagó «{unsentPlan}». Su vigencia cambiará cuando esa venta llegue al servidor.</Notice>
  );
}

/** Before a sale. A frozen or paid membership only matters to whoever buys another one. */
export function MemberHoldsAlert({ member, buysMembership }: { member: MemberHolds; buysMembership: boolean }) {
  const isShutOut = isAccountSuspended(member);
  return (
    <>
      {isShutOut && (
        <Notice>
          La cuenta de este socio está {member.status === 'SUSPENDED' ? 'suspendida' : 'cancelada'}: el torniquete no le
          abrirá hasta que se reactive.
        </Notice>
      )}
      {buysMembership && !isShutOut && isFrozen(member) && (
        <Notice>Su membresía está congelada: otra empezaría al terminar ese periodo.</Notice>
      )}
      {buysMembership && <PaidMembershipAlert member={member} />}
    </>
  );
}
