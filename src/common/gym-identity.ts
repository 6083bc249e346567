/** The names of the gym and of its first branch, for headings. */
import { useReplicaQuery } from './replica/use-replica-query';

export function useGymIdentity(enabled = true) {
  const gym = useReplicaQuery<{ name: string | null }>(
    ['onboarding', 'gym-identity', 'gym'],
    'SELECT name FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1',
    [],
    { enabled },
  );
  const branch = useReplicaQuery<{ id: string; name: string | null }>(
    ['onboarding', 'gym-identity', 'branch'],
    'SELECT id, name FROM "BRANCHES" WHERE deleted_at IS NULL ORDER BY created_at LIMIT 1',
    [],
    { enabled },
  );
  const oldestBranch = branch.data?.data?.[0];
  return {
    gymName: gym.data?.data?.[0]?.name || null,
    branchId: oldestBranch?.id ?? null,
    branchName: oldestBranch?.name ?? null,
  };
}
