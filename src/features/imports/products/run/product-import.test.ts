/*
 * Drives a whole product import, from a sheet to the outcome of its rows, against services made of
 * plain functions. `open` reads the sheet and hands back the run with the mock that takes the
 * batches. A test then replaces single answers or services, starts an import or a retry, and
 * compares the sent batches with the rows and the progress in the store. The row checks, the
 * catalogue indexes and the block of writes in preview are the real ones, so their messages and
 * numbers belong to what is expected.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import type { LoteContestado } from '@/common/rules/stock/product-import';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { type ContextoDeCatalogo, indexarCatalogo } from '../checks/catalogue';
import { createProductImport, type ServiciosDeImportacion } from './product-import';
import { resumenDeImportacion } from './row-outcomes';

/**
 * The one product can be met by SKU or by name, and the two end differently: the same SKU makes a
 * row 'omitida', the same name alone 'descartada'.
 */
const CATALOGUE: ContextoDeCatalogo = {
  categorias: [],
  proveedores: [],
  unidades: [],
  productos: [{ id: 'p1', nombre: 'Toalla', sku: 'TOALLA', codigo: null }],
  productosConVariantes: [],
  tasaSucursal: 0.16,
  hoy: '2026-03-10',
  margenDeCaducidad: 3,
};

type Send = ServiciosDeImportacion['enviar'];

/**
 * The import finds the answer to a row by its `rowNumber`, so the number has to be echoed. The
 * `productId` is what lets a row go on to the picture step.
 */
const imported: Send = async (_id, rows) =>
  okResult({
    rows: rows.map(({ rowNumber, sku }) => ({ rowNumber, sku, outcome: 'imported', productId: `id-${rowNumber}` })),
    categoriasCreadas: ['Ropa'],
    proveedoresCreados: [],
  });
/**
 * 422 is one of the statuses that count as a refusal, so these rows end as 'fallida' with this
 * message.
 */
const refused = async (): Promise<ResultEnvelope<LoteContestado>> => ({
  success: false,
  error: { code: 'REMOTE_API_ERROR', message: 'Lote inválido', status: 422 },
});
const lost = async () => errorResult('NETWORK_ERROR', 'Failed to fetch');
/**
 * The server may have written something before a 500, so these rows end as 'sin-confirmar', just
 * like those of `lost`.
 */
const broken = async (): Promise<ResultEnvelope<LoteContestado>> => ({
  success: false,
  error: { code: 'REMOTE_API_ERROR', message: '', status: 500 },
});

/**
 * A row overrides the defaults field by field, except `__fila`, which is set last: the first row
 * is number 3 and the fourth is number 6. The catalogue has to be given before the file, because
 * `leerArchivo` returns at once without one.
 */
async function open(rows: Record<string, string | number>[], services: Partial<ServiciosDeImportacion> = {}) {
  const enviar = vi.fn<Send>(imported);
  const sheet = rows.map((row, at) => ({
    Nombre: `Producto ${at + 1}`,
    SKU: `SKU-${at + 1}`,
    Categoría: 'Ropa',
    'Precio de venta': 116,
    ...row,
    __fila: at + 3,
  }));
  const run = createProductImport({
    leer: async () => sheet,
    enviar,
    descargar: async () => new Blob(),
    subir: async () => undefined,
    nombresDelCatalogo: async () => CATALOGUE.productos.map(({ nombre }) => nombre),
    puedeSubirImagenes: () => true,
    usuario: () => 'u1',
    ...services,
  });
  run.usarCatalogo(indexarCatalogo(CATALOGUE));
  await run.leerArchivo(new File([], 'catalogo.xlsx'));
  // The getter is kept and not its value, since every change puts a new state into the store.
  const state = run.store.getState;
  const outcomes = () => state().filas.map(({ resultado }) => resultado);
  return { run, state, outcomes, enviar };
}

const many = (count: number) => Array.from({ length: count }, () => ({}));

// The preview label is not part of a run and outlives the test that sets it. Left at 'Caja', it
// would stop the imports of the tests after it.
beforeEach(() => {
  setPreviewLabel(null);
  vi.spyOn(console, 'warn').mockReturnValue();
});

