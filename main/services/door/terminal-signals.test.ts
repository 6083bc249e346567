/*
 * Feeds posts to the signal tracker under a fixed clock and reads back what it keeps for an
 * address: heartbeats, network drops and the mark of a clock that can't be believed. Each test
 * starts an empty tracker whose registry knows one terminal; other addresses are strangers.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { createTerminalSignals, UNREGISTERED_ADDRESSES_KEPT } from './terminal-signals';

const NOW = Date.parse('2026-03-09T18:00:00Z');
const DOOR = '192.168.1.64';

const start = () =>
  createTerminalSignals({ clock: { now: () => NOW } }, { registry: { list: async () => [{ ipAddress: DOOR }] } });

const drop = (at: number, serialNo?: number) => ({
  dateTime: new Date(at).toISOString(),
  AccessControllerEvent: { majorEventType: 2, subEventType: 39, serialNo },
});

it('counts a heartbeat once for the reported and once for the sending address', () => {
  const signals = start();
  signals.registrar({ eventType: 'heartBeat', ipAddress: '192.0.0.64' }, DOOR);
  signals.registrar({ eventType: 'heartBeat', ipAddress: DOOR }, DOOR, NOW + 5);
  expect(signals.consultar(DOOR)).toEqual({ ultimoAvisoAt: NOW + 5, latidos: 2, caidas: [], relojNoCreibleAt: null });
  expect(signals.consultar('192.0.0.64')?.latidos).toBe(1);
  expect(signals.consultar('192.168.1.65')).toBeNull();
});

it('keeps drops in time order, a resent one once, and none from a reset clock', () => {
  const signals = start();
  // Serial 7 comes twice and counts once. The two drops without a serial can't be told apart from
  // separate ones, so both stay.
  const events = [drop(NOW - 10, 7), drop(NOW - 10, 7), drop(NOW - 90), drop(NOW - 90), drop(Date.UTC(2010, 0))];
  for (const event of events) signals.registrar(event, DOOR);
  expect(signals.consultar(DOOR)).toMatchObject({ caidas: [NOW - 90, NOW - 90, NOW - 10], relojNoCreibleAt: NOW });

  for (let index = 0; index < 70; index++) signals.registrar(drop(NOW + index), DOOR);
  // 3 earlier drops and 70 new ones make 73. The oldest 9 go, which are those 3 and the first 6 of
  // the loop, so the list begins at `NOW + 6`.
  expect(signals.consultar(DOOR)?.caidas).toEqual(Array.from({ length: 64 }, (_, index) => NOW + 6 + index));
});

// The restart begins at 0 and ends at 10 s, so drops from -30 to 10 + 90 = 100 s are excused. One
// never ended is taken as 300 s long, which excuses up to 390 s.
it.each([
  { seconds: -30, closed: true, counted: false },
  { seconds: -31, closed: true, counted: true },
  { seconds: 100, closed: true, counted: false },
  { seconds: 101, closed: true, counted: true },
  { seconds: 390, closed: false, counted: false },
  { seconds: 391, closed: false, counted: true },
])('a drop $seconds s after a restart of ours (ended: $closed) counts: $counted', ({ seconds, closed, counted }) => {
  const signals = start();
  const startedAt = NOW - 600_000;
  const close = signals.iniciarReinicioProvocado(DOOR, startedAt);
  if (closed) close(startedAt + 10_000);
  expect(signals.consultar(DOOR)).toBeNull();
  signals.registrar(drop(startedAt + seconds * 1000), DOOR);
  expect(signals.consultar(DOOR)?.caidas).toHaveLength(counted ? 1 : 0);
});

it("forgets the longest silent of too many unknown addresses, never a terminal's", async () => {
  const signals = start();
  const strangers = Array.from({ length: UNREGISTERED_ADDRESSES_KEPT + 2 }, (_, index) => `10.0.${index}.1`);
  // The first stranger posts again at the end and so becomes the most recent; the two over the
  // limit are then the second and third.
  for (const address of [DOOR, ...strangers, '10.0.0.1']) signals.registrar({}, address);
  // The trimming waits for the registry, so it needs a turn to finish.
  await nextTurn();
  expect([DOOR, ...strangers].filter((address) => !signals.consultar(address))).toEqual(['10.0.1.1', '10.0.2.1']);
});
