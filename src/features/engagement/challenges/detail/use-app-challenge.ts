/** What the member app reports of a challenge. It is never stored, and a failed read counts as not available. */
import { useQuery } from '@tanstack/react-query';
import { pathOf } from '@/common/rest/api-client';
import {
  NO_LEADERBOARD,
  type NuboActiveChallenges,
  type NuboChallenge,
} from '@/common/rules/challenges/challenge-rules';
import { createApiClient } from '@/common/session/session';
import type { Challenge } from '../records/challenge';

const nubo = createApiClient('/gym-challenges/nubo');

/**
 * The promise resolves even when the request fails, so `useQuery` sees no error and doesn't retry.
 * The next poll asks again.
 */
const askOr = <Answer>(path: string, fallback: Answer) =>
  nubo.get<Answer>(path).then(
    ({ data }) => data ?? fallback,
    () => fallback,
  );

const NO_CHALLENGES: NuboActiveChallenges = { available: false, generatedAt: null, challenges: [] };

/**
 * Asks again after a minute. A component that mounts within 30 seconds of the last answer uses
 * that one instead of asking anew.
 */
const POLLED = { refetchInterval: 60_000, staleTime: 30_000 };

export const useNuboActiveChallenges = (enabled: boolean) =>
  useQuery({
    ...POLLED,
    queryKey: ['nuboChallenges', 'active'],
    queryFn: () => askOr('/active', NO_CHALLENGES),
    enabled,
  });

export const useNuboLeaderboard = (appChallengeId: string | undefined) =>
  useQuery({
    ...POLLED,
    queryKey: ['nuboChallenges', 'leaderboard', appChallengeId],
    // The assertion holds because `enabled` keeps the query idle while the id is undefined.
    queryFn: () => askOr(`/leaderboard${pathOf(appChallengeId!)}`, NO_LEADERBOARD),
    enabled: appChallengeId !== undefined,
  });

export function matchAppChallenge(
  { id, title, startsAt }: Challenge,
  active: NuboActiveChallenges | undefined,
): NuboChallenge | undefined {
  if (!active?.available) return undefined;
  // A match by id anywhere in the list goes before one by title and start, where both must be
  // strictly equal.
  return (
    active.challenges.find((other) => other.externalChallengeId === id) ??
    active.challenges.find((other) => other.title === title && other.startsAt === startsAt)
  );
}
