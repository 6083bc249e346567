/*
 * Exercises the simulated network from the desk's side, through the same host object that services
 * use, so routing, refusals and timeouts come from the published table. Each test starts its own
 * network, adds terminals and then changes adapters, clocks or power between requests. Real
 * sockets and files lie underneath, so deliveries are awaited by polling rather than assumed.
 * Networks, servers and sockets are closed when their test finishes, whether it passed or not.
 */
import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import { expect, onTestFinished, test } from 'vitest';
import type { Host } from '../../platform/host/host';
import { DESK_ADDRESS, SPARE_ADAPTER } from './adapters';
import { startSimulatedNetwork, type NetworkOptions } from './simulated-network';
import { VERDICTS } from './terminal/simulated-terminal';
import { factorySettings } from './terminal/terminal-state';

async function startNetwork(options?: NetworkOptions) {
  const network = await startSimulatedNetwork(options);
  onTestFinished(() => network.close());
  return network;
}

/** The status and the local address of a request, or its error's code. */
const visit = (host: Host, address: string, port = 80, path = '/ISAPI/System/deviceInfo') =>
  new Promise((resolve) => {
    // The host opens the connection, so the simulated routes apply to an ordinary HTTP request.
    // The body is drained unread, since just the status and the socket's address matter.
    get({ path, createConnection: () => host.connect(address, port) }, (response) =>
      resolve([response.resume().statusCode, response.socket.localAddress]),
    ).on('error', (error: NodeJS.ErrnoException) => resolve(error.code));
  });

async function listenForEvents(host: Host) {
  const received: { from?: string; event: any }[] = [];
  // The sender's address is read before the body is awaited, while the connection is surely open.
  // An entry is added only once its body has been parsed.
  const server = createServer(async (request: IncomingMessage, response) => {
    received.push({
      from: request.socket.remoteAddress,
      event: JSON.parse(Buffer.concat(await request.toArray()).toString()),
    });
    response.end();
  });
  host.listen(server, 8081);
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return received;
}

test('a terminal is reached only while it is on and an adapter on its cable shares its subnet', async () => {
  const network = await startNetwork();
  const { host } = network;
  const terminal = await network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER });
  expect(host.networkInterfaces()[SPARE_ADAPTER]).toMatchObject([{ address: '169.254.83.107' }]);
  expect(await visit(host, '192.0.0.64')).toBe('ETIMEDOUT');

  network.changeAdapter(SPARE_ADAPTER, { dhcp: false, addresses: [{ ip: '192.0.0.10', prefixLength: 24 }] });
  // Status 401 is enough: it shows that the terminal itself answered, though the request carried
  // no credentials.
  expect(await visit(host, '192.0.0.64')).toEqual([401, '192.0.0.10']);
  // The address is there but has no route for port 8000, so it refuses instead of timing out.
  expect(await visit(host, '192.0.0.64', 8000)).toBe('ECONNREFUSED');
  expect((await host.run('ping.exe', ['-n', '1', '192.0.0.64'])).stdout).toContain('TTL=');

  terminal.set({ on: false });
  expect(await visit(host, '192.0.0.64')).toBe('ETIMEDOUT');
  expect(host.networkInterfaces()[SPARE_ADAPTER]).toBeUndefined();
  expect(await visit(host, '127.0.0.1', 5000, '/health')).toEqual([200, '127.0.0.1']);
});

test('a terminal judges by its own clock, and keeps its events until the desk listens', async () => {
  const network = await startNetwork({ now: () => new Date('2026-04-01T05:59:00Z').getTime() });
  const terminal = await network.addTerminal();
  terminal.putPerson('1001', 'Ana Ruiz', '2026-03-01', '2026-03-31');
  expect(await terminal.present('1001')).toBe(VERDICTS.fingerprint);
  // The network's time is 23:59 on 31 March at UTC-6, the last valid day. Sixty seconds more make
  // it midnight on 1 April for this terminal.
  terminal.set({ clockOffsetMs: 60_000 });
  expect(await terminal.present('1001')).toBe(VERDICTS.outOfValidity);

  const received = await listenForEvents(network.host);
  // Both stored events must be in before the post from the other computer, or the order expected
  // below wouldn't be certain.
  await expect.poll(() => terminal.undelivered).toBe(0);
  await network.postFrom('192.168.1.77', { dateTime: 'forged' });
  expect(received.map(({ from, event }) => [from, event.dateTime])).toEqual([
    ['192.168.1.201', '2026-03-31T23:59:00-06:00'],
    ['192.168.1.201', '2026-04-01T00:00:00-06:00'],
    ['192.168.1.77', 'forged'],
  ]);
});

test("discovery reaches a terminal of another subnet, but only on the sending adapter's cable", async () => {
  const network = await startNetwork();
  await network.addTerminal({ pluggedInto: SPARE_ADAPTER });
  await network.addTerminal(factorySettings());
  const socket = network.host.openUdp();
  onTestFinished(() => socket.close());
  const senders: string[] = [];
  socket.on('message', (_data, from) => senders.push(from.address));
  await new Promise<void>((resolve) => socket.bind(37_020, '0.0.0.0', resolve));
  // Chooses the cable: a datagram reaches the terminals on the adapter that holds the sending
  // address, whatever their own subnet.
  socket.setMulticastInterface(DESK_ADDRESS);
  socket.send(
    Buffer.from('<Probe><Uuid>{1}</Uuid><Types>inquiry</Types></Probe>'),
    37_020,
    '239.255.255.250',
    () => {},
  );
  // The factory terminal answers from outside the desk's subnet, while the one on the spare
  // adapter's cable must not appear.
  await expect.poll(() => senders).toEqual(['192.0.0.64']);
});
