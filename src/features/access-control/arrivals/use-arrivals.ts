/** The arrivals of one branch, live from the replica's log of entries. */
import { useMemo, useState } from 'react';
import { type Read, unwrapRead } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { QUERY_KEYS } from '@/common/query-keys';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { type AfluenciaSummary, computeAfluencia, type EntryRow } from './compute-arrivals';
import { entriesQuery } from './entries-query';

/** `data` is null when nobody entered in the reported days; `dia` is the gym's today. */
export function useAfluencia(branchId: string | null): Read<AfluenciaSummary | null> & { dia: DayString } {
  const zona = useGymTimeZone();
  const tick = useClockTick(60_000);
  const day = dayStringInZone(tick, zona);
  const { sql, params } = entriesQuery(branchId ?? '', day, zona);
  const query = useReplicaQuery<EntryRow>([...QUERY_KEYS.ACCESS_LOGS.AFLUENCIA(branchId, day), zona], sql, params, {
    enabled: branchId !== null,
    // At midnight the figures stay until the new ones are there. Those of another branch would be wrong.
    placeholderData: (previous, last) => (last?.queryKey[1] === branchId ? previous : undefined),
  });
  // Old figures are those of the day that they were read for.
  const [dia, setDia] = useState(day);
  if (dia !== day && !query.isPlaceholderData) setDia(day);

  const { data: filas, ...read } = unwrapRead(query);
  // Entries also arrive between two ticks.
  const ahora = Math.max(tick, query.dataUpdatedAt);
  const data = useMemo(() => filas && computeAfluencia({ filas, dia, zona, ahora }), [filas, dia, zona, ahora]);
  return { ...read, data, dia };
}
