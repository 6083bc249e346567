/*
 * Sends requests over the desk's channels and checks what comes back against a simulated network
 * of adapters, a router and terminals. Each test opens its own desk, plugs terminals into an
 * adapter, registers device records where it needs them, and then sends the request. `get` yields
 * the data of a successful answer, while `ask` yields the whole envelope and so serves the
 * refusals. Besides the answers, the tests look at the simulation itself: which programs ran,
 * which prompts appeared and what state an adapter or terminal was left in.
 */
import { describe, expect, test } from 'vitest';
import { CREDENTIALS, openNetworkDesk } from '@main/services/terminal-network/testing/network-desk';
import { DESK_ADDRESS, GYM_ADAPTER, SPARE_ADAPTER } from '../../../service/devices/adapters';
import { factorySettings } from '../../../service/devices/terminal/terminal-state';

const MASK = '255.255.255.0';
const lastOctets = (addresses: string[]) => addresses.map((address) => Number(address.split('.')[3]));

describe('discovery', () => {
  test('sweeps the factory address and the networks of adapters and records, and lists each terminal once', async () => {
    const { network, get, register, pushed } = await openNetworkDesk();
    await network.addTerminal();
    await network.addTerminal({ port: 8080, password: 'otra' });
    // An inactive record still counts: its network is swept although no terminal answers there.
    // The next record repeats an address that already has a terminal, which must not be listed
    // twice.
    await register('10.0.0.5', { isActive: false });
    await register('192.168.1.201');

    const { devices, scanned } = await get('db:access-control:discover-devices', { credentials: CREDENTIALS });
    // The second terminal has another password, so it is listed by address but without the details
    // that need a login.
    expect(devices.map(({ ipAddress, deviceInfo }) => [ipAddress, deviceInfo?.deviceName])).toEqual([
      ['192.168.1.201', 'Terminal 1'],
      ['192.168.1.202', undefined],
    ]);
    // Matches one factory address plus two networks of 254 hosts each: 1 + 254 + 254.
    expect(scanned).toBe(509);
    const progress = pushed('db:access-control:discover-progress');
    // The sweep reports after every 32 addresses: 15 full batches make 480, and a last one of 29
    // reaches 509. With the opening report that gives 17. `found` does not run on from the opening
    // report: it says 2 there and 0 after the first batch.
    expect([progress.length, progress[0], progress[1], progress.at(-1)]).toEqual([
      17,
      { scanned: 0, total: 509, found: 2 },
      { scanned: 32, total: 509, found: 0 },
      { scanned: 509, total: 509, found: 1 },
    ]);
  });

  test('tells of terminals that it hears but cannot reach', async () => {
    const { network, get } = await openNetworkDesk();
    await network.addTerminal(factorySettings());
    await network.addTerminal({ pluggedInto: SPARE_ADAPTER, dhcp: true });
    expect(await get('db:access-control:discover-devices')).toMatchObject({
      devices: [],
      sadpDevices: [{ respondedFrom: '192.0.0.64' }, { respondedFrom: '0.0.0.0' }],
      terminalsWithoutIp: [{ mac: '02-00-00-00-01-02', dhcpEnabled: true, activated: true }],
    });
    expect((await get('db:access-control:sadp-probe', undefined)).devices).toHaveLength(2);
  });

  test("on one adapter's cable leaves out the gym's terminals, which answer another search meanwhile", async () => {
    const { network, get, prepareSpareAdapter } = await openNetworkDesk();
    prepareSpareAdapter();
    await network.addTerminal();
    await network.addTerminal({ pluggedInto: SPARE_ADAPTER, ipAddress: '10.0.0.5' });
    // Both searches run at once, so answers meant for the wide one arrive while the narrow one is
    // listening. The narrow one must still list only the terminal on the adapter with the given
    // address.
    const [onCable, everywhere] = await Promise.all([
      get('db:access-control:sadp-probe', undefined, '192.0.0.10'),
      get('db:access-control:sadp-probe'),
    ]);
    expect(onCable.devices).toMatchObject([{ respondedFrom: '10.0.0.5' }]);
    expect(everywhere.devices).toHaveLength(2);
  });

  test('finds a terminal by the sweep when the multicast port is taken', async () => {
    const { network, get } = await openNetworkDesk();
    // The search by multicast cannot open its socket. That must end up as a warning beside the
    // results and not fail the whole discovery.
    network.set({ takenPorts: [37_020] });
    await network.addTerminal();
    expect(await get('db:access-control:discover-devices')).toMatchObject({
      devices: [{ ipAddress: '192.168.1.201' }],
      sadpWarnings: [expect.stringMatching(/^socket: .*EADDRINUSE/)],
    });
  });
});

