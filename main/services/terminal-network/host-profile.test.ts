/*
 * Checks how the computer's adapters are sorted into live, self-assigned and disconnected ones,
 * which is suggested for the gym, how long an answer is kept and what is remembered about
 * gateways. Apart from the parser's test, each test opens its own simulated computer, changes its
 * adapters or clock, and reads the profile again. A read that follows a change is forced where a
 * kept answer could hide it.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import { defaultAdapters, SPARE_ADAPTER, type Adapter } from '../../../service/devices/adapters';
import { createNetworkContext } from '../../../service/testing/network-context';
import { createElevationService } from '../elevation/elevation.service';
import { parseNicExtras } from './adapter-query';
import { createAdapterWatch } from './adapter-watch';
import { createHostProfile } from './host-profile';

/**
 * The elevation service returned here is the one that the profile asks, so a marker set by a test
 * shows up in the next forced read.
 */
async function openComputer(options: Parameters<typeof createNetworkContext>[0] = {}) {
  const test = await createNetworkContext(options);
  const elevation = createElevationService(test.context);
  return { ...test, elevation, ...createHostProfile(test.context, elevation) };
}

const [gym, spare] = defaultAdapters() as [Adapter, Adapter];
const fixed = (ip: string) => ({ dhcp: false, addresses: [{ ip, prefixLength: 24 }] });

// The spare adapter moves through the three lists while the first one stays live, so each step
// also shows that a change to one leaves the other alone.
test('an adapter is disconnected, self-assigned or live, as its cable and address change', async () => {
  const { network, hostNetworkProfile } = await openComputer();
  const live = { interfaceAlias: 'Ethernet', gateway: '192.168.1.1', hasDefaultGateway: true, dhcpEnabled: true };
  expect(await hostNetworkProfile(true)).toMatchObject({ nics: [live], brokenNics: [], disconnectedNics: [] });

  const terminal = await network.addTerminal({ pluggedInto: SPARE_ADAPTER });
  expect(await hostNetworkProfile(true)).toMatchObject({
    nics: [live],
    brokenNics: [{ interfaceAlias: SPARE_ADAPTER, prefixLength: 16, isPrivate: false }],
  });

  network.changeAdapter(SPARE_ADAPTER, fixed('192.0.0.10'));
  expect((await hostNetworkProfile(true)).nics[1]).toMatchObject({ hasDefaultGateway: false, dhcpEnabled: false });

  // Without a link the address is gone from the live ones, and comes back only through the query's
  // disconnected list. Its prefix of 24 reads as 255.255.255.0.
  terminal.set({ pluggedInto: null });
  expect(await hostNetworkProfile(true)).toMatchObject({
    nics: [live],
    disconnectedNics: [{ ipAddress: '192.0.0.10', subnetMask: '255.255.255.0', dhcpEnabled: false }],
  });
});

/**
 * The virtual one has a gateway and a fixed address, which would win the first choice if virtual
 * adapters were not left out before choosing.
 */
const wired = { ...gym, alias: 'Wired', ...fixed('192.168.1.11') };
const virtual = { ...wired, alias: 'Switch', description: 'Hyper-V Adapter', gateway: '192.168.1.1' };

test.each<[string, Adapter[], string | null]>([
  ['a gateway with a fixed address', [gym, { ...wired, gateway: '192.168.1.1' }], 'Wired'],
  ['a gateway on a physical adapter', [virtual, wired, gym], 'Ethernet'],
  ['a private address', [{ ...gym, ...fixed('192.0.0.10') }, wired], 'Wired'],
  ['a virtual adapter, as the last choice', [virtual], 'Switch'],
  ['nothing without a live adapter', [spare], null],
])("suggested as the gym's network: %s", async (_name, adapters, alias) => {
  const { hostNetworkProfile } = await openComputer({ adapters });
  expect((await hostNetworkProfile()).suggestedAlias).toBe(alias);
});

