/*
 * Opens addresses through the real route table, without the frame, and compares the table's two
 * sources.
 */
import { expect, test } from 'vitest';
import { ROUTE_ORDER } from '@/common/routing/route-order';
import { renderScreen } from '@/common/testing/render-screen';
import { RouteSwitch } from './route-switch';
import { OFFERED_PAGES } from './route-table';

// `/admin` is only the beginning of a known path, which isn't enough for a match.
test.each([
  ['/components', 'Botones'],
  ['/admin/finance', 'Corte de Caja'],
  ['/admin', '404, Sorry the page /admin does not exist!'],
])('%s shows "%s"', async (path, text) => {
  const screen = await renderScreen(<RouteSwitch />, { path });
  await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
});

test('every route has its page, and every page its place among the routes', () => {
  // Sorted, because only the order of trying differs.
  expect(ROUTE_ORDER.map(({ path }) => path).toSorted()).toEqual(Object.keys(OFFERED_PAGES).toSorted());
});
