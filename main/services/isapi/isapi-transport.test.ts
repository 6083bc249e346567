import { createServer, type OutgoingHttpHeaders } from 'node:http';
import { connect } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { listenOnLoopback } from '../../../service/devices/loopback';
import { createTestContext } from '../access/testing/test-context';
import { generateAuthHeader, parseDigestChallenge } from './digest-http-client';
import { exchange } from './http-exchange';
import { createIsapiClients } from './isapi-client';
import { openTerminal } from './testing/one-terminal';

function deferred() {
  let resolve!: () => void;
  const promise = new Promise<void>((settle) => (resolve = settle));
  return { promise, resolve };
}

test('answers the worked example of RFC 2617, and a challenge without qop', () => {
  const credentials = { username: 'Mufasa', password: 'Circle Of Life' };
  const request = { method: 'GET', url: '/dir/index.html' } as const;
  const basics = 'realm="testrealm@host.com", nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093"';
  const header = (challenge: string) =>
    generateAuthHeader(credentials, request, parseDigestChallenge(challenge), 1, '0a4f113b');

  expect(header(`Digest qop="auth,auth-int", ${basics}, opaque="5ccc"`)).toBe(
    `Digest username="Mufasa", ${basics}, uri="/dir/index.html", response="6629fae49393a05397450978507c4ef1", qop=auth, nc=00000001, cnonce="0a4f113b", opaque="5ccc"`,
  );
  expect(header(`Digest ${basics}`)).toMatch(/response="670fd8c2df070c60b045671b8b24ff02"$/);
  expect(parseDigestChallenge(`Digest ${'a'.repeat(1_000_000)}`)).toMatchObject({ realm: '', nonce: '' });
});

test.each([
  [400, { subStatusCode: 'deviceUserFull' }, 'DEVICE_FULL: El terminal está lleno', 1],
  [400, '<subStatusCode> employeeNoAlreadyExist </subStatusCode>', 'PERSON_ALREADY_EXISTS: Ya hay una persona', 1],
  [400, { subStatusCode: 'badParameters' }, 'INVALID_REQUEST:', 1],
  [403, {}, 'INVALID_CREDENTIALS:', 1],
  [404, {}, 'PERSON_NOT_FOUND:', 1],
  [409, {}, 'PERSON_ALREADY_EXISTS:', 1],
  [507, {}, 'DEVICE_FULL:', 4],
  [503, {}, 'UNKNOWN_ERROR: Request failed with status code 503', 4],
])('status %i with %j fails as "%s" after %i attempts', async (status, body, text, attempts) => {
  const { client, terminal } = await openTerminal();
  terminal.next({ match: 'door', times: 9, answer: { status, body } });
  await expect(client.openDoor()).rejects.toThrow(text);
  expect(terminal.requests).toHaveLength(attempts);
});

test('a terminal that is off is tried four times, a wrong password once', async () => {
  const { client, terminal, clock } = await openTerminal();
  terminal.set({ password: 'changed' });
  await expect(client.testConnection()).rejects.toThrow(/^Credenciales inválidas/);
  expect(clock.slept).toEqual([]);
  terminal.set({ on: false });
  expect(await client.getDeviceInfo()).toMatchObject({ online: false, error: { code: 'DEVICE_OFFLINE' } });
  expect(clock.slept).toEqual([1000, 2000, 4000]);
});

test('a terminal that goes off during the request is reported in the words of whoever waits at the door', async () => {
  const { client, terminal } = await openTerminal({}, { retries: 0 });
  terminal.next({ match: 'door', loseAnswer: true });
  await expect(client.openDoor()).rejects.toThrow('UNKNOWN_ERROR: Se perdió la conexión con el dispositivo.');
});

test('gives up on a terminal that never answers', async () => {
  const { client } = await openTerminal({ delayMs: Infinity }, { timeoutMs: 30, retries: 0 });
  await expect(client.openDoor()).rejects.toThrow(
    'DEVICE_OFFLINE: No se pudo contactar al terminal en 192.168.1.201:80',
  );
});

