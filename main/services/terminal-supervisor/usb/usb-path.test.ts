/*
 * Builds USB paths out of small node makers and checks the Spanish description, the kinds of
 * change between two paths, and whether PowerShell's output counts as a full reading. Paths run
 * from the adapter up to the PCI controller, so the makers are combined in that order. Adapters
 * get a made-up instance id unless a serial is given, and hubs share one container unless told
 * otherwise, so each row spells out just what matters to it.
 */
import { expect, test } from 'vitest';
import type { UsbHop } from '@main/bridge/types/terminal-status.types';
import { readUsbPath } from './adapter-queries';
import { compareUsbPaths } from './compare-usb-paths';
import { describeUsbPath } from './usb-path';

const node = (id: string, location: string | null = null, containerId: string | null = null): UsbHop => ({
  id,
  name: null,
  location,
  containerId,
});
/**
 * The default instance holds "&", the mark of an id without a serial number, and changes with the
 * port: port 2 gives 5&1&0&2 at Port_#0002.Hub_#0001.
 */
const usb = (model: string, port: number, instance = `5&1&0&${port}`, containerId?: string) =>
  node(`USB\\VID_${model.replace(':', '&PID_')}\\${instance}`, `Port_#000${port}.Hub_#0001`, containerId);

const PCI = node('PCI\\VEN_1&DEV_1\\3&1', 'Bus PCI 0, dispositivo 20, función 0');
const ROOT = node('USB\\ROOT_HUB30\\4&1');
const pathOf = (...hops: UsbHop[]) => [...hops, ROOT, PCI];
const adapter = (port: number, serial?: string) => usb('A001:0001', port, serial);
const hub = (port: number, model = '05E3:0626', container = '{aa-01}') => usb(model, port, undefined, container);
const NO_CONTAINER = '{00000000-0000-0000-ffff-ffffffffffff}';

// In the third row the hops give ports 1, 3, 4 from the adapter up, and the text turns them round.
// In the fourth, the first node is one interface of a composite adapter: it has no port, its
// parent of the same model is no hub, and the serial comes from that parent.
test.each([
  [[PCI], 'Bus PCI 0, tarjeta integrada'],
  [pathOf(adapter(2)), 'Bus PCI 0, puerto 2, sin concentradores, adaptador A001:0001'],
  [
    pathOf(adapter(1, 'ab12'), hub(3, 'B002:0001'), hub(4)),
    'Bus PCI 0, puertos 4 → 3 → 1, por 05E3:0626 (Genesys Logic) → B002:0001, adaptador A001:0001 n.º AB12',
  ],
  [
    pathOf(node('USB\\VID_A001&PID_0001&MI_00\\6&1', '0000.0014.0000'), adapter(2, 'AB12')),
    'Bus PCI 0, puerto 2, sin concentradores, adaptador A001:0001 n.º AB12',
  ],
])('a path in words: %#', (hops, text) => {
  expect(describeUsbPath(hops)).toBe(text);
});

// The path before has the adapter in port 2 and its hub in port 4. In the first speed row 'AA-01'
// equals '{aa-01}' once braces and case are gone, so it is the same hub, and its new port 9 is not
// reported.
test.each([
  ['another port of the hub, with an id made up anew', pathOf(adapter(3), hub(4)), ['port']],
  ['another model', pathOf(usb('A001:0002', 2), hub(4)), ['adapter']],
  ['another controller', [adapter(2), hub(4), ROOT, node('PCI\\VEN_2')], ['controller']],
  ['no hub', pathOf(adapter(4)), ['hub-removed']],
  ['a second hub of the same model', pathOf(adapter(2), hub(1), hub(4)), ['hub-added']],
  ['the same hub at another speed', pathOf(adapter(2), hub(9, '05E3:0610', 'AA-01')), ['speed']],
  ['another speed and port', pathOf(adapter(3), hub(9, '05E3:0610')), ['speed', 'port']],
  ['another hub of that vendor', pathOf(adapter(2), hub(4, '05E3:0610', '{bb-02}')), ['hub-added', 'hub-removed']],
])('%s', (_, after, cambios) => {
  expect(compareUsbPaths(pathOf(adapter(2), hub(4)), after)).toMatchObject({ tipo: 'distinto', cambios });
});

test('serial numbers tell adapters apart, and empty containers tell nothing about hubs', () => {
  const before = pathOf(adapter(2, 'AB12'), hub(4, '05E3:0626', NO_CONTAINER));
  // Without a usable container, hubs of two models can't be known as one, so what is a speed
  // change above becomes a hub added and another removed.
  expect(compareUsbPaths(before, pathOf(adapter(2, 'CD34'), hub(4, '05E3:0610', NO_CONTAINER)))).toMatchObject({
    cambios: ['adapter', 'hub-added', 'hub-removed'],
    concentradoresNuevos: ['05E3:0610 (Genesys Logic)'],
  });
  const lowerCase = before.map((hop) => ({ ...hop, id: hop.id.toLowerCase(), name: 'renamed' }));
  expect(compareUsbPaths(before, lowerCase)).toEqual({ tipo: 'igual' });
});

test.each([
  ['a single hop as an object', { nic: 'Ethernet', hops: PCI }, 'ok'],
  ['no root hub', { nic: 'Ethernet', hops: [adapter(2), PCI] }, 'sin-datos'],
  ['no controller', { nic: 'Ethernet', hops: [adapter(2), ROOT] }, 'sin-datos'],
  ['a hop without location', { nic: 'Ethernet', hops: pathOf({ ...adapter(2), location: null }) }, 'sin-datos'],
  ['no name', { hops: [PCI] }, 'sin-datos'],
  ['null', null, 'sin-datos'],
  ['cut-off output', '{"nic":"Eth', 'sin-datos'],
])('PowerShell printing %s', async (_, output, estado) => {
  // A string goes out as it stands; the rest becomes JSON behind a byte order mark, which
  // JSON.parse would reject. The exit code is 0 in each case, so the output alone decides.
  const stdout = typeof output === 'string' ? output : `\uFEFF${JSON.stringify(output)}\r\n`;
  const host = { os: 'win32', run: async () => ({ code: 0, stdout, stderr: '', timedOut: false }) } as const;
  expect((await readUsbPath(host, { nicAlias: 'Ethernet' })).estado).toBe(estado);
});
