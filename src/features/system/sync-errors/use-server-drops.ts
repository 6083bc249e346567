/** What the server could not save as it was sent, and the names of those who sent it. */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRows } from '@/common/replica/use-rows';
import type { UserNames } from './describe-server-drop';
import { DROP_LIST_LIMIT, readServerDrops } from './sync-telemetry-client';

/**
 * The number of days is part of the key, so each window is cached apart and counts as fresh for
 * one minute. A failed request isn't repeated by itself.
 */
export const useServerDrops = (days: number) =>
  useQuery({
    queryKey: ['sync-errors', 'server-degradations', days, DROP_LIST_LIMIT],
    queryFn: () => readServerDrops(days),
    networkMode: 'always',
    retry: false,
    staleTime: 60_000,
  });

/**
 * The ids travel as one JSON array in a single parameter, so the text of the query is the same for
 * any number of them.
 */
const READ_NAMES = `SELECT u.id, ${USER_FULL_NAME_SQL} AS name FROM "USERS" u WHERE u.id IN (SELECT value FROM json_each(?))`;

export function useDropUserNames(userIds: readonly (string | null | undefined)[]): UserNames {
  // Drops the missing ids and the repeated ones; with none left the query stays disabled.
  const ids = [...new Set(userIds.filter((id) => typeof id === 'string' && id !== ''))];
  const { data } = useRows<{ id: string; name: string }>(
    ['sync-errors', 'nombres-de-usuarios', ...ids],
    READ_NAMES,
    [JSON.stringify(ids)],
    { enabled: ids.length > 0 },
  );
  return useMemo(() => (data ? new Map(data.map(({ id, name }) => [id, name])) : null), [data]);
}