describe('one address', () => {
  test('is asked again with more time before its terminal counts as silent', async () => {
    const { network, get } = await openNetworkDesk();
    const { address } = await network.addTerminal({ delayMs: 1000 });
    const found = await get('db:access-control:probe-device', { ip: address!, credentials: CREDENTIALS });
    expect(found).toMatchObject({ isIsapiDevice: true, deviceInfo: { deviceName: 'Terminal 1' } });
  });

  test.each([
    [{ password: 'otra' }, false],
    [{ activated: false }, true],
  ])('whose terminal refuses the password, with %j: never activated is %s', async (state, neverActivated) => {
    const { network, get } = await openNetworkDesk();
    await network.addTerminal({ activated: !neverActivated });
    const { address } = await network.addTerminal(state);
    const found = await get('db:access-control:probe-device', { ip: address!, credentials: CREDENTIALS });
    // A refused login brings no `deviceInfo`. The flag tells the two causes apart: a terminal with
    // a different password, or one that was never given any.
    expect(found).toEqual({ reachable: true, isIsapiDevice: true, neverActivated });
  });
});

describe('a free address', () => {
  test('is the first that nobody has, in batches of eight', async () => {
    const { network, get } = await openNetworkDesk();
    const busy = [200, 201, 202, 203, 204, 205, 206, 207, 210];
    const router = network.adapter(GYM_ADAPTER)!.router!;
    // The nine occupied addresses reach the desk in two ways: seven are neighbours of the router,
    // and .200 and .201 are set only as silent. All nine must be reported as busy.
    router.neighbours = busy.slice(2).map((octet) => `192.168.1.${octet}`);
    router.silent = ['192.168.1.200', '192.168.1.201'];
    const found = await get('db:access-control:suggest-free-ip', { hostIp: DESK_ADDRESS, subnetMask: MASK });
    // The request names no start, and the search begins at .200. The first batch, .200 to .207, is
    // full; the second, .208 to .215, has its first address free. That makes 16 checked, and .210
    // is listed as busy although it lies past the answer, because its batch was checked as a
    // whole.
    expect([found.ip, found.checked, lastOctets(found.busy)]).toEqual(['192.168.1.208', 16, busy]);
  });

  // In the first case -5 is brought into range, then .0 is the network, .1 the gateway, .2 the
  // record and .3 excluded, which leaves .4. In the second only .255 remains, the broadcast
  // address, and the huge upper limit must not lengthen the search. In the third the desk's subnet
  // ends at .127 while the search starts at .200.
  test.each([
    ['no network address, gateway, record or excluded one', { fromOctet: -5, exclude: ['192.168.1.3'] }, '192.168.1.4'],
    ['not the broadcast address', { fromOctet: 255, toOctet: 1e12 }, null],
    ['none outside the subnet', { subnetMask: '255.255.255.128' }, null],
  ])('is %s', async (_name, changes, ip) => {
    const { get, register } = await openNetworkDesk();
    await register('192.168.1.2');
    // `changes` comes last so that a case can replace the mask.
    const request = { hostIp: DESK_ADDRESS, subnetMask: MASK, ...changes };
    // `busy` stays empty: addresses skipped by rule, such as the record at .2, are not reported as
    // occupied.
    expect(await get('db:access-control:suggest-free-ip', request)).toMatchObject({ ip, busy: [] });
  });
});

describe("an adapter's address", () => {
  const address = { ipAddress: '192.0.0.10', subnetMask: '255.255.254.0' };
  const request = { interfaceAlias: SPARE_ADAPTER, ...address };

  test('is fixed with power saving off, goes back to DHCP, and the profile shows each at once', async () => {
    const { network, get } = await openNetworkDesk();
    // Reads the profile anew on each call, so a stale copy kept from before a change would fail
    // the checks that follow.
    const stored = async () => (await get('db:access-control:get-host-network-profile')).disconnectedNics;
    expect(await stored()).toEqual([]);
    expect(await get('db:access-control:set-nic-static-ip', request)).toMatchObject({
      ok: true,
      cancelled: false,
      powerSaving: { ok: true },
    });
    expect(network.adapter(SPARE_ADAPTER)?.savesPower).toBe(false);
    expect(await stored()).toMatchObject([address]);
    // The answer names the address it took away, and the profile must then be as empty as at the
    // start.
    expect(await get('db:access-control:restore-nic-dhcp', SPARE_ADAPTER)).toMatchObject({
      ok: true,
      removed: [address],
    });
    expect(await stored()).toEqual([]);
  });

  test('a declined prompt is an answer, and no second prompt follows it', async () => {
    const { network, get } = await openNetworkDesk();
    network.set({ declinesPrompts: true });
    const declined = { ok: false, cancelled: true, message: 'Elevación cancelada por el usuario' };
    expect(await get('db:access-control:set-nic-static-ip', request)).toEqual(declined);
    expect(await get('db:access-control:restore-nic-dhcp', SPARE_ADAPTER)).toEqual({ ...declined, removed: [] });
    // One prompt for each request. Turning off power saving belongs to the first request too, but
    // it must not ask again once the user has declined.
    expect(network.prompts).toEqual(['set-static-ip', 'restore-dhcp']);
  });
});

