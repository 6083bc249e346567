/** The files attached to the demo's expenses. They are in the storage, so they open. */
import { createHash } from 'node:crypto';
import { formatDayShort } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { expenseAttachments } from '@main/powersync/tables/cash.tables';
import type { ExpenseRow } from '../books/expenses';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import { pdfOf } from '../core/simple-pdf';
import { LOGO_BYTES } from './branding';
import type { DemoBuilder } from './builder';

/** Downloads use only the path of a file's address. */
const STORAGE = 'https://archivos.animo.example';

interface DemoFile {
  name: string;
  type: string;
  bytes: Buffer;
}

/**
 * The expense must have a receiver and a date, which the bills and the occasional purchases both
 * set. A missing invoice number leaves only the kind in the heading, as happens with the
 * quotations.
 */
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

/**
 * Stores the bytes under a new key and then adds a row whose address ends in that same key, so
 * files with equal names never overwrite each other. The user and the times come from the
 * bookkeeper, so the attachment belongs to the step being booked.
 */
export function attach(demo: DemoBuilder, { session, clock }: Bookkeeper, expenseId: string, file: DemoFile): void {
  const key = `expense-attachments/${demo.newId()}`;
  // The storage gets a clock of its own; the row below takes its times from the bookkeeper's.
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
