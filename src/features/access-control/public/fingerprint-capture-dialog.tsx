/** Takes a fingerprint and stores it on the terminals, for a member or for an employee's access record. */
import { useState } from 'react';
import { Dialog, DialogContent } from '@/common/ui/overlays/dialog';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { FingerprintCaptureCard } from '../fingerprints/fingerprint-capture-card';

interface FingerprintCaptureDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Either this, or `memberId` and `memberName`. */
  member?: MemberRecord | null;
  memberId?: string;
  memberName?: string;
  onSuccess?: () => void;
}

export function FingerprintCaptureDialog({
  open,
  onOpenChange,
  member,
  onSuccess,
  ...given
}: FingerprintCaptureDialogProps) {
  const id = member?.id ?? given.memberId;
  const name = (member ? memberDisplayName(member) : given.memberName) || 'Sin nombre';
  // Callers forget the person when it closes; it still shows them while it fades out.
  const [person, setPerson] = useState(id ? { id, name } : null);
  if (id && (id !== person?.id || name !== person.name)) setPerson({ id, name });
  if (!person) return null;
  return (
    <Dialog open={open && Boolean(id)} onOpenChange={(isOpen) => onOpenChange(isOpen)} disablePointerDismissal>
      <DialogContent className="overflow-hidden">
        <FingerprintCaptureCard
          key={person.id}
          memberId={person.id}
          memberName={person.name}
          onCancel={() => onOpenChange(false)}
          onSuccess={() => {
            onOpenChange(false);
            onSuccess?.();
          }}
        />
      </DialogContent>
    </Dialog>
  );
}
