/** What the desk uploads of a table's rows. The dispatchers send it, and the backend's routes accept nothing else. */

import type { TableDefinition } from './define-table';

/** The server keeps its own values of these. */
export const NEVER_SENT_KEYS: ReadonlySet<string> = new Set([
  'created_at',
  'updated_at',
  'deleted_at',
  'is_synced',
  'gym_id',
]);

/** Of a new row, or of a change. */
export const uploadedColumns = ({ columns }: TableDefinition, isNew: boolean): string[] =>
  Object.keys(columns).filter((name) => {
    const { serverOwned, deskOnly, uploaded } = columns[name]!;
    const isOurs = !serverOwned && !deskOnly && !NEVER_SENT_KEYS.has(name);
    return isOurs && (!uploaded || (isNew && uploaded === 'when new'));
  });
