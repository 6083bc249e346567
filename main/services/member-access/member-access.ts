/** What the other access services may ask about members on the terminals. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { TerminalSyncResult } from '@main/bridge/types/member-access.types';
import type { FingerOwnership } from './finger-ownership';

export type StaffRenewalReason = 'validity_expiring' | 'missing_in_device' | 'checkin_credential_aging';

export interface MemberAccess extends FingerOwnership {
  /** The days that the member's employment grants, whether or not they cover today; null for who is not staff. */
  resolveStaffAccess(memberId: string): Promise<VigenciaProvisional | null>;
  /** Never rejects. */
  queueStaffAccessRenewal(memberId: string, reason: StaffRenewalReason): Promise<void>;
  /** Rewrites the member's credential, at most once a minute. Never rejects; callers need not wait for it. */
  repararCredencialAhora(memberId: string, motivo: string): Promise<void>;
  /** Writes the member on one terminal, under the member's lock. Every failure is an answer. */
  syncMemberToDevice(memberId: string, deviceId: string): Promise<TerminalSyncResult>;
  /**
   * Whom that terminal holds under the number, if it isn't the member who has it: another member, or null for somebody
   * unknown. Never rejects.
   */
  holderAt(deviceId: string, employeeNo: string): Promise<string | null | undefined>;
  /** Whom that terminal held under the number when this computer last saw it. Never rejects. */
  lastMemberAt(deviceId: string, employeeNo: string): Promise<string | undefined>;
  /** Queues the member for the reconciler's next sweep. */
  enqueue(memberId: string): Promise<void>;
}
