/** Takes the fingerprints that any screen asks for, and stores them on the terminals. */
import { useEffect, useState } from 'react';
import {
  endFingerprintRequest,
  forgetFingerprintRequests,
  useRequestedFingerprint,
} from '@/common/people/fingerprint-request';
import { Dialog, DialogContent } from '@/common/ui/overlays/dialog';
import { FingerprintCaptureCard } from './fingerprint-capture-card';

export function FingerprintCaptureDialog() {
  const requested = useRequestedFingerprint();
  // Still shown while the dialog fades out.
  const [owner, setOwner] = useState(requested);
  if (requested && requested !== owner) setOwner(requested);
  useEffect(() => forgetFingerprintRequests, []);
  if (!owner) return null;
  return (
    <Dialog open={requested !== undefined} onOpenChange={endFingerprintRequest} disablePointerDismissal>
      <DialogContent className="overflow-hidden">
        <FingerprintCaptureCard
          key={owner.memberId}
          memberId={owner.memberId}
          memberName={owner.memberName}
          onCancel={endFingerprintRequest}
          onSuccess={endFingerprintRequest}
        />
      </DialogContent>
    </Dialog>
  );
}
