/*
 * Follows failure reports from the caller to the posted body, with fetch replaced by a recorder.
 * Nothing is sent until an address is accepted and the client has loaded; what is raised during
 * the load waits for it, and a failure code goes out once. The later tests drive the client
 * directly, with uncaught errors, repeats and a service that asks for a pause, and check how a
 * stack is cut into frames.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createErrorReporting, type LoadClient } from './error-reporting';
import type { ReplicaFailureReport } from './replica-failure';
import { createReportClient, stackFrames } from './report-client';

const ADDRESS = 'https://abc123@reports.example/ingest/42';
/**
 * The blank entorno must come out as production, and the version as the end of the release name.
 */
const options = { entorno: '  ', version: '1.0.0' };

let posts: { address: string; body: string }[];
beforeEach(() => {
  posts = [];
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    posts.push({ address, body });
    return new Response(null, { status: 200 });
  });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The body is an envelope of lines, with the event as JSON on the third, hence index 2.
 */
const reports = () => posts.map(({ body }) => JSON.parse(body.split('\n')[2]!) as Record<string, any>);

const loadClient: LoadClient = async () => ({
  iniciar: (start) => createReportClient(start, { proceso: 'principal', platform: 'node' }).captureReplicaFailure,
});

test('replica failures raised while the client loads are sent once each, in order', async () => {
  const { startErrorReporting, reportarFalloDeReplica } = createErrorReporting();
  reportarFalloDeReplica({ codigo: 'replica.sondeo_error' }); // Off: forgotten, so that it can still be reported.
  const started = startErrorReporting(` ${ADDRESS} `, options, loadClient);
  reportarFalloDeReplica({ codigo: 'case_drift.revision_fallo', psCrudPendientes: 3 });
  // Same code as the report before it, so it is dropped even with another count; the 3 is what
  // gets sent.
  reportarFalloDeReplica({ codigo: 'case_drift.revision_fallo', psCrudPendientes: 4 });
  reportarFalloDeReplica({ codigo: 'replica.sondeo_error', psCrudPendientes: -1 });
  // The cast gets an unknown code past the type check, to show that it is also dropped at run
  // time.
  reportarFalloDeReplica({ codigo: 'otro' } as unknown as ReplicaFailureReport);
  expect(await started).toBe(true);
  reportarFalloDeReplica({ codigo: 'replica.sondeo_error' });
  reportarFalloDeReplica({ codigo: 'replace_schema.heal_fallo' });

  expect(posts[0]!.address).toMatch(/^https:\/\/reports\.example\/ingest\/api\/42\/envelope\/\?.*sentry_key=abc123/);
  expect(reports().map(({ tags }) => tags.codigo)).toEqual([
    'case_drift.revision_fallo',
    'replica.sondeo_error',
    'replace_schema.heal_fallo',
  ]);
  expect(reports()[0]).toMatchObject({
    environment: 'production',
    release: 'nubo-desk@1.0.0',
    level: 'error',
    fingerprint: ['fallo-de-replica', 'case_drift.revision_fallo'],
    tags: { proceso: 'principal' },
    contexts: { fallo_replica: { codigo: 'case_drift.revision_fallo', ps_crud_pendientes: 3 } },
    exception: { values: [{ type: 'FalloDeReplica[case_drift.revision_fallo]' }] },
  });
  // A count of -1 arrives as null, and the report still goes out.
  expect(reports()[1]!.contexts.fallo_replica.ps_crud_pendientes).toBeNull();
});

// Each row breaks one demand on the address: that it is there, uses https, ends in a numeric
// segment, and carries a key, one without a hyphen.
test.each([
  undefined,
  '',
  'http://abc@reports.example/42',
  'https://abc@reports.example/x42',
  'https://reports.example/42',
  'https://a-b@reports.example/42',
])('with the address %s the client isn’t even loaded', async (address) => {
  const load = vi.fn(loadClient);
  expect(await createErrorReporting().startErrorReporting(address, options, load)).toBe(false);
  expect(load).not.toHaveBeenCalled();
});

test('a client that doesn’t load costs one warning, and reporting can be started again', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { startErrorReporting, reportarFalloDeReplica } = createErrorReporting();
  const started = startErrorReporting(ADDRESS, options, () => Promise.reject(new TypeError('secreto')));
  reportarFalloDeReplica({ codigo: 'replica.sondeo_error' });
  expect(await started).toBe(false);
  expect(warn).toHaveBeenCalledOnce();
  // The warning must end in the error's type name, so the message, which may hold private data,
  // cannot follow it.
  expect(String(warn.mock.lastCall)).toMatch(/^\[Observabilidad\].*TypeError$/);
  expect(await startErrorReporting(ADDRESS, options, loadClient)).toBe(true);
  // The failure raised during the failed load is gone: the second start succeeds and has nothing
  // to send.
  expect(posts).toEqual([]);
});

test('an error that repeats at every tick is sent once, and a service that asks for quiet gets it', async () => {
  const client = createReportClient(
    { dsn: ADDRESS, entorno: 'production', version: '1' },
    { proceso: 'p', platform: 'node' },
  );
  const tick = () => client.captureUncaught(new RangeError('Ana López'), 'timer');
  for (let i = 0; i < 3; i++) tick();
  expect(reports()).toMatchObject([{ exception: { values: [{ type: 'RangeError', mechanism: { handled: false } }] } }]);
  expect(posts[0]!.body).not.toContain('Ana');

  vi.stubGlobal(
    'fetch',
    vi.fn(async () => new Response(null, { status: 429, headers: { 'retry-after': '30' } })),
  );
  client.captureUncaught(new TypeError('x'), 'a');
  // Gives the 429 answer time to be handled before the next error. That one differs in type and
  // origin, so the requested pause holds it back, not the check for repeats.
  await new Promise((resolve) => setTimeout(resolve));
  client.captureUncaught(new SyntaxError('x'), 'b');
  expect(fetch).toHaveBeenCalledOnce();
});

test('a message that looks like a call stays out of the calls', () => {
  const error = new Error('falló\n    at Ana López (debe 500:1:1)');
  error.stack = `Error: ${error.message}
    at async cobrar (file:///opt/nubo/main.js:10:20)
    at node:internal/timers:5:6
    at eval (eval at x (/home/ana/x.js:1:1), <anonymous>:1:1)`;
  // Frames run from the outermost call to the innermost, the reverse of the stack text. The
  // call-like line of the message and the eval line yield none, and async is not part of the
  // function's name.
  expect(stackFrames(error)).toEqual([
    { filename: 'node:internal/timers', lineno: 5, colno: 6, in_app: false },
    { function: 'cobrar', filename: 'file:///opt/nubo/main.js', lineno: 10, colno: 20, in_app: true },
  ]);
});
