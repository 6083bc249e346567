/*
 * Runs the import page in a browser against a fake server, a fake bridge and a test replica, from
 * the choice of a file to the result. CSV text goes in through the file input, and the tests then
 * read what the screen says and which requests the server received. Replies are often held back or
 * swapped halfway through a test, so the order of steps matters: the reply has to be in place
 * before the press that asks for it. Two tests skip the page and watch the catalogue hook alone,
 * to see when it hands out new data and what it leaves out.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { type FakeRequest, installFakeServer, lostAnswer, STORAGE_ADDRESS } from '@/common/testing/fake-server';
import { renderScreen, renderScreenHook } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, press, retryRead } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { errorResult, okResult } from '@main/bridge/envelope';
import { useContextoDeImportacion } from '../run/use-import-catalogue';
import { ProductImportPage } from './product-import-page';

/**
 * The catalogue that files are compared with. A line with TOA-1 already exists and gets skipped,
 * while the category «Ropa» isn't here, so a line that names it announces a new one.
 */
const rows: TestRows = {
  productCategories: [{ id: 'c', name: 'Bebidas' }],
  products: [{ id: 'p', name: 'Toalla', sku: 'TOA-1', category_id: 'c' }],
};

const HEADER = 'Nombre,SKU,Categoría,Precio de venta,Imagen';
/**
 * The text starts with a byte order mark, so the first header must be recognised in spite of it.
 */
const giveLines = (name: string, ...lines: string[]) =>
  userEvent.upload(
    document.querySelector<HTMLInputElement>('input[type=file]')!,
    new File(['\ufeff' + lines.join('\n')], name, { type: 'text/csv' }),
  );
/**
 * The header takes row 1, so the first line given is row 2 on screen: «Quitar fila 3» removes the
 * second line.
 */
const give = (name: string, ...lines: string[]) => giveLines(name, HEADER, ...lines);

const ROUTE = 'POST /products/import-batch';
/**
 * Confirms every row it is sent, with an id made from its row number. Row 3 becomes `new-3`, the
 * id that the picture route of the first test is registered under.
 */
const created = ({ body }: FakeRequest) => ({
  rows: body.rows.map(({ rowNumber, sku }: { rowNumber: number; sku: string }) => ({
    rowNumber,
    sku,
    outcome: 'imported',
    productId: `new-${rowNumber}`,
  })),
  categoriasCreadas: ['Ropa'],
  proveedoresCreados: [],
  costosIgnorados: 1,
});

