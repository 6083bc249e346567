/*
 * Proves the order of a renewal: the queue of uploads is asked again until it is empty, and only
 * then is the server called. The faked query and the faked fetch write into one list, so the list
 * shows their order.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { clearReplicaAdapter, type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult } from '@main/bridge/envelope';
import { lockerRentalsService } from './lockers-services';

test('a renewal waits until the server knows which drawer is open: its cash is booked there', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  const steps: string[] = [];
  // Two answers with a waiting row, then an empty one. A fourth query would find nothing to shift
  // and fail the test.
  const waiting = [[{ 1: 1 }], [{ 1: 1 }], []];
  const query = async () => {
    const rows = waiting.shift()!;
    steps.push(rows.length > 0 ? 'a step of the drawer waits' : 'all is uploaded');
    return okResult(rows);
  };
  registerReplicaAdapter({ query } as Partial<PowerSyncAdapter> as PowerSyncAdapter);
  onTestFinished(clearReplicaAdapter);
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    steps.push('renewed');
    return new Response('{}');
  });
  expect(await lockerRentalsService.renew('r', { period: 'DAILY', amount: 20 })).toMatchObject({ success: true });
  expect(steps).toEqual(['a step of the drawer waits', 'a step of the drawer waits', 'all is uploaded', 'renewed']);
});
