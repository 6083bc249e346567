/** A UDP socket for what the simulated network doesn't do: malformed datagrams and failing calls. */
import { EventEmitter } from 'node:events';
import type { UdpSocket } from '../../../../platform/host/host';
import { createTestContext } from '../../access/testing/test-context';

export function createScriptedUdp(addresses: string[] = []) {
  const events = new EventEmitter();
  const sent: { data: Buffer; to: string; from?: string }[] = [];
  let from: string | undefined;
  const socket: UdpSocket & { isClosed: boolean } = {
    isClosed: false,
    on: (event: string, listener: (...args: any[]) => void) => void events.on(event, listener),
    bind: (_port, _address, onBound) => void events.once('listening', onBound),
    // As in Node, the datagram leaves after the call, by the interface that is set at that moment.
    send: (data, port, address, onSent) =>
      queueMicrotask(() => {
        sent.push({ data: Buffer.from(data), to: `${address}:${port}`, from });
        onSent(null);
      }),
    addMembership() {},
    setBroadcast() {},
    setMulticastInterface: (address) => void (from = address),
    close: () => void (socket.isClosed = true),
  };
  const test = createTestContext();
  const common = { family: 'IPv4', netmask: '255.255.255.0', internal: false, mac: '', cidr: null } as const;
  test.context.host = {
    ...test.context.host,
    openUdp: () => socket,
    networkInterfaces: () => ({ Ethernet: addresses.map((address) => ({ ...common, address })) }),
  };
  return {
    ...test,
    socket,
    sent,
    finishBind: () => events.emit('listening'),
    fail: (code: string) => events.emit('error', Object.assign(new Error(`bind ${code}`), { code })),
    receive: (data: Buffer | string, address = '0.0.0.0') => events.emit('message', Buffer.from(data), { address }),
  };
}
