/** When the current period began and when it ends, and the way to move that end. */
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { ExpiryAdjustmentDialog } from '@/features/members/adjustments/public/expiry-adjustment-dialog';
import { useSubmitExpiryAdjustment } from '@/features/members/adjustments/public/use-submit-expiry-adjustment';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { shortDay } from '../member-texts';

/**
 * `periodStart` is passed apart from the member because it can be earlier than the member's own
 * start date. After an early renewal of a January period, the card shows 1 January although the
 * member's row starts on 1 February.
 */
interface MembershipDetailsCardProps {
  member: MemberRecord;
  periodStart: string | null;
  /** Days from that start to the expiration. */
  span: number;
}

/**
 * The card shows the start of the running period, while the adjustment dialog receives the
 * member's own `membershipStartDate`; the two must not be swapped. The duration line is left out
 * unless the span is positive.
 */
export function MembershipDetailsCard({ member, periodStart, span }: MembershipDetailsCardProps) {
  // The button only sets this to true. The dialog gets the setter as `onOpenChange`, so closing it
  // is up to the dialog.
  const [isAdjusting, setAdjusting] = useState(false);
  const { submitExpiryAdjustment, isPending } = useSubmitExpiryAdjustment();
  // Without an expiration there is no end to move, so the button is not rendered and nothing here
  // can open the dialog.
  const expiration = member.membershipExpirationDate;
  return (
    <Card>
      <CardHeader className="justify-between">
        <CardTitle>Detalles de Membresía</CardTitle>
        {expiration && (
          <PermissionGuard access="members.detail.add_days">
            <Button variant="neutral" size="small" className="-my-1.5" onClick={() => setAdjusting(true)}>
              Ajustar
            </Button>
          </PermissionGuard>
        )}
      </CardHeader>
      <CardContent className="py-2">
        <Facts>
          <Fact name="Fecha de inicio">{shortDay(periodStart)}</Fact>
          <Fact name="Fecha de vencimiento">
            {shortDay(expiration)}
            {span > 0 && <span className="block text-xs text-secondary">Duración: {countOf(span, 'día', 'días')}</span>}
          </Fact>
        </Facts>
      </CardContent>
      <ExpiryAdjustmentDialog
        open={isAdjusting}
        onOpenChange={setAdjusting}
        memberId={member.id}
        memberName={member.userName?.trim() || undefined}
        expirationDate={expiration}
        startDate={member.membershipStartDate}
        birthDate={member.userBirthDate}
        onSubmit={submitExpiryAdjustment}
        isPending={isPending}
      />
    </Card>
  );
}
