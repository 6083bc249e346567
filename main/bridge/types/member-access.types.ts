/** Members on the terminals. In the `accessControl` namespace. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';

export interface MemberSyncOptions {
  /** The validity of a membership just paid, until the server's own period arrives. */
  membershipOverride?: VigenciaProvisional;
  saleId?: string;
}

export interface MemberSyncResult {
  /** Missing where no terminal had to change. */
  summary?: { totalDevices: number; successCount: number; failedCount: number };
}

export interface MemberAccessRequests {
  /** How many active terminals let this member in. */
  'db:access-control:member-terminals': (memberId: string) => number;
  'db:access-control:sync-member': (memberId: string, options?: MemberSyncOptions) => MemberSyncResult;
  'db:access-control:sync-member-to-device': (memberId: string, deviceId: string) => unknown;
  'db:access-control:remove-member-from-devices': (memberId: string) => unknown;
  'db:access-control:validate-members-sync': () => unknown;
  'db:access-control:enqueue-resync': (memberIds: unknown) => unknown;
  'db:access-control:get-resync-status': () => unknown;
}
