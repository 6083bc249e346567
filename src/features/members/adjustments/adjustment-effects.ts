/** What follows on this computer when the server has moved members' dates. */
import type { QueryClient } from '@tanstack/react-query';
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
import { requestTerminalResync } from '@/features/members/records/public/terminal-resync';

export const ADJUSTMENTS_KEY = 'membershipAdjustments';

/** Not awaited: a slow read must not hold the next page or the dialog's answer. */
export function invalidateMemberAdjustmentQueries(cache: QueryClient): void {
  const { LIST, WITH_MEMBERSHIP } = QUERY_KEYS.MEMBERS;
  void refreshQueries(cache, LIST(), ['members'], WITH_MEMBERSHIP(), ['membershipStatus'], [ADJUSTMENTS_KEY]);
}

export function resyncMembers(changed: readonly { memberId: string }[]): void {
  void requestTerminalResync(changed.map(({ memberId }) => memberId));
}
