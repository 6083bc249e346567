/** A window for a page of the service: a private session of its own, no bridge, no permissions, no downloads. */
import type { SandboxedWindow, SandboxedWindowEvents, SandboxedWindowOptions, Unsubscribe } from '../port';
import { Events, isCalledOff } from './events';
import type { PipeClient, Session } from './pipe-client';

/**
 * Runs in a world of its own that the page can't see. Addresses for other programs (mail, telephone) never reach the
 * network, so nothing else would stop them.
 */
const guardScript = (devTools: boolean) => `
navigation.addEventListener('navigate', (event) => {
  if (!/^(https?|about|blob):/.test(event.destination.url)) event.preventDefault();
});
if (!${devTools}) {
  addEventListener('contextmenu', (event) => event.preventDefault(), true);
  addEventListener('keydown', (event) => {
    if (event.key === 'F12' || (event.ctrlKey && event.shiftKey && /^[ijc]$/i.test(event.key))) event.preventDefault();
  }, true);
}`;

export class BrowserSandboxedWindow implements SandboxedWindow {
  readonly #page: Session;
  readonly #events = new Events<SandboxedWindowEvents>();
  #isDestroyed = false;

  private constructor(page: Session) {
    this.#page = page;
  }

  static async open(
    client: PipeClient,
    page: Session,
    options: SandboxedWindowOptions,
  ): Promise<BrowserSandboxedWindow> {
    const window = new BrowserSandboxedWindow(page);
    client.on('Target.detachedFromTarget', ({ sessionId }) => sessionId === page.id && window.#end());
    page.on('Fetch.requestPaused', (request) => void window.#judge(request).catch(() => {}));
    await Promise.all([
      page.send('Page.enable'),
      page.send('Page.setDownloadBehavior', { behavior: 'deny' }),
      page.send('Page.addScriptToEvaluateOnNewDocument', {
        worldName: 'guard',
        source: guardScript(options.devTools),
      }),
      page.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }),
      page.send('Runtime.runIfWaitingForDebugger'),
    ]);
    const { windowId } = await page.send('Browser.getWindowForTarget');
    const { width, height } = options;
    await page.send('Browser.setWindowBounds', { windowId, bounds: { width, height } });
    // The browser drops the session with its last window, but in its own time: it may still hold the one before.
    await window.clearSession();
    return window;
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  on<E extends keyof SandboxedWindowEvents>(
    event: E,
    listener: (...args: SandboxedWindowEvents[E]) => void,
  ): Unsubscribe {
    return this.#events.on(event, listener);
  }

  async clearSession(): Promise<void> {
    await Promise.all([this.#page.send('Network.clearBrowserCookies'), this.#page.send('Network.clearBrowserCache')]);
  }

  async load(address: string): Promise<void> {
    const { origin } = new URL(address);
    await this.#page.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
    const { errorText } = await this.#page.send('Page.navigate', { url: address });
    if (errorText) throw new Error(`${errorText} loading ${origin}`);
  }

  destroy(): void {
    // Gone already when this fails.
    this.#page.send('Target.closeTarget', { targetId: this.#page.targetId }).catch(() => {});
  }

  async #judge({ requestId, request, frameId }: any): Promise<void> {
    const isStopped =
      frameId === this.#page.targetId &&
      isCalledOff((event) => this.#events.emit('will-navigate', event), { address: request.url as string });
    if (isStopped) await this.#page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    else await this.#page.send('Fetch.continueRequest', { requestId });
  }

  #end(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#events.emit('closed');
  }
}
