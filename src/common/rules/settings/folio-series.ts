/** Where a series of folios stands. The desk's preview and the service's numbering ask in the same way. */
import type { SqlStatement, SqlValue } from '@main/bridge/types/db.types';

export const MAX_FOLIO_PREFIX_LENGTH = 10;

interface Folios {
  table: 'members' | 'sales';
  column: 'member_number' | 'folio';
  /** Narrows the rows; its parameters are `params`. */
  where: string;
  params: readonly SqlValue[];
}

/**
 * Answers `last`: the highest number of the series, 0 for none. A range and not LIKE, to which "_" and "%" in a prefix
 * are wildcards. Only digits may follow the series: "GDL-26-00001" is not of the series "GDL".
 */
export const lastOfSeriesQuery = (
  series: string,
  { table, column, where, params }: Folios,
): Required<SqlStatement> => ({
  sql: `SELECT COALESCE(MAX(CAST(number AS INTEGER)), 0) AS last
    FROM (SELECT substr(${column}, length(?) + 2) AS number FROM ${table} WHERE ${column} > ? AND ${column} < ? AND ${where})
    WHERE number NOT GLOB '*[^0-9]*'`,
  // "." is the character after "-".
  params: [series, `${series}-`, `${series}.`, ...params],
});
