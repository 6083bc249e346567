/*
 * Drives the dialogs that add and edit a product in a real browser page, with a test replica and,
 * where pictures are involved, a fake server. The tests fill fields by their visible labels, wait
 * for messages, and then compare what reached the replica. Some sync rows while a form is open, as
 * a change from another desk would, to check what the form keeps and what it gives up. The edit
 * tests render something harmless first, because the product they open has to be read from the
 * replica.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal, STORAGE_ADDRESS, STORAGE_ANSWERS } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field, fileOf } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { AddProductDialog } from './public/add-product-dialog';
import { EditarProductoDialog } from './public/edit-product-dialog';
import { uploadProductImage } from './public/product-image-upload';
import { PRODUCT_LIST_SQL, productListItemOf } from './public/product-list-item';

/**
 * The stored product exists to own the SKU "AG-1", which a new product then tries to take.
 */
const ROWS: TestRows = {
  productCategories: [{ id: 'c', name: 'Bebidas' }],
  unitOfMeasures: [{ id: 'u', name: 'Pieza', abbreviation: 'pz' }],
  products: [{ id: 'old', name: 'Agua', sku: 'AG-1', category_id: 'c' }],
};

/**
 * The option is looked up in the whole page and not inside the field.
 */
async function choose(label: string, option: string) {
  await field(label).click();
  await page.getByRole('option', { name: option }).click();
}

/**
 * Holds the open state, so that the dialog can really close, as it would in a page.
 */
function AddDialog() {
  const [open, setOpen] = useState(true);
  return <AddProductDialog open={open} onOpenChange={setOpen} />;
}

/**
 * A function, so the input is looked up anew on each use and not kept across renders.
 */
const picture = () => page.getByRole('group', { name: 'Foto del producto' }).element().querySelector('input')!;

test('a new product is stored once, with its cost and its lot, also when its picture is refused', async () => {
  // The later key wins, so only the request for an upload address is refused and the other storage
  // answers stay as they are.
  installFakeServer({
    ...STORAGE_ANSWERS,
    'POST /products/image-upload-url': () => refusal(403, 'Tu rol no puede subir imágenes'),
  });
  const { replica } = await renderScreen(<AddDialog />, { rows: ROWS });
  await userEvent.upload(picture(), fileOf('agua.png', 'image/png'));
  await field('Nombre').fill('Agua mineral');
  await choose('Categoría', 'Bebidas');
  await choose('Unidad de medida', 'Pieza (pz)');
  // The spaces matter: the SKU must still be recognised as the stored "AG-1" further down.
  await field('SKU').fill(' AG-1 ');
  await field('Precio de venta final').fill('116');
  // A decimal comma is accepted, and 72,5 must be stored as 72.5.
  await field('Costo').fill('72,5');
  await field('Stock actual').fill('12');
  const expiry = page.getByLabelText('Caducidad del lote');
  await expiry.click();
  // Leaves the date half typed. A browser reports such an input as empty, so without a check the
  // lot would be taken for one without a day.
  await userEvent.keyboard('05');
  await button('Guardar producto').click();
  await expectText(/^Esa fecha no existe/);

  await expiry.fill('2030-05-01');
  await button('Guardar producto').click();
  await expectText('Ya existe un producto con este SKU: Agua');
  // Neither refused attempt may have left a product behind.
  expect(await replica.rows('products')).toHaveLength(1);

  await field('SKU').fill('AG-2');
  // Clicks the element directly, twice in the same turn, so the second click comes before React
  // can draw a disabled button. The helper's click would wait in between and miss this case.
  const submit = button('Guardar producto').element() as HTMLElement;
  submit.click();
  submit.click();
  await expectText('Producto creado sin imagen');
  await expectText('Agua mineral ha sido agregado al inventario.');
  const writes = await replica.writes();
  // One row in each table shows that the second click wrote nothing, and that the refused picture
  // did not stop the rest.
  expect(writes.map(({ table }) => table)).toEqual(['products', 'product_costs', 'product_batches']);
  // The typed price includes tax: 116 / 1.16 = 100.
  expect(writes[0]!.data).toMatchObject({ sku: 'AG-2', sale_price: 116, base_price: 100, tax_mode: 'INHERIT' });
  expect(writes[1]!.data).toMatchObject({ cost: 72.5 });
  // The opening stock of 12 becomes the quantity of the first lot.
  expect(writes[2]!.data).toMatchObject({ quantity: 12, expiration_date: '2030-05-01' });
});

