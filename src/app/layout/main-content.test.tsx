import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { MainContent } from './main-content';

test('a new page begins at its top, and going back finds the earlier one where it was left', async () => {
  const { hook, navigate } = memoryLocation({ path: '/members' });
  const { getByRole } = await render(
    <Router hook={hook}>
      <div style={{ height: 300 }}>
        <MainContent sidebarCollapsed={false}>
          <div style={{ height: 2000 }} />
        </MainContent>
      </div>
    </Router>,
  );
  const column = getByRole('main').element();
  // Listens before the change, because the scroll event comes later and MainContent records the
  // position in its handler for that event.
  const scrolled = new Promise((resolve) => column.addEventListener('scroll', resolve, { once: true }));
  column.scrollTop = 500;
  await scrolled;

  navigate('/sales');
  await expect.poll(() => column.scrollTop).toBe(0);
  // memoryLocation fires no popstate, so it is sent by hand, and before navigate, because the new
  // path reads and clears the flag.
  dispatchEvent(new PopStateEvent('popstate'));
  navigate('/members');
  await expect.poll(() => column.scrollTop).toBe(500);
});
