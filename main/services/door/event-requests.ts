/** Answers the requests that reach the event listener. A terminal gets its answer before any work is done on its event. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { EventServerStatus } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { createAllowance } from './allowance';
import { parseTerminalEvent } from './event-body';
import { EVENT_PATH, type ReceivedEvent, type TerminalEventNotification } from './terminal-event';

/**
 * Inclusive: a body of exactly 8,388,608 bytes is still read.
 */
export const EVENT_BODY_MAX_BYTES = 8 * 1024 * 1024;
/** Of all posts that one address hasn't finished: hundreds at once would fill the computer's memory. */
const UNFINISHED_MAX_BYTES = 2 * EVENT_BODY_MAX_BYTES;

/** Anybody may send these requests. More entries would push a day out of the audit log; the counters hold them all. */
const FAILURES_LOGGED = { burst: 100, perMinute: 1 };
const LOGGED_URL_MAX_LENGTH = 256;

const CORS_HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'POST, OPTIONS',
  'Access-Control-Allow-Headers': 'Content-Type',
};

type EventCounters = Omit<EventServerStatus, 'isRunning' | 'port' | 'startedAt' | 'lastError'>;

/** Resolves to whether the event was about a known member. */
export type EventConsumer = (received: ReceivedEvent) => Promise<boolean>;

export function normalizeRemoteAddress(address: string | undefined): string | undefined {
  return address === '::1' ? '127.0.0.1' : address?.replace(/^::ffff:/, '');
}

function pathOf(target: string): string {
  // A target such as // can't be parsed even with a base, and new URL would throw in the middle of
  // the request. It is then compared as it came. Parsing also drops the query.
  const path = URL.canParse(target, 'http://desk') ? new URL(target, 'http://desk').pathname : target;
  // Tried only where a run of slashes begins: an address may be 16 kB of them.
  return path.replace(/(?<!\/)\/+$/, '');
}

/**
 * Once for each request: writeHead throws when the headers have already been sent.
 */
function answer(response: ServerResponse, status: number, body: object): void {
  response.writeHead(status, { ...CORS_HEADERS, 'Content-Type': 'application/json' }).end(JSON.stringify(body));
}

