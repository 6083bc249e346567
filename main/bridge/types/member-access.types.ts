/** Members on the terminals. In the `accessControl` namespace. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';

/** "REGISTERED" is a person on a terminal, "ACTIVE" one who also has a fingerprint or a face there. */
export type AccessControlStatus = 'NOT_SYNCED' | 'REGISTERED' | 'ACTIVE' | 'INACTIVE' | 'ERROR';

export interface SyncMemberOptions {
  /** The validity of a membership just paid, until the server's own period arrives. */
  membershipOverride?: VigenciaProvisional;
  saleId?: string;
}

/** What happened on one terminal. A success without an action needed no write. */
export interface DeviceSyncResult {
  deviceId: string;
  deviceName: string;
  success: boolean;
  action?: 'ADD' | 'UPDATE';
  /** The fingerprints and faces that the person already had there. */
  numOfFP?: number;
  errorCode?: string;
  errorMessage?: string;
}

export interface SyncSummary {
  totalDevices: number;
  successCount: number;
  failedCount: number;
  results: DeviceSyncResult[];
}

/** A success may have failed terminals in its summary. When all of them failed, the codes are only in the summary. */
export interface MemberSyncResult {
  success: boolean;
  status: Exclude<AccessControlStatus, 'ACTIVE'>;
  errorCode?: string;
  errorMessage?: string;
  devicePersonId?: string;
  /** Missing where no terminal was asked. */
  summary?: SyncSummary;
}

export type TerminalSyncResult =
  | {
      success: true;
      status: 'REGISTERED';
      devicePersonId: string;
      deviceEmployeeNo: string;
      /** The path chosen at first: an update of a person whom the terminal has lost still ends in an add. */
      action: 'ADD' | 'UPDATE';
      numOfFP: number;
    }
  | { success: false; status: 'ERROR'; errorCode: string; errorMessage: string };

export interface ValidationSummary {
  totalMembers: number;
  validated: number;
  notFoundInDevice: number;
  updated: number;
  /** Members whose check failed or could not be made. */
  errors: number;
  /** For the operator, when a terminal was left out of the comparison. */
  message?: string;
}

export interface ResyncStatus {
  pending: number;
  oldestEnqueuedAt: string | null;
}

export interface MemberAccessRequests {
  /** How many active terminals let this member in. */
  'db:access-control:member-terminals': (memberId: string) => number;
  /** A failure carries the whole result as its data. */
  'db:access-control:sync-member': (memberId: string, options?: SyncMemberOptions) => MemberSyncResult;
  'db:access-control:sync-member-to-device': (memberId: string, deviceId: string) => TerminalSyncResult;
  /** So does this one's. */
  'db:access-control:remove-member-from-devices': (memberId: string) => Pick<MemberSyncResult, 'summary'>;
  'db:access-control:validate-members-sync': () => ValidationSummary;
  /** With `formerName`, for one member whose name was changed: the terminals still have the former one. */
  'db:access-control:enqueue-resync': (memberIds: string[], formerName?: string) => { enqueued: number };
  'db:access-control:get-resync-status': () => ResyncStatus;
}
