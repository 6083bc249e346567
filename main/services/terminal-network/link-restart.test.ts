/*
 * Checks the restart of a terminal's adapter through the same request that the program answers,
 * except in the last test, which builds the restart itself to record its signals. A held prompt
 * and a simulated clock show how long the guards last, and the list of prompts shows whether a
 * restart was attempted.
 */
import { expect, test, vi } from 'vitest';
import { SPARE_ADAPTER } from '../../../service/devices/adapters';
import { createHostProfile } from './host-profile';
import { createLinkRestart } from './link-restart';
import { openNetworkDesk } from './testing/network-desk';

const RESTART = 'db:access-control:restart-terminal-link';
const IN_PROGRESS = { error: { code: 'RESTART_IN_PROGRESS' } };

async function openDirectCable() {
  const desk = await openNetworkDesk();
  const { network } = desk;
  desk.prepareSpareAdapter();
  const terminal = await network.addTerminal({ pluggedInto: SPARE_ADAPTER, ipAddress: '192.0.0.64' });
  const deviceId = await desk.register('192.0.0.64');

  /** Starts a restart and waits until its prompt is open. */
  async function openPrompt() {
    // Two promises work against each other: the first resolves when the simulated prompt opens,
    // and the second keeps it open until the test calls answerPrompt.
    let answerPrompt!: () => void;
    const answered = new Promise<void>((resolve) => (answerPrompt = resolve));
    const isOpen = new Promise<void>((resolve) => network.set({ atPrompt: () => (resolve(), answered) }));
    // Not awaited, because the answer comes only after the prompt is answered or the time limit
    // passes.
    const answer = desk.ask(RESTART, deviceId);
    await isOpen;
    // Wrapped in an object, since an async function that returned the promise itself would wait
    // for it.
    return { answer, answerPrompt };
  }
  return { ...desk, terminal, deviceId, openPrompt };
}

test('an adapter that lost its link is restarted, and the answer shows the terminal back', async () => {
  const { network, get, deviceId } = await openDirectCable();
  network.changeAdapter(SPARE_ADAPTER, { hung: true });
  expect(await get(RESTART, deviceId)).toMatchObject({
    ok: true,
    cancelled: false,
    linkUp: true,
    interfaceAlias: SPARE_ADAPTER,
    presence: { deviceId, state: 'ONLINE' },
  });
});

test('a declined prompt and a cable that is out are answers, not errors', async () => {
  const { network, get, deviceId, terminal } = await openDirectCable();
  terminal.set({ pluggedInto: null });
  network.set({ declinesPrompts: true });
  // A declined restart takes the last snapshot instead of a new check, and that has no entry for
  // this terminal yet.
  expect(await get(RESTART, deviceId)).toMatchObject({ ok: false, cancelled: true, linkUp: false, presence: null });
  network.set({ declinesPrompts: false });
  expect(await get(RESTART, deviceId)).toMatchObject({ ok: true, linkUp: false, presence: { state: 'LINK_DOWN' } });
});

// The last two rows share an address. With the adapters' details unread, nothing would show that
// its adapter carries the internet, so that refusal comes before the choice of an adapter.
test.each([
  ['RECORD_NOT_FOUND', null, false],
  ['NOT_FOUND', '10.0.0.5', false],
  ['INTERNET_NIC', '192.168.1.201', false],
  ['RESTART_TERMINAL_LINK_ERROR', '192.168.1.201', true],
])('%s for a terminal at %s (adapters unknown: %s) restarts nothing', async (code, address, adapterQueryFails) => {
  const { network, ask, register } = await openNetworkDesk();
  network.set({ adapterQueryFails });
  expect(await ask(RESTART, address ? await register(address) : 'gone')).toMatchObject({ error: { code } });
  expect(network.prompts).toEqual([]);
});

test('one restart at a time for an adapter, whichever of its terminals asks', async () => {
  const { network, ask, register, deviceId, openPrompt } = await openDirectCable();
  // An inactive terminal that did not ask is not among the affected ones, so only the guard on the
  // adapter can refuse it. The active one is stopped earlier, by its own id.
  const inactive = await register('192.0.0.65', { isActive: false });
  const { answer, answerPrompt } = await openPrompt();
  expect(await ask(RESTART, deviceId)).toMatchObject(IN_PROGRESS);
  expect(await ask(RESTART, inactive)).toMatchObject(IN_PROGRESS);
  answerPrompt();
  await answer;
  expect(network.prompts).toHaveLength(1);
  expect((await ask(RESTART, inactive)).success).toBe(true);
});

test('a prompt left open is answered after 2 minutes and holds its guards for 5, but never those of the next', async () => {
  const { ask, clock, audit, deviceId, openPrompt } = await openDirectCable();
  const forgotten = await openPrompt();
  await clock.advance(120_000);
  expect(await forgotten.answer).toMatchObject({ error: { message: expect.stringContaining('tardó demasiado') } });
  // 120,000 + 179,999 = 299,999 ms since the prompt opened, one short of the release.
  await clock.advance(179_999);
  expect(await ask(RESTART, deviceId)).toMatchObject(IN_PROGRESS);

  await clock.advance(1);
  const next = await openPrompt();
  // The first prompt ends while the second is open. Its guards were already released, so this must
  // not release them again.
  forgotten.answerPrompt();
  // The audit entry shows that the late run has ended, without which the next check could pass too
  // early.
  await vi.waitFor(() => expect(audit.map(({ action }) => action)).toContain('ELEVATION_RUN_RESULT'));
  expect(await ask(RESTART, deviceId)).toMatchObject(IN_PROGRESS);
  next.answerPrompt();
  await next.answer;
});

test('the drop that a restart causes is announced for every active terminal on that adapter', async () => {
  const { context, network, services, register, deviceId } = await openDirectCable();
  await register('192.0.0.65');
  await register('192.0.0.66', { isActive: false });
  await register('192.168.1.201');
  const log: string[] = [];
  network.set({ atPrompt: (action) => log.push(action) });
  const iniciarReinicioProvocado = (address: string) => {
    log.push(`start ${address}`);
    return () => void log.push(`end ${address}`);
  };
  await createLinkRestart(context, {
    ...services,
    profile: createHostProfile(context, services.elevation),
    signals: { iniciarReinicioProvocado },
    supervisor: { runNow: async () => [], getSnapshot: () => [] },
  })(deviceId);
  expect(log).toEqual(['start 192.0.0.64', 'start 192.0.0.65', 'restart-nic', 'end 192.0.0.64', 'end 192.0.0.65']);
});
