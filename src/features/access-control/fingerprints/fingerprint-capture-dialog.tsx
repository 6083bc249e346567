/** Takes the fingerprints that any screen asks for, and stores them on the terminals. */
import { useEffect, useState } from 'react';
import {
  endFingerprintRequest,
  forgetFingerprintRequests,
  useRequestedFingerprint,
} from '@/common/people/fingerprint-request';
import { SelfOpeningDialog } from '@/common/ui/overlays/self-opening-dialog';
import { FingerprintCaptureCard } from './fingerprint-capture-card';

export function FingerprintCaptureDialog() {
  const requested = useRequestedFingerprint();
  // Still shown while the dialog fades out.
  const [owner, setOwner] = useState(requested);
  if (requested && requested !== owner) setOwner(requested);
  useEffect(() => forgetFingerprintRequests, []);
  if (!owner) return null;
  // By name: the second click on "Cancelar" comes when the next person's may be open.
  const end = () => endFingerprintRequest(owner.memberId);
  return (
    // After a sale it may open while the next one is being typed.
    <SelfOpeningDialog
      open={requested !== undefined}
      news={owner.memberId}
      onOpenChange={end}
      disablePointerDismissal
      className="overflow-hidden"
    >
      <FingerprintCaptureCard
        key={owner.memberId}
        memberId={owner.memberId}
        memberName={owner.memberName}
        onCancel={end}
        onSuccess={end}
      />
    </SelfOpeningDialog>
  );
}
