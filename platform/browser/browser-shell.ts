/** The desktop shell that stands on Node and an installed Chromium-based browser. */
import path from 'node:path';
import type { AppWindow, AppWindowOptions, DesktopShell, MessageEvent } from '../port';
import { BrowserAppWindow, type WindowMessages } from './app-window';
import { startBrowser, type RunningBrowser } from './browser-process';
import { Events } from './events';
import { findBrowser } from './find-browser.mjs';
import { BrowserShellApp, type AppOptions } from './shell-app';
import { browserSwitches } from './switches';

const LANGUAGE = 'es-MX';

type Handler = (event: MessageEvent, ...args: any[]) => unknown;

export function createBrowserShell(options: AppOptions): DesktopShell {
  const handlers = new Map<string, Handler>();
  const listeners = new Events<Record<string, [MessageEvent, ...unknown[]]>>();
  const messages: WindowMessages = {
    async request(sender, channel, args) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler for '${channel}'`);
      return handler({ sender }, ...args);
    },
    message: (sender, channel, args) => listeners.emit(channel, { sender }, ...args),
  };

  let window: BrowserAppWindow | null = null;
  let warm: Promise<RunningBrowser> | null = null;

  const app = new BrowserShellApp(options, async () => {
    if (!window || window.isDestroyed) return;
    window.close();
    await window.browser.ended;
  });

  const start = async (look: AppWindowOptions): Promise<RunningBrowser> => {
    const file = findBrowser();
    if (!file)
      throw new Error('No se encontró Edge, Chrome ni Chromium en este equipo. Instala uno y abre Nubo Desk de nuevo.');
    const profile = path.join(app.userDataPath, 'window');
    return startBrowser(
      file,
      profile,
      browserSwitches({
        profile,
        look: { ...look, title: options.name },
        language: LANGUAGE,
        dataOrigins: look.dataOrigins ?? [],
        isRoot: process.getuid?.() === 0,
        openForTests: process.env.KORVANE_E2E === '1',
      }),
    );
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
    warmUp(look) {
      if (!look) return;
      warm ??= start(look);
      // Whoever creates the window hears of the failure.
      warm.catch(() => {});
    },
    async createWindow(look) {
      const browser = warm ?? start(look);
      warm = null;
      const opened = await BrowserAppWindow.open(look, messages, await browser, () => start(look));
      window = opened;
      opened.on('closed', () => {
        if (window === opened) window = null;
        app.emit('window-all-closed');
      });
      return opened;
    },
    windows: (): AppWindow[] => (window && !window.isDestroyed ? [window] : []),
    setNativeTheme: () => false,
  } as Partial<DesktopShell> as DesktopShell;
}
