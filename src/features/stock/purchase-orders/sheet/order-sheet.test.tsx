import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, fileOf } from '@/common/testing/screen-actions';
import { rowsOfOrders, type TestOrder } from '../testing/order-list-rows';
import { HojaDelPedido } from './order-sheet';

const sheet = page.getByTestId('hoja-del-pedido');
const notices = page.getByTestId('panel-de-accion');
const lines = page.getByTestId('renglon-de-la-hoja');
const dialog = (name: string) => page.getByRole('dialog', { name });

type Order = Omit<TestOrder, 'folio'>;

async function show(order: Order, options: ScreenOptions = {}) {
  const rows = { ...options.rows, ...rowsOfOrders({ folio: 7, ...order }) };
  const screen = await renderScreen(<HojaDelPedido orderId="o7" onOpenChange={() => {}} />, { ...options, rows });
  await expectText('Pedido P-0007');
  return screen;
}

/** The sheet's own rights come on top. */
const grantsWith = (grants: AccessGrants): AccessGrants => ({
  resources: 'on',
  'resources.inventory': 'on',
  'resources.inventory.orders': 'on',
  'resources.inventory.orders.amounts': 'on',
  ...grants,
});

const ADJUSTED: Order = {
  adjusted_at: '2026-03-10T18:00:00Z',
  costs: { approved_total: 200, shipping_cost_confirmed: 30 },
  lines: [
    { qty_confirmed: 0, product_sku: 'A-1' },
    { unit_cost_confirmed: 25 },
    { product_name: 'Igual', unit_cost_confirmed: 10.004 },
  ],
  events: [
    { kind: 'CREATED', data: { actorName: 'Ana Ruiz' } },
    { kind: 'ADJUSTED', body: 'Subió', data: { cambios: ['Producto 1: 10 → 0', 7, 'Producto 2: $10 → $25'] } },
  ],
};

test('the supplier changed an order above what was approved', async () => {
  await show(ADJUSTED);
  await expect.element(sheet).toHaveTextContent('Distribuidora Sur · para Centro · pidió Ana Ruiz el 9 mar');
  await expect
    .element(notices.nth(0))
    .toHaveTextContent(
      'Distribuidora Sur ajustó 2 productos:Producto 1: 10 → 0, Producto 2: $10 → $25. El total quedó en $380.00; se aprobaron $200.00. «Subió»',
    );
  await expect
    .element(notices.nth(1))
    .toHaveTextContent('Lo que se debe ($380.00) pasa de lo aprobado ($200.00)Revisa los cambios');
  await expect.element(lines.nth(0)).toHaveTextContent('Producto 1 A-1 · Sin existencia100—$10.00$0.00');
  await expect.element(lines.nth(1)).toHaveTextContent('Producto 2 1010—$10.00 $25.00$250.00');
  await expect.element(lines.nth(2)).toHaveTextContent('Igual 1010—$10.00$100.00');
  await expect
    .element(page.getByTestId('total-de-la-hoja'))
    .toHaveTextContent('Confirmado $350.00 + envío $30.00 = $380.00');

  await button('Ver cambios').click();
  await expect.poll(() => lines.elements().length).toBe(2);
  await field('Buscar en el pedido').fill('igual');
  await expectText('No hay cambios del proveedor.');
});

test.each<[string, Order, AccessGrants, string]>([
  ['sees', {}, {}, 'Descargar Excel'],
  [
    'manages',
    {},
    { 'resources.inventory.orders.manage': 'on' },
    'Descargar Excel, Más, Cambiar la prioridad del pedido (ahora: Normal)Prioridad: Normal, Agregar, Cancelar pedido',
  ],
  [
    'manages',
    { status: 'CANCELLED', channel: 'WHATSAPP' },
    { 'resources.inventory.orders.manage': 'on' },
    'Descargar Excel',
  ],
  ['receives', {}, { 'resources.inventory.orders.receive': 'on' }, 'Descargar Excel, Recibir'],
  ['receives', { status: 'RECEIVED' }, { 'resources.inventory.orders.receive': 'on' }, 'Descargar Excel'],
])('whoever %s %o with %o finds "%s"', async (_who, order, grants, expected) => {
  await show({ sent_at: null, ...order }, { grants: grantsWith(grants) });
  const names = () =>
    [...sheet.element().querySelectorAll('button')]
      .filter((one) => !['Close', 'Limpiar búsqueda'].includes(one.ariaLabel ?? one.textContent))
      .map(({ textContent }) => textContent)
      .join(', ');
  await expect.poll(names).toBe(expected);
});

