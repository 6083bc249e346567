import { expect, test } from 'vitest';
import type { DisconnectedNic, HostNic } from '@main/bridge/types/terminal-network.types';
import { dhcpServerRefusal } from './dhcp-responder';
import { inferDirectLink, nicCandidates, pickTerminalNic, sameSubnet } from './nic-rules';

const TERMINAL = '192.168.10.20';

const up = (interfaceAlias: string, ipAddress: string, changes: Partial<HostNic> = {}): HostNic => ({
  interfaceAlias,
  description: '',
  ipAddress,
  subnetMask: '255.255.255.0',
  prefixLength: 24,
  gateway: null,
  isPrivate: true,
  dhcpEnabled: false,
  isVirtual: false,
  isWireless: false,
  hasDefaultGateway: false,
  hadGateway: false,
  ...changes,
});
const usb = up('USB', '192.168.10.1');
const second = up('Wi-Fi', '192.168.10.2');
const shared = (nic: HostNic) => ({ ...nic, hasDefaultGateway: true });
const down: DisconnectedNic = { ...up('Old USB', '192.168.10.3'), subnetMask: null, status: 'Disconnected' };

test.each([
  ['192.168.1.5', '192.168.2.5', '255.255.0.0', true],
  ['192.168.1.5', '192.168.2.5', '255.255.255.0', false],
  ['192.168.1.5', '192.168.2.5', '255.255.0.255', true],
  ['192.168.1.256', '192.168.1.5', '255.255.255.0', false],
  ['192.168.1.4', '192.168.1.5', '255.255.255', false],
])('%s and %s under %s share a subnet: %s', (a, b, mask, expected) => {
  expect(sameSubnet(a, b, mask)).toBe(expected);
});

test.each<[string, HostNic[], DisconnectedNic[], object]>([
  ['a connected adapter before a disconnected one', [usb], [down], { alias: 'USB' }],
  ['a disconnected adapter when there is no other', [up('Wi-Fi', '10.0.0.2')], [down], { alias: 'Old USB' }],
  ['the one without a gateway', [shared(second), usb], [], { alias: 'USB' }],
  ['one adapter with two addresses', [usb, up('USB', '192.168.10.9')], [], { alias: 'USB' }],
  ['no virtual adapter', [{ ...usb, isVirtual: true }], [], { reason: 'NOT_FOUND' }],
  ['never the internet adapter', [shared(usb), shared(second)], [down], { reason: 'INTERNET_NIC' }],
  ['none of two', [usb, second], [], { reason: 'AMBIGUOUS', message: expect.stringContaining('(USB, Wi-Fi)') }],
])("the terminal's adapter: %s", (_name, nics, disconnectedNics, expected) => {
  expect(pickTerminalNic(TERMINAL, nicCandidates({ nics, disconnectedNics }))).toMatchObject(expected);
});

test.each<[HostNic[], boolean, string]>([
  [[usb, shared(up('Wi-Fi', '10.0.0.2'))], true, '192.168.10.1 es una tarjeta física'],
  [[], false, 'ninguna tarjeta'],
  [[usb, second], false, 'hay 2 tarjetas'],
  [[{ ...usb, isVirtual: true }], false, 'es virtual'],
  [[shared(usb)], false, 'tiene puerta de enlace'],
  [[{ ...usb, dhcpEnabled: null }], false, 'no se pudieron leer las tarjetas de red'],
])('a link is direct only on one physical adapter without a gateway, case %#', (nics, isDirect, reason) => {
  expect(inferDirectLink(TERMINAL, nics)).toMatchObject({ isDirect, reason: expect.stringContaining(reason) });
});

test.each<[HostNic, string, unknown]>([
  [usb, TERMINAL, null],
  [second, TERMINAL, '192.168.10.1 no es una dirección de esta computadora'],
  [shared(usb), TERMINAL, expect.stringContaining('es la tarjeta con salida a internet')],
  [usb, '192.168.11.20', 'la dirección ofrecida (192.168.11.20) no está en la red de 192.168.10.1'],
  [usb, usb.ipAddress, 'la dirección ofrecida no puede ser la de esta computadora'],
])('the DHCP responder is refused where it is unsafe, case %#', (nic, offerIp, refusal) => {
  expect(dhcpServerRefusal({ serverIp: usb.ipAddress, offerIp, localNics: [nic] })).toEqual(refusal);
});
