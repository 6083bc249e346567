/*
 * Checks the background upload of a photo against fake timers, so that the limits of 3 and 20
 * seconds pass at once. The `upload` helper stands in for the real transfer: it stays pending
 * until the test resolves it or the signal it was given is aborted. The tests start uploads with
 * it, move the clock, and look at the handle's state, at what the waiting returns and at which
 * handle a retry gives back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { esperarSubidaDeFoto, iniciarSubidaDeFoto, reintentarSubidaFallida } from './public/member-photo-upload';

const photo = new Blob(['x']);
/** Answers when told to, and fails as soon as it is aborted. */
function upload() {
  let resolve = (_: string) => {};
  const run = vi.fn(
    (_: Blob, signal?: AbortSignal) =>
      new Promise<string>((answer, reject) => {
        // The executor runs as soon as `run` is called, so the test can answer right after
        // starting the upload.
        resolve = answer;
        signal?.addEventListener('abort', () => reject(new Error('aborted')));
      }),
  );
  // Looks `resolve` up when called; handing out the variable itself would give the first, empty
  // function.
  return { run, resolve: (key: string) => resolve(key) };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a photo that is up in time comes with its key; a slow one is given up with a notice', async () => {
  const quick = upload();
  const seen = vi.fn();
  const handle = iniciarSubidaDeFoto(photo, quick.run, seen);
  expect(handle.estado()).toEqual({ fase: 'subiendo' });
  quick.resolve('members/photos/1.jpg');
  expect(await esperarSubidaDeFoto(handle)).toEqual({ clave: 'members/photos/1.jpg', aviso: null });
  expect(seen).toHaveBeenCalledExactlyOnceWith({ fase: 'lista', clave: 'members/photos/1.jpg' });

  const slow = upload();
  const waiting = esperarSubidaDeFoto(iniciarSubidaDeFoto(photo, slow.run, seen));
  // Exactly the default wait at saving, far below the upload's own limit, so it is the waiting
  // that gives up here.
  await vi.advanceTimersByTimeAsync(3000);
  expect(await waiting).toEqual({ clave: null, aviso: 'La foto no se subió; tómala desde el perfil' });
  expect(slow.run.mock.lastCall![1]!.aborted).toBe(true);
  expect(await esperarSubidaDeFoto(null)).toEqual({ clave: null, aviso: null });
});

test('an upload ends after 20 seconds; what failed is tried again with the same photo', async () => {
  const handle = iniciarSubidaDeFoto(photo, upload().run, () => {});
  const again = iniciarSubidaDeFoto(photo, upload().run, () => {});
  const start = vi.fn(() => again);
  // Still uploading, so the same handle comes back and `start` is not used.
  expect(reintentarSubidaFallida(handle, photo, start)).toBe(handle);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await handle.terminada).toBeNull();
  expect(handle.estado()).toMatchObject({ fase: 'falló' });
  expect(reintentarSubidaFallida(handle, photo, start)).toBe(again);
  // It has failed, but without a photo there is nothing to send again.
  expect(reintentarSubidaFallida(handle, null, start)).toBe(handle);
});
