/** Reads the bytes that the main process sends. */
import type { PackedBytes } from '../wire';

/** Decodes several times faster than `atob`, but only the browsers of the last year have it. */
type Base64Reader = typeof Uint8Array & { fromBase64?: (text: string) => Uint8Array<ArrayBuffer> };

export const readBase64 = (text: string): Uint8Array<ArrayBuffer> =>
  (Uint8Array as Base64Reader).fromBase64?.(text) ?? Uint8Array.from(atob(text), (c) => c.charCodeAt(0));

const isPacked = (field: unknown): field is PackedBytes =>
  typeof field === 'object' && field !== null && '$bytes' in field;

/** Turns them back in place, in the fields of the answer's data. */
export function unpackBytes(answer: unknown): unknown {
  const data = (answer as { data?: Record<string, unknown> } | undefined)?.data;
  if (!data || Array.isArray(data) || typeof data !== 'object') return answer;
  for (const [name, field] of Object.entries(data)) if (isPacked(field)) data[name] = readBase64(field.$bytes);
  return answer;
}
