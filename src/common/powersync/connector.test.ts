/*
 * Runs the upload pass against scripted server answers and checks what happens to the transaction:
 * completed, left in the queue or set aside as a dead letter. `upload` makes a first attempt and
 * returns what was recorded, along with `again`, which repeats the attempt. An unreachable server
 * ends a pass quietly, whereas other errors that aren't final reject it, so the tests await the
 * one and expect a rejection from the other. The last test checks how errors are sorted into these
 * two kinds.
 */
import { expect, test, vi } from 'vitest';
import { patch, put, tokenWith, upload } from './testing/record-uploads';
import type { UploadSession } from './upload-contract';
import { networkErrorCode } from './upload-request';

/**
 * The code sits on the cause, not on the error itself, so it is found only by following the chain.
 */
const unreachable = () => new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } });

// Three attempts of three requests each: the supplier meets an unreachable server, then a 503,
// then success. The two changes of member `m` share a transaction, so the second key ends in `:2`
// to stay distinct.
test('a retry repeats every request as it was, also after somebody else has signed in', async () => {
  let branch = 'centro';
  const { requests, again } = await upload(
    [put('members', 'm', { user_id: 'u' }), patch('members', 'm', { status: 'ACTIVE' }), put('suppliers', 's')],
    {
      answers: { 'POST /suppliers': [unreachable(), { status: 503 }] },
      session: { getToken: () => tokenWith({ branch_id: branch }) },
    },
  );
  // The token now names another branch, yet the claims decoded at the first attempt are kept, so
  // the repeated body still says `centro`. A different body under the same key would break the
  // retry.
  branch = 'norte';
  await expect(again()).rejects.toThrow('→ 503');
  await again();
  const [first, second, third] = [0, 3, 6].map((from) => requests.slice(from, from + 3));
  expect(first).toEqual([
    { route: 'POST /members', body: { id: 'm', userId: 'u', branchId: 'centro' }, key: 'psync:desk:m:7' },
    { route: 'PATCH /members/m', body: { status: 'ACTIVE' }, key: 'psync:desk:m:7:2' },
    { route: 'POST /suppliers', body: { id: 's' }, key: 'psync:desk:s:7' },
  ]);
  // Nine requests in all: a retry starts from the first change again, including those already
  // accepted, and relies on their keys.
  expect([second, third, requests.length]).toEqual([first, first, 9]);
});

// Only the name was changed, so the e-mail and phone are read from the desk's row. `Luis` replaces
// the `Ana` of that row, and the phone stays `1` because the row read first is kept for the retry.
test('a retry sends the parts of a contact that the first attempt read, whatever was changed since', async () => {
  let phone = '1';
  const getOptional = async () => ({ contact_name: 'Ana', contact_email: null, contact_phone: phone }) as never;
  const { requests, again } = await upload([patch('corporate_agreements', 'a', { contact_name: 'Luis' })], {
    answers: { 'PATCH /corporate-agreements/a': unreachable() },
    session: { getOptional },
  });
  phone = '2';
  await again();
  const body = { contactName: 'Luis', contactEmail: null, contactPhone: '1' };
  expect(requests.map((request) => request.body)).toEqual([body, body]);
});

// Body and key are frozen at the first attempt, but the time header is not: it moves from 0 to 5
// seconds.
test('each request tells what time it is here by then', async () => {
  // Only `Date` is faked; timers keep running for real, so nothing that waits on them hangs.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  const { again } = await upload([put('suppliers', 's')], { answers: { 'POST /suppliers': unreachable() } });
  vi.setSystemTime(5000);
  await again();
  vi.useRealTimers();
  const times = vi.mocked(fetch).mock.calls.map(([, request]) => new Headers(request?.headers).get('X-Client-Time'));
  expect(times).toEqual(['1970-01-01T00:00:00.000Z', '1970-01-01T00:00:05.000Z']);
});

test.for([400, 403, 404, 409, 413, 422])(
  'a refusal with %i drops the whole transaction where somebody sees it',
  async (status) => {
    const changes = [put('suppliers', 'a'), put('suppliers', 'b'), put('sales', 'c')];
    const answers = { 'POST /suppliers': [{ status: 200 }, { status, message: 'No' }] };
    const { requests, refusal, drops, isCompleted } = await upload(changes, { answers });
    // `a` was accepted and `b` refused, so `c` is never sent. The report still counts three, the
    // size of the whole transaction.
    expect(requests.map(({ body }) => body)).toEqual([{ id: 'a' }, { id: 'b' }]);
    const message = `[PowerSync dispatcher] POST http://api/suppliers → ${status}: {"message":"No"}`;
    expect(refusal).toMatchObject({ status, message, op: { id: 'b' } });
    expect(drops).toMatchObject([{ reason: 'TERMINAL_4XX', statusCode: status, opCount: 3, rowId: 'b' }]);
    // A refused transaction leaves through `drop`, not through `complete`.
    expect(isCompleted).toBe(false);
  },
);

test('what is refused here has no status of a server in its report', async () => {
  const { drops } = await upload([patch('EMPLOYEES', 'e', { status: 'x' })]);
  expect(drops).toMatchObject([{ reason: 'TERMINAL_4XX', opCount: 1 }]);
  // Needs its own check, because `toMatchObject` ignores extra properties. The connector adds a
  // status code only when it is above 0.
  expect(drops[0]).not.toHaveProperty('statusCode');
});

