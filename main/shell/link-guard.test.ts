/*
 * Checks the two address rules by table, then the guard that applies them to a window.
 * `guardedWindow` keeps the listeners that the guard registers, so a test fires the window's
 * events itself. What stayed inside is read from `preventDefault`, and what left from the
 * `openExternal` mock.
 */
import { describe, expect, it, vi } from 'vitest';
import { guardWindowLinks, isAppNavigation, linkDisposition } from './link-guard';

const ORIGIN = 'https://nubo-desk.internal';

// Scheme, host and port must all match, so port 444 or a longer host name is already outside.
// `file:` and `data:` addresses have the opaque origin `null`, which never matches.
it.each([
  ['https://nubo-desk.internal/#/members', true],
  ['https://nubo-desk.internal:444/', false],
  ['https://nubo-desk.internal.example.com/', false],
  ['http://nubo-desk.internal/', false],
  ['file:///etc/passwd', false],
  ['data:text/html,hola', false],
  ['no es una dirección', false],
])('navigation to %s stays inside: %s', (address, inside) => {
  expect(isAppNavigation(address, ORIGIN)).toBe(inside);
});

// The Spotify pattern is tested on the address as given: `%20` fits it, a bare space doesn't, and
// a track is no search.
it.each([
  ['https://wa.me/525512345678?text=Hola', 'external'],
  ['mailto:socio@example.com', 'external'],
  ['tel:+525512345678', 'external'],
  ['spotify:search:Luis%20Miguel', 'external'],
  ['spotify:search:Luis Miguel', 'deny'],
  ['spotify:track:123', 'deny'],
  ['file:///C:/Windows/System32/cmd.exe', 'deny'],
  ['javascript:alert(1)', 'deny'],
  ['', 'deny'],
])('%s → %s', (address, disposition) => {
  expect(linkDisposition(address)).toBe(disposition);
});

describe('guardWindowLinks', () => {
  function guardedWindow(openExternal = vi.fn(async () => {})) {
    const listeners = new Map<string, (argument: any) => void>();
    guardWindowLinks(
      { on: (event, listener) => (listeners.set(event, listener as (argument: any) => void), () => {}) },
      openExternal,
      ORIGIN,
    );
    const navigate = (address: string) => {
      const event = { address, preventDefault: vi.fn() };
      listeners.get('will-navigate')?.(event);
      // True when the guard let the navigation go on.
      return event.preventDefault.mock.calls.length === 0;
    };
    return { navigate, request: (address: string) => listeners.get('window-requested')?.(address), openExternal };
  }

  it('lets the interface navigate and opens web pages outside', () => {
    const { navigate, request, openExternal } = guardedWindow();
    expect(navigate(`${ORIGIN}/#/caja`)).toBe(true);
    expect(navigate('https://example.com/')).toBe(false);
    request('https://example.com/otra');
    // Exactly two calls: the interface's own navigation was not opened outside as well.
    expect(openExternal.mock.calls).toEqual([['https://example.com/'], ['https://example.com/otra']]);
  });

  it('logs refused addresses and failed openings without query or fragment', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { navigate, request } = guardedWindow(
      vi.fn(async () => {
        throw new Error('sin programa');
      }),
    );
    expect(navigate('file:///firma?token=secreto#x')).toBe(false);
    request('https://example.com/a?token=secreto');
    // The refusal is logged at once, but the failed opening only when its promise rejects, after
    // `request` has returned. Without the wait, the check below could miss the second warning.
    await vi.waitFor(() => expect(warn).toHaveBeenCalledTimes(2));
    expect(JSON.stringify(warn.mock.calls)).not.toContain('secreto');
  });
});