// Follows three rows to three different ends, then repeats first the batch and after it the
// picture. Each retry relies on the state that the step before it left behind.
test('a file is reviewed, imported and, where the answer or a picture is missing, tried again', async () => {
  // Kept in a variable because the reply for the batch is replaced later, while the fake server is
  // already installed.
  const answers: Parameters<typeof installFakeServer>[0] = {
    [ROUTE]: lostAnswer,
    'POST /products/image-upload-url': () => ({ uploadUrl: STORAGE_ADDRESS, r2Key: 'key' }),
    'PUT /storage/file': () => ({}),
    'POST /products/new-3/image': () => ({ id: 'new-3' }),
  };
  const requests = installFakeServer(answers);
  // Fails until it is given another result further down, so the picture first gets a reason to be
  // shown and then a successful retry.
  const downloadProductImage = vi.fn(async (_: string): Promise<unknown> => errorResult('X', 'El sitio respondió 500'));
  installFakeBridge({ inventory: { downloadProductImage } });
  const { replica, history } = await renderScreen(<ProductImportPage />, { rows, path: '/inventory/import' });

  // The button is enabled only once the catalogue has been read; a file given earlier would meet a
  // page that isn't ready.
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await give('vacio.csv', ',,,,');
  await expectText('No se pudo revisar «vacio.csv»:');
  // The headers are in the third line, below a title and a blank line. That only «Precio de venta»
  // is reported missing shows that they were found there.
  await giveLines('titulo.csv', 'Lista de precios', '', 'Nombre,Categoría', 'Toalla,Bebidas');
  await expectText('No se pudo revisar «titulo.csv»:');
  await expectText('Falta la columna «Precio de venta». Descarga la plantilla y copia tus datos en ella.');
  await expectNoText(/Falta la columna «Nombre»/);
  const link = 'https://fotos.example/agua.png';
  // Row 2 exists already, row 3 brings a new category and a picture, and row 4 has a price that is
  // no number. That leaves 1 product to import.
  await give('lista.csv', `Toalla,TOA-1,Bebidas,50,`, `Gorra,GOR-1,Ropa,200,${link}`, 'Agua,AG-1,Bebidas,gratis,');
  await expectText('de 3 filas de «lista.csv»');
  await press(button('Importar 1 producto'));
  const dialog = page.getByRole('alertdialog');
  // Comparing the whole list also proves its order, and that counts of 0, here suppliers and
  // possible duplicates, produce no line.
  expect(
    dialog
      .getByRole('listitem')
      .elements()
      .map((line) => line.textContent),
  ).toEqual([
    'Se creará 1 categoría nueva.',
    '1 fila ya existe y se omitirá.',
    '1 fila con error NO se importará (puedes corregirlas antes).',
    'Después se descargarán y subirán 1 imagen.',
  ]);
  await press(dialog.getByRole('button', { name: 'Importar' }));

  await expectText('Importación terminada');
  // The answer was lost, so no row counts as imported and the result must not claim that products
  // are in the inventory.
  await expectNoText(/Los productos ya están en tu inventario/);
  // The dialog of the progress hides the table from assistive technology until it has closed.
  const outcomes = () =>
    page
      .getByRole('row')
      .elements()
      .slice(1)
      .map((row) => row.textContent);
  // A row's text is its cells run together, starting with the row number: «2», then «Toalla
  // TOA-1», then «Omitida». The header row is cut off beforehand.
  await expect
    .poll(outcomes)
    .toEqual([
      expect.stringMatching(/^2Toalla TOA-1Omitida/),
      expect.stringMatching(/^3Gorra GOR-1Sin confirmar/),
      expect.stringMatching(/^4Agua AG-1No importada/),
    ]);

  // The batch had arrived after all, and its product comes back by sync before the retry.
  await replica.sync({ products: [{ id: 'new-3', name: 'Gorra', sku: 'GOR-1', category_id: 'c' }] });
  answers[ROUTE] = created;
  await press(button('Reintentar 1 pendiente'));
  await expectText(/Los productos ya están en tu inventario/);
  const [first, second] = requests.filter(({ name }) => name === ROUTE);
  // The retry repeats the same rows although GOR-1 is in the replica by now. Judged anew, the row
  // would be skipped as existing and its outcome would stay unknown. The key, in contrast, has to
  // differ from that of the first request.
  expect(second!.body).toEqual(first!.body);
  expect(second!.key).not.toBe(first!.key);
  await expectText('Categorías creadas: Ropa');
  await expectText(/^1 producto entró sin su costo: no tienes permiso/);
  await expectText('Imágenes: 0 subidas, 1 no se pudieron descargar o subir.');
  // The product is in but its picture failed, so the row stays in the table and ends with the
  // reason for the picture.
  await expect.poll(() => outcomes()[1]).toMatch(/ImportadaNo se subióEl sitio respondió 500$/);

  downloadProductImage.mockResolvedValue(okResult({ bytes: new Uint8Array(8), mimeType: 'image/png' }));
  await press(button('Reintentar 1 imagen'));
  await expectText('Imágenes: 1 subidas.');
  // One download came after the batch was confirmed and one with the retry of the picture. The
  // lost answer caused none, since no product was known then.
  expect(downloadProductImage.mock.calls).toEqual([[link], [link]]);
  // With its picture uploaded, row 3 is complete and leaves the table; the skipped row and the one
  // with the error remain.
  await expect.poll(outcomes).toHaveLength(2);
  await press(button('Ir a Inventario'));
  expect(history.at(-1)).toBe('/inventory');
});

