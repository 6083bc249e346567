/** The program's window: one browser of its own, which shows the interface and nothing else. */
import { readFileSync } from 'node:fs';
import { randomUUID } from 'node:crypto';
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
import { preflightAnswer, readableHeaders } from './cross-origin';
import { Events, isCalledOff } from './events';
import { serveInterfaceFile } from './interface-files';
import { PageOutbox } from './page-outbox';
import type { Session } from './pipe-client';

export interface WindowMessages {
  request(sender: AppWindow, channel: string, args: unknown[]): Promise<unknown>;
  message(sender: AppWindow, channel: string, args: unknown[]): void;
}

interface PageContext {
  origin: string;
  frameId: string;
  isDefault: boolean;
}

/** What the interface uses without asking; everything else is refused. */
const PERMISSIONS = ['videoCapture', 'audioCapture', 'clipboardReadWrite', 'clipboardSanitizedWrite', 'notifications'];
const REOPEN_PAUSE_MS = 60_000;
let lastId = 0;

export class BrowserAppWindow implements AppWindow {
  readonly id = ++lastId;
  readonly #options: AppWindowOptions;
  readonly #messages: WindowMessages;
  readonly #startBrowser: () => Promise<RunningBrowser>;
  readonly #events = new Events<AppWindowEvents>();
  /** Names that only this run knows, so that the page's scripts find neither end of the road. */
  readonly #binding = `desk_${randomUUID().replaceAll('-', '')}`;
  readonly #mailbox = `desk:${randomUUID()}`;

