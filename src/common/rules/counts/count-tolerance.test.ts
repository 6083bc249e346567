/*
 * Checks how a counted difference is judged by the limits in pieces and in money, and how a stored
 * policy is completed from the defaults, which also serve as the limits of the first table.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { COUNT_POLICY_DEFAULTS, normalizeCountPolicy } from './count-policy';
import { assessCountLine } from './count-tolerance';

/** Within one piece and 50 pesos. */
test.each([
  [10, 10, null, 'positive', null],
  [9, 10, 20, 'neutral', 20],
  [11, 10, 50, 'neutral', 50],
  [9, 10, 50.01, 'danger', 50.01],
  [8, 10, 10, 'danger', 20],
  [12, 10, 10, 'warning', 20],
  [9, 10, 0, 'danger', null],
  [11, 10, -3, 'warning', null],
  [9, 10, MASKED_AMOUNT, 'danger', MASKED_AMOUNT],
])('%i counted of %i at a cost of %j: %s', (counted, expected, cost, tone, valueImpact) => {
  // A cost of 0 or less counts as unknown, so even one piece of difference falls outside.
  const assessment = assessCountLine(counted, expected, cost, COUNT_POLICY_DEFAULTS);
  const requiresReason = tone === 'danger' || tone === 'warning';
  expect(assessment).toMatchObject({ differenceQty: counted - expected, tone, valueImpact, requiresReason });
});

test('a limit in pesos isn’t missed by a hair of the computer’s arithmetic', () => {
  // Five pieces are allowed, so money alone decides on the three missing: at 16.11 they come to
  // 48.33, too far above 48.3 for the rounding slack.
  const policy = { toleranceUnits: 5, toleranceValue: 48.3 };
  expect(assessCountLine(7, 10, 16.1, policy).withinTolerance).toBe(true);
  expect(assessCountLine(7, 10, 16.11, policy).withinTolerance).toBe(false);
});

test('the default stands in for every rule that is missing or unreadable', () => {
  expect(normalizeCountPolicy(null)).toEqual(COUNT_POLICY_DEFAULTS);
  expect(COUNT_POLICY_DEFAULTS).toMatchObject({
    cadenceDays: 7,
    toleranceUnits: 1,
    toleranceValue: 50,
    isEnabled: true,
  });
  // The text "14" becomes a number and 0 stays a real limit. An empty text must be caught before
  // conversion, since Number('') is 0.
  const stored = {
    cadenceDays: '14',
    toleranceUnits: 0,
    toleranceValue: null,
    starvationQuota: 'mucho',
    watchDays: '',
  };
  expect(normalizeCountPolicy(stored)).toEqual({ ...COUNT_POLICY_DEFAULTS, cadenceDays: 14, toleranceUnits: 0 });
  const readings = [0, '0', 'false', false, 2, 'true', 'sí', null].map(
    (isEnabled) => normalizeCountPolicy({ isEnabled }).isEnabled,
  );
  expect(readings).toEqual([false, false, false, false, true, true, true, true]);
});
