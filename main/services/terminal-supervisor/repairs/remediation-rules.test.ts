/*
 * Checks when an address repair is refused and when it goes ahead, at a fixed time. Both tables
 * override single facts of one base case that would be repaired as it stands, so a refusal can
 * only come from the override. Pairs of rows across the tables mark the limits.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { decideAddressRemediation, type RemediationFacts } from './remediation-rules';

/** Still 9 March in the gym. */
const now = Date.UTC(2026, 2, 10, 1);
/**
 * A streak of 3 is the least that confirms an absence; the row with 2 is refused.
 */
const ABSENT: RemediationFacts = {
  state: 'ABSENT',
  addressingType: 'static',
  flapping: false,
  downStreak: 3,
  connectionMode: 'direct',
  inferredDirect: false,
  memory: {},
  registeredIp: '192.0.0.64',
  now,
};
/**
 * 23 hours old, so it still refuses. One hour later, at 24, the same finding no longer does.
 */
const foundStatic = {
  lastRemediationOutcome: 'already-static',
  lastRemediationOutcomeAt: now - 23 * HOUR_MS,
  lastRemediatedIp: '192.0.0.64',
  lastRemediatedAddressingType: 'static',
} as const;

test.each<[Partial<RemediationFacts>, string]>([
  [{ state: 'ONLINE' }, 'no necesita arreglo'],
  [{ state: 'IP_CHANGED', addressingType: 'dynamic' }, 'no necesita arreglo'],
  [{ flapping: true }, 'el enlace está intermitente'],
  [{ downStreak: 2 }, 'ausencia sin confirmar (2/3 sondeos)'],
  [{ connectionMode: 'lan', inferredDirect: true }, 'registrado en la red del gimnasio'],
  [{ connectionMode: null }, 'no se pudo confirmar'],
  [{ memory: foundStatic }, 'ya encontró la dirección fija'],
  [{ memory: { lastRemediationAt: now - 599_999 } }, 'periodo de espera'],
  [{ memory: { remediationsToday: { day: '2026-03-10', count: 3 } } }, 'se agotaron los 3 intentos'],
])('%j is refused: %s', (facts, reason) => {
  expect(decideAddressRemediation({ ...ABSENT, ...facts })).toMatchObject({
    remediate: false,
    reason: expect.stringContaining(reason),
  });
});

// In the last row the cooldown ends at exactly 600,000 ms, and the three attempts belong to 9
// March while the UTC day is already the 10th, so the count starts at 0.
test.each<Partial<RemediationFacts>>([
  {},
  { connectionMode: null, inferredDirect: true },
  { state: 'ONLINE', addressingType: 'dynamic', downStreak: 0, memory: foundStatic },
  { state: 'NO_IP', flapping: true, downStreak: 1, memory: foundStatic },
  { registeredIp: '192.0.0.65', memory: foundStatic },
  { now: now + HOUR_MS, memory: foundStatic },
  { memory: { lastRemediationAt: now - 600_000, remediationsToday: { day: '2026-03-09', count: 3 } } },
])('%j is remediated', (facts) => {
  expect(decideAddressRemediation({ ...ABSENT, ...facts })).toMatchObject({ remediate: true, attemptsToday: 0 });
});
