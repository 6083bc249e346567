/** From the rows of a query to the records that screens use; for whole rows of one table there is `recordOf`. */
import { propertyOf } from '@main/powersync/tables/rows';

/** The row with camelCase keys; the values stay as stored (1 and 0, JSON as text). */
export function camelizeRow<T = Record<string, unknown>>(row: Readonly<Record<string, unknown>>): T {
  const record: Record<string, unknown> = {};
  for (const column in row) record[propertyOf(column)] = row[column];
  return record as T;
}

/** A list that came as a list or as its JSON text; anything else is an empty one. */
export function parseJsonList<Item>(value: unknown): Item[] {
  if (Array.isArray(value)) return value;
  if (typeof value !== 'string' || value === '') return [];
  try {
    const parsed: unknown = JSON.parse(value);
    return Array.isArray(parsed) ? parsed : [];
  } catch {
    return [];
  }
}

export const parseIdArray = parseJsonList<string>;
