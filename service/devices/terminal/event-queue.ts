/** A terminal's events wait here, in order, until its event host takes them. */
import type { Post } from '../loopback';

const RETRY_MS = 200;
const BOUNDARY = '--MIME_boundary';

export function encodeEvent(event: object, withPicture: boolean): Omit<Post, 'path'> {
  const json = JSON.stringify(event, null, '\t');
  if (!withPicture) return { contentType: 'application/json', body: json };
  const part = (name: string, type: string) =>
    Buffer.from(`${BOUNDARY}\r\nContent-Disposition: form-data; name="${name}"\r\nContent-Type: ${type}\r\n\r\n`);
  // Every byte value, so braces and invalid UTF-8 too, comes before the event.
  const picture = Buffer.from(Array.from({ length: 20_000 }, (_, index) => (index * 7) % 256));
  return {
    contentType: `multipart/form-data; boundary=${BOUNDARY.slice(2)}`,
    body: Buffer.concat([
      part('Picture', 'image/jpeg'),
      picture,
      Buffer.from('\r\n'),
      part('event_log', 'application/json'),
      Buffer.from(`${json}\r\n${BOUNDARY}--\r\n`),
    ]),
  };
}

export class EventQueue {
  readonly waiting: object[] = [];
  readonly #deliver: (event: object) => Promise<boolean>;
  #sending: Promise<void> = Promise.resolve();
  #retry: NodeJS.Timeout | undefined;

  constructor(deliver: (event: object) => Promise<boolean>) {
    this.#deliver = deliver;
  }

  /** Resolves when everything waiting was delivered, or one event couldn't be; the rest is then retried by itself. */
  send(...events: object[]): Promise<void> {
    this.waiting.push(...events);
    return (this.#sending = this.#sending.then(() => this.#drain()));
  }

  clear(): void {
    this.waiting.length = 0;
    clearTimeout(this.#retry);
  }

  async #drain(): Promise<void> {
    clearTimeout(this.#retry);
    for (let next = this.waiting[0]; next; next = this.waiting[0]) {
      if (!(await this.#deliver(next))) {
        this.#retry = setTimeout(() => void this.send(), RETRY_MS).unref();
        return;
      }
      if (this.waiting[0] === next) this.waiting.shift();
    }
  }
}
