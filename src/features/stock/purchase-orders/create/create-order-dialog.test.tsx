/*
 * Drives the dialog for a new purchase order in a browser, from the choice of a supplier to what
 * is told after sending. openDesk renders it over the rows of a replica, while a fake server
 * records what is posted and answers at once, late or not at all. The tests share the rows, the
 * onCreado mock and the helpers; openDesk clears the mock, so it has to run before a test looks at
 * it. Much of what they protect is that one order is made once, through double clicks, lost
 * answers and a new opening.
 */
import { type ComponentProps, useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, discardChanges, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { guardAgainstScans } from '@/common/ui/scan-guard';
import { productOf } from '../testing/catalogue-products';
import { CrearPedidoDialog, type PedidoCreado } from './create-order-dialog';
import { renglonDeProducto } from './order-lines';

/**
 * Agua 1 L is the one product below its minimum, so «lo urgente» counts 1. Agua SA has a portal
 * user and Botanas has none, which decides whether an order can go by the portal or goes by
 * WhatsApp. Barra has no cost.
 */
const ROWS: TestRows = {
  suppliers: [
    { id: 'agua', name: 'Agua SA', user_id: 'portal', phone: '5512345678' },
    { id: 'botana', name: 'Botanas', phone: '5587654321' },
  ],
  products: [
    {
      id: 'p1',
      name: 'Agua 1 L',
      sku: 'AG-1',
      barcode: '7501',
      supplier_id: 'agua',
      current_stock: 0,
      minimum_stock: 4,
    },
    { id: 'p2', name: 'Agua 5 L', sku: 'AG-5', supplier_id: 'agua', current_stock: 9 },
    { id: 'p3', name: 'Barra', sku: 'BA-1', supplier_id: 'botana', current_stock: 3 },
  ],
  productCosts: [
    { id: 'p1', cost: 10.5 },
    { id: 'p2', cost: 40 },
    { id: 'p3', cost: null },
  ],
};

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

/** Answers as the server does: the order of a known id comes back as it was made. */
function installOrderServer() {
  // Kept by the id that the client sends, which is how a repeated request gets the first order
  // again.
  const made = new Map<string, object>();
  // The handler reads this at each request, so a test can change it between two sends.
  const state = { answer: 'arrives' as 'arrives' | 'lost' | 'refused' };
  const requests = installFakeServer({
    'POST /purchase-orders': ({ body }) => {
      // Comes before anything is stored: a refused request neither makes the order nor shows
      // whether it exists.
      if (state.answer === 'refused') return refusal(429, 'Demasiadas solicitudes');
      const { id, branchId, lines, ...order } = body;
      // Counts for a new order alone; a known id is answered with the folio stored the first time.
      const folioLabel = `P-000${made.size + 1}`;
      if (!made.has(id))
        made.set(id, {
          ...order,
          id,
          folioLabel,
          status: 'REQUESTED',
          branch: { id: branchId, name: 'Centro' },
          lines: lines.map(({ productId, qty }: { productId: string; qty: number }) => ({
            productId,
            productName: ROWS.products!.find((product) => product.id === productId)!.name,
            qtyRequested: qty,
          })),
        });
      // The order is already stored at this point, so a lost answer leaves one that the client
      // doesn't know of.
      return state.answer === 'lost' ? lostAnswer() : made.get(id);
    },
  });
  return Object.assign(state, { requests });
}

const onCreado = vi.fn<(order: PedidoCreado) => void>();

/**
 * Holds the open state, so a test can close the dialog and open it again with «Nuevo» while the
 * desk around it stays mounted. The given props come last and win.
 */
function Desk(props: Partial<ComponentProps<typeof CrearPedidoDialog>>) {
  const [open, setOpen] = useState(true);
  return (
    <>
      <button onClick={() => setOpen(true)}>Nuevo</button>
      <CrearPedidoDialog open={open} onOpenChange={setOpen} onCreado={onCreado} {...props} />
    </>
  );
}

async function openDesk(options: ScreenOptions & ComponentProps<typeof Desk> = {}) {
  onCreado.mockClear();
  // These four set up the screen; the rest go to the dialog as props.
  const { rows = ROWS, grants, session, unreadable, ...props } = options;
  return renderScreen(<Desk {...props} />, { rows, grants, session, unreadable });
}

async function chooseSupplier(name: string) {
  await field('Proveedor').click();
  await page.getByRole('option', { name }).click();
}

const tick = (product: string) => page.getByRole('checkbox', { name: `Pedir ${product}` }).click();
/**
 * A locator looks the element up at each use, so this one still serves after the dialog has closed
 * and opened again.
 */
const dialog = page.getByRole('dialog', { name: 'Nuevo pedido' });

test('a gym without suppliers is told where to register one', async () => {
  await openDesk({ rows: { ...ROWS, suppliers: [] } });
  await expectText('Registra antes uno en la pestaña Proveedores');
});

test('an order for the portal is sent once, and the dialog stays until the answer comes', async () => {
  // Held back, so that the dialog can be watched while the request is under way.
  const answer = deferred<object>();
  const requests = installFakeServer({ 'POST /purchase-orders': () => answer.promise });
  await openDesk();
  await expectText('Elige el proveedor.');
  await chooseSupplier('Agua SA');
  await expectText('Agrega al menos un producto.');
  // Marks Agua 1 L with its suggested quantity, which is 8 in the request below.
  await button('Marcar lo urgente (1)').click();
  await tick('Agua 5 L');
  await field('Cuántas de Agua 5 L').fill('0');
  await expectText('Corrige la cantidad de «Agua 5 L» (un entero de 1 en adelante).');
  await field('Cuántas de Agua 5 L').fill('12');
  await openTab('Pedido');
  await field('Buscar en el pedido').fill('mineral');
  // With text in the search, Escape empties it instead of closing the dialog.
  await userEvent.keyboard('{Escape}');
  await expect.element(field('Buscar en el pedido')).toHaveValue('');
  await field('Nota para el proveedor · opcional').fill('  Antes del lunes ');
  await page.getByRole('checkbox', { name: 'Agregar costo de envío' }).click();
  await expectText('Escribe el costo de envío, o quita la casilla.');
  await field('Costo de envío').fill('50.5');
  // 8 at 10.50 and 12 at 40.00 make 84 + 480 = 564; the shipping is told apart.
  await expectText('Productos $564.00 · Envío $50.50');

  // Clicks on the element itself, twice with no wait between, so the second arrives before the
  // test could see the button disabled.
  const send = button('Enviar pedido').element() as HTMLButtonElement;
  send.click();
  send.click();
  // While the answer is pending, Escape must not close the dialog.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toBeVisible();
  // One request for the two clicks, with the spaces around the note removed.
  expect(requests.map(({ body }) => body)).toEqual([
    {
      id: expect.any(String),
      supplierId: 'agua',
      branchId: 'b1',
      priority: 'NORMAL',
      channel: 'PORTAL',
      notes: 'Antes del lunes',
      shippingCost: 50.5,
      lines: [
        { productId: 'p1', qty: 8 },
        { productId: 'p2', qty: 12 },
      ],
    },
  ]);
  const order = { id: 'o1', folioLabel: 'P-0009', status: 'PENDING_APPROVAL', branch: { id: 'b1' }, lines: [] };
  answer.resolve(order);
  await expectText('Pedido P-0009: quedó «Por aprobar»');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onCreado).toHaveBeenCalledExactlyOnceWith(order);
});

