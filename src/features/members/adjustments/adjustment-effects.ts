/** What follows on this computer when the server has moved members' dates. */
import { requestTerminalResync } from '@/common/people/terminal-resync';

export function resyncMembers(changed: readonly { memberId: string }[]): void {
  void requestTerminalResync(changed.map(({ memberId }) => memberId));
}
