/** Once every queue is empty, the turnstile admits those who may enter, and nobody else. */
import { expect } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { wrongAtTheDoors } from '../../../service/testing/who-may-enter';
import { type Gym, ZONE } from '../gym';
import { COMPARISON_PAUSE_MS } from '../turnstile';

export async function expectTurnstile(gym: Gym): Promise<void> {
  const { store, service, branchId, shared, back, turnstile } = gym;
  for (let round = 0; round < 3; round++) {
    gym.passTime(COMPARISON_PAUSE_MS);
    service.followCalendar();
    await Promise.all([shared.settled(), back.settled()]);
    await turnstile.followClock();
    await turnstile.reconcile();
  }
  await Promise.all([shared.settled(), back.settled()]);
  expect(wrongAtTheDoors(store, [turnstile.door], { branchId, day: todayInZone(ZONE) })).toEqual([]);
}
