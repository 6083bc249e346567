/** Text as the receipt printer takes it: code page 437 bytes, and the rules of its 32 columns. */

/** Characters in a line of 58 mm paper. */
export const TICKET_COLUMNS = 32;

const QUESTION_MARK = 0x3f;

/** What the code page lacks or shows badly, and what stands in for it. */
const CHARACTER_SUBSTITUTES = [
  ['\u2018\u2019\u201a\u2032', "'"],
  ['\u201c\u201d\u201e\u2033', '"'],
  ['\u2010\u2011\u2012\u2013\u2014\u2015\u2212', '-'],
  ['\u2026', '.'],
  ['\u00d7', 'x'],
  ['\u00a0\u2007\u2009\u200a\u202f\u00ae\u00a9\u2122', ' '],
] as const;

/** The upper half of code page 437: the character of each byte from 0x80 on. */
export const CP437_HIGH_HALF = [
  'ÇüéâäàåçêëèïîìÄÅ',
  'ÉæÆôöòûùÿÖÜ¢£¥₧ƒ',
  'áíóúñÑªº¿⌐¬½¼¡«»',
  '░▒▓│┤╡╢╖╕╣║╗╝╜╛┐',
  '└┴┬├─┼╞╟╚╔╩╦╠═╬╧',
  '╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀',
  'αßΓπΣσµτΦΘΩδ∞φε∩',
  '≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0',
].join('');

function controlByte(code: number): number {
  if (code === 0x0a) return code;
  return code >= 0x09 && code <= 0x0d ? 0x20 : QUESTION_MARK;
}

function cp437Byte(character: string): number {
  const code = character.codePointAt(0)!;
  if (code < 0x20 || code === 0x7f) return controlByte(code);
  if (code < 0x7f) return code;
  const substitute = CHARACTER_SUBSTITUTES.find(([characters]) => characters.includes(character));
  if (substitute) return substitute[1].charCodeAt(0);
  const position = CP437_HIGH_HALF.indexOf(character);
  if (position >= 0) return 0x80 + position;
  // Accented capitals that the code page lacks print without their accent.
  const baseLetter = character.normalize('NFD').charCodeAt(0);
  return baseLetter < 0x80 ? baseLetter : QUESTION_MARK;
}

/** Never fails: what the printer can't show becomes its nearest letter or a question mark. */
export function encodeCp437(text: string): Uint8Array {
  return Uint8Array.from(text.normalize('NFC'), cp437Byte);
}

/** Columns that a text takes: every composed character is one, whatever byte it becomes. */
export const displayWidth = (text: string): number => Array.from(text.normalize('NFC')).length;

/** One line of text: line breaks and tabs become spaces; runs of spaces stay, because people align with them. */
export function singleLineText(text: string | null | undefined): string {
  return (text ?? '')
    .normalize('NFC')
    .replace(/[^\S ]+/g, ' ')
    .trimEnd();
}

/** Words that fill lines of `width` columns; a word longer than the line is cut. */
export function wrapWords(text: string, width = TICKET_COLUMNS): string[] {
  const lines: string[] = [];
  const pieceSize = Math.max(1, width);
  let line = '';
  for (const word of text.normalize('NFC').split(/\s+/)) {
    const characters = Array.from(word);
    for (let start = 0; start < characters.length; start += pieceSize) {
      const piece = characters.slice(start, start + pieceSize).join('');
      const candidate = line ? `${line} ${piece}` : piece;
      if (displayWidth(candidate) <= width) {
        line = candidate;
      } else {
        if (line) lines.push(line);
        line = piece;
      }
    }
  }
  if (line) lines.push(line);
  return lines;
}

const flushRight = (text: string) => ' '.repeat(TICKET_COLUMNS - displayWidth(text)) + text;

/** `left` flush left and `right` flush right; where they don't fit beside each other, one below the other. */
export function twoColumns(left: string | null | undefined, right: string | null | undefined): string {
  const [start, end] = [singleLineText(left), singleLineText(right)];
  const free = TICKET_COLUMNS - displayWidth(start) - displayWidth(end);
  if (free >= (start && end ? 1 : 0)) return start + ' '.repeat(free) + end;
  const blanks = start.length - start.trimStart().length;
  const indent = ' '.repeat(blanks < TICKET_COLUMNS / 2 ? blanks : 0);
  return [
    ...wrapWords(start, TICKET_COLUMNS - indent.length).map((line) => indent + line),
    ...wrapWords(end).map(flushRight),
  ].join('\n');
}
