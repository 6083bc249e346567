/** What the desk and the backend both know of challenges: their limits, and the member app's view of them. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { parseJsonList } from '@/common/powersync/rows';
import type { ChallengeKind } from '@main/powersync/tables/enums';

export const CHALLENGE_LIMITS = {
  TITLE_MAX: 200,
  DESCRIPTION_MAX: 2000,
  GOAL_MAX: 1_000_000,
  PRIZES_MAX: 10,
  PRIZE_LABEL_MAX: 200,
  VOID_REASON_MIN: 3,
  VOID_REASON_MAX: 500,
} as const;

export interface ChallengePrize {
  rank: number;
  label: string;
}

/** A stored list that can't be read counts as no prizes. */
export const parsePrizes = parseJsonList<ChallengePrize>;

export const hasPassed = (instant: string, now: number): boolean => (leerMarcaDeTiempo(instant) ?? Infinity) <= now;

interface ChallengeState {
  status: string;
  startsAt: string;
  endsAt: string;
  prizes: readonly ChallengePrize[];
  nuboDeliveryStatus: string | null;
}

/** Its members already play by its terms. */
export const isUnderWay = ({ status, startsAt }: Pick<ChallengeState, 'status' | 'startsAt'>, now: number): boolean =>
  status === 'PUBLISHED' && hasPassed(startsAt, now);

/** The member app may know winners that the gym hasn't brought in. Deleted before, their prizes would be lost. */
export const mayHaveWinners = (challenge: Omit<ChallengeState, 'startsAt'>, now: number): boolean =>
  challenge.status !== 'DRAFT' &&
  challenge.nuboDeliveryStatus === 'delivered' &&
  challenge.prizes.length > 0 &&
  hasPassed(challenge.endsAt, now);

export interface NuboChallenge {
  /** The app's own id. */
  id: string;
  externalChallengeId: string | null;
  title: string;
  startsAt: string;
  /** "scheduled", "closed" (ended), "settled" (winners fixed), or anything else while it runs. */
  status: string;
  participantsCount: number;
}

export interface NuboActiveChallenges {
  available: boolean;
  generatedAt: string | null;
  challenges: NuboChallenge[];
}

export interface LeaderboardEntry {
  rank: number;
  displayName: string;
  avatarUrl: string | null;
  value: number;
}

export interface NuboLeaderboard {
  available: boolean;
  kind: ChallengeKind | null;
  top: LeaderboardEntry[];
  collective: { current: number; goal: number; contributorsCount: number; topContributors: LeaderboardEntry[] } | null;
}

export const NO_LEADERBOARD: NuboLeaderboard = { available: false, kind: null, top: [], collective: null };
