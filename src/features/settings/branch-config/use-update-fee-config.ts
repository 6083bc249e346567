/** Saves some of a branch's fees, limits and response times. */
import { cashRegisterQueryKeys } from '@/common/cash-session-queries';
import { useServerAction } from '@/common/server/use-server-action';
import { invalidateBranches } from '@/features/settings/branches/public/branches';
import { branchesService, type FeeConfigChanges } from '@/features/settings/branches/public/branches-service';

export const STILL_LOADING =
  'Aún se está cargando la configuración de la sucursal. Espera un momento e inténtalo de nuevo.';

/** They apply the branch's commission rates. */
const PERIOD_REPORTS = ['rangeSummary', 'financialTrend'].map((report) => [
  ...cashRegisterQueryKeys.CASH_REGISTER_SESSIONS.ALL,
  report,
]);

/** `failure` is shown when a refusal comes without a reason. */
export const useUpdateBranchFeeConfigMutation = (failure: string) =>
  useServerAction({
    send: ({ branchId, ...changes }: FeeConfigChanges & { branchId: string }) =>
      branchesService.updateFeeConfig(branchId, changes),
    failure,
    mayHaveHappened: 'la configuración sí se haya guardado',
    invalidate(cache) {
      void invalidateBranches(cache);
      for (const queryKey of PERIOD_REPORTS) void cache.invalidateQueries({ queryKey });
    },
  });
