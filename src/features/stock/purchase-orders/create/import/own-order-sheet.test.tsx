/** In the browser, because spreadsheets are written and read in a worker. */
import { expect, test, vi } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { PedidoParaExportar, RenglonParaExportar } from '../../sheet/export/exported-order';
import { descargarLibroDePedido, exportarPedidoXlsx } from '../../sheet/export/order-workbook';
import { leerPedidoDeExcel } from './order-sheet';

/**
 * Ordered pieces are 10 unless a case says otherwise, which is the quantity that the import has to
 * give back.
 */
const line = (nombre: string, changes: Partial<RenglonParaExportar> = {}): RenglonParaExportar => ({
  nombre,
  sku: null,
  codigo: null,
  pedida: 10,
  surtida: null,
  llego: null,
  precio: 12.5,
  ...changes,
});

// In the received order the supplied and arrived pieces are 8 and 0, so reading either of those
// columns instead of the ordered one would break the expected 10.
test.each<[string, Partial<PedidoParaExportar>]>([
  [
    'with shipping and products without a price',
    { envio: 50, renglones: [line('Agua'), line('Té', { precio: null })] },
  ],
  ['with hidden amounts', { envio: MASKED_AMOUNT, renglones: [line('Agua'), line('Té', { precio: MASKED_AMOUNT })] }],
  ['that was received', { renglones: [line('Agua', { surtida: 8, llego: 8 }), line('Té', { surtida: 0, llego: 0 })] }],
])('the sheet of an order %s can be imported again', async (_, order) => {
  // The spy still calls the real function. It is there to catch the Blob that the download hands
  // over, which is then read like a file the user picked.
  const saved = vi.spyOn(URL, 'createObjectURL');
  const book = exportarPedidoXlsx({
    folio: 'P-0007',
    proveedor: 'Distribuidora Sur',
    sucursal: 'Ánimo · Centro',
    fecha: '9 mar',
    envio: 0,
    renglones: [],
    ...order,
  });
  await descargarLibroDePedido(book);
  const { renglones, errores } = await leerPedidoDeExcel(saved.mock.calls[0]![0] as Blob);
  expect(errores).toEqual([]);
  // Two lines exactly: a shipping charge must not come back as a product.
  expect(renglones.map(({ cantidad, producto }) => [cantidad, producto])).toEqual([
    [10, 'Agua'],
    [10, 'Té'],
  ]);
});

test('codes that another program marked as text are read without the marks', async () => {
  // The apostrophe and the `="…"` wrapper are the two marks tried here. The zeros of 0012 show
  // that the code stayed text, since a number would come back as 12.
  const sheet = 'Código;SKU;Cantidad\n\'7501055300013;="0012";3\n';
  const { renglones } = await leerPedidoDeExcel(new File([sheet], 'pedido.csv'));
  expect(renglones).toMatchObject([{ codigo: '7501055300013', sku: '0012', cantidad: 3 }]);
});
