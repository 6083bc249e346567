/*
 * Drives the stock adjustment dialog in a real browser page against a fake server and checks what
 * the user sees as well as what is sent. Each test installs its answers first where it needs them,
 * then renders the screen with its rows, works the form by its visible labels, and finally reads
 * the recorded requests. An empty request list is the proof that a refused form stayed in the
 * browser. Catalogue changes during a test come through the replica that the render helper
 * returns.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import { AjusteDeInventarioDialog } from './stock-adjustment-dialog';

const rows = {
  products: [
    { id: 'water', name: 'Agua', sku: 'AG-1', current_stock: 3, minimum_stock: 5, is_active: true },
    { id: 'class', name: 'Clase', is_service: true, is_active: true },
  ],
  productCosts: [{ id: 'water', cost: 12.5 }],
};

/**
 * Keeps the dialog mounted while it closes and reopens, so a test can check that a second opening
 * starts afresh and doesn't show what the first one left.
 */
function Screen() {
  const [open, setOpen] = useState(true);
  return (
    <>
      <button onClick={() => setOpen(true)}>Abrir</button>
      <AjusteDeInventarioDialog open={open} onOpenChange={setOpen} preSelectedProductId="water" />
    </>
  );
}

const BEER = { id: 'beer', name: 'Cerveza', current_stock: 8, is_active: true };

const REQUEST = 'PATCH /products/water/stock';

test('a purchase is sent once with its cost, also after a lost answer', async () => {
  // The cast widens the type so that the same key can take a successful answer further down. The
  // test relies on the answer being looked up at each request, since it is swapped after the
  // server was installed.
  const answers = { [REQUEST]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await renderScreen(<Screen />, { rows });
  await expect.element(field('Costo por pieza')).toHaveValue('12.50');
  await field('Cantidad*').fill('10');
  // 10 pieces at 12.50 each.
  await expectText('$125.00');
  await button('Registrar compra').click();
  await expectText(/No hubo respuesta del servidor: puede que el stock sí se haya actualizado/);

  answers[REQUEST] = () => ({});
  await button('Registrar compra').click();
  await expectText('Compra registrada: +10 ($125.00) de Agua');
  // The retry has to repeat the whole recorded request, not just the quantity, so the two are
  // compared entire.
  const [first, second] = requests;
  expect(first!.body).toEqual({
    quantity: 10,
    adjustmentType: 'PURCHASE',
    reason: 'purchase',
    notes: '',
    userId: 'u1',
    branchId: 'b1',
    costPerUnit: 12.5,
  });
  expect(second).toEqual(first);

  // The success closed the dialog; the reopened form must be back at its starting quantity of 1,
  // not at the 10 just sent.
  await button('Abrir').click();
  await expect.element(field('Cantidad*')).toHaveValue(1);
});

test('for a product that is chosen already, a number typed at once is the quantity', async () => {
  await renderScreen(<Screen />, { rows });
  await expect.element(field('Cantidad*')).toHaveFocus();
  // Typed without a click or a select-all: the starting 1 has to be replaced, as 136 or 361 would
  // mean that the digits were added to it.
  await userEvent.keyboard('36');
  await expect.element(field('Cantidad*')).toHaveValue(36);
});

test('the cost follows the catalogue until the user types one, which then stays for that product', async () => {
  const { replica } = await renderScreen(<Screen />, {
    rows: {
      products: [...rows.products, BEER],
      productCosts: [...rows.productCosts, { id: 'beer', cost: 20 }],
    },
  });
  const cost = field('Costo por pieza');
  await expect.element(cost).toHaveValue('12.50');
  await replica.sync({ productCosts: [{ id: 'water', cost: 14 }] });
  await expect.element(cost).toHaveValue('14.00');

  await cost.fill('350');
  // Leaving "Agregar" takes the cost field off the screen, and coming back draws it again. The
  // typed 350 must survive that, because the product is still the same.
  await button('Quitar').click();
  await button('Agregar').click();
  await expect.element(cost).toHaveValue('350.00');
  // The stock changes together with the cost so that "Stock: 4" shows when the sync has arrived.
  // Without that sign the cost could be checked before the new 15 had any chance to overwrite it.
  await replica.sync({ productCosts: [{ id: 'water', cost: 15 }], products: [{ id: 'water', current_stock: 4 }] });
  await expectText('Stock: 4');
  await expect.element(cost).toHaveValue('350.00');

  // Choosing another product drops the typed cost for good: back at Agua the field shows the
  // newest catalogue cost, 15.00, and not 350.00.
  for (const [name, catalogueCost] of [
    ['Cerveza', '20.00'],
    ['Agua', '15.00'],
  ] as const) {
    await field('Producto*').click();
    await page.getByRole('option', { name }).click();
    await expect.element(cost).toHaveValue(catalogueCost);
  }
});

test('a lot never comes in without the day that was typed in part', async () => {
  const requests = installFakeServer({ [REQUEST]: () => ({}) });
  await renderScreen(<Screen />, { rows });
  await page.getByLabelText(/^Caducidad del lote/).click();
  // Four digits leave the date incomplete, which must stop the purchase instead of sending it
  // without a date.
  await userEvent.keyboard('1503');
  await button('Registrar compra').click();
  await expectText(/^Esa fecha no existe/);
  expect(requests).toEqual([]);

  // Goods that leave have none.
  await button('Quitar').click();
  await button('Registrar salida').click();
  await expectText('Se removieron 1 unidades de Agua');
  expect(requests[0]!.body).not.toHaveProperty('expirationDate');
});

test('no more than the stock leaves, and the same number changes nothing', async () => {
  const requests = installFakeServer({ [REQUEST]: () => ({}) });
  await renderScreen(<Screen />, { rows });
  await button('Quitar').click();
  await field('Cantidad*').fill('5');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Sólo hay 3 en existencia: no se puede quitar más.');
  // Enter tries to submit past the warning; the empty request list below covers this attempt too.
  await userEvent.keyboard('{Enter}');
  await button('Fijar').click();
  await field('Existencia final*').fill('3');
  await button('Fijar existencias').click();
  await expectText('El stock de Agua ya es 3');
  expect(requests).toEqual([]);

  await field('Existencia final*').fill('0');
  await button('Fijar existencias').click();
  await expectText('El stock se estableció en 0 unidades de Agua');
  // The final count is sent as a difference: from 3 to 0 is -3.
  expect(requests.map(({ body }) => [body.quantity, body.adjustmentType])).toEqual([[-3, 'OTHER']]);
});

test('without costs none is asked for or sent; offline nothing leaves', async () => {
  const requests = installFakeServer({});
  // Without grants the cost field must be gone even though the movement is still a purchase.
  await renderScreen(<Screen />, { rows: { products: rows.products }, grants: {} });
  await expectText('AG-1 · mín. 5');
  await expect.element(field('Costo por pieza')).not.toBeInTheDocument();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await button('Registrar compra').click();
  await expectText(/Los ajustes de inventario requieren internet/);
  expect(requests).toEqual([]);
});
