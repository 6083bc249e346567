/*
 * Runs the supervisor against simulated terminals and checks the three things it repairs by
 * itself: the event host, the clock and the address. Each test starts its own supervision, adds a
 * terminal, spoils something on it or queues a fault for its next request, and then lets `run`
 * move time forward through the passes. The outcome is read from the terminal's state, the audit
 * records and the requests it received. In the address tests provisioning is mostly a mock that
 * the test answers, so they check when an attempt starts and what its result changes, not the
 * provisioning itself.
 */
import { describe, expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import type { ProvisionResult } from '@main/bridge/types/terminal-network.types';
import { DESK_ADDRESS } from '../../../../service/devices/adapters';
import type { SimulatedTerminal } from '../../../../service/devices/terminal/simulated-terminal';
import { SECOND, startSupervision } from '../testing/supervision';

/**
 * The call must match in full, method included, so reads and writes of one path are counted apart.
 */
const callsTo = (terminal: SimulatedTerminal, call: string) =>
  terminal.requests.filter((request) => request.call === call).length;

describe('the event host', () => {
  test.each([{ ipAddress: '192.168.1.20' }, { portNo: 80 }, { url: '/other' }, { parameterFormatType: 'XML' }])(
    'with %j is repaired once',
    async (wrong) => {
      const { add, run, audited } = await startSupervision();
      const { terminal } = await add();
      // A copy, because the next line changes the host in place; the original object would be
      // compared with itself.
      const right = { ...terminal.state.eventHost };
      Object.assign(terminal.state.eventHost, wrong);
      // Long enough for more than one probe, so a single audit entry also shows that the later
      // probes found nothing left to repair.
      await run(2 * MINUTE_MS);
      expect(terminal.state.eventHost).toEqual(right);
      expect(audited('EVENT_HOST_REPAIRED')).toMatchObject([{ previous: wrong, verified: true }]);
    },
  );

  test('is the address on the terminal’s own cable, and never one that is not this computer’s', async () => {
    const { addDirect, run, network, audited } = await startSupervision();
    const { terminal } = await addDirect();
    // Only the first probe gets the loopback answer; after that the spy falls through to the real
    // method.
    vi.spyOn(network, 'probeLocalAddress').mockResolvedValueOnce({ localAddress: '127.0.0.1', elapsedMs: 1 });
    await run(15 * SECOND);
    // The unverified address isn't written: the host keeps the one it had until a later probe
    // learns the address on the direct cable.
    expect(terminal.state.eventHost.ipAddress).toBe(DESK_ADDRESS);
    expect(audited('HOST_IP_UNVERIFIED')).toMatchObject([{ groundTruthIp: '127.0.0.1' }]);
    await run(MINUTE_MS);
    expect(terminal.state.eventHost.ipAddress).toBe('192.0.0.10');
  });
});

describe('the clock', () => {
  test('is checked when the terminal returns, and otherwise every twenty minutes', async () => {
    const { add, run, audited } = await startSupervision();
    // 29 seconds of drift are tolerated, while the 40 seconds set below are repaired once a check
    // sees them.
    const { terminal } = await add({ clockOffsetMs: 29 * SECOND });
    await run(MINUTE_MS);
    terminal.set({ clockOffsetMs: 40 * SECOND });
    // This run ends at minute 20 and the next at minute 22, on either side of the routine check
    // that finds the drift.
    await run(19 * MINUTE_MS);
    expect(audited('CLOCK_REPAIRED')).toEqual([]);
    await run(2 * MINUTE_MS);
    expect(audited('CLOCK_REPAIRED')).toMatchObject([{ driftMs: 40 * SECOND }]);

    terminal.set({ on: false, clockOffsetMs: -90 * MINUTE_MS });
    await run(MINUTE_MS);
    // The return alone has the clock checked: one minute is far short of the twenty that the
    // routine would take.
    terminal.set({ on: true });
    await run(MINUTE_MS);
    expect(terminal.state.clockOffsetMs).toBe(0);
  });

  test.each([
    ['America/Tijuana', -480],
    [null, 60],
  ])('in another zone is rewritten only once the gym’s zone was read (%s)', async (zone, utcOffsetMinutes) => {
    // With a zone, the terminal's offset goes from 60 to -480 minutes, eight hours behind UTC.
    // With null it keeps its 60, although the clock itself is right in both cases.
    const { add, run } = await startSupervision({ zone });
    const { terminal } = await add({ utcOffsetMinutes: 60 });
    await run(15 * SECOND);
    expect(terminal.state).toMatchObject({ utcOffsetMinutes, clockOffsetMs: 0 });
  });

  test('is left alone while this computer’s own clock cannot be right', async () => {
    const { add, run } = await startSupervision({ now: '2010-01-01T12:00:00Z' });
    const { terminal } = await add({ clockOffsetMs: 16 * 365 * DAY_MS });
    await run(2 * MINUTE_MS);
    // Neither a read nor a write of the time is sent, even though the terminal is sixteen years
    // ahead of this computer.
    expect(terminal.requests.filter(({ call }) => call.endsWith('System/time'))).toEqual([]);
  });

  test('that was lost in a short power cut is set within a minute, although the terminal keeps posting', async () => {
    const { add, run, heartbeat, clock } = await startSupervision();
    const { terminal } = await add();
    // Posts put off the ordinary probes for minutes, so the repair below has to come sooner than
    // that schedule would bring it.
    const posting = { every: 30 * SECOND, act: () => heartbeat(terminal) };
    await run(90 * SECOND, posting);
    // The offset is relative to the current time, so this puts the terminal's clock at 1 January
    // 2000.
    terminal.set({ clockOffsetMs: Date.UTC(2000, 0, 1) - clock.now() });
    await run(MINUTE_MS, posting);
    expect(terminal.state.clockOffsetMs).toBe(0);
  });

  test('that keeps resetting is repaired at longer and longer intervals', async () => {
    const { add, run, heartbeat, secondsOf, clock } = await startSupervision();
    const { terminal } = await add();
    await run(MINUTE_MS);
    // The clock is lost again every 45 seconds, so each repair is undone before the next check and
    // only the growing wait limits their number.
    await run(18 * MINUTE_MS, {
      every: 45 * SECOND,
      act() {
        terminal.set({ clockOffsetMs: Date.UTC(2000, 0, 1) - clock.now() });
        heartbeat(terminal);
      },
    });
    // The first gap is measured from second 60, when the resets begin. Repairs at seconds 150,
    // 285, 555 and 1050 give 90, 135, 270 and 495 seconds, or the minutes expected below.
    const minutesApart = secondsOf('CLOCK_REPAIRED').map((at, index, all) => (at - (all[index - 1] ?? 60)) / 60);
    // Each at the first probe after 1, 2, 4 and 8 minutes.
    expect(minutesApart).toEqual([1.5, 2.25, 4.5, 8.25]);
  });

  test('that cannot be read is tried again three times, then left to the routine', async () => {
    const { add, run, secondsOf } = await startSupervision();
    const { terminal } = await add();
    await run(15 * SECOND);
    // Set after the first probe has read the clock normally; 99 lost answers outlast the half
    // hour, so no later read succeeds.
    terminal.next({ match: 'System/time', times: 99, loseAnswer: true });
    await run(30 * MINUTE_MS);
    // The retries are 135 seconds apart, three probes of 45 seconds. The last error comes 1215
    // seconds after the third retry, at the first probe past the twenty minutes of the routine.
    expect(secondsOf('CLOCK_ERROR')).toEqual([60, 195, 330, 465, 1680]);
  });
});

describe('the address', () => {
  // The message only has to be present, so it repeats the outcome.
  const result = (outcome: ProvisionResult['outcome']): ProvisionResult => ({ outcome, message: outcome });

  test('an attempt counts while it runs, and its result reaches the record that later probes wrote to', async () => {
    const { addDirect, run, provision, registry, supervisor, audited } = await startSupervision();
    const { terminal, id } = await addDirect({ dhcp: true, lease: '192.0.0.64' });
    let finish!: (result: ProvisionResult) => void;
    // The attempt stays open until the test calls `finish`, so several probes pass while it runs.
    provision.mockReturnValue(new Promise((resolve) => (finish = resolve)));
    await run(2 * MINUTE_MS);
    // One call in two minutes of probes: an attempt under way already keeps the next from
    // starting.
    expect(provision.mock.calls).toEqual([[{ deviceId: id }]]);
    expect(audited('REMEDIATION_START')).toMatchObject([
      { attempt: 1, reason: expect.stringContaining('enlace dedicado') },
    ]);

    // Taken before the result arrives, to show below that 'static' comes from the attempt's
    // outcome and not from another read of the terminal.
    const addressReads = callsTo(terminal, 'GET System/Network/interfaces/1/ipAddress');
    finish(result('converted-to-static'));
    await run(15 * SECOND);
    expect(supervisor.getSnapshot()).toMatchObject([{ addressingType: 'static' }]);
    expect(callsTo(terminal, 'GET System/Network/interfaces/1/ipAddress')).toBe(addressReads);
    // The terminal was added without a connection mode; the successful attempt records it.
    expect((await registry.getById(id))?.connectionMode).toBe('direct');
  });

  test('a connection mode that was recorded during the attempt stays', async () => {
    const { addDirect, run, provision, registry, audited } = await startSupervision();
    const { id } = await addDirect({ dhcp: true, lease: '192.0.0.64' });
    let finish!: (result: ProvisionResult) => void;
    provision.mockReturnValue(new Promise((resolve) => (finish = resolve)));
    await run(15 * SECOND);
    // The result that arrives next would record 'direct'; a mode that somebody stored meanwhile
    // must win.
    await registry.update(id, { connectionMode: 'lan' });
    finish(result('leased-and-fixed'));
    await run(SECOND);
    expect(audited('REMEDIATION_RESULT')).toHaveLength(1);
    expect((await registry.getById(id))?.connectionMode).toBe('lan');
  });

  test.each([{ deletedAt: '2026-01-09T15:00:00Z' }, { isActive: false }, { connectionMode: 'lan' as const }])(
    'no attempt starts after %j during the probe',
    async (change) => {
      const { addDirect, run, provision, registry } = await startSupervision();
      const { terminal, id } = await addDirect({ dhcp: true, lease: '192.0.0.64' }, { connectionMode: 'direct' });
      // The registry changes while the terminal is handling the probe's first request. The probe
      // still holds the old record, so the registry has to be asked again before an attempt.
      terminal.next({ match: 'deviceInfo', before: () => registry.update(id, change) });
      await run(MINUTE_MS);
      expect(provision).not.toHaveBeenCalled();
    },
  );

  test('attempts that fail or throw are ten minutes apart, and three in a UTC day', async () => {
    // The start is 45 minutes before midnight UTC, so the run crosses into a new day.
    const { addDirect, run, provision, secondsOf, audited } = await startSupervision({ now: '2026-01-09T23:15:00Z' });
    await addDirect({ dhcp: true });
    // The first attempt throws and the rest end in a failed outcome; both kinds use up the day's
    // count.
    provision.mockRejectedValueOnce(new Error('no key')).mockResolvedValue(result('lease-not-applied'));
    await run(50 * MINUTE_MS);
    // After the third attempt at minute 21 the daily limit holds, not the wait. The fourth comes
    // at minute 45, when the UTC day turns, and is numbered 1 again.
    expect(secondsOf('REMEDIATION_START').map((at) => Math.floor(at / 60))).toEqual([0, 10, 21, 45]);
    expect(audited('REMEDIATION_START')).toMatchObject([1, 2, 3, 1].map((attempt) => ({ attempt })));
    expect(audited('REMEDIATION_ERROR')).toMatchObject([{ error: 'no key' }]);
  });

  test('an attempt that found the address fixed is refunded and not repeated, until the address is lost', async () => {
    const { addDirect, run, provision, audited } = await startSupervision();
    // The registered mode matters: without one, an 'already-static' outcome would count, since the
    // attempt could still have changed the registry.
    const { terminal } = await addDirect({}, { connectionMode: 'direct' });
    provision.mockResolvedValueOnce(result('already-static')).mockResolvedValue(result('lease-not-applied'));
    await run(15 * SECOND);
    // A refused password leaves the terminal ABSENT, which after three such probes is cause for
    // the attempt that finds the address fixed.
    terminal.set({ password: 'another' });
    await run(5 * MINUTE_MS);
    // The address is lost within ten minutes of the first attempt. Only because that one was
    // refunded does the wait not block the second, which is numbered 1 too.
    terminal.set({ dhcp: true });
    await run(MINUTE_MS);
    expect(audited('REMEDIATION_START')).toMatchObject([
      { presenceState: 'ABSENT', attempt: 1 },
      { presenceState: 'NO_IP', attempt: 1 },
    ]);
  });

  test('without the adapters’ details, the gym’s network does not pass for a direct cable', async () => {
    const { add, run, provision, simulated, audited } = await startSupervision();
    // Without a profile of the adapters nothing suggests a direct cable, and with no mode
    // registered either, the decision must be to refuse.
    simulated.set({ adapterQueryFails: true });
    await add({ on: false });
    await run(2 * MINUTE_MS);
    expect(provision).not.toHaveBeenCalled();
    // Earlier skips may give other reasons, such as an absence not confirmed yet, so only the last
    // one is checked.
    expect(audited('REMEDIATION_SKIPPED').at(-1)).toMatchObject({
      reason: expect.stringContaining('no se pudo confirmar'),
    });
  });
});
