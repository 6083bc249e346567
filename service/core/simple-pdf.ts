/** One-page PDF files, in a font that every viewer has. */

/** Points from 0 to 1, measured from the top left of the drawing's box. */
export type Stroke = readonly (readonly [x: number, y: number])[];

const BOX = { left: 72, top: 380, width: 300, height: 120 };

const pathOf = (stroke: Stroke) =>
  stroke
    .map(([x, y], at) => {
      const point = [BOX.left + x * BOX.width, BOX.top - y * BOX.height].map((value) => value.toFixed(1));
      return `${point.join(' ')} ${at === 0 ? 'm' : 'l'}`;
    })
    .join(' ');

/** The file has one byte for each character: a wider one would be cut down to any byte, also to a bracket. */
const shown = (text: string) => `(${text.replace(/[^ -\xff]/gu, '?').replace(/[\\()]/g, '\\$&')}) Tj T*`;

/** A heading, up to a dozen lines of text, and a drawing under them. */
export function pdfOf(heading: string, lines: readonly string[], drawing: readonly Stroke[] = []): Buffer {
  const content = [
    `BT 72 700 Td 40 TL /F1 20 Tf ${shown(heading)} 22 TL /F1 12 Tf ${lines.map(shown).join(' ')} ET`,
    ...drawing.map((stroke) => `${pathOf(stroke)} S`),
  ].join('\n');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  let file = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  // One byte for each character, as the offsets assume.
  return Buffer.from(file + table + trailer, 'latin1');
}
