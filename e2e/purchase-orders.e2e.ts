/*
 * Follows one purchase order from the shopping list to stock, expense and cash drawer. `prepare`
 * sets up the supplier, the products, the approval rule and an open drawer; the test then works as
 * the manager in the page, while the owner's approval and the supplier's changes are made directly
 * on the service. The order must be approved, adjusted and acknowledged before it is received. The
 * answer to the first receipt is dropped on purpose, so the final checks on the store show whether
 * the repeated request booked anything twice.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { playSupplier } from '../service/demo/supplier-steps';
import type { RunningService } from '../service/start';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym } from './gym';

/**
 * Chosen in advance, so that the preparation and the final checks name the same drawer and
 * products.
 */
const drawerId = randomUUID();
const [water, juice] = [randomUUID(), randomUUID()];

/** Two products are sold out. Orders from $1,000 on need an approval, which the manager may not give. */
async function prepare(service: RunningService) {
  const { store } = service;
  const [owner, manager] = [await signInAs(service, 'owner'), await signInAs(service, 'manager')];
  const supplierId = randomUUID();
  store.transaction(() => {
    // The name of the grant contains dots, so it is quoted inside the JSON path. Unquoted, each
    // dot would start a deeper level and nothing would be removed.
    store.run(
      `UPDATE "ROLES" SET access = json_remove(access, '$.grants."resources.inventory.orders.approve"')
       WHERE key = 'branch_manager'`,
    );
    const { gym_id } = store.get<{ gym_id: string }>('SELECT id AS gym_id FROM "GYMS"')!;
    store.insert(suppliers, { id: supplierId, gym_id, name: 'Aqua Bajío', user_id: randomUUID() });
  });
  await owner.call('POST /expense-policies', { id: randomUUID(), purchaseApprovalThreshold: 1000 });
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Bebidas' });
  for (const [id, name, minimumStock, cost] of [
    [water, 'Agua', 20, 30],
    [juice, 'Jugo', 10, 15.5],
  ] as const) {
    const product = { id, categoryId, name, sku: name, salePrice: 50, minimumStock, supplierId, consumptionDays: 5 };
    await owner.call('POST /products', product);
    await owner.call(`PUT /products/${id}/cost`, { cost });
  }
  // The drawer starts with $2,000, enough for the $900 that the receipt takes out in cash.
  await manager.call('POST /cash-register-sessions/open', { ...drawerBody(manager, 2000), id: drawerId });
}

test('from the shopping list to the shelf: an order is approved, adjusted, and received and paid exactly once', async () => {
  const { service, store, page, goTo, see } = await openGym({ as: 'gerencia', prepare });
  // Exact names matter here: "Recibir" would otherwise match "Recibir y pagar" too.
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await goTo('#/inventory');
  await button('Lista de compras').click();
  await button('Crear pedido de Aqua Bajío').click();
  await button('Enviar pedido').click();
  // The order has reached the threshold of $1,000 and the manager lacks the right to approve, so
  // it waits.
  await see('Pedido P-0001: quedó «Por aprobar»');
  await button('Cerrar').click();
  const orderId = store.get<{ id: string }>('SELECT id FROM purchase_orders')!.id;

  // Approved through the service by the owner, while the page stays signed in as the manager.
  const owner = await signInAs(service, 'owner');
  expect((await owner.call(`POST /purchase-orders/${orderId}/approve`, {})).status).toBe(201);
  // Half of the water, and juice at $18 instead of $15.50.
  playSupplier(store, 'P-0001', 'adjust');

  await page.getByRole('tab', { name: 'Pedidos' }).click();
  await page.getByRole('row', { name: 'P-0001' }).click();
  await see('Aqua Bajío ajustó 2 productos:');
  // The supplier's changes are acknowledged before the order is received.
  await button('Enterado').click();
  await see('Cambios revisados');

  await button('Recibir').click();
  const dialog = page.getByRole('dialog', { name: 'Recibir' });
  await dialog.getByRole('button', { name: 'Hubo diferencias' }).click();
  // By keys: an empty field shows an error, and must keep the focus meanwhile.
  await dialog.getByLabel('Llegó de Agua').press('ControlOrMeta+a');
  await page.keyboard.press('Backspace');
  await dialog.getByRole('alert').first().waitFor();
  // Typed with the keyboard and not with `fill`, which would focus the field by itself and hide a
  // lost focus.
  await page.keyboard.type('18');
  // Only the water gets an expiry date, which is why only the water has a batch below.
  await dialog.getByLabel('Caducidad de Agua').fill('2099-06-30');
  await dialog.getByRole('button', { name: 'Recibir y pagar' }).click();
  await dialog.getByRole('radio', { name: 'Efectivo de la caja' }).click();
  // Lets the first request reach the backend, then drops its answer. With `times: 1` the second
  // attempt goes through untouched.
  await page.route('**/receive', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await dialog.getByRole('button', { name: 'Recibir y pagar' }).click();
  await see('puede que el pedido sí se haya recibido');
  // The same receipt is sent again. The backend has already booked it, so this must confirm it and
  // not add a second one.
  await dialog.getByRole('button', { name: 'Recibir y pagar' }).click();
  // 18 pieces of water and 20 of juice make 38.
  await see('Entraron 38 piezas al inventario y quedó registrado el pago.');

  // 18 × $30 + 20 × $18.
  await page.getByTestId('pagado-del-pedido').getByText('$900.00').waitFor();
  await page.getByTestId('falta-del-pedido').getByText('$0.00').waitFor();
  // Sorted by name, so Agua comes before Jugo. Both began sold out; a receipt booked twice would
  // leave 36 and 40.
  expect(store.all('SELECT current_stock AS stock FROM products ORDER BY name')).toEqual([
    { stock: 18 },
    { stock: 20 },
  ]);
  expect(
    store.all(
      `SELECT product_id, quantity_adjustment AS pieces FROM inventory_adjustments WHERE adjustment_type = 'PURCHASE'`,
    ),
  ).toEqual([
    { product_id: water, pieces: 18 },
    { product_id: juice, pieces: 20 },
  ]);
  expect(store.all('SELECT product_id, quantity, expiration_date AS day FROM product_batches')).toEqual([
    { product_id: water, quantity: 18, day: '2099-06-30' },
  ]);
  expect(store.all('SELECT amount, status, purchase_order_id AS paid FROM "EXPENSES"')).toEqual([
    { amount: 900, status: 'PAID', paid: orderId },
  ]);
  // One movement of $900 in the drawer: the repeated request took no more cash out.
  expect(store.find(cashRegisterSessions, drawerId)).toMatchObject({ total_cash_out: 900, transaction_count: 1 });
});
