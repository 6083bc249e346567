/** The event listener, door events and openings by hand. In the `accessControl` namespace. */

export interface OpenDoorRequest {
  actorUserId: string;
  /** Records the entry as a paid visit. */
  visitaPagada?: boolean;
  branchId: string | null;
  deviceId?: string;
  doorId?: number;
}

export interface OpenDoorOutcome {
  message: string;
  deviceId: string;
  deviceName: string;
  doorId: number;
  /** For a paid visit: false when the door opened but the entry couldn't be recorded. */
  visitaRegistrada?: boolean;
}

export interface DoorRequests {
  'db:access-control:event-server-start': (port?: unknown) => unknown;
  'db:access-control:event-server-stop': () => unknown;
  'db:access-control:event-server-status': () => unknown;
  'db:access-control:open-door': (args: OpenDoorRequest) => OpenDoorOutcome;
  'db:access-control:grant-manual-access': (args: unknown) => unknown;
  'db:access-control:grant-visitor-access': (args: unknown) => unknown;
}

export interface DoorEvents {
  'access-control:member-accessed': { event: unknown; timestamp: string };
  'access-control:raw-event': unknown;
  'access-control:door-command-result': {
    deviceId: string;
    success: boolean;
    errorCode?: string;
    doorMs: number;
  };
}