test('turning variants off asks before it loses what the sheet alone holds, and never loses the simple form', async () => {
  await renderScreen(<AddDialog />, { rows: ROWS });
  const variants = page.getByRole('switch', { name: 'Tiene variantes' });
  const question = page.getByRole('alertdialog', { name: '¿Descartar los cambios?' });
  await field('Nombre').fill('Yogur');
  await field('SKU').fill('Y-1');
  await variants.click();
  await field('Nombre').fill('Yogur griego');
  // Both forms have the name.
  await variants.click();
  // The variant form has no place for this SKU, so it must have been kept aside and brought back.
  await expect.element(field('SKU')).toHaveValue('Y-1');
  // The name follows the last edit, and since nothing would be lost, no question was asked.
  await expect.element(field('Nombre')).toHaveValue('Yogur griego');

  await variants.click();
  // A flavour and its barcode exist only in the variant sheet, so leaving now would lose them.
  await field('Sabor 1').fill('Fresa');
  await field('Código de barras de Fresa').fill('750');
  await variants.click();
  await expect.element(question).toBeVisible();
  // Staying must keep the sheet as it was, and the next switch must ask again.
  await button('Seguir editando').click();
  await expect.element(field('Código de barras de Fresa')).toHaveValue('750');
  await variants.click();
  await button('Descartar cambios').click();
  // Discarding drops the sheet alone; the simple form is back with its SKU.
  await expect.element(field('SKU')).toHaveValue('Y-1');
  await expect.element(question).not.toBeInTheDocument();
});

test('the tabs follow the scroll, and what is missing leads to its field', async () => {
  await renderScreen(<AddDialog />, { rows: ROWS });
  // Waits until the tab is marked, since the mark follows the scroll and comes a little later than
  // the click.
  const isCurrent = (tab: string) => expect.element(button(tab)).toHaveAttribute('aria-current', 'location');
  await isCurrent('General');
  await button('Precios').click();
  await isCurrent('Precios');
  // The entry of a missing field scrolls back to its section and puts the focus in it.
  await page.getByRole('button', { name: 'SKU (pendiente)' }).click();
  await expect.element(field('SKU')).toHaveFocus();
  await isCurrent('General');
});

test('a category that another desk deletes must be chosen again', async () => {
  const { replica } = await renderScreen(<AddDialog />, { rows: ROWS });
  await choose('Categoría', 'Bebidas');
  await expect.element(button('Categoría (listo)')).toBeVisible();
  // Deletion arrives as a row with `deleted_at` set. The form still holds the id "c", which must
  // no longer count as a choice.
  await replica.sync({ productCategories: [{ id: 'c', deleted_at: '2026-03-09T12:00:00Z' }] });
  await expect.element(button('Categoría (pendiente)')).toBeVisible();
});

test('lists that cannot be read are a failure, not an invitation to create categories', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Makes reading this one table fail, which must look different from a table without rows.
  await renderScreen(<AddDialog />, { rows: ROWS, unreadable: ['productCategories'] });
  await expectText('No se pudieron cargar las categorías, unidades o proveedores');
  await expect.element(field('Categoría')).toBeDisabled();
});