test('a refused batch fails, one without an answer is unconfirmed, and a retry sends both again under the same import', async () => {
  const { run, state, outcomes, enviar } = await open(many(170));
  const texts: string[] = [];
  run.store.subscribe(({ progreso }) => texts.push(progreso.currentStatus));
  // The fourth batch falls back to `imported`, which gives 20 successes against 3 × 50 failures.
  enviar.mockImplementationOnce(refused).mockImplementationOnce(lost).mockImplementationOnce(broken);
  // Not awaited yet: `importar` sets `isImporting` before its first pause, so the two calls below
  // find a run under way and send nothing.
  const running = run.importar();
  // A second press, and a retry of what hasn't been answered yet.
  void run.importar();
  void run.reintentarPendientes();
  await running;

  const calls = enviar.mock.calls;
  expect(calls.map(([, rows]) => rows.length)).toEqual([50, 50, 50, 20]);
  const [importId, , firstKey] = calls[0]!;
  // The key reads `importar:productos:<run>:<batch>`, so the run's id is the third part.
  const runId = String(firstKey).split(':')[2];
  expect(calls.map(([id, , key]) => [id, key])).toEqual(
    [0, 1, 2, 3].map((batch) => [importId, `importar:productos:${runId}:${batch}`]),
  );
  expect([...new Set(texts)]).toEqual([
    'Iniciando importación...',
    'Importando productos 1 - 50...',
    'Importando productos 51 - 100...',
    'Importando productos 101 - 150...',
    'Importando productos 151 - 170...',
    'Importación terminada',
  ]);
  // Unconfirmed rows count as failures here: 50 refused and 100 without a sure answer make 150.
  expect(state()).toMatchObject({ paso: 'terminado', progreso: { successCount: 20, failureCount: 150 } });
  expect(state().filas[0]).toMatchObject({ resultado: 'fallida', detalle: 'Lote inválido' });
  expect(resumenDeImportacion(state())).toMatchObject({ importadas: 20, fallidas: 50, sinConfirmar: 100 });

  // The products of the first run have come back by sync, and the rows must still be sent as they were.
  const arrived = [{ id: 'x', nombre: 'Producto 60', sku: 'SKU-60', codigo: null }];
  // The step is 'terminado' by now, so the new catalogue is stored without judging the rows again.
  run.usarCatalogo(indexarCatalogo({ ...CATALOGUE, productos: arrived }));
  enviar.mockClear();
  // The answer forgets a row.
  enviar.mockImplementationOnce(async (...request) => {
    const answer = (await imported(...request)) as { success: true; data: LoteContestado };
    return okResult({ ...answer.data, rows: answer.data.rows.slice(1) });
  });
  await run.reintentarPendientes();
  const repeated = enviar.mock.calls;
  // The 50 refused and the 100 unconfirmed rows are cut into batches anew; the 20 imported ones
  // stay out.
  expect(repeated.map(([id, rows]) => [id, rows.length])).toEqual([50, 50, 50].map((length) => [importId, length]));
  // Each run draws its own id, so the first batch of the retry has another key, although the
  // import's id is the same.
  expect(repeated[0]![2]).not.toContain(runId);
  expect(outcomes()).toEqual(['sin-confirmar', ...many(169).map(() => 'importada')]);
});

test('rows that the review keeps out are never sent, and say why', async () => {
  const { run, state, enviar } = await open([
    { SKU: 'TOALLA' },
    { Nombre: 'toalla', SKU: '' },
    { Nombre: 'X', 'Precio de venta': 'abc' },
    { 'Precio de venta': 23.2, 'Stock inicial': 5, IVA: '16%' },
    { Nombre: 'Té', Variante: 'Verde', 'Tipo de variante': 'Sabor' },
  ]);
  await run.importar();
  expect(state().filas.map(({ resultado, detalle }) => [resultado, detalle])).toEqual([
    ['omitida', 'Ya existe «Toalla» con el SKU TOALLA: esta fila se omitirá'],
    ['descartada', expect.stringMatching(/^Posible duplicado: Ya existe «Toalla»/)],
    ['descartada', 'Tenía errores: El nombre debe tener al menos 2 caracteres; El precio no es un importe'],
    ['importada', undefined],
    ['importada', undefined],
  ]);
  // Only the fourth and fifth rows go out, with the numbers 6 and 7. The price includes the tax:
  // 23.2 / 1.16 = 20.
  expect(enviar.mock.calls[0]![1]).toMatchObject([
    { rowNumber: 6, salePrice: 23.2, basePrice: 20, taxMode: 'CUSTOM', taxRate: 0.16, currentStock: 5 },
    { rowNumber: 7, name: 'Té Verde', variantGroupName: 'Té', variantName: 'Verde', variantOptionName: 'Sabor' },
  ]);
});

