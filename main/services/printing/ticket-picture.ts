/** Reads printer bytes back into what stands on the paper, and draws it: for development, the demo's printer and the tests. */
import { CP437_HIGH_HALF, TICKET_COLUMNS } from './printer-text';

interface Style {
  centered: boolean;
  bold: boolean;
  large: boolean;
}

export type PaperPiece =
  | ({ kind: 'line'; text: string } & Style)
  /** A set bit is a black dot; rows of `width / 8` bytes. */
  | { kind: 'image'; width: number; height: number; data: Uint8Array; centered: boolean }
  | { kind: 'cut' };

const PLAIN: Style = { centered: false, bold: false, large: false };

const shownAs = (byte: number) => (byte < 0x80 ? String.fromCharCode(byte) : CP437_HIGH_HALF[byte - 0x80]!);

/** Refuses bytes that no ticket of ours holds, which a real printer would swallow or print as garbage. */
export function readTicket(bytes: Uint8Array): PaperPiece[] {
  const paper: PaperPiece[] = [];
  let style = { ...PLAIN };
  let text = '';
  let at = 0;
  const endLine = () => {
    paper.push({ kind: 'line', text, ...style });
    text = '';
  };
  const commands: Record<string, (argument: number) => void> = {
    '1b 40': () => (style = { ...PLAIN }),
    '1b 74': () => {},
    '1b 61': (how) => (style.centered = how === 1),
    '1b 45': (on) => (style.bold = on === 1),
    '1d 21': (size) => (style.large = size !== 0),
    '1b 4a': () => text && endLine(),
    '1d 56': () => {
      at += 1;
      paper.push({ kind: 'cut' });
    },
    '1d 76': () => {
      const [rowBytes, rows] = [bytes[at + 1]! + bytes[at + 2]! * 256, bytes[at + 3]! + bytes[at + 4]! * 256];
      const data = bytes.subarray(at + 5, at + 5 + rowBytes * rows);
      if (data.length < rowBytes * rows) throw new Error('the ticket ends within an image');
      at += 5 + data.length;
      paper.push({ kind: 'image', width: rowBytes * 8, height: rows, data, centered: style.centered });
    },
  };
  while (at < bytes.length) {
    const byte = bytes[at++]!;
    if (byte === 0x0a) {
      endLine();
    } else if (byte >= 0x20) {
      if (text.length === TICKET_COLUMNS) endLine();
      text += shownAs(byte);
    } else {
      const name = [byte, bytes[at++]].map((part) => part?.toString(16)).join(' ');
      const command = commands[name];
      if (!command) throw new Error(`unknown printer command ${name} at byte ${at - 2}`);
      command(name === '1b 40' ? 0 : bytes[at++]!);
    }
  }
  if (text) endLine();
  return paper;
}

/** Dots of one character of the printer's own font. */
const CELL = { width: 12, height: 24 };
const PAPER_WIDTH = CELL.width * TICKET_COLUMNS;
const MARGIN = 24;

/** No-break spaces, because runs of plain ones would collapse. */
const escapeXml = (text: string) =>
  text.replace(/[<>&]/g, (character) => `&#${character.charCodeAt(0)};`).replaceAll(' ', '\u00a0');

function drawLine({ text, centered, bold, large }: PaperPiece & { kind: 'line' }, y: number): string {
  if (!text.trim()) return '';
  const width = text.length * CELL.width;
  const x = MARGIN + (centered ? (PAPER_WIDTH - width) / 2 : 0);
  const place = `translate(${x} ${y}) scale(1 ${large ? 2 : 1})`;
  const weight = bold ? ' font-weight="bold"' : '';
  return `<text transform="${place}" y="18" textLength="${width}"${weight}>${escapeXml(text)}</text>`;
}

function drawImage({ width, height, data, centered }: PaperPiece & { kind: 'image' }, y: number): string {
  const x = MARGIN + (centered ? Math.floor((PAPER_WIDTH - width) / 2) : 0);
  let dots = '';
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const byte = data[row * (width / 8) + (column >> 3)]!;
      if (byte & (0x80 >> (column & 7))) dots += `M${x + column} ${y + row}h1v1h-1z`;
    }
  }
  return `<path d="${dots}"/>`;
}

/** The paper as an SVG picture, one unit a dot. Large text stands twice as high on the same 32 columns. */
export function drawTicket(bytes: Uint8Array): string {
  let y = MARGIN;
  const drawn = readTicket(bytes).map((piece) => {
    const top = y;
    if (piece.kind === 'line') {
      y += CELL.height * (piece.large ? 2 : 1);
      return drawLine(piece, top);
    }
    if (piece.kind === 'image') {
      y += piece.height;
      return drawImage(piece, top);
    }
    y += CELL.height;
    return `<path d="M0 ${top + 12}H${PAPER_WIDTH + 2 * MARGIN}" stroke="#999" stroke-dasharray="8 6"/>`;
  });
  const size = `width="${PAPER_WIDTH + 2 * MARGIN}" height="${y + MARGIN}"`;
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" ${size} font-family="DejaVu Sans Mono, Consolas, monospace" font-size="20">`,
    '<rect width="100%" height="100%" fill="#fff"/>',
    ...drawn,
    '</svg>',
  ].join('\n');
}