test('a variant is edited as one: shared fields reach the others, untouched ones stay as another desk left them', async () => {
  // What both variants have in common. The price of 34 is replaced by a sync later on.
  const variant = { category_id: 'c', unit_id: 'u', variant_group_id: 'g', sale_price: 34 };
  const rows: TestRows = {
    ...ROWS,
    productCategories: [
      { id: 'c', name: 'Bebidas' },
      { id: 'b', name: 'Botanas' },
    ],
    productVariantGroups: [{ id: 'g', name: 'Yogur', option_name: 'Sabor' }],
    products: [
      {
        ...variant,
        id: 'p1',
        name: 'Yogur Fresa',
        variant_name: 'Fresa',
        sku: 'Y-1',
        minimum_stock: 2,
        current_stock: -3,
      },
      { ...variant, id: 'p2', name: 'Yogur Moras', variant_name: 'Moras', sku: 'Y-2' },
    ],
  };
  // Accepts null because the replica exists only after the first render, and the product is read
  // from it.
  function EditDialog({ product }: { product: ReturnType<typeof productListItemOf> | null }) {
    const [open, setOpen] = useState(true);
    const others = { onAbrirProductoConVariantes: () => {} };
    return <EditarProductoDialog open={open} onOpenChange={setOpen} product={product} {...others} />;
  }
  const screen = await renderScreen(<EditDialog product={null} />, { rows });
  // Uses the query and the mapping of the product list, so the dialog gets the same shape as in
  // use.
  const [row] = await screen.replica.select(PRODUCT_LIST_SQL);
  await screen.rerender(<EditDialog product={productListItemOf(row!)} />);

  await expectText('En la caja: «Yogur Fresa»');
  // It would take the place of this form.
  await expect.element(button('Ver todas')).not.toHaveAttribute('aria-disabled');
  // Differs from the other variant only in its capitals, and must still count as the same name.
  await field('Sabor').fill('MORAS');
  // With unsaved changes the way to the other form is closed, as going there would lose them.
  await expect.element(button('Ver todas')).toHaveAttribute('aria-disabled');
  await button('Guardar cambios').click();
  await expectText('«Moras» ya es una variante de Yogur');

  // Changes two fields that the open form has not touched: the minimum from 2 to 9 and the price
  // from 34 to 58.
  await screen.replica.sync({ products: [{ id: 'p1', minimum_stock: 9, sale_price: 58 }] });
  // Changing the tax mode makes saving work out the base price again, though the price itself was
  // not edited.
  await page.getByRole('radio', { name: /Igual que la sucursal/ }).click();
  await field('Sabor').fill('Mango');
  await choose('Categoría', 'Botanas');
  await button('Guardar cambios').click();
  await expectText('Yogur Mango ha sido actualizado correctamente.');
  const [first, second] = await screen.replica.select('SELECT * FROM products ORDER BY id');
  // The minimum is 9 and not the 2 the form was opened with, so only edited fields are written.
  // The name is put together from the group and the variant.
  expect(first).toMatchObject({ name: 'Yogur Mango', variant_name: 'Mango', category_id: 'b', minimum_stock: 9 });
  // The base price comes from the synced price, 58 / 1.16 = 50, and not from the 34 shown at
  // first.
  expect(first).toMatchObject({ tax_mode: 'INHERIT', sale_price: 58, base_price: 50 });
  // The category is shared and reaches this variant too, while its own name stays.
  expect(second).toMatchObject({ name: 'Yogur Moras', variant_name: 'Moras', category_id: 'b' });
});

test('the picture of a stored product changes at once, and a refusal says why', async () => {
  // Kept in a variable so that one answer can be replaced halfway through the test. The `unknown`
  // return types allow a refusal and a plain object in the same place.
  const answers = {
    ...STORAGE_ANSWERS,
    'POST /products/image-upload-url': () => ({ uploadUrl: STORAGE_ADDRESS, r2Key: 'k' }) as unknown,
    'POST /products/old/image': (): unknown => refusal(409, 'El producto está archivado'),
  };
  const requests = installFakeServer(answers);
  const screen = await renderScreen(<div />, { rows: ROWS });
  const [row] = await screen.replica.select(PRODUCT_LIST_SQL);
  await screen.rerender(<EditarProductoDialog open onOpenChange={() => {}} product={productListItemOf(row!)} />);
  await userEvent.upload(picture(), fileOf('agua.gif', 'image/gif'));
  // The upload address was granted here; the refusal comes from the later step that ties the
  // picture to the product.
  await expectText('El producto está archivado');

  answers['POST /products/old/image'] = () => ({ id: 'old' });
  await userEvent.upload(picture(), fileOf('agua.jpg', 'image/jpeg'));
  await expectText('Imagen actualizada');
  // "image/pjpeg" is an older name for the same format, and must be sent as "image/jpeg".
  await uploadProductImage('old', fileOf('agua.jpg', 'image/pjpeg'));
  // Other requests are recorded as well, so the last one that asked for an upload address is
  // picked out.
  expect(requests.filter(({ name }) => name.endsWith('upload-url')).at(-1)!.body).toEqual({ mimeType: 'image/jpeg' });
  await expect.element(page.getByAltText('Foto del producto')).toBeVisible();
});