test('without amounts no price, payment or change of price shows', async () => {
  await show(
    { ...ADJUSTED, payments: [{ id: 'x', amount: 5, status: 'PAID' }] },
    { grants: grantsWith({ 'resources.inventory.orders.amounts': 'mask' }) },
  );
  await expect
    .element(notices)
    .toHaveTextContent('Distribuidora Sur ajustó el pedido:El total quedó en *****. «Subió»');
  await expect.element(page.getByTestId('envio-del-pedido')).toHaveTextContent('*****');
  expect(sheet.element().textContent).not.toContain('$');
  expect(page.getByRole('list', { name: 'Pagos' }).query()).toBeNull();
});

test('a reason typed for a rejection stays until it is sent, and an uncertain answer says so', async () => {
  const requests = installFakeServer({ 'POST /purchase-orders/o7/reject': lostAnswer });
  await show({ status: 'PENDING_APPROVAL', sent_at: null });
  await button('Rechazar').click();
  await field('Motivo del rechazo').fill(' Caro ');
  await button('Volver').click();
  await button('Rechazar').click();
  await button('Rechazar pedido').click();
  await expectText(
    'No hubo respuesta del servidor: puede que el pedido sí se haya rechazado. Revisa antes de reintentar.',
  );
  expect(requests.map(({ body }) => body)).toEqual([{ reason: 'Caro' }]);
  await expect.element(field('Motivo del rechazo')).toHaveValue(' Caro ');
});

test('an approval sends the order to its supplier', async () => {
  const requests = installFakeServer({ 'POST /purchase-orders/o7/approve': () => ({}) });
  await show({ status: 'PENDING_APPROVAL', sent_at: null });
  await expect.element(notices).toHaveTextContent('No le llega a Distribuidora Sur hasta que se apruebe.');
  await button('Aprobar y enviar').dblClick();
  await expectText('Pedido P-0007 aprobado: le llega a su portal');
  await expect.element(button('Aprobar y enviar')).toBeDisabled();
  expect(requests.map(({ body }) => body)).toEqual([{}]);
});

