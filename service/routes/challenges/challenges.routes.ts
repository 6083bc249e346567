/** Challenges for members, and what the member app reports of them. */
import { z } from 'zod';
import { DAY_MS } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import {
  CHALLENGE_LIMITS,
  isUnderWay,
  mayHaveWinners,
  NO_LEADERBOARD,
  type NuboActiveChallenges,
  parsePrizes,
} from '@/common/rules/challenges/challenge-rules';
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import { appChallengeOf, bringInWinners, findChallenges, IS_IN_APP, leaderboardOf } from '../../books/challenge-app';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { type Call, route } from '../../core/routes';
import type { Row } from '../../core/rows';

const { TITLE_MAX, DESCRIPTION_MAX, GOAL_MAX, PRIZES_MAX, PRIZE_LABEL_MAX } = CHALLENGE_LIMITS;

/**
 * Ranks count from 1, and a property other than these two is refused.
 */
const prize = z.strictObject({ rank: z.int().min(1), label: z.string().min(1).max(PRIZE_LABEL_MAX) });

/**
 * Not strict, unlike a prize, because checkChallenge passes the whole row with its other columns.
 */
const limits = z.object({
  title: z.string().min(1).max(TITLE_MAX),
  description: z.string().max(DESCRIPTION_MAX).nullish(),
  goal: z.int().min(1).max(GOAL_MAX),
  prizes: z.array(prize).max(PRIZES_MAX).nullable(),
});

function checkChallenge(row: Row): void {
  // The row holds the prizes as JSON text. Without any, the text 'null' is parsed, and the limits
  // accept null.
  readBody({ ...row, prizes: JSON.parse(String(row.prizes ?? null)) }, limits);
  // An end equal to the start is refused too.
  if (compareInstants(String(row.ends_at), String(row.starts_at)) <= 0)
    throw new Refusal(400, 'El fin debe ser posterior al inicio.');
}

/** A published challenge waits for the member app to take it. */
const withDelivery = (row: Row): Row =>
  row.status === 'PUBLISHED' ? { ...row, nubo_delivery_status: 'pending' } : row;

/**
 * The one status that may follow each. A draft can't be cancelled directly, and nothing follows
 * CANCELLED.
 */
const NEXT_STATUS: Readonly<Record<string, string>> = { DRAFT: 'PUBLISHED', PUBLISHED: 'CANCELLED' };

function checkChange({ clock }: Call, changes: Row, current: Row): Row {
  // Just the values that really differ count, so sending the stored ones again succeeds even when
  // the challenge is cancelled or under way.
  const changed = Object.keys(changes).filter((column) => current[column] !== changes[column]);
  if (changed.length === 0) return changes;
  if (current.status === 'CANCELLED') throw new Refusal(409, 'El reto está cancelado: ya no se puede cambiar.');
  const state = { status: String(current.status), startsAt: String(current.starts_at) };
  // While it runs, the status may still change, which leaves cancelling possible.
  if (isUnderWay(state, clock.now()) && changed.some((column) => column !== 'status'))
    throw new Refusal(409, 'El reto ya empezó: ya no se puede editar.');
  // Checks the merged row: a new start alone must still lie before the stored end.
  checkChallenge({ ...current, ...changes });
  if ((changes.status ?? current.status) === current.status) return changes;
  if (changes.status !== NEXT_STATUS[String(current.status)])
    throw new Refusal(409, 'El reto no puede pasar a ese estado.');
  // Marks the delivery when a draft is published; a cancellation passes through unchanged.
  return withDelivery(changes);
}

function refusePendingPrizes({ store, clock, session }: Call, id: string): void {
  // Limited to the caller's gym. If nothing is found, the step with the winners is skipped.
  const [challenge] = findChallenges(store, 'id = ? AND gym_id = ?', id, session.gymId);
  const state = challenge && {
    status: challenge.status!,
    endsAt: challenge.ends_at,
    prizes: parsePrizes(challenge.prizes),
    nuboDeliveryStatus: challenge.nubo_delivery_status,
  };
  // The refusal below undoes it: the desk asks for the winners itself.
  if (state && mayHaveWinners(state, clock.now())) {
    // Has to run before the query below, which would otherwise miss winners that only the app
    // knows so far.
    const { settled } = bringInWinners(store, challenge);
    if (!settled && state.status === 'PUBLISHED')
      throw new Refusal(409, 'La app todavía no da a conocer a los ganadores de este reto.');
  }
  // A prize is pending while its winner is neither redeemed, voided nor deleted.
  const pending = store.get(
    `SELECT 1 FROM gym_challenge_winners
     WHERE challenge_id = ? AND redeemed_at IS NULL AND voided_at IS NULL AND deleted_at IS NULL`,
    id,
  );
  if (pending) throw new Refusal(409, 'Este reto tiene premios sin entregar.');
}

const LISTED_AFTER_END_MS = 30 * DAY_MS;

/**
 * A challenge that hasn't ended gives a negative difference and stays listed. One that ended on 1
 * March at noon is listed until 31 March at noon, that instant included.
 */
const inApp = ({ store, session, clock }: Call) =>
  findChallenges(store, `gym_id = ? AND ${IS_IN_APP}`, session.gymId).filter(
    ({ ends_at }) => clock.now() - leerMarcaDeTiempo(ends_at)! <= LISTED_AFTER_END_MS,
  );

export default [
  ...crudRoutes({
    path: '/gym-challenges',
    table: gymChallenges,
    rights: { create: 'challenges:create', update: 'challenges:update', delete: 'challenges:delete' },
    // The row is checked before it is marked, so a malformed challenge is never queued for the
    // app.
    beforeCreate(_call, row) {
      checkChallenge(row);
      return withDelivery(row);
    },
    beforeUpdate: checkChange,
    beforeDelete: refusePendingPrizes,
  }),

  route('GET /gym-challenges/nubo/active', 'challenges:read', (call): NuboActiveChallenges => ({
    available: true,
    generatedAt: call.clock.iso(),
    challenges: inApp(call).map((challenge) => appChallengeOf(call.store, challenge, call.clock.now())),
  })),

  route('GET /gym-challenges/nubo/leaderboard/:appId', 'challenges:read', (call) => {
    // Searching the same list keeps the gym and the 30 days in force here too. An id outside it
    // gets the empty answer, not an error.
    const challenge = inApp(call).find(({ nubo_challenge_id }) => nubo_challenge_id === call.params.appId);
    return challenge ? leaderboardOf(call.store, challenge) : NO_LEADERBOARD;
  }),
];