// Toalla has 9 pieces but is skipped, so its stock must not count. Agua with 4 keeps the warning
// away; once row 4 is removed, only Gorra without stock is left and the warning appears.
test('a list in which no product to be imported has stock says so before it is sent', async () => {
  await renderScreen(<ProductImportPage />, { rows });
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await giveLines(
    'lista.csv',
    `${HEADER},Stock`,
    'Toalla,TOA-1,Bebidas,50,,9',
    'Gorra,GOR-1,Ropa,200,,',
    'Agua,AG-1,Bebidas,15,,4',
  );
  await press(button('Importar 2 productos'));
  await expectText('1 fila ya existe y se omitirá.');
  await expectNoText(/^Ningún producto trae existencias/);
  await press(button('Seguir revisando'));
  await press(button('Quitar fila 4'));
  await press(button('Importar 1 producto'));
  await expectText(/^Ningún producto trae existencias, y la caja no vende lo que tiene 0 piezas/);
});

/**
 * `dispatchEvent` returns false when a listener has called `preventDefault` on a cancelable event,
 * so true here means that the window would ask.
 */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('an import whose page is left while it runs is found again there, and until its end the window asks before it closes', async () => {
  // The executor of a promise runs at once, so `answer` is set before anything can call it. Until
  // the test does, the import stays under way.
  let answer!: (_: void) => void;
  const arrival = new Promise<void>((resolve) => (answer = resolve));
  const requests = installFakeServer({ [ROUTE]: (request) => arrival.then(() => created(request)) });
  const { rerender } = await renderScreen(<ProductImportPage />, { rows });
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await give('lista.csv', 'Gorra,GOR-1,Ropa,200,');
  await press(button('Importar 1 producto'));
  await press(page.getByRole('alertdialog').getByRole('button', { name: 'Importar' }));
  await expectText('Importando productos...');
  // Takes the page off the screen while the request is open. The import must therefore not depend
  // on the page being mounted.
  await rerender(<p>Inventario</p>);
  await expectNoText('Importando productos...');
  expect(asksBeforeClosing()).toBe(true);
  await rerender(<ProductImportPage />);
  await expectText('Importando productos...');
  answer();
  await expectText('Importación terminada');
  expect(asksBeforeClosing()).toBe(false);
  // Coming back showed the import that was already running and didn't send the batch a second
  // time.
  expect(requests.filter(({ name }) => name === ROUTE)).toHaveLength(1);
  // A finished import isn't brought back: after leaving and returning, the page starts with the
  // choice of a file.
  await rerender(<p>Inventario</p>);
  await rerender(<ProductImportPage />);
  await expect.element(button('Descargar plantilla')).toBeEnabled();
});

test('a sale leaves the catalogue as it was, so that no row is judged again', async () => {
  // A Set compares objects by identity, so its size is the number of different catalogue objects
  // that the hook has handed out.
  const catalogues = new Set<unknown>();
  const { replica, result } = await renderScreenHook(
    () => {
      const { data } = useContextoDeImportacion({ enabled: true }).lectura;
      if (data) catalogues.add(data);
      return data;
    },
    { rows },
  );
  await expect.poll(() => result.current?.productos).toHaveLength(1);
  // Only `current_stock` changes here, which must not lead to a new object. The supplier synced
  // afterwards must, and waiting for it gives a wrongly renewed catalogue time to show up: the
  // expected 2 are the first read and the supplier.
  await replica.sync({ products: [{ id: 'p', name: 'Toalla', sku: 'TOA-1', category_id: 'c', current_stock: 3 }] });
  await replica.sync({ suppliers: [{ id: 's', name: 'Textiles' }] });
  await expect.poll(() => result.current?.proveedores).toHaveLength(1);
  expect(catalogues.size).toBe(2);
});

