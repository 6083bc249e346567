import { describe, expect, test } from 'vitest';
import { DHCP, dhcpRequest } from '../../../service/devices/terminal/datagrams';
import { parseDhcpPacket } from './dhcp-frames';
import { runDhcpResponder, type DhcpResponderOptions } from './dhcp-responder';
import { createScriptedUdp } from './testing/scripted-udp';

const TERMINAL = '44:19:b6:0a:1b:2c';
const STRANGER = 'aa:bb:cc:dd:ee:ff';
const XID = 0xfe_dc_ba_98;
const discover = (mac = TERMINAL) => dhcpRequest(DHCP.DISCOVER, XID, mac);
const request = (address?: string) => dhcpRequest(DHCP.REQUEST, XID, TERMINAL, address);
const changed = (frame: Buffer, at: number, byte: number) => Buffer.from(frame.with(at, byte));

function startResponder(options: Partial<DhcpResponderOptions>) {
  const udp = createScriptedUdp();
  const run = runDhcpResponder(udp.context, { offerIp: '192.0.0.64', serverIp: '192.0.0.10', ...options });
  udp.finishBind();
  async function stateAfter(...frames: Buffer[]) {
    for (const frame of frames) udp.receive(frame);
    run.stop();
    return run.done;
  }
  return { ...udp, run, stateAfter };
}

describe('frames', () => {
  const withOptions = (...bytes: number[]) => Buffer.concat([discover().subarray(0, 240), Buffer.from(bytes)]);

  test.each<[string, Buffer, object]>([
    ['padding and an unknown option', withOptions(0, 12, 2, 53, 1, 53, 1, 3, 255), { messageType: 3 }],
    ['nothing after the end option', withOptions(255, 0, 53, 1, 3), { messageType: null }],
    ['an option cut short', withOptions(53, 1, 3, 50, 4, 10, 0), { messageType: 3, requestedIp: null }],
    ['a code without its length', withOptions(50, 4, 10, 0, 0, 7, 53), { requestedIp: '10.0.0.7' }],
    ['a hardware length of 20', changed(discover(), 2, 20), { clientMac: '44-19-b6-0a-1b-2c', xid: XID }],
  ])('%s', (_name, frame, expected) => {
    expect(parseDhcpPacket(frame)).toMatchObject(expected);
  });
});

test('the terminal gets an offer and a lease by broadcast, with no router in them', async () => {
  const { stateAfter, sent } = startResponder({ targetMac: '44-19-B6-0A-1B-2C' });
  expect(await stateAfter(discover(), request())).toMatchObject({ leased: true, discoversSeen: 1, requestsSeen: 1 });
  expect(sent.map(({ data, to }) => [to, data[242]])).toEqual([
    ['255.255.255.255:68', DHCP.OFFER],
    ['255.255.255.255:68', DHCP.ACK],
  ]);
  const header = '02010600 fedcba98 00008000 00000000 c0000040 00000000 00000000 4419b60a1b2c'.replaceAll(' ', '');
  const options = '63825363 350105 3604c000000a 330400000e10 0104ffffff00 ff'.replaceAll(' ', '');
  expect(sent[1]!.data.toString('hex')).toBe(header.padEnd(236 * 2, '0') + options);
});

test('strangers, replies, damaged frames and a wish for another address get no answer', async () => {
  const { stateAfter, sent } = startResponder({ targetMac: TERMINAL });
  const ignored = [discover().subarray(0, 239), changed(discover(), 236, 0), changed(discover(), 0, 2)];
  expect(await stateAfter(...ignored, discover(STRANGER), request('10.0.0.7'))).toMatchObject({
    leased: false,
    discoversSeen: 0,
    foreignFramesIgnored: 1,
    warnings: ['el terminal pidió 10.0.0.7 en vez de 192.0.0.64'],
  });
  expect(sent).toEqual([]);
});

test('without a MAC it serves the first who asks, and only when that is allowed', async () => {
  const allowed = startResponder({ allowMacDiscovery: true });
  expect(await allowed.stateAfter(discover(), discover(STRANGER))).toMatchObject({
    servedMac: '44-19-b6-0a-1b-2c',
    discoversSeen: 1,
    foreignFramesIgnored: 1,
  });
  const refused = startResponder({});
  expect((await refused.stateAfter(discover())).warnings).toEqual([expect.stringContaining('no se indicó la MAC')]);
  expect([refused.sent, refused.audit]).toEqual([[], []]);
});

test('a reply that cannot be built is a warning', async () => {
  const { stateAfter } = startResponder({ targetMac: TERMINAL, subnetMask: '255.255' });
  expect((await stateAfter(discover())).warnings).toEqual(['envío OFFER: IPv4 inválida: 255.255']);
});

test('it stops by itself, once, after two minutes or when its port is taken', async () => {
  const forgotten = startResponder({ targetMac: TERMINAL });
  await forgotten.clock.advance(120_000);
  expect((await forgotten.run.done).warnings).toEqual(['se agotó el tiempo máximo del responder']);
  forgotten.run.stop();
  expect(forgotten.socket.isClosed).toBe(true);
  expect(forgotten.audit.map(({ action }) => action)).toEqual(['DHCP_BOOTSTRAP_STARTED', 'DHCP_BOOTSTRAP_STOPPED']);

  const blocked = startResponder({ targetMac: TERMINAL });
  blocked.fail('EADDRINUSE');
  await blocked.clock.advance(120_000);
  expect((await blocked.run.done).warnings).toEqual(['el puerto DHCP (67) está ocupado por otro servicio de Windows']);
});
