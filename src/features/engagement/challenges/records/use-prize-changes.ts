/** Bringing in a challenge's winners, and handing out or voiding their prizes. */
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { readRow } from '@/common/replica/read-rows';
import { isChanged } from '@/common/replica/synced-outcome';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { writeFailureOf } from '@/common/replica/write-locally';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient, signedInUserId } from '@/common/session/session';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { gymChallengeWinners } from '@main/powersync/tables/engagement.tables';

const NOT_AVAILABLE = 'Este premio ya no está disponible en esta caja.';

/**
 * Gives the words of the refusal, or null if the prize can be handed out. redeemPrize asks twice:
 * before its update, and again when that update touched no row. A read that fails counts as a
 * missing winner, so the answer is a refusal and not an exception.
 */
async function whyNotRedeemable(winnerId: string): Promise<string | null> {
  const winner = await readRow(
    'SELECT redeemed_at, voided_at FROM gym_challenge_winners WHERE id = ? AND deleted_at IS NULL',
    [winnerId],
  ).catch(() => null);
  if (!winner) return NOT_AVAILABLE;
  // Redemption is looked at before voiding, so a row that carries both marks is reported as handed
  // out.
  if (winner.redeemed_at) return 'Este premio ya se entregó (quizá en otra caja).';
  return winner.voided_at ? 'Este premio fue anulado y no se puede entregar.' : null;
}

/**
 * Writes to the local replica, so a prize can be handed out without waiting for the server. The
 * first check exists for its precise message; the conditions of the update are what decide.
 */
async function redeemPrize(winnerId: string): Promise<ResultEnvelope<null>> {
  const refusal = await whyNotRedeemable(winnerId);
  if (refusal) return refusedResult(refusal);
  const now = new Date().toISOString();
  const adapter = await getPowerSyncAdapter();
  // The conditions are repeated inside the statement, so testing and marking are one step. If a
  // sync sets redeemed_at after the check above, this matches 0 rows and the first redemption
  // keeps its time and user.
  const answer = await adapter.execute(
    `UPDATE gym_challenge_winners SET redeemed_at = ?, redeemed_by_user_id = ?, updated_at = ?
     WHERE id = ? AND redeemed_at IS NULL AND voided_at IS NULL`,
    [now, signedInUserId(), now, winnerId],
  );
  // Has to come before the row count, because a failed answer has no data to read it from.
  if (!answer.success) return writeFailureOf(answer.error, 'Failed to redeem the prize');
  // Another desk's redemption or a void arrived between the read and the update.
  if (answer.data.rowsAffected === 0) return refusedResult((await whyNotRedeemable(winnerId)) ?? NOT_AVAILABLE);
  return okResult(null);
}

export const useRedeemChallengePrize = () =>
  useLocalWrite({ write: redeemPrize, failure: 'No se pudo registrar la entrega del premio.' });

const challenges = createApiClient('/gym-challenges');

interface WinnersSync {
  settled: boolean;
  winners: number;
}

/** The winners themselves arrive by sync. */
export const useSyncChallengeWinners = (onSuccess: (answer: WinnersSync) => void) =>
  useServerAction({
    // Sent without a body, since the path names the challenge. The key goes along with the
    // request, so that a repeat can be recognised as the same one.
    send: (id: string, key) =>
      restCall<WinnersSync>(challenges, 'post', pathOf(id, '/sync-winners'), undefined, 'Failed to sync winners', key),
    failure: 'No se pudieron consultar los ganadores.',
    mayHaveHappened: 'los ganadores lleguen en un momento',
    onSuccess,
  });

export const useVoidChallengePrize = () =>
  useServerAction({
    // Unlike a redemption, voiding is a request to the server, and it needs a reason. For a winner
    // 'w1' the path is /winners/w1/void below the client's base. The last argument ties the
    // request to that winner's row in the replica.
    send: ({ winnerId, reason }: { winnerId: string; reason: string }, key) =>
      restCall(
        challenges,
        'post',
        `/winners${pathOf(winnerId, '/void')}`,
        { reason },
        'Failed to void the prize',
        key,
        isChanged(gymChallengeWinners, winnerId),
      ),
    failure: 'No se pudo anular el premio.',
    mayHaveHappened: 'el premio sí se haya anulado',
  });