test('an order with payments can be neither cancelled nor passed on', async () => {
  await show({ payments: [{ id: 'x', amount: 5, status: 'PENDING' }] });
  await button('Cancelar pedido').click();
  const cancelling = page.getByRole('alertdialog');
  await expect.element(cancelling).toHaveTextContent(/Tiene pagos registrados/);
  expect(
    cancelling
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Volver']);
  await button('Volver').click();
  await button('Más').click();
  await page.getByRole('menuitem', { name: 'Cambiar de proveedor' }).click();
  await expectText('Tiene pagos registrados: cancélalos primero desde Gastos.');
  await expect.element(button('Cambiar de proveedor')).toBeDisabled();
});

test('an order paid from the drawer names the way that is left once that drawer has closed', async () => {
  await show({ payments: [{ id: 'x', amount: 5, status: 'PAID', payment_method: 'CASH' }] });
  const way = /recibe el pedido con 0 piezas y sin envío, y queda como «Pagado de más»/;
  await button('Cancelar pedido').click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(way);
  await button('Volver').click();
  await button('Más').click();
  await page.getByRole('menuitem', { name: 'Cambiar de proveedor' }).click();
  await expect.element(dialog('Cambiar de proveedor · P-0007')).toHaveTextContent(way);
});

test('a status set by hand sends only what was changed, and no past day', async () => {
  const requests = installFakeServer({ 'POST /purchase-orders/o7/manual-status': () => ({}) });
  await show({ expected_delivery_date: '2026-03-01', carrier: 'Flecha' });
  const open = async () => {
    await button('Más').click();
    await page.getByRole('menuitem', { name: 'Marcar «En camino»' }).click();
  };
  await open();
  await field('Fecha de entrega · opcional').fill('2026-03-02');
  await expectText('Esa fecha ya pasó.');
  await expect.element(button('Guardar')).toBeDisabled();
  await field('Fecha de entrega · opcional').fill('0027-03-02');
  await expectText('Escribe el año con cuatro cifras.');
  await field('Fecha de entrega · opcional').fill('');
  await userEvent.keyboard('05{Enter}');
  await expectText(/^Esa fecha no existe/);
  expect(requests).toEqual([]);
  await field('Fecha de entrega · opcional').fill('2026-03-01');
  await button('Guardar').click();
  await expectText('Pedido P-0007: en camino');
  await open();
  await field('Fecha de entrega · opcional').fill('');
  await field('Guía · opcional').fill(' 99 ');
  await button('Guardar').click();
  await expect
    .poll(() => requests.map(({ body }) => body))
    .toEqual([
      { status: 'SHIPPED', carrier: 'Flecha' },
      { status: 'SHIPPED', carrier: 'Flecha', trackingNumber: '99' },
    ]);
});

test('shipping that is taken away, and shipping above what was approved', async () => {
  const requests = installFakeServer({ 'POST /purchase-orders/o7/shipping': () => ({}) });
  await show({ costs: { shipping_cost: 50, approved_total: 150 } });
  await button('Cambiar').click();
  const save = button('Guardar envío');
  await expect.element(field('Costo de envío')).toHaveValue('50.00');
  await expect.element(save).toBeDisabled();
  const total = page.getByTestId('total-con-el-envio');
  await field('Costo de envío').fill('50.01');
  await expect.element(total).toHaveTextContent(/^El total queda en \$150\.01: pasa de lo aprobado \(\$150\.00\)/);
  await field('Costo de envío').fill('12,5');
  await expectText(/^Escribe el envío con punto decimal/);
  await field('Costo de envío').fill('0');
  await expect.element(total).toHaveTextContent('El total queda en $100.00.');
  await save.click();
  await expectText('Pedido P-0007: sin envío');
  expect(requests.map(({ body }) => body)).toEqual([{ shippingCost: 0 }]);
});

test('an order goes to another supplier, never to the same one', async () => {
  const requests = installFakeServer({
    'POST /purchase-orders/o7/reassign': () => refusal(409, 'El proveedor ya lo envió: recíbelo o cancélalo.'),
  });
  await show({ declined_at: '2026-03-10T18:00:00Z', decline_reason: 'No hay' });
  await expect.element(notices).toHaveTextContent('Distribuidora Sur no puede surtirlo«No hay»');
  await notices.getByRole('button', { name: 'Cambiar de proveedor' }).click();
  const reassigning = dialog('Cambiar de proveedor · P-0007');
  await reassigning.getByRole('combobox').click();
  await expect.element(page.getByRole('option')).toHaveTextContent('Abarrotes Norte');
  await page.getByRole('option').click();
  await reassigning.getByRole('button', { name: 'Cambiar de proveedor' }).click();
  await expectText('El proveedor ya lo envió: recíbelo o cancélalo.');
  await expect.element(reassigning).toBeVisible();
  expect(requests.map(({ body }) => body)).toEqual([{ supplierId: 'norte' }]);
});

test('the log mixes messages, files and changes; a message stays until it has arrived', async () => {
  const answers: Parameters<typeof installFakeServer>[0] = {
    'POST /purchase-orders/o7/comments': () => refusal(503, 'x'),
    'GET /purchase-orders/o7/attachments/a1/download-url': () => refusal(403, 'Pide permiso de gastos'),
  };
  const requests = installFakeServer(answers);
  await show({
    events: [
      { kind: 'CREATED', actor_kind: 'SYSTEM' },
      { kind: 'COMMENT', actor_kind: 'PROVIDER', body: '¿Mando de fresa?' },
      { kind: 'PAYMENT', amount: 5, data: { status: 'PAID', method: 'CARD', reference: '88' } },
    ],
    attachments: [
      { id: 'a1', event_id: 'o7-e3', kind: 'PAYMENT_RECEIPT', mime_type: 'application/pdf' },
      { id: 'a2', kind: 'PHOTO', mime_type: 'image/png' },
    ],
  });
  const log = page.getByRole('list', { name: 'Bitácora del pedido' }).getByRole('listitem');
  await expect.element(log.nth(1)).toHaveTextContent('El proveedor · 9 mar, 12:01¿Mando de fresa?');
  await expect
    .element(log.nth(2))
    .toHaveTextContent('Gimnasio · Registró un pago9 mar, 12:02Tarjeta · ref. 88Pagó: $5.00');
  expect(button('Foto').query()).toBeNull();
  await log.nth(2).getByRole('button').click();
  await expectText('Pide permiso de gastos');

  const message = field('Mensaje para el proveedor');
  await message.fill('  ');
  await expect.element(button('Enviar')).toBeDisabled();
  await message.fill('Sí');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expectText(
    'No hubo respuesta del servidor: puede que el mensaje sí se haya enviado. Revisa antes de reintentar.',
  );
  await expect.element(message).toHaveValue('Sí');
  await expect.element(message).toHaveFocus();
  answers['POST /purchase-orders/o7/comments'] = () => ({});
  await button('Enviar').click();
  await expect.element(message).toHaveValue('');
  const comments = requests.filter(({ name }) => name.endsWith('/comments'));
  expect(comments.map(({ body }) => body)).toEqual([{ body: 'Sí' }, { body: 'Sí' }]);
  expect(comments[0]!.key).toBe(comments[1]!.key);
});

test('a message takes six files, one of which can be left out, and is not lost unasked', async () => {
  await show({});
  const input = sheet.element().querySelector<HTMLInputElement>('input[type=file]')!;
  const files = (from: number) => [0, 1, 2, 3].map((index) => fileOf(`${from + index}.pdf`, 'application/pdf'));
  await userEvent.upload(input, files(1));
  await userEvent.upload(input, files(5));
  await expectText('Máximo 6 archivos por mensaje.');
  await button('Quitar 2.pdf').dblClick();
  const kept = page.getByRole('button', { name: /^Quitar/ });
  expect(kept.elements().map(({ ariaLabel }) => ariaLabel)).toEqual(
    [1, 3, 4, 5, 6].map((name) => `Quitar ${name}.pdf`),
  );
  await userEvent.keyboard('{Escape}');
  await expectText('¿Descartar los cambios?');
});

test('WhatsApp gets the units of the products', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await show(
    { channel: 'WHATSAPP' },
    { rows: { products: [{ id: 'p1', unit_id: 'box' }], unitOfMeasures: [{ id: 'box', abbreviation: 'CAJA' }] } },
  );
  await button('Más').click();
  await page.getByRole('menuitem', { name: 'Enviar por WhatsApp' }).click();
  await expect.poll(() => open.mock.calls.length).toBe(1);
  const address = decodeURIComponent(String(open.mock.calls[0]![0]));
  expect(address).toContain('wa.me/524421234567');
  expect(address).toContain('• Producto 1: *10 caja*');
});

