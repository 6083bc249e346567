/** One HTTP request to a device and its answer, on a connection of its own. */
import { request, type IncomingHttpHeaders } from 'node:http';
import { text as readText } from 'node:stream/consumers';
import { parsedOrSame } from '@/common/text/json-values';
import { afterAnswerLimit } from '../../../platform/answer-limit';
import type { Host } from '../../../platform/host/host';

export interface HttpTarget {
  host: Pick<Host, 'connect'>;
  ipAddress: string;
  port: number;
  /** For the whole exchange, from connecting to the last byte. */
  timeoutMs: number;
}

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT';
  /** The path with its query. */
  url: string;
  /** A text is sent as it is, a structure as JSON. */
  data?: object | string;
  headers?: Record<string, string>;
}

export interface HttpAnswer {
  status: number;
  headers: IncomingHttpHeaders;
  /** The parsed structure when the body is JSON, otherwise its text. */
  body: unknown;
}

export const TIMED_OUT = 'ECONNABORTED';

/** Holds nothing of the request, so it is safe to log. */
class HttpFailure extends Error {
  /** The system's code, or `TIMED_OUT`. */
  readonly code: string | undefined;
  /** Set when the device answered with a status outside 200 to 299. */
  readonly answer: HttpAnswer | undefined;
  /** False when no connection came about, so the device can't have acted. */
  readonly wasSent: boolean;

  constructor(message: string, facts: { code?: string; answer?: HttpAnswer; wasSent: boolean }) {
    super(message);
    this.code = facts.code;
    this.answer = facts.answer;
    this.wasSent = facts.wasSent;
  }
}

/** The device took the request and ended the connection without an answer, so it may have acted. */
export const wasDropped = (failure: unknown): boolean =>
  failure instanceof HttpFailure && failure.wasSent && (failure.code === 'ECONNRESET' || failure.code === TIMED_OUT);

export const answerOf = (failure: unknown): HttpAnswer | undefined =>
  failure instanceof HttpFailure ? failure.answer : undefined;

export const transportCodeOf = (failure: unknown): string | undefined =>
  failure instanceof HttpFailure ? failure.code : undefined;

/** Far above what a device sends. Anybody on the network may answer in its place. */
const ANSWER_MAX_BYTES = 8 * 1024 * 1024;

async function* capped(body: AsyncIterable<Buffer>) {
  let receivedBytes = 0;
  for await (const chunk of body) {
    receivedBytes += chunk.length;
    if (receivedBytes > ANSWER_MAX_BYTES) throw new Error(`answer larger than ${ANSWER_MAX_BYTES} bytes`);
    yield chunk;
  }
}

const isSuccess = ({ status }: HttpAnswer): boolean => status >= 200 && status < 300;

export function requireSuccess(answer: HttpAnswer): HttpAnswer {
  if (isSuccess(answer)) return answer;
  throw new HttpFailure(`Request failed with status code ${answer.status}`, { answer, wasSent: true });
}

/** Resolves with an answer of any status. The time limit runs on real time, as the socket does. */
export function exchange(target: HttpTarget, { method, url, data, headers }: HttpRequest): Promise<HttpAnswer> {
  const { host, ipAddress, port, timeoutMs } = target;
  return new Promise((resolve, reject) => {
    let wasSent = false;
    const outgoing = request({
      host: ipAddress,
      port,
      method,
      path: url,
      headers: { 'Content-Type': 'application/json', ...headers },
      createConnection: () => host.connect(ipAddress, port).once('connect', () => (wasSent = true)),
    });
    const cancelLimit = afterAnswerLimit(timeoutMs, () =>
      fail({ message: `timeout of ${timeoutMs}ms exceeded`, code: TIMED_OUT }),
    );
    const end = () => {
      cancelLimit();
      outgoing.destroy();
    };
    function fail({ message, code }: { message: string; code?: string }) {
      reject(new HttpFailure(message, { code, wasSent }));
      end();
    }
    outgoing.on('error', fail);
    outgoing.on('response', (incoming) => {
      readText(capped(incoming)).then((text) => {
        resolve({ status: incoming.statusCode ?? 0, headers: incoming.headers, body: parsedOrSame(text) });
        end();
      }, fail);
    });
    outgoing.end(typeof data === 'object' ? JSON.stringify(data) : data);
  });
}
