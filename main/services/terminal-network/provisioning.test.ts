import { describe, expect, test, vi } from 'vitest';
import { SPARE_ADAPTER } from '../../../service/devices/adapters';
import { XML_OK } from '../../../service/devices/terminal/answers';
import type { PlannedFault, SimulatedTerminal } from '../../../service/devices/terminal/simulated-terminal';
import { factorySettings, type TerminalState } from '../../../service/devices/terminal/terminal-state';
import { CREDENTIALS, openNetworkDesk } from './testing/network-desk';

const PROVISION = 'db:access-control:provision-terminal-ip';
const FIRST_MAC = '02-00-00-00-01-01';
const WITHOUT_ADDRESS = { ...factorySettings(), pluggedInto: SPARE_ADAPTER, dhcp: true };

describe('on a direct cable', () => {
  test('a new terminal is reached at its factory address once the port is prepared', async () => {
    const { network, get } = await openNetworkDesk();
    await network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER });
    expect(await get(PROVISION, { credentials: CREDENTIALS })).toEqual({
      outcome: 'bootstrap-refused',
      message: expect.stringContaining('No hay un puerto de red preparado en la red de 192.0.0.64.'),
      macAddress: FIRST_MAC,
    });

    const port = { interfaceAlias: SPARE_ADAPTER, ipAddress: '192.0.0.10', subnetMask: '255.255.255.0' };
    await get('db:access-control:set-nic-static-ip', port);
    expect(await get(PROVISION, { credentials: CREDENTIALS })).toMatchObject({
      outcome: 'already-static',
      ipAddress: '192.0.0.64',
    });
  });

  test.each(['255.255.255.0', '0.0.0.0'])(
    'a terminal without an address that reports the mask %s is lent one, which then becomes its own',
    async (subnetMask) => {
      const { network, get, register, prepareSpareAdapter, audit } = await openNetworkDesk();
      prepareSpareAdapter();
      const terminal = await network.addTerminal({ ...WITHOUT_ADDRESS, subnetMask });
      const deviceId = await register('192.0.0.70');
      expect(await get(PROVISION, { deviceId })).toMatchObject({
        outcome: 'leased-and-fixed',
        ipAddress: '192.0.0.70',
        lease: { leased: true, servedMac: FIRST_MAC },
      });
      expect(terminal.state).toMatchObject({ dhcp: false, ipAddress: '192.0.0.70', subnetMask: '255.255.255.0' });
      expect(await get('db:access-control:get-device', deviceId)).toMatchObject({ macAddress: FIRST_MAC });
      expect(audit.at(-1)?.action).toBe('DHCP_BOOTSTRAP_STOPPED');
    },
  );

  test('when discovery sees nothing, the address is lent only to the registered MAC', async () => {
    const { network, get, register, prepareSpareAdapter } = await openNetworkDesk();
    prepareSpareAdapter();
    network.set({ takenPorts: [37_020] });
    const stranger = await network.addTerminal(WITHOUT_ADDRESS);
    const terminal = await network.addTerminal(WITHOUT_ADDRESS);
    const deviceId = await register('192.0.0.70', { macAddress: terminal.state.mac });
    expect(await get(PROVISION, { deviceId })).toMatchObject({
      outcome: 'leased-and-fixed',
      macAddress: '02-00-00-00-01-02',
      lease: { foreignFramesIgnored: 1 },
    });
    expect([stranger.address, terminal.address]).toEqual([null, '192.0.0.70']);
  });

  describe('where the registered terminal was exchanged for another', () => {
    const openExchanged = async (state: Partial<TerminalState>, registeredIp = '192.0.0.70') => {
      const desk = await openNetworkDesk();
      desk.prepareSpareAdapter();
      // On the gym's network, so that it can't be the replacement.
      await desk.network.addTerminal();
      const terminal = await desk.network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER, ...state });
      const deviceId = await desk.register(registeredIp, { macAddress: 'aa:aa:aa:aa:aa:aa' });
      return { ...desk, terminal, deviceId, device: () => desk.get('db:access-control:get-device', deviceId) };
    };
    const SECOND_MAC = '02-00-00-00-01-02';

    test.each<[string, Partial<TerminalState>, string, string]>([
      ['without an address', { dhcp: true }, 'leased-and-fixed', '192.0.0.70'],
      ['at its factory address', {}, 'already-static', '192.0.0.64'],
    ])('one %s is offered as its replacement, and takes its place when told to', async (_name, state, ...fixed) => {
      const { get, deviceId, clock, device } = await openExchanged(state);
      const offer = await get(PROVISION, { deviceId });
      expect(offer).toMatchObject({ outcome: 'other-terminal', otherTerminal: { mac: SECOND_MAC } });
      expect(clock.slept).toEqual([]);
      expect(await device()).toMatchObject({ macAddress: 'aa-aa-aa-aa-aa-aa' });

      const [outcome, ipAddress] = fixed;
      const taken = await get(PROVISION, { deviceId, replacementMac: SECOND_MAC, credentials: CREDENTIALS });
      expect(taken).toMatchObject({ outcome, ipAddress });
      expect(await device()).toMatchObject({ macAddress: SECOND_MAC, ipAddress });
    });

    test('one at the same address is told by its password', async () => {
      const { get, deviceId, terminal } = await openExchanged({}, '192.0.0.64');
      expect(await get(PROVISION, { deviceId })).toMatchObject({ outcome: 'already-static' });
      terminal.set({ password: 'otra' });
      expect(await get(PROVISION, { deviceId })).toMatchObject({ outcome: 'other-terminal' });
    });

    test('the firewall is not blamed when only the other one asks for an address', async () => {
      const { get, deviceId, network } = await openExchanged({ dhcp: true });
      network.set({ takenPorts: [37_020] });
      expect(await get(PROVISION, { deviceId })).toMatchObject({
        outcome: 'lease-not-applied',
        firewallSospechoso: false,
        message: expect.stringContaining('otro equipo'),
      });
    });
  });

  test.each([FIRST_MAC, null])(
    'a terminal that is away does not take the place of the only other one (MAC %s)',
    async (macAddress) => {
      const { network, get, register } = await openNetworkDesk();
      const other = await network.addTerminal();
      await register(other.address!, { macAddress });
      const deviceId = await register('192.0.0.70');
      expect(await get(PROVISION, { deviceId })).toMatchObject({ outcome: 'bootstrap-refused' });
      expect(await get('db:access-control:get-device', deviceId)).toMatchObject({ ipAddress: '192.0.0.70' });
    },
  );

  test('no address is lent that another device on the cable has', async () => {
    const { network, get, register, prepareSpareAdapter } = await openNetworkDesk();
    prepareSpareAdapter();
    await network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER });
    const terminal = await network.addTerminal(WITHOUT_ADDRESS);
    const deviceId = await register('192.0.0.64', { macAddress: terminal.state.mac });
    expect(await get(PROVISION, { deviceId })).toMatchObject({
      outcome: 'bootstrap-refused',
      message: expect.stringContaining('Otro equipo ya usa la dirección 192.0.0.64'),
    });
    expect(terminal.address).toBeNull();
  });

  test('a firewall is suspected when no request arrives, and its repair lets the next attempt through', async () => {
    const { network, get, prepareSpareAdapter, clock, services } = await openNetworkDesk();
    prepareSpareAdapter();
    network.set({ firewallBlocks: true });
    await network.addTerminal(WITHOUT_ADDRESS);
    expect(await get(PROVISION, { credentials: CREDENTIALS })).toMatchObject({
      outcome: 'lease-not-applied',
      firewallSospechoso: true,
      message: expect.stringContaining('«Reparar firewall»'),
    });
    expect(clock.slept).toEqual(Array(30).fill(2000));

    await services.elevation.run('repair-firewall');
    expect(await get(PROVISION, { credentials: CREDENTIALS })).toMatchObject({ outcome: 'leased-and-fixed' });
  });

  test('a terminal that asks for an address and then stays silent is to be restarted', async () => {
    const { network, get, prepareSpareAdapter } = await openNetworkDesk();
    prepareSpareAdapter();
    await network.addTerminal({ ...WITHOUT_ADDRESS, port: 8080 });
    expect(await get(PROVISION)).toMatchObject({
      outcome: 'lease-not-applied',
      firewallSospechoso: false,
      message: expect.stringContaining('no la aplicó'),
    });
  });

  test('a terminal that is not activated gets nothing', async () => {
    const { network, get, prepareSpareAdapter } = await openNetworkDesk();
    prepareSpareAdapter();
    const terminal = await network.addTerminal({ ...WITHOUT_ADDRESS, activated: false });
    expect(await get(PROVISION)).toMatchObject({ outcome: 'not-activated', macAddress: FIRST_MAC });
    expect(terminal.address).toBeNull();
  });
});

