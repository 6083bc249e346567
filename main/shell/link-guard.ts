/** Keeps the window on the interface and hands the links it may open to the operating system. */
import { withoutQuery } from '@/common/error-reporting/scrub-report';
import type { AppWindow } from '../../platform/port';

const SPOTIFY_SEARCH = /^spotify:search:[A-Za-z0-9\-_.!~*'()%]+$/;
const OPENED_OUTSIDE = new Set(['http:', 'https:', 'mailto:', 'tel:']);

const parse = (address: string) => (URL.canParse(address) ? new URL(address) : null);

/** True when a navigation stays inside the program. Its paths live in the hash, so the origin decides. */
export function isAppNavigation(address: string, interfaceOrigin: string): boolean {
  const target = parse(address);
  return target !== null && target.origin !== 'null' && target.origin === parse(interfaceOrigin)?.origin;
}

export function linkDisposition(address: string): 'external' | 'deny' {
  const target = parse(address);
  if (!target) return 'deny';
  if (target.protocol === 'spotify:') return SPOTIFY_SEARCH.test(address) ? 'external' : 'deny';
  return OPENED_OUTSIDE.has(target.protocol) ? 'external' : 'deny';
}

export function guardWindowLinks(
  window: Pick<AppWindow, 'on'>,
  openExternal: (address: string) => Promise<void>,
  interfaceOrigin: string,
): void {
  const openOrLog = (address: string, refusal: string) => {
    if (linkDisposition(address) === 'deny') {
      console.warn(`[ExternalLinks] ${refusal}:`, withoutQuery(address));
      return;
    }
    openExternal(address).catch((error: unknown) => {
      console.warn('[ExternalLinks] No se pudo abrir fuera de la app:', withoutQuery(address), error);
    });
  };

  window.on('window-requested', (address) => openOrLog(address, 'window.open negado'));
  window.on('will-navigate', (event) => {
    if (isAppNavigation(event.address, interfaceOrigin)) return;
    event.preventDefault();
    openOrLog(event.address, 'Navegación negada');
  });
}
