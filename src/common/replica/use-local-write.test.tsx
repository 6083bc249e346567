/*
 * Runs `useLocalWrite` in a rendered screen against a test replica, with a service whose answer
 * depends on the name it is given. Special names lead to a refusal, a success without a write or a
 * thrown error; other names are inserted. The tests then check the text of the rejection, the
 * stored rows and whether `invalidate` ran.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { okResult, refusedResult } from '@main/bridge/envelope';
import { buildInsert } from '../powersync/write-builders';
import { setPreviewLabel } from '../preview/preview-writes';
import { renderScreenHook } from '../testing/render-screen';
import { useLocalWrite } from './use-local-write';
import { writeLocally } from './write-locally';

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});

async function createSupplier({ name }: { name: string }) {
  if (name === '') return refusedResult('Falta el nombre');
  if (name === 'unchanged') return okResult('s');
  // A rejection instead of an envelope: the hook has to catch it and show `failure` in place of
  // this text.
  if (name === 'bug') throw new TypeError('x is not a function');
  const id = crypto.randomUUID();
  return writeLocally([buildInsert('suppliers', { id, name })], id, 'Failed to create supplier locally');
}

async function mountWrite() {
  const invalidate = vi.fn();
  const failure = 'No se pudo crear el proveedor';
  return {
    invalidate,
    ...(await renderScreenHook(() => useLocalWrite({ write: createSupplier, failure, invalidate }))),
  };
}

test('a double press writes once, and a later press writes again', async () => {
  const { result, replica, invalidate } = await mountWrite();
  const press = () => result.current.mutateAsync({ name: 'Aguas del Norte' });
  const [first, second] = await Promise.all([press(), press()]);
  // The id is random in each run, so equal ids mean that both presses got the answer of one run.
  expect(second).toBe(first);
  expect(await replica.rows('suppliers')).toMatchObject([{ id: first }]);
  expect(invalidate).toHaveBeenCalledOnce();
  await press();
  expect(await replica.rows('suppliers')).toHaveLength(2);
});

test("only a refusal written for the user is shown; SQLite's text and a bug's are not", async () => {
  const { result, replica, invalidate } = await mountWrite();
  const write = (name: string) => result.current.mutateAsync({ name });
  await expect(write('')).rejects.toThrow('Falta el nombre');
  await expect(write('bug')).rejects.toThrow('No se pudo crear el proveedor');
  // Still in force when the preview starts below, so 'Aguas' gets the preview's text only because
  // the hook refuses before it calls the service.
  replica.failWrites();
  await expect(write('Aguas')).rejects.toThrow('No se pudo crear el proveedor');
  setPreviewLabel('Cajero');
  onTestFinished(() => setPreviewLabel(null));
  // Also where there is nothing to write: the screen would say that it was saved.
  for (const name of ['Aguas', 'unchanged'])
    await expect(write(name)).rejects.toThrow('Estás viendo la app como «Cajero»');
  expect(invalidate).not.toHaveBeenCalled();
});
