/*
 * Renders the three figure components together over one small stock and checks what they show when
 * values are visible, masked, hidden or unreadable. The rows are shared, so the expected amounts
 * can be worked out from them, and the first test also syncs a change to see the figures move.
 * Checks that a text is absent come after a wait for one that is present; otherwise they could
 * pass on a screen that is still loading.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { renderScreen } from '@/common/testing/render-screen';
import { expectNoText, expectText } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { CategoryValueCard } from './public/category-value-card';
import { DeadStockCard } from './public/dead-stock-card';
import { InventoryKpis } from './public/inventory-kpis';

/**
 * Created long ago, so that products without a sale count as idle instead of new.
 */
const OLD = { created_at: '2020-01-01T00:00:00Z' };

/**
 * Worth 10 × 20 = 200 today: the cup has no cost and the water no stock. The adjustment raised the
 * tea from 5 to 10 just now, so 30 days ago the stock was worth 5 × 20 = 100, a rise of 100%. The
 * margin is (50 - 20) / 50 = 60%.
 */
const ROWS: TestRows = {
  productCategories: [{ id: 'c', name: 'Bebidas' }],
  products: [
    { id: 'tea', name: 'Té', category_id: 'c', current_stock: 10, sale_price: 50, ...OLD },
    { id: 'cup', name: 'Vaso', current_stock: 3, sale_price: 50, ...OLD },
    { id: 'out', name: 'Agua', current_stock: 0, minimum_stock: 2, ...OLD },
  ],
  productCosts: [{ id: 'tea', cost: 20 }, { id: 'cup' }, { id: 'out', cost: 5 }],
  inventoryAdjustments: [
    {
      product_id: 'tea',
      quantity_before: 5,
      quantity_after: 10,
      quantity_adjustment: 5,
      date_time: new Date().toISOString(),
    },
  ],
};

const Figures = () => (
  <>
    <InventoryKpis />
    <DeadStockCard />
    <CategoryValueCard />
  </>
);

/**
 * Leaves out the key for the inventory value, which hides it; the masked case adds that key as
 * mask.
 */
const GRANTS: AccessGrants = { 'resources.inventory.products': 'on', 'resources.inventory.products.costs': 'on' };

const group = (name: string) => page.getByRole('group', { name });

test('the figures follow the stock', async () => {
  const { replica } = await renderScreen(<Figures />, { rows: ROWS });
  const value = group('Valor del Inventario');
  await expect
    .element(value)
    .toHaveTextContent('$200.00+100.0% vs. hace 30 díasMargen: 60%A costo · 1 producto sin costo no suma');
  await expect.element(group('Reabastecer ya')).toHaveTextContent('11 agotados · bajo mínimo o ≤10 días');
  // Tea and cup; the water has no stock left to be dead.
  await expectText('2 productos sin ventas en 60+ días');
  await expectText('$200 congelados');
  await expectText('Sin ventas registradas · Bebidas');
  await expectText('2 categorías');
  // The same screen must follow without being rendered again: 20 × 20 = 400.
  await replica.sync({ products: [{ id: 'tea', current_stock: 20 }] });
  await expect.element(value).toHaveTextContent('$400.00');
});

/**
 * Reads names in page order, dead stock first and categories after it, because Figures renders the
 * cards in that order.
 */
const namesInLists = () => Array.from(document.querySelectorAll('li .truncate.font-medium'), (one) => one.textContent);

test('a masked value shows nowhere, nor in an order, and a hidden one has no place', async () => {
  const masked = await renderScreen(<Figures />, {
    rows: {
      ...ROWS,
      products: [...ROWS.products!, { id: 'oats', name: 'Avena', current_stock: 1, ...OLD }],
      productCosts: [...ROWS.productCosts!, { id: 'oats' }],
    },
    grants: { ...GRANTS, 'resources.inventory.value': 'mask' },
  });
  await expectText('***** congelados');
  await expectText('***** vs. hace 30 días');
  // Only the tea has a known value, yet Avena comes before it. Among the categories, the three
  // products without one outrank Bebidas with its single product, although all the value is in
  // Bebidas.
  await expect.poll(namesInLists).toEqual(['Avena', 'Té', 'Vaso', 'Sin categoría', 'Bebidas']);
  await expectNoText(/200|producto sin costo/);
  await expectNoText('Ver Detalle Completo →');
  await masked.unmount();

  // The masked screen had to be unmounted first, or its asterisks would still be found here.
  await renderScreen(<Figures />, { rows: ROWS, grants: GRANTS });
  await expectText('2 productos sin ventas en 60+ días');
  await expectNoText(/\*|congelados|Valor|Sin costo/);
});

// Without the products the dead stock count falls back to zero, which must not be shown as good
// news.
test('a failed read is no empty stock', async () => {
  await renderScreen(<Figures />, { rows: ROWS, unreadable: ['products'] });
  await expectText('Error al cargar resumen: no se pudieron leer los productos');
  await expectText('Error al cargar stock muerto: No se pudo calcular el reabastecimiento');
  await expectNoText('Todo el inventario se está moviendo');
});
