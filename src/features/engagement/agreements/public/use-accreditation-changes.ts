/** The changes to a member's accreditation. All work offline. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import {
  type AccreditationRequest,
  corporateAccreditationsLocalService as links,
  type Verification,
} from '../records/accreditations-local-service';

export type { AccreditationRequest };

interface Withdrawal {
  id: string;
  reason: string | null;
}

/** Refuses a member who already has a link to the agreement, and says how to bring that one back. */
export const useAccreditMember = () => useLocalWrite({ write: links.link, failure: 'No se pudo acreditar al socio' });

export const useReverifyAccreditation = () =>
  useLocalWrite({
    write: ({ id, ...verification }: Verification & { id: string }) => links.reverify(id, verification),
    failure: 'No se pudo revalidar la acreditación',
  });

export const useSuspendAccreditation = () =>
  useLocalWrite({
    write: ({ id, reason }: Withdrawal) => links.suspend(id, reason),
    failure: 'No se pudo suspender la acreditación',
  });

export const useRevokeAccreditation = () =>
  useLocalWrite({
    write: ({ id, reason }: Withdrawal) => links.revoke(id, reason),
    failure: 'No se pudo revocar la acreditación',
  });

export const useUnlinkAccreditation = () =>
  useLocalWrite({ write: links.unlink, failure: 'No se pudo quitar la acreditación' });
