/** What the window asks of the `accessControl` namespace and what comes back, channel by channel. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';

/**
 * Both members are optional and independent of each other, and `sync-member` accepts a call
 * without the whole object.
 */
export interface MemberSyncOptions {
  /** The validity of a membership just paid, until the server's own period arrives. */
  membershipOverride?: VigenciaProvisional;
  saleId?: string;
}

/**
 * Check that `summary` is there before reading its counts: an empty object is a valid result and
 * means that there was nothing to do. A result may also report a partial failure, for example 3
 * terminals with 2 successes and 1 failure, so receiving one doesn't prove that the member reached
 * them all.
 */
export interface MemberSyncResult {
  /** Missing where no terminal had to change. */
  summary?: { totalDevices: number; successCount: number; failedCount: number };
}

/**
 * `door.types.ts` declares an interface of the same name in which `branchId` may be left out. An
 * object without it fits that one but not this one.
 */
export interface OpenDoorRequest {
  actorUserId: string;
  /** Records the entry as a paid visit. */
  visitaPagada?: boolean;
  /**
   * Has to be given, even when there is no branch: null is accepted, leaving it out is not.
   */
  branchId: string | null;
  deviceId?: string;
  doorId?: number;
}

/**
 * The request may omit both terminal and door, so the outcome always carries `deviceId` and
 * `doorId` to tell which ones were used.
 */
export interface OpenDoorOutcome {
  message: string;
  deviceId: string;
  deviceName: string;
  doorId: number;
  /** For a paid visit: false when the door opened but the entry couldn't be recorded. */
  visitaRegistrada?: boolean;
}

/**
 * Maps a channel to a function type: its parameters are the arguments in order, its return type
 * the data that comes back. No promise appears in the types, although `invoke` is asynchronous.
 * Where `unknown` stands, the caller must narrow the value before using it. The keys are written
 * out as literals, so a renamed channel has to be renamed here as well.
 */
export interface AccessControlRequests {
  'db:access-control:add-device': (deviceData: unknown) => unknown;
  'db:access-control:list-devices': (branchId?: string) => unknown;
  'db:access-control:get-device': (deviceId: string) => unknown;
  'db:access-control:update-device': (deviceId: string, updates: unknown) => unknown;
  'db:access-control:delete-device': (deviceId: string) => unknown;
  'db:access-control:test-connection': (deviceId: string) => unknown;
  'db:access-control:read-capacity': (deviceId: string) => unknown;
  /** How many active terminals let this member in. */
  'db:access-control:member-terminals': (memberId: string) => number;
  'db:access-control:sync-member': (memberId: string, options?: MemberSyncOptions) => MemberSyncResult;
  'db:access-control:sync-member-to-device': (memberId: string, deviceId: string) => unknown;
  'db:access-control:remove-member-from-devices': (memberId: string) => unknown;
  'db:access-control:validate-members-sync': () => unknown;
  'db:access-control:enqueue-resync': (memberIds: unknown) => unknown;
  'db:access-control:get-resync-status': () => unknown;
  'db:access-control:event-server-start': (port?: unknown) => unknown;
  'db:access-control:event-server-stop': () => unknown;
  'db:access-control:event-server-status': () => unknown;
  'db:access-control:open-door': (args: OpenDoorRequest) => OpenDoorOutcome;
  'db:access-control:grant-manual-access': (args: unknown) => unknown;
  'db:access-control:grant-visitor-access': (args: unknown) => unknown;
  'db:access-control:probe-device': (params: unknown) => unknown;
  'db:access-control:discover-devices': (params?: unknown) => unknown;
  'db:access-control:get-network-config': (params: unknown) => unknown;
  'db:access-control:get-host-network-profile': (force?: unknown) => unknown;
  'db:access-control:suggest-free-ip': (params: unknown) => unknown;
  'db:access-control:restore-nic-dhcp': (interfaceAlias: string) => unknown;
  'db:access-control:set-nic-static-ip': (params: unknown) => unknown;
  'db:access-control:move-device-network': (params: unknown) => unknown;
  'db:access-control:get-terminal-status': () => unknown;
  'db:access-control:refresh-terminal-status': (params?: unknown) => unknown;
  'db:access-control:restart-terminal-link': (deviceId: string) => unknown;
  'db:access-control:sadp-probe': (windowMs?: unknown) => unknown;
  'db:access-control:provision-terminal-ip': (params?: unknown) => unknown;
  'db:access-control:start-link-watch': (params: unknown) => unknown;
  'db:access-control:stop-link-watch': () => unknown;
  'db:access-control:record-terminal-topology': (params: unknown) => unknown;
  'db:access-control:get-terminal-topology': () => unknown;
  'db:access-control:get-event-host': (deviceId: string) => unknown;
  'db:access-control:set-event-host': (deviceId: string) => unknown;
  'db:access-control:get-device-time': (deviceId: string) => unknown;
  'db:access-control:sync-device-time': (deviceId: string) => unknown;
  'db:access-control:reboot-device': (deviceId: string) => unknown;
}

/**
 * These values are payloads, not functions, because an event has no answer. The prefix doesn't
 * tell events from requests: the two progress events start with `db:access-control:`, like the
 * requests above, and the others with `access-control:`.
 */
export interface AccessControlEvents {
  'db:access-control:discover-progress': { scanned: number; total: number; found: number };
  'db:access-control:move-progress': { requestId: string; step: string; ok: boolean; detail: string };
  'access-control:member-accessed': { event: unknown; timestamp: string };
  'access-control:raw-event': unknown;
  'access-control:door-command-result': {
    deviceId: string;
    success: boolean;
    /**
     * The type doesn't tie this to `success`, so a failed command may arrive without a code.
     */
    errorCode?: string;
    doorMs: number;
  };
  'access-control:terminal-status': { presence: unknown; at: string; removed?: true };
}
