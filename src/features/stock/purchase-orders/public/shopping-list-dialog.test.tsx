/*
 * Checks the shopping list in two respects: the shared text follows what is ticked, and a product
 * ordered from the list isn't proposed again too early. `Desk` plays the page around it, keeping
 * the dialog's open state and handing in the items of the projection, which a test can replace by
 * drawing it again. ITEMS is that proposal, while ROWS holds the suppliers and orders on record.
 * Preferences outlive a dialog in localStorage, so they are cleared before each test.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import type { RestockSuggestion } from '@/features/inventory/projections/public/restock';
import { itemOf } from '../testing/restock-items';
import { ACCESOS_DE_ALERTAS_PROYECCIONES } from './alert-access';
import { ListaDeComprasDialog } from './shopping-list-dialog';

const AGUA = { id: 'agua', name: 'Agua SA', phone: '5512345678' };
/**
 * Agua 1 L and Toalla start ticked, Agua 5 L is listed without a tick, and Hielo, which is given
 * no level, has to be added by hand.
 */
const ITEMS = [
  itemOf('p1', { name: 'Agua 1 L', level: 'urgente', supplier: AGUA, suggestedQty: 24 }),
  itemOf('p2', { name: 'Agua 5 L', level: 'pronto', supplier: AGUA, suggestedQty: 6 }),
  itemOf('p3', { name: 'Toalla', level: 'agotado', stock: 0, suggestedQty: 4 }),
  itemOf('p4', { name: 'Hielo', sku: 'HI-1', supplier: AGUA }),
];

/**
 * Only folios 6 and 7 count as open here: 8 has been received and 9 belongs to another branch.
 */
const ROWS: TestRows = {
  suppliers: [{ id: 'agua', name: 'Agua SA', user_id: 'portal', phone: AGUA.phone }],
  purchaseOrders: [
    {
      id: 'o1',
      folio: 7,
      status: 'REQUESTED',
      supplier_id: 'agua',
      branch_id: 'b1',
      declined_at: '2026-03-05T10:00:00Z',
    },
    {
      id: 'o4',
      folio: 6,
      status: 'SHIPPED',
      supplier_id: 'agua',
      branch_id: 'b1',
      declined_at: '2026-03-05T10:00:00Z',
    },
    { id: 'o2', folio: 8, status: 'RECEIVED', supplier_id: 'agua', branch_id: 'b1' },
    { id: 'o3', folio: 9, status: 'REQUESTED', supplier_id: 'agua', branch_id: 'b2' },
  ],
};

function Desk({ items = ITEMS }: { items?: RestockSuggestion[] }) {
  const [open, setOpen] = useState(true);
  return (
    <>
      <button onClick={() => setOpen(true)}>Lista</button>
      <ListaDeComprasDialog
        open={open}
        onOpenChange={setOpen}
        data={{ items, meta: { hoy: '2026-03-05' } }}
        isLoading={false}
        nodos={ACCESOS_DE_ALERTAS_PROYECCIONES}
      />
    </>
  );
}

/**
 * Has to match the key the list saves under, or the note from one test would turn up in the next.
 */
const KEY = 'inventario:lista-compras:preferencias';

beforeEach(async () => {
  localStorage.removeItem(KEY);
});

const preview = page.getByRole('region', { name: 'Mensaje' });
/**
 * The text becomes a pattern that matches part of a name, so "Agua" alone would find two boxes;
 * pass enough of the name to be unique.
 */
const tick = (product: string) => page.getByRole('checkbox', { name: new RegExp(product) });

