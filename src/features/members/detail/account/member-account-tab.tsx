/** What reception is asked about a member: may they enter, what have they paid, and what does their plan still give. */
import { useTodayDateString } from '@/common/clock/use-today';
import { MemberAdjustmentsCard } from '@/features/members/adjustments/public/member-adjustments-card';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { periodFiguresOf } from '../period-figures';
import { AccountStatusCard } from './account-status-card';
import { MembershipDetailsCard } from './membership-details-card';
import { PaymentsCard } from './payments-card';
import { ServiceAccessCard } from './service-access-card';

interface MemberAccountTabProps {
  member: MemberRecord;
  inicioDelPeriodo: string | null;
  /** These two open the page's confirmations. */
  onSuspend: () => void;
  onReactivate: () => void;
}

export function MemberAccountTab({ member, inicioDelPeriodo, onSuspend, onReactivate }: MemberAccountTabProps) {
  const figures = periodFiguresOf(member, inicioDelPeriodo, useTodayDateString());
  return (
    <>
      <AccountStatusCard member={member} figures={figures} onSuspend={onSuspend} onReactivate={onReactivate} />
      <PaymentsCard member={member} />
      <MembershipDetailsCard member={member} periodStart={inicioDelPeriodo} span={figures.span} />
      <MemberAdjustmentsCard memberId={member.id} />
      <ServiceAccessCard memberId={member.id} />
    </>
  );
}
