/** Hands whatever leads out of the interface to the main process, before the browser acts on it. */
import type { FromPage } from '../wire';

/** Only what the guard needs of the Navigation API. */
interface LeavingEvent extends Event {
  readonly destination: { readonly url: string };
  readonly downloadRequest: string | null;
}

/** True for links that would open a window: by their target, or by how they are clicked. */
export function opensWindow(
  target: string,
  click: Pick<MouseEvent, 'button' | 'ctrlKey' | 'metaKey' | 'shiftKey'>,
): boolean {
  const staysHere = ['', '_self', '_top', '_parent'].includes(target.toLowerCase());
  return !staysHere || click.button === 1 || click.ctrlKey || click.metaKey || click.shiftKey;
}

export function guardLinks(tell: (message: FromPage) => void): void {
  const absolute = (address: string | URL = '') => {
    const text = String(address);
    return URL.canParse(text, location.href) ? new URL(text, location.href).href : text;
  };

  window.open = (address) => {
    tell(['open', absolute(address)]);
    return null;
  };

  const onClick = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement && node.href !== '');
    if (!(link instanceof HTMLAnchorElement) || link.download || !opensWindow(link.target, event)) return;
    event.preventDefault();
    tell(['open', link.href]);
  };
  // In the capture phase: a row that keeps clicks to itself must not let its links past the guard.
  addEventListener('click', onClick, true);
  addEventListener('auxclick', (event) => event.button === 1 && onClick(event), true);

  (window as unknown as { navigation: EventTarget }).navigation.addEventListener('navigate', (event) => {
    const { destination, downloadRequest } = event as LeavingEvent;
    if (downloadRequest !== null || new URL(destination.url).origin === location.origin) return;
    event.preventDefault();
    tell(['leave', destination.url]);
  });

  // A file dropped beside its field would be opened in place of the interface.
  for (const type of ['dragover', 'drop'] as const)
    addEventListener(type, (event) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
    });
}
