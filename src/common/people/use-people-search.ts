/** The people that match what is being typed, live from the replica. */
import { useRows } from '../replica/use-rows';
import { peopleSearchStatement, toPersonRow } from './people-search';

const SHORTEST_SEARCH = 2;

export function usePeopleSearch(text: string, limit = 20) {
  const search = text.trim();
  const { sql, params } = peopleSearchStatement(search, limit);
  return useRows(['usersSearch', search, limit], sql, params, {
    transform: toPersonRow,
    enabled: search.length >= SHORTEST_SEARCH,
  });
}
