/** Creating, changing and removing plans from screens. */
import type { QueryClient } from '@tanstack/react-query';
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { type MembershipPlanInput, membershipsLocalWriter } from '@/features/plans/memberships-local-writer';
import { okResult } from '@main/bridge/envelope';

function invalidateMembershipPlanQueries(cache: QueryClient, planId?: string) {
  return refreshQueries(
    cache,
    QUERY_KEYS.MEMBERSHIPS.LIST(),
    QUERY_KEYS.MEMBERSHIPS.ALL_ACTIVE(),
    ['memberships', 'list', 'datatable'],
    ...(planId ? [QUERY_KEYS.MEMBERSHIPS.DETAIL(planId)] : []),
  );
}

export const useCreateMembership = () =>
  useLocalWrite({
    write: membershipsLocalWriter.create,
    failure: 'Error al crear la membresía',
    invalidate: (cache) => invalidateMembershipPlanQueries(cache),
  });

export const useUpdateMembership = () =>
  useLocalWrite({
    write: ({ id, data }: { id: string; data: Partial<MembershipPlanInput> }) =>
      membershipsLocalWriter.update(id, data),
    failure: 'Error al actualizar la membresía',
    invalidate: (cache, { id }) => invalidateMembershipPlanQueries(cache, id),
  });

export const useDeleteMembership = () =>
  useLocalWrite({
    async write(id: string) {
      const answer = await membershipsLocalWriter.delete(id);
      return answer.success ? okResult({ message: 'Membresía eliminada exitosamente' }) : answer;
    },
    failure: 'Error al eliminar la membresía',
    invalidate: invalidateMembershipPlanQueries,
  });
