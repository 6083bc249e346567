/** Prizes of the gym's challenges, handed over at the counter. */
import { gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields } from '../../core/fields';
import { recordOf, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

const redemptionFields = fieldsOf(gymChallengeWinners, 'redeemedAt redeemedByUserId');

export default [
  route('POST /gym-challenges/winners/:id/redeem', 'any-staff', (call) => {
    const row = readFields(call.body, redemptionFields);
    if (!row.redeemed_at) throw new Refusal(400, ['redeemedAt should not be empty']);
    const winner = requireOwn(call, gymChallengeWinners, call.params.id!);
    if (winner.voided_at) throw new Refusal(409, 'El premio se anuló: ya no se entrega');
    // If two desks hand it over offline, the first upload wins.
    if (!winner.redeemed_at)
      call.store.update(gymChallengeWinners, winner.id, { redeemed_by_user_id: call.session.userId, ...row });
    return recordOf(gymChallengeWinners, call.store.find(gymChallengeWinners, winner.id)!);
  }),
];
