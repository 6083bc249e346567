/** Saves some of a branch's fees, limits and response times. */
import { useServerAction } from '@/common/server/use-server-action';
import { branchesService, type FeeConfigChanges } from '@/features/settings/branches/public/branches-service';

export const STILL_LOADING =
  'Aún se está cargando la configuración de la sucursal. Espera un momento e inténtalo de nuevo.';

/** `failure` is shown when a refusal comes without a reason. */
export const useUpdateBranchFeeConfigMutation = (failure: string) =>
  useServerAction({
    send: ({ branchId, ...changes }: FeeConfigChanges & { branchId: string }) =>
      branchesService.updateFeeConfig(branchId, changes),
    failure,
    mayHaveHappened: 'la configuración sí se haya guardado',
  });
