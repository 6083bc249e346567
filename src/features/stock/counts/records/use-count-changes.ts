/** Signing a count, which works offline, and resolving its differences, which moves the server's stock. */
import type { QueryClient } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import { isChanged } from '@/common/replica/synced-outcome';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';
import { inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { COUNT_QUERY_KEYS } from './count-queries';
import { inventoryCountsLocalWriter } from './count-writer';

export interface CountDecision {
  lineId: string;
  decision: 'APPROVE' | 'REJECT' | 'RECOUNT';
  /** Why it was rejected. */
  resolutionNote?: string;
}

const client = createApiClient('/inventory-counts');

/** The plan holds still otherwise. */
const refreshPlan = (cache: QueryClient): void => void refreshUnwatched(cache, COUNT_QUERY_KEYS.CYCLE_PLAN);

export const useSubmitCount = () =>
  useLocalWrite({
    write: inventoryCountsLocalWriter.submitCount,
    failure: 'No se pudo guardar el conteo en este equipo.',
    invalidate: refreshPlan,
  });

/** The server resolves a line once, so that a repeated press moves no stock again. */
export const useResolveCount = () =>
  useServerAction({
    send: ({ countId, decisions }: { countId: string; decisions: readonly CountDecision[] }, key) =>
      restCall(
        client,
        'post',
        pathOf(countId, '/resolve'),
        { decisions },
        'Failed to resolve count differences',
        key,
        isChanged(inventoryCounts, countId),
      ),
    failure: 'No se pudieron resolver las diferencias del conteo',
    mayHaveHappened: 'las diferencias sí se hayan resuelto',
    invalidate: refreshPlan,
  });
