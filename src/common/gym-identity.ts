/** The names of the gym and of its first branch, for headings. */
import { expresionDeInstante } from './days/instant-clauses';
import { useRecord } from './replica/use-rows';

export function useGymIdentity(enabled = true) {
  const gym = useRecord<{ name: string | null }>(
    ['onboarding', 'gym-identity', 'gym'],
    'SELECT name FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1',
    [],
    { enabled },
  );
  const branch = useRecord<{ id: string; name: string | null }>(
    ['onboarding', 'gym-identity', 'branch'],
    `SELECT id, name FROM "BRANCHES" WHERE deleted_at IS NULL ORDER BY ${expresionDeInstante('created_at')} LIMIT 1`,
    [],
    { enabled },
  );
  return {
    gymName: gym.data?.name || null,
    branchId: branch.data?.id ?? null,
    branchName: branch.data?.name ?? null,
  };
}
