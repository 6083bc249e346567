/**
 * From a declared table to its rows and back. The replica applies no default: an older synced row reads NULL in a
 * newer column, so that readers fill in the declared defaults, and writers write them.
 */

import type { TableDefinition } from './define-table';

/** `ticket_logo_r2_key` gives `ticketLogoR2Key`. */
export function propertyOf(column: string): string {
  return column.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

/** The declared defaults by column, as SQL stores them. */
export function declaredDefaults(table: TableDefinition): Record<string, string | number> {
  const defaults: Record<string, string | number> = {};
  for (const [column, { default: value }] of Object.entries(table.columns)) {
    if (value !== undefined) defaults[column] = typeof value === 'boolean' ? Number(value) : value;
  }
  return defaults;
}
