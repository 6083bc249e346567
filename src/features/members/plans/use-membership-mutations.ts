/*
 * Runs the writes of plans as mutations and then refreshes the cached reads that could show the
 * old plan. The three exported hooks differ only in the write, the message for a failure and the
 * id they give to the shared `usePlanMutation`, which unwraps the writer's envelope and refreshes
 * after success.
 */
import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
/** Creating, changing and removing plans from screens. */
import { type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import { type MembershipPlanInput, membershipsLocalWriter } from './memberships-local-writer';

/**
 * The detail key is added only when the id is known; the lists are refreshed in either case.
 */
export function invalidateMembershipPlanQueries(cache: QueryClient, planId?: string) {
  return refreshQueries(
    cache,
    QUERY_KEYS.MEMBERSHIPS.LIST(),
    QUERY_KEYS.MEMBERSHIPS.ALL_ACTIVE(),
    ['memberships', 'list', 'datatable'],
    ...(planId ? [QUERY_KEYS.MEMBERSHIPS.DETAIL(planId)] : []),
  );
}

function usePlanMutation<Variables, T>(
  write: (variables: Variables) => Promise<ResultEnvelope<T>>,
  failure: string,
  idOf: (variables: Variables) => string | undefined,
) {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: async (variables: Variables) => unwrapApiResponse(await write(variables), failure).data,
    // The promise is returned, so the mutation stays pending until the refresh settles.
    onSuccess: (_, variables) => invalidateMembershipPlanQueries(cache, idOf(variables)),
  });
}

/**
 * A plan just created has no cached detail to refresh, hence no id.
 */
export const useCreateMembership = () =>
  usePlanMutation(membershipsLocalWriter.create, 'Error al crear la membresía', () => undefined);

interface PlanChange {
  id: string;
  data: Partial<MembershipPlanInput>;
}

export const useUpdateMembership = () =>
  usePlanMutation(
    ({ id, data }: PlanChange) => membershipsLocalWriter.update(id, data),
    'Error al actualizar la membresía',
    ({ id }) => id,
  );

export const useDeleteMembership = () =>
  usePlanMutation(
    async (id: string) => {
      const answer = await membershipsLocalWriter.delete(id);
      // Only a success gets the message as its data; a failed answer passes unchanged, so that
      // unwrapping still meets the failure.
      return answer.success ? { ...answer, data: { message: 'Membresía eliminada exitosamente' } } : answer;
    },
    'Error al eliminar la membresía',
    (id) => id,
  );
