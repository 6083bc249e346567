/** Challenges and their winners, from the replica. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { type ChallengeWinner, parseChallengeRow } from './challenge';

/**
 * The challenge that ends last comes first, and the id settles ties so that the order holds
 * between reads. Without a gym the query isn't run; the gym is part of the key, so each gym has
 * its own entry.
 */
export const useGymChallenges = (gymId: string | null) =>
  useRows(
    ['gymChallenges', 'list', gymId],
    `SELECT * FROM gym_challenges WHERE gym_id = ? AND deleted_at IS NULL
     ORDER BY ${expresionDeInstante('ends_at')} DESC, id`,
    [gymId],
    { transform: parseChallengeRow, enabled: gymId !== null },
  );

export const useGymChallenge = (id: string) =>
  useRecord(['gymChallenges', 'detail', id], 'SELECT * FROM gym_challenges WHERE id = ? AND deleted_at IS NULL', [id], {
    transform: parseChallengeRow,
  });

/**
 * The unary plus keeps SQLite from choosing an index on deleted_at for this query, which leaves
 * challenge_id to narrow down the rows.
 */
export const useChallengeWinners = (challengeId: string) =>
  useRows<ChallengeWinner>(
    ['gymChallengeWinners', challengeId],
    'SELECT * FROM gym_challenge_winners WHERE challenge_id = ? AND +deleted_at IS NULL ORDER BY rank',
    [challengeId],
  );

/** The prizes that are still to be handed out, by challenge. One whose winners aren't here yet is missing. */
export function usePendingPrizesByChallenge(gymId: string | null) {
  // Each comparison counts as 1 or 0 in SQLite, so the sum is a count: of three winners, one
  // redeemed and one voided, 1 is pending. A challenge whose prizes are all settled stays in the
  // map with 0.
  const read = useRows<{ challengeId: string; pending: number }>(
    ['gymChallengeWinners', 'pendingByChallenge', gymId],
    `SELECT challenge_id, SUM(redeemed_at IS NULL AND voided_at IS NULL) AS pending FROM gym_challenge_winners
     WHERE gym_id = ? AND deleted_at IS NULL GROUP BY challenge_id`,
    [gymId],
    { enabled: gymId !== null },
  );
  // Rebuilt only when the read changes, so that a render for another reason hands out the same
  // Map.
  return useMemo(() => mapRead(read, (rows) => new Map(rows.map((row) => [row.challengeId, row.pending]))), [read]);
}
