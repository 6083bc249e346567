/** The prefix of a branch's member numbers, and the number that comes next with it, told from the replica. */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { mapRead } from '@/common/async/read';
import { readRow } from '@/common/replica/read-rows';
import { useRecord } from '@/common/replica/use-rows';
import { pathOf } from '@/common/rest/api-client';
import { lastOfSeriesQuery } from '@/common/rules/settings/folio-series';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';
import { composeFolio, FOLIO_PAD, folioPrefix } from '@/common/text/folios';
import { toast } from '@/common/ui/feedback/toast';

interface MemberFolioConfig {
  /** False while no member of that year has a number. */
  exists: boolean;
  id?: string;
  branchId: string;
  year: number;
  prefix: string | null;
  lastNumber: number;
}

const members = createApiClient('/members');

const configKey = (branchId: string, year: number) => ['members', 'folio-config', branchId, year];

async function readMemberFolioConfig(branchId: string, year: number): Promise<MemberFolioConfig> {
  const row = await readRow(
    'SELECT * FROM member_folios WHERE branch_id = ? AND year = ? AND deleted_at IS NULL LIMIT 1',
    [branchId, year],
  );
  if (!row) return { exists: false, branchId, year, prefix: null, lastNumber: 0 };
  return {
    exists: true,
    id: String(row.id),
    branchId,
    year,
    prefix: (row.prefix as string) || null,
    lastNumber: Number(row.last_number ?? 0),
  };
}

export const useMemberFolioConfigQuery = (branchId: string, year: number) =>
  useQuery({
    queryKey: configKey(branchId, year),
    queryFn: () => readMemberFolioConfig(branchId, year),
    // The field takes the first answer only, which therefore must not be one from an earlier visit.
    gcTime: 0,
    retry: false,
  });

/** Counts the members of every branch, which may share a series. */
export function useMemberFolioPreview(gymId: string, prefix: string, year: number) {
  const series = folioPrefix(prefix, year);
  const { sql, params } = lastOfSeriesQuery(series, {
    table: 'members',
    column: 'member_number',
    where: '+gym_id = ? AND +deleted_at IS NULL',
    params: [gymId],
  });
  const read = useRecord<{ last: number }>(['members', 'last-of-series', gymId, series], sql, params, {
    enabled: gymId !== '',
  });
  return mapRead(
    read,
    (row) => row && { series, nextMemberNumber: composeFolio(series, row.last + 1, FOLIO_PAD), lastSequence: row.last },
  );
}

export function useUpdateMemberFolioPrefixMutation(branchId: string, year: number) {
  const cache = useQueryClient();
  return useServerAction({
    send: (prefix: string) =>
      restCall<{ message: string; config: MemberFolioConfig }>(
        members,
        'patch',
        `/folio-config${pathOf(branchId, '/prefix')}`,
        { prefix: prefix || null },
        'Failed to update folio prefix',
      ),
    failure: 'Error al guardar el prefijo de socios',
    mayHaveHappened: 'el prefijo sí se haya guardado',
    onSuccess({ message, config }) {
      // Not read again: the replica has the old prefix until the sync.
      cache.setQueryData(configKey(branchId, year), config);
      toast.success(message);
    },
    onError: ({ message }) => toast.error(message),
  });
}
