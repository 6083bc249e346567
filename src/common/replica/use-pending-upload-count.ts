/** How many local writes still wait for their upload. */
import { useQuery } from '@tanstack/react-query';
import { usePowerSyncAdapter } from './adapter';

/** 0 until known. A failed count leaves the last one standing: writes that wait must not seem uploaded. */
export function usePendingUploadCount(): number {
  const adapter = usePowerSyncAdapter();
  const { data = 0 } = useQuery({
    queryKey: ['auth', 'pending-uploads'],
    queryFn: async () => {
      const answer = await adapter.query('SELECT count(*) AS c FROM ps_crud');
      if (!answer.success) throw new Error(answer.error.message);
      return Number(answer.data[0]?.c ?? 0);
    },
    refetchInterval: 2000,
    staleTime: 1000,
    networkMode: 'always',
    retry: false,
  });
  return data;
}
