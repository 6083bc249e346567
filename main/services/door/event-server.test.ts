/*
 * Runs the listener on a real loopback socket, while the clock, the audit log and the binding of
 * the port are under the test's control. Each test gets its own listener from setUp, starts it,
 * sends requests through fetch or a raw socket, and then reads the answer, the status counters and
 * the audit entries. The raw sockets serve for posts that stay unfinished, which fetch wouldn't
 * leave open. The tests of the port move the clock by hand and compare the times of the attempts.
 */
import { once } from 'node:events';
import type { Server } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { createTestContext } from '../access/testing/test-context';
import { EVENT_BODY_MAX_BYTES, type EventConsumer, normalizeRemoteAddress } from './event-requests';
import { createEventServer } from './event-server';
import { EVENT_PATH } from './terminal-event';

/**
 * The consumer stands for all work after the answer; by default it reports each event as
 * processed. The listener is stopped after every test, even a failed one, so that no socket
 * outlives it.
 */
function setUp(consume: EventConsumer = async () => true) {
  const { context, clock, audit } = createTestContext();
  const port = { isTaken: false, attempts: [] as number[], server: null as Server | null };
  const begin = clock.now();
  context.host = {
    ...context.host,
    listen(server) {
      // In seconds since setUp, so the retry schedule can be compared as a plain list.
      port.attempts.push((clock.now() - begin) / 1000);
      port.server = server as Server;
      // Port 0 lets the system pick a free one, whatever port the listener asks for, so tests
      // can't collide with each other or a running program.
      if (!port.isTaken) server.listen(0, '127.0.0.1');
      else process.nextTick(() => server.emit('error', Object.assign(new Error('taken'), { code: 'EADDRINUSE' })));
    },
  };
  const listener = createEventServer(context, consume);
  onTestFinished(() => listener.stop());
  // Works only once the server is listening; before that, address() returns null.
  const realPort = () => (port.server!.address() as AddressInfo).port;
  const send = (method: string, path: string, body?: string) =>
    fetch(`http://127.0.0.1:${realPort()}${path}`, { method, body });
  const post = async (body: string) => (await send('POST', EVENT_PATH, body)).text();
  return { listener, clock, audit, port, realPort, send, post };
}