test('the profile is kept for 30 s, unless it is forced, cleared, or the clock was set back', async () => {
  const { network, clock, elevation, hostNetworkProfile, clearHostProfileCache } = await openComputer();
  // Emptying the list of programs makes each count cover one step only. The first call below drops
  // what the opening read ran.
  const queriesAfter = async (step: () => unknown) => {
    await step();
    await hostNetworkProfile();
    return network.programsRun.splice(0).length;
  };
  await queriesAfter(() => {});
  expect(await queriesAfter(() => clock.advance(29_999))).toBe(0);
  // The age is now exactly 30,000 ms, which is no longer below the limit.
  expect(await queriesAfter(() => clock.advance(1))).toBe(1);
  expect(await queriesAfter(clearHostProfileCache)).toBe(1);
  expect(await queriesAfter(() => clock.set('2010-01-01'))).toBe(1);

  // The read after the clock was set back has just been kept, so only a forced one can see the
  // marker.
  await elevation.markPendingTempIp({ interfaceAlias: 'Ethernet', ip: '192.0.0.250', wasDhcp: true });
  expect(await hostNetworkProfile(true)).toMatchObject({ hasPendingTempIp: true, pendingTempIpAlias: 'Ethernet' });
});

// Null means unknown here: neither "no gateway" nor "fixed address" has been established.
test.each(['win32', 'linux'] as const)('without the query on %s, the addresses are still listed', async (os) => {
  const { network, hostNetworkProfile } = await openComputer({ os });
  network.set({ adapterQueryFails: os === 'win32' });
  expect((await hostNetworkProfile()).nics).toMatchObject([
    { ipAddress: '192.168.1.10', gateway: null, dhcpEnabled: null },
  ]);
});

// A single object stands where a list is expected. Entries that are null or have no alias are
// dropped, an empty object or string becomes null, and " 1 " still counts as true.
test("PowerShell's lists of one, its byte-order mark and its empty fields are read", () => {
  const Live = { Alias: 'Conexión', Description: null, Dhcp: '', Gateway: {} };
  const Down = [null, { Ip: '10.0.0.2' }, { Alias: 'vEthernet', Dhcp: ' 1 ', Ip: '', Mask: 'x' }];
  expect(parseNicExtras(`\uFEFF${JSON.stringify({ Live, Down })}\r\n`)).toEqual({
    extras: new Map([['Conexión', { gateway: null, dhcpEnabled: null, description: '' }]]),
    disconnected: [
      {
        interfaceAlias: 'vEthernet',
        ipAddress: null,
        subnetMask: null,
        dhcpEnabled: true,
        isVirtual: true,
        status: 'Disconnected',
      },
    ],
  });
});

describe("the internet's adapter while the router restarts", () => {
  const restarting = (is: boolean) => ({ router: { ...gym.router!, restarting: is } });

  test.each([
    ['was seen with its gateway', false],
    ['was seen with its gateway before this program started', true],
  ])('%s', async (_name, restarts) => {
    const desk = await openComputer();
    const watch = createAdapterWatch(desk.context, desk);
    void watch.start();
    // The history is written to a real file, which moving the simulated clock does not wait for,
    // so the clock advances until the file is there.
    await vi.waitFor(async () => {
      await desk.clock.advance(15_000);
      expect(existsSync(path.join(desk.context.app.userDataPath, 'gateway-adapters.json'))).toBe(true);
    });
    void watch.stop();

    desk.network.changeAdapter('Ethernet', restarting(true));
    // A new profile starts with an empty memory, so hadGateway can then come only from the file.
    // The desk's own profile still remembers it.
    const { hostNetworkProfile } = restarts ? createHostProfile(desk.context, desk.elevation) : desk;
    expect(await hostNetworkProfile(true)).toMatchObject({
      nics: [],
      brokenNics: [{ interfaceAlias: 'Ethernet', hasDefaultGateway: false, hadGateway: true }],
    });
  });
});
