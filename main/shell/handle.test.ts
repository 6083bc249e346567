/*
 * Rejects an operation bound with `handleSafely` and looks at the envelope the window gets: the
 * code is the one given at binding, and the text depends on the error's message.
 */
import { expect, test, vi } from 'vitest';
import { createWindowRequests } from './testing/window-requests';

// `EACCES` alone doesn't decide: refused by a file it is reworded, refused by a connection it
// keeps its own text.
test.each([
  ['ENOSPC: no space left on device, write', /^El disco de este equipo está lleno\. Libera espacio/],
  ['database or disk is full', /^El disco de este equipo está lleno\. Libera espacio/],
  ["EACCES: permission denied, open 'C:\\desk.json'", /^Este equipo no deja escribir en su disco/],
  ['disk I/O error', /^El disco de este equipo no responde bien/],
  ['connect EACCES 192.168.1.201:80', /^connect EACCES/],
  ['No hay impresora configurada', /^No hay impresora configurada$/],
])('%s reaches the window in words for the user', async (said, shown) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { requests, ask } = createWindowRequests();
  requests.handleSafely('db:powersync:unwatch', 'ANY_CODE', 'Failed', () => Promise.reject(new Error(said)));
  expect(await ask('db:powersync:unwatch', 'w')).toMatchObject({
    success: false,
    error: { code: 'ANY_CODE', message: expect.stringMatching(shown) },
  });
});