describe('no DHCP server is started', () => {
  test.each([
    ["on the gym's network", '192.168.1.201', false, 'No hay un puerto de red preparado en la red de 192.168.1.201.'],
    [
      'while the adapters are unknown',
      '192.168.1.201',
      true,
      'No se puede entregar una dirección de forma segura: no se pudieron leer las tarjetas de red.',
    ],
    ["to offer this computer's address", '192.0.0.10', false, 'no puede ser la de esta computadora.'],
  ])('%s', async (_name, targetIp, adapterQueryFails, message) => {
    const { network, get, prepareSpareAdapter, audit } = await openNetworkDesk();
    prepareSpareAdapter();
    await network.addTerminal(WITHOUT_ADDRESS);
    await get('db:access-control:get-host-network-profile');
    network.set({ adapterQueryFails });
    expect(await get(PROVISION, { targetIp })).toMatchObject({
      outcome: 'bootstrap-refused',
      message: expect.stringContaining(message),
    });
    expect(audit.filter(({ action }) => action.startsWith('DHCP_'))).toEqual([]);
  });
});

describe('behind the router', () => {
  async function openWithLeasedTerminal() {
    const desk = await openNetworkDesk();
    const terminal = await desk.network.addTerminal({ dhcp: true });
    await desk.network.addTerminal({ dhcp: true });
    const deviceId = await desk.register('192.168.1.102', { macAddress: terminal.state.mac });
    return { ...desk, terminal, deviceId };
  }

  test('a terminal whose address changed is found by its MAC and fixed there, and its record follows', async () => {
    const { network, get, terminal, deviceId } = await openWithLeasedTerminal();
    expect(await get(PROVISION, { deviceId })).toMatchObject({ outcome: 'converted-to-static' });
    expect(terminal.state).toMatchObject({ dhcp: false, ipAddress: '192.168.1.101', gateway: '192.168.1.1' });
    expect(network.terminals[1]!.state.dhcp).toBe(true);
    expect(await get('db:access-control:get-device', deviceId)).toMatchObject({ ipAddress: '192.168.1.101' });
  });

  test('without a MAC the one at the target is taken, and none when two answer from elsewhere', async () => {
    const { get } = await openWithLeasedTerminal();
    expect(await get(PROVISION, { credentials: CREDENTIALS })).toEqual({
      outcome: 'bootstrap-refused',
      message: expect.stringContaining('192.0.0.64'),
    });
    expect(await get(PROVISION, { credentials: CREDENTIALS, targetIp: '192.168.1.102' })).toMatchObject({
      outcome: 'converted-to-static',
      macAddress: '02-00-00-00-01-02',
    });
  });

  test('a record that cannot be saved leaves the success as it is', async () => {
    const { get, deviceId, services, audit } = await openWithLeasedTerminal();
    vi.spyOn(services.registry, 'update').mockRejectedValue(new Error('ENOSPC'));
    expect(await get(PROVISION, { deviceId })).toMatchObject({ outcome: 'converted-to-static' });
    expect(audit.map(({ action }) => action)).toContain('TERMINAL_PROVISION_PERSIST_FAILED');
  });

  const onWrite = (fault: Omit<PlannedFault, 'match'>) => ({ match: 'PUT System/Network', ...fault });
  const takenButIgnored = { status: 200, body: XML_OK };

  test.each<[string, (terminal: SimulatedTerminal) => void]>([
    ['No se pudo fijar la dirección del terminal: Credenciales inválidas', (t) => t.set({ password: 'otra' })],
    ['No se pudo leer la configuración', (t) => t.next({ match: 'GET System/Network', answer: takenButIgnored })],
    ['sigue reportando dirección automática', (t) => t.next(onWrite({ answer: takenButIgnored }))],
    ['no volvió a responder a tiempo', (t) => t.next(onWrite({ before: () => t.set({ password: 'otra' }) }))],
  ])('"%s" leaves the record alone', async (message, goWrong) => {
    const { get, terminal, deviceId } = await openWithLeasedTerminal();
    goWrong(terminal);
    expect(await get(PROVISION, { deviceId })).toMatchObject({
      outcome: 'static-write-failed',
      message: expect.stringContaining(message),
      ipAddress: '192.168.1.101',
    });
    expect(await get('db:access-control:get-device', deviceId)).toMatchObject({ ipAddress: '192.168.1.102' });
  });

  test('the record notes where a terminal will be that is not back in time', async () => {
    const { get, terminal, deviceId } = await openWithLeasedTerminal();
    terminal.next(onWrite({ before: () => terminal.set({ password: 'otra' }) }));
    await get(PROVISION, { deviceId });
    const { serialNumber } = terminal.state;
    expect(await get('db:access-control:get-device', deviceId)).toMatchObject({
      sentTo: { ipAddress: '192.168.1.101', serialNumber },
    });
  });
});
