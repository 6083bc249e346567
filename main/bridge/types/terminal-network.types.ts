/** Finding terminals, their addresses and settings, and this computer's adapters. In the `accessControl` namespace. */

export interface TerminalNetworkRequests {
  'db:access-control:probe-device': (params: unknown) => unknown;
  'db:access-control:discover-devices': (params?: unknown) => unknown;
  'db:access-control:get-network-config': (params: unknown) => unknown;
  'db:access-control:get-host-network-profile': (force?: unknown) => unknown;
  'db:access-control:suggest-free-ip': (params: unknown) => unknown;
  'db:access-control:restore-nic-dhcp': (interfaceAlias: string) => unknown;
  'db:access-control:set-nic-static-ip': (params: unknown) => unknown;
  'db:access-control:move-device-network': (params: unknown) => unknown;
  'db:access-control:restart-terminal-link': (deviceId: string) => unknown;
  'db:access-control:sadp-probe': (windowMs?: unknown) => unknown;
  'db:access-control:provision-terminal-ip': (params?: unknown) => unknown;
  'db:access-control:start-link-watch': (params: unknown) => unknown;
  'db:access-control:stop-link-watch': () => unknown;
  'db:access-control:get-event-host': (deviceId: string) => unknown;
  'db:access-control:set-event-host': (deviceId: string) => unknown;
  'db:access-control:get-device-time': (deviceId: string) => unknown;
  'db:access-control:sync-device-time': (deviceId: string) => unknown;
  'db:access-control:reboot-device': (deviceId: string) => unknown;
}

export interface TerminalNetworkEvents {
  'db:access-control:discover-progress': { scanned: number; total: number; found: number };
  'db:access-control:move-progress': { requestId: string; step: string; ok: boolean; detail: string };
}
