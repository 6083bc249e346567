/** The import against the backend: whatever answer is lost, every product, its stock and its picture exist once. */
import { expect, test, vi } from 'vitest';
import { uploadToR2 } from '@/common/files/upload-to-r2';
import type { LoteContestado } from '@/common/rules/stock/product-import';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { errorResult, type ResultEnvelope } from '@main/bridge/envelope';
import { startTestGym } from '../../../../../service/testing/test-gym';
import { indexarCatalogo } from '../checks/catalogue';
import { createProductImport } from './product-import';
import { resumenDeImportacion } from './row-outcomes';

/**
 * Awaited at the top of the module, so the backend runs before the test begins. `store` reads its
 * database directly, past the answers that the test drops.
 */
const { service, store, as } = await startTestGym();
const owner = as('owner');

/**
 * Not downloaded: `descargar` below returns a small blob instead.
 */
const LINK = 'https://fotos.example/agua.png';
/**
 * The first three rows are variants of one product, and rows 0, 40 and 80 carry a picture, which
 * makes three. Each price is unique, so sorting by price later gives back this order.
 */
const sheet = Array.from({ length: 120 }, (_, at) => ({
  Nombre: at < 3 ? 'Barra' : `Producto ${at}`,
  Variante: at < 3 ? `Sabor ${at}` : '',
  SKU: '',
  Categoría: 'Snacks',
  'Precio de venta': 20 + at,
  'Stock inicial': at + 1,
  Caducidad: at === 5 ? '2031-01-31' : '',
  Imagen: at % 40 === 0 ? LINK : '',
  __fila: at + 3,
}));

/** As the window's REST client words them. */
async function enviar(importacionId: string, rows: unknown, key: unknown): Promise<ResultEnvelope<LoteContestado>> {
  try {
    const body = { importacionId, rows };
    // The importer's key is passed on as it comes; this client makes none of its own.
    const { status, body: data } = await owner.call('POST /products/import-batch', body, String(key));
    return status === 201 ? { success: true, data } : { success: false, error: { ...data, code: 'X', status } };
  } catch {
    // Whatever is thrown, a dropped answer included, becomes a network error, which does not say
    // whether the server did the work.
    return errorResult('NETWORK_ERROR', 'Failed to fetch');
  }
}

/**
 * The order is fixed: the first answer gives the upload target and the key, and the product can be
 * pointed at that key only after the bytes are there.
 */
async function subir(productId: string, blob: Blob) {
  const { body } = await owner.call('POST /products/image-upload-url', { mimeType: 'image/png' });
  await uploadToR2({ ...body, blob, mimeType: 'image/png' });
  const { status } = await owner.call(`POST /products/${productId}/image`, { imageUrl: body.r2Key });
  // Thrown so that a refusal does not pass for an uploaded picture.
  if (status !== 201) throw new Error(`Refused with ${status}`);
}

/** As a desk begins it that has received what the server has by now. */
async function beginImport(rows: FilaDeExcel[]) {
  const { usarCatalogo, leerArchivo, ...run } = createProductImport({
    leer: async () => rows,
    enviar,
    descargar: async () => new Blob(['picture']),
    subir,
    nombresDelCatalogo: async () => store.all<{ name: string }>('SELECT name FROM products').map(({ name }) => name),
    puedeSubirImagenes: () => true,
    usuario: () => owner.userId,
  });
  // The products are read at this moment: none for the first desk, the 120 imported ones for the
  // second.
  usarCatalogo(
    indexarCatalogo({
      categorias: [],
      proveedores: [],
      unidades: [],
      productos: store.all('SELECT id, name AS nombre, sku, barcode AS codigo FROM products'),
      productosConVariantes: [],
      tasaSucursal: 0.16,
      hoy: '2026-03-10',
      margenDeCaducidad: 3,
    }),
  );
  // The file is empty because `leer` supplies the rows.
  await leerArchivo(new File([], 'catalogo.xlsx'));
  return { ...run, summary: () => resumenDeImportacion(run.store.getState()) };
}

test('an import of which two answers were lost is repeated, and everything exists once', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { importar, reintentarPendientes, reintentarImagenes, summary } = await beginImport(sheet);

  // With two answers lost, 100 rows stay unconfirmed and 20 are confirmed. The new category is not
  // reported yet, and appears only once the pending rows are repeated.
  service.next({ route: 'POST /products/import-batch', dropAnswer: true, times: 2 });
  await importar();
  expect(summary()).toMatchObject({ importadas: 20, sinConfirmar: 100, categoriasCreadas: [] });
  // One picture loses its answer, hence 2 uploaded and 1 failed out of 3.
  service.next({ route: 'POST /products/:id/image', dropAnswer: true });
  await reintentarPendientes();
  expect(summary()).toMatchObject({
    importadas: 120,
    sinConfirmar: 0,
    categoriasCreadas: ['Snacks'],
    productosConVariantesCreados: ['Barra'],
    imagenes: { subidas: 2, fallidas: 1 },
  });
  await reintentarImagenes();
  expect(summary().imagenes).toEqual({ subidas: 3, fallidas: 0, pendientes: 0 });

  // Stock movements and lots are counted for each product, so a batch applied twice would show as
  // two movements even if the name were there once.
  const products = store.all(`SELECT name, current_stock, image_url IS NOT NULL AS has_picture,
    (SELECT count(*) FROM inventory_adjustments WHERE product_id = p.id) AS movements,
    (SELECT count(*) FROM product_batches WHERE product_id = p.id) AS lots FROM products p ORDER BY sale_price`);
  // Row 0 becomes «Barra Sabor 0»; elsewhere the variant is empty and `trim` drops the space left
  // by the join.
  expect(products).toEqual(
    sheet.map((row, at) => ({
      name: [row.Nombre, row.Variante].join(' ').trim(),
      current_stock: at + 1,
      has_picture: Number(row.Imagen !== ''),
      movements: 1,
      lots: Number(at === 5),
    })),
  );
  expect(store.get('SELECT count(*) AS n FROM product_categories')).toEqual({ n: 1 });

  // Of an import that broke off, another desk imports only what is missing.
  const missing = { ...sheet[3]!, Nombre: 'Termo', __fila: 200 };
  // Of the 121 rows, 120 are recognised as already there and discarded, and only «Termo» is
  // imported.
  const again = await beginImport([...sheet, missing]);
  await again.importar();
  expect(again.summary()).toMatchObject({ importadas: 1, descartadas: 120 });
});
