/** The REST API: finds the route of a request, checks its right, and runs a write once for each idempotency key. */
import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { SqliteError } from 'better-sqlite3';
import { MAX_REQUEST_BYTES } from '@/common/rules/net/request-size';
import { Refusal } from './errors';
import { parseObject, pathOf, readBytes, sendJson } from './http';
import { accessOf, requireRight } from './rights';
import {
  matchRoute,
  SecretAnswer,
  type AnyRoute,
  type PublicCall,
  type Route,
  type RouteName,
  type ServiceParts,
} from './routes';
import type { PlannedFaults } from './switches';

/**
 * Turns an HTTP request into a JSON answer. `handle` matches the route, reads the body and builds
 * the call; a public route then runs at once in a transaction, while the others pass through
 * `#answerSignedIn` for the session, the rights and the idempotency key. Both ways end in an
 * `Answer`, and what the reading or the route throws becomes one in `answerToFailure`, so sending
 * waits for a single place at the end. The `_answers` table, created by the constructor, lets a
 * repeated write get its first answer without running again.
 */
export const API_PATH = '/api/v1';

/** These need no idempotency key: repeating them does no harm, or their body has an id that prevents it. */
const KEYLESS: readonly RouteName[] = [
  'POST /gym-jukebox/requests/review',
  'POST /gym-jukebox/official-list/set',
  'POST /gym-jukebox/queue/resolve',
  'POST /gym-jukebox/now-playing/set',
  'POST /gym-jukebox/now-playing/answer',
  'POST /gym-jukebox/settings',
  'POST /discounts/validate-coupon',
  'POST /members/photo-upload-url',
  'POST /gym-announcements/preview',
  'POST /member-documents/signing-requests',
];

interface Answer {
  status: number;
  body: string;
  /** What a repetition of the request gets, if not the same. */
  repeatedBody?: string;
}

/**
 * A handler that returns nothing still yields valid JSON: undefined and null become {}.
 */
const answer = (status: number, body: unknown): Answer => ({ status, body: JSON.stringify(body ?? {}) });

/** The unique columns that users fill in. The desk shows the text as it is. */
const REPEATED_VALUES: Readonly<Record<string, string>> = {
  'products.sku': 'Ese SKU ya lo tiene otro producto',
  'products.barcode': 'Ese código de barras ya lo tiene otro producto',
};

function answerToFailure(error: unknown): Answer {
  if (error instanceof Refusal) return answer(error.status, error.body);
  if (error instanceof SqliteError && error.code === 'SQLITE_CONSTRAINT_UNIQUE') {
    // SQLite names the columns after this prefix: "UNIQUE constraint failed: products.sku" leaves
    // "products.sku". A constraint over several columns leaves a list such as "a.x, a.y", which
    // finds no entry above and gets the general message.
    const columns = error.message.replace('UNIQUE constraint failed: ', '');
    const message = REPEATED_VALUES[columns] ?? 'Ya existe un registro con el mismo valor';
    return answer(409, { message, code: 'DUPLICATE_ENTRY', columns });
  }
  console.error('[Service]', error);
  return answer(500, { message: 'Internal server error' });
}

export class Api {
  readonly #parts: ServiceParts;
  readonly #faults: PlannedFaults;
  readonly #routes: readonly AnyRoute[];

  constructor(parts: ServiceParts, faults: PlannedFaults, routes: readonly AnyRoute[]) {
    this.#routes = routes;
    this.#parts = parts;
    this.#faults = faults;
    parts.store.sql.exec(`CREATE TABLE IF NOT EXISTS _answers (
      gym_id TEXT, key TEXT, request TEXT NOT NULL, status INTEGER NOT NULL, body TEXT NOT NULL,
      PRIMARY KEY (gym_id, key)
    ) WITHOUT ROWID`);
  }

