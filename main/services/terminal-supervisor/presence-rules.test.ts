/*
 * Checks the rules for silence, probe times and flags with plain facts and a given time, so no
 * terminal, timer or mock is involved. The first table names the state of a silent terminal, and
 * the schedule cases vary one base situation. The flag cases replay a history through judge, which
 * passes the memory of each verdict to the next. Many rows sit right on a limit, so changing a <
 * to <= in the rules shows up here.
 */
import { describe, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { evaluarBanderas, FLAG_MEMORY_INITIAL, type FlapEdge } from './flag-rules';
import { classifyPresence } from './presence-rules';
import { probeInterval, probeSchedule, type ScheduleFacts } from './probe-schedule';

// The order of the checks matters: a discovery answer outranks linkDown, as the last row shows,
// and a missing activation outranks a missing address.
test.each([
  [null, true, 'LINK_DOWN'],
  [null, false, 'ABSENT'],
  [{ activated: false, respondedFrom: '0.0.0.0' }, false, 'NOT_ACTIVATED'],
  [{ activated: true, respondedFrom: '0.0.0.0' }, true, 'NO_IP'],
  [{ activated: true, respondedFrom: '' }, false, 'NO_IP'],
  [{ activated: true, respondedFrom: '192.168.2.201' }, false, 'OFF_SUBNET'],
  [{ activated: true, respondedFrom: '10.0.7.9' }, false, 'IP_CHANGED'],
  [{ activated: true, respondedFrom: '192.168.1.201' }, true, 'ABSENT'],
])('a silent terminal with the discovery answer %j and link down %s is %s', (sadp, linkDown, state) => {
  const localIPv4 = [
    { address: '192.168.1.10', netmask: '255.255.255.0' },
    { address: '10.0.0.2', netmask: '255.255.0.0' },
  ];
  expect(classifyPresence({ registeredIp: '192.168.1.201', sadp, localIPv4, linkDown })).toBe(state);
});

describe('the probe schedule', () => {
  const now = 100 * MINUTE_MS;
  // Due exactly now, with a post 10 s ago (limit 45 s) and a probe 2 minutes ago (limit 5), so the
  // posts put the probe off. Each row overrides just the facts that it tests.
  const posting = {
    now,
    nextProbeAt: now,
    online: true,
    ultimoAvisoAt: now - 10_000,
    ultimoSondeoAt: now - 2 * MINUTE_MS,
  };

  test.each<[string, Partial<ScheduleFacts>, object]>([
    ['posts put a due probe off', {}, { sondear: false, posponerHasta: now + 45_000 }],
    ['a probe that is not due is left as it is', { nextProbeAt: now + 1 }, { sondear: false }],
    ['never for five minutes', { ultimoSondeoAt: now - 5 * MINUTE_MS }, { sondear: true }],
    ['not by an old post', { ultimoAvisoAt: now - 45_000 }, { sondear: true }],
    ['not by a post in the future', { ultimoAvisoAt: now + 1 }, { sondear: true }],
    ['not for a terminal that is down', { online: false }, { sondear: true }],
    ['not when asked for by hand', { nextProbeAt: 0 }, { sondear: true }],
    ['not after the clock was set back', { ultimoSondeoAt: 2 * now, nextProbeAt: 2 * now + 45_000 }, { sondear: true }],
  ])('%s', (_, facts, decision) => {
    expect(probeSchedule({ ...posting, ...facts })).toEqual(decision);
  });

  test('failures back off, and an unstable link is probed once a minute', () => {
    // A streak of 9 runs past the four backoff steps and falls back to the last one, 45 s.
    expect([0, 1, 2, 3, 4, 9].map((streak) => probeInterval(streak, false) / 1000)).toEqual([45, 5, 10, 20, 45, 45]);
    expect([0, 1].map((streak) => probeInterval(streak, true))).toEqual([MINUTE_MS, MINUTE_MS]);
  });
});

describe('the flags', () => {
  /** Judges one history at several moments, keeping the memory between them. Times are minutes. */
  function judge(reachability: [number, boolean][], drops: number[] = []) {
    let memoria = FLAG_MEMORY_INITIAL;
    const edges: FlapEdge[] = reachability.map(([at, reachable]) => ({ at: at * MINUTE_MS, reachable }));
    // Ask for the moments in ascending order: the memory of a later one would otherwise judge an
    // earlier one.
    return (minute: number, isOnline = true) => {
      const now = minute * MINUTE_MS;
      const caidas = drops.map((at) => at * MINUTE_MS).filter((at) => at <= now);
      const flapEdges = edges.filter(({ at }) => at <= now);
      const verdict = evaluarBanderas({
        memoria,
        flapEdges,
        senales: { ultimoAvisoAt: now, latidos: 1, caidas },
        isOnline,
        now,
      });
      memoria = verdict.memoria;
      return verdict;
    };
  }

  test('three flips raise it; ten quiet minutes online lower it, and the same edges do not raise it again', () => {
    // The flips at 20, 21 and 22 make three, so the flag dates from 20. The last edge before the
    // quiet is at 23, which puts the end of ten quiet minutes at 33, not at 32.9. At 34 only the
    // new edge is counted.
    const at = judge([
      [0, true],
      [20, false],
      [21, true],
      [22, false],
      [23, true],
      [34, false],
    ]);
    expect(at(21).flapping).toBe(false);
    expect(at(22, false)).toMatchObject({
      flapping: true,
      since: 20 * MINUTE_MS,
      supervisor: { reachabilityFlips: 3 },
    });
    expect(at(32.9)).toMatchObject({ flapping: true, since: 20 * MINUTE_MS });
    expect(at(33).flapping).toBe(false);
    expect(at(34, false)).toMatchObject({ flapping: false, supervisor: { changes: 1 } });
  });

  test('changes between two faults are no flips, but eight of them raise it, and it stays while the terminal is down', () => {
    // Every edge is unreachable, so there are eight changes and no flip. At minute 60 the long
    // quiet doesn't lower the flag, because the terminal isn't online.
    const at = judge([1, 2, 3, 4, 5, 6, 7, 8].map((minute) => [minute, false]));
    expect(at(7, false).flapping).toBe(false);
    expect(at(8, false)).toMatchObject({ flapping: true, supervisor: { changes: 8, reachabilityFlips: 0 } });
    expect(at(60, false)).toMatchObject({ flapping: true, since: MINUTE_MS });
  });

  test('the third reported drop within the window raises it, once', () => {
    // At 21 three drops have been reported, but the one at minute 1 is too old to count. At 22 the
    // drops of 20, 21 and 22 make three.
    const at = judge([], [1, 20, 21, 22]);
    expect(at(21).flapping).toBe(false);
    expect(at(22)).toMatchObject({ flapping: true, since: 20 * MINUTE_MS, terminal: { drops: 3 } });
    expect([at(32).flapping, at(33).flapping]).toEqual([false, false]);
  });

  // Silence begins at exactly 90 s, and only for a terminal that is online and has sent at least
  // one heartbeat.
  test.each([
    [{ latidos: 1, isOnline: true, now: 90_000 }, 0],
    [{ latidos: 1, isOnline: true, now: 89_999 }, null],
    [{ latidos: 0, isOnline: true, now: 900_000 }, null],
    [{ latidos: 1, isOnline: false, now: 900_000 }, null],
  ])('after a last post at 0, %j is silent since %s', ({ latidos, ...given }, since) => {
    // The last post is at time 0, so the rule must test for null and not for a falsy time.
    const senales = { ultimoAvisoAt: 0, latidos, caidas: [] };
    expect(evaluarBanderas({ memoria: FLAG_MEMORY_INITIAL, flapEdges: [], senales, ...given }).eventsSilent.since).toBe(
      since,
    );
  });
});
