/*
 * Counts two products at a desk whose connection is cut while another desk sells one of them, then
 * follows the stock until both desks agree. The till stays connected to the service directly, and
 * the shelf desk goes through a line that can be cut and restored. The order matters: the count is
 * typed before the sale, sent after it, and must correct the stock by the difference it found
 * instead of overwriting the sale.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym, openGymDesk } from './gym';
import { openLine } from './switchable-line';

/**
 * The two products cover both outcomes: water is counted one short and is corrected without
 * approval, protein is counted two short and has to be approved.
 */
const WATER = {
  id: randomUUID(),
  name: 'Agua',
  sku: 'BEB-1',
  barcode: '7501234567890',
  salePrice: 20,
  currentStock: 10,
};
const PROTEIN = {
  id: randomUUID(),
  name: 'Proteína',
  sku: 'PRO-1',
  barcode: '7509876543210',
  salePrice: 900,
  currentStock: 5,
};

test('shelves are counted without a network while another desk sells from them, and the stock ends right', async () => {
  const till = await openGym({
    as: 'caja',
    async prepare(service) {
      // The owner creates the catalogue and the cashier opens the drawer, so the till can sell as
      // soon as it has synced.
      const [owner, cashier] = [await signInAs(service, 'owner'), await signInAs(service, 'cashier')];
      const categoryId = randomUUID();
      await owner.call('POST /product-categories', { id: categoryId, name: 'Mostrador' });
      await owner.call('POST /products', { ...WATER, categoryId, cost: 10 });
      await owner.call('POST /products', { ...PROTEIN, categoryId, cost: 600 });
      await cashier.call('POST /cash-register-sessions/open', drawerBody(cashier));
    },
  });
  const { service, store } = till;
  const stockOf = ({ id }: typeof WATER) =>
    store.get<{ current_stock: number }>('SELECT current_stock FROM products WHERE id = ?', id)!.current_stock;
  const line = await openLine(service);
  // The line's environment is spread over the default addresses in `openGymDesk`, so cutting it
  // leaves the till connected.
  const shelf = await openGymDesk(service, { as: 'direccion', env: line.env });

  await shelf.goTo('#/inventory/counts/new');
  const quantityOf = ({ name }: typeof WATER) => shelf.page.getByLabel(`Cantidad contada de ${name}`);
  await quantityOf(WATER).and(shelf.page.locator(':focus')).waitFor();
  // The cut comes after the sheet has loaded, so the desk goes on with the stock it knew: 10 and
  // 5.
  line.cut();
  await shelf.see('Sin conexión.');
  await shelf.scan(PROTEIN.barcode);
  await quantityOf(PROTEIN).and(shelf.page.locator(':focus')).waitFor();
  await shelf.type('3');
  await shelf.scan(WATER.barcode);
  await quantityOf(WATER).and(shelf.page.locator(':focus')).waitFor();
  // The digits of the second barcode were typed while the protein field had the focus, and none
  // may remain in it.
  expect(await quantityOf(PROTEIN).inputValue()).toBe('3');
  await shelf.type('9');

  await till.goTo('#/sales');
  await till.page.getByRole('button', { name: PROTEIN.name }).waitFor();
  await till.scan(PROTEIN.barcode);
  await till.page.getByLabel('Carrito').getByText(PROTEIN.name).waitFor();
  await till.press('Alt+c', 'Enter');
  await till.page.locator('input:focus').waitFor();
  await till.press('Enter', 'Enter');
  await till.see('Venta Completada');
  // One of the five was sold, and the desk without a network doesn't know it.
  await expect.poll(() => stockOf(PROTEIN)).toBe(4);

  // The last row leads to the review, and nothing is sent before every large difference has its reason.
  await shelf.press('Enter', 'Enter');
  await shelf.focused('Revisar diferencias');
  await shelf.press('Enter');
  // Only protein needs a reason: it is short by 2 of 5, water by 1 of 10.
  await shelf.see('Falta 1 explicación para poder enviar.');
  const reason = shelf.page.getByRole('combobox', { name: /Proteína$/ });
  await reason.focus();
  await shelf.press('Enter');
  await shelf.page.locator('[role=option]:focus').waitFor();
  // Typing the first letters moves to the option that starts with them.
  await shelf.type('No lo');
  await shelf.press('Enter');
  await reason.getByText('No lo sé').waitFor();
  await shelf.pressButton('Enviar conteo');
  await shelf.see('Pendiente de enviar');
  // The count is still waiting on the desk, so the server shows the sale and nothing else.
  expect([stockOf(WATER), stockOf(PROTEIN)]).toEqual([10, 4]);

  line.restore();
  await shelf.page.getByText('Conteo enviado').waitFor({ timeout: 60_000 });
  // Water went from 10 to 9 on arrival, while protein keeps its 4 until somebody approves the
  // difference.
  expect([stockOf(WATER), stockOf(PROTEIN)]).toEqual([9, 4]);
  expect(await shelf.unsent()).toEqual({ waiting: 0, refused: 0 });

  await shelf.goTo('#/inventory/counts');
  await shelf.page.getByRole('tab', { name: 'Pendientes (1)' }).click();
  await shelf.pressButton('Resolver la diferencia de Proteína');
  // The review compares with the stock at the time of counting, 5, and not with the present 4.
  await shelf.see('contó 3 · sistema 5');
  await shelf.pressButton('Aprobar');
  await shelf.pressButton('Aplicar (1)');
  // The tab loses its number once nothing is left to resolve.
  await shelf.page.getByRole('tab', { name: 'Pendientes', exact: true }).waitFor();
  // The difference of 3 - 5 = -2 is applied to the present 4, which gives 2. Setting the stock to
  // the counted 3 would have lost the sale.
  expect([stockOf(WATER), stockOf(PROTEIN)]).toEqual([9, 2]);
  await expect
    .poll(() => till.rows('SELECT current_stock FROM products WHERE id = ?', PROTEIN.id), { timeout: 20_000 })
    .toEqual([{ current_stock: 2 }]);
}, 180_000);
