/*
 * Renders the alerts against a replica filled with rows and drives them as a user would, once in
 * the inventory's card and otherwise as at reception, where the list has no callbacks. The two
 * settings share the same rows, so they show how the rest is told with a dialog for everything and
 * without one. The later tests change the replica or make its reads fail while the screen is open,
 * to prove that a purchase being built survives and that a failure isn't shown as healthy stock.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import { ACCESOS_DE_ALERTAS_INVENTARIO, ACCESOS_DE_ALERTAS_RECEPCION } from './alert-access';
import { AlertasDeInventarioCard } from './inventory-alerts-card';
import { ListaDeAlertas, useAlertasDeInventario } from './inventory-alerts-list';

/**
 * Lot dates are counted from today in this zone, so "ayer" and "hoy" hold on whatever day the
 * tests run.
 */
const TODAY = todayInZone('America/Mexico_City');

/**
 * Eight alerts: six products without stock, the first of them at -2, and two lots of milk. The
 * dates use at - 1, so lot-0 expired yesterday and lot-1 expires today. Milk itself has 20 pieces
 * and no minimum, so it appears through its lots and not as a product to restock.
 */
const rows = {
  products: [
    ...Array.from({ length: 6 }, (_, at) => ({
      id: `out-${at}`,
      name: `Agotado ${at}`,
      current_stock: at === 0 ? -2 : 0,
      minimum_stock: 2,
      is_active: true,
    })),
    { id: 'milk', name: 'Leche', current_stock: 20, is_active: true, created_at: '2020-01-01T12:00:00Z' },
  ],
  productBatches: Array.from({ length: 2 }, (_, at) => ({
    id: `lot-${at}`,
    product_id: 'milk',
    quantity: 10,
    expiration_date: addDaysToDay(TODAY, at - 1),
    status: 'ACTIVE' as const,
    created_at: '2026-01-01T12:00:00Z',
  })),
};

const Reception = () => <ListaDeAlertas data={useAlertasDeInventario()} nodos={ACCESOS_DE_ALERTAS_RECEPCION} />;

// Four of the six products fit in the card, hence "Agotado 3" is there and "Agotado 4" is not.
test('the card shows the first of each kind and a dialog with all', async () => {
  const onAdjustStock = vi.fn();
  await renderScreen(<AlertasDeInventarioCard onAdjustStock={onAdjustStock} nodos={ACCESOS_DE_ALERTAS_INVENTARIO} />, {
    rows,
  });
  await expectText('Agotado 3');
  await expectNoText('Agotado 4');
  await expectText(/^Venció ayer: no se debe vender$/);
  await expectText('Agotado · el sistema marca -2: revisa el conteo');
  // As many matches as product rows in view, which include the product stored at -2.
  expect(page.getByText('Quedan 0').elements()).toHaveLength(4);

  // The 8 is 6 products plus 2 lots: the total, not what is left to see.
  await button('Ver todas (8) →').click();
  await expectText('Agotado 5');
  await openTab('Por caducar');
  await expectText(/^Caduca hoy/);
  await openTab('Por reabastecer');
  await button('Reabastecer Agotado 5').click();
  // The id reaches the caller and the dialog closes by itself; both matter, since the page opens
  // its adjustment next.
  expect(onAdjustStock).toHaveBeenCalledWith('out-5');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

// Six products less the four in view leave 2. Without onAdjustStock the list must open its own
// adjustment, with the chosen product already in it.
test('at reception the rest is in the shopping list, and a product is restocked in place', async () => {
  await renderScreen(<Reception />, { rows });
  await expectText('y 2 productos más: verlos en la lista de compras');
  await expectNoText(/^Ver todas/);
  await button('Reabastecer Agotado 1').click();
  await expect.element(page.getByRole('dialog', { name: 'Ajuste de inventario' })).toHaveTextContent('Agotado 1');
});

// The towel has 50 pieces and raises no alert: it is added by hand, so its quantity of 7 exists
// nowhere but in the open dialog and would be lost if that were mounted again.
test('the shopping list stays as it is when the last alert goes, and after a failed read', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const towel = { id: 'towel', name: 'Toalla', current_stock: 50, is_active: true };
  const soap = { id: 'soap', name: 'Jabón', current_stock: 0, minimum_stock: 2, is_active: true };
  const { replica } = await renderScreen(<Reception />, { rows: { products: [towel, soap] } });
  await button('Lista de compras').click();
  await field('Agregar otro producto').fill('toalla');
  await button('Toalla Quedan 50').click();
  await field('Cantidad de Toalla').fill('7');

  // The soap was the single alert; with 90 pieces the list turns into the notice that all is well,
  // beneath the open dialog.
  await replica.sync({ products: [{ id: 'soap', current_stock: 90 }] });
  await expectNoText('Jabón');
  await expect.element(field('Cantidad de Toalla')).toHaveValue(7);

  await replica.failReads('products');
  await expectText('No se pudo calcular el reabastecimiento');
  replica.repair();
  // The stock goes from 90 to 91 so that there is a change to read after the repair; the soap
  // still raises no alert.
  await replica.sync({ products: [{ id: 'soap', current_stock: 91 }] });
  await expect.element(field('Cantidad de Toalla')).toHaveValue(7);
});

// Without rights the alerts can be read but none of the buttons is there. The second render, after
// unmounting the first, has unreadable products and must say so.
test('without the rights nothing can be changed; a failed read is no good news', async () => {
  const screen = await renderScreen(<Reception />, { rows, grants: {} });
  await expectText('Agotado 0');
  expect(page.getByRole('button', { name: /Reabastecer|Retirar|Ya no quedan|Lista de compras/ }).elements()).toEqual(
    [],
  );
  await screen.unmount();

  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<Reception />, { rows, unreadable: ['products'] });
  await expectText('No se pudieron cargar las alertas de inventario.');
});
