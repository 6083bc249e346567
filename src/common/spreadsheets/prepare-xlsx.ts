/** Changes what the parser would read wrongly, or for too long, in an .xlsx. */
import { unzipSync, zipSync } from 'fflate';

const CELL_TAG = /<\/?(?:[\w.-]+:)?c(?:\s[^<>]*)?\/?>/;
const DATE_TYPE = /(\s[tT]\s*=\s*)(["'])d\2/;
const ZONE_AFTER_SECONDS =
  /(:\d\d:\d\d(?:\.\d+)?)\s*(?:[Zz]|[+-]\d\d(?::?\d\d)?)(?=\s*(?:\]\]>\s*)?<\/(?:[\w.-]+:)?v\s*>)/;
const PIECES = new RegExp(`${CELL_TAG.source}|${ZONE_AFTER_SECONDS.source}`, 'g');

/**
 * The parser would convert date-typed cells through the local time zone. In one pass over tags and times: an expression
 * for a whole cell would look for its end from every opening tag anew.
 */
function withDateCellsAsText(xml: string): string {
  let isDateCell = false;
  return xml.replace(PIECES, (piece, time?: string) => {
    if (time !== undefined) return isDateCell ? time : piece;
    const tag = piece.replace(DATE_TYPE, '$1$2str$2');
    isDateCell = tag !== piece;
    return tag;
  });
}

/** Nobody reads a link, and the parser makes a cell of each that it covers: a million for a whole column. */
const withoutLinks = (xml: string) => xml.replace(/<(?:\w+:)?hyperlink\s[^<>]*>/g, '');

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

/** Returns the same bytes when there is nothing to change. */
export function prepareXlsx(zip: Uint8Array): Uint8Array {
  const parts = unzipSync(zip);
  let hasChanged = false;
  for (const [name, bytes] of Object.entries(parts)) {
    if (!/\.xml$/i.test(name)) continue;
    const encoding = encodingOf(bytes);
    const xml = new TextDecoder(encoding).decode(bytes);
    const prepared = withDateCellsAsText(withoutLinks(xml));
    if (prepared === xml) continue;
    parts[name] = encode(prepared, encoding);
    hasChanged = true;
  }
  // Not compressed: the parser unpacks it again at once.
  return hasChanged ? zipSync(parts, { level: 0 }) : zip;
}