  #browser!: RunningBrowser;
  #page!: Session;
  /** Settles when the page can be driven. Nobody waits for it before the interface loads: each wait delays the start. */
  #prepared: Promise<unknown> = Promise.resolve();
  #contexts = new Map<number, PageContext>();
  #outbox: PageOutbox | null = null;
  #source: InterfaceSource | null = null;
  #address = '';
  #allowed: string | null = null;
  #reopenedAt = -Infinity;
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
    this.#source = source;
    this.#address = 'folder' in source ? `${INTERFACE_ORIGIN}/index.html` : source.address;
    await this.#openInterface();
  }

  send(channel: string, payload?: unknown): void {
    this.#outbox?.post(payload === undefined ? ['event', channel] : ['event', channel, payload]);
  }

  focus(): void {
    // A window that closes meanwhile needs no focus.
    this.#reveal().catch(() => {});
  }

  async #reveal(): Promise<void> {
    const { windowId, bounds } = await this.#page.send('Browser.getWindowForTarget');
    if (bounds.windowState === 'minimized')
      await this.#page.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    await this.#page.send('Page.bringToFront');
  }

  close(): void {
    // The browser is gone already when this fails, and the window with it.
    if (!this.#isDestroyed) this.#browser.client.send('Browser.close').catch(() => {});
  }

  get #origin(): string {
    return this.#source && 'address' in this.#source ? new URL(this.#source.address).origin : INTERFACE_ORIGIN;
  }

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
    page.on('Fetch.requestPaused', (request) => void this.#answerRequest(request).catch(() => {}));
    page.on('Page.loadEventFired', () => this.#outbox && this.#events.emit('page-loaded'));
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === page.targetId) this.#address = url;
    });
    // Only what the page's own guard missed gets here, with a window that is closed before it loads.
    page.on('Page.windowOpen', ({ url }) => this.#events.emit('window-requested', url));
    browser.client.on('Target.detachedFromTarget', ({ sessionId }) => sessionId === page.id && this.#end());
    void browser.ended.then(({ orderly }) => (orderly ? this.#end() : this.#reopen(browser)));
    this.#prepared = Promise.all([
      page.send('Page.enable'),
      page.send('Runtime.enable'),
      page.send('Runtime.addBinding', { name: this.#binding }),
      page.send('Runtime.runIfWaitingForDebugger'),
    ]);
    // Whoever loads the interface hears of it.
    this.#prepared.catch(() => {});
  }

  async #openInterface(): Promise<void> {
    const origin = this.#origin;
    await Promise.all([
      this.#prepared,
      this.#page.send('Page.addScriptToEvaluateOnNewDocument', { source: this.#injectedScript(origin) }),
      this.#page.send('Fetch.enable', {
        patterns: [
          { urlPattern: `${INTERFACE_ORIGIN}/*`, requestStage: 'Request' },
          { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' },
          ...(this.#options.dataOrigins ?? []).map((data) => ({ urlPattern: `${data}/*`, requestStage: 'Response' })),
        ],
      }),
      this.#browser.client.send('Browser.grantPermissions', { origin, permissions: PERMISSIONS }),
      this.#page.send('Emulation.setDefaultBackgroundColorOverride', { color: colorOf(this.#options.backgroundColor) }),
    ]);
    await this.#page.send('Page.navigate', { url: this.#address });
  }

  /** The bridge script, wrapped so that what it gets from here is a local name and never a global. */
  #injectedScript(origin: string): string {
    const { bridgeScript, bridgeArguments, devTools, minWidth, minHeight } = this.#options;
    const binding = JSON.stringify(this.#binding);
    const smallest = { width: minWidth, height: minHeight };
    const constants = JSON.stringify({ mailbox: this.#mailbox, bridgeArguments, devTools, smallest });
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
    const isInterface =
      context?.isDefault && context.frameId === this.#page.targetId && context.origin === this.#origin;
    if (call.name !== this.#binding || !isInterface) return;
    const message = JSON.parse(call.payload) as FromPage;
    switch (message[0]) {
      case 'ready':
        this.#outbox?.close();
        this.#outbox = this.#outboxOf(call.executionContextId);
        break;
      case 'request':
        void this.#answer(this.#outbox, message[1], message[2], unpackArguments(message[3]));
        break;
      case 'message':
        this.#messages.message(this, message[1], unpackArguments(message[2]));
        break;
      case 'leave':
        if (this.#mayLoad(message[1])) {
          this.#allowed = message[1];
          void this.#page.send('Page.navigate', { url: message[1] }).catch(() => {});
        }
        break;
      case 'open':
        this.#events.emit('window-requested', message[1]);
    }
  }

  #outboxOf(contextId: number): PageOutbox {
    const page = this.#page;
    return new PageOutbox((delivery) =>
      page.send('Runtime.evaluate', {
        contextId,
        expression: `dispatchEvent(new CustomEvent(${JSON.stringify(this.#mailbox)}, { detail: ${JSON.stringify(delivery)} }))`,
      }),
    );
  }

  async #answer(outbox: PageOutbox | null, id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const value = await this.#messages.request(this, channel, args);
      outbox?.post(value === undefined ? ['answer', id] : ['answer', id, value]);
    } catch (error) {
      console.error(`[Shell] Falló el manejador de '${channel}':`, error);
      outbox?.post(['failure', id, error instanceof Error ? error.message : String(error)]);
    }
  }

  #mayLoad(address: string): boolean {
    return !isCalledOff((event) => this.#events.emit('will-navigate', event), { address });
  }

  async #answerRequest(paused: any): Promise<void> {
    const { requestId, request, frameId, resourceType } = paused;
    const address: string = request.url;
    const page = this.#page;
    if (this.#source && 'folder' in this.#source && new URL(address).origin === INTERFACE_ORIGIN) {
      const file = await serveInterfaceFile(this.#source.folder, address, this.#options);
      await page.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: file.status,
        responseHeaders: Object.entries(file.headers).map(([name, value]) => ({ name, value })),
        body: file.body.toString('base64'),
      });
      return;
    }
    if (request.method === 'OPTIONS' && request.headers['Access-Control-Request-Method']) {
      await page.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: 204,
        responseHeaders: preflightAnswer(request.headers, this.#origin),
      });
      return;
    }
    if (paused.responseStatusCode !== undefined) {
      await page.send('Fetch.continueResponse', {
        requestId,
        responseCode: paused.responseStatusCode,
        responseHeaders: readableHeaders(paused.responseHeaders ?? [], this.#origin),
      });
      return;
    }
    const isForeign =
      resourceType === 'Document' && frameId === page.targetId && new URL(address).origin !== this.#origin;
    const isAllowed = !isForeign || this.#allowed === address || this.#mayLoad(address);
    if (isForeign) this.#allowed = null;
    if (isAllowed) await page.send('Fetch.continueRequest', { requestId });
    else await page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
  }

  async #reopen(dead: RunningBrowser): Promise<void> {
    if (this.#isDestroyed || dead !== this.#browser) return;
    this.#outbox?.close();
    this.#outbox = null;
    if (Date.now() - this.#reopenedAt < REOPEN_PAUSE_MS) return this.#end();
    this.#reopenedAt = Date.now();
    console.warn('[Shell] El navegador de la ventana se cerró de golpe: se abre de nuevo.');
    try {
      this.#take(await this.#startBrowser());
      await this.#openInterface();
    } catch (error) {
      console.error('[Shell] No se pudo abrir de nuevo la ventana:', error);
      this.#end();
    }
  }

  #end(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#outbox?.close();
    this.#outbox = null;
    this.#events.emit('closed');
  }
}

/** "#rrggbb" as the protocol wants it. */
function colorOf(hex: string): { r: number; g: number; b: number } {
  const value = Number.parseInt(hex.slice(1), 16);
  return { r: (value >> 16) & 255, g: (value >> 8) & 255, b: value & 255 };
}
