/** The member app's side of challenges: who has come how far, and who won. Desks see it only over REST. */
import { randomInt } from 'node:crypto';
import { leerMarcaDeTiempo, toIsoInstant } from '@/common/days/timestamps';
import { type NuboChallenge, type NuboLeaderboard, parsePrizes } from '@/common/rules/challenges/challenge-rules';
import { gymChallenges, gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import type { ChallengeKind } from '@main/powersync/tables/enums';
import type { RowOf } from '../core/rows';
import type { Store } from '../core/store';

/**
 * The added types only tell the compiler that these columns are filled. Nothing checks it at run
 * time, and the functions below rely on it.
 */
export type StoredChallenge = RowOf<typeof gymChallenges> &
  Record<'title' | 'starts_at' | 'ends_at', string> & { goal: number; kind: ChallengeKind };

/** `condition` is SQL over `gym_challenges`. */
export const findChallenges = (store: Store, condition: string, ...params: string[]): StoredChallenge[] =>
  store.all(`SELECT * FROM gym_challenges WHERE deleted_at IS NULL AND ${condition}`, ...params);

/**
 * Fits the `condition` of `findChallenges`. A challenge that passes it went through
 * `recordDelivery` as delivered, which also gave it the `nubo_challenge_id` that `appChallengeOf`
 * takes for granted.
 */
export const IS_IN_APP = "status = 'PUBLISHED' AND nubo_delivery_status = 'delivered'";

export interface Participant {
  memberId: string;
  displayName: string;
  value: number;
}

interface Standings {
  /** The best first. */
  participants: Participant[];
  /**
   * Null until the challenge is settled. Once set, it outweighs the dates in `appChallengeOf` and
   * opens the way for `bringInWinners`.
   */
  settledAt: string | null;
}

/**
 * Shortens only the list that is shown; totals and winners are worked out from all participants.
 */
const TOP_COUNT = 10;

/**
 * Standings live as JSON in one setting per challenge. Without a row, the challenge reads as one
 * that nobody has joined and that isn't settled.
 */
export function standingsOf(store: Store, challengeId: string): Standings {
  const stored = store.get<{ value: string }>('SELECT value FROM _settings WHERE name = ?', `challenge:${challengeId}`);
  return stored ? JSON.parse(stored.value) : { participants: [], settledAt: null };
}

/**
 * Merges at the top level only: a passed `participants` replaces the whole list, while a key that
 * is left out keeps its stored value.
 */
export function saveStandings(store: Store, challengeId: string, changes: Partial<Standings>): void {
  const standings = { ...standingsOf(store, challengeId), ...changes };
  // Readers take the position in this list as the rank and don't sort again. Equal values keep the
  // order in which they were passed.
  standings.participants.sort((a, b) => b.value - a.value);
  store.saveSetting(`challenge:${challengeId}`, JSON.stringify(standings));
}

/** The app's answer to a published challenge. */
export function recordDelivery(store: Store, challengeId: string, outcome: 'delivered' | 'rejected'): void {
  store.update(gymChallenges, challengeId, {
    nubo_delivery_status: outcome,
    nubo_challenge_id: outcome === 'delivered' ? `app-${challengeId}` : null,
  });
}

export function appChallengeOf(store: Store, challenge: StoredChallenge, now: number): NuboChallenge {
  const { participants, settledAt } = standingsOf(store, challenge.id);
  // The comparison is strict, so at the very instant of `starts_at` a challenge is already active,
  // and at that of `ends_at` it is closed.
  const isAhead = (instant: string) => leerMarcaDeTiempo(instant)! > now;
  const phase = isAhead(challenge.starts_at) ? 'scheduled' : isAhead(challenge.ends_at) ? 'active' : 'closed';
  return {
    id: challenge.nubo_challenge_id!,
    externalChallengeId: challenge.id,
    title: challenge.title,
    startsAt: toIsoInstant(challenge.starts_at)!,
    status: settledAt ? 'settled' : phase,
    participantsCount: participants.length,
  };
}

const totalOf = (participants: readonly Participant[]) => participants.reduce((sum, { value }) => sum + value, 0);

export function leaderboardOf(store: Store, { id, kind, goal }: StoredChallenge): NuboLeaderboard {
  const { participants } = standingsOf(store, id);
  // Ranks are plain positions, so two members with the same value still get different ranks, such
  // as 1 and 2.
  const top = participants
    .slice(0, TOP_COUNT)
    .map(({ displayName, value }, index) => ({ rank: index + 1, displayName, avatarUrl: null, value }));
  if (kind === 'individual') return { available: true, kind, top, collective: null };
  // Counts everybody, not just the listed ones: 12 participants with 10 each give a `current` of
  // 120 and 12 contributors, though `top` holds 10 of them. `current` may exceed the goal.
  const progress = { current: totalOf(participants), goal, contributorsCount: participants.length };
  return { available: true, kind, top: [], collective: { ...progress, topContributors: top } };
}

/** Stores the winners of a settled challenge, once. Only those who reached the goal, alone or together, win. */
export function bringInWinners(store: Store, challenge: StoredChallenge) {
  const { participants, settledAt } = standingsOf(store, challenge.id);
  const stored = store.all('SELECT 1 FROM gym_challenge_winners WHERE challenge_id = ?', challenge.id).length;
  // Stored winners are counted whether or not they carry a deletion mark, and a single one is
  // enough to keep a second call from drawing new redemption codes.
  if (!settledAt || stored > 0) return { settled: stored > 0, winners: stored };
  // Stays 0 for other kinds, so that in the filter below each member's own value decides.
  const together = challenge.kind === 'collective' ? totalOf(participants) : 0;
  // With a goal of 100 and values of 60 and 50, a collective challenge has 110 together and both
  // are on the podium; an individual one has nobody there. The filter keeps the order, best first.
  const podium = participants.filter(({ value }) => Math.max(value, together) >= challenge.goal);
  // Drops prizes that have no taker: with two on the podium, a prize for rank 3 is not given. This
  // also keeps `podium[rank - 1]` within the list.
  const won = parsePrizes(challenge.prizes).filter(({ rank }) => rank <= podium.length);
  for (const { rank, label } of won)
    store.insert(gymChallengeWinners, {
      gym_id: challenge.gym_id,
      challenge_id: challenge.id,
      rank,
      external_member_id: podium[rank - 1]!.memberId,
      display_name: podium[rank - 1]!.displayName,
      prize: label,
      redemption_code: `RETO-${rank}${randomInt(10_000, 100_000)}`,
      settled_at: settledAt,
    });
  return { settled: true, winners: won.length };
}
