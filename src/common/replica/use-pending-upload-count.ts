/** How many local writes still wait for their upload. */
import { useQuery } from '@tanstack/react-query';
import { usePowerSyncAdapter } from './adapter';

/** Undefined until known. A failed count leaves the last one standing: writes that wait must not seem uploaded. */
export function usePendingUploads(): number | undefined {
  const adapter = usePowerSyncAdapter();
  const { data } = useQuery({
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

/** 0 until known. */
export const usePendingUploadCount = (): number => usePendingUploads() ?? 0;