  async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const method = request.method ?? 'GET';
    const url = pathOf(request);
    // Some clients end a collection's path with a slash.
    const path = url.pathname.slice(API_PATH.length).replace(/\/$/, '');
    // Without a match `route` stays undefined, and the 404 waits until the token has been read: a
    // caller who isn't signed in gets a 401 even for an unknown path.
    const { route, params = {} } = matchRoute(this.#routes, method, path) ?? {};
    const fault = route && this.#faults.take(route.name);

    let result: Answer;
    try {
      const bytes = await readBytes(request);
      if (bytes.length > MAX_REQUEST_BYTES) throw new Refusal(413, 'request entity too large');
      const text = bytes.toString();
      if (fault?.refuse) throw new Refusal(fault.refuse, 'Refused', fault.body);
      const call: PublicCall = {
        ...this.#parts,
        params,
        query: url.searchParams,
        body: parseObject(text),
        header: (name) => [request.headers[name.toLowerCase()]].flat()[0] ?? null,
        address: request.socket.remoteAddress ?? null,
      };
      if (route?.right === 'public') {
        // A handler may return a Refusal instead of throwing it; the transaction's function then
        // ends normally, and the refusal becomes an answer here.
        const body = this.#parts.store.transaction(() => route.handle(call));
        result = body instanceof Refusal ? answerToFailure(body) : answer(200, body);
      } else result = this.#answerSignedIn(call, route, method, path, text);
    } catch (error) {
      result = answerToFailure(error);
    }
    // Delay and drop come after the work: when the answer is dropped, the write has already run,
    // and the client can learn its result by repeating it with the same key.
    if (fault?.delayMs) await pause(fault.delayMs);
    if (fault?.dropAnswer) request.socket.destroy();
    else sendJson(response, result.status, result.body);
  }

  #answerSignedIn(call: PublicCall, route: Route | undefined, method: string, path: string, text: string): Answer {
    const { store, identity } = this.#parts;
    const session = identity.read(/^Bearer (.+)$/.exec(call.header('Authorization') ?? '')?.[1]);
    if (!route) throw new Refusal(404, `Cannot ${method} ${path}`);
    // For writes this runs inside the transaction, so the rights are read together with the write
    // that they allow.
    const act = (): Answer => {
      const access = accessOf(store, session.userId);
      requireRight({ access }, route.right);
      const body = route.handle({ ...call, session, access });
      if (body instanceof Refusal) return answerToFailure(body);
      const status = method === 'POST' ? 201 : 200;
      if (!(body instanceof SecretAnswer)) return answer(status, body);
      const { record, secrets } = body;
      // The secrets go out once: a record { id: 1 } with secrets { token: 'x' } is sent merged,
      // but only { id: 1 } is kept for repetitions.
      return { ...answer(status, { ...record, ...secrets }), repeatedBody: JSON.stringify(record) };
    };
    if (method === 'GET') return act();

    if (!call.header('X-Client-Version')) throw new Refusal(400, 'X-Client-Version header is required');
    const key = call.header('Idempotency-Key');
    if (!key && !KEYLESS.includes(route.name)) throw new Refusal(400, 'Idempotency-Key header is required');
    if (!key) return store.transaction(act);
    return store.transaction(() => {
      // Hashes the text as it was sent, so the same object with its properties in another order
      // counts as a different payload and gets the 409.
      const request = createHash('sha256').update(`${method} ${path}\n${text}`).digest('base64');
      const known = store.get<Answer & { request: string }>(
        'SELECT request, status, body FROM _answers WHERE gym_id = ? AND key = ?',
        session.gymId,
        key,
      );
      if (known && known.request !== request)
        throw new Refusal(409, 'Idempotency-Key reused with a different payload. Use a new key for a new request.');
      // Before the rights are checked: an upload whose answer was lost may be repeated under the next user.
      if (known) return known;
      // A refusal that the handler returns is stored like any answer and repeated under this key;
      // a thrown one skips the INSERT, so it leaves no answer behind for the key.
      const result = act();
      const { status, body, repeatedBody = body } = result;
      store.run('INSERT INTO _answers VALUES (?, ?, ?, ?, ?)', session.gymId, key, request, status, repeatedBody);
      return result;
    });
  }
}
