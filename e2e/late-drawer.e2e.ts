import { expect, test } from 'vitest';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym } from './gym';

test('a drawer that was refused because its user had another one gets its sales with "Reintentar"', async () => {
  const gym = await openGym({
    members: 20,
    as: 'direccion',
    prepare: ({ store }) =>
      store.transaction(() =>
        store.run(`UPDATE cash_register_sessions SET status = 'CLOSED' WHERE status <> 'CLOSED'`),
      ),
  });
  const { service, store, page, goTo, press, pressButton, see, type } = gym;
  const { name, barcode, sale_price } = store.get<{ name: string; barcode: string; sale_price: number }>(
    'SELECT * FROM products WHERE barcode IS NOT NULL AND variant_group_id IS NULL AND current_stock > 5',
  )!;
  const atOtherDesk = await signInAs(service, 'owner');
  const other = drawerBody(atOtherDesk);

  service.set({ syncUp: false });
  await atOtherDesk.call('POST /cash-register-sessions/open', other);
  gym.goOffline();
  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('123');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  await see('Corte Activo');
  await gym.scan(barcode);
  await page.getByLabel('Carrito').getByText(name).waitFor();
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  await press('Enter', 'Enter');
  await see('Venta Completada');
  await press('Escape');
  await goTo('#/day-sales');
  await pressButton('Cerrar Corte');
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').and(page.locator(':focus')).waitFor();
  await type(String(123 + sale_price));
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await pressButton('Listo');
  gym.goOnline();
  await expect.poll(gym.unsent, { timeout: 30_000 }).toEqual({ waiting: 0, refused: 2 });

  await atOtherDesk.call(`POST /cash-register-sessions/${other.id}/close`, { actualClosingBalance: 500 });
  await goTo('#/admin/sync-errors');
  const retry = page.getByRole('button', { name: 'Reintentar' });
  const cut = async () =>
    (
      await gym.rows('SELECT status, total_sales, discrepancy FROM cash_register_sessions WHERE opening_balance = 123')
    )[0];
  // The newest is listed first: the close, then the opening.
  await retry.last().dblclick();
  await expect.poll(cut, { timeout: 30_000 }).toMatchObject({ status: 'OPEN', total_sales: sale_price });
  await retry.click();
  await expect.poll(cut, { timeout: 30_000 }).toEqual({ status: 'CLOSED', total_sales: sale_price, discrepancy: 0 });
  expect(await gym.unsent()).toEqual({ waiting: 0, refused: 2 });
}, 180_000);
