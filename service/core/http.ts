/** Reading requests and writing responses. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { isJsonObject } from '@/common/text/json-values';
import { Refusal } from './errors';

/**
 * Reads a request's body and address and writes its answer as JSON. A body goes through
 * `readBytes` and then, as text, through `parseObject`; both throw a Refusal for bad input, which
 * the caller has to turn into a response.
 */
const MAX_BODY_BYTES = 20 * 1024 * 1024;

export async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Checked before the chunk is kept, so the collected chunks stay within 20 MiB however long
    // the body is.
    if (size > MAX_BODY_BYTES) throw new Refusal(413, 'Payload too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

export function parseObject(text: string): Record<string, unknown> {
  // A request without a body counts as an empty object.
  if (text === '') return {};
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Refusal(400, 'The body is not valid JSON');
  }
  if (!isJsonObject(value)) throw new Refusal(400, 'The body must be an object');
  return value;
}

export const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

export function sendJson(response: ServerResponse, status: number, body: string): void {
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' }).end(body);
}

/** The desk's page comes from another origin than the backend; its calls carry tokens, never cookies. */
export function allowOtherOrigins(response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*');
  // The wildcard does not cover Authorization in the Fetch standard, so it is named too.
  response.setHeader('Access-Control-Allow-Headers', '*, Authorization');
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader('Access-Control-Max-Age', '600');
}

/**
 * `request.url` normally holds just path and query, so URL needs a base to parse it.
 */
export const pathOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'http://service');
