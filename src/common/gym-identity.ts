/** The names of the gym and of the session's branch, for headings and messages. */
import { useRecord } from './replica/use-rows';
import { useGymContext } from './session/use-gym-context';

export function useGymIdentity(enabled = true) {
  const gym = useRecord<{ name: string | null }>(
    ['onboarding', 'gym-identity', 'gym'],
    'SELECT name FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1',
    [],
    { enabled },
  );
  return { gymName: gym.data?.name || null };
}

/** The session knows its branch only by id. Undefined without a branch, and until the name is read. */
export function useBranchName(): string | undefined {
  const { branchId } = useGymContext();
  const branch = useRecord<{ name: string | null }>(
    ['branches', 'name', branchId],
    'SELECT name FROM "BRANCHES" WHERE id = ? AND deleted_at IS NULL LIMIT 1',
    [branchId ?? ''],
  );
  return branch.data?.name || undefined;
}
