/*
 * Pins how a last count is read against the default policy: a count of 1 April falls due on 8
 * April, stays merely late for two days and turns overdue on the third. The second test covers the
 * two early exits, in which there is no due day to measure from.
 */
import { expect, test } from 'vitest';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import { computeCountCadence } from './count-cadence';

const last = { lastCountedOnLocal: '2026-04-01', lastCountedByName: 'Ana Ruiz', policy: COUNT_POLICY_DEFAULTS };

// The rows sit on both sides of each change of status. Having 1 day next to 2 or 3 also checks the
// Spanish singular.
test.each([
  ['2026-04-05', 'ON_TRACK', 'neutral', 'Al día. El próximo conteo toca en 3 días'],
  ['2026-04-07', 'ON_TRACK', 'neutral', 'Al día. El próximo conteo toca en 1 día'],
  ['2026-04-08', 'DUE_TODAY', 'warning', 'Hoy toca conteo'],
  ['2026-04-09', 'DUE', 'warning', 'El conteo lleva 1 día de retraso'],
  ['2026-04-10', 'DUE', 'warning', 'El conteo lleva 2 días de retraso'],
  ['2026-04-11', 'OVERDUE', 'danger', 'El conteo lleva 3 días de retraso'],
])('on %s a count of 1 April is %s', (todayLocal, status, tone, headline) => {
  expect(computeCountCadence({ ...last, todayLocal })).toMatchObject({
    status,
    tone,
    headline,
    nextDueOn: '2026-04-08',
  });
});

test('without a count, or with periodic counts switched off, no day is due', () => {
  const todayLocal = '2026-04-20';
  const noDays = { nextDueOn: null, daysOverdue: null, daysSinceLastCount: null };
  expect(computeCountCadence({ ...last, lastCountedOnLocal: null, todayLocal })).toMatchObject({
    status: 'NEVER_COUNTED',
    ...noDays,
  });
  // Switching counts off hides the three day figures, but not who counted last and when.
  const policy = { ...COUNT_POLICY_DEFAULTS, isEnabled: false };
  expect(computeCountCadence({ ...last, todayLocal, policy })).toMatchObject({
    status: 'DISABLED',
    lastCountedOn: '2026-04-01',
    lastCountedByName: 'Ana Ruiz',
    ...noDays,
  });
});
