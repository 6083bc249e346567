/** Reads the links of every route, so that none leads a role to a page that it may not open. */
import { expect, test } from 'vitest';
import { ROUTE_ORDER, routePatternOf } from '@/common/routing/route-order';
import { openGym } from './gym';
import { addressOf } from './route-addresses';
import { waitUntilSettled } from './wait-until-settled';

// Each account visits every route once, noting the pages that refuse it and the links it is shown.
// Links are judged only after the last route, because one may lead to a page that is visited
// later.
test.for(['gerencia', 'caja', 'recepcion', 'entrenador'])(
  'no link leads %s to a page that is closed to them',
  { timeout: 600_000 },
  async (account) => {
    const { page, store, goTo } = await openGym({ members: 60, as: account });
    const closed = new Set<string>();
    const links: { to: string; seen: string }[] = [];
    for (const { path } of ROUTE_ORDER) {
      // Routes with parameters need a record that exists, so the address is built with a query on
      // the gym's store.
      await goTo(`#${await addressOf(path, (sql) => store.get(sql))}`);
      await waitUntilSettled(page);
      if (await page.getByRole('heading', { name: 'Permiso Requerido' }).isVisible()) closed.add(path);
      const found = await page
        .locator('a[href^="#/"]')
        .evaluateAll((anchors) => anchors.map((anchor) => [anchor.getAttribute('href')!, anchor.textContent] as const));
      // Dropping the "#" turns an address into a path, and its pattern can then be compared with
      // the closed routes.
      for (const [address, text] of found)
        links.push({ to: routePatternOf(address.slice(1)), seen: `"${text}" on ${path}` });
    }
    // Without these two bounds the test would also pass if no page were recognised as closed, or
    // if all were.
    expect(closed.size).toBeGreaterThan(0);
    expect(closed.size).toBeLessThan(ROUTE_ORDER.length);
    expect(links.filter(({ to }) => closed.has(to)).map(({ to, seen }) => `${seen} → ${to}`)).toEqual([]);
  },
);
