/** The devices page over a registry that the test holds. */
import { expect, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { profileOf } from '@/common/testing/network-profiles';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { okResult } from '@main/bridge/envelope';
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { useTerminalStatusStore } from '../../status/terminal-status-store';
import { DevicesPage } from '../devices-page';

/**
 * The terminal that a test gets by default. Its connection mode is null, so no cable has been
 * recorded for it.
 */
const ENTRANCE = {
  id: 't1',
  name: 'Entrada',
  branchId: 'b1',
  branch: { id: 'b1', name: 'Centro' },
  deviceType: 'HIKVISION',
  model: null,
  ipAddress: '192.168.1.201',
  port: 80,
  connectionMode: null,
  username: 'admin',
  isActive: true,
  lastConnectedAt: null,
  capacityCheckedAt: null,
};

/**
 * Devices and adapters are partial: a test names just the fields that matter to it.
 */
interface PageOptions extends ScreenOptions {
  devices?: Partial<DeviceWithBranch>[];
  presences?: TerminalPresence[];
  adapters?: Partial<HostNetworkProfile>;
}

/**
 * By default there is one terminal, the entrance as it stands. For a second one pass an id too, as
 * in `[{}, { id: 't2' }]`; with a shared id an update would change both.
 */
export async function openDevicesPage({ devices = [{}], presences = [], adapters, ...options }: PageOptions = {}) {
  // Read by listDevices at the time of the call and replaced by updateDevice, so a refetch after
  // an edit shows the edit. Adding and deleting succeed but leave it as it was.
  let registry = devices.map((device) => ({ ...ENTRANCE, ...device }));
  const succeeding = (data: unknown = {}) => vi.fn().mockResolvedValue(okResult(data));
  const accessControl = {
    listDevices: vi.fn().mockImplementation(async () => okResult(registry)),
    updateDevice: vi.fn().mockImplementation(async (id, changes) => {
      // Merges the changes into the row with that id. An unknown id changes nothing and still
      // answers with success.
      registry = registry.map((device) => (device.id === id ? { ...device, ...changes } : device));
      return okResult({});
    }),
    addDevice: succeeding(),
    deleteDevice: succeeding(),
    readCapacity: succeeding(),
    testConnection: succeeding({ connected: true, responseTime: 12 }),
    refreshTerminalStatus: succeeding(presences),
    getHostNetworkProfile: succeeding(profileOf(adapters)),
    probeDevice: succeeding({ isIsapiDevice: false }),
    suggestFreeIp: succeeding({ ip: '192.168.1.210' }),
    discoverDevices: succeeding({ devices: [] }),
    setEventHost: succeeding(),
    syncDeviceTime: succeeding(),
    moveDeviceNetwork: vi.fn(),
    provisionTerminalIp: vi.fn(),
    setNicStaticIp: vi.fn(),
    restoreNicDhcp: vi.fn(),
  };
  // Like the last mocks above, it returns undefined until a test gives it an answer.
  const runElevated = vi.fn();
  const bridge = installFakeBridge({ accessControl, system: { runElevated } });
  // Set before rendering, so the first render already has these presences. The store belongs to
  // the module and outlives a render, so this also replaces what an earlier test put in it.
  useTerminalStatusStore.getState().setSnapshot(presences);
  // The mocks are returned with the screen, so a test can set their answers and check their calls.
  return { ...(await renderScreen(<DevicesPage />, options)), ...bridge, accessControl, runElevated };
}

/**
 * Matches the whole name, so "Guardar" doesn't also find a longer label that contains it.
 */
export const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * Takes the first match, because a terminal's name can stand in the table and in a dialog at once.
 * The assertion retries until the text is visible, so it has to be awaited.
 */
export const sees = (text: string) => expect.element(page.getByText(text).first()).toBeVisible();
