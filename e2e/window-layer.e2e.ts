/*
 * Drives the desktop shell against a real browser. The first suite serves a small page from a
 * temporary folder, starts a second HTTP origin for data, and opens one window that all its tests
 * share. The tests reach that window from two sides: through the shell's own objects, and through
 * a Playwright connection that runs code in the page. They run in order on the same page, so a
 * test that crashes the page or kills the browser must join again before the next one and the
 * teardown use `browser` and `page`. The second suite starts the whole program instead and checks
 * printing, storage and how its processes end.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { createBrowserShell } from '../platform/browser/browser-shell';
import type { AppWindow, DesktopShell, SandboxedWindow } from '../platform/port';
import { hasDisplay, startVirtualDisplay } from '../scripts/display.mjs';
import { interfacePage, joinWindow, removeFolder } from '../scripts/open-desk.mjs';
import { startDesk } from './desk';

const root = path.resolve(import.meta.dirname, '..');

/**
 * The last link sits in a row that stops click propagation, so a handler waiting for clicks to
 * bubble up to the document would miss it.
 */
const PAGE = `<!doctype html><html><head><title>Prueba</title></head><body>
  <a id="blank" target="_blank" href="https://example.org/blank?a=1">blank</a>
  <a id="plain" href="https://example.org/plain">plain</a>
  <a id="mail" href="mailto:hola@example.org">mail</a>
  <div onclick="event.stopPropagation()"><a id="kept" target="_blank" href="https://example.org/kept">in a row</a></div>
</body></html>`;

