/** The program's window: one browser of its own, which shows the interface and nothing else. */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import {
  INTERFACE_ORIGIN,
  type AppWindow,
  type AppWindowEvents,
  type AppWindowOptions,
  type InterfaceSource,
  type Unsubscribe,
} from '../port';
import { unpackArguments, type FromPage } from '../wire';
import type { RunningBrowser } from './browser-process';
import { Events, isCalledOff } from './events';
import { packBytes } from './pack-bytes';
import { PageOutbox } from './page-outbox';
import { PageRequests } from './page-requests';
import type { Session } from './pipe-client';

/**
 * The page waits for the outcome of a request, which goes back as an answer or a failure; a
 * message gets no reply.
 */
export interface WindowMessages {
  request(sender: AppWindow, channel: string, args: unknown[]): Promise<unknown>;
  message(sender: AppWindow, channel: string, args: unknown[]): void;
}

/**
 * What #hear needs in order to tell the interface's own scripts from those of other frames,
 * origins or isolated worlds.
 */
interface PageContext {
  origin: string;
  frameId: string;
  isDefault: boolean;
}

/** Granted to the interface without a prompt; everything else is refused. */
const PERMISSIONS = ['videoCapture', 'audioCapture', 'clipboardReadWrite', 'clipboardSanitizedWrite', 'notifications'];
const CONSOLE_ENTRIES_KEPT = 50;
const REVIVE_PAUSE_MS = 60_000;
let lastId = 0;

/**
 * Drives the first page of a browser over its protocol session. #take attaches to a browser and
 * load opens the interface; calls from the page then arrive in #hear, and replies and events go
 * back through #outbox, which is replaced at each 'ready'. When the browser dies unexpectedly,
 * #reopen puts a new one into the same object. Listeners added with on therefore stay valid, but
 * browser and page must be read afresh and not kept.
 */
export class BrowserAppWindow implements AppWindow {
  readonly id = ++lastId;
  readonly #options: AppWindowOptions;
  readonly #messages: WindowMessages;
  readonly #startBrowser: () => Promise<RunningBrowser>;
  readonly #events = new Events<AppWindowEvents>();
  /** Random for each run, so that the page's scripts can't find either end of the connection. */
  readonly #binding = `desk_${randomUUID().replaceAll('-', '')}`;
  readonly #mailbox = `desk:${randomUUID()}`;
  /**
   * Two separate limits, so that reloading a crashed page doesn't use up the one restart of the
   * browser allowed in the same minute.
   */
  readonly #mayReopen = atMostEvery(REVIVE_PAUSE_MS);
  readonly #mayReload = atMostEvery(REVIVE_PAUSE_MS);

  #browser!: RunningBrowser;
  #page!: Session;
  /** Settles when the page can be driven. Nobody waits for it before the interface loads: each wait delays the start. */
  #prepared: Promise<unknown> = Promise.resolve();
  #contexts = new Map<number, PageContext>();
  #outbox: PageOutbox | null = null;
  #requests: PageRequests | null = null;
  #address = '';
  /**
   * One address that the page may go to without being asked about again; the next call of
   * #mayLeaveTo clears it.
   */
  #allowed: string | null = null;
  #isDestroyed = false;

  constructor(
    options: AppWindowOptions,
    messages: WindowMessages,
    browser: RunningBrowser,
    startBrowserAgain: () => Promise<RunningBrowser>,
  ) {
    this.#options = options;
    this.#messages = messages;
    this.#startBrowser = startBrowserAgain;
    this.#take(browser);
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  get browser(): RunningBrowser {
    return this.#browser;
  }

  get page(): Session {
    return this.#page;
  }

  on<E extends keyof AppWindowEvents>(event: E, listener: (...args: AppWindowEvents[E]) => void): Unsubscribe {
    return this.#events.on(event, listener);
  }

  async load(source: InterfaceSource): Promise<void> {
    // Has to be set before the page speaks: #hear compares origins with it and drops each call
    // while it is null. #reopen uses it again to show the same source.
    this.#requests = new PageRequests(source, this.#options, (address) => this.#mayLeaveTo(address));
    this.#address = 'folder' in source ? `${INTERFACE_ORIGIN}/index.html` : source.address;
    await this.#openInterface(this.#requests);
  }

  send(channel: string, payload?: unknown): void {
    // Lost while there is no outbox, that is before the first 'ready' and after the end. A missing
    // payload is left out of the array, because JSON would turn undefined into null.
    this.#outbox?.post(payload === undefined ? ['event', channel] : ['event', channel, payload]);
  }

  focus(): void {
    // A window that closes meanwhile needs no focus.
    this.#reveal().catch(() => {});
  }

  async #reveal(): Promise<void> {
    const { windowId, bounds } = await this.#page.send('Browser.getWindowForTarget');
    // Just a minimised window is set to normal; a maximised one keeps its size.
    if (bounds.windowState === 'minimized')
      await this.#page.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    await this.#page.send('Page.bringToFront');
  }