// The id of an attempt without an answer is kept until it is known what became of it. That holds
// through closing, another choice of products and a refusal. The arrival of the order by sync ends
// it, and the next order gets a new id.
test('after a lost answer the same order is sent again, until the sync has brought it', async () => {
  const server = installOrderServer();
  server.answer = 'lost';
  const { replica } = await openDesk();
  await chooseSupplier('Agua SA');
  await tick('Agua 5 L');
  await button('Enviar pedido').click();
  await expectText(/^No hubo respuesta del servidor: puede que el pedido sí se haya creado/);

  // Also from a new opening.
  await discardChanges();
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Nuevo').click();
  await chooseSupplier('Agua SA');
  // Another product than the first time, and still the id must be the old one.
  await tick('Agua 1 L');
  // Refused before the server looks for the order.
  server.answer = 'refused';
  await button('Enviar pedido').click();
  await expectText('Demasiadas solicitudes');
  server.answer = 'lost';
  await button('Enviar pedido').click();
  await expectText(/^No hubo respuesta/);
  // Three requests by now: lost, refused and lost again.
  const [first, ...repeated] = server.requests.map(({ body }) => body.id);
  expect(repeated).toEqual([first, first]);

  await replica.sync({
    purchaseOrders: [{ id: first, folio: 42, status: 'PENDING_APPROVAL', supplier_id: 'agua', branch_id: 'b1' }],
  });
  await expectText(/^El intento anterior sí creó el pedido P-0042 \(por aprobar\)/);
  // It no longer holds that sending again makes no second order.
  await expectNoText(/^No hubo respuesta/);
  server.answer = 'arrives';
  await button('Enviar pedido').click();
  // The server holds one order at this point, so the new one is numbered 2.
  await expectText('Pedido P-0002 enviado a Agua SA');
  expect(server.requests.at(-1)!.body.id).not.toBe(first);
});

