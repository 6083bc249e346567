/** After a registration: how the accreditation ended, or the offer to make one before the first sale. */
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { VerifyMemberDialog } from '@/features/engagement/agreements/public/verify-member-dialog';
import type { RegisteredMember } from './use-member-registration';

/**
 * Holds one outcome and draws one of three views from it: null gives the offer to accredit, a
 * companyName the success notice, a failure the error with a retry. The offer and the retry open
 * the same dialog, and its callback replaces the outcome, so a failure gives way to the success
 * notice without the registration being touched.
 */
export function AgreementOutcomePanel({ member }: { member: RegisteredMember }) {
  // The prop only seeds this state. A later change of member.accreditation isn't picked up while
  // the panel stays mounted.
  const [outcome, setOutcome] = useState(member.accreditation);
  const [isAccrediting, setIsAccrediting] = useState(false);
  const openDialog = () => setIsAccrediting(true);
  return (
    <>
      {outcome === null && (
        <Button variant="neutral" text size="small" className="gap-1.5 self-start" onClick={openDialog}>
          ¿Viene de una empresa con convenio? <span className="text-accent-tone">Acreditarlo ahora</span>
        </Button>
      )}
      {outcome && 'companyName' in outcome && (
        <Alert kind="success" title={`Acreditado en ${outcome.companyName}`}>
          El precio del convenio se aplicará al cobrar su membresía.
        </Alert>
      )}
      {outcome && 'failure' in outcome && (
        <Alert
          kind="danger"
          title="El socio se registró, pero no se pudo acreditar"
          action={<RetryButton onClick={openDialog} />}
        >
          {outcome.failure}
        </Alert>
      )}
      <VerifyMemberDialog
        open={isAccrediting}
        onOpenChange={setIsAccrediting}
        socio={{ memberId: member.memberId, nombre: member.memberName }}
        onAcreditado={(companyName) => setOutcome({ companyName })}
      />
    </>
  );
}
