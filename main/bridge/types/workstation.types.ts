/** What the window asks of the `workstation` namespace and what comes back, channel by channel. */

export interface WorkstationRequests {
  'workstation:get-config': () => unknown;
  'workstation:update-config': (updates: unknown) => unknown;
  'workstation:update-printer-config': (params: unknown) => unknown;
  'workstation:update-name': (name: string) => unknown;
  'workstation:get-id': () => unknown;
}
