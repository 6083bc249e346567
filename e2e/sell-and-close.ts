/*
 * Puts a desk opened by `openGym` through a cash sale, and then through the count that closes its
 * drawer. `sellAndClose` runs `sellForCash` first, so the drawer has to be open beforehand, and
 * the sale's summary has to be dismissed before the page can move on. Both return the sale price
 * for the caller's sums.
 */
import { readSummary } from './desk';
import type { openGym } from './gym';

type Gym = Awaited<ReturnType<typeof openGym>>;

/** Sells one product for cash at the till of the open drawer. */
export async function sellForCash({ page, press, scan, see, store }: Gym) {
  const { name, barcode, sale_price } = store.get<{ name: string; barcode: string; sale_price: number }>(
    'SELECT * FROM products WHERE barcode IS NOT NULL AND variant_group_id IS NULL AND current_stock > 5',
  )!;
  await see('Corte Activo');
  await scan(barcode);
  await page.getByLabel('Carrito').getByText(name).waitFor();
  await press('Alt+c', 'Enter');
  // Keys go to whatever has the focus, so the next Enter has to wait for the field.
  await page.locator('input:focus').waitFor();
  await press('Enter', 'Enter');
  await see('Venta Completada');
  return { salePrice: sale_price };
}

/** Makes such a sale, counts the drawer without a difference and closes it. */
export async function sellAndClose(gym: Gym, openingBalance: number) {
  const { goTo, page, press, pressButton, see, type } = gym;
  const { salePrice } = await sellForCash(gym);
  await readSummary(page).press('Escape');
  await goTo('#/day-sales');
  await pressButton('Cerrar Corte');
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').and(page.locator(':focus')).waitFor();
  // With an opening balance of 300 and a price of 50, 350 is typed. That balances only if no other
  // cash went through this drawer.
  await type(String(openingBalance + salePrice));
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await pressButton('Listo');
  return { salePrice };
}
