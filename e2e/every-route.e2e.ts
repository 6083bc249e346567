/** Opens every route of the table, so that a new screen is checked without anybody adding it here. */
import { expect, test } from 'vitest';
import { ROUTE_ORDER } from '@/common/routing/route-order';
import { accessibilityFindings, loadAxe } from './accessibility-findings';
import { crampedLists } from './cramped-lists';
import { openGym } from './gym';
import { sendUnknownCodes } from './newer-server';
import { addressOf } from './route-addresses';
import { waitUntilSettled } from './wait-until-settled';

const LAPTOP = { width: 1366, height: 700 };
/** The same screen at 150 %, as people with poor sight set it. */
const ENLARGED = { width: 911, height: 450 };

interface RouteVisit {
  role: string;
  account: string;
  colorScheme: 'light' | 'dark';
  size: typeof LAPTOP;
  prepare?: typeof sendUnknownCodes;
}

test.for<RouteVisit>([
  { role: 'owner', account: 'direccion', colorScheme: 'light', size: LAPTOP },
  { role: 'cashier', account: 'caja', colorScheme: 'dark', size: LAPTOP },
  {
    role: 'owner of a gym on a newer server',
    account: 'direccion',
    colorScheme: 'dark',
    size: ENLARGED,
    prepare: sendUnknownCodes,
  },
])(
  'every route opens for the $role without a crash, a console error, a serious accessibility finding or a list without room for a row',
  { timeout: 600_000 },
  async ({ account, colorScheme, size, prepare }) => {
    const { page, store, goTo } = await openGym({ members: 60, as: account, prepare });
    await page.setViewportSize(size);
    await page.emulateMedia({ colorScheme });
    await loadAxe(page);

    const findings: string[] = [];
    const note = (finding: string) => findings.push(`${new URL(page.url()).hash} ${finding}`);
    page.on('pageerror', (error) => note(`uncaught: ${error.stack}`));
    page.on('console', (message) => {
      // Every five minutes the window asks for its own user, which a cashier may not read. The browser logs the refusal.
      const isSessionCheck = /\/users\/[^/]+$/.test(message.location().url);
      if (message.type() === 'error' && !isSessionCheck) note(`console: ${message.text()}`);
    });

    for (const [index, { path }] of ROUTE_ORDER.entries()) {
      await goTo(`#${await addressOf(path, (sql) => store.get(sql))}`);
      await waitUntilSettled(page);
      // The error boundary replaces the whole interface, so later routes could not be checked.
      if (await page.getByRole('button', { name: 'Recargar aplicación' }).isVisible()) {
        note('crashed');
        break;
      }
      // The main menu is the same on every page.
      const exclude = index === 0 ? [] : ['nav[aria-label="Menú principal"]'];
      (await accessibilityFindings(page, { exclude })).forEach(note);
      (await crampedLists(page)).forEach(note);
    }
    expect(findings).toEqual([]);
  },
);
