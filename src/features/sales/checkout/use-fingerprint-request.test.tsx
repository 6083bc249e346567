/*
 * Runs the fingerprint request through different orders of events after sale s1 and checks two
 * results: whose capture is open at the end, and how often the cashier was told that it was
 * skipped. Each request belongs to s1, so recording s2 before it can open turns it into a notice.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { forgetFingerprintRequests, useRequestedFingerprint } from '@/common/people/fingerprint-request';
import { toast } from '@/common/ui/feedback/toast';
import { useFingerprintRequest } from './use-fingerprint-request';

test.each([
  ['ask', undefined, 0],
  ['ask, close', 'm1', 0],
  ['close, ask', 'm1', 0],
  ['leave the page, ask', 'm1', 0],
  ['ask, leave the page', 'm1', 0],
  ['ask, next sale, close', undefined, 1],
  ['close, next sale, close, ask', undefined, 1],
])(
  'after a sale, "%s" opens the capture for %s and says %i times that it was skipped',
  async (order, memberId, skipped) => {
    const told = vi.spyOn(toast, 'info');
    // The requested fingerprint outlives the rendered hooks, so it would leak into the next row.
    onTestFinished(forgetFingerprintRequests);
    const { result: requested, act } = await renderHook(() => useRequestedFingerprint());
    const { result, unmount } = await renderHook(() => useFingerprintRequest());
    const steps: Record<string, () => unknown> = {
      'leave the page': unmount,
      ask: () => result.current.ask({ memberId: 'm1', memberName: 'Ana', saleId: 's1' }),
      close: () => result.current.summaryClosed(),
      'next sale': () => result.current.saleRecorded('s2'),
    };
    result.current.saleRecorded('s1');
    // Each step is awaited by itself, so effects such as the cleanup on unmount have run before
    // the next.
    for (const step of order.split(', '))
      await act(async () => {
        await steps[step]!();
      });
    expect(requested.current?.memberId).toBe(memberId);
    expect(told).toHaveBeenCalledTimes(skipped);
  },
);
