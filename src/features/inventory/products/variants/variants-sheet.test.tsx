/*
 * Drives the variants sheet in a real browser, from typing and scanning to what ends up in the
 * replica. The helpers open the sheet in a dialog, either for a new product or for the stored one
 * with Mango and Fresa, and hand back the replica and a spy for closing. Tests then act through
 * visible labels and check messages, focus, stored rows or the order of writes. Labels contain the
 * variant's name, so a name has to be typed before the other fields of its row can be found by it.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText, field, press, retryRead } from '@/common/testing/screen-actions';
import { Dialog, DialogContent } from '@/common/ui/overlays/dialog';
import { errorResult } from '@main/bridge/envelope';
import { PRODUCT_SHEET_PANEL } from '../public/product-sheet';
import { HojaDeVariantes } from '../public/variants-sheet';

const CATALOGUE: ScreenOptions['rows'] = {
  productCategories: [{ id: 'c', name: 'Bebidas' }],
  unitOfMeasures: [{ id: 'u', name: 'Pieza', abbreviation: ' pz ' }],
};

/**
 * Ids are the variant names and the list index is the position, so Mango is 0 and Fresa is 1.
 * Tests can then sync or compare a product by its name.
 */
const PRODUCT = {
  ...CATALOGUE,
  productVariantGroups: [{ id: 'g', name: 'MONSTER', option_name: 'Sabor' }],
  products: ['Mango', 'Fresa'].map((variant_name, variant_position) => ({
    id: variant_name,
    name: `MONSTER ${variant_name}`,
    sku: `M-${variant_name}`,
    variant_group_id: 'g',
    variant_name,
    variant_position,
    category_id: 'c',
    unit_id: 'u',
    sale_price: 30,
    current_stock: 0,
  })),
};

/**
 * The panel's class is applied here because the test of the long SKU measures the field at the
 * width it gets inside this panel.
 */
const inDialog = (sheet: ReactNode) => (
  <Dialog open>
    <DialogContent className={PRODUCT_SHEET_PANEL}>{sheet}</DialogContent>
  </Dialog>
);

/**
 * The options are spread last, so a test that passes its own rows replaces the catalogue and has
 * to spread it in again. Passing undefined as the first argument still gives a new spy.
 */
const openNew = async (onClose = vi.fn(), options: ScreenOptions = {}) => {
  const screen = await renderScreen(
    inDialog(
      <HojaDeVariantes
        mode="create"
        inicial={{ name: 'MONSTER', category: 'c' }}
        onSinVariantes={() => {}}
        onClose={onClose}
      />,
    ),
    { rows: CATALOGUE, ...options },
  );
  return { ...screen, onClose };
};

const openStored = async (onClose = vi.fn(), options: ScreenOptions = {}) => {
  const screen = await renderScreen(inDialog(<HojaDeVariantes mode="edit" grupoId="g" onClose={onClose} />), {
    rows: PRODUCT,
    ...options,
  });
  return { ...screen, onClose };
};