test('what another desk imports meanwhile is not created twice, unless the user included it', async () => {
  let catalogue = ['Toalla'];
  const nombresDelCatalogo = vi.fn(async () => catalogue);
  // Without a SKU of their own, the rows are compared by name before each batch. The last one
  // repeats the name of the first, in another batch.
  const { run, state, outcomes, enviar } = await open(
    [...many(50), { Nombre: 'Toalla' }, {}, {}, { Nombre: 'producto 1' }].map((row) => ({ ...row, SKU: '' })),
    { nombresDelCatalogo },
  );
  run.incluirDuplicado(state().filas[50]!.id, true);
  // The catalogue changes while the first batch is answered, so only the check before the second
  // one sees the new names. 'PRODUCTO  52' meets row 'Producto 52' in spite of its capitals and
  // double space.
  enviar.mockImplementationOnce(async (...request) => {
    // The first product of this import has come back by sync, beside one of the other desk's.
    catalogue = ['Toalla', 'Producto 1', 'PRODUCTO  52'];
    return imported(...request);
  });
  await run.importar();
  expect(enviar.mock.calls.map(([, rows]) => rows.length)).toEqual([50, 3]);
  expect(outcomes().slice(50)).toEqual(['importada', 'descartada', 'importada', 'importada']);
  expect(state().filas[51]).toMatchObject({
    estado: 'posible-duplicado',
    detalle: expect.stringContaining('otra importación acaba de traer «Producto 52»'),
  });
  // 50 + 3 imported rows and the discarded one make 54: a discarded row is no failure.
  expect(state().progreso).toMatchObject({ successCount: 54, failureCount: 0 });
});

test('a catalogue that can not be read keeps back only what could be double, until the retry', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first reading fails. The row without a SKU can't be checked and becomes 'fallida',
  // while the one with a SKU needs no check and is sent.
  const nombresDelCatalogo = vi.fn(async () => [] as string[]).mockRejectedValueOnce(new Error('disk I/O error'));
  const { run, outcomes } = await open([{ SKU: '' }, {}], { nombresDelCatalogo });
  await run.importar();
  expect(outcomes()).toEqual(['fallida', 'importada']);
  await run.reintentarPendientes();
  expect(outcomes()).toEqual(['importada', 'importada']);
});

test('in "Ver como" no run starts, and no row reads as if it had been sent', async () => {
  const { run, state, outcomes, enviar } = await open(many(1));
  setPreviewLabel('Caja');
  await run.importar();
  // The block is asked before any row is marked, so the step stays 'revisar' and the outcome
  // undefined.
  expect([state().paso, outcomes(), enviar.mock.calls]).toEqual(['revisar', [undefined], []]);
});

test('after a change of user the rest of the import is not sent, and waits for another try', async () => {
  let user = 'u1';
  const { run, state, outcomes, enviar } = await open(many(60), { usuario: () => user });
  // The user changes while the first 50 rows are answered. Their outcome is still noted, and the
  // other 10 are marked as failed without being sent.
  enviar.mockImplementationOnce(async (...request) => {
    user = 'u2';
    return imported(...request);
  });
  await run.importar();
  expect(enviar).toHaveBeenCalledOnce();
  expect([state().progreso.isImporting, outcomes()[0], outcomes()[59]]).toEqual([false, 'importada', 'fallida']);
});

test('after a change of user no further picture is fetched', async () => {
  let user = 'u1';
  // From the first download on, the user differs from the one noted when the picture step began,
  // which is what `debeSeguir` compares.
  const descargar = vi.fn(async () => {
    user = 'u2';
    return new Blob();
  });
  const { run } = await open(
    many(10).map(() => ({ Imagen: 'https://fotos.example/a.png' })),
    { usuario: () => user, descargar },
  );
  await run.importar();
  expect(descargar).toHaveBeenCalledOnce();
});

test('each file that is given is answered for itself, whatever was wrong with the one before', async () => {
  const good = [{ Nombre: 'Agua', Categoría: 'Bebidas', 'Precio de venta': 10, __fila: 3 }];
  const leer = vi.fn(async (): Promise<FilaDeExcel[]> => []);
  const { run, state } = await open([], { leer });
  expect(state()).toMatchObject({ paso: 'subir', erroresDelArchivo: [expect.stringContaining('no tiene productos')] });
  // The failed reading must also clear the errors of the empty file before it, and `leyendo`,
  // without which no further file would be read.
  leer.mockRejectedValueOnce(new Error('Error al leer el archivo Excel: dañado'));
  await run.leerArchivo(new File([], 'foto.xlsx'));
  expect(state()).toMatchObject({ erroresDelArchivo: [], leyendo: false, error: expect.stringContaining('dañado') });
  leer.mockResolvedValueOnce(good);
  await run.leerArchivo(new File([], 'lista.xlsx'));
  expect(state()).toMatchObject({ paso: 'revisar', archivo: 'lista.xlsx', error: null, filas: [{ estado: 'valida' }] });
});
