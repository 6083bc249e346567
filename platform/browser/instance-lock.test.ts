/*
 * Holds the address first with a server that gives no answer, then with the lock itself, and tries
 * to take it both times.
 */
import { randomUUID } from 'node:crypto';
import { createServer } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { lockAddress, takeInstanceLock } from './instance-lock';

test('started again while the former instance is ending, the program opens; beside one that runs it does not', async () => {
  const address = lockAddress(randomUUID(), process.platform);
  // Its process still holds the address, but answers nobody any more.
  const ending = createServer((socket) => {
    // Hanging up without data makes `tryToTake` report `ending`; closing the server frees the
    // address for the next try, 50 ms later.
    socket.on('error', () => {}).destroy();
    ending.close();
  });
  await new Promise<void>((resolve) => ending.listen(address, resolve));

  const heard = vi.fn<() => void>();
  const lock = await takeInstanceLock(address, heard);
  expect(lock).not.toBeNull();
  onTestFinished(() => lock?.release());
  expect(await takeInstanceLock(address, () => {})).toBeNull();
  expect(heard).toHaveBeenCalledOnce();
});