test('a new product gets its variants in table order, each with its lot', async () => {
  const { replica, onClose } = await openNew();
  const save = button('Guardar 2 sabores');
  await expect.element(save).toBeDisabled();
  await field('Mismo precio para todas').fill('116');
  await field('SKU base').fill('0006');
  await field('Sabor 1').fill('Mango');
  await field('Stock inicial de Mango').fill('5');
  // A scanner ends the code with Enter, which goes on instead of saving.
  await field('Código de barras de Mango').fill('750');
  await userEvent.keyboard('{Enter}');
  await expect.element(field('SKU de Mango')).toHaveFocus();
  // The comparison ignores case and outer spaces, so «mango » clashes with «Mango» and the sheet
  // asks for a correction until the name changes.
  await field('Sabor 2').fill('mango ');
  await expectText('Está repetida');
  await expectText('Revisa las variantes y los SKU y códigos.');
  await field('Sabor 2').fill('Fresa');
  await field('Precio de Fresa').fill('58');
  // A price typed for one variant outlives a later change of the shared one: Mango goes from 116
  // to 232 and Fresa stays at 58.
  await field('Mismo precio para todas').fill('232');
  await field('Mismo costo para todas').fill('100');
  await page.getByLabelText(/^Caducidad del lote/).fill('2030-05-31');
  await save.click();
  await expectText('MONSTER con 2 sabores.');
  expect(onClose).toHaveBeenCalledOnce();

  const [group] = await replica.rows('productVariantGroups');
  // The SKU is the base plus the name in capitals, and the base price of 200 is 232 ÷ 1.16. No
  // unit was chosen in the sheet, yet the catalogue's unit is stored.
  expect(await replica.rows('products')).toMatchObject([
    { name: 'MONSTER Mango', sku: '0006-MANGO', barcode: '750', sale_price: 232, base_price: 200, unit_id: 'u' },
    { name: 'MONSTER Fresa', sku: '0006-FRESA', sale_price: 58, variant_position: 1, variant_group_id: group!.id },
  ]);
  expect(await replica.rows('productCosts')).toMatchObject([{ cost: 100 }, { cost: 100 }]);
  // Matching a list also checks its length: there is a single lot, because only Mango was given
  // stock, although the expiry date was typed once for the whole table.
  expect(await replica.rows('productBatches')).toMatchObject([{ quantity: 5, expiration_date: '2030-05-31' }]);
});

test('a price in the table is typed over when it is clicked', async () => {
  await openStored();
  // The click has to select the stored 30.00; with a mere caret in the field, the typed digits
  // would be mixed into it.
  await field('Precio de Mango').click();
  await userEvent.keyboard('58');
  await expect.element(field('Precio de Mango')).toHaveValue('58');
});

test('the codes of named variants are scanned one after the other', async () => {
  await openNew();
  await field('Sabor 1').fill('Mango');
  await field('Sabor 2').fill('Fresa');
  // Checking the focus before typing proves that the previous Enter moved to this field. Ctrl+A
  // makes the code replace what is there, which matters in the second round, when both variants
  // already have one.
  const scan = async (name: string, code: string) => {
    await expect.element(field(`Código de barras de ${name}`)).toHaveFocus();
    await userEvent.keyboard(`{Control>}a{/Control}${code}{Enter}`);
    await expect.element(field(`Código de barras de ${name}`)).toHaveValue(code);
  };
  const first = field('Código de barras de Mango');
  await first.click();
  await scan('Mango', '7501055310883');
  await scan('Fresa', '7501055310906');
  // One scan too many changes nothing there.
  await expect.element(field('Precio de Fresa')).toHaveFocus();
  // And again, when all have one.
  await first.click();
  await scan('Mango', 'WHEY2KG');
  await scan('Fresa', 'WHEY3KG');
});

test('whoever takes back a shared cost, as a scanned barcode is, has the own cost of each variant again', async () => {
  await openNew();
  await field('Sabor 1').fill('Mango');
  await field('Costo de Mango').fill('21.76');
  // Mango's own cost is covered by the shared one but not lost: the field shows the long code
  // while that is set, and 21.76 again once it is cleared.
  await field('Mismo costo para todas').fill('7501055310883');
  await expect.element(field('Costo de Mango')).toHaveValue('7501055310883');
  await field('Mismo costo para todas').fill('');
  await expect.element(field('Costo de Mango')).toHaveValue('21.76');
});

test('a variant that costs more than it brings in leaves a loss, with a true minus sign', async () => {
  await openNew(undefined, {
    rows: {
      ...CATALOGUE,
      taxRates: [{ branch_id: 'b1', rate: 0.16, factor_type: 'TASA', valid_from: '2020-01-01' }],
    },
  });
  await field('Mismo precio para todas').fill('59');
  await field('Mismo costo para todas').fill('100');
  // Tax is taken out of both price and cost: (59 − 100) ÷ 1.16 = −35.34. The pattern wants the
  // sign U+2212 ahead of the currency symbol, so an ordinary hyphen would not match.
  await expectText(/^−\$35\.34/);
});

