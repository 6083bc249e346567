/** Creating and correcting a branch. The lists follow when the sync brings the row. */
import { useServerAction } from '@/common/server/use-server-action';
import { type BranchInput, branchesService } from './public/branches-service';

const SAVING = {
  failure: 'No se pudo guardar la sucursal',
  mayHaveHappened: 'la sucursal sí se haya guardado',
};

type BranchChange = BranchInput & { id: string };

export const useCreateBranch = () =>
  useServerAction({ ...SAVING, send: (branch: BranchChange) => branchesService.create(branch) });

export const useUpdateBranch = () =>
  useServerAction({ ...SAVING, send: ({ id, ...input }: BranchChange) => branchesService.update(id, input) });
