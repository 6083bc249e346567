/** Reads files that people edit: Windows' tools put a mark before UTF-8, and some save UTF-16. */
import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';

export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes;
  const isUtf16 = (first === 0xff && second === 0xfe) || (first === 0xfe && second === 0xff);
  // The decoder itself leaves out the mark.
  return new TextDecoder(!isUtf16 ? 'utf-8' : first === 0xff ? 'utf-16le' : 'utf-16be').decode(bytes);
}

/** The settings of an ".env" file; null when it can't be read. */
export function readSettingsFile(file: string): NodeJS.Dict<string> | null {
  try {
    return parseEnv(decodeText(readFileSync(file)));
  } catch {
    return null;
  }
}
