import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import { ROUTE_ORDER } from './route-order';
import { RouteSwitch } from './route-switch';
import { OFFERED_PAGES } from './route-table';

const { wrapper } = createFakeReplica(() => rowsOf());

test.each([
  ['/components', 'Botones'],
  ['/admin/finance', 'Corte de Caja'],
  ['/admin', '404, Sorry the page /admin does not exist!'],
])('%s shows "%s"', async (path, text) => {
  signInWith('all');
  const { hook } = memoryLocation({ path });
  const screen = await render(
    <Router hook={hook}>
      <RouteSwitch />
    </Router>,
    { wrapper },
  );
  await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
});

test('every page that a feature offers has its place among the routes', () => {
  const places = new Set(ROUTE_ORDER.map(({ path }) => path));
  expect(Object.keys(OFFERED_PAGES).filter((path) => !places.has(path))).toEqual([]);
});
