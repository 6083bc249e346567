/** Once every queue is empty, the turnstile admits those who may enter, and nobody else. */
import { setTimeout as pause } from 'node:timers/promises';
import { expect } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { wrongAtTheDoors } from '../../../service/testing/who-may-enter';
import { type Gym, ZONE } from '../gym';
import { COMPARISON_PAUSE_MS } from '../turnstile';

/** Each compares once. What the terminal refused is tried again later. */
const MAX_ROUNDS = 12;

export async function expectTurnstile(gym: Gym): Promise<void> {
  const { store, service, branchId, shared, back, turnstile } = gym;
  let wrong: string[] = [];
  for (let round = 0; round < MAX_ROUNDS; round++) {
    gym.passTime(COMPARISON_PAUSE_MS);
    service.followCalendar();
    await Promise.all([shared.settled(), back.settled()]);
    await turnstile.followClock();
    await turnstile.reconcile();
    // A comparison may have been running already, with which nobody waits.
    await pause(20);
    await Promise.all([shared.settled(), back.settled()]);
    wrong = wrongAtTheDoors(store, [turnstile.door], { branchId, day: todayInZone(ZONE) });
    if (round >= 2 && wrong.length === 0) break;
  }
  expect(wrong).toEqual([]);
}