test('what another desk orders while the same order is being built is told before it comes twice', async () => {
  const { replica } = await openDesk();
  await chooseSupplier('Agua SA');
  await button('Marcar lo urgente (1)').click();
  // Nothing is on its way yet, so the later warning can only come from the sync.
  await expectNoText(/en camino/);
  const order = { id: 'o7', folio: 7, gym_id: 'g1', branch_id: 'b1', supplier_id: 'agua', status: 'REQUESTED' };
  // The open dialog isn't touched in between: the order of the other desk reaches it through the
  // replica alone.
  await replica.sync({
    purchaseOrders: [order],
    purchaseOrderLines: [{ id: 'l7', order_id: 'o7', product_id: 'p1', qty_requested: 20 }],
  });
  await expectText('1 producto de este pedido ya viene en camino (P-0007)');
});

test('a changed order that comes back as it was first sent is told, and one by WhatsApp is reported on closing', async () => {
  const server = installOrderServer();
  // The first send makes the order with 6 pieces, though its answer is lost.
  server.answer = 'lost';
  await openDesk({
    proveedor: { id: 'botana', name: 'Botanas', phone: '5587654321' },
    renglonesIniciales: [
      {
        productId: 'p3',
        nombre: 'Barra',
        sku: 'BA-1',
        codigo: null,
        unidad: 'CAJA',
        costo: null,
        cantidad: '6',
        sugerida: 6,
        existencia: 3,
        origen: 'sugerencia',
        nota: null,
      },
    ],
  });
  await expectText('Sugerido 6 · quedan 3');
  await button('Enviar por WhatsApp').click();
  await expectText(/^No hubo respuesta/);
  await field('Cantidad de Barra').fill('7');
  await expectText('Sugerido 6 · quedan 3 · lo cambiaste');
  server.answer = 'arrives';
  await button('Enviar por WhatsApp').click();
  await expectText('El pedido P-0001 ya se había creado en un intento anterior');
  // Six, and not the 7 typed since: the message has to say what the server holds. In the pattern,
  // [^] also matches line breaks.
  await expectText(/^🛒 \*Pedido P-0001 · Gimnasio Ánimo\*[^]*• Barra: \*6 caja\*$/);
  // The order exists, but the dialog still offers its message, so nothing is reported until
  // «Listo» closes it.
  expect(onCreado).not.toHaveBeenCalled();
  // Keeps a real window from opening; the address alone is examined.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await button('Enviar por WhatsApp').click();
  // The ten digits of the phone get 52 in front.
  expect(open.mock.lastCall![0]).toContain('/525587654321?text=');
  await button('Listo').click();
  await vi.waitFor(() =>
    expect(onCreado).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ folioLabel: 'P-0001' })),
  );
});

// 300 letters at six characters each come to 1800 in the link. The order is made all the same; the
// link button is then disabled, and the focus goes to «Copiar» as the way that is left.
test('a message that is too long for a WhatsApp link is copied instead', async () => {
  installOrderServer();
  await openDesk();
  await chooseSupplier('Botanas');
  await tick('Barra');
  await openTab('Pedido');
  // The address writes each of these with six characters.
  await field('Nota para el proveedor · opcional').fill('ñ'.repeat(300));
  await button('Enviar por WhatsApp').click();
  await expectText('Pedido largo para un enlace de WhatsApp: usa Copiar.');
  await expect.element(button('Enviar por WhatsApp')).toBeDisabled();
  await expect.element(button('Copiar')).toHaveFocus();
});

