/** Days given to a membership, taken from it, and given back. */
import { randomUUID } from 'node:crypto';
import { membershipAdjustmentsClient } from '@/features/members/adjustments/membership-adjustments-client';
import type { Turn } from '../gym';
import { press } from './press';

/** The operation's id makes it safe to press again. */
export async function giveDays({ gym, random }: Turn): Promise<void> {
  // Built once, outside the callback, so each call made by `press` carries the same operation id.
  const request = {
    operationId: randomUUID(),
    memberIds: [random.pick(gym.memberIds)],
    days: random.int(1, 5),
    reasonCode: 'COURTESY' as const,
  };
  await press(() => membershipAdjustmentsClient.apply(request));
}

/**
 * Takes 1 to 3 days, where `giveDays` gives 1 to 5. The operation id is fixed before the press
 * here as well.
 */
export async function takeDays({ gym, random }: Turn): Promise<void> {
  const request = {
    operationId: randomUUID(),
    memberId: random.pick(gym.memberIds),
    days: random.int(1, 3),
    reasonNote: 'Prestó su credencial',
  };
  await press(() => membershipAdjustmentsClient.applyPenalty(request));
}

/**
 * Offers only adjustments that are not yet reverted, whether they gave days or took them. Without
 * any it does nothing.
 */
export async function undoAdjustment({ desk, random }: Turn): Promise<void> {
  const known = await desk.rows<{ id: string }>(
    `SELECT id FROM membership_adjustments WHERE reverted_at IS NULL AND deleted_at IS NULL ORDER BY created_at, id`,
  );
  if (known.length > 0) await press(() => membershipAdjustmentsClient.revertOne(random.pick(known).id));
}
