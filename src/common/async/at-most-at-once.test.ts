/*
 * Drives five jobs through a limiter of two and settles each one by hand, so that the order of
 * starts can be checked after every ending. It covers a job that fails, two that end together, and
 * a job that comes once the queue has run empty.
 */
import { expect, test } from 'vitest';
import { atMostAtOnce } from './at-most-at-once';

test('jobs start in their order, as many at once as allowed; one that fails gives its place to the next', async () => {
  const started: number[] = [];
  // Filled by each job as it starts, so ends[2] does not exist until job 2 has begun; settling a
  // job that still waits would throw here.
  const ends: { resolve: () => void; reject: (reason: Error) => void }[] = [];
  const inTurn = atMostAtOnce(2);
  // All five are handed in within the same turn: jobs 0 and 1 take the two places, and 2, 3 and 4
  // queue in that order.
  const jobs = [0, 1, 2, 3, 4].map((job) =>
    inTurn(() => {
      started.push(job);
      return new Promise<void>((resolve, reject) => (ends[job] = { resolve, reject }));
    }),
  );
  // No await is needed before this check, because a job that finds a free place is called
  // synchronously.
  expect(started).toEqual([0, 1]);
  ends[1]!.reject(new Error('disk I/O error'));
  // Waiting for the rejection also lets job 2 start, since the limiter wakes the next job before
  // the failure reaches the caller.
  await expect(jobs[1]).rejects.toThrow('disk I/O error');
  expect(started).toEqual([0, 1, 2]);
  ends[0]!.resolve();
  ends[2]!.resolve();
  // Job 1 is left out because it has already rejected and would make Promise.all reject too.
  await Promise.all([jobs[0], jobs[2]]);
  expect(started).toEqual([0, 1, 2, 3, 4]);
  ends[3]!.resolve();
  ends[4]!.resolve();
  await Promise.all(jobs.slice(3));

  // With nothing waiting, the endings of jobs 3 and 4 bring the running count from 2 down to 0. If
  // both places still counted as taken, this job would queue with nobody left to wake it, and the
  // test would time out.
  const last = inTurn(async () => 'last');
  expect(await last).toBe('last');
});
