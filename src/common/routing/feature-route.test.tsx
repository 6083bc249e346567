/*
 * Mounts one lazy page twice: the first mount suspends and must keep its count, the second must
 * render without the fallback.
 */
import { Suspense, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { lazyPage } from './feature-route';

function Counter() {
  const [count, setCount] = useState(0);
  return <button onClick={() => setCount(count + 1)}>{count}</button>;
}

test('a page that is awaited keeps its state once it is there, and opens without waiting from then on', async () => {
  const Page = lazyPage(async () => ({ Counter }), 'Counter');
  const Waiting = vi.fn(() => null);
  const open = () => (
    <Suspense fallback={<Waiting />}>
      <Page />
    </Suspense>
  );
  const first = await render(open());
  await first.getByRole('button').click();
  // The code is loaded by now, so a page that chose its component anew on this render would
  // remount `Counter` and show 0, not 1.
  await first.rerender(open());
  await expect.element(first.getByRole('button')).toHaveTextContent('1');
  expect(Waiting).toHaveBeenCalled();
  await first.unmount();

  // Forgets the first mount's fallback calls, which would fail the last check.
  Waiting.mockClear();
  const second = await render(open());
  await expect.element(second.getByRole('button')).toHaveTextContent('0');
  expect(Waiting).not.toHaveBeenCalled();
});
