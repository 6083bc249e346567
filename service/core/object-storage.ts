/** Stored files. Each is read or written through a signed URL that names one file, one method and an expiry. */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Clock } from './clock';
import { pathOf, readBytes, sendJson } from './http';
import type { Store } from './store';
import { readToken, signToken } from './tokens';

export const STORAGE_PATH = '/storage';

const LIFE_SECONDS = 15 * 60;

/**
 * Keeps the files as blobs in the store's own database. The token in a URL is the whole
 * permission: pathFor signs it, and handle takes method, gym and key from it alone.
 */
export class ObjectStorage {
  readonly #store: Store;
  readonly #clock: Clock;
  readonly #key: string;

  constructor(store: Store, clock: Clock) {
    this.#store = store;
    this.#clock = clock;
    // Made once and then read back from the settings, so URLs signed before a restart still work
    // after it.
    this.#key = store.setting('storage-key', () => randomBytes(32).toString('base64url'));
    store.sql.exec(
      'CREATE TABLE IF NOT EXISTS _objects (gym_id TEXT, key TEXT, type TEXT, bytes BLOB, PRIMARY KEY (gym_id, key))',
    );
  }

  put(gym: string, key: string, type: string, bytes: Buffer): void {
    this.#store.sql.prepare('INSERT OR REPLACE INTO _objects VALUES (?, ?, ?, ?)').run(gym, key, type, bytes);
  }

  /** Undefined when there is no such file. */
  sizeOf(gym: string, key: string): number | undefined {
    // An empty file gives 0, so callers must compare with undefined and not test for truth.
    return this.#store.get<{ size: number }>(
      'SELECT length(bytes) AS size FROM _objects WHERE gym_id = ? AND key = ?',
      gym,
      key,
    )?.size;
  }

  /** The path of a signed URL for one file of a gym. */
  pathFor(method: 'GET' | 'PUT', gym: string, key: string): string {
    // A URL signed at second 1000 carries exp 1900: it works at 1899 and gets a 403 at 1900.
    return `${STORAGE_PATH}/${signToken({ method, gym, key, exp: this.#clock.seconds() + LIFE_SECONDS }, this.#key)}`;
  }

  async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // Cuts off "/storage/", 9 characters, which leaves the token.
    const grant = readToken(pathOf(request).pathname.slice(STORAGE_PATH.length + 1), this.#key);
    if (!grant || grant.method !== request.method || (grant.exp as number) <= this.#clock.seconds())
      return sendJson(response, 403, '{"message":"Request has expired"}');
    const [gym, key] = [String(grant.gym), String(grant.key)];
    if (grant.method === 'PUT') {
      // The body is read only once the grant has passed, so a refused upload is never stored.
      const bytes = await readBytes(request);
      this.put(gym, key, request.headers['content-type'] ?? 'application/octet-stream', bytes);
      response.writeHead(200).end();
      return;
    }
    // A URL can be signed before its file exists or outlive it, hence the 404 below.
    const file = this.#store.get<{ type: string; bytes: Buffer }>(
      'SELECT type, bytes FROM _objects WHERE gym_id = ? AND key = ?',
      gym,
      key,
    );
    if (file) response.writeHead(200, { 'Content-Type': file.type }).end(file.bytes);
    else sendJson(response, 404, '{"message":"No such file"}');
  }
}
