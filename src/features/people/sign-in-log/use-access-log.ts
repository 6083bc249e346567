/** The sign-in log lives on the server alone: it is read over REST, page by page. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { ReadError } from '@/common/async/read';
import { refreshUnwatched } from '@/common/query-keys';
import { pathOf } from '@/common/rest/api-client';
import { getConCodigo, restConCodigo } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import type { AccessLogEntry } from './access-log-entry';

/**
 * Used in three places that must agree: the request, the query key, and the limit assumed when the
 * answer names none.
 */
const ACCESS_LOG_PAGE_SIZE = 50;

export interface AccessLogFilters {
  userId?: string;
  from?: string;
  to?: string;
  onlyFlagged?: boolean;
  /** From 1 on. */
  page?: number;
}

export interface AccessLogListing {
  data: AccessLogEntry[];
  total: number;
  page: number;
  limit: number;
  locationAvailable: boolean;
}

/**
 * Makes a complete listing out of whatever the server answered. A body whose `data` isn't an array
 * is dropped whole and becomes an empty first page: total 0, page 1, limit 50. If only the total
 * is missing, the number of rows stands in, so 12 rows give 12.
 */
function listingOf(body: Partial<AccessLogListing> | null): AccessLogListing {
  const { data, total, page, limit, locationAvailable } = Array.isArray(body?.data) ? body : {};
  // Takes real numbers only; a text such as '50' gives way to the fallback.
  const numberOr = (value: unknown, fallback: number) => (typeof value === 'number' ? value : fallback);
  return {
    data: data ?? [],
    total: numberOr(total, data?.length ?? 0),
    page: numberOr(page, 1),
    limit: numberOr(limit, ACCESS_LOG_PAGE_SIZE),
    locationAvailable: locationAvailable === true,
  };
}

/**
 * One shared instance, since the list recognises it by identity. A new error with the same text
 * would be shown as an ordinary failure with a retry.
 */
export const ACCESS_LOG_FORBIDDEN = new ReadError('No tienes permiso para ver la bitácora de accesos.');

/**
 * Leaves empty filters out of the query instead of sending them blank. `onlyFlagged` is sent as
 * 'true' or not at all.
 */
async function listar({ userId, from, to, onlyFlagged, page = 1 }: AccessLogFilters): Promise<AccessLogListing> {
  const params = {
    ...(userId && { userId }),
    ...(from && { from }),
    ...(to && { to }),
    ...(onlyFlagged && { onlyFlagged: 'true' }),
    page: String(page),
    limit: String(ACCESS_LOG_PAGE_SIZE),
  };
  const answer = await getConCodigo<AccessLogListing>(
    '/access-log',
    params,
    'No se pudo consultar la bitácora de accesos',
  );
  if (answer.success) return listingOf(answer.data);
  // Has to come before the general error, which blames the connection.
  if (answer.error.status === 403) throw ACCESS_LOG_FORBIDDEN;
  throw new ReadError('Vive en el servidor: revisa la conexión a internet e inténtalo otra vez.');
}

/** Without `access` nothing is asked, and the read fails with `ACCESS_LOG_FORBIDDEN`. */
export function useAccessLog(access: AccessKey, filters: AccessLogFilters) {
  const { hasAccess } = usePermissionGuard({ access });
  const { userId, from, to, onlyFlagged = false, page = 1 } = filters;
  const { data, error, isLoading, isFetching, refetch } = useQuery({
    queryKey: ['access-log', userId || null, from || null, to || null, onlyFlagged, page, ACCESS_LOG_PAGE_SIZE],
    // What `listar` sends must also be in the key above, or two filters would share one cached
    // answer. The key turns undefined and '' into null alike, just as `listar` drops both.
    queryFn: () => listar(filters),
    enabled: hasAccess,
    retry: false,
    staleTime: 30_000,
    placeholderData: keepPreviousData,
  });
  // A disabled query can still hold rows from the cache or from the previous key. Without the
  // right, this puts the refusal in their place, and any failure hides the data too, so callers
  // never get rows together with an error.
  const failure = hasAccess ? error : ACCESS_LOG_FORBIDDEN;
  return { data: failure ? undefined : data, error: failure, isLoading, isFetching, refetch };
}

const NOT_CLOSED = 'No se pudo cerrar la sesión';

/**
 * Closes one session by the id of its log entry. The answer is read as that entry, whose
 * `userName` goes into the message.
 */
export const useCloseAccessLogSession = () =>
  useServerAction({
    send: (id: string, key) =>
      restConCodigo<AccessLogEntry>('post', `/access-log${pathOf(id, '/close')}`, {}, NOT_CLOSED, key),
    failure: NOT_CLOSED,
    mayHaveHappened: 'la sesión sí se haya cerrado',
    // This is the start that the keys of `useAccessLog` have in common, so it covers every page
    // and filter.
    invalidate: (cache) => refreshUnwatched(cache, ['access-log']),
    onSuccess: ({ userName }) =>
      toast.success(`Sesión de ${userName} cerrada. Ese equipo volverá a pedir la contraseña.`),
    onError: ({ message }) => toast.error(message),
  });
