/*
 * Exercises the store of visit entries on a fake clock: adding entries per sale, using them one by
 * one, the two-minute expiry and taking back those of a cancelled sale. The store is shared by all
 * tests here, so each one ends by stopping its timer and emptying the counts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '@/common/ui/feedback/toast';
import { useVisitCredits } from './public/visit-credits';

const credits = () => useVisitCredits.getState();

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // The timer was set on the fake clock, so it is cancelled before real timers return.
  credits().cancelExpirationTimer();
  useVisitCredits.setState({ credits: 0, paidBy: [], originalBatchSize: 0 });
  vi.useRealTimers();
});

test('a single entry waits; those of a group end two minutes after the first was used', () => {
  const warning = vi.spyOn(toast, 'warning').mockReturnValue('');
  credits().addCredits(1, 'b', 'v1');
  expect(credits().consumeCredit()).toBe(true);
  expect(credits().consumeCredit()).toBe(false);
  expect(credits().expiresAt).toBeNull();

  credits().addCredits(3, 'b', 'v3');
  credits().consumeCredit();
  // Two waits of 60 seconds reach the limit counted from the first use. Had the second use
  // restarted the countdown, the last entry would still be there.
  vi.advanceTimersByTime(60_000);
  credits().consumeCredit();
  vi.advanceTimersByTime(60_000);
  expect(credits()).toMatchObject({ credits: 0, expiresAt: null });
  expect(warning.mock.calls).toEqual([['Créditos de visita expirados', { description: '1 entrada no utilizada' }]]);
});

test('entries bought or given back meanwhile stop the countdown', () => {
  credits().addCredits(3, 'b', 'v3');
  credits().consumeCredit();
  // 3 - 1 + 1 = 3 entries, and even ten minutes later none has expired.
  credits().addCredits(1, 'b', 'v1');
  vi.advanceTimersByTime(600_000);
  expect(credits()).toMatchObject({ credits: 3, expiresAt: null });
});

test('entries left from an earlier sale never end by themselves', () => {
  credits().addCredits(1, 'b', 'early');
  credits().addCredits(2, 'b', 'late');
  credits().consumeCredit();
  credits().consumeCredit();
  expect(credits()).toMatchObject({ credits: 1, expiresAt: null });
});

// Entries of the latest sale are used first: after one use, two early and one late remain.
// Cancelling "late" then removes just that unused one, and an unknown sale removes nothing.
test.each([
  ['early', 0, ['late', 'late']],
  ['late', 0, ['early', 'early']],
  ['late', 1, ['early', 'early']],
  ['early', 3, []],
  ['late', 4, []],
  ['unknown', 1, ['early', 'early', 'late']],
])('cancelling the sale "%s" after %i uses leaves the entries of %j', (cancelled, uses, left) => {
  vi.spyOn(toast, 'info').mockReturnValue('');
  credits().addCredits(2, 'b', 'early');
  credits().addCredits(2, 'b', 'late');
  for (let use = 0; use < uses; use++) credits().consumeCredit();
  credits().takeBackCredits(cancelled);
  expect([credits().paidBy, credits().credits]).toEqual([left, left.length]);
});
