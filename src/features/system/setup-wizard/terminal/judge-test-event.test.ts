/*
 * Three tables check the rules of the live test: the verdict on one event, the diagnosis drawn
 * from a run of events, and the text of a backlog. Each row overrides only the fields under test
 * on the event that fingerEvent builds. With the fixed times, an event that is 24 s late happened
 * at 96,000, inside the grace that starts at 95,000, while one 30 s late happened at 90,000 and is
 * ignored.
 */
import { expect, test } from 'vitest';
import type { RawAccessEvent } from '@main/bridge/types/door.types';
import {
  accumulateTestEvidence,
  diagnoseEventBacklog,
  formatBacklog,
  judgeTestEvent,
  NO_EVIDENCE,
} from './judge-test-event';
import { fingerEvent, TERMINAL_IP } from './testing/finger-event';

/** Twenty seconds into the test. */
const TIMES = { iniciadaEn: 100_000, ahora: 120_000 };
const DOOR = { subEventType: 21, employeeNo: null };

test.each<[string, Partial<RawAccessEvent>, string | null]>([
  ['a finger 5 s late', { backlogMs: 5000 }, 'success'],
  ['a finger 6 s late', { backlogMs: 6000 }, 'stale'],
  ['a refused finger', { subEventType: 39, employeeNo: null }, 'success'],
  ['a finger from 4 s before the start', { backlogMs: 24_000 }, 'stale'],
  ['a finger from 10 s before the start', { backlogMs: 30_000 }, null],
  ['a finger at another terminal', { deviceIp: '192.168.1.77' }, null],
  ['a finger that names no terminal', { deviceIp: null }, 'success'],
  ['a finger without a believable time', { timeSource: 'reception' }, null],
  ['the lock opening', DOOR, null],
  ['an unlisted code with a person', { subEventType: 999 }, 'success'],
  ['an unlisted code without one', { subEventType: 999, employeeNo: null }, null],
])('%s', (_, event, verdict) => {
  expect(judgeTestEvent(fingerEvent(event), TERMINAL_IP, TIMES)).toBe(verdict);
});

// The last timed event decides: 45 s followed by 30 s is not 'atrasado', because the limit itself
// doesn't exceed the limit. An untimed event after a timed one doesn't turn the diagnosis into
// 'reloj'.
test.each<[Partial<RawAccessEvent>[], object]>([
  [[{ deviceIp: '192.168.1.77' }], { kind: 'nada' }],
  [[DOOR], { kind: 'sin-dedo' }],
  [[{ timeSource: 'reception' }], { kind: 'reloj' }],
  [[DOOR, { timeSource: 'reception' }], { kind: 'sin-dedo' }],
  [[{ backlogMs: 45_000 }, { timeSource: 'reception' }], { kind: 'atrasado', atrasoMs: 45_000 }],
  [[{ backlogMs: 45_000 }, { backlogMs: 30_000 }], { kind: 'sin-dedo' }],
])('the diagnosis after %j', (events, diagnosis) => {
  const evidence = events.reduce(
    (known, event) => accumulateTestEvidence(known, fingerEvent(event), TERMINAL_IP),
    NO_EVIDENCE,
  );
  expect(diagnoseEventBacklog(evidence)).toEqual(diagnosis);
});

// Seconds are rounded before the unit is chosen: 119,400 ms gives 119 and stays in seconds, while
// 150 s is 2.5 minutes and rounds up to 3.
test.each([
  [-500, '0 s'],
  [119_400, '119 s'],
  [150_000, '3 min'],
])('a backlog of %i ms reads %s', (milliseconds, text) => {
  expect(formatBacklog(milliseconds)).toBe(text);
});
