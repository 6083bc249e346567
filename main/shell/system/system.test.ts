/*
 * Tests the answers of the system handlers (signing windows, clock diagnosis, theme, elevation) on
 * a fake shell, without opening a real window. fakeShell keeps the open windows and their shared
 * session in one state object, which the tests read to see what a request left behind. Requests go
 * in through ask or sign and come back as result envelopes. To cause a failure, a test replaces
 * state.load or state.fetch before it sends the request, because the shell looks both up at the
 * moment of the call.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestContext } from '@main/services/access/testing/test-context';
import { createElevationService } from '@main/services/elevation/elevation.service';
import type { DesktopShell, SandboxedWindow, SandboxedWindowEvents } from '../../../platform/port';
import { createWindowRequests } from '../testing/window-requests';
import { registerSystemHandlers } from './register-system-handlers';

const SIGNING = 'https://firma.example';
const LINK = `${SIGNING}/sign#token`;

/** Fake signing windows: they close asynchronously, and share one stored session. */
function fakeShell({ isPackaged = true } = {}) {
  type Listener = (...args: any[]) => void;
  const state = {
    open: [] as { address: string; emit(event: keyof SandboxedWindowEvents, ...args: unknown[]): void }[],
    session: [] as string[],
    load: async (_address: string): Promise<void> => {},
    fetch: async (_address: string) => ({ status: 200 }),
  };
  const shell = {
    app: { isPackaged } as DesktopShell['app'],
    // Looks the function up on each call, so a test can still replace state.fetch after the
    // handlers are registered.
    fetch: (address: string) => state.fetch(address),
    async clearSandboxedSession() {
      // The session is emptied one microtask after the call, so code that doesn't wait for the
      // promise may still see the old entries.
      await Promise.resolve();
      state.session = [];
    },
    async openSandboxedWindow() {
      await Promise.resolve();
      const listeners: [string, Listener][] = [];
      const entry = {
        address: '',
        emit(event: string, ...args: unknown[]) {
          // The entry leaves the list before the listeners run, so a 'closed' listener no longer
          // finds its own window among the open ones.
          if (event === 'closed') state.open = state.open.filter((other) => other !== entry);
          for (const [name, listener] of listeners) if (name === event) listener(...args);
        },
      };
      state.open.push(entry);
      const window = {
        isDestroyed: false,
        // The returned unsubscribe function does nothing: a listener stays registered for as long
        // as the fake window exists.
        on: (event: string, listener: Listener) => (listeners.push([event, listener]), () => {}),
        async load(address: string) {
          entry.address = address;
          // The cookie is stored before the load settles, so a page that fails or hangs also
          // leaves its trace in the session.
          state.session.push(`cookie of ${address}`);
          await state.load(address);
        },
        destroy() {
          window.isDestroyed = true;
          // isDestroyed turns true at once, but 'closed' comes in a later task, after one more
          // write to the session. Clearing the session without waiting for 'closed' would leave
          // these last words to the next window.
          setTimeout(() => {
            state.session.push(`last words of ${entry.address}`);
            entry.emit('closed');
          });
        },
      };
      return window as unknown as SandboxedWindow;
    },
  };
  const { requests, ask } = createWindowRequests();
  registerSystemHandlers(requests, shell, createElevationService(createTestContext().context));
  return { state, ask, sign: (url: string) => ask('system:firma:abrir-ventana', { url }) };
}

beforeEach(() => {
  // The configured origin ends in a slash and SIGNING doesn't, so the handlers have to cope with
  // the slash for LINK to be accepted.
  vi.stubEnv('KORVANE_SIGNING_PAGE_ORIGIN', `${SIGNING}/`);
  // Undefined removes the variable, so a test starts without an update channel whatever the
  // environment outside holds.
  vi.stubEnv('KORVANE_UPDATE_CHANNEL', undefined);
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Vitest runs a function returned from beforeEach after the test, which puts the variables back.
  return () => vi.unstubAllEnvs();
});

// The column stable holds the verdict with no update channel set, staging the one with the channel
// 'staging'. Staging also takes another site and plain http, but a missing or empty fragment, a
// user name and a file address are refused on both. In the row with a user name, what stands
// before the @ is not the host.
test.each([
  { name: 'the signing page', url: LINK, stable: true, staging: true },
  { name: 'no fragment', url: `${SIGNING}/sign`, stable: false, staging: false },
  { name: 'an empty fragment', url: `${SIGNING}/sign#`, stable: false, staging: false },
  { name: 'a user name', url: 'https://firma.example@evil.example/#x', stable: false, staging: false },
  { name: 'another site', url: 'https://firma.example.evil.example/#x', stable: false, staging: true },
  { name: 'http on the local network', url: 'http://192.168.1.5:3000/sign#x', stable: false, staging: true },
  { name: 'a file', url: 'file:///etc/passwd#x', stable: false, staging: false },
])('signing link with $name', async ({ url, stable, staging }) => {
  const refusal = { success: false, error: { code: 'URL_INVALIDA', message: 'El link de firma no es válido' } };
  const opened = { success: true, data: { abierta: true } };
  expect(await fakeShell().sign(url)).toEqual(stable ? opened : refusal);
  // The same link is tried again with a new shell in the same process, so the channel has to be
  // read later than at module load.
  vi.stubEnv('KORVANE_UPDATE_CHANNEL', 'staging');
  expect(await fakeShell().sign(url)).toEqual(staging ? opened : refusal);
});

