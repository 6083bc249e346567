/** Asks the main process to rewrite members on the terminals, after the server has changed their validity or name. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { watchShared } from '@/common/replica/shared-watches';
import { waitForRow } from '@/common/replica/wait-for-row';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import type { WindowApi } from '@main/bridge/contract';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { joinUserSql, USER_FULL_NAME_SQL } from './user-columns';

/** Never rejects: the change itself stands, and the periodic comparison finds a member who wasn't queued. */
export async function requestTerminalResync(
  ...request: Parameters<WindowApi['accessControl']['enqueueResync']>
): Promise<void> {
  const accessControl = window.api?.accessControl;
  if (!accessControl || request[0].length === 0) return;
  try {
    unwrapApiResponse(await accessControl.enqueueResync(...request), 'Error encolando el re-sync');
  } catch (error) {
    console.error('[AccessControl] No se pudo encolar el re-sync del torniquete:', error);
  }
}

/** Whether a terminal of this computer admits the member. Never rejects: a sale doesn't wait for a terminal. */
export async function memberHasTerminals(memberId: string): Promise<boolean> {
  const answer = await window.api?.accessControl.memberTerminals(memberId).catch(() => null);
  return answer?.success === true && answer.data > 0;
}

const ACCOUNT_SQL = `SELECT m.status, m.device_employee_no, ${USER_FULL_NAME_SQL} AS name
  FROM members m ${joinUserSql('m')} WHERE m.id = ?`;

/** A sync takes seconds. What takes longer is held up, for instance by a change that can't be uploaded. */
const STATUS_LATE_MS = 20_000;

const LATE_STATUS = {
  SUSPENDED: { change: 'la suspensión', until: 'puede seguir entrando' },
  ACTIVE: { change: 'la reactivación', until: 'puede que no le abra' },
};

/** What ends the wait for an account's new status, by member. */
const awaitedStatuses = new Map<string, () => void>();

/**
 * Not before the replica has the account's new status: until then a sync would write the old state again. It waits as long
 * as that takes, because whoever suspends somebody may sign out at once, and tells only them when it takes long.
 */
export async function resyncAfterStatus(memberId: string, status: keyof typeof LATE_STATUS): Promise<void> {
  if (!window.api?.accessControl) return;
  const adapter = await getPowerSyncAdapter().catch(() => null);
  if (!adapter) return;
  const overtakesAnother = awaitedStatuses.has(memberId);
  awaitedStatuses.get(memberId)?.();

  const noticeId = `late-status:${memberId}`;
  const changedAt = Date.now();
  const userId = useAuthStore.getState().user?.id;
  let account: SqlRow | undefined;
  let isTold = false;
  const hasCome = () => account?.status === status;

  /** A sync that began after the change brings it, or what another desk has made of the account since. */
  async function isOvertaken() {
    const state = await adapter!.getStatus().catch(() => null);
    const syncedAt = state?.success ? leerMarcaDeTiempo(state.data.lastSyncedAt) : null;
    return syncedAt !== null && syncedAt > changedAt + STATUS_LATE_MS;
  }

  const isOver = () => awaitedStatuses.get(memberId) !== end;

  async function warn() {
    const isSettled = await isOvertaken();
    if (isOver()) return;
    if (isSettled) {
      end();
      // Otherwise the terminals have been told.
      if (!hasCome()) void requestTerminalResync([memberId]);
      return;
    }
    if (isTold || !account?.device_employee_no || !(await memberHasTerminals(memberId))) return;
    if (hasCome() || isOver() || useAuthStore.getState().user?.id !== userId) return;
    isTold = true;
    const { change, until } = LATE_STATUS[status];
    toast.warning(`El torniquete aún no sabe de ${change} de ${account.name}`, {
      id: noticeId,
      description: `Hasta que este equipo termine de sincronizar, ${until}.`,
      duration: Infinity,
    });
  }
  const timer = setInterval(() => void warn(), STATUS_LATE_MS);

  const stop = watchShared(adapter, ACCOUNT_SQL, [memberId], {
    onResult([row]) {
      const hadCome = hasCome();
      account = row;
      if (hadCome || !hasCome()) return;
      toast.dismiss(noticeId);
      void requestTerminalResync([memberId]);
      // The change before this one may still come, and then this one again.
      if (!overtakesAnother) end();
    },
    // The watch starts again by itself.
    onError: (message) => console.error('[AccessControl] No se leyó el estado de la cuenta:', message),
  });

  function end() {
    awaitedStatuses.delete(memberId);
    clearInterval(timer);
    stop();
    toast.dismiss(noticeId);
  }
  awaitedStatuses.set(memberId, end);
}

/** After that, the periodic comparison of the terminals finds the member. */
const RENAME_WAIT_MS = 5 * MINUTE_MS;

/** With a member when the person is on the terminals. */
const RENAMED_SQL = `SELECT (SELECT m.id FROM members m
      WHERE m.user_id = u.id AND m.device_employee_no <> '' AND +m.deleted_at IS NULL) AS memberId
  FROM "USERS" u WHERE u.id = ? AND trim(COALESCE(u.name, '') || ' ' || COALESCE(u.last_name, '')) IS NOT ?`;

/**
 * The terminals know people by their names too. Call it when a change of name is sent: it waits until the replica has the
 * new one, also after an answer that was lost.
 */
export async function resyncAfterRename(userId: string, formerName: string): Promise<void> {
  if (!window.api?.accessControl) return;
  const memberId = (await waitForRow(RENAMED_SQL, [userId, formerName], RENAME_WAIT_MS))?.memberId;
  if (typeof memberId === 'string') await requestTerminalResync([memberId], formerName);
}
