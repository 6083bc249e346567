/** The prefix of a branch's member numbers, and the number that comes next with it, told from the replica. */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRecord } from '@/common/replica/use-rows';
import { lastOfSeriesQuery } from '@/common/rules/settings/folio-series';
import { useServerAction } from '@/common/server/use-server-action';
import { composeFolio, FOLIO_PAD, folioPrefix } from '@/common/text/folios';
import { toast } from '@/common/ui/feedback/toast';
import { readMemberFolioConfig } from '@/features/members/records/public/member-reads';
import { membersWritesService } from '@/features/members/records/public/members-writes-service';

const configKey = (branchId: string, year: number) => ['members', 'folio-config', branchId, year];

export const useMemberFolioConfigQuery = (branchId: string, year: number) =>
  useQuery({
    queryKey: configKey(branchId, year),
    queryFn: async () => {
      const answer = await readMemberFolioConfig(branchId, year);
      if (!answer.success) throw new Error('Failed to fetch member folio config');
      return answer.data;
    },
    // The field takes the first answer only, which therefore must not be one from an earlier visit.
    gcTime: 0,
    retry: false,
  });

/** Counts the members of every branch, which may share a series. No data until the replica has answered. */
export function useMemberFolioPreview(gymId: string, prefix: string, year: number) {
  const series = folioPrefix(prefix, year);
  const { sql, params } = lastOfSeriesQuery(series, {
    table: 'members',
    column: 'member_number',
    where: '+gym_id = ? AND +deleted_at IS NULL',
    params: [gymId],
  });
  const { data } = useRecord<{ last: number }>(['members', 'last-of-series', gymId, series], sql, params, {
    enabled: gymId !== '',
  });
  if (!data) return undefined;
  return { series, nextMemberNumber: composeFolio(series, data.last + 1, FOLIO_PAD), lastSequence: data.last };
}

export function useUpdateMemberFolioPrefixMutation(branchId: string, year: number) {
  const cache = useQueryClient();
  return useServerAction({
    send: (prefix: string) => membersWritesService.updateFolioPrefix(branchId, prefix || null),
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