test('when nothing could be saved, what was typed stays and no empty product remains', async () => {
  const { replica, onClose } = await openNew();
  await field('Mismo precio para todas').fill('10');
  await field('SKU base').fill('0006');
  await field('Sabor 1').fill('Mango');
  await button('Quitar sabor 2').click();
  vi.spyOn(console, 'error').mockReturnValue();
  // The function is taken out before it is replaced; reading it from the adapter inside the
  // replacement would make that call itself without end.
  const { executeBatch } = replica.adapter;
  // Only batches that insert into products fail. The insert of the group is let through, so the
  // empty table at the end shows that no group is left behind when its variants fail.
  replica.adapter.executeBatch = async (statements) =>
    statements.some(({ sql }) => sql.startsWith('INSERT INTO products '))
      ? errorResult('DB_ERROR', 'disk full')
      : executeBatch(statements);
  await button('Guardar 1 sabor').click();
  await expectText('Error al agregar el producto');
  await expect.element(field('Sabor 1')).toHaveValue('Mango');
  expect(onClose).not.toHaveBeenCalled();
  expect(await replica.rows('productVariantGroups')).toEqual([]);
});

test('a long SKU shows whole', async () => {
  const code = 'PROT-ISOLATE-CHOC-2LB';
  await openStored(undefined, { rows: { ...PRODUCT, products: [{ ...PRODUCT.products[0]!, sku: code }] } });
  const sku = field('SKU de Mango');
  await expect.element(sku).toHaveValue(code);
  // Text that does not fit makes an input's scroll width larger than its client width, so this
  // comparison catches a code that is cut off even though its value is complete.
  const { clientWidth, scrollWidth } = sku.element();
  expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
});

const deleteVariant = async (name: string) => {
  await button(`Acciones de MONSTER ${name}`).click();
  await press(page.getByRole('menuitem', { name: 'Eliminar sabor' }));
  // The confirmation is looked up inside the alert dialog, so the click cannot land on a button of
  // the sheet behind it.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();
};

test('a code is given up before another variant takes it, unless another desk has just set it', async () => {
  // Mango starts with barcode 1 and Fresa with 2.
  const products = PRODUCT.products.map((product, at) => ({ ...product, barcode: String(at + 1) }));
  const { replica, onClose } = await openStored(undefined, { rows: { ...PRODUCT, products } });
  await field('Código de barras de Mango').fill('3');
  // The sync stands for a change from elsewhere while the sheet is open. It does not count among
  // the replica's writes, so the empty list below means that the refused save wrote nothing.
  await replica.sync({ products: [{ id: 'Fresa', barcode: '3' }] });
  await button('Guardar cambios').click();
  await expectText('El código «3» ya es de «MONSTER Fresa»: otra caja lo cambió mientras editabas');
  expect(await replica.writes()).toEqual([]);

  await field('Código de barras de Fresa').fill('1');
  await button('Guardar cambios').click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  // Mango wants the 3 that Fresa holds, and Fresa wants the 1 that Mango holds. Both codes are
  // cleared first, since either new value written directly would be held by two products for a
  // moment.
  expect((await replica.writes()).map(({ id, data }) => [id, data!.barcode])).toEqual([
    ['Fresa', null],
    ['Mango', null],
    ['Mango', '3'],
    ['Fresa', '1'],
  ]);
});

test('who may edit products but neither create nor delete them is offered no more', async () => {
  await openStored(undefined, {
    grants: { 'resources.inventory.products': 'on', 'resources.inventory.products.edit': 'on' },
  });
  await button('Acciones de MONSTER Mango').click();
  await expect.element(page.getByRole('menuitem', { name: 'Quitar de este producto' })).toBeVisible();
  // These lookups do not wait, so the visible item above must come first: in a menu that had not
  // opened yet, a missing entry would prove nothing.
  expect(page.getByRole('menuitem', { name: 'Eliminar sabor' }).elements()).toEqual([]);
  expect(page.getByText('Agregar sabor').elements()).toEqual([]);
});

