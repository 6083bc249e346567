/** The postal neighbourhoods of people's addresses. The server fills them; the desk only reads. */
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { globContaining, globExactly } from '@/common/text/search';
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

const COLONIES_SQL = 'SELECT id, name, postal_code, zone FROM "COLONIES" WHERE deleted_at IS NULL';

export const COLONY_SEARCH_SQL = `${COLONIES_SQL} AND (name GLOB ? OR postal_code GLOB ?) 
  ORDER BY name GLOB ? DESC, name LIMIT ?`;

/** The colony of exactly this name comes first. */
export const colonySearchParams = (text: string, limit: number) => [
  globContaining(text),
  globContaining(text),
  globExactly(text.trim()),
  limit,
];

export const useColonySearch = (text: string, limit = 20) =>
  useReplicaQuery<Colony>(COLONY_QUERY_KEYS.search(text), COLONY_SEARCH_SQL, colonySearchParams(text, limit), {
    enabled: text.length >= SHORTEST_SEARCH,
  });

export const useColonyById = (id: string | null | undefined) =>
  useReplicaQuery<Colony>(COLONY_QUERY_KEYS.byId(id), `${COLONIES_SQL} AND id = ? LIMIT 1`, [id ?? null], {
    enabled: Boolean(id),
  });
