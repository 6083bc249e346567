/** The branch whose queue the page shows: the session's own, else one that the user chooses there. */
import { create } from 'zustand';
import { useGymContext } from '@/common/session/use-gym-context';
import { useBranches } from '@/features/settings/branches/public/branches';
import type { QueueBranch } from '../queue/queue-tab';

interface QueueBranchStore {
  sucursalElegida: string | null;
  elegirSucursal: (branchId: string) => void;
}

/** The choice lasts as long as the window. */
const queueBranchStore = create<QueueBranchStore>((set) => ({
  sucursalElegida: null,
  elegirSucursal: (sucursalElegida) => set({ sucursalElegida }),
}));

interface Choice {
  sessionBranchId: string | null;
  /** The gym's active branches by name. */
  branches: QueueBranch['sucursales'];
  chosenId: string | null;
  choose: (branchId: string) => void;
}

function pickQueueBranch({ sessionBranchId, branches, chosenId, choose }: Choice): QueueBranch {
  if (sessionBranchId) return { branchId: sessionBranchId, elegir: null, sucursales: [] };
  const branch = branches.find(({ id }) => id === chosenId) ?? branches[0];
  return { branchId: branch?.id ?? null, elegir: choose, sucursales: branches };
}

/** With what went wrong while the gym's branches were read. */
export function useQueueBranch(enabled: boolean) {
  const { gymId, branchId: sessionBranchId } = useGymContext();
  const { data: branches, error, refetch } = useBranches(enabled && !sessionBranchId ? gymId : null);
  const { sucursalElegida: chosenId, elegirSucursal: choose } = queueBranchStore();
  return { sucursal: pickQueueBranch({ sessionBranchId, branches, chosenId, choose }), error, refetch };
}