describe('requests', () => {
  // The first row shows that a query and extra slashes at the end still match. OPTIONS is answered
  // on any path and isn't counted as unmatched.
  it.each([
    ['POST', `${EVENT_PATH}//?format=json`, 200, '{"success":true}'],
    ['POST', '/other', 404, '{"error":"Not found"}'],
    ['PUT', EVENT_PATH, 404, '{"error":"Not found"}'],
    ['OPTIONS', '/other', 204, ''],
  ])('%s %s is answered %s', async (method, path, status, text) => {
    const { listener, send } = setUp();
    await listener.start();
    const answer = await send(method, path, '{}');
    expect([answer.status, await answer.text()]).toEqual([status, text]);
    expect(answer.headers.get('access-control-allow-methods')).toBe('POST, OPTIONS');
    expect(listener.getStatus().unmatchedRequests).toBe(status === 404 ? 1 : 0);
  });

  it('answers before the event is worked on, and counts a failure of that work', async () => {
    // Holds the reject function of the consumer's promise, so the answer arrives while the work is
    // still open and the test decides when it fails.
    let failWork!: (error: Error) => void;
    const { listener, post } = setUp(() => new Promise((_, reject) => (failWork = reject)));
    await listener.start();
    expect(await post('{"dateTime":"2026-03-09T12:00:00-06:00"}')).toBe('{"success":true}');
    failWork(new Error('disk'));
    // The rejection reaches the counter only in a later turn, hence the wait.
    await vi.waitFor(() => expect(listener.getStatus().errors).toBe(1));
    expect(listener.getStatus()).toMatchObject({
      isRunning: true,
      totalEventsReceived: 1,
      totalEventsProcessed: 0,
      lastEventDeviceTime: '2026-03-09T12:00:00-06:00',
    });
  });

  it('answers an unreadable body with the reason and passes nothing on', async () => {
    const consume = vi.fn<EventConsumer>();
    const { listener, post } = setUp(consume);
    await listener.start();
    expect(await post('hola')).toBe('{"success":false,"error":"No JSON found in multipart body"}');
    expect(listener.getStatus().errors).toBe(1);
    expect(consume).not.toHaveBeenCalled();
  });

  it('answers a flood of requests with long addresses, and logs the beginning of a few', async () => {
    const { listener, send, audit } = setUp();
    await listener.start();
    const address = `/${'/'.repeat(15_000)}x`;
    // All 400 must be counted, though only a burst of 100 may be logged. At 256 characters each,
    // those addresses take 25,600, which leaves room below 50,000 for the other fields.
    for (let count = 0; count < 400; count++) expect((await send('POST', address)).status).toBe(404);
    expect(listener.getStatus().unmatchedRequests).toBe(400);
    const logged = audit.filter(({ action }) => action === 'HIKVISION_EVENT_UNMATCHED_REQUEST');
    expect(logged[0]!.details).toEqual({ method: 'POST', url: address.slice(0, 256) });
    expect(JSON.stringify(logged).length).toBeLessThan(50_000);
  });

  it('refuses an oversized body while it is still arriving, and stops with that connection open', async () => {
    const { listener, realPort } = setUp();
    await listener.start();
    // Stopping the listener may reset this connection, and a socket error without a handler would
    // end the test run.
    const socket = connect(realPort(), '127.0.0.1').on('error', () => {});
    // Announces twice the limit but sends only 1,000,000 bytes more than it, so the request never
    // ends and the refusal can come only from the data handler.
    socket.write(`POST ${EVENT_PATH} HTTP/1.1\r\nHost: desk\r\nContent-Length: ${2 * EVENT_BODY_MAX_BYTES}\r\n\r\n`);
    socket.write(Buffer.alloc(EVENT_BODY_MAX_BYTES + 1_000_000));
    expect(String(await once(socket, 'data'))).toMatch(/^HTTP\/1.1 200 .*{"success":false,"error":"Body too large"}/s);
    expect(listener.getStatus()).toMatchObject({ errors: 1, totalEventsProcessed: 0 });
    // Must resolve although the client still owes data; a stop that waited for it would run into
    // the test's timeout.
    await listener.stop();
  });

  it('holds a few megabytes of the unfinished posts of one address, and hears the others', async () => {
    const { listener, realPort, post, audit } = setUp();
    await listener.start();
    const begin = (localAddress: string) => {
      const socket = connect({ port: realPort(), host: '127.0.0.1', localAddress }).on('error', () => {});
      socket.write(`POST ${EVENT_PATH} HTTP/1.1\r\nHost: desk\r\nContent-Length: ${EVENT_BODY_MAX_BYTES}\r\n\r\n`);
      // One byte short of the announced length, so each post stays unfinished and keeps its bytes.
      socket.write(Buffer.alloc(EVENT_BODY_MAX_BYTES - 1));
      return socket;
    };
    const flood = Array.from({ length: 6 }, () => begin('127.0.0.2'));
    const refused = () => audit.filter(({ action }) => action === 'HIKVISION_EVENT_BODY_TOO_LARGE').length;
    // Six such posts want almost 48 MiB and the address may hold 16, so two fit and four are
    // refused.
    await expect.poll(refused).toBeGreaterThanOrEqual(4);
    expect(await post('{}')).toBe('{"success":true}');

    for (const socket of flood) socket.destroy();
    const answered = async () => {
      const socket = begin('127.0.0.2');
      // The missing byte completes a body of exactly the allowed size. It has no opening brace, so
      // the parser's message proves that it was read whole.
      socket.write('}');
      return String(await once(socket, 'data'));
    };
    // Polled, because the destroyed sockets give their bytes back only when the server sees them
    // close; until then a new post may still be refused.
    await expect.poll(answered).toContain('No JSON found');
  });

  it("reads an IPv6 socket's address as the IPv4 one that the registry holds", () => {
    expect(['::ffff:192.168.1.64', '::1'].map(normalizeRemoteAddress)).toEqual(['192.168.1.64', '127.0.0.1']);
  });
});

describe('the port', () => {
  it('is tried again after 5, 10, 30 and then every 60 s, and from 5 s after a later loss', async () => {
    const { listener, clock, port } = setUp();
    port.isTaken = true;
    await expect(listener.start()).rejects.toThrow('Port 8081 is already in use');
    expect(listener.getStatus()).toMatchObject({ isRunning: false, lastError: 'Port 8081 is already in use' });
    // Passes the attempts at 5, 15, 45 and 105 s, all in vain. The next is due 60 s later, at 165
    // s, and finds the port free.
    await clock.advance(105_000);
    port.isTaken = false;
    await clock.advance(60_000);
    await vi.waitFor(() => expect(listener.getStatus()).toMatchObject({ isRunning: true, lastError: undefined }));

    port.server!.emit('error', new Error('the socket died'));
    expect(listener.getStatus().isRunning).toBe(false);
    await clock.advance(5000);
    await vi.waitFor(() => expect(listener.getStatus().isRunning).toBe(true));
    // The success at 165 s resets the delays: the loss comes at that same time, and the next
    // attempt follows after 5 s rather than 60.
    expect(port.attempts).toEqual([0, 5, 15, 45, 105, 165, 170]);
  });

  it('is not tried again after a stop', async () => {
    const { listener, clock, port } = setUp();
    port.isTaken = true;
    await listener.start().catch(() => {});
    await listener.stop();
    await clock.advance(600_000);
    expect(port.attempts).toEqual([0]);
  });

  it('is bound once by two starts, and given up by a stop that comes during the bind', async () => {
    const { listener, port } = setUp();
    // All three calls are made before the bind can finish. The second start joins the first, so
    // its port 9000 has no effect and the status still shows 8081.
    await Promise.all([listener.start(), listener.start(9000), listener.stop()]);
    expect([port.attempts.length, port.server!.listening]).toEqual([1, false]);
    expect(listener.getStatus()).toMatchObject({ isRunning: false, port: 8081 });
  });
});