// Group g1 is itself not deleted, only its one product is. It must still be missing from the list,
// or a new «Barra» would be compared with a product that has nothing left in it.
test('a product whose variants were all deleted can be imported anew', async () => {
  const variant = { category_id: 'c', variant_name: 'Nuez' };
  const { result } = await renderScreenHook(() => useContextoDeImportacion({ enabled: true }).lectura.data, {
    rows: {
      productVariantGroups: [
        { id: 'g1', name: 'Barra' },
        { id: 'g2', name: 'Galleta' },
      ],
      products: [
        { ...variant, id: 'p1', name: 'Barra Nuez', sku: 'B-1', variant_group_id: 'g1', deleted_at: '2026-01-01' },
        { ...variant, id: 'p2', name: 'Galleta Nuez', sku: 'G-1', variant_group_id: 'g2' },
      ],
    },
  });
  await expect
    .poll(() => result.current?.productosConVariantes)
    .toEqual([{ id: 'g2', nombre: 'Galleta', variantes: [{ nombre: 'Nuez', sku: 'G-1' }] }]);
});

test('a catalogue that cannot be read offers another try, also during the review', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { replica, history } = await renderScreen(<ProductImportPage />, { rows, unreadable: ['suppliers'] });
  await expectText('No se pudo leer tu catálogo');
  // A failed read must not be passed off as a sync that is still going on.
  await expectNoText(/terminando de sincronizar/);
  replica.repair();
  retryRead();
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await give('lista.csv', 'Gorra,GOR-1,Ropa,200,', 'Agua,AG-1,Bebidas,15,');
  // Removing a row counts as a correction. Without one, the questions about leaving and about
  // loading another file would not come up below.
  await press(button('Quitar fila 3'));
  await expect.element(button('Importar 1 producto')).toBeEnabled();
  await replica.failReads('products');
  await expectText('No se pudo leer tu catálogo');
  // The corrections are still there.
  const pages = history.length;
  await press(page.getByRole('link', { name: 'Volver a Inventario' }));
  await press(button('Seguir editando'));
  // The link asked first, and after «Seguir editando» no page was added to the history.
  expect(history).toHaveLength(pages);
  replica.repair();
  retryRead();
  await expect.element(button('Importar 1 producto')).toBeEnabled();
  await press(button('Cargar otro archivo'));
  await press(button('Descartar y cargar otro'));
  await expect.element(button('Descargar plantilla')).toBeEnabled();
});

test('without a complete catalogue no file is taken, and without a connection nothing is sent', async () => {
  // The test changes this very object later on, and the page has to follow without being rendered
  // again by the test.
  const status = { initialized: true, connected: false, hasSynced: false };
  const replica = await replicaWithStatus(status, rows);
  await renderScreen(<ProductImportPage />, { replica });
  await expect.element(button('Sincronizando tu catálogo…')).toBeDisabled();
  status.hasSynced = true;
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await give('lista.csv', 'Gorra,GOR-1,Ropa,200,');
  // A missing connection stops only the sending; the file was still read and reviewed.
  await expectText('Necesitas conexión a internet para importar');
  await expect.element(button('Importar 1 producto')).toBeDisabled();
  status.connected = true;
  await expect.element(button('Importar 1 producto')).toBeEnabled();
});

// The first grant allows the import but not editing products, so the rows go in without their
// pictures. The second, `resources.inventory` alone, doesn't open the page at all.
test('who may create products but not change them is told that the pictures stay out', async () => {
  const screen = await renderScreen(<ProductImportPage />, {
    rows,
    grants: { 'resources.inventory.import': 'on' },
  });
  await expect.element(button('Descargar plantilla')).toBeEnabled();
  await give('lista.csv', 'Gorra,GOR-1,Ropa,200,https://fotos.example/gorra.png');
  await expectText('Tu rol no puede editar productos: se importarán sin imagen.');
  await screen.unmount();
  await renderScreen(<ProductImportPage />, { rows, grants: { 'resources.inventory': 'on' } });
  await expectText('No tienes permisos para importar productos');
});
