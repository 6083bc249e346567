/*
 * Follows the withdrawal of a lot from reception's list through both of its effects: the stock
 * change, which goes to a fake server, and the closing of the lot, which is written to the
 * replica. The tests cover the moments when these drift apart: the stock arrives before the
 * answer, the answer is lost, or the lot can't be closed after the pieces were taken. In each,
 * what the user is told must match what was really withdrawn.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import { ACCESOS_DE_ALERTAS_RECEPCION } from './alert-access';
import { ListaDeAlertas, useAlertasDeInventario } from './inventory-alerts-list';

/**
 * The lot says 30 pieces but the product has 20, so the dialog estimates 20. The lot expired
 * yesterday, which makes it one that may be withdrawn.
 */
const rows = {
  products: [
    { id: 'milk', name: 'Leche', current_stock: 20, is_active: true, created_at: '2020-01-01T12:00:00Z' },
    { id: 'soap', name: 'Jabón', current_stock: 0, minimum_stock: 2, is_active: true },
  ],
  productBatches: [
    {
      id: 'lot',
      product_id: 'milk',
      quantity: 30,
      expiration_date: addDaysToDay(todayInZone('America/Mexico_City'), -1),
      status: 'ACTIVE' as const,
      created_at: '2026-01-01T12:00:00Z',
    },
  ],
};

const Reception = () => <ListaDeAlertas data={useAlertasDeInventario()} nodos={ACCESOS_DE_ALERTAS_RECEPCION} />;

/** The pieces leave the stock, and with them the lot leaves the list, before the answer is there. */
async function withdraw(answer: () => unknown) {
  // Holds the server's answer back until the test has let the lot leave the list.
  const settled = deferred<void>();
  const requests = installFakeServer({ 'PATCH /products/milk/stock': () => settled.promise.then(answer) });
  const { replica } = await renderScreen(<Reception />, { rows });
  await button('Retirar').click();
  await expectText('Piezas a retirar (se estiman 20; existencia: 20)');
  await button('Retirar').click();
  // The request must be under way before the stock is synced; otherwise the lot would be gone
  // before the withdrawal had been sent.
  await expect.poll(() => requests.length).toBe(1);
  // With no milk left the lot is no longer an alert, and its row and heading disappear while the
  // dialog is still waiting.
  await replica.sync({ products: [{ id: 'milk', current_stock: 0 }] });
  await expectNoText('Caducidades');
  settled.resolve();
  return { replica, requests };
}

// The withdrawal goes out as a negative quantity, -20, and the lot must end up closed as removed
// even though its row is gone.
test('a lot is withdrawn and closed, though it leaves the list meanwhile', async () => {
  const { replica, requests } = await withdraw(() => ({}));
  await expectText('Se retiraron 20 piezas de Leche (ajuste por caducidad).');
  expect(requests[0]!.body).toMatchObject({ quantity: -20, adjustmentType: 'EXPIRATION' });
  expect(await replica.select('SELECT status, resolution_type FROM product_batches')).toEqual([
    { status: 'RESOLVED', resolution_type: 'REMOVED_EXPIRED' },
  ]);
});

// The dialog still shows the 20 pieces of when it was opened, though the stock is now 0.
test('a lost answer is told in the dialog, though the lot has left the list', async () => {
  await withdraw(lostAnswer);
  await expectText(/^No hubo respuesta del servidor: puede que el stock sí se haya retirado/);
  await expectText('Piezas a retirar (se estiman 20; existencia: 20)');
});

// The first attempt takes 5 pieces at the server but fails to close the lot. The second asks for 4
// and just closes it: the message says 5, and a single request with -5 proves that no stock is
// taken twice.
test('a lot that is closed at a second attempt names the pieces that the first one took', async () => {
  for (const method of ['error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  const requests = installFakeServer({ 'PATCH /products/milk/stock': () => ({}) });
  const { replica } = await renderScreen(<Reception />, { rows });
  await button('Retirar').click();
  const pieces = page.getByLabelText(/^Piezas a retirar/);
  await pieces.fill('5');
  // Makes the local write fail while the server keeps answering, so the stock change succeeds and
  // the closing doesn't.
  replica.failWrites();
  await button('Retirar').click();
  await expectText('No se pudo resolver el lote');
  replica.repair();
  await pieces.fill('4');
  await button('Retirar').click();
  await expectText('Se retiraron 5 piezas de Leche (ajuste por caducidad).');
  expect(requests.map(({ body }) => (body as { quantity: number }).quantity)).toEqual([-5]);
});
