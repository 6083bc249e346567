/*
 * Runs the supervisor over simulated terminals and checks when it probes, what it concludes and
 * what it tells the windows. Each test adds terminals, changes them or the registry, and lets
 * `run` carry time through the passes, or asks for one at once with `runNow`. The results are read
 * from the snapshot, the pushes, the audit records and the seconds at which each terminal was
 * probed. Exact times matter: the first pass comes at second 8 and later ones at multiples of 15,
 * so a probe that falls due in between waits for the next pass.
 */
import { describe, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { GYM_ADAPTER, SPARE_ADAPTER } from '../../../service/devices/adapters';
import type { TerminalState } from '../../../service/devices/terminal/terminal-state';
import { checkTerminal } from '../health/device-checks';
import { readTerminalFacts } from './terminal-facts';
import { SECOND, startSupervision } from './testing/supervision';

/**
 * Only `isRunning` is given; the cast spares the test the rest of the status.
 */
const EVENT_SERVER = { getStatus: () => ({ isRunning: true }) as never };

describe('the passes', () => {
  test('a healthy terminal is probed every 45 s from the first pass on, and pushed only once', async () => {
    const { add, run, supervisor, probesOf, pushes, audited, registry, clock } = await startSupervision();
    const { terminal, id } = await add();
    // The other tests never call this and their passes run all the same, so here it is an extra
    // start. The probe times below show that it adds no second series of passes.
    supervisor.start();
    await run(7 * SECOND);
    expect(supervisor.getSnapshot()).toEqual([]);

    await run(3 * MINUTE_MS - 7 * SECOND);
    // The probe at second 8 is due again at 53, which the pass at 60 serves; from there the steps
    // are exactly 45 seconds.
    expect(probesOf(id)).toEqual([8, 60, 105, 150]);
    // Four probes but one push, since the later ones found nothing new.
    expect(pushes()).toMatchObject([{ presence: { state: 'ONLINE', addressingType: 'static', sadp: null } }]);
    expect(audited('STATE_CHANGED')).toMatchObject([{ from: '(inicial)', to: 'ONLINE' }]);
    expect(await registry.getById(id)).toMatchObject({
      macAddress: '02-00-00-00-01-01',
      lastConnectedAt: new Date(clock.now() - 30 * SECOND).toISOString(),
    });
    // No request but reads: the upkeep of a healthy terminal changes nothing on it.
    expect(terminal.requests.filter(({ call }) => !call.startsWith('GET'))).toEqual([]);
  });

  test('posts spare a terminal its probes for five minutes at most, and never one asked for by hand', async () => {
    const { add, run, supervisor, probesOf, heartbeat } = await startSupervision();
    const { terminal, id } = await add();
    await run(6 * MINUTE_MS, { every: 30 * SECOND, act: () => heartbeat(terminal) });
    // Posts every 30 seconds hold back the probes that would have come at 60, 105 and so on, but
    // not without limit.
    expect(probesOf(id)).toEqual([8, 330]);

    // The last post is still fresh, so the terminal would pass for online if a check by hand
    // relied on posts.
    terminal.set({ on: false });
    expect(await supervisor.runNow()).toMatchObject([{ state: 'ABSENT' }]);
  });

  test('a terminal that is off is probed less and less; its return is told to every listener', async () => {
    const { add, run, supervisor, probesOf, pushes, audited } = await startSupervision();
    const { terminal, id } = await add();
    const listener = vi.fn();
    // Registered first on purpose: its rejection must not keep the second listener from being
    // called.
    supervisor.onReconnected(() => Promise.reject(new Error('broken')));
    supervisor.onReconnected(listener);
    await run(15 * SECOND);
    // Kept to show that an absence doesn't overwrite the time when the terminal was last online.
    const { lastOnlineAt } = supervisor.getSnapshot()[0]!;

    terminal.set({ on: false });
    await run(165 * SECOND);
    // The loss is found at second 60. The waits after it are 15, 15, 30 and 45 seconds: quick at
    // first to confirm the absence, then longer.
    expect(probesOf(id)).toEqual([8, 60, 75, 90, 120, 165]);
    expect(supervisor.getSnapshot()).toMatchObject([{ state: 'ABSENT', lastOnlineAt, addressingType: 'static' }]);

    terminal.set({ on: true });
    await run(2 * MINUTE_MS);
    expect(pushes().map(({ presence }) => presence.state)).toEqual(['ONLINE', 'ABSENT', 'ONLINE']);
    // One call although ONLINE was pushed twice: the first sight of a terminal is not a return.
    expect(listener.mock.calls).toEqual([[id]]);
    expect(audited('RECONNECT_LISTENER_ERROR')).toEqual([{ deviceId: id, error: 'broken' }]);
  });

  test('a deactivated terminal leaves with one push', async () => {
    const { add, run, supervisor, pushes, registry } = await startSupervision();
    const [first, second] = [await add(), await add()];
    await run(15 * SECOND);
    await registry.update(first.id, { isActive: false });
    await run(MINUTE_MS);
    // The first two pushes are the terminals' initial ones. A full minute adds just one, so the
    // removal isn't repeated at later passes.
    expect(pushes().slice(2)).toMatchObject([{ removed: true, presence: { deviceId: first.id } }]);
    expect(supervisor.getSnapshot()).toMatchObject([{ deviceId: second.id }]);
  });

  test('an edit is probed at the next pass and reaches the windows, whatever the terminal posts', async () => {
    const { add, run, pushes, registry, heartbeat } = await startSupervision();
    const { terminal, id } = await add();
    await run(15 * SECOND);
    await registry.update(id, { name: 'Salida' });
    // A post before each pass would normally spare the terminal its probe; the edit has to
    // outweigh that.
    await run(15 * SECOND, { every: 15 * SECOND, act: () => heartbeat(terminal) });
    // The state is the same as before, so the new name alone is reason enough for a push.
    expect(pushes().slice(1)).toMatchObject([{ presence: { state: 'ONLINE', deviceName: 'Salida' } }]);
  });

  test('a terminal that is deleted before its turn in the pass is left alone', async () => {
    const { add, run, registry, pushes } = await startSupervision();
    const [first, second] = [await add(), await add()];
    // The second terminal is deleted while the first is being probed, after the pass has begun. It
    // must be looked up again when its turn comes.
    first.terminal.next({ match: 'deviceInfo', before: () => registry.softDelete(second.id) });
    await run(MINUTE_MS);
    // Not one request, so the deletion is noticed before the probe and not after it.
    expect(second.terminal.requests).toEqual([]);
    expect(pushes()).toMatchObject([{ presence: { deviceId: first.id } }]);
  });

  test('a record that gets another address during its probe does not take the MAC of the old one', async () => {
    const { add, run, registry, simulated } = await startSupervision();
    const { terminal, id } = await add();
    const other = await simulated.addTerminal();
    // The old terminal still answers this probe and reports its own MAC, ending in 01, but the
    // record now points to the other one.
    terminal.next({ match: 'deviceInfo', before: () => registry.update(id, { ipAddress: other.address! }) });
    await run(15 * SECOND);
    // The mismatch of addresses kept the old MAC out, and the next pass stored that of the
    // terminal at the new address. Once stored, a wrong MAC would not be replaced.
    expect((await registry.getById(id))?.macAddress).toBe('02-00-00-00-01-02');
  });

  test('a probe that fails keeps neither the next terminal nor the next pass from running', async () => {
    const { add, run, supervisor, audited, registry } = await startSupervision();
    const [first, second] = [await add(), await add()];
    // The terminal has answered by then and only the later read of its event host is lost, so the
    // probe throws instead of reporting silence.
    first.terminal.next({ match: 'httpHosts', loseAnswer: true });
    await run(8 * SECOND);
    expect(audited('DEVICE_ERROR')).toMatchObject([{ deviceId: first.id }]);
    // The failed probe leaves no record, so only the second terminal shows up until a later pass
    // reaches the first.
    expect(supervisor.getSnapshot()).toMatchObject([{ deviceId: second.id }]);

    // Fails once, before any terminal is reached, so the whole pass is lost and not a single
    // probe.
    vi.spyOn(registry, 'list').mockRejectedValueOnce(new Error('locked'));
    await run(7 * SECOND);
    expect(audited('PASS_ERROR')).toEqual([{ error: 'locked' }]);
    await run(15 * SECOND);
    expect(supervisor.getSnapshot()).toHaveLength(2);
  });

  test('a re-check asked for during a probe has the next pass probe that terminal again', async () => {
    const { add, run, supervisor, probesOf } = await startSupervision();
    const { terminal, id } = await add();
    await run(15 * SECOND);
    // The request arrives while this terminal's probe is already under way, so its answer may be
    // older than the question.
    terminal.next({ match: 'deviceInfo', before: () => supervisor.runNow() });
    await run(90 * SECOND);
    // The normal next probe would be at 105. The pass at 75 takes the terminal again, and the one
    // after that falls due at 120, beyond the end of the run.
    expect(probesOf(id)).toEqual([8, 60, 75]);
  });

  test('passes never overlap, and one that ends after the stop leaves nothing behind', async () => {
    const { add, run, supervisor, probesOf, pushes } = await startSupervision();
    const { terminal, id } = await add();
    let during: unknown;
    terminal.next({
      match: 'deviceInfo',
      // The pass waits for this hook, so a `runNow` that waited for the pass to end would never
      // return.
      async before() {
        during = await supervisor.runNow();
        supervisor.stop();
      },
    });
    await run(2 * MINUTE_MS);
    // In order: `runNow` got an empty snapshot instead of a second pass, the only probe was the
    // one under way, and its finding was neither pushed nor kept after the stop.
    expect([during, probesOf(id), pushes(), supervisor.getSnapshot()]).toEqual([[], [8], [], []]);
  });
});

describe('why a terminal does not answer', () => {
  // Each row is a change made to a healthy terminal and the part of the presence it must lead to.
  // The rows differ in what discovery still hears: nothing from a terminal that is off, but an
  // answer from one that merely refuses the password.
  test.each<[Partial<TerminalState>, object]>([
    [{ on: false }, { state: 'ABSENT', sadp: null, dedicatedNicAlias: null }],
    [{ password: 'another' }, { state: 'ABSENT', credentialsRefused: true, sadp: { respondedFrom: '192.168.1.201' } }],
    [{ activated: false }, { state: 'NOT_ACTIVATED' }],
    [{ dhcp: true }, { state: 'IP_CHANGED', registeredIp: '192.168.1.201' }],
    [{ ipAddress: '192.0.0.64' }, { state: 'OFF_SUBNET' }],
    [{ dhcp: true, pluggedInto: SPARE_ADAPTER }, { state: 'NO_IP' }],
  ])('%j', async (change, presence) => {
    const { add, run, supervisor, registry, provision } = await startSupervision();
    const { terminal, id } = await add();
    await run(15 * SECOND);
    terminal.set(change);
    // Long enough for an absence to be confirmed, so the missing attempts below are due to the
    // refusal and not to a lack of probes.
    await run(3 * MINUTE_MS);
    expect(supervisor.getSnapshot()).toMatchObject([presence]);
    // The supervisor reports where a terminal answers from, but doesn't take that address into the
    // registry by itself.
    expect((await registry.getById(id))?.ipAddress).toBe('192.168.1.201');
    expect(provision).not.toHaveBeenCalled();
  });

  test('a terminal whose stored password cannot be opened needs it typed again, unless it is off', async () => {
    const { add, run, supervisor, registry, audited } = await startSupervision();
    const { terminal, id } = await add();
    const { password } = terminal.device;
    // A pending move is stored as well. Without a usable password the probe takes the branch that
    // doesn't try to follow it.
    const sentTo = { ipAddress: '192.168.1.230', serialNumber: 'any', connectionMode: 'lan' } as const;
    await registry.update(id, { password: '00:00', sentTo });
    await run(15 * SECOND);
    expect(supervisor.getSnapshot()).toMatchObject([{ state: 'ABSENT', credentialsRefused: true }]);
    expect(audited('DEVICE_ERROR')[0]).toMatchObject({ error: expect.stringContaining('Vuelve a escribirla') });
    // Follows the finding through to the health check, whose text must speak of the password and
    // not of an absent terminal.
    expect(checkTerminal(await readTerminalFacts(registry, EVENT_SERVER, supervisor))).toMatchObject({
      level: 'error',
      detail: expect.stringContaining('Contraseña rechazada: '),
    });

    // Nothing answers at the address now, so there is no ground left for blaming the password.
    terminal.set({ on: false });
    await run(MINUTE_MS);
    // The property must be missing altogether, not just false.
    expect(supervisor.getSnapshot()[0]).not.toHaveProperty('credentialsRefused');

    terminal.set({ on: true });
    // The original stored value goes back in. As an edit it also brings the probe forward to the
    // next pass.
    await registry.update(id, { password });
    await run(15 * SECOND);
    expect(supervisor.getSnapshot()).toMatchObject([{ state: 'ONLINE' }]);
  });

  test('a terminal that changes its address again is reported with the new one', async () => {
    const { add, run, pushes } = await startSupervision();
    const { terminal } = await add();
    // The first address is the one it already has, so the first round gives the ONLINE push, which
    // carries no discovery answer.
    for (const ipAddress of ['192.168.1.201', '192.168.1.50', '192.168.1.51']) {
      terminal.set({ ipAddress });
      await run(MINUTE_MS);
    }
    // Both moves are the same kind of finding, so the second is pushed only because the reported
    // address differs.
    expect(pushes().map(({ presence }) => presence.sadp?.respondedFrom)).toEqual([
      undefined,
      '192.168.1.50',
      '192.168.1.51',
    ]);
  });

  test('a terminal whose move ended unseen is found at the address it was given, and no other one there', async () => {
    const { add, run, supervisor, registry, simulated } = await startSupervision();
    const { terminal, id } = await add();
    const { serialNumber } = terminal.state;
    // Records the move as sent but not confirmed, with the serial number that whoever answers
    // there must have.
    await registry.update(id, { sentTo: { ipAddress: '192.168.1.230', serialNumber, connectionMode: 'lan' } });
    // Another terminal occupies the target address; its serial number differs, so the record must
    // not follow.
    const other = await simulated.addTerminal({ ipAddress: '192.168.1.230' });
    terminal.set({ on: false });
    await run(15 * SECOND);
    expect(await registry.getById(id)).toMatchObject({ ipAddress: '192.168.1.201' });

    // The impostor goes and the real terminal appears at the address, which is the case that must
    // be followed.
    other.set({ on: false });
    terminal.set({ on: true, ipAddress: '192.168.1.230' });
    await run(MINUTE_MS);
    // The address and the connection mode are both taken over from the pending move.
    expect(await registry.getById(id)).toMatchObject({ ipAddress: '192.168.1.230', connectionMode: 'lan' });
    expect(supervisor.getSnapshot()).toMatchObject([{ state: 'ONLINE', registeredIp: '192.168.1.230' }]);
  });

  test('a lost link is seen at once despite the cached adapters, and only for the terminal on that cable', async () => {
    const { add, addDirect, run, supervisor, network, discoveries } = await startSupervision();
    const [onGym, direct] = [await add(), await addDirect()];
    await run(59 * SECOND);
    // Fills the cache one second before the next pass, while both links are still up. A probe that
    // trusted it would miss the lost link.
    await network.hostNetworkProfile();
    for (const { terminal } of [onGym, direct]) terminal.set({ pluggedInto: null });
    await run(SECOND);
    // Both terminals lost their cable, but only the direct one takes down an adapter of this
    // computer. The other is simply absent.
    expect(supervisor.getSnapshot()).toMatchObject([
      { state: 'ABSENT', linkDown: false },
      { state: 'LINK_DOWN', linkNicAlias: SPARE_ADAPTER, dedicatedNicAlias: SPARE_ADAPTER },
    ]);
    // Two silent terminals in one pass share a single discovery.
    expect(discoveries).toHaveBeenCalledTimes(1);
  });

  test('a MAC is taken from the discovery only when one terminal alone reports the address', async () => {
    const { add, run, simulated, registry } = await startSupervision();
    const { id } = await add({ activated: false });
    // A second terminal reports the same address, so neither answer can be tied to the record.
    const twin = await simulated.addTerminal({ activated: false, ipAddress: '192.168.1.201' });
    await run(15 * SECOND);
    expect((await registry.getById(id))?.macAddress).toBeNull();
    // With the twin off, one answer remains for the address and its MAC can be stored.
    twin.set({ on: false });
    await run(15 * SECOND);
    expect((await registry.getById(id))?.macAddress).toBe('02-00-00-00-01-01');
  });
});

describe('the flags', () => {
  test('reported drops raise the flag between probes; new counts wait for the minute; it ends after ten quiet ones', async () => {
    const { add, run, pushes, audited, reportDrop, supervisor, registry } = await startSupervision();
    const { terminal } = await add();
    const dropsPushed = () => pushes().map(({ presence }) => presence.flapEvidence?.terminalReportedDrops);
    await run(15 * SECOND);
    // All three are reported after the probe at second 8 and before the one due at 60, so the push
    // at 30 can't come from a probe.
    for (let drop = 0; drop < 3; drop++) reportDrop(terminal);
    await run(15 * SECOND);
    expect(dropsPushed()).toEqual([undefined, 3]);
    expect(checkTerminal(await readTerminalFacts(registry, EVENT_SERVER, supervisor))).toMatchObject({
      level: 'warn',
      detail: expect.stringContaining('el terminal reportó 3 caídas de red en los últimos 15 minutos'),
    });

    reportDrop(terminal);
    // The last push was at second 30. At 75 the fourth drop is still held back, and the pass at 90
    // sends it, one minute after the previous push.
    await run(45 * SECOND);
    expect(dropsPushed()).toEqual([undefined, 3]);
    await run(15 * SECOND);
    expect(dropsPushed()).toEqual([undefined, 3, 4]);

    await run(12 * MINUTE_MS);
    expect(dropsPushed()).toEqual([undefined, 3, 4, undefined]);
    expect(audited('FLAP_DETECTED')).toMatchObject([{ fuente: 'terminal', terminalReportedDrops: 3 }]);
    // Ten minutes without a drop plus one pass of 15 seconds.
    expect(audited('FLAP_CLEARED')).toMatchObject([{ durationMs: 615 * SECOND }]);
  });

  test('a cable that keeps coming loose is named also while it holds', async () => {
    const { addDirect, supervisor } = await startSupervision();
    const { terminal } = await addDirect();
    // The first step sets the initial state and isn't a flip; the other three go online, away and
    // online again, which makes the 3 expected below.
    for (const pluggedInto of [null, SPARE_ADAPTER, GYM_ADAPTER, SPARE_ADAPTER]) {
      terminal.set({ pluggedInto });
      await supervisor.runNow();
    }
    // The link is up by now, so the adapter's name has to come from what was remembered while it
    // was down.
    expect(supervisor.getSnapshot()).toMatchObject([
      { state: 'ONLINE', flapping: true, flapEvidence: { reachabilityFlips: 3, nicAlias: SPARE_ADAPTER } },
    ]);
  });

  test('a terminal that answers but stops posting is silent until its next post', async () => {
    const { add, run, pushes, heartbeat, audited, clock } = await startSupervision();
    const { terminal } = await add();
    await run(15 * SECOND);
    heartbeat(terminal);
    // The silence must be dated from this last post, not from the moment it was noticed.
    const lastPost = new Date(clock.now()).toISOString();
    // Probes go on succeeding in this time, so the terminal stays online and only its posts are
    // missing.
    await run(5 * MINUTE_MS);
    heartbeat(terminal);
    await run(15 * SECOND);
    // The second push adds the start of the silence and the third drops it, after a single new
    // post.
    expect(pushes().map(({ presence }) => presence.eventsSilentSince)).toEqual([undefined, lastPost, undefined]);
    // The resumption names the same start as the silence, so the two entries can be matched.
    expect([audited('EVENTS_SILENT'), audited('EVENTS_RESUMED')]).toMatchObject([
      [{ since: lastPost }],
      [{ since: lastPost }],
    ]);
  });
});