  /**
   * Only asks the browser to close. 'closed' is emitted by #end, once the page detaches or the
   * browser has ended.
   */
  close(): void {
    // The browser is gone already when this fails, and the window with it.
    if (!this.#isDestroyed) this.#browser.client.send('Browser.close').catch(() => {});
  }

  /**
   * Serves the first browser and each one started after a crash. The listeners go on before the
   * commands at the end are sent, because Runtime.enable reports the contexts that exist already,
   * and those events would otherwise be missed.
   */
  #take(browser: RunningBrowser): void {
    this.#browser = browser;
    this.#page = browser.firstPage;
    this.#contexts = new Map();
    const page = this.#page;
    page.on('Runtime.executionContextCreated', ({ context }) =>
      this.#contexts.set(context.id, {
        origin: context.origin,
        frameId: context.auxData?.frameId,
        isDefault: context.auxData?.isDefault === true,
      }),
    );
    page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => this.#contexts.delete(executionContextId));
    page.on('Runtime.executionContextsCleared', () => this.#contexts.clear());
    page.on('Runtime.bindingCalled', (call) => this.#hear(call));
    // A load that fires before the interface has said 'ready' is not passed on.
    page.on('Page.loadEventFired', () => this.#outbox && this.#events.emit('page-loaded'));
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      // The target id of a page is also the id of its main frame, so moves inside embedded frames
      // are ignored. With the address kept current, a reload after a crash returns to the same
      // place.
      if (frameId === page.targetId) this.#address = url;
    });
    // Only what the page's own guard missed gets here, with a window that is closed before it loads.
    page.on('Page.windowOpen', ({ url }) => this.#events.emit('window-requested', url));
    let logged = 0;
    page.on('Runtime.consoleAPICalled', () => {
      // A driven browser keeps everything that the page ever logged; this window stays open for days.
      if (++logged % CONSOLE_ENTRIES_KEPT === 0) page.send('Runtime.discardConsoleEntries').catch(() => {});
    });
    // A second crash within a minute is logged but not reloaded, so a page that crashes on loading
    // can't loop.
    page.on('Inspector.targetCrashed', () => {
      console.warn('[Shell] La página de la ventana falló.');
      // Otherwise the browser's own notice stays, with its button to load the page again.
      if (this.#mayReload()) page.send('Page.navigate', { url: this.#address }).catch(() => {});
    });
    // The page can go while another window keeps the browser running, so its own detaching ends
    // this window too.
    browser.client.on('Target.detachedFromTarget', ({ sessionId }) => sessionId === page.id && this.#end());
    // The browser is passed along so that #reopen can ignore the end of one that has been replaced
    // already.
    void browser.ended.then(({ orderly }) => (orderly ? this.#end() : this.#reopen(browser)));
    // Sent in this order without waiting for each reply. The page is released last, so the binding
    // is in place before its scripts run.
    this.#prepared = Promise.all([
      page.send('Page.enable'),
      page.send('Inspector.enable'),
      page.send('Runtime.enable'),
      page.send('Runtime.addBinding', { name: this.#binding }),
      page.send('Runtime.runIfWaitingForDebugger'),
    ]);
    // `load` awaits it and reports the failure.
    this.#prepared.catch(() => {});
  }

  async #openInterface(requests: PageRequests): Promise<void> {
    const { origin } = requests;
    const page = this.#page;
    // Sent together to save round trips, but the navigation waits for all of them: a page that
    // started earlier could run without its bridge script.
    await Promise.all([
      this.#prepared,
      page.send('Page.addScriptToEvaluateOnNewDocument', { source: this.#injectedScript(origin) }),
      requests.watch(page),
      this.#browser.client.send('Browser.grantPermissions', { origin, permissions: PERMISSIONS }),
      page.send('Emulation.setDefaultBackgroundColorOverride', { color: colorOf(this.#options.backgroundColor) }),
    ]);
    await page.send('Page.navigate', { url: this.#address });
  }

  /** The bridge script, wrapped so that what it gets from here is a local name and never a global. */
  #injectedScript(origin: string): string {
    // The script runs in each new document, frames included. It therefore takes the binding off
    // the globals first and then stops unless it is in the top window on the interface's origin.
    // JSON.stringify turns the values into literals, so quotes in them can't break the code. The
    // bridge file is read again each time the interface is opened.
    const { bridgeScript, bridgeArguments, minWidth, minHeight } = this.#options;
    const binding = JSON.stringify(this.#binding);
    const smallest = { width: minWidth, height: minHeight };
    const constants = JSON.stringify({ mailbox: this.#mailbox, bridgeArguments, smallest });
    return `(() => {
const post = globalThis[${binding}];
delete globalThis[${binding}];
if (!post || window !== window.top || location.origin !== ${JSON.stringify(origin)}) return;
((deskHost) => {
${readFileSync(bridgeScript, 'utf8')}
})({ post, ...${constants} });
})();`;
  }

  #hear(call: { name: string; payload: string; executionContextId: number }): void {
    const context = this.#contexts.get(call.executionContextId);
    // Main frame, default world and origin must all match. Before the first load #requests is
    // null, so nothing matches and the call is dropped.
    const isInterface =
      context?.isDefault && context.frameId === this.#page.targetId && context.origin === this.#requests?.origin;
    if (call.name !== this.#binding || !isInterface) return;
    const message = JSON.parse(call.payload) as FromPage;
    switch (message[0]) {
      case 'ready':
        // Each new document says 'ready' again. The old outbox writes to the context of the
        // previous document, so it is closed and one for the calling context takes its place.
        this.#outbox?.close();
        this.#outbox = this.#outboxOf(call.executionContextId);
        this.#events.emit('page-started');
        break;
      case 'request':
        // Hands over the outbox of this moment. An answer that is finished after a reload goes to
        // the old page's outbox and not to the new page, which never asked.
        void this.#answer(this.#outbox, message[1], message[2], unpackArguments(message[3]));
        break;
      case 'message':
        this.#messages.message(this, message[1], unpackArguments(message[2]));
        break;
      case 'leave':
        if (this.#mayLeaveTo(message[1])) {
          // Set after the check, because #mayLeaveTo clears it. It keeps the navigation started
          // here from being put to the listeners a second time.
          this.#allowed = message[1];
          void this.#page.send('Page.navigate', { url: message[1] }).catch(() => {});
        }
        break;
      case 'dev-tools':
        // In app mode the browser ignores its own shortcut.
        if (this.#options.devTools)
          this.#browser.client
            .send('Target.openDevTools', { targetId: this.#page.targetId })
            .catch((error: unknown) => console.warn('[Shell] No se abrieron las herramientas de desarrollo:', error));
        break;
      case 'open':
        this.#events.emit('window-requested', message[1]);
    }
  }

  #outboxOf(contextId: number): PageOutbox {
    // Keeps the page of this moment, so a late delivery can't run in the page of a browser opened
    // afterwards.
    const page = this.#page;
    return new PageOutbox((delivery) =>
      page.send('Runtime.evaluate', {
        contextId,
        expression: `dispatchEvent(new CustomEvent(${JSON.stringify(this.#mailbox)}, { detail: ${JSON.stringify(delivery)} }))`,
      }),
    );
  }

  /**
   * Failures of the handler are caught here and sent to the page, so #hear can start this without
   * waiting for it.
   */
  async #answer(outbox: PageOutbox | null, id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const value = await this.#messages.request(this, channel, args);
      // Undefined has no form in JSON, so such an answer carries the id alone.
      outbox?.post(value === undefined ? ['answer', id] : ['answer', id, packBytes(value)]);
    } catch (error) {
      console.error(`[Shell] Falló el manejador de '${channel}':`, error);
      // Just the message crosses to the page; the whole error stays in the log.
      outbox?.post(['failure', id, error instanceof Error ? error.message : String(error)]);
    }
  }

  #mayLeaveTo(address: string): boolean {
    const isAsked = this.#allowed === address;
    // Cleared whether or not the address matched, so an approval covers one question. Without one,
    // the 'will-navigate' listeners decide.
    this.#allowed = null;
    return isAsked || !isCalledOff((event) => this.#events.emit('will-navigate', event), { address });
  }

  async #reopen(dead: RunningBrowser): Promise<void> {
    // Ignores a browser that is no longer the current one, and a window that has ended already.
    if (this.#isDestroyed || dead !== this.#browser) return;
    this.#outbox?.close();
    this.#outbox = null;
    // Ends the window when nothing was ever loaded, or when the last restart was less than a
    // minute ago.
    if (!this.#requests || !this.#mayReopen()) return this.#end();
    console.warn('[Shell] El navegador de la ventana se cerró de golpe: se abre de nuevo.');
    try {
      // Has to come first: #openInterface uses the page, the browser and the preparation that
      // #take has just replaced.
      this.#take(await this.#startBrowser());
      await this.#openInterface(this.#requests);
    } catch (error) {
      console.error('[Shell] No se pudo abrir de nuevo la ventana:', error);
      this.#end();
    }
  }

  #end(): void {
    // Several paths lead here, such as the detached page, the ended browser and a failed restart.
    // The flag lets 'closed' be emitted once.
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#outbox?.close();
    this.#outbox = null;
    // A signing window would keep the browser running.
    this.#browser.client.send('Browser.close').catch(() => {});
    this.#events.emit('closed');
  }
}

/** True at most once per interval, so that a failure that repeats at once causes no restart loop. */
function atMostEvery(pauseMs: number): () => boolean {
  // Minus infinity lets the first call through. With a pause of 60000, calls at 0, 30000 and 60000
  // ms give true, false and true; a refused call doesn't start the interval again.
  let last = -Infinity;
  return () => {
    if (Date.now() - last < pauseMs) return false;
    last = Date.now();
    return true;
  };
}

/** "#rrggbb" as a DevTools protocol colour. */
function colorOf(hex: string): { r: number; g: number; b: number } {
  // '#1e90ff' becomes 0x1e90ff, and the shifts below take out r 30, g 144 and b 255.
  const value = Number.parseInt(hex.slice(1), 16);
  return { r: (value >> 16) & 255, g: (value >> 8) & 255, b: value & 255 };
}