test('an order that is too long for a WhatsApp link is copied', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await show({ channel: 'WHATSAPP', notes: 'ñ'.repeat(300) });
  await button('Más').click();
  await page.getByRole('menuitem', { name: 'Enviar por WhatsApp' }).click();
  await expectText('Pedido largo para un enlace de WhatsApp: se copió');
  expect(copied).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^🛒 \*Pedido P-0007[^]*ñ{300}$/));
  expect(open).not.toHaveBeenCalled();
});

test('what was typed survives a failed read; an order that never arrives is not found', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  const { replica, rerender } = await show({});
  await field('Mensaje para el proveedor').fill('Hola');
  await replica.failReads('purchaseOrders');
  await expectText('No se pudo leer lo último de este pedido; ves la versión anterior mientras se reintenta.');
  await expect.element(field('Mensaje para el proveedor')).toHaveValue('Hola');
  replica.repair();
  await rerender(<HojaDelPedido orderId="other" onOpenChange={() => {}} />);
  await expectText('Cargando el pedido…');
  await vi.advanceTimersByTimeAsync(7000);
  await expectText('Cargando el pedido…');
  await vi.advanceTimersByTimeAsync(1000);
  await expectText('No encontramos este pedido: puede ser de otra sucursal o ya no existir.');
  await expectNoText('Cargando el pedido…');
  vi.useRealTimers();
});
