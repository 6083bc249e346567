/** What goes to the page: one delivery at a time, in order; what piles up meanwhile goes in the next. */
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Delivery, ToPage } from '../wire';

const zip = promisify(gzip);
/** Above this size packing costs less than carrying the text through the browser's layers. */
const ZIP_FROM_CHARACTERS = 64 * 1024;
/** Pictures are packed already. */
const PICTURE = '{"$bytes":';
const isWorthZipping = (text: string) => text.length >= ZIP_FROM_CHARACTERS && !text.includes(PICTURE);

export class PageOutbox {
  readonly #deliver: (delivery: Delivery) => Promise<unknown>;
  #queue: string[] = [];
  #busy = false;
  #closed = false;

  constructor(deliver: (delivery: Delivery) => Promise<unknown>) {
    this.#deliver = deliver;
  }

  post(message: ToPage): void {
    if (this.#closed) return;
    this.#queue.push(JSON.stringify(message));
    if (!this.#busy) void this.#empty();
  }

  /** The page is gone: nothing more reaches it. */
  close(): void {
    this.#closed = true;
    this.#queue = [];
  }

  async #empty(): Promise<void> {
    this.#busy = true;
    while (this.#queue.length > 0) {
      const text = `[${this.#queue.join(',')}]`;
      this.#queue = [];
      const delivery = isWorthZipping(text) ? { gzip: (await zip(text, { level: 1 })).toString('base64') } : { text };
      // A page that reloads under a delivery loses it, as it loses everything else it held.
      if (!this.#closed) await this.#deliver(delivery).catch(() => {});
    }
    this.#busy = false;
  }
}