test('the product goes with its last variant, unless new ones wait to be saved', async () => {
  const { replica, onClose } = await openStored();
  await deleteVariant('Mango');
  await expectText('MONSTER Mango eliminado');
  expect(await replica.rows('productVariantGroups')).toHaveLength(1);

  await button('Agregar sabor').click();
  // The name is typed without picking a field, so adding a row has to put the focus on its name.
  await userEvent.keyboard('Uva');
  await field('SKU de Uva').fill('UVA');
  await deleteVariant('Fresa');
  await expectText('Guarda para conservar el producto con los sabores nuevos.');
  // Fresa was the last stored variant, but Uva is waiting, so the group stays and Uva is saved
  // into the same group «g».
  expect(await replica.rows('productVariantGroups')).toHaveLength(1);
  await button('Guardar cambios').click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(await replica.rows('products')).toMatchObject([{ name: 'MONSTER Uva', variant_group_id: 'g' }]);
});

test('a product left without variants is deleted when the sheet closes', async () => {
  const { replica, onClose, rerender } = await openStored();
  await button('Agregar sabor').click();
  await deleteVariant('Mango');
  await deleteVariant('Fresa');
  await expectText('Guarda para conservar el producto con los sabores nuevos.');
  expect(onClose).not.toHaveBeenCalled();
  // Rendering something else unmounts the sheet. The unnamed new row had kept the group alive
  // until then; the deletion is asynchronous, hence the polling.
  await rerender(<p>Inventario</p>);
  await expect.poll(() => replica.rows('productVariantGroups')).toEqual([]);
});

test('deleting the only variant deletes the product and closes the sheet', async () => {
  // With no new row waiting, the group goes at once and the sheet closes itself, unlike in the two
  // tests above.
  const { replica, onClose } = await openStored(undefined, { rows: { ...PRODUCT, products: [PRODUCT.products[0]!] } });
  await deleteVariant('Mango');
  await expectText('MONSTER Mango era su última variante.');
  expect(onClose).toHaveBeenCalledOnce();
  expect(await replica.rows('productVariantGroups')).toEqual([]);
});

test('a product that cannot be read does not pass for a deleted one', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { replica } = await openStored(undefined, { unreadable: ['productVariantGroups'] });
  await expectText('No se pudo leer este producto');
  // The sheet recovers without a retry being pressed. Only after a good read does the missing
  // group count as deleted, with a message of its own.
  replica.repair();
  await expect.element(field('Sabor 2')).toHaveValue('Fresa');
  await replica.remove('productVariantGroups', 'g');
  await expectText('Este producto con variantes ya no existe.');
});

test('a sheet that opens again starts from what is stored by then', async () => {
  const { replica, rerender, onClose } = await openStored();
  await expect.element(field('Precio de Mango')).toHaveValue('30.00');
  // The sheet is unmounted before the sync, so the second rendering mounts it anew and has to read
  // the price and supplier stored by then.
  await rerender(<p>Inventario</p>);
  await replica.sync({
    suppliers: [{ id: 's', name: 'Aguas del Valle' }],
    products: [{ id: 'Mango', sale_price: 45, supplier_id: 's' }],
  });
  await rerender(inDialog(<HojaDeVariantes mode="edit" grupoId="g" onClose={onClose} />));
  await expect.element(field('Precio de Mango')).toHaveValue('45.00');
  await expectText('Aguas del Valle');
});

test('codes do not pass for unique while those of other products cannot be read', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { replica } = await openNew(undefined, { unreadable: ['products'] });
  await field('Mismo precio para todas').fill('10');
  await field('SKU base').fill('0006');
  await field('Sabor 1').fill('Mango');
  await button('Quitar sabor 2').click();
  // Everything else is filled in, so the unread codes are what keeps the save from being offered.
  // Repairing the table is followed by a retry here, and then the button is enabled.
  await expectText('No se pudieron leer los códigos de los demás productos');
  await expectText('Revisa los SKU y códigos.');
  replica.repair();
  retryRead();
  await expect.element(button('Guardar 1 sabor')).toBeEnabled();
});
