/** Retypes the date-typed cells of an .xlsx as text: the parser would convert them through the local time zone. */
import { unzipSync, zipSync } from 'fflate';

const CELL_TAG = /<\/?(?:[\w.-]+:)?c(?:\s[^<>]*)?\/?>/;
const DATE_TYPE = /(\s[tT]\s*=\s*)(["'])d\2/;
const ZONE_AFTER_SECONDS =
  /(:\d\d:\d\d(?:\.\d+)?)\s*(?:[Zz]|[+-]\d\d(?::?\d\d)?)(?=\s*(?:\]\]>\s*)?<\/(?:[\w.-]+:)?v\s*>)/;
const PIECES = new RegExp(`${CELL_TAG.source}|${ZONE_AFTER_SECONDS.source}`, 'g');

/** In one pass over tags and times: an expression for a whole cell would look for its end from every opening tag anew. */
function retype(xml: string): string {
  let isDateCell = false;
  return xml.replace(PIECES, (piece, time?: string) => {
    if (time !== undefined) return isDateCell ? time : piece;
    const tag = piece.replace(DATE_TYPE, '$1$2str$2');
    isDateCell = tag !== piece;
    return tag;
  });
}

type Encoding = 'utf-8' | 'utf-16le' | 'utf-16be';

function encodingOf([first, second]: Uint8Array): Encoding {
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  return first === 0xfe && second === 0xff ? 'utf-16be' : 'utf-8';
}

function encode(text: string, encoding: Encoding): Uint8Array<ArrayBuffer> {
  if (encoding === 'utf-8') return new TextEncoder().encode(text);
  const marked = `\uFEFF${text}`;
  const view = new DataView(new ArrayBuffer(marked.length * 2));
  for (let at = 0; at < marked.length; at++) view.setUint16(at * 2, marked.charCodeAt(at), encoding === 'utf-16le');
  return new Uint8Array(view.buffer);
}

/** Returns the same bytes when the zip holds no such cell. */
export function withDateCellsAsText(zip: Uint8Array): Uint8Array {
  const parts = unzipSync(zip);
  let hasChanged = false;
  for (const [name, bytes] of Object.entries(parts)) {
    if (!/\.xml$/i.test(name)) continue;
    const encoding = encodingOf(bytes);
    const xml = new TextDecoder(encoding).decode(bytes);
    const retyped = retype(xml);
    if (retyped === xml) continue;
    parts[name] = encode(retyped, encoding);
    hasChanged = true;
  }
  // Not compressed: the parser unpacks it again at once.
  return hasChanged ? zipSync(parts, { level: 0 }) : zip;
}
