/*
 * Drives the request dialog in a real browser page against a replica filled with work orders, and
 * checks both the texts on screen and the rows that were written. The cases cover a batch
 * interrupted halfway, photos whose upload fails, work without a network, and the notices for
 * technicians with and without the portal. Each test opens the dialog through show, whose ids
 * become the machines to request.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, STORAGE_ADDRESS } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, fileOf } from '@/common/testing/screen-actions';
import { rowsOfWorkOrders } from '../orders/testing/order-rows';
import { type MaintenanceRequestTarget, RequestMaintenanceDialog } from './request-maintenance-dialog';

const UPLOAD_URL = 'POST /maintenance-orders/attachments/upload-url';
/**
 * Just machine "b" has an open order, so a test gets the warning about a second order by including
 * that id.
 */
const machine = (id: string): MaintenanceRequestTarget => ({
  id,
  name: `Remo ${id}`,
  daysUntilDue: null,
  hasOpenOrder: id === 'b',
});

/**
 * Starts open, and its own button opens the dialog again, which lets a test look at the form after
 * a close.
 */
function Screen({ ids }: { ids: readonly string[] }) {
  const [open, setOpen] = useState(true);
  return (
    <>
      <button onClick={() => setOpen(true)}>abrir</button>
      <RequestMaintenanceDialog open={open} onOpenChange={setOpen} targets={ids.map(machine)} />
    </>
  );
}

const show = (...ids: string[]) => renderScreen(<Screen ids={ids} />, { rows: rowsOfWorkOrders() });

async function chooseProvider(name: string) {
  await page.getByRole('combobox', { name: /^Proveedor/ }).click();
  await page.getByRole('option', { name }).click();
}

test('a second press goes on from the first missing order, and one notice names them all', async () => {
  // Keeps a real window from opening and records the address for the checks at the end.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const { replica } = await show('a', 'b', 'c');
  await expectText('Un equipo ya tiene una orden abierta; se creará otra.');
  await expect.element(button('Registrar y avisar')).toBeDisabled();
  await chooseProvider('Silvia');
  await field('¿Qué pasa con el equipo?').fill('No enciende');
  await page.getByLabelText(/^Costo estimado de la visita/).fill('100');

  const { executeBatch } = replica.adapter;
  let writes = 0;
  // The first batch is written and the second fails, which leaves one order of three. The count
  // goes on after the repair, so the equality with 2 cannot break the second press.
  replica.adapter.executeBatch = (statements) => {
    if (++writes === 2) replica.failWrites();
    return executeBatch(statements);
  };
  vi.spyOn(console, 'error').mockReturnValue();
  await button('Registrar y avisar').click();
  await expectText('No se pudo registrar la solicitud');
  expect(await replica.rows('maintenanceOrders')).toHaveLength(1);
  replica.repair();
  await button('Registrar y avisar').click();
  await expectText('WhatsApp abierto con el aviso listo para enviar');

  const orders = await replica.select(
    `SELECT o.equipment_id, o.provider_id, o.requested_at, o.notified_at IS NOT NULL AS notified, c.cost
     FROM maintenance_orders o JOIN maintenance_order_costs c ON c.id = o.id ORDER BY o.equipment_id`,
  );
  // The estimate of 100 is split among three orders without losing a cent: 33.34 + 33.33 + 33.33.
  // The odd cent goes to the first.
  expect(orders).toMatchObject([
    { equipment_id: 'a', provider_id: 'w', notified: 1, cost: 33.34 },
    { equipment_id: 'b', notified: 1, cost: 33.33 },
    { equipment_id: 'c', notified: 1, cost: 33.33 },
  ]);
  // The orders share one request time, although the first was written on the first press and the
  // others on the second.
  expect(new Set(orders.map(({ requested_at }) => requested_at)).size).toBe(1);
  expect(open).toHaveBeenCalledOnce();
  // The notice travels percent-encoded in the address, so it is decoded first. It must name "a"
  // too, whose order was already there before the second press.
  expect(decodeURIComponent(String(open.mock.lastCall![0]))).toMatch(
    /• Remo a\n {2}"No enciende"\n\n• Remo b[^]*• Remo c[^]*\n\nSucursal: Centro · /,
  );
});

test('photos are stored before the order, under its id; without them nothing is registered', async () => {
  // The object is kept in a variable because the test replaces the upload answer later, between
  // the two presses.
  const answers = {
    [UPLOAD_URL]: () => new Response(null, { status: 503 }) as unknown,
    'PUT /storage/file': () => ({}),
  };
  const requests = installFakeServer(answers);
  const { replica } = await show('a');
  await chooseProvider('Arturo');
  const files = Array.from({ length: 6 }, (_, at) => fileOf(`${at}.png`, 'image/png'));
  await userEvent.upload(document.querySelector<HTMLInputElement>('input[type=file]')!, files);
  await expectText('Máximo 5 fotos por solicitud.');
  // Six files were offered and five kept; four double presses leave one. A double press must
  // therefore remove a single photo, or no attachment would remain for the check below.
  for (let more = 0; more < 4; more++) await button('Quitar la foto').first().dblClick();
  await button('Registrar y asignar').click();
  await expectText(/La solicitud todavía no se registró/);
  // The failed upload must stop the order itself from being written, not just its photo.
  expect(await replica.rows('maintenanceOrders')).toEqual([]);

  answers[UPLOAD_URL] = () => ({ uploadUrl: STORAGE_ADDRESS, r2Key: 'stored' });
  await button('Registrar y asignar').click();
  await expectText('Asignada a Arturo: la ve en su portal y le llega un correo');
  const [order] = await replica.rows('maintenanceOrders');
  expect(await replica.rows('maintenanceOrderAttachments')).toMatchObject([{ order_id: order!.id, r2_key: 'stored' }]);
  // The upload asked for its address with the very id under which the order was stored afterwards.
  expect(requests.findLast(({ name }) => name === UPLOAD_URL)!.body).toEqual({
    orderId: order!.id,
    mimeType: 'image/png',
  });
  await button('abrir').click();
  // The hint depends on the chosen provider, so its absence shows that the reopened form starts
  // without one.
  await expectNoText('Tiene portal: la orden le llega ahí y a su correo, con las fotos.');
});

test('offline, photos wait for the network and the request does not', async () => {
  // Set before the screen is rendered, so the dialog sees no network from its first render.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const { replica } = await show('a');
  await expectText('Sin conexión las fotos no se pueden subir; la solicitud sí se registra.');
  await button('Sólo registrar').click();
  await expectText('Solicitud registrada');
  expect(await replica.rows('maintenanceOrders')).toMatchObject([{ provider_id: null, status: 'REQUESTED' }]);
});

test('who registers a request without a notice is told that a technician without the portal knows nothing of it', async () => {
  await show('a', 'b');
  await chooseProvider('Arturo');
  await button('Registrar y asignar').click();
  await expectText('2 órdenes asignadas a Arturo');
  // Arturo has the portal, so no such warning may follow; Silvia, chosen after reopening, does not
  // have it.
  await expectNoText(/no usa el portal/);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await button('abrir').click();
  await chooseProvider('Silvia');
  await button('Sólo registrar').click();
  await expectText('Silvia no usa el portal: avísale tú.');
});
