/** The gym's retention days for expired members on a full terminal: read live from the replica, saved on the server. */
import { useQueryClient } from '@tanstack/react-query';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRecord } from '@/common/replica/use-rows';
import { DEFAULT_RETENTION_DAYS, MAX_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import { restConCodigo } from '@/common/server/rest-calls';
import type { ErrorDelServidor } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { okResult } from '@main/bridge/envelope';

interface RetentionSetting {
  terminalRetentionDays: number;
}

/**
 * The read and the save must build the same key, because the save writes its result straight into
 * the read's cache entry. With a different key, readers would go on showing the old days until the
 * row synced.
 */
const retentionKey = (gymId: string | null) => ['terminalRetention', gymId ?? ''];

export function useTerminalRetention() {
  const { gymId } = useGymContext();
  // Takes the most recently updated row that isn't deleted. Without a gym the query is disabled,
  // and the empty string only fills the parameter. The value is typed as unknown because it is
  // checked below before use.
  const { data, isLoading } = useRecord<{ terminalRetentionDays: unknown }>(
    retentionKey(gymId),
    `SELECT terminal_retention_days FROM "GYM_CONFIGURATIONS" WHERE gym_id = ? AND deleted_at IS NULL
     ORDER BY ${expresionDeInstante('updated_at')} DESC LIMIT 1`,
    [gymId ?? ''],
    { enabled: gymId !== null },
  );
  const stored = data?.terminalRetentionDays;
  // The type is tested, not the truthiness, so a stored 0 stays 0. A missing row, a null or a text
  // gives the default, and so does a read still under way: look at `isLoading` before treating
  // `dias` as the gym's choice.
  return { dias: typeof stored === 'number' ? stored : DEFAULT_RETENTION_DAYS, isLoading };
}

const NOT_SAVED = 'No se pudo guardar el ajuste.';

/**
 * An error without a status is taken as a lost connection. Statuses 403 and 400 get fixed texts,
 * whatever the server wrote; for the others its own message is shown, or `NOT_SAVED` if that is
 * empty.
 */
function explain({ status, message }: ErrorDelServidor): string {
  if (status === undefined) return 'No hay conexión con el servidor. Inténtalo de nuevo cuando vuelva el internet.';
  if (status === 403) return 'No tienes permiso para cambiar este ajuste.';
  if (status === 400) return `Escribe un número entero de días entre 0 y ${MAX_RETENTION_DAYS}.`;
  return message || NOT_SAVED;
}

export function useUpdateTerminalRetention() {
  const { gymId } = useGymContext();
  const cache = useQueryClient();
  // The cache receives the days that the server answered with, not those that were sent, wrapped
  // as a successful result with a single row.
  return useServerAction<number, RetentionSetting>({
    send: (terminalRetentionDays, key) =>
      restConCodigo('patch', '/access-control-config', { terminalRetentionDays }, NOT_SAVED, key),
    blockOffline: false,
    explain,
    // Every reader shows the new value before the server's row arrives by sync.
    onSuccess: ({ terminalRetentionDays }) =>
      void cache.setQueryData(retentionKey(gymId), okResult([{ terminalRetentionDays }])),
  });
}
