/*
 * Checks the countdown of visit credits on fake timers: when it starts, what it takes away and
 * what stops it. The store is shared by the tests, so it is put back after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '@/common/ui/feedback/toast';
import { useVisitCredits } from './visit-credits';

const credits = () => useVisitCredits.getState();

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Must precede the return to real timers, as the pending timeout is a fake one.
  credits().cancelExpirationTimer();
  useVisitCredits.setState({ credits: 0, originalBatchSize: 0 });
  vi.useRealTimers();
});

test('a single entry waits; those of a group end two minutes after the first was used', () => {
  const warning = vi.spyOn(toast, 'warning').mockReturnValue('');
  credits().addCredits(1, 'b');
  expect(credits().consumeCredit()).toBe(true);
  expect(credits().consumeCredit()).toBe(false);
  expect(credits().expiresAt).toBeNull();

  // Using one of 3 starts the countdown; a second goes at 60 seconds, so one expires at 120.
  credits().addCredits(3, 'b');
  credits().consumeCredit();
  vi.advanceTimersByTime(60_000);
  credits().consumeCredit();
  vi.advanceTimersByTime(60_000);
  expect(credits()).toMatchObject({ credits: 0, expiresAt: null });
  expect(warning.mock.calls).toEqual([['Créditos de visita expirados', { description: '1 entrada no utilizada' }]]);
});

test('entries bought or given back meanwhile stop the countdown', () => {
  credits().addCredits(3, 'b');
  credits().consumeCredit();
  credits().addCredits(1, 'b');
  // 3 - 1 + 1 leaves 3, even after ten minutes.
  vi.advanceTimersByTime(600_000);
  expect(credits()).toMatchObject({ credits: 3, expiresAt: null });
});
