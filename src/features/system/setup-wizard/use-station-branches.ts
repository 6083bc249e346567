/** The gym's active branches, by name, and the one in which this computer most likely stands. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { compareSpanish } from '@/common/text/collation';

interface Branch {
  id: string;
  name: string;
}

export function useStationBranches() {
  const { branchId } = useGymContext();
  // Not by the session's gym: a set-up that goes on after a restart may find the session ended.
  const rows = useRows<Branch>(
    ['onboarding', 'branches'],
    'SELECT id, name FROM "BRANCHES" WHERE deleted_at IS NULL AND is_active = 1',
  );
  const read = useMemo(
    () => mapRead(rows, (branches) => branches.toSorted((a, b) => compareSpanish(a.name, b.name))),
    [rows],
  );
  const branches = read.data ?? [];
  /** Null in a gym with several, for a user of all of them. */
  const own = branches.length === 1 ? branches[0]! : (branches.find(({ id }) => id === branchId) ?? null);
  return { read, own };
}

export type StationBranches = ReturnType<typeof useStationBranches>;
