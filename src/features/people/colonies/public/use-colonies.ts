/** The postal neighbourhoods of people's addresses. The server fills them; the desk only reads. */
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { sqlSpanishOrder } from '@/common/text/collation';
import { globExactly, sqlContainsWords } from '@/common/text/search';
import { SHORTEST_SEARCH } from '@/common/ui/fields/search-picker';

export interface Colony {
  id: string;
  name: string;
  postalCode: string;
  zone: string | null;
}

const COLONY_QUERY_KEYS = {
  all: ['colonies'] as const,
  search: (text: string) => ['colonies', 'search', text] as const,
  byId: (id: string | null | undefined) => ['colonies', 'byId', id] as const,
};

/**
 * Both reads build on this, so a deleted colony can't be found by its id either. It ends inside
 * the WHERE, and callers continue with AND.
 */
const COLONIES_SQL = 'SELECT id, name, postal_code, zone FROM "COLONIES" WHERE deleted_at IS NULL';

/** The colony of exactly this name comes first. */
export function colonySearchStatement(text: string, limit: number) {
  const found = sqlContainsWords(text, ['name', 'postal_code']);
  // The parameters must follow the order of the question marks: words, exact name, limit. GLOB
  // gives 1 or 0, so DESC puts the match first: «Centro» comes before «Centro Sur» when 'centro'
  // is typed in the same letters as the name.
  return {
    sql: `${COLONIES_SQL} AND ${found.clause} ORDER BY name GLOB ? DESC, ${sqlSpanishOrder('name')} LIMIT ?`,
    params: [...found.params, globExactly(text.trim()), limit],
  };
}

/**
 * The statement is built for any text, but it runs only from SHORTEST_SEARCH characters on.
 */
export function useColonySearch(text: string, limit = 20) {
  const { sql, params } = colonySearchStatement(text, limit);
  return useReplicaQuery<Colony>(COLONY_QUERY_KEYS.search(text), sql, params, {
    enabled: text.length >= SHORTEST_SEARCH,
  });
}

/**
 * A hook can't be skipped when there is no id, so null is bound and the query stays disabled.
 */
export const useColonyById = (id: string | null | undefined) =>
  useReplicaQuery<Colony>(COLONY_QUERY_KEYS.byId(id), `${COLONIES_SQL} AND id = ? LIMIT 1`, [id ?? null], {
    enabled: Boolean(id),
  });
