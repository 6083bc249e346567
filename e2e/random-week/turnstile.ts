/** The branch's turnstile, and the services by which each desk writes members on it. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { registerMemberAccessHandlers } from '@main/api/access-control/register-member-access-handlers';
import type { AccessSyncReconciler } from '@main/services/member-access/access-sync-reconciler.service';
import { createMemberAccess } from '@main/services/member-access/create-member-access';
import { createTerminalContext } from '@main/services/terminals/testing/terminal-context';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import type { Random } from '../../service/demo/random';
import type { PlannedFault } from '../../service/devices/terminal/simulated-terminal';
import type { Desk } from './desk';

const BUSY = { status: 503, body: { statusCode: 2, statusString: 'Device Busy', subStatusCode: 'deviceBusy' } };

/** Each hits one of the next requests about persons. */
const FAULTS: Omit<PlannedFault, 'match'>[] = [{ loseAnswer: true }, { answer: BUSY }, { answer: BUSY, times: 20 }];

export async function openTurnstile(branchId: string, desks: readonly Desk[]) {
  const { context, registry, clients, clock, addTerminal } = await createTerminalContext({
    now: Date.now(),
    replica: desks[0]!.replica,
  });
  const door = await addTerminal({ branchId }, { name: 'Entrada' });
  const reconcilers = new Map<Desk, AccessSyncReconciler>();
  for (const desk of desks) {
    const app = { ...context.app, userDataPath: temporaryFolder() };
    desk.onStart = () => {
      const isRunning = () => reconcilers.get(desk) === access.reconciler;
      // What was still to come before the restart never happens.
      const after: typeof clock.after = (delayMs, callback) => clock.after(delayMs, () => isRunning() && callback());
      const started = { ...context, app, replica: desk.replica, clock: { ...clock, after } };
      const access = createMemberAccess(started, { registry, clients });
      const { requests, ask } = createWindowRequests();
      registerMemberAccessHandlers(requests, access);
      desk.accessControl = {
        memberTerminals: (id) => ask('db:access-control:member-terminals', id),
        syncMember: (id, options) => ask('db:access-control:sync-member', id, options),
        enqueueResync: (ids) => ask('db:access-control:enqueue-resync', ids),
      };
      reconcilers.set(desk, access.reconciler);
    };
    desk.onStart();
  }
  return {
    door,
    /** It is switched off or on, fills up, is busy or loses an answer. */
    disturb(random: Random) {
      if (random.chance(0.5)) door.set({ on: random.chance(0.6), full: random.chance(0.3) });
      else door.next({ match: 'UserInfo', ...random.pick(FAULTS) });
    },
    repair: () => door.set({ on: true, full: false }),
    /** The terminal and the desks' timers follow the gym's clock. */
    followClock: () => clock.advance(Date.now() - clock.now()),
    /** What each desk does by itself every half hour. */
    async reconcile() {
      for (const reconciler of reconcilers.values()) await reconciler.runOnce('interval');
    },
  };
}

/** Longer than the desks' pause between two comparisons of the terminals. */
export const COMPARISON_PAUSE_MS = 31 * MINUTE_MS;