test('an answer that comes when the dialog is gone is still told', async () => {
  const answer = deferred<object>();
  installFakeServer({ 'POST /purchase-orders': () => answer.promise });
  const { rerender } = await openDesk();
  await chooseSupplier('Botanas');
  await tick('Barra');
  await button('Enviar por WhatsApp').click();
  // Takes the dialog off the screen with its request still open.
  await rerender(<p>Otra pantalla</p>);
  const order = { id: 'o1', folioLabel: 'P-0009', status: 'REQUESTED', branch: { id: 'b1' }, lines: [] };
  answer.resolve(order);
  await expectText('Pedido P-0009 creado para Botanas');
  await expectText('Mándaselo por WhatsApp desde su hoja, en Inventario → Pedidos.');
  expect(onCreado).toHaveBeenCalledExactlyOnceWith(order);
});

test('another supplier keeps the order or begins anew, and never keeps the shipping', async () => {
  await openDesk();
  await chooseSupplier('Agua SA');
  await tick('Agua 5 L');
  await openTab('Pedido');
  await field('Nota para el proveedor · opcional').fill('Urgente');
  await page.getByRole('checkbox', { name: 'Agregar costo de envío' }).click();
  await chooseSupplier('Botanas');
  await expectText(/^¿Cambiar a Botanas/);
  // Backing out of the question returns the focus to the field that raised it.
  await userEvent.keyboard('{Escape}');
  await expect.element(field('Proveedor')).toHaveFocus();
  await chooseSupplier('Botanas');
  await expectText(/^Ya llevas 1 producto para Agua SA\..* El costo de envío se quita: es de cada proveedor\.$/);
  await button('Conservar el pedido').click();
  // Agua 5 L stays in the order, marked as another supplier's and with its stock of 9.
  await expectText(/su proveedor es otro · hay 9/);
  await expect.element(field('Nota para el proveedor · opcional')).toHaveValue('Urgente');
  await expect.element(page.getByRole('checkbox', { name: 'Agregar costo de envío' })).not.toBeChecked();
  // Botanas has no portal user, so this channel can't be chosen.
  await expect.element(button('Portal y correo')).toBeDisabled();

  await chooseSupplier('Agua SA');
  // Unlike keeping the order, this also clears the note and goes back to the catalogue tab.
  await button('Empezar de nuevo').click();
  await expectText('Agrega al menos un producto.');
  await expect
    .element(page.getByRole('tab', { name: 'Catálogo del proveedor' }))
    .toHaveAttribute('aria-selected', 'true');
  await openTab('Pedido');
  await expect.element(field('Nota para el proveedor · opcional')).toHaveValue('');
});

test('scanned products enter the order one after the other, each once and only when the code means one alone', async () => {
  // Chosen to overlap: the code of p1 is the beginning of that of p2, and 50123 is found in both.
  const codes = { p1: '75012345', p2: '7501234567890', p3: '7509876543210' };
  const products = ROWS.products!.map((product) => ({ ...product, barcode: codes[product.id as keyof typeof codes] }));
  const proveedor = { id: 'agua', name: 'Agua SA' };
  // So many that the search begins below them.
  const renglonesIniciales = Array.from({ length: 12 }, (_, at) =>
    renglonDeProducto(productOf(`s${at}`, `Vaso ${at}`), proveedor, 1, 'sugerencia'),
  );
  await openDesk({ rows: { ...ROWS, products }, proveedor, renglonesIniciales });
  await field('Busca en el catálogo por nombre, SKU o código').click();
  // As in the window, where a code takes the place of the one before it.
  onTestFinished(guardAgainstScans());
  // Replaces the time that events carry, so the speed of the test run doesn't count.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get');
  let at = 0;
  /** As fast as a reader, however busy the computer is. */
  const scan = (code: string, end = '{Enter}') => {
    // The keys of one code share one time, and the next code comes a second later, which keeps two
    // scans apart.
    time.mockReturnValue((at += 1000));
    return userEvent.keyboard(code + end);
  };

  await scan(codes.p2);
  await expect.element(field('Cantidad de Agua 5 L')).toHaveValue('1');
  // A code of no product adds nothing, and its message must be in view even below the twelve
  // lines.
  await scan('7500000000000');
  await expect.element(page.getByText('Nada en el catálogo coincide.')).toBeInViewport();
  // A part of two codes.
  await scan('50123{Enter}{Control>}a{/Control}', '');
  // Twelve lines and Agua 5 L: the partial code added nothing. The Control+A before this selects
  // what it left in the field, so the next code replaces it.
  await expectText('13 productos · 13 piezas para Agua SA');
  // This code is also the beginning of another one. Some scanners end with two Enters.
  await scan(codes.p1, '{Enter}{Enter}');
  // Agua 5 L is in the order already, so a second scan gives a notice and leaves its quantity at
  // 1.
  await scan(codes.p2, '{Enter}{Enter}');
  await expectText('Agua 5 L ya está en el pedido: cambia su cantidad.');
  await scan(codes.p3);
  await expectText('su proveedor es otro · hay 3');
  // After the 13 came Agua 1 L, by its exact code, and Barra, of another supplier: 15 products
  // with one piece each.
  await expectText('15 productos · 15 piezas para Agua SA');
});

