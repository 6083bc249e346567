/**
 * Reading a body strictly: a property that the route doesn't declare, a wrong type or an unknown code is refused,
 * so that a bug in an upload is found here and not as lost money.
 */
import { z } from 'zod';
import { esFechaDeCalendario } from '@/common/days/calendar-days';
import { roundMoney } from '@/common/money/cents';
import { isJsonObject } from '@/common/text/json-values';
import type { ColumnDefinition, TableDefinition } from '@main/powersync/tables/define-table';
import { propertyOf } from '@main/powersync/tables/rows';
import { uploadedColumns } from '@main/powersync/tables/uploaded-columns';
import { Refusal } from './errors';
import type { Row, Value } from './rows';

interface Field extends ColumnDefinition {
  column: string;
}

export type Fields = ReadonlyMap<string, Field>;

const fieldOf = ({ columns }: TableDefinition, column: string) =>
  [propertyOf(column), { ...columns[column]!, column }] as const;

/** The columns of a table that a body may carry, named as its properties: "name contactPerson phone". */
export function fieldsOf(table: TableDefinition, properties: string): Fields {
  const declared = new Map(Object.keys(table.columns).map((column) => fieldOf(table, column)));
  return new Map(
    properties.split(' ').map((property) => {
      const field = declared.get(property);
      if (!field) throw new Error(`${table.name} has no column for ${property}`);
      return [property, field];
    }),
  );
}

const uploadedFields = (table: TableDefinition, isNew: boolean, except: readonly string[]): Fields =>
  new Map(
    uploadedColumns(table, isNew)
      .map((column) => fieldOf(table, column))
      .filter(([property]) => !except.includes(property)),
  );

/** What desks upload of a new row, but for the properties that this route doesn't take. */
export const newRowFields = (table: TableDefinition, ...except: string[]) => uploadedFields(table, true, except);
/** The same of a changed row. */
export const changeFields = (table: TableDefinition, ...except: string[]) => uploadedFields(table, false, except);

const TIME_OF_DAY = /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/;

const INSTANT = /^(\d{4}-\d{2}-\d{2})T([01]\d|2[0-3]):.*(Z|[+-]\d{2}:?\d{2})$/;

/** The instant as ISO text in UTC, or null when the text is not an instant: the parser turns 31 February into 3 March. */
function instantOf(text: string): string | null {
  const [, day] = INSTANT.exec(text) ?? [];
  const date = new Date(text);
  return esFechaDeCalendario(day) && !Number.isNaN(date.getTime()) ? date.toISOString() : null;
}

/** The value as it is stored, or why it is refused. */
function stored(
  value: unknown,
  { kind, format, maxLength, values, sentAsText }: Field,
): { value: Value } | { fault: string } {
  if (format === 'json') {
    if (typeof value === 'object') return { value: JSON.stringify(value) };
    if (typeof value === 'string' && sentAsText) return { value };
    return { fault: 'must be an object or an array' };
  }
  if (kind === 'boolean')
    return typeof value === 'boolean' ? { value: Number(value) } : { fault: 'must be a boolean value' };
  if (kind === 'integer')
    return Number.isInteger(value) ? { value: value as number } : { fault: 'must be an integer number' };
  if (kind === 'real')
    return Number.isFinite(value)
      ? { value: value as number }
      : { fault: 'must be a number conforming to the specified constraints' };
  if (typeof value !== 'string') return { fault: 'must be a string' };
  if (values && !values.includes(value)) return { fault: `must be one of the following values: ${values.join(', ')}` };
  if (maxLength && value.length > maxLength)
    return { fault: `must be shorter than or equal to ${maxLength} characters` };
  if (format === 'time of day' && !TIME_OF_DAY.test(value)) return { fault: 'must be a time of day (HH:MM)' };
  if (format === 'day' && !esFechaDeCalendario(value)) return { fault: 'must be a calendar day (YYYY-MM-DD)' };
  if (format === 'instant' || (format === 'day or instant' && !esFechaDeCalendario(value))) {
    const instant = instantOf(value);
    return instant ? { value: instant } : { fault: 'must be a valid ISO 8601 date string' };
  }
  return { value };
}

/**
 * The columns that the body sets. Absent properties stay out; null clears a column that may be empty.
 * `where` names the place inside the body ("items.0.").
 */
export function readFields(body: Record<string, unknown>, fields: Fields, where = ''): Row {
  const faults: string[] = [];
  const row: Row = {};
  for (const [property, given] of Object.entries(body)) {
    const field = fields.get(property);
    if (!field) faults.push(`property ${where}${property} should not exist`);
    else if (given !== null) {
      const result = stored(given, field);
      if ('value' in result) row[field.column] = result.value;
      else faults.push(`${where}${property} ${result.fault}`);
    } else if (field.notNull) faults.push(`${where}${property} should not be empty`);
    else row[field.column] = null;
  }
  if (faults.length > 0) throw new Refusal(400, faults);
  return row;
}

/** A new row needs its id and every required column that has no default and isn't the server's to fill. */
export function requireColumns(row: Row, fields: Fields, where = ''): void {
  const missing = [...fields].filter(
    ([property, { column, notNull, generated, default: constant }]) =>
      (row[column] ?? null) === null &&
      (property === 'id' || (notNull && generated === undefined && constant === undefined)),
  );
  if (missing.length > 0)
    throw new Refusal(
      400,
      missing.map(([property]) => `${where}${property} should not be empty`),
    );
}

/** For a body that isn't read as columns. */
export function requireOnly(body: Record<string, unknown>, ...properties: string[]): void {
  const others = Object.keys(body).filter((property) => !properties.includes(property));
  if (others.length > 0)
    throw new Refusal(
      400,
      others.map((property) => `property ${property} should not exist`),
    );
}

export const pesos = z
  .number()
  .min(0)
  .refine((amount) => roundMoney(amount) === amount, 'must be whole cents');

/** More than blanks. */
export const text = (length: number) => z.string().regex(/\S/, 'should not be empty').max(length);

/** For a body with a shape of its own. Give it a strict schema. */
export function readBody<Schema extends z.ZodType>(body: unknown, schema: Schema): z.output<Schema> {
  const { data, error } = schema.safeParse(body);
  if (!error) return data;
  throw new Refusal(
    400,
    error.issues.map(({ path, message }) => `${path.join('.')}: ${message}`),
  );
}

/** Money that was counted or handed over; its direction comes from the kind of record. */
export function requireNoNegative(row: Row, ...columns: string[]): void {
  const faults = columns.filter((column) => Number(row[column] ?? 0) < 0);
  if (faults.length > 0)
    throw new Refusal(
      400,
      faults.map((column) => `${propertyOf(column)} must not be less than 0`),
    );
}

/** A list of objects inside a body. */
export function readList(body: Record<string, unknown>, property: string): Record<string, unknown>[] {
  const list = body[property] ?? [];
  if (!Array.isArray(list) || !list.every(isJsonObject))
    throw new Refusal(400, [`${property} must be an array of objects`]);
  return list;
}

/** The body of a call that sets a cost: { cost: number or null }. */
export function costIn(body: Record<string, unknown>): number | null {
  requireOnly(body, 'cost');
  const { cost } = body;
  if (cost !== null && !(typeof cost === 'number' && Number.isFinite(cost) && cost >= 0))
    throw new Refusal(400, ['cost must be a positive number or null']);
  return cost;
}