test('clients and probes take turns; a turn covers the retries, and the cancel check runs inside it', async () => {
  const { client, clients, terminal, addTerminal } = await openTerminal();
  const otherDoor = await addTerminal();
  terminal.putPerson('1001', 'Ana');
  const held = deferred();
  terminal.next({ match: 'door', before: () => held.promise, answer: { status: 503, body: {} } });
  let isWanted = true;
  const second = await clients.clientFor(terminal.device);
  const opening = client.openDoor(2);
  await vi.waitFor(() => expect(terminal.requests).toHaveLength(1));
  const waiting = Promise.allSettled([
    second.deletePerson('1001', () => isWanted),
    clients.probe(terminal.address!, { timeoutMs: 5000 }),
    second.testConnection(),
  ]);
  await (await clients.clientFor(otherDoor.device)).openDoor();
  isWanted = false;
  held.resolve();

  await opening;
  expect(await waiting).toMatchObject([
    { reason: { message: 'ABORTED: la operación se canceló antes de enviarse al terminal' } },
    { value: { isIsapiDevice: true } },
    { value: true },
  ]);
  expect(terminal.requests.map(({ call }) => call.split('/').at(-1))).toEqual(['2', '2', 'deviceInfo']);
  expect(terminal.mostAtOnce).toBe(1);
});

test("a client's 31st request of a minute waits for the first to be a minute old, outside the turn", async () => {
  const { client, clients, terminal, clock } = await openTerminal();
  for (let count = 0; count < 30; count++) await client.openDoor();
  await clock.advance(20_000);
  const wait = deferred();
  const sleep = vi.spyOn(clock, 'sleep').mockReturnValue(wait.promise);
  const limited = client.openDoor(2);
  await (await clients.clientFor(terminal.device)).openDoor(3);
  wait.resolve();
  await limited;
  expect(sleep.mock.calls).toEqual([[40_000]]);
  expect(terminal.doorOpenings.slice(30)).toEqual([3, 2]);
});

test('a probe tells a terminal, a refused password and an empty address apart', async () => {
  const { clients, terminal } = await openTerminal();
  const { username, password, mac } = terminal.state;
  const probe = (address: string, given: string) =>
    clients.probe(address, { timeoutMs: 5000, credentials: { username, password: given } });
  expect((await probe(terminal.address!, password)).deviceInfo).toMatchObject({ macAddress: mac });
  expect(await probe(terminal.address!, 'wrong')).toEqual({ reachable: true, isIsapiDevice: true });
  expect(await probe('192.168.1.99', password)).toEqual({ reachable: false, isIsapiDevice: false });
});

test.each<[number, OutgoingHttpHeaders, boolean, string | undefined]>([
  [200, {}, true, undefined],
  [404, {}, false, 'Persona no encontrada en el dispositivo.'],
  [
    401,
    { 'WWW-Authenticate': 'Basic realm="router"' },
    false,
    'AUTHENTICATION_FAILED: Server does not support Digest authentication',
  ],
])('a server that answers %i with %j gets no credentials', async (status, headers, isIsapiDevice, failure) => {
  const authorizations: unknown[] = [];
  const server = createServer((request, response) => {
    authorizations.push(request.headers.authorization);
    response.writeHead(status, headers).end();
  });
  const listener = await listenOnLoopback(server, '127.0.0.1');
  onTestFinished(() => listener.close());
  const { context } = createTestContext();
  const host = { ...context.host, connect: () => connect(listener.port, '127.0.0.1') };
  const clients = createIsapiClients({ ...context, host }, { decryptTerminalPassword: async (text) => text });
  const device = { id: 'new', name: 'new', ipAddress: '192.168.1.1', port: 80, username: 'admin', password: 'x' };

  expect(await clients.probe(device.ipAddress, { timeoutMs: 5000 })).toEqual({ reachable: true, isIsapiDevice });
  const result = await clients.createClient(device, { retries: 0 }).getDeviceInfo();
  expect(result.success ? undefined : result.error.message).toBe(failure);
  expect(authorizations).toEqual([undefined, undefined]);
});

test('an answer without end is given up at 8 MB, not at the time limit', async () => {
  const server = createServer((_request, response) => {
    const more = () => response.write(Buffer.alloc(1_000_000), (error) => error ?? more());
    more();
  });
  const listener = await listenOnLoopback(server, '127.0.0.1');
  onTestFinished(() => listener.close());
  const host = { connect: () => connect(listener.port, '127.0.0.1') };
  const target = { host, ipAddress: '192.168.1.1', port: 80, timeoutMs: 600_000 };
  await expect(exchange(target, { method: 'GET', url: '/' })).rejects.toThrow('answer larger than 8388608 bytes');
});