test('a sheet adds its products once every row is resolved', async () => {
  await openDesk();
  await chooseSupplier('Agua SA');
  await tick('Agua 5 L');
  await openTab('Pedido');
  // The header is row 1. Rows 2, 4 and 7 are found by SKU or name, rows 3 and 5 need a decision,
  // and row 6 has no number as its quantity.
  const sheet = [
    'SKU,Descripción,Cantidad,Precio',
    'AG-5,Agua grande,4,40',
    ',Barras de avena,2,9',
    ',Agua 5 L,3,40',
    ',Hielo,5,12',
    ',Toalla,x,12',
    'AG-1,,6,10',
  ].join('\n');
  await userEvent.upload(
    page.elementLocator(document.querySelector('input[type=file]')!),
    new File([sheet], 'lista.csv', { type: 'text/csv' }),
  );
  await expectText('3 filas encontradas en tu catálogo · 2 por resolver · 1 no se pueden usar');
  await expectText('Termina de revisar el Excel en «Pedido» (o descártalo).');
  await expectText('Fila 6: La cantidad tiene que ser un número entero mayor que cero.');
  await field('Buscar el producto de la fila 3').fill('barr');
  await button('Barra BA-1').click();
  // Row 5 is still open, and nothing can go in until it is settled too.
  await expect.element(button('Agregar al pedido')).toBeDisabled();
  await button('No incluir esta fila').click();
  await button('Agregar al pedido').click();

  await expectText('3 productos agregados del Excel');
  // Row 5, left out by hand, and row 6, which couldn't be used.
  await expectText('2 filas no entraron.');
  // 1 from the tick, plus 4 and 3 from rows 2 and 4: the sheet adds to what the order already has.
  await expect.element(field('Cantidad de Agua 5 L')).toHaveValue('8');
  await expect.element(field('Cantidad de Barra')).toHaveValue('2');
  await expectText('fila 7 del Excel');
});

// A failed read has to be told as such, since an empty list would say that the supplier has no
// products.
test('a catalogue that cannot be read is not an empty one', async () => {
  await openDesk({ unreadable: ['products'], proveedor: { id: 'agua', name: 'Agua SA', userId: 'portal' } });
  await expectText('No se pudo leer todo lo que hace falta para armar el pedido.');
  await expectNoText(/no tiene productos asignados/);
});

// One piece at 40 is far below the limit of 500, and yet the notice appears: with the total
// masked, the dialog can say no more than «Si pasa de».
test('who may not see costs sees none, and who may not approve is told that the order may wait', async () => {
  await openDesk({
    rows: { ...ROWS, expensePolicies: [{ purchase_approval_threshold: 500 }] },
    grants: { 'resources.inventory.orders': 'on' },
  });
  await chooseSupplier('Agua SA');
  await tick('Agua 5 L');
  await expectText(/^Si pasa de \$500\.00, quedará «Por aprobar»/);
  await expect.element(dialog).toHaveTextContent('Total estimado *****');
  await openTab('Pedido');
  // Shipping is an amount too, so it isn't offered to someone who sees no costs.
  await expectNoText('Agregar costo de envío');
});
