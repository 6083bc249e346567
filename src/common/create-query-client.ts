/** The query cache with the program's defaults. */
import { MutationCache, QueryClient, type Query } from '@tanstack/react-query';
import { MINUTE_MS } from './days/time-zones';

/** Most reads answer a failure in an envelope instead of throwing it. */
export const hasFailed = ({ state }: Query<any, any, any, any>) =>
  state.status === 'error' || (state.data as { success?: boolean } | undefined)?.success === false;

export const createQueryClient = () =>
  new QueryClient({
    defaultOptions: {
      queries: {
        networkMode: 'always',
        // A failure is never fresh: the next screen that asks tries again.
        staleTime: (query) => (hasFailed(query) ? 0 : 5 * MINUTE_MS),
        gcTime: 10 * MINUTE_MS,
        retry: (failures) => navigator.onLine && failures < 3,
        retryDelay: (failures) => Math.min(1000 * 2 ** failures, 30_000),
        refetchOnWindowFocus: false,
        refetchOnReconnect: (query) => hasFailed(query) && 'always',
      },
      // A write that is repeated without its key happens twice: only the screen knows whether that is safe.
      mutations: { networkMode: 'always', retry: false },
    },
    mutationCache: new MutationCache({
      onError(error, _variables, _result, { options }) {
        // An error can carry the server's whole answer, which is nobody's business in a log.
        const { name, code, status } = error as Error & { code?: string; status?: number };
        console.error('Mutation error:', { action: options.mutationKey, name, code, status });
      },
    }),
  });
