/** Opens a terminal's door. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import type { DoorCommandResult } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { ClientOptions, IsapiClients } from '../isapi/isapi-client';
import type { AccessControlDevice } from '../terminals/terminal-registry';
import { errorDetail } from './error-detail';

/** Somebody is waiting at the turnstile: a dead terminal must be reported within seconds. */
const WAITING_PERSON: ClientOptions = { timeoutMs: 3000, retries: 1 };

export function createDoorCommands({ clock, auditLog, broadcastToWindows }: AccessContext, clients: IsapiClients) {
  function broadcastDoorResult(result: DoorCommandResult): void {
    try {
      broadcastToWindows('access-control:door-command-result', result);
    } catch (error) {
      auditLog('ACCESS_EVENT_DOOR_RESULT_BROADCAST_FAILED', errorDetail(error));
    }
  }

  async function command(terminal: AccessControlDevice, memberId: string): Promise<DoorCommandResult> {
    const deviceId = terminal.id;
    const startedAt = clock.now();
    try {
      await (await clients.clientFor(terminal, WAITING_PERSON)).openDoor(1);
      const doorMs = clock.now() - startedAt;
      auditLog('ACCESS_EVENT_DOOR_OPENED', { memberId, deviceId, doorMs });
      return { deviceId, success: true, doorMs };
    } catch (failure) {
      const doorMs = clock.now() - startedAt;
      const { error } = errorDetail(failure);
      auditLog('ACCESS_EVENT_DOOR_OPEN_FAILED', { memberId, deviceId, doorMs, error });
      return { deviceId, success: false, errorCode: splitErrorText(error).code, doorMs };
    }
  }

  return {
    /** Returns at once; the windows are told the outcome. `label` says in the audit log for whom it was. */
    commandDoorAsync(terminal: AccessControlDevice, label: string): void {
      void command(terminal, label).then(broadcastDoorResult);
    },
    /** With the client's full patience. Rejects with the terminal's error, and tells no window. */
    async openDoor(terminal: AccessControlDevice, doorId: number): Promise<void> {
      await (await clients.clientFor(terminal)).openDoor(doorId);
    },
  };
}

export type DoorCommands = ReturnType<typeof createDoorCommands>;
