/**
 * The forms in which a sync service on PostgreSQL sends values. They differ from what the desk uploaded, so the desk
 * meets the same faults here as against the real one. It never sends "+00", which SQLite can't read.
 */
import { esDiaValido } from '@/common/days/calendar-days';
import { toIsoInstant } from '@/common/days/timestamps';
import type { ColumnDefinition, TextFormat } from '@main/powersync/tables/define-table';
import { allTables } from '@main/powersync/tables/replica-schema';
import type { Row, Value } from '../core/rows';

const withBlank = (iso: string) => iso.replace('T', ' ').replace(/\.?0*Z$/, 'Z');

/** Each takes an ISO instant with milliseconds. Which one a real service uses depends on its version and settings. */
const INSTANT_WRITERS = {
  /** "2026-03-09 02:16:50.27Z" */
  blank: withBlank,
  /** "2026-03-09T02:16:50.270000Z" */
  'six-decimals': (iso: string) => iso.replace('Z', '000Z'),
  /** "2026-03-09 02:16:50.27" */
  'no-zone': (iso: string) => withBlank(iso).slice(0, -1),
};

export type InstantForm = keyof typeof INSTANT_WRITERS;
export const DEFAULT_INSTANT_FORM: InstantForm = 'blank';

const holdsInstant = (format: TextFormat | undefined, text: string) =>
  (format === 'instant' || format === 'day or instant') && !esDiaValido(text);

/** Nearly all stored instants have this form already, and a large gym has millions. */
const isIso = (text: string) => text.length === 24 && text[10] === 'T' && text[23] === 'Z';

function instantIn(form: InstantForm, text: string): string {
  const iso = isIso(text) ? text : toIsoInstant(text);
  return iso ? INSTANT_WRITERS[form](iso) : text;
}

/** A service that writes the fraction of instants whole does so with times of day, too: "19:30:00.000000". */
function timeIn(form: InstantForm, text: string): string {
  const time = text.length === 5 ? `${text}:00` : text;
  return form === 'six-decimals' ? `${time}.000000` : time;
}

/** As `jsonb` prints it: a blank after commas and colons, shorter keys first. */
function jsonbText(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(jsonbText).join(', ')}]`;
  if (value === null || typeof value !== 'object') return JSON.stringify(value);
  const entries = Object.entries(value).sort(([a], [b]) => a.length - b.length || (a < b ? -1 : 1));
  return `{${entries.map(([key, inner]) => `${JSON.stringify(key)}: ${jsonbText(inner)}`).join(', ')}}`;
}

function jsonIn(text: string): string {
  try {
    return jsonbText(JSON.parse(text));
  } catch {
    return text;
  }
}

/** Amounts travel as text, as decimal columns do. */
function decimalText(value: number): string {
  const cents = value.toFixed(2);
  return Number(cents) === value ? cents : String(value);
}

/** A stored value as the stream sends it by default. */
export function sentValue({ kind, format }: ColumnDefinition, value: Value): Value {
  if (typeof value === 'number') return kind === 'real' ? decimalText(value) : value;
  if (value === null) return null;
  if (format === 'json') return jsonIn(value);
  if (format === 'time of day') return timeIn(DEFAULT_INSTANT_FORM, value);
  return holdsInstant(format, value) ? instantIn(DEFAULT_INSTANT_FORM, value) : value;
}

const columnsByTable = new Map(allTables.map(({ name, columns }) => [name, columns]));

/** The log keeps rows in the default form; another one is applied as they are sent. */
export function rowInForm(form: InstantForm, tableName: string, data: string): string {
  if (form === DEFAULT_INSTANT_FORM) return data;
  const columns = columnsByTable.get(tableName)!;
  const row = JSON.parse(data) as Row;
  for (const [name, value] of Object.entries(row)) {
    const format = columns[name]?.format;
    if (typeof value !== 'string') continue;
    if (format === 'time of day') row[name] = timeIn(form, value);
    else if (holdsInstant(format, value)) row[name] = instantIn(form, value);
  }
  return JSON.stringify(row);
}
