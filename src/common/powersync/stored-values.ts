/**
 * The server sends instants, times of day and JSON back in another form than the desk wrote them: "09:00:00" or
 * "09:00:00.000000" for "09:00", JSON with blanks and reordered keys. The same value in another form is no change.
 */
import type { TextFormat } from '@main/powersync/tables/define-table';
import { withoutSeconds } from '../days/clock-times';
import { toIsoInstant } from '../days/timestamps';
import { isJsonObject } from '../text/json-values';

const withSortedKeys = (_: string, value: unknown) =>
  isJsonObject(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value;

/** One text for all forms of a value. Text that doesn't fit its format stays as it is. */
function canonical(format: TextFormat | undefined, text: string): string {
  if (format === 'instant' || format === 'day or instant') return toIsoInstant(text) ?? text;
  if (format === 'time of day') return /:\d\d:00(\.0+)?$/.test(text) ? withoutSeconds(text) : text;
  if (format !== 'json') return text;
  try {
    return JSON.stringify(JSON.parse(text), withSortedKeys);
  } catch {
    return text;
  }
}

/** Whether two values of a column with this format mean the same. */
export function isSameStoredValue(format: TextFormat | undefined, first: unknown, second: unknown): boolean {
  if (typeof first !== 'string' || typeof second !== 'string') return first === second;
  return canonical(format, first) === canonical(format, second);
}

/** Every value in a JSON text with its path, in a fixed order; null for text that is no JSON. */
const jsonContentSql = (text: string) =>
  `(SELECT json_group_array(json_array(fullkey, type, atom) ORDER BY fullkey) FROM json_tree(iif(json_valid(${text}), ${text}, NULL)) HAVING count(*))`;

/**
 * What an UPDATE assigns to a column with a format: the stored text stays when the new value means the same, so that the
 * upload doesn't carry it. Every "?" takes the new value.
 */
export function unlessSameSql(column: string, format: TextFormat): string {
  const content = format === 'json' ? jsonContentSql : (text: string) => `julianday(${text})`;
  return `iif(${content(column)} = ${content('?')}, ${column}, ?)`;
}