// A missing or malformed argument gives VALIDATION_ERROR, while an alias with an accented letter
// is refused under the code of its own operation. The 'Wi-Fi' case has a usable address but no
// mask.
test.each<[string, unknown, string, string]>([
  ['set-nic-static-ip', undefined, 'VALIDATION_ERROR', 'Falta el nombre de la tarjeta de red'],
  [
    'set-nic-static-ip',
    { interfaceAlias: 'Wi-Fi', ipAddress: '10.0.0.2' },
    'VALIDATION_ERROR',
    'IP o máscara inválidas',
  ],
  [
    'set-nic-static-ip',
    { interfaceAlias: 'Conexión', ipAddress: '10.0.0.2', subnetMask: MASK },
    'SET_STATIC_IP_ERROR',
    'Alias de interfaz inválido: Conexión',
  ],
  ['restore-nic-dhcp', 7, 'VALIDATION_ERROR', 'Falta el nombre de la tarjeta de red'],
  ['restore-nic-dhcp', 'Conexión', 'RESTORE_DHCP_ERROR', 'Alias de interfaz inválido: Conexión'],
  [
    'suggest-free-ip',
    { hostIp: DESK_ADDRESS, subnetMask: '0.0.0.0' },
    'VALIDATION_ERROR',
    'hostIp/subnetMask inválidos',
  ],
  ['start-link-watch', { ip: 'terminal' }, 'VALIDATION_ERROR', 'IP del terminal inválida'],
  ['reboot-device', 'gone', 'RECORD_NOT_FOUND', "Device with identifier 'gone' not found"],
])('%s refuses %j', async (name, argument, code, message) => {
  const { ask, network } = await openNetworkDesk();
  // The cast only satisfies the types, as one signature has to stand for several channels; the
  // name sent is the one from the table.
  const channel = `db:access-control:${name}` as 'db:access-control:reboot-device';
  expect(await ask(channel, argument as string)).toEqual({ success: false, error: { code, message } });
  // A refusal must come before any system program is started, so a bad argument never reaches a
  // command line.
  expect(network.programsRun).toEqual([]);
});

describe("a terminal's settings", () => {
  // Gives a terminal as it leaves the factory, plugged into the spare adapter and registered at
  // its factory address, 192.0.0.64.
  async function openNewTerminal() {
    const desk = await openNetworkDesk();
    desk.prepareSpareAdapter();
    const terminal = await desk.network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER });
    return { ...desk, terminal, deviceId: await desk.register('192.0.0.64') };
  }

  test('its events go to the address that faces it, and its clock takes the time of the gym', async () => {
    const { get, terminal, deviceId, clock } = await openNewTerminal();
    const eventHost = { ipAddress: '192.0.0.10', portNo: 8081, url: '/hikvision/events' };
    expect(await get('db:access-control:set-event-host', deviceId)).toEqual(eventHost);
    expect(await get('db:access-control:get-event-host', deviceId)).toMatchObject(eventHost);

    // The terminal starts at +08:00, so 15:30 UTC reads 23:30 there. After the sync it reads 09:30
    // at -06:00: the same instant, now with the gym's offset.
    clock.set('2026-03-09T15:30:00Z');
    expect((await get('db:access-control:get-device-time', deviceId)).localTime).toBe('2026-03-09T23:30:00+08:00');
    expect((await get('db:access-control:sync-device-time', deviceId)).localTime).toBe('2026-03-09T09:30:00-06:00');

    expect(await get('db:access-control:reboot-device', deviceId)).toEqual({ rebooting: true });
    // The answer says `rebooting` while the terminal is already down; the request does not wait
    // for it to come back.
    expect(terminal.isRunning).toBe(false);
  });

  test('are read without a record, given the right password', async () => {
    const { ask, get } = await openNewTerminal();
    const ip = '192.0.0.64';
    // Without credentials the probe can tell what kind of device answers, but gives neither its
    // details nor whether it was activated.
    expect(await get('db:access-control:probe-device', { ip })).toEqual({ reachable: true, isIsapiDevice: true });
    expect(await get('db:access-control:get-network-config', { ip, credentials: CREDENTIALS })).toMatchObject({
      ipAddress: ip,
      addressingType: 'static',
    });
    const credentials = { ...CREDENTIALS, password: 'otra' };
    // The outer code names the request that failed, and the cause stands at the start of the
    // message.
    expect(await ask('db:access-control:get-network-config', { ip, credentials })).toMatchObject({
      error: { code: 'NETWORK_CONFIG_ERROR', message: expect.stringMatching(/^INVALID_CREDENTIALS/) },
    });
  });

  test('no event host is written to an unplugged terminal', async () => {
    const { ask, terminal, deviceId } = await openNewTerminal();
    // Unplugged after being registered, so the record is still valid and only the connection
    // fails. The message must name the address and port that were tried.
    terminal.set({ pluggedInto: null });
    expect(await ask('db:access-control:set-event-host', deviceId)).toMatchObject({
      error: { code: 'DEVICE_OFFLINE', message: expect.stringContaining('en 192.0.0.64:80 (') },
    });
  });
});
