/*
 * Opens a drawer offline for a user who has meanwhile opened another one elsewhere, sells and
 * closes it, and sees the backend refuse it. Once the other drawer is closed, the refused work is
 * retried from the sync errors page, the opening before the close. The desk's own replica shows
 * whether the sale found its drawer again.
 */
import { expect, test } from 'vitest';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym } from './gym';
import { sellAndClose } from './sell-and-close';

test('a drawer that was refused because its user had another one gets its sales with "Reintentar"', async () => {
  const gym = await openGym({
    members: 20,
    as: 'direccion',
    // Drawers left open by the demo data would get in the way of the two that the test opens.
    prepare: ({ store }) =>
      store.transaction(() =>
        store.run(`UPDATE cash_register_sessions SET status = 'CLOSED' WHERE status <> 'CLOSED'`),
      ),
  });
  const { service, page, goTo, press, pressButton, see, type } = gym;
  const atOtherDesk = await signInAs(service, 'owner');
  const other = drawerBody(atOtherDesk);

  // Sync stops before the other drawer is opened, so this desk can't learn of it and still offers
  // to open its own.
  service.set({ syncUp: false });
  await atOtherDesk.call('POST /cash-register-sessions/open', other);
  gym.goOffline();
  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('123');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  const { salePrice } = await sellAndClose(gym, 123);
  gym.goOnline();
  await expect.poll(gym.unsent, { timeout: 30_000 }).toEqual({ waiting: 0, refused: 2 });

  // As long as the other drawer is open, a retry would meet the same refusal.
  await atOtherDesk.call(`POST /cash-register-sessions/${other.id}/close`, { actualClosingBalance: 500 });
  await goTo('#/admin/sync-errors');
  const retry = page.getByRole('button', { name: 'Reintentar' });
  const cut = async () =>
    (
      await gym.rows('SELECT status, total_sales, discrepancy FROM cash_register_sessions WHERE opening_balance = 123')
    )[0];
  // The newest is listed first: the close, then the opening.
  await retry.last().dblclick();
  await expect.poll(cut, { timeout: 30_000 }).toMatchObject({ status: 'OPEN', total_sales: salePrice });
  // The locator must match a single button here, so the opening's own button has to be gone after
  // its retry.
  await retry.click();
  await expect.poll(cut, { timeout: 30_000 }).toEqual({ status: 'CLOSED', total_sales: salePrice, discrepancy: 0 });
  // The refused count stays at 2 after both retries succeeded, as the rows are kept in the table.
  expect(await gym.unsent()).toEqual({ waiting: 0, refused: 2 });
}, 180_000);