test('the text is what is ticked, and nothing leaves while a quantity is wrong', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await renderScreen(<Desk />, { rows: ROWS, grants: {} });
  await expect.element(preview).toHaveTextContent('• Agua 1 L: *24 pz* (quedan 5)');
  // Without any grants the list can be written and shared, but neither ordered from nor priced.
  for (const text of ['Crear pedido', 'Incluir costo estimado']) await expectNoText(text);

  await tick('Agua 5 L').click();
  await field('Cantidad de Agua 5 L').fill('0');
  await expectText('Corrige la cantidad marcada para poder compartir.');
  await expect.element(button('Copiar lista')).toBeDisabled();
  // Agua SA has two ticked products, but the one with quantity 0 isn't counted. The wrong quantity
  // disables this button as well as the copy.
  await expect.element(button('Agua SA (1)')).toBeDisabled();
  await field('Cantidad de Agua 5 L').fill('10');

  // Escape with changes made asks before closing, and going on must keep them: the 10 shows up in
  // the copied text.
  await userEvent.keyboard('{Escape}');
  await button('Seguir editando').click();

  // Finds Hielo by its SKU, typed in lower case. It has no suggested quantity and enters the list
  // with 1.
  await field('Agregar otro producto').fill('hi-1');
  await button('Hielo Quedan 5').click();
  await field('Nota para quien compra').fill('Antes del viernes');
  await page.getByRole('checkbox', { name: 'Mostrar existencias' }).click();
  await button('Copiar lista').click();
  await expectText('Lista copiada: 4 productos');
  // 24 + 10 + 1 + 4 = 39 pieces. "(quedan 5)" is gone because showing the stock was switched off.
  expect(copied).toHaveBeenCalledExactlyOnceWith(
    `🛒 *Lista de compras · Gimnasio Ánimo*
📅 05/03/2026 · 4 productos · 39 piezas

*Agua SA*
• Agua 1 L: *24 pz*
• Agua 5 L: *10 pz*
• Hielo: *1 pz*

*Sin proveedor*
• Toalla: *4 pz*

📝 Antes del viernes`,
  );

  // The next opening begins with the projection's own proposal, but writes the text as before.
  await button('Cerrar').click();
  await button('Lista').click();
  // Agua 5 L and Hielo are no longer in the text, yet the stock stays hidden and the note is kept.
  await expect.element(preview).toHaveTextContent('• Agua 1 L: *24 pz* *Sin proveedor*');
  await expect.element(field('Nota para quien compra')).toHaveValue('Antes del viernes');
});

test('what was ordered here is not bought again before the projection knows of it', async () => {
  const requests = installFakeServer({
    'POST /purchase-orders': ({ body }) => ({
      ...body,
      folioLabel: 'P-0010',
      status: 'REQUESTED',
      branch: { id: 'b1', name: 'Centro' },
      lines: body.lines.map(({ productId, qty }: { productId: string; qty: number }) => ({
        productId,
        qtyRequested: qty,
      })),
    }),
  });
  const { rerender } = await renderScreen(<Desk />, { rows: ROWS });
  await expectText('Pedidos abiertos P-0006, P-0007 · no lo surte');
  await button('Crear pedido de Agua SA').click();
  await expectText('Sugerido 24 · quedan 5');
  await button('Enviar pedido').click();
  await expectText('Pedido P-0010 enviado a Agua SA');
  // One line only: Agua 5 L isn't ticked, and Toalla has no supplier.
  expect(requests[0]!.body.lines).toEqual([{ productId: 'p1', qty: 24 }]);
  await expect.element(tick('Agua 1 L')).not.toBeChecked();
  await expect.element(tick('Toalla')).toBeChecked();

  // Hands new items to the dialog that is already open, so what it remembers of the order just
  // sent stays in force.
  const showItems = (change: (item: RestockSuggestion) => RestockSuggestion) =>
    rerender(<Desk items={ITEMS.map(change)} />);
  // A change that came before the order did.
  await showItems((item) => ({ ...item, suggestedQty: item.suggestedQty + 1 }));
  // The 5 proves that the new items arrived (4 + 1). Agua 1 L stays unticked all the same, since
  // its item doesn't name P-0010 yet.
  await expect.element(field('Cantidad de Toalla')).toHaveValue(5);
  await expect.element(tick('Agua 1 L')).not.toBeChecked();
  // Now the item lists P-0010 among its orders, so its suggestion already allows for it and is
  // ticked again.
  await showItems((item) => (item.id === 'p1' ? { ...item, onOrder: 4, onOrderFolios: ['P-0010'] } : item));
  await expect.element(tick('Agua 1 L')).toBeChecked();
});
