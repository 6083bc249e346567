/** The files attached to the demo's expenses. They are in the storage, so they open. */
import { createHash } from 'node:crypto';
import { formatDayShort } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { expenseAttachments } from '@main/powersync/tables/cash.tables';
import type { ExpenseRow } from '../books/expenses';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import { LOGO_BYTES } from './branding';
import type { DemoBuilder } from './builder';

/** Downloads use only the path of a file's address. */
const STORAGE = 'https://archivos.animo.example';

interface DemoFile {
  name: string;
  type: string;
  bytes: Buffer;
}

/** One page with a heading and lines of text, in a font that every viewer has. */
function pdfOf(heading: string, lines: readonly string[]): Buffer {
  const shown = (text: string) => `(${text.replace(/[\\()]/g, '\\$&')}) Tj T*`;
  const content = `BT 72 700 Td 40 TL /F1 20 Tf ${shown(heading)} 22 TL /F1 12 Tf ${lines.map(shown).join(' ')} ET`;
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

export function documentOf(kind: 'Factura' | 'Cotización', expense: ExpenseRow): DemoFile {
  const bytes = pdfOf(expense.received_by!, [
    `${kind} ${expense.invoice_number ?? ''}`,
    `Fecha: ${formatDayShort(expense.date!)}`,
    'Cliente: Gimnasio Ánimo',
    `Concepto: ${expense.concept}`,
    `Total: ${formatMoney(expense.amount)}`,
    'Documento de demostración, sin validez fiscal.',
  ]);
  return { name: `${kind} - ${expense.concept}.pdf`, type: 'application/pdf', bytes };
}

export const ARTWORK: DemoFile = { name: 'Diseño.png', type: 'image/png', bytes: LOGO_BYTES };

export function attach(demo: DemoBuilder, { session, clock }: Bookkeeper, expenseId: string, file: DemoFile): void {
  const key = `expense-attachments/${demo.newId()}`;
  new ObjectStorage(demo.store, new Clock()).put(demo.gymId, key, file.type, file.bytes);
  demo.add(expenseAttachments, {
    expense_id: expenseId,
    file_name: file.name,
    file_type: file.type,
    file_size: file.bytes.length,
    file_url: `${STORAGE}/${key}`,
    file_hash: createHash('sha256').update(file.bytes).digest('hex'),
    uploaded_by: session.userId,
    uploaded_at: clock.iso(),
    created_at: clock.iso(),
  });
}
