import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { openNetworkDesk } from '@main/services/terminal-network/testing/network-desk';
import { TOPOLOGY_FILE } from '@main/services/terminal-supervisor/usb/terminal-topology';
import { SPARE_ADAPTER } from '../../../service/devices/adapters';

const RECORD = 'db:access-control:record-terminal-topology';
const READ = 'db:access-control:get-terminal-topology';
const REFRESH = 'db:access-control:refresh-terminal-status';

test('a terminal that lost its address on a direct cable gets it back, fixed, without anybody asking', async () => {
  const { network, get, register, prepareSpareAdapter, audit, services } = await openNetworkDesk();
  prepareSpareAdapter();
  const terminal = await network.addTerminal({ pluggedInto: SPARE_ADAPTER, dhcp: true, heartbeatMs: 0 });
  const id = await register('192.0.0.64', { macAddress: terminal.state.mac });

  expect(await get(REFRESH)).toMatchObject([{ state: 'NO_IP' }]);
  await expect.poll(async () => (await services.registry.getById(id))?.connectionMode).toBe('direct');
  expect(audit.find(({ action }) => action.endsWith('REMEDIATION_RESULT'))?.details).toMatchObject({
    outcome: 'leased-and-fixed',
  });
  await get(REFRESH);
  expect(await get('db:access-control:get-terminal-status')).toMatchObject([
    { state: 'ONLINE', addressingType: 'static' },
  ]);
});

test('the topology of the last terminal that was set up is kept', async () => {
  const { network, get, ask, prepareSpareAdapter } = await openNetworkDesk();
  prepareSpareAdapter();
  await network.addTerminal({ pluggedInto: SPARE_ADAPTER, ipAddress: '192.0.0.64' });
  expect(await ask(RECORD, { ip: '192.0.0' })).toMatchObject({ error: { message: 'IP del terminal inválida' } });
  expect(await get(READ)).toBeNull();

  expect(await get(RECORD, { ip: '10.9.9.9' })).toMatchObject({ nicAlias: null, usbChain: [], link: null });
  expect(await get(RECORD, { ip: '192.168.1.201' })).toMatchObject({ usbPath: [{}], usbController: null });
  await get(RECORD, { ip: '192.0.0.64', link: { upPercent: 100 } });
  expect(await get(READ)).toMatchObject({
    nicAlias: SPARE_ADAPTER,
    hostIp: '192.0.0.10',
    driverVersion: '10.45.20.1',
    usbChain: ['USB Gigabit Ethernet Adapter', 'Concentrador raíz USB (USB 3.0)', 'Controlador de host USB 3.0'],
    usbController: 'Controlador de host USB 3.0',
    link: { upPercent: 100 },
  });
});

test('a topology file that cannot be used fails neither request', async () => {
  const { get, context, audit } = await openNetworkDesk();
  mkdirSync(path.join(context.app.userDataPath, TOPOLOGY_FILE, 'taken'), { recursive: true });
  expect(await get(RECORD, { ip: '192.168.1.201' })).toMatchObject({ terminalIp: '192.168.1.201' });
  expect(audit.map(({ action }) => action)).toContain('TERMINAL_TOPOLOGY_WRITE_ERROR');
  expect(await get(READ)).toBeNull();
});
