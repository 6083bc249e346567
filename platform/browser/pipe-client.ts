/** Speaks the browser's remote-control protocol over two pipes: one JSON message each, ended by a zero byte. */
import type { Readable, Writable } from 'node:stream';

export type Params = Record<string, any>;

/**
 * A command without its answer yet. The method names it in errors, and the session id finds those
 * lost with a page.
 */
interface Waiting {
  method: string;
  sessionId: string | undefined;
  resolve(result: any): void;
  reject(error: Error): void;
}

type Listener = (params: any, sessionId: string | undefined) => void;

export class PipeClient {
  readonly #toBrowser: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #listeners = new Map<string, Set<Listener>>();
  /**
   * Bytes of a message whose closing zero byte hasn't arrived yet.
   */
  #pieces: Buffer[] = [];
  #lastId = 0;
  #closed = false;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    // The browser may be gone while something is still being written; the closed pipe tells the same.
    toBrowser.on('error', () => this.#close());
    fromBrowser.on('error', () => this.#close());
    fromBrowser.on('close', () => this.#close());
    fromBrowser.on('data', (chunk: Buffer) => this.#take(chunk));
    // The browser never answers what a page was asked before it closed.
    this.on('Target.detachedFromTarget', ({ sessionId }) =>
      this.#giveUp('the page is gone', (waiting) => waiting.sessionId === sessionId),
    );
  }

  send<Result = any>(method: string, params: Params = {}, sessionId?: string): Promise<Result> {
    if (this.#closed) return Promise.reject(new Error(`${method}: the browser is gone`));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      // Registered before writing, so that the answer finds it.
      this.#waiting.set(id, { method, sessionId, resolve, reject });
      // JSON leaves out an undefined `sessionId`, which addresses the command to the browser
      // itself rather than to a page.
      this.#toBrowser.write(JSON.stringify({ id, method, params, sessionId }) + '\0');
    });
  }

  /**
   * Returns the function that removes the listener. The same function added twice for one method
   * is held, and called, once.
   */
  on(method: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(method) ?? new Set();
    this.#listeners.set(method, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  /**
   * Messages and chunks needn't line up. With `{"id":1` and then `}\0{"id":2}\0`, the first chunk
   * is kept whole; the second completes it at index 1, and the search goes on from index 2 for the
   * next message.
   */
  #take(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#pieces.push(chunk.subarray(start, end));
      // Joined as bytes before decoding, because a chunk may end in the middle of a UTF-8
      // character.
      const text = (this.#pieces.length === 1 ? this.#pieces[0]! : Buffer.concat(this.#pieces)).toString('utf8');
      this.#pieces = [];
      start = end + 1;
      this.#receive(JSON.parse(text));
    }
    if (start < chunk.length) this.#pieces.push(chunk.subarray(start));
  }

  #receive(message: any): void {
    // Events carry no id; answers repeat the id of their command.
    if (message.id === undefined) {
      for (const listener of this.#listeners.get(message.method) ?? []) listener(message.params, message.sessionId);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    // An answer may come for a command already given up. Then `waiting` is undefined and `?.`
    // skips the whole call, its error message included.
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result);
  }

  #close(): void {
    // Several stream events can report the same end; the first one settles everything.
    if (this.#closed) return;
    this.#closed = true;
    this.#giveUp('the browser is gone');
  }

  #giveUp(reason: string, isLost: (waiting: Waiting) => boolean = () => true): void {
    // Deleting the current entry while looping over a Map doesn't disturb the visit to the rest.
    for (const [id, waiting] of this.#waiting) {
      if (!isLost(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error(`${waiting.method}: ${reason}`));
    }
  }
}

/** The protocol as one page of the browser speaks it. */
export interface Session {
  readonly id: string;
  readonly targetId: string;
  send<Result = any>(method: string, params?: Params): Promise<Result>;
  on(method: string, listener: (params: any) => void): () => void;
}

export function openSession(client: PipeClient, id: string, targetId: string): Session {
  return {
    id,
    targetId,
    send: (method, params) => client.send(method, params, id),
    // The client calls its listeners for the events of every session, so each page filters out
    // those of the others.
    on: (method, listener) => client.on(method, (params, sessionId) => sessionId === id && listener(params)),
  };
}
