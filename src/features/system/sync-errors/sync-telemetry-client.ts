/** Reads what the server could not save as it was sent, from any computer of the gym. */
import { wrapApiResult } from '@/common/rest/api-result';
import { createApiClient } from '@/common/session/session';

/** One such record. */
export interface ServerDrop {
  id: string;
  /** The server's clock. */
  createdAt: string;
  /** The computer's clock. */
  occurredAt: string;
  /** Newer servers may give reasons that this version doesn't know. */
  reason: string;
  tableName: string;
  rowId: string;
  opType: string;
  statusCode?: number | null;
  opCount: number;
  replicaId?: string | null;
  clientType: string | null;
  errorMessage?: string | null;
  /** Who synced it. */
  userId?: string | null;
}

/** Longer lists are read in parts, by a shorter window of days. */
export const DROP_LIST_LIMIT = 100;

const telemetry = createApiClient('/sync-telemetry');

export const readServerDrops = (days: number) =>
  wrapApiResult<ServerDrop[], ServerDrop[]>(
    async () => {
      const { data } = await telemetry.get<ServerDrop[] | { data?: ServerDrop[] } | null>('/drops', {
        params: { days, limit: DROP_LIST_LIMIT },
      });
      const list = Array.isArray(data) ? data : data?.data;
      return { data: Array.isArray(list) ? list : [] };
    },
    'No se pudo consultar lo que el servidor degradó',
    [],
  );
