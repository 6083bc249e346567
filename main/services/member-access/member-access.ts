/** What the other access services may ask about members on the terminals. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { TerminalSyncResult } from '@main/bridge/types/member-access.types';
import type { IsapiPerson } from '../isapi/isapi-person';

export type StaffRenewalReason = 'validity_expiring' | 'missing_in_device' | 'checkin_credential_aging';

export interface MemberAccess {
  /** The days that the member's employment grants, whether or not they cover today; null for who is not staff. */
  resolveStaffAccess(memberId: string): Promise<VigenciaProvisional | null>;
  /** Never rejects. */
  queueStaffAccessRenewal(memberId: string, reason: StaffRenewalReason): Promise<void>;
  /** Rewrites the member's credential, at most once a minute. Never rejects; callers need not wait for it. */
  repararCredencialAhora(memberId: string, motivo: string): Promise<void>;
  /** Writes the member on one terminal, under the member's lock. Every failure is an answer. */
  syncMemberToDevice(memberId: string, deviceId: string): Promise<TerminalSyncResult>;
  /** The person has the name of another member who holds the same number. */
  isAnotherMembersPerson(memberId: string, person: IsapiPerson): Promise<boolean>;
  /** Queues the member for the reconciler's next sweep. */
  enqueue(memberId: string): Promise<void>;
}