export function createEventRequests({ clock, auditLog }: AccessContext, consume: EventConsumer) {
  const counters: EventCounters = { totalEventsReceived: 0, totalEventsProcessed: 0, errors: 0, unmatchedRequests: 0 };
  const mayLogFailure = createAllowance(clock, FAILURES_LOGGED);
  // Bytes held for each remote address, summed over its parallel posts. An entry goes when it is
  // back at zero, so the map doesn't grow with every address ever seen.
  const unfinishedBytes = new Map<string, number>();

  // The counter rises even when the allowance for log entries is used up. The message is returned
  // because a parse error is also sent to the terminal.
  function countError(action: string, logged: string, error: unknown, details: object = {}): string {
    const message = messageOf(error);
    counters.errors += 1;
    if (!mayLogFailure()) return message;
    console.error(`[HikvisionEventServer] ${logged}`, error);
    auditLog(action, { error: message, ...details });
    return message;
  }

  // A refused post is answered 200 too: a terminal would send it again for ever, ahead of all later events.
  function readBody(request: IncomingMessage, response: ServerResponse, onBody: (body: Buffer) => void): void {
    // Read once at the start, because a destroyed socket no longer has an address, and the bytes
    // must be given back under the key they were added to.
    const { remoteAddress = '' } = request.socket;
    let chunks: Buffer[] | null = [];
    let receivedBytes = 0;
    const unfinished = () => unfinishedBytes.get(remoteAddress) ?? 0;
    /** Null from the second time on. */
    function takeChunks(): Buffer[] | null {
      // Cleared before anything else, since close also follows a normal end or a refusal. A second
      // pass would subtract the same bytes again.
      const taken = chunks;
      chunks = null;
      if (!taken) return null;
      unfinishedBytes.set(remoteAddress, unfinished() - receivedBytes);
      if (unfinished() === 0) unfinishedBytes.delete(remoteAddress);
      return taken;
    }
    request.on('data', (chunk: Buffer) => {
      if (!chunks) return;
      // Both sums include the chunk before the limits are checked, so that takeChunks gives back
      // exactly what was added, even for the chunk that is refused.
      receivedBytes += chunk.length;
      unfinishedBytes.set(remoteAddress, unfinished() + chunk.length);
      // The post whose chunk crosses a limit is the one refused. With two posts of 8 MiB less one
      // byte open, 2 bytes are left for a third from that address.
      if (receivedBytes <= EVENT_BODY_MAX_BYTES && unfinished() <= UNFINISHED_MAX_BYTES) return void chunks.push(chunk);
      takeChunks();
      counters.errors += 1;
      if (mayLogFailure()) auditLog('HIKVISION_EVENT_BODY_TOO_LARGE', { receivedBytes });
      answer(response, 200, { success: false, error: 'Body too large' });
    });
    request.on('end', () => {
      // Null after a refusal, which has already been answered.
      const body = takeChunks();
      if (body) onBody(Buffer.concat(body));
    });
    // Covers posts that break off without an end; otherwise their bytes would count against the
    // address until the restart.
    request.on('close', takeChunks);
    request.on('error', (error) => countError('HIKVISION_EVENT_REQUEST_ERROR', 'Request error:', error));
  }

  function acceptEvent(body: Buffer, response: ServerResponse): TerminalEventNotification | null {
    try {
      const event = parseTerminalEvent(body);
      answer(response, 200, { success: true });
      // An event without a usable time leaves the last known one in place.
      if (event.dateTime) counters.lastEventDeviceTime = event.dateTime;
      return event;
    } catch (error) {
      const sample = { body: body.toString('utf8', 0, 500), bodyBytes: body.length };
      const message = countError('HIKVISION_EVENT_PROCESSING_ERROR', 'Error parsing event:', error, sample);
      answer(response, 200, { success: false, error: message });
      return null;
    }
  }

  // Catches what the consumer throws, as nobody awaits this promise. An event that the consumer
  // resolves to false for is neither processed nor an error.
  async function processEventAsync(received: ReceivedEvent): Promise<void> {
    try {
      if (await consume(received)) counters.totalEventsProcessed += 1;
    } catch (error) {
      countError('HIKVISION_EVENT_PROCESSING_ERROR', 'Error processing event:', error);
    }
  }

  function handleRequest(request: IncomingMessage, response: ServerResponse): void {
    const { method, url = '' } = request;
    if (method === 'OPTIONS') return void response.writeHead(204, CORS_HEADERS).end();
    if (method !== 'POST' || pathOf(url) !== EVENT_PATH) {
      counters.unmatchedRequests += 1;
      if (mayLogFailure())
        auditLog('HIKVISION_EVENT_UNMATCHED_REQUEST', { method, url: url.slice(0, LOGGED_URL_MAX_LENGTH) });
      return answer(response, 404, { error: 'Not found' });
    }
    // Taken before the body arrives, so the delays measured from it include the transfer.
    const receivedAt = clock.now();
    const socketIp = normalizeRemoteAddress(request.socket.remoteAddress);
    // Counts posts that are later refused or unreadable too, so it can exceed the processed and
    // failed ones of the moment.
    counters.totalEventsReceived += 1;
    counters.lastEventAt = new Date(receivedAt).toISOString();
    readBody(request, response, (body) => {
      const event = acceptEvent(body, response);
      if (event) void processEventAsync({ event, socketIp, receivedAt });
    });
  }

  // The live object, not a copy: readers see later counts, and only the type keeps them from
  // writing.
  return { handleRequest, counters: counters as Readonly<EventCounters> };
}
