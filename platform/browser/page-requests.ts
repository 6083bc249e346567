/** Intercepts the page's requests: serves the interface from disk, adds CORS headers and blocks foreign pages. */
import { followDetour } from '../detours';
import { INTERFACE_ORIGIN, type AppWindowOptions, type InterfaceSource } from '../port';
import { contentSecurityPolicy } from './content-security-policy';
import { preflightAnswer, readableHeaders, type Header } from './cross-origin';
import { serveInterfaceFile, withPageConstants } from './interface-files';
import type { Session } from './pipe-client';

/** A request that the browser has paused, before it is sent or once its response headers have arrived. */
interface PausedRequest {
  requestId: string;
  request: { url: string; method: string; headers: Record<string, string> };
  /**
   * Equals the page's target id for its top frame, which is how `#answer` tells a navigation of
   * the window from one inside a frame.
   */
  frameId: string;
  resourceType: string;
  /**
   * Absent while the request has yet to be sent; `#answer` tells the two stages apart by it.
   */
  responseStatusCode?: number;
  responseHeaders?: Header[];
}

const policyHeader = (html: string): Header => ({
  name: 'Content-Security-Policy',
  value: contentSecurityPolicy(html),
});

export class PageRequests {
  readonly #source: InterfaceSource;
  readonly #options: AppWindowOptions;
  /**
   * Asked only when the top frame's document would go to another origin; false aborts that
   * navigation.
   */
  readonly #mayLeaveTo: (address: string) => boolean;

  constructor(source: InterfaceSource, options: AppWindowOptions, mayLeaveTo: (address: string) => boolean) {
    this.#source = source;
    this.#options = options;
    this.#mayLeaveTo = mayLeaveTo;
  }

  /** The interface's own origin. */
  get origin(): string {
    // With a folder there is no server, so the fixed origin stands in and `#answer` fulfils what
    // is asked of it.
    return 'address' in this.#source ? new URL(this.#source.address).origin : INTERFACE_ORIGIN;
  }

  async watch(page: Session): Promise<void> {
    // Listens before `Fetch.enable` is sent, so no paused request goes unheard. An answer that
    // throws becomes a failed request, because the browser would otherwise hold it and the page
    // would wait.
    page.on('Fetch.requestPaused', (paused: PausedRequest) => {
      this.#answer(page, paused)
        .catch(() => page.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' }))
        // The page that asked is gone.
        .catch(() => {});
    });
    const document = { resourceType: 'Document' };
    // A pattern without `requestStage` pauses before sending. A document from a development server
    // therefore pauses twice: first to be let through, then with its response, when its HTML can
    // be changed.
    await page.send('Fetch.enable', {
      patterns: [
        { urlPattern: `${INTERFACE_ORIGIN}/*` },
        { urlPattern: '*', ...document },
        ...('address' in this.#source
          ? [{ urlPattern: `${this.origin}/*`, ...document, requestStage: 'Response' }]
          : []),
        ...Object.keys(this.#options.detours ?? {}).map((origin) => ({ urlPattern: `${origin}/*` })),
        ...(this.#options.dataOrigins ?? []).map((data) => ({ urlPattern: `${data}/*`, requestStage: 'Response' })),
      ],
    });
  }

  async #answer(page: Session, paused: PausedRequest): Promise<void> {
    const { requestId, request } = paused;
    const { origin } = new URL(request.url);
    // The protocol carries bodies as base64 inside JSON, so text and bytes both pass through a
    // Buffer.
    const fulfill = (responseCode: number, responseHeaders: Header[], body: Buffer | string = '') =>
      page.send('Fetch.fulfillRequest', {
        requestId,
        responseCode,
        responseHeaders,
        body: Buffer.from(body).toString('base64'),
      });

    // Has to come before the other branches: nothing listens at this origin, so a request let
    // through to the network would find no file.
    if ('folder' in this.#source && origin === INTERFACE_ORIGIN) {
      const { status, type, body } = await serveInterfaceFile(this.#source.folder, request.url, this.#options);
      const headers = [
        { name: 'Content-Type', value: type },
        { name: 'Cache-Control', value: 'no-store' },
      ];
      // The policy is computed from the body as it is served, with the page constants already in
      // it.
      if (paused.resourceType === 'Document') headers.push(policyHeader(body.toString('utf8')));
      await fulfill(status, headers, body);
    } else if (request.method === 'OPTIONS' && request.headers['Access-Control-Request-Method']) {
      await fulfill(204, preflightAnswer(request.headers, this.origin));
    } else if (paused.responseStatusCode !== undefined && origin === this.origin) {
      // The development server's page doesn't know this window's constants.
      const { body, base64Encoded } = await page.send('Fetch.getResponseBody', { requestId });
      const html = Buffer.from(body, base64Encoded ? 'base64' : 'utf8').toString('utf8');
      // These two headers replace all that the server sent, since the body below is rewritten as
      // UTF-8 text.
      const headers = [{ name: 'Content-Type', value: 'text/html; charset=utf-8' }, policyHeader(html)];
      await fulfill(paused.responseStatusCode, headers, withPageConstants(html, this.#options.pageConstants ?? {}));
    } else if (paused.responseStatusCode !== undefined) {
      // Only the headers change here; the body goes on to the page as it came.
      await page.send('Fetch.continueResponse', {
        requestId,
        responseCode: paused.responseStatusCode,
        responseHeaders: readableHeaders(paused.responseHeaders ?? [], this.origin),
      });
    } else {
      const leaves = paused.resourceType === 'Document' && paused.frameId === page.targetId && origin !== this.origin;
      if (leaves && !this.#mayLeaveTo(request.url))
        await page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else {
        const target = followDetour(request.url, this.#options.detours ?? {});
        // Spreading `false` adds nothing, so `url` is sent only when a detour changed it.
        await page.send('Fetch.continueRequest', { requestId, ...(target !== request.url && { url: target }) });
      }
    }
  }
}
