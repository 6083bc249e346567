/** Prizes of the gym's challenges: brought in from the member app, and handed over at the counter or voided. */
import { z } from 'zod';
import { compareInstants } from '@/common/days/timestamps';
import { CHALLENGE_LIMITS } from '@/common/rules/challenges/challenge-rules';
import { gymChallenges, gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import { bringInWinners, findChallenges } from '../../books/challenge-app';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields, requireOnly } from '../../core/fields';
import { changeRow, recordOf, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

/**
 * The two fields a redemption may carry. Voiding has its own body, and the columns it writes
 * cannot be set through here.
 */
const redemptionFields = fieldsOf(gymChallengeWinners, 'redeemedAt redeemedByUserId');

const voidBody = z.strictObject({
  reason: z.string().trim().min(CHALLENGE_LIMITS.VOID_REASON_MIN).max(CHALLENGE_LIMITS.VOID_REASON_MAX),
});

export default [
  route('POST /gym-challenges/:id/sync-winners', 'challenges:update', (call) => {
    requireOnly(call.body);
    const { id } = requireOwn(call, gymChallenges, call.params.id!);
    return bringInWinners(call.store, findChallenges(call.store, 'id = ?', id)[0]!);
  }),

  route('POST /gym-challenges/winners/:id/redeem', 'any-staff', (call) => {
    const row = readFields(call.body, redemptionFields);
    // Reading the fields does not make the time compulsory, so a missing or null value is stopped
    // here, before the prize is looked up.
    if (!row.redeemed_at) throw new Refusal(400, ['redeemedAt should not be empty']);
    const winner = requireOwn(call, gymChallengeWinners, call.params.id!);
    if (winner.voided_at) throw new Refusal(409, 'El premio se anuló: ya no se entrega');
    // The row is spread last: the session's user is recorded as the one who handed it over unless
    // the body names another.
    if (!winner.redeemed_at)
      return changeRow(call, gymChallengeWinners, winner.id, { redeemed_by_user_id: call.session.userId, ...row });
    // The same redemption may come again under a new key. Another one means that two desks handed the prize over.
    if (compareInstants(String(winner.redeemed_at), String(row.redeemed_at)) !== 0)
      throw new Refusal(409, 'Este premio ya se había entregado en otra caja.');
    return recordOf(gymChallengeWinners, winner);
  }),

  route('POST /gym-challenges/winners/:id/void', 'challenges:admin', (call) => {
    // The reason is trimmed before its length is checked, so blanks do not help it reach the
    // minimum.
    const { reason } = readBody(call.body, voidBody);
    const winner = requireOwn(call, gymChallengeWinners, call.params.id!);
    // Together with the check of voided_at in the redeem route, this keeps a prize from being both
    // handed over and voided. Unlike a repeated redemption, a repeated void is refused.
    if (winner.redeemed_at) throw new Refusal(409, 'Este premio ya se entregó: no se puede anular.');
    if (winner.voided_at) throw new Refusal(409, 'Este premio ya estaba anulado.');
    // The time of voiding comes from the call's clock, whereas a redemption brings its own time in
    // the body.
    const voided = { voided_at: call.clock.iso(), voided_by_user_id: call.session.userId, void_reason: reason };
    return changeRow(call, gymChallengeWinners, winner.id, voided);
  }),
];