/** A server of another origin that sends no cross-origin headers and records its requests. */
async function startServer(answer: (request: IncomingMessage) => string): Promise<{ server: Server; origin: string }> {
  // Every path gets the same three headers. `x-total` is a header that a page cannot read across
  // origins without permission, and the cookie shows up later in the signing window.
  const server = createServer((request, response) => {
    response.setHeader('content-type', 'text/html');
    response.setHeader('x-total', '7');
    response.setHeader('set-cookie', 'visited=yes; max-age=1000');
    response.end(answer(request));
  });
  // Port 0 lets the system pick a free port. `address()` has no port before the server listens, so
  // the origin can only be built after this wait.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return { server, origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

/** The process id of the browser behind a page. */
async function browserProcess(browser: Browser): Promise<number> {
  // `SystemInfo` belongs to the browser rather than to a page, hence the browser-level session.
  // The answer lists several processes, and the one of type `browser` is the parent whose end the
  // tests wait for.
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return processInfo.find(({ type }) => type === 'browser')!.id;
}

/**
 * Signal 0 delivers nothing and only checks that the process exists. `process.kill` throws when it
 * doesn't, which counts as not running.
 */
const isRunning = (pid: number) => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

describe('the window', () => {
  // Serves both as the browser's user data folder and as the parent of the served `site` folder.
  const folder = mkdtempSync(path.join(tmpdir(), 'nubo-window-'));
  const requests: string[] = [];
  // Holds one release function per request on the `slow` channel, which stays pending until a test
  // calls it.
  const heldAnswers: (() => void)[] = [];
  let display: { stop(): void } | null = null;
  let shell: DesktopShell;
  let window: AppWindow;
  let browser: Browser;
  let page: Page;
  let data: Awaited<ReturnType<typeof startServer>>;

  // Replaces both shared variables. Handles from before a crash or a kill point at a dead page or
  // process, so every later use must go through the new ones.
  const join = async () => {
    browser = await joinWindow(shell.app.userDataPath);
    page = interfacePage(browser);
  };
  /** Runs in the page, whose types this program doesn't know. */
  const inPage = <T>(code: string) => page.evaluate<T>(code);
  // Builds the call as source text: `invoke('echo', 1, 'a')` becomes
  // `rawChannelBridge.invoke("echo",1,"a")`. `undefined` has no JSON form and would leave a gap
  // between the commas, so a call that needs it is written out by hand.
  const invoke = (channel: string, ...args: unknown[]) =>
    inPage(`rawChannelBridge.invoke(${[channel, ...args].map((arg) => JSON.stringify(arg)).join()})`);

  beforeAll(async () => {
    // `display` is set only when this suite starts one, and the teardown relies on that to leave
    // an existing DISPLAY alone.
    if (!hasDisplay()) {
      const started = await startVirtualDisplay();
      vi.stubEnv('DISPLAY', started.name);
      display = started;
    }
    vi.stubEnv('KORVANE_E2E', '1');
    mkdirSync(path.join(folder, 'site'));
    writeFileSync(path.join(folder, 'site', 'index.html'), PAGE);
    // The script first proves that it ran, then tries `eval`. The catch keeps a refused `eval`
    // from ending the script with an error, while the refusal still raises a policy violation that
    // the test counts.
    writeFileSync(path.join(folder, 'site', 'own.js'), "ran.push('own'); try { eval(\"ran.push('eval')\") } catch {}");
    data = await startServer((request) => {
      requests.push(`${request.method} ${request.url}`);
      return '<title>Servicio</title>ok';
    });

    shell = createBrowserShell({ name: 'Prueba', version: '1.0.0', appRoot: root });
    // Set before the window opens, because `join` looks for the browser by this folder.
    shell.app.userDataPath = folder;
    shell.messages.handle('echo', (_event, ...args) => args);
    shell.messages.handle('kinds', (_event, ...args) => args.map((arg) => typeof arg));
    // Stores the resolver instead of answering, so a test decides when, and in which order, the
    // answers leave.
    shell.messages.handle('slow', (_event, value) => new Promise((resolve) => heldAnswers.push(() => resolve(value))));
    shell.messages.handle('throws', () => {
      throw new Error('no se pudo');
    });
    // The constant holds quotes and an ampersand on purpose: it ends up in an HTML attribute,
    // where unescaped characters would cut it short or change it. Only `data.origin` is listed as
    // a data origin; the other servers in this suite stay strangers.
    window = await shell.createWindow({
      width: 1500,
      height: 950,
      minWidth: 800,
      minHeight: 600,
      backgroundColor: '#f3f4f7',
      bridgeScript: path.join(root, 'dist-main', 'bridge.js'),
      bridgeArguments: ['--nubo-ventana=ninguno'],
      pageConstants: { 'nubo-api': `${data.origin}/api?a="1"&b` },
      dataOrigins: [data.origin],
      devTools: false,
    });
    await window.load({ folder: path.join(folder, 'site') });
    await join();
  });

  afterAll(async () => {
    // The id is read while the connection still works, and the `closed` listener is added before
    // closing so the event cannot be missed. The folder goes last, once the process that uses it
    // has ended.
    const pid = await browserProcess(browser);
    const closed = new Promise<void>((resolve) => window.on('closed', resolve));
    window.close();
    await closed;
    data.server.close();
    await vi.waitUntil(() => !isRunning(pid), 30_000);
    await removeFolder(folder);
    if (display) delete process.env.DISPLAY;
    display?.stop();
  });

  test('exposes three globals and its constants to the page, and nothing else', async () => {
    // A fresh empty frame has the browser's standard globals, so whatever the window has beyond
    // those was added. Names made of digits are dropped because they index child frames, and those
    // with `playwright` because the test tool adds them.
    const names = await inPage<string[]>(`(() => {
      const frame = document.body.appendChild(document.createElement('iframe'));
      const usual = new Set(Reflect.ownKeys(frame.contentWindow));
      frame.remove();
      return Reflect.ownKeys(window).filter((name) => !usual.has(name) && !/^\\d+$/.test(String(name))).map(String);
    })()`);
    expect(names.filter((name) => !name.includes('playwright')).sort()).toEqual([
      'api',
      'nuboVentana',
      'rawChannelBridge',
    ]);
    const address = await page.locator('meta[name=nubo-api]').getAttribute('content');
    expect(address).toBe(`${data.origin}/api?a="1"&b`);
  });

  test('answers requests and passes failures on', async () => {
    // The quote, the closing script tag and U+2028 would damage a message pasted unescaped into a
    // script, and the nested null checks that structure survives.
    const value = [1, 'ñ\u2028"</script>', { rows: [null] }];
    expect(await invoke('echo', ...value)).toEqual(value);
    // JSON turns an `undefined` inside an array into null, which would give 'object' three times.
    // The expected list therefore needs both kinds kept apart, including an `undefined` at the
    // end.
    expect(await inPage("rawChannelBridge.invoke('kinds', undefined, null, undefined)")).toEqual([
      'undefined',
      'object',
      'undefined',
    ]);
    await expect(invoke('throws')).rejects.toThrow('no se pudo');
    // No handler has this name, so the call must fail with the channel in its message rather than
    // stay pending.
    await expect(invoke('unknown')).rejects.toThrow("'unknown'");
  });

  test('keeps the order of events, whatever their size', async () => {
    // The closing 0 is the value that `evaluate` sends back, in place of whatever `on` returns.
    await inPage("window.heard = []; rawChannelBridge.on('count', (_event, { index }) => heard.push(index)); 0");
    const sent = Array.from({ length: 60 }, (_, index) => index);
    for (const index of sent) {
      // Indexes 3, 10, 17 and so on up to 59 carry 300,000 characters and the rest almost nothing.
      // If large events took a slower route, the small ones after them would overtake and `heard`
      // would be out of order. The pauses after 0, 20 and 40 spread the sending over several turns
      // of the event loop.
      window.send('count', { index, load: index % 7 === 3 ? 'x'.repeat(300_000) : '' });
      if (index % 20 === 0) await nextTurn();
    }
    await expect.poll(() => inPage('heard')).toEqual(sent);
  });

  test('a reloaded page gets its own answers, not those of the page before', async () => {
    const [started, loaded] = [vi.fn<() => void>(), vi.fn<() => void>()];
    const stops = [window.on('page-started', started), window.on('page-loaded', loaded)];
    // Both pages number their requests from one.
    await page.reload();
    // `void` keeps `evaluate` from waiting for an answer that stays held until after the reload.
    await inPage("void rawChannelBridge.invoke('slow', 'old')");
    await page.reload();
    // Not awaited yet, since the answer is released only further down. Once both requests are
    // held, the old one is released first; matched by number alone, it would resolve this call
    // with 'old'.
    const answer = invoke('slow', 'new');
    await expect.poll(() => heldAnswers).toHaveLength(2);
    for (const send of heldAnswers) send();
    expect(await answer).toBe('new');
    expect(started).toHaveBeenCalledTimes(2);
    expect(loaded).toHaveBeenCalledTimes(2);
    for (const stop of stops) stop();
  });

  test('runs its own scripts and refuses injected ones', async () => {
    const stranger = await startServer(() => "ran.push('foreign')");
    // Closes the server even when an expectation fails.
    onTestFinished(() => void stranger.server.close());
    // Six refusals are expected: the inline script, the foreign script, the blob script, the
    // `onerror` attribute, the foreign frame and the `eval` inside own.js. `ran` and `refused`
    // live on `window` so that scripts and handlers of any kind can reach them, and own.js is
    // added last as the one that may run.
    await inPage(`{
      window.ran = [];
      window.refused = 0;
      addEventListener('securitypolicyviolation', () => refused++);
      const add = (tag, properties) => document.body.append(Object.assign(document.createElement(tag), properties));
      add('script', { textContent: "ran.push('inline')" });
      add('script', { src: '${stranger.origin}/a.js' });
      add('script', { src: URL.createObjectURL(new Blob(["ran.push('blob')"])) });
      add('div', { innerHTML: '<img src="missing.png" onerror="ran.push(1)">' });
      add('iframe', { src: '${stranger.origin}/' });
      add('script', { src: 'own.js' });
    }`);
    await expect.poll(() => inPage('({ ran, refused })')).toEqual({ ran: ['own'], refused: 6 });
  });

  test('runs a worker from its own files', async () => {
    // The file is written after the folder was loaded, so it must be found on disk when the worker
    // asks for it.
    writeFileSync(path.join(folder, 'site', 'worker.js'), "postMessage('running')");
    const answer = `new Promise((resolve, reject) => Object.assign(new Worker('worker.js', { type: 'module' }), {
      onmessage: ({ data }) => resolve(data),
      onerror: reject,
    }))`;
    expect(await inPage(answer)).toBe('running');
  });

  test('shows a PDF in a frame', async () => {
    await inPage(`document.body.append(Object.assign(document.createElement('iframe'), {
      src: URL.createObjectURL(new Blob(['%PDF-1.1'], { type: 'application/pdf' })),
    }))`);
    // The browser's viewer is a frame of its own, which a refused document never gets.
    await expect.poll(() => page.frames().some((frame) => frame.url().includes('-extension://'))).toBe(true);
    // Clears the PDF frame and the elements of earlier tests before the next ones click on the
    // page.
    await page.reload();
  });

  test('reads the configured origins without CORS headers, and no others', async () => {
    // PUT and the custom header make the browser ask permission with a preflight request. The
    // server grants none, so a plain cross-origin fetch would fail, and reading `x-total` would
    // return null even if the body came through.
    const ask = (address: string) =>
      inPage(`fetch('${address}', { method: 'PUT', headers: { 'x-device': 'caja' }, body: '{}' })
        .then(async (response) => response.headers.get('x-total') + ' ' + (await response.text()))`);
    expect(await ask(`${data.origin}/members`)).toBe('7 <title>Servicio</title>ok');
    const stranger = await startServer(() => 'secret');
    await expect(ask(stranger.origin)).rejects.toThrow('Failed to fetch');
    stranger.server.close();
  });

  // Each case names the one event it must cause: `open` for an address meant for a new window,
  // `leave` for one that would replace the interface.
  test.each([
    { way: 'a link in a new tab', event: 'open https://example.org/blank?a=1', act: () => page.click('#blank') },
    {
      way: 'a link in a row that keeps its clicks',
      event: 'open https://example.org/kept',
      act: () => page.click('#kept'),
    },
    {
      way: 'a link clicked with Ctrl',
      event: 'open https://example.org/plain',
      act: () => page.click('#plain', { modifiers: ['Control'] }),
    },
    {
      way: 'a link clicked with the wheel',
      event: 'open https://example.org/plain',
      act: () => page.click('#plain', { button: 'middle' }),
    },
    {
      way: 'a script',
      event: 'open https://example.org/s',
      // `void` keeps `evaluate` from trying to return the window that `open` gives.
      act: () => page.evaluate("void open('https://example.org/s')"),
    },
    { way: 'a plain link', event: 'leave https://example.org/plain', act: () => page.click('#plain') },
    { way: 'a mail link', event: 'leave mailto:hola@example.org', act: () => page.click('#mail') },
    {
      way: 'an assignment',
      event: 'leave https://example.org/a',
      act: () => page.evaluate("void (location.href = 'https://example.org/a')"),
    },
    {
      way: 'a navigation that the page did not see',
      event: 'leave https://example.org/n',
      // The driver starts this navigation, so no click or script in the page precedes it. Being
      // cancelled makes `goto` reject, which is expected here; the recorded event is what counts.
      act: () => page.goto('https://example.org/n').catch(() => {}),
    },
  ])('stays on the interface: $way', async ({ event, act }) => {
    const events: string[] = [];
    const stops = [
      window.on('window-requested', (address) => void events.push(`open ${address}`)),
      window.on('will-navigate', (navigation) => {
        // Cancelling must happen inside the listener; otherwise the page would really leave and
        // the following cases would have no interface to click on.
        navigation.preventDefault();
        events.push(`leave ${navigation.address}`);
      }),
    ];
    await act();
    // Equality with a one-element list also fails when the same action is reported twice, or both
    // as `open` and as `leave`.
    await vi.waitFor(() => expect(events).toEqual([event]));
    expect(page.url()).toMatch(/^https:\/\/nubo-desk\.internal\/index\.html/);
    expect(browser.contexts().flatMap((context) => context.pages())).toHaveLength(1);
    // Without this, the listeners would still be attached during the next case and in the tests
    // after the table.
    for (const stop of stops) stop();
  });

  test('refuses a second instance and notifies the first', async () => {
    const second = createBrowserShell({ name: 'Prueba', version: '1.0.0', appRoot: root });
    // The shared folder is what makes the two shells rivals. The first must take the lock before
    // the second asks, and the notice must have arrived by the time the refusal does, since the
    // last expectation does not wait.
    second.app.userDataPath = folder;
    const heard = vi.fn<() => void>();
    shell.app.on('second-instance', heard);
    expect(await shell.app.requestSingleInstanceLock()).toBe(true);
    expect(await second.app.requestSingleInstanceLock()).toBe(false);
    expect(heard).toHaveBeenCalledOnce();
  });

  test('opens the signing page on a clean session, isolated from the program', async () => {
    const open = async (): Promise<{ sandboxed: SandboxedWindow; inside: Page }> => {
      const sandboxed = await shell.openSandboxedWindow({
        title: 'Firma',
        width: 900,
        height: 700,
        minWidth: 420,
        minHeight: 600,
        devTools: false,
      });
      // The window itself lets navigations through unless a listener cancels them; this one keeps
      // it on the data origin.
      sandboxed.on('will-navigate', (event) => {
        if (!event.address.startsWith(data.origin)) event.preventDefault();
      });
      await sandboxed.load(`${data.origin}/sign#request`);
      // A new connection lists the signing page beside the interface, so the page is picked by the
      // end of its address.
      const pages = (await joinWindow(folder)).contexts().flatMap((context) => context.pages());
      return { sandboxed, inside: pages.find((candidate) => candidate.url().endsWith('/sign#request'))! };
    };
    // Gives four facts in one string: the cookie, the stored mark, and whether the program's two
    // bridges exist in this page.
    const traces = "[document.cookie, localStorage.signed ?? 'empty', typeof api, typeof rawChannelBridge].join()";

    const first = await open();
    // The server's answer sets the cookie; storage is the page's own.
    expect(await first.inside.evaluate(traces)).toBe('visited=yes,empty,undefined,undefined');
    await first.inside.evaluate("localStorage.signed = 'yes'");
    await first.inside.evaluate("void (location.href = 'https://example.org/away')");
    // Names under `.invalid` never resolve, so this load must reject. Going back to the signing
    // address afterwards shows that neither the cancelled navigation nor the failed load broke the
    // window.
    await expect(first.sandboxed.load('https://nubo-desk.invalid/#a')).rejects.toThrow('net::ERR_');
    await first.inside.goto(`${data.origin}/sign#request`);
    const gone = new Promise<void>((resolve) => first.sandboxed.on('closed', resolve));
    first.sandboxed.destroy();
    await gone;

    const second = await open();
    // The cookie proves little, as every answer sets it again. 'empty' is the telling part: the
    // mark stored in the first window is gone, so the session was not carried over.
    expect(await second.inside.evaluate(traces)).toBe('visited=yes,empty,undefined,undefined');
    second.sandboxed.destroy();
  });

  test('fetches through the browser and reports its error names', async () => {
    expect(await shell.fetch(`${data.origin}/health/ping`, { timeoutMs: 5000 })).toEqual({ status: 200 });
    await expect(shell.fetch('https://nubo-desk.invalid/', { timeoutMs: 5000 })).rejects.toThrow(
      'net::ERR_NAME_NOT_RESOLVED',
    );
  });

  test('loads the interface again when its page fails', async () => {
    // Listening starts before the crash, because the reload happens without any call from this
    // test.
    const loaded = new Promise<void>((resolve) => window.on('page-loaded', resolve));
    const session = await page.context().newCDPSession(page);
    // Not awaited: the page that should answer is the one that goes down, and a rejection from the
    // lost session is expected.
    void session.send('Page.crash').catch(() => {});
    await loaded;
    await join();
    expect(await invoke('echo', 'again')).toEqual(['again']);
  });

  test('reopens at the same address when its browser is killed', async () => {
    // The fragment exists only in the running page's address, so finding it after the kill means
    // that the shell remembered it.
    await page.evaluate("void (location.hash = '#/members/7')");
    const pid = await browserProcess(browser);
    const loaded = new Promise<void>((resolve) => window.on('page-loaded', resolve));
    process.kill(pid, 'SIGKILL');
    await loaded;
    // The old connection ended with the process. Joining also gives the teardown the new browser,
    // whose process id it waits on.
    await join();
    expect(page.url()).toBe('https://nubo-desk.internal/index.html#/members/7');
    expect(await invoke('echo', 'again')).toEqual(['again']);
    expect(window.isDestroyed).toBe(false);
  });
});

describe('the program', () => {
  test('loads the print dialog', async () => {
    const { page } = await startDesk();
    // The print dialog is a target of its own and not a page of this context, so it is looked up
    // in the browser's list of targets.
    const session = await page.context().browser()!.newBrowserCDPSession();
    // A dialog that never loaded has its address, but no title.
    const dialogTitle = async () =>
      (await session.send('Target.getTargets')).targetInfos.find(({ url }) => url === 'chrome://print/')?.title;
    // `print` returns only when its dialog closes.
    await page.evaluate('void setTimeout(print)');
    await expect.poll(dialogTitle, { timeout: 20_000 }).toBeTruthy();
  });

  test('answers over window.api, ends with code 0 and keeps what the page has just stored', async () => {
    const userData = mkdtempSync(path.join(tmpdir(), 'nubo-window-'));
    // Both starts share this folder, and the value is stored right before closing. It survives
    // only if the browser gets to write its storage before it ends.
    const desk = await startDesk({ userData });
    const answer = await desk.page.evaluate('api.system.nombreDelEquipo()');
    expect(answer).toMatchObject({ success: true });
    await desk.page.evaluate("localStorage.setItem('cart', 'full')");
    await desk.close();
    // The second start uses the same folder, so the first process must have ended by then.
    expect(await desk.ended).toBe(0);
    const next = await startDesk({ userData });
    expect(await next.page.evaluate("localStorage.getItem('cart')")).toBe('full');
    await next.close();
    await removeFolder(userData);
  });

  test('leaves no browser behind when the main process is killed', async () => {
    const desk = await startDesk();
    const browser = desk.page.context().browser()!;
    const pid = await browserProcess(browser);
    // Confirms that the id belongs to a live process; otherwise a wrong id would let the check
    // after the kill pass.
    expect(isRunning(pid)).toBe(true);
    // SIGKILL cannot be caught, so no clean-up code in the main process runs and the browser must
    // end by some other means.
    process.kill(desk.pid, 'SIGKILL');
    await vi.waitFor(() => expect(isRunning(pid)).toBe(false), 10_000);
  });
});
