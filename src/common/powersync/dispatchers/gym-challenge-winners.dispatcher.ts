/** Prizes: the server names the winners, the desk hands over what they won. */
import { gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import { reportEmptyPatch, sentInstant } from '../request-body';
import type { UploadOp } from '../upload-contract';
import { dispatcherFor, requireOpData } from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

/**
 * Warns and then resolves without sending anything, so an insert or deletion of a winner does not
 * fail as an upload.
 */
async function ignore({ op }: UploadOp): Promise<void> {
  console.warn(`[gym_challenge_winners] ${op} ignorado — la tabla solo acepta el canje (PATCH redeemed_at).`);
}

const gymChallengeWinnersDispatcher = dispatcherFor(gymChallengeWinners, {
  PUT: ignore,
  PATCH: async (op, deps) => {
    const { redeemed_at: redeemedAt, redeemed_by_user_id: userId } = requireOpData(op);
    // Without a redemption time there is no prize to hand over: a missing, null or empty value
    // sends no request and is only reported.
    if (typeof redeemedAt !== 'string' || redeemedAt === '') return reportEmptyPatch(op, deps);
    // Spreading `false` adds no key, so a null `redeemed_by_user_id` gives a body with
    // `redeemedAt` alone.
    const body = {
      redeemedAt: sentInstant(redeemedAt),
      ...(typeof userId === 'string' && { redeemedByUserId: userId }),
    };
    await sendUploadRequest(op, deps, 'POST', `${rowPath('/gym-challenges/winners', op)}/redeem`, body);
  },
  DELETE: ignore,
});

export default [gymChallengeWinnersDispatcher];
