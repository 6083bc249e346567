/*
 * Checks which local address is chosen for a terminal's events, from a scripted connection that
 * either opens or times out.
 */
import { Socket } from 'node:net';
import { expect, test } from 'vitest';
import { resolveEventHostIp } from './local-addresses';
import { createScriptedUdp } from './testing/scripted-udp';

test.each<[string | null, object]>([
  ['::ffff:192.0.0.10', { ok: true, ip: '192.0.0.10' }],
  ['10.8.0.2', { code: 'EVENT_HOST_ERROR', message: expect.stringContaining('(10.8.0.2) no pertenece') }],
  [null, { code: 'DEVICE_OFFLINE', message: expect.stringContaining('192.0.0.64:80 (timeout)') }],
])('the event host for a connection from %s', async (localAddress, expected) => {
  const { context, clock } = createScriptedUdp(['192.0.0.10']);
  // The real property has only a getter, so a plain assignment would not work.
  const socket = Object.defineProperty(new Socket(), 'localAddress', { value: localAddress });
  const result = resolveEventHostIp({ clock, host: { ...context.host, connect: () => socket } }, '192.0.0.64', 80);
  // Without an address the socket stays silent, and moving the clock brings the timeout.
  if (localAddress) socket.emit('connect');
  else await clock.advance(2500);
  expect(await result).toMatchObject(expected);
  // The connection serves only to learn the address, so it must be closed on failure too.
  expect(socket.destroyed).toBe(true);
});
