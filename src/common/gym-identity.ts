/** The gym's name, for headings. */
import { useRecord } from './replica/use-rows';

export function useGymIdentity(enabled = true) {
  const gym = useRecord<{ name: string | null }>(
    ['onboarding', 'gym-identity', 'gym'],
    'SELECT name FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1',
    [],
    { enabled },
  );
  return { gymName: gym.data?.name || null };
}
