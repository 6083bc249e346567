/** The registered terminals. In the `accessControl` namespace. */

export interface TerminalRequests {
  'db:access-control:add-device': (deviceData: unknown) => unknown;
  'db:access-control:list-devices': (branchId?: string) => unknown;
  'db:access-control:get-device': (deviceId: string) => unknown;
  'db:access-control:update-device': (deviceId: string, updates: unknown) => unknown;
  'db:access-control:delete-device': (deviceId: string) => unknown;
  'db:access-control:test-connection': (deviceId: string) => unknown;
  'db:access-control:read-capacity': (deviceId: string) => unknown;
}
