/*
 * Checks the inventory page and its product table in a browser, by what a user reads and clicks.
 * The first three tests render the whole page; the others render the table alone, with a stock
 * adjustment that does nothing. Rows and grants go in through renderScreen, and the replica it
 * returns can make reads or writes fail and show what is stored. Assertions that wait come before
 * those that look once, because the screen fills in asynchronously.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, openTab } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { InventoryPage } from './inventory-page';
import { ProductosTable } from './products-table';

// The address asks for the orders, but the grants cover only units and import, so the page has to
// fall back to a tab that exists for this user.
test('the page offers what the user may do, and opens on a tab that they may see', async () => {
  const screen = await renderScreen(<InventoryPage />, {
    path: '/inventory?tab=pedidos',
    grants: { 'resources.inventory.units': 'on', 'resources.inventory.import': 'on' },
  });
  // Waits until the tabs are drawn; the count on the next line looks only once and relies on that.
  await expect.element(page.getByRole('tab', { name: 'Unidades de Medida' })).toHaveAttribute('aria-selected', 'true');
  expect(page.getByRole('tab').all()).toHaveLength(1);
  await page.getByTestId('inventario-mas-acciones').click();
  await expect.element(page.getByRole('menuitem')).toHaveTextContent('Importar productos');
  // The fallback leaves the address as it was: no navigation is added to the history.
  expect(screen.history).toEqual(['/inventory?tab=pedidos']);
});

// Covers why the dialog is held by the page and not by the products tab, whose content is left and
// opened again here.
test('a new product keeps what was typed while its category is created in the other tab', async () => {
  await renderScreen(<InventoryPage />);
  await button('Agregar Producto').click();
  // A locator searches again at each use, so the same constant also finds the field of the
  // reopened dialog.
  const name = page.getByRole('textbox', { name: 'Nombre' });
  await name.fill('Agua 1 L');
  // Cancelling hides the dialog but must not throw the draft away.
  await button('Cancelar').click();
  await openTab('Categorías');
  await openTab('Productos');
  await button('Agregar Producto').click();
  await expect.element(name).toHaveValue('Agua 1 L');
});

// A successful refresh comes first, so the error at the end can only come from the reads that were
// made to fail in between.
test('a refresh whose reads fail says so', async () => {
  // The failures are provoked, so their messages are kept out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const screen = await renderScreen(<InventoryPage />, { rows: { products: [{ name: 'Agua' }] } });
  await expectText('Agua');
  await button('Actualizar inventario').click();
  await expectText('Datos actualizados');
  await screen.replica.failReads('products');
  // The button has to be usable again before the second press, or the click would not start a new
  // refresh.
  await expect.element(button('Actualizar inventario')).toBeEnabled();
  await button('Actualizar inventario').click();
  await expectText('Error al actualizar');
});

/**
 * Variants built here share group g and category c. The id doubles as flavour and SKU and ends the
 * name, so "MONSTER Fresa" picks out exactly one row.
 */
const variant = (id: string, current_stock: number) => ({
  id,
  name: `MONSTER ${id}`,
  variant_group_id: 'g',
  variant_name: id,
  sku: id,
  category_id: 'c',
  current_stock,
});

// Fresa goes first, with 5 units and one failed attempt; Mango follows as the last of its group,
// with no stock and a double click.
test('a product is deleted after a warning about its stock, and its group with the last variant', async () => {
  const { replica } = await renderScreen(<ProductosTable onAdjustStock={() => {}} />, {
    rows: {
      productVariantGroups: [{ id: 'g', name: 'MONSTER' }],
      products: [variant('Fresa', 5), variant('Mango', 0)],
    },
  });
  const choose = async (name: string) => {
    await page.getByRole('row', { name }).getByRole('button', { name: 'Abrir menú' }).click();
    await page.getByRole('menuitem', { name: 'Eliminar' }).click();
  };
  // A function, since the button is pressed once while writes fail and again after the repair.
  const confirm = () => page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();

  await choose('MONSTER Fresa');
  await expectText('⚠️ Este producto tiene 5 unidades en stock.');
  // Writes fail only after the dialog is open. The second confirmation happens without choosing
  // the row again, which shows that a failed deletion leaves the dialog open.
  replica.failWrites();
  vi.spyOn(console, 'error').mockReturnValue();
  await confirm();
  await expectText('No se pudo eliminar el producto.');
  replica.repair();
  await confirm();
  await expectText('MONSTER Fresa ha sido eliminado correctamente.');
  // Mango still belongs to the group, so deleting Fresa must not remove it.
  expect(await replica.rows('productVariantGroups')).toHaveLength(1);

  await choose('MONSTER Mango');
  // Mango has 0 units, and the warning needs more than 0.
  await expectNoText(/unidades en stock/);
  // The element itself is taken, because its native clicks run back to back, while locator clicks
  // would be awaited one by one. The second click must not produce a second deletion message.
  const last = page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).element() as HTMLElement;
  last.click();
  last.click();
  await expectText('Sin resultados');
  await expectText('MONSTER Mango ha sido eliminado correctamente.');
  expect(page.getByText('MONSTER Mango ha sido eliminado correctamente.').elements()).toHaveLength(1);
  // The group is removed in a step of its own after the product, so the stored rows are polled
  // until they are empty.
  await expect.poll(() => replica.rows('productVariantGroups')).toEqual([]);
});