// Some of these are 4xx too, but they can pass with time or a new sign-in, so the error is thrown
// on and the transaction is neither completed nor dropped.
test.for([401, 408, 429, 500, 503])('an answer with %i leaves the transaction in the queue', async (status) => {
  await expect(upload([put('suppliers', 'a')], { answers: { 'POST /suppliers': { status } } })).rejects.toThrow(
    `→ ${status}`,
  );
});

const PAGE = { text: '<!doctype html><title>Acceso a la red</title>', type: 'text/html' };

test('a page that says “too large” is final: the gateway before the API would say so for ever', async () => {
  const { refusal } = await upload([put('inventory_counts', 'c')], {
    answers: { 'POST /inventory-counts': { status: 413, ...PAGE } },
  });
  expect(refusal).toMatchObject({ status: 413 });
});

// From the API itself 403 and 404 would be final, as tested above. Here the answer's form shows
// that something else replied, and dropping the sale for that would lose it.
test.for([
  ['a page', { status: 403, ...PAGE }],
  ['plain text', { status: 404, text: '404 page not found', type: 'text/plain' }],
  ['nothing', { status: 403, text: '' }],
] as const)('a refusal by %s in place of the API leaves a sale in the queue', async ([, answer]) => {
  const sale = upload([put('sales', 's')], { answers: { 'POST /sales': answer } });
  await expect(sale).rejects.toThrow('not from the API');
});

// An empty 200 alone doesn't prove who answered. The edit counts as delivered in the first run; in
// the second `/health` comes back empty as well, so the edit stays queued.
test('an edit that is answered without a body has arrived if the API itself can be reached', async () => {
  const empty = { status: 200, text: '' };
  const edit = [patch('suppliers', 's', { name: 'Uno' })];
  const answers = { 'PATCH /suppliers/s': empty };
  expect((await upload(edit, { answers })).isCompleted).toBe(true);
  await expect(upload(edit, { answers: { ...answers, 'GET /health': empty } })).rejects.toThrow('not from the API');
});

test('a refused transaction that can’t be kept as a dead letter stays in the queue', async () => {
  // The connector awaits `drop` before it reports the loss, so this failure rejects the whole
  // pass.
  const drop = vi.fn().mockRejectedValueOnce(new Error('database or disk is full'));
  const crud = [{ op: 'PATCH', table: 'EMPLOYEES', id: 'e', clientId: 1 }] as const;
  const complete = vi.fn();
  const full = upload([], { session: { nextTransaction: async () => ({ crud, complete, drop }) } });
  await expect(full).rejects.toThrow('disk is full');
  expect(complete).not.toHaveBeenCalled();
});

// The unreachable supplier makes the transaction run twice, and each run reports both losses
// again. Their event ids hold nothing that changes between attempts, so the repeats can be
// recognised.
test('a loss is counted once however often its transaction is tried', async () => {
  const changes = [put('GYMS', 'g'), patch('suppliers', 's', { name: null }), put('suppliers', 't')];
  const { drops, again } = await upload(changes, { answers: { 'POST /suppliers': unreachable() } });
  await again();
  expect(drops.map(({ clientEventId }) => clientEventId)).toEqual(
    Array(2).fill(['NO_DISPATCHER:sin-dispatcher:desk:1', 'FIELD_STRIPPED:patch-vacio:desk:2']).flat(),
  );
});

test('a version below the minimum touches nothing, and says so once', async () => {
  let puedeEscribir = false;
  const aviso = 'Actualiza Nubo Desk';
  const versionVerdict = async () => ({ puedeEscribir, aviso }) as Awaited<ReturnType<UploadSession['versionVerdict']>>;
  const result = await upload([put('suppliers', 's')], { session: { versionVerdict } });
  await result.again();
  expect(result.requests).toEqual([]);
  // Two passes were paused for the same reason, and only the first logs it.
  expect(console.warn).toHaveBeenCalledExactlyOnceWith(`[PowerSync] uploadData en pausa — ${aviso}`);
  puedeEscribir = true;
  await result.again();
  expect(result.isCompleted).toBe(true);
});

test('an unreachable server is told from one that failed', () => {
  // Builds a chain of causes from the outside in: the last code given belongs to the innermost
  // error.
  const caused = (...codes: (string | undefined)[]) =>
    codes.reduceRight<Error | undefined>(
      (cause, code) => Object.assign(new Error('x', { cause }), { code }),
      undefined,
    );
  expect(networkErrorCode(caused(undefined, undefined, 'ECONNRESET'))).toBe('ECONNRESET');
  // One network code among the bundled errors is enough, even behind another that isn't one.
  const bundle = new AggregateError([caused('EPERM'), caused('ECONNREFUSED')]);
  expect(networkErrorCode(new TypeError('fetch failed', { cause: bundle }))).toBe('ECONNREFUSED');
  expect(networkErrorCode(new TypeError('fetch failed', { cause: caused('EPERM') }))).toBe('FETCH_FAILED');
  expect(networkErrorCode(new DOMException('too slow', 'TimeoutError'))).toBe('ETIMEDOUT');
  // A full local database is no network trouble, so it must not be passed over as an unreachable
  // server.
  expect(networkErrorCode(caused('SQLITE_FULL'))).toBeNull();
});
