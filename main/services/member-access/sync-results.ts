/** The answers of a sync or a removal. */
import type { DeviceSyncResult, MemberSyncResult, SyncSummary } from '@main/bridge/types/member-access.types';

const RETRYABLE_CODES = new Set(['DEVICE_OFFLINE', 'SYNC_EXCEPTION', 'SYNC_ERROR', 'UNKNOWN_ERROR']);

export const syncFailure = (errorCode: string, errorMessage: string) =>
  ({ success: false, status: 'ERROR', errorCode, errorMessage }) as const;

export const memberNotFoundText = (memberId: string): string => `Member with ID '${memberId}' not found`;

export function summaryOf(results: DeviceSyncResult[], totalDevices = results.length): SyncSummary {
  const successCount = results.filter(({ success }) => success).length;
  return { totalDevices, successCount, failedCount: results.length - successCount, results };
}

export const hasFailedTerminal = ({ summary }: MemberSyncResult): boolean => (summary?.failedCount ?? 0) > 0;

/**
 * A success that still left one of the member's own terminals behind. The removal of a cancelled member is none: it
 * only succeeds when those answered, and doesn't wait for other branches.
 */
export const isPartialSuccess = (result: MemberSyncResult): boolean =>
  result.success && result.status === 'REGISTERED' && hasFailedTerminal(result);

export function isRetryableSyncResult(result: MemberSyncResult): boolean {
  if (result.success) return isPartialSuccess(result);
  return result.errorCode ? RETRYABLE_CODES.has(result.errorCode) : hasFailedTerminal(result);
}
