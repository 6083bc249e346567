/** Bytes for the page. JSON turns a byte array into a record of numbers, many times as long. */
import type { PackedBytes } from '../wire';

const pack = (field: unknown): unknown =>
  field instanceof Uint8Array
    ? ({ $bytes: Buffer.from(field.buffer, field.byteOffset, field.length).toString('base64') } satisfies PackedBytes)
    : field;

/** Looks only at the fields of an answer's data: a search through every row that the page reads would slow it down. */
export function packBytes(answer: unknown): unknown {
  const data = (answer as { data?: unknown } | undefined)?.data;
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return answer;
  const fields = Object.entries(data);
  if (!fields.some(([, field]) => field instanceof Uint8Array)) return answer;
  return { ...(answer as object), data: Object.fromEntries(fields.map(([name, field]) => [name, pack(field)])) };
}
