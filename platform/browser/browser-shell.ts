/** The desktop shell built on Node and an installed Chromium-based browser. */
import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { CannotStart, INTERFACE_ORIGIN, type AppWindowOptions, type DesktopShell, type MessageEvent } from '../port';
import { BrowserAppWindow, type WindowMessages } from './app-window';
import { startBrowser, type RunningBrowser } from './browser-process';
import { Events } from './events';
import { findBrowser } from './find-browser.mjs';
import { fetchThroughPage } from './network-fetch';
import { openExternal } from './open-external';
import { listPrinters } from './printers';
import { BrowserSandboxedWindow } from './sandboxed-window';
import { createSecureStorage } from './secure-storage';
import { BrowserShellApp, type AppOptions } from './shell-app';
import { followSimulatedNetwork } from './simulated-network';
import { browserSwitches, emptyPage, privateWindowSwitches } from './switches';

const LANGUAGE = 'es-MX';

type Handler = (event: MessageEvent, ...args: any[]) => unknown;

function browserFile(): string {
  const file = findBrowser();
  if (file) return file;
  throw new CannotStart(
    'No se encontró Edge, Chrome ni Chromium en este equipo. Instala uno y abre Nubo Desk de nuevo.',
  );
}

export function createBrowserShell(options: AppOptions): DesktopShell {
  // A channel has at most one handler, whose result answers a request, but can have several
  // listeners, which answer nothing.
  const handlers = new Map<string, Handler>();
  const listeners = new Events<Record<string, [MessageEvent, ...unknown[]]>>();
  const messages: WindowMessages = {
    // Being async, it turns a missing handler or one that throws into a rejected promise.
    async request(sender, channel, args) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler for '${channel}'`);
      return handler({ sender }, ...args);
    },
    message: (sender, channel, args) => listeners.emit(channel, { sender }, ...args),
  };

  let window: BrowserAppWindow | null = null;
  // A function, so that `opened.browser` is read when it is needed. It outlives `window`, which is
  // null once closed, because the callback below still has to wait for that browser.
  let lastBrowser = (): RunningBrowser | null => null;
  let sandboxed: BrowserSandboxedWindow | null = null;
  let warm: Promise<RunningBrowser> | null = null;

  const app = new BrowserShellApp(options, async () => {
    window?.close();
    // A closed window's browser is still flushing the page's storage to disk.
    await lastBrowser()?.ended;
  });

  // Computed anew at each call. The main window and a private one must name the same profile, or
  // the second launch would not reach the running browser. `getuid` is missing on Windows, where
  // `isRoot` comes out false.
  const place = () => ({
    profile: path.join(app.userDataPath, 'window'),
    language: LANGUAGE,
    isRoot: process.getuid?.() === 0,
  });

  // Async, so that a failure of `browserFile` rejects the promise instead of throwing out of
  // `warmUp`.
  const start = async (look: AppWindowOptions): Promise<RunningBrowser> =>
    startBrowser(
      browserFile(),
      place().profile,
      browserSwitches({
        ...place(),
        look: { ...look, title: options.name },
        dataOrigins: look.dataOrigins ?? [],
        // A test tool finds the port in the profile's DevToolsActivePort.
        // Any local program could use it, so an installed build never opens it.
        openForTests: !app.isPackaged && process.env.KORVANE_E2E === '1',
      }),
    );

  const openWindow = () => {
    if (!window) throw new Error('The program has no window');
    return window;
  };

  return {
    app,
    messages: {
      handle(channel, handler) {
        if (handlers.has(channel)) throw new Error(`'${channel}' already has a handler`);
        handlers.set(channel, handler);
      },
      on: (channel, listener) => listeners.on(channel, listener),
    },
    secureStorage: createSecureStorage(process.platform),
    warmUp(look) {
      // A second call keeps the first start and its look. The promise stays here, even if it
      // failed, until `createWindow` takes it.
      warm ??= start(look);
      // `createWindow` awaits it and reports the failure.
      warm.catch(() => {});
    },
    async createWindow(look) {
      if (window) throw new Error('The program has its window already');
      const browser = warm ?? start(look);
      // Given up before the wait: a start that failed is not met again, and the next call begins a
      // new one.
      warm = null;
      const opened = new BrowserAppWindow(look, messages, await browser, () => start(look));
      window = opened;
      lastBrowser = () => opened.browser;
      if (!app.isPackaged) followSimulatedNetwork(opened);
      opened.on('closed', () => {
        // `window` is emptied before the event, so a listener can already create the next one. The
        // comparison keeps a late `closed` of an old window from dropping its successor.
        if (window === opened) window = null;
        app.emit('window-all-closed');
      });
      return opened;
    },
    windows: () => (window ? [window] : []),
    async openSandboxedWindow(look) {
      const { browser } = openWindow();
      const mark = randomUUID();
      // Must come before the launch, because a page whose mark nobody expects is closed. The mark
      // travels in the new window's address, where `Pages` looks for it; a random one keeps this
      // call's page apart from another's.
      const page = browser.expectPrivatePage(mark);
      const address = emptyPage({ title: look.title, backgroundColor: '#ffffff' }, `<!--${mark}-->`);
      // A launch that fails is silent here and shows as the rejection of `page` when its 10 s
      // limit passes.
      spawn(browserFile(), privateWindowSwitches(place(), address), { stdio: 'ignore' }).on('error', () => {});
      sandboxed = await BrowserSandboxedWindow.open(browser.client, await page, look);
      return sandboxed;
    },
    async clearSandboxedSession() {
      // A closed window's session is already gone.
      if (sandboxed && !sandboxed.isDestroyed) await sandboxed.clearSession();
    },
    async openExternal(address) {
      // Text that is no absolute address is refused here too, as `new URL` throws.
      if (new URL(address).origin === INTERFACE_ORIGIN) throw new Error('The interface has no page outside its window');
      await openExternal(address);
    },
    fetch: (address, request) => fetchThroughPage(openWindow().page, address, request),
    printers: listPrinters,
  };
}
