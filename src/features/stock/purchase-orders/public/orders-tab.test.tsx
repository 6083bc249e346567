/*
 * Drives the orders tab in a browser with rows that each test supplies, and checks what a user
 * sees of it: views with their counts, search, the block of orders that need attention, masked
 * amounts, a failed read and the order sheet. Every test draws its own screen through `show`. All
 * but the one with 201 orders share ORDERS, which puts one order each among the open, the received
 * and the cancelled.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import { rowsOfOrders } from '../testing/order-list-rows';
import { PedidosTab } from './orders-tab';

/**
 * Matches every listed row, and `expect.element` fails when a locator finds several, so such a
 * check on `row` also proves that a single order is listed.
 */
const row = page.getByTestId('fila-de-pedido');
const search = page.getByLabelText('Buscar pedidos');
const attention = page.getByRole('region', { name: 'Requieren tu atención' });

const show = (options: ScreenOptions) => renderScreen(<PedidosTab />, options);

/**
 * Folio 2 comes to $100.00 and has 150 paid, hence "Pagado de más". Being received it is outside
 * the open view, so only the attention block can show it there.
 */
const ORDERS = rowsOfOrders(
  { folio: 1, requested_at: '2026-03-01T18:00:00Z', lines: [{ product_name: 'Barra de avena' }] },
  { folio: 2, status: 'RECEIVED', lines: [{ qty_received: 10 }], payments: [{ id: 'x', amount: 150, status: 'PAID' }] },
  { folio: 3, status: 'CANCELLED', supplier_id: 'norte' },
);

test('orders are found by view and product, and one received that was paid too much stays in sight', async () => {
  await show({ rows: ORDERS });
  await expect.element(row).toHaveAccessibleName('Pedido P-0001 de Distribuidora Sur');
  await expect.element(row).toHaveTextContent('$100.00$0.00Falta $100.00Sin fecha');
  await expect.element(button('Abiertos 1')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(attention).toHaveTextContent('P-0002 · Distribuidora Sur$100.00 · CentroPagado de más');

  await button('Cancelados 1').click();
  await expect.element(row).toHaveTextContent(/P-0003.*\$100\.00\$0\.00—$/);
  await search.fill('AVENA');
  await expectText('Ningún pedido coincide con esa búsqueda.');
  await button('Todos 3').click();
  await expect.element(row).toHaveAccessibleName(/^Pedido P-0001/);
});

test('hidden amounts show nowhere, not even as a reason', async () => {
  const grants = { resources: 'on', 'resources.inventory': 'on', 'resources.inventory.orders': 'on' } as const;
  await show({ rows: ORDERS, grants: { ...grants, 'resources.inventory.orders.amounts': 'mask' } });
  await expect.element(row).toHaveTextContent('**********Falta *****Sin fecha');
  // The whole page is searched because the attention block lies outside the rows, and its reason
  // would betray the hidden amounts.
  expect(document.body.textContent).not.toMatch(/\$|Pagado de más/);
  expect(button('Nuevo pedido').query()).toBeNull();
});

test('orders that cannot be read are neither an empty list nor a count of zero; those that wait stay', async () => {
  const { replica } = await show({ rows: ORDERS });
  await expect.element(attention).toBeVisible();
  await replica.failReads('purchaseOrderLines');
  await expectText('No se pudieron leer los pedidos. Se reintenta en cuanto llegue el siguiente cambio.');
  await expect.element(attention).toBeVisible();
  await expectNoText(/Aún no hay pedidos/);
});

test('the newest 200 orders are listed, and older ones are found by their folio', async () => {
  // Folio 1 is the one that the limit cuts off, so finding it proves that the search runs before
  // the cut.
  const orders = Array.from({ length: 201 }, (_, index) => ({ folio: index + 1 }));
  await show({ rows: rowsOfOrders(...orders) });
  await expectText(/^Se muestran los 200 más recientes/);
  await expect.poll(() => row.elements().length).toBe(200);
  await search.fill('P-0001');
  await expect.element(row).toHaveAccessibleName(/^Pedido P-0001/);
});

test('the address opens an order, and the keyboard another one', async () => {
  await show({ rows: ORDERS, path: '/inventory?tab=pedidos&pedido=o3' });
  const sheet = page.getByTestId('hoja-del-pedido');
  await expect.element(sheet).toHaveTextContent(/^Pedido P-0003/);
  await button('Close').click();
  await expect.element(sheet).not.toBeInTheDocument();
  // The open view holds P-0001 alone, so this is its row.
  (row.element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(sheet).toHaveTextContent(/^Pedido P-0001/);
});
