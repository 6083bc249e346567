/** The window of the service's document-signing page: one at a time, on an empty session, locked to that page's site. */
import { oneAtATime } from '@/common/async/one-at-a-time';
import type { AppWindow, DesktopShell, SandboxedWindow } from '../../../platform/port';
import { netCodesIn } from './network-errors';

const originOf = (address: string) => (URL.canParse(address) ? new URL(address).origin : null);

/**
 * @param onlyOrigin the signing page's own site in an installed build; null where any web address may be opened, because
 * development and the staging channel reach a signing page on the local network.
 */
function isValidSigningUrl(address: string, onlyOrigin: string | null): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, username, password, hash, origin } = new URL(address);
  // The page receives its request in the fragment.
  if (username || password || !hash) return false;
  return onlyOrigin === null
    ? protocol === 'https:' || protocol === 'http:'
    : protocol === 'https:' && origin === originOf(onlyOrigin);
}

/** Answers null when the page opened, else the reason why not: "URL_INVALIDA" or the load's error name. */
export type OpenSigningWindow = (
  address: string,
  onlyOrigin: string | null,
  parent: AppWindow,
) => Promise<string | null>;

export function createSigningWindow(
  shell: Pick<DesktopShell, 'app' | 'openSandboxedWindow' | 'clearSandboxedSession'>,
): OpenSigningWindow {
  /** Openings and clearings share one queue: a clearing must never empty the session of the next signing. */
  const enqueue = oneAtATime();
  let current: SandboxedWindow | null = null;

  const clearSession = () => shell.clearSandboxedSession().catch(() => undefined);

  async function replaceWindow(parent: AppWindow): Promise<SandboxedWindow> {
    const previous = current;
    current = null;
    if (previous) {
      // Until it is gone, its page could still write into the session that the next one starts from.
      const gone = new Promise<void>((resolve) => previous.on('closed', resolve));
      previous.destroy();
      await gone;
    }
    await clearSession();
    const window = await shell.openSandboxedWindow(
      {
        title: 'Firma de documentos',
        width: 900,
        height: 1000,
        minWidth: 420,
        minHeight: 600,
        devTools: !shell.app.isPackaged,
      },
      parent.isDestroyed ? undefined : parent,
    );
    current = window;
    window.on('closed', () => {
      if (current !== window) return;
      current = null;
      void enqueue(clearSession);
    });
    return window;
  }

  return async (address, onlyOrigin, parent) => {
    if (!isValidSigningUrl(address, onlyOrigin)) return 'URL_INVALIDA';
    const origin = originOf(address);
    const window = await enqueue(() => replaceWindow(parent));

    let blocked = false;
    window.on('will-navigate', (event) => {
      const target = originOf(event.address);
      if (target === origin) return;
      event.preventDefault();
      blocked = true;
      console.warn('[Firma] Bloqueada la salida de la página de firma hacia:', target ?? 'ilegible');
    });
    const closed = new Promise<void>((resolve) => window.on('closed', resolve));
    try {
      // The load of a window that someone closes may never end.
      await Promise.race([window.load(address), closed]);
      return null;
    } catch (error) {
      const code = netCodesIn(error)[0] ?? 'ERR_DESCONOCIDO';
      const gone = window.isDestroyed || current !== window;
      // Aborted without a block: the page replaced its own load.
      if (gone || (code === 'ERR_ABORTED' && !blocked)) return null;
      console.warn('[Firma] No cargó la página de firma:', origin, code);
      window.destroy();
      return code;
    }
  };
}
