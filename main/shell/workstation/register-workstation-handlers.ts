/** Answers the `workstation` namespace. */
import type { RequestHandlers } from '../handle';
import type { WorkstationConfigStore } from './workstation-config-store';

export function registerWorkstationHandlers(requests: RequestHandlers, store: WorkstationConfigStore): void {
  const code = 'WORKSTATION_ERROR';
  requests.handleSafely('workstation:get-config', code, 'Failed to get workstation config', () => store.getConfig());
  requests.handleSafely('workstation:update-config', code, 'Failed to update workstation config', (updates) =>
    store.updateConfig(updates),
  );
  // Picks out the two printer fields, so whatever else the payload holds doesn't reach the store.
  requests.handleSafely(
    'workstation:update-printer-config',
    code,
    'Failed to update printer config',
    ({ printerName, autoPrintTicket }) => store.updateConfig({ printerName, autoPrintTicket }),
  );
  // Unlike 'workstation:update-config', this way trims the name and refuses a blank one.
  requests.handleSafely('workstation:update-name', code, 'Failed to update workstation name', (name) =>
    store.updateWorkstationName(name),
  );
  // Takes the id from the same getConfig as the first handler, so both agree even when they are
  // asked at once on a new computer.
  requests.handleSafely('workstation:get-id', code, 'Failed to get workstation ID', async () => ({
    workstationId: (await store.getConfig()).workstationId,
  }));
}