test('two signings in a row leave one window, on a session of its own', async () => {
  const { state, sign } = fakeShell();
  // Both requests are sent before either has answered, so the second arrives while the first
  // window is still opening.
  await Promise.all([sign(`${SIGNING}/a#1`), sign(`${SIGNING}/b#2`)]);
  await sign(`${SIGNING}/c#3`);
  // Polls because a destroyed window leaves state.open in a later task.
  await expect.poll(() => state.open.map(({ address }) => address)).toEqual([`${SIGNING}/c#3`]);
  // The exact match also rules out cookies and last words of the two earlier windows.
  expect(state.session).toEqual([`cookie of ${SIGNING}/c#3`]);

  // Closing the last window must empty the session too, with no new signing to set it off.
  state.open[0]!.emit('closed');
  await expect.poll(() => state.session).toEqual([]);
});

test('closing the window while it loads ends the request', async () => {
  const { state, sign } = fakeShell();
  // This load never settles, which leaves the 'closed' event to end the request.
  state.load = () => new Promise(() => {});
  const answer = sign(LINK);
  // The address is set inside load, so once it is there the window is known to be loading.
  await expect.poll(() => state.open[0]?.address).toBeTruthy();
  state.open[0]!.emit('closed');
  expect(await answer).toEqual({ success: true, data: { abierta: true } });
});

test('the signing page can’t navigate to another origin', async () => {
  const { state, sign } = fakeShell();
  await sign(LINK);
  // True when no listener called preventDefault, which means that the navigation goes ahead.
  const leaves = (address: string) => {
    const preventDefault = vi.fn();
    state.open[0]!.emit('will-navigate', { address, preventDefault });
    return preventDefault.mock.calls.length === 0;
  };
  expect([`${SIGNING}/next`, 'https://evil.example/', 'about:blank'].map(leaves)).toEqual([true, false, false]);
});

test.each([
  { net: 'ERR_NAME_NOT_RESOLVED', message: 'No se pudo abrir la página de firma; revisa la conexión a internet' },
  {
    net: 'ERR_CERT_AUTHORITY_INVALID',
    message: 'No se pudo abrir la página de firma (ERR_CERT_AUTHORITY_INVALID). Usa el QR o «Copiar link»',
  },
  // The page replaced its own load.
  { net: 'ERR_ABORTED', message: null },
])('a load that fails with $net', async ({ net, message }) => {
  const { state, sign } = fakeShell();
  state.load = () => Promise.reject(new Error(`net::${net}`));
  const answer = await sign(LINK);
  expect(answer).toEqual(
    message ? { success: false, error: { code: 'NO_CARGO', message } } : { success: true, data: { abierta: true } },
  );
  // A destroyed window reports its closing in the next task.
  await new Promise((resolve) => setTimeout(resolve));
  // A failed load must leave no window behind, while the aborted one keeps its window open.
  expect(state.open).toHaveLength(message ? 0 : 1);
});

test('only a certificate refused for its dates indicates a wrong clock', async () => {
  const { state, ask } = fakeShell();
  const diagnose = (url: string) => ask('system:reloj:diagnosticar-https', { url });
  const ping = 'https://api.example/v1/health/ping';
  expect(await diagnose(ping)).toEqual({ success: true, data: { certificadoFueraDeFecha: false } });
  // A failed fetch still gives a successful answer, because the kind of failure is the result of
  // the diagnosis.
  state.fetch = () => Promise.reject(new Error('net::ERR_CERT_DATE_INVALID'));
  expect(await diagnose(ping)).toEqual({ success: true, data: { certificadoFueraDeFecha: true } });
  state.fetch = () => Promise.reject(new Error('net::ERR_INTERNET_DISCONNECTED'));
  expect(await diagnose(ping)).toEqual({ success: true, data: { certificadoFueraDeFecha: false } });

  // A bare mock, so that the last assertion can show that refused addresses were never fetched.
  state.fetch = vi.fn();
  // Refused in turn: plain http, a path without the final /ping, the right ending in the query
  // instead of the path, and text that is no URL.
  for (const url of ['http://api.example/health/ping', 'https://api.example/health', 'https://x/?/health/ping', 'x'])
    expect(await diagnose(url)).toMatchObject({ success: false, error: { code: 'URL_INVALIDA' } });
  expect(state.fetch).not.toHaveBeenCalled();
});

test('theme and elevation always answer', async () => {
  const { ask } = fakeShell();
  expect(await ask('system:window:theme', { tema: 'dark' })).toEqual({ success: true, data: { aplicado: false } });
  expect(await ask('system:window:theme', { tema: 'oscuro' as 'dark' })).toEqual({
    success: false,
    error: { code: 'VALIDATION_ERROR', message: 'Tema de ventana no válido' },
  });
  // A window gives only the alias and the address: the mask is not passed on.
  const request = { action: 'set-static-ip', interfaceAlias: 'Ethernet', ip: '10.0.0.2', mask: '255.0.0.0' };
  // The request does carry a mask, so the complaint that it is missing shows that it was dropped
  // on the way.
  expect(await ask('system:elevation:run', request)).toEqual({
    success: false,
    error: { code: 'ELEVATION_ERROR', message: 'Parámetro requerido: mask' },
  });
});
