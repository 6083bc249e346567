/** The health of this computer's services, as the main process finds it. */
import { useQuery } from '@tanstack/react-query';
import type { HealthSnapshot } from '@main/bridge/types/health.types';

async function readSnapshot(): Promise<HealthSnapshot> {
  const answer = await window.api!.health.getSnapshot();
  if (answer.success) return answer.data;
  throw new Error(answer.error.message || 'No se pudo obtener el estado del sistema');
}

/** Without an interval it is read once. A later read that fails leaves the last snapshot standing. */
export function useHealthSnapshot(pollMs?: number) {
  const { data, isPending, isFetching, error, refetch } = useQuery({
    queryKey: ['health-snapshot'],
    queryFn: readSnapshot,
    refetchInterval: pollMs,
    staleTime: 0,
    // Yesterday's health must not pass for today's.
    gcTime: 0,
    retry: false,
  });
  return {
    snapshot: data ?? null,
    loading: isPending,
    refreshing: isFetching,
    error: error && (error.message || 'Error consultando el estado'),
    refresh: () => void refetch(),
  };
}