// Opens and cancels the deletion dialog before editing, so that the sheet is tested with another
// dialog already used on the same row.
test('a variant’s sheet closes when all variants are opened from it, whichever dialogs were open before', async () => {
  await renderScreen(<ProductosTable onAdjustStock={() => {}} />, {
    rows: {
      productVariantGroups: [{ id: 'g', name: 'MONSTER' }],
      products: [variant('Fresa', 5), variant('Mango', 0)],
    },
  });
  // Here the row is fixed and the action varies, the reverse of the helper in the deletion test.
  const choose = async (action: string) => {
    await page.getByRole('row', { name: 'MONSTER Fresa' }).getByRole('button', { name: 'Abrir menú' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  await choose('Eliminar');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancelar' }).click();
  await choose('Editar');
  await page.getByRole('dialog').getByRole('button', { name: 'Acciones de MONSTER Fresa' }).click();
  await page.getByRole('menuitem', { name: /^Ficha del sabor/ }).click();
  await page.getByRole('button', { name: 'Ver todas' }).click();
  // The exact name singles out the product's sheet, since another dialog is open at this moment:
  // the one that is cancelled next.
  await expect.element(page.getByRole('dialog', { name: 'Editar producto', exact: true })).not.toBeInTheDocument();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

// The rows hold real costs, yet the grants leave out the one for costs. The user may see the
// inventory's value, and that must not reveal what each product costs.
test('costs that came for another figure stay hidden in the table, in its order and in the product', async () => {
  const rows: TestRows = {
    products: [
      { id: 'a', name: 'Agua', sku: 'AG-1', category_id: 'c', sale_price: 100 },
      { id: 'b', name: 'Barra', sku: 'BA-1', category_id: 'c', sale_price: 100 },
    ],
    productCosts: [
      { id: 'a', cost: 60 },
      { id: 'b', cost: 20 },
    ],
  };
  await renderScreen(<ProductosTable onAdjustStock={() => {}} />, {
    rows,
    grants: {
      'resources.inventory.products': 'on',
      'resources.inventory.products.edit': 'on',
      'resources.inventory.value': 'on',
    },
  });
  // The header row matches neither name and yields an empty list, which flatMap drops, so only the
  // products remain in screen order.
  const names = () =>
    page
      .getByRole('row')
      .elements()
      .flatMap((row) => /Agua|Barra/.exec(row.textContent) ?? []);
  // Two products with a hidden cost and a hidden margin each make 4 masked figures.
  await expect.poll(() => page.getByRole('img', { name: 'Cifra oculta' }).elements()).toHaveLength(4);
  // Ascending by the real costs, Barra at 20 would come before Agua at 60. The order expected
  // below does not give that away.
  await page.getByRole('columnheader', { name: 'Costo' }).getByRole('button').click();
  await expect.poll(names).toEqual(['Agua', 'Barra']);
  await page.getByRole('row', { name: 'Agua' }).getByRole('button', { name: 'Abrir menú' }).click();
  await page.getByRole('menuitem', { name: 'Editar' }).click();
  // Waits for the form before looking for the missing cost field; on a form not yet drawn, the
  // absence would prove nothing.
  await expect.element(page.getByLabelText('Precio de venta final')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Costo' })).not.toBeInTheDocument();
});

// Agua has no stock and an inactive supplier, Barra has 3 units and no supplier, so each criterion
// chosen here leaves Agua alone.
test('filters are counted before they are applied, and a period that ends before it begins is not', async () => {
  await renderScreen(<ProductosTable onAdjustStock={() => {}} />, {
    rows: {
      suppliers: [{ id: 's', name: 'Aqua', is_active: 0 }],
      products: [
        { name: 'Agua', supplier_id: 's', current_stock: 0 },
        { name: 'Barra', current_stock: 3 },
      ],
    },
  });
  await expectText('Barra');
  await button('Filtros').click();
  // Nothing is chosen yet, so both products match. The next choice lowers the count to 1 while the
  // table behind is still unfiltered.
  await expectText('2 productos coinciden');
  await button('Agotado').click();
  await expectText('1 producto coincide');
  await page.getByRole('combobox', { name: 'Proveedor' }).click();
  await page.getByRole('option', { name: 'Aqua (inactivo)' }).click();
  const created = page.getByRole('group', { name: 'Se registró entre' });
  // The period starts on 1 February and ends on 31 January, one day the wrong way round, which
  // blocks "Aplicar".
  await created.getByLabelText('Desde').fill('2020-02-01');
  await created.getByLabelText('Hasta').fill('2020-01-31');
  await expectText('Corrige el periodo para continuar');
  await expect.element(button('Aplicar')).toBeDisabled();
  // An empty end leaves the period open, so it is no longer inverted and the filters can be
  // applied.
  await created.getByLabelText('Hasta').fill('');
  await button('Aplicar').click();
  // The three are the stock state, the supplier and the period, which counts although only its
  // start is filled in.
  await expect.element(button('Filtros (3)')).toBeVisible();
  await expectNoText('Barra');
  await expectText('Agua');
});
