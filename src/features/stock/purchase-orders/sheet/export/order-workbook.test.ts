/*
 * Checks the content of an order's workbook without writing a file. Each test overrides a few
 * fields of a default order, builds the book with exportarPedidoXlsx and compares its rows as text
 * joined by bars. An empty cell thus shows as nothing between two bars, and the expected strings
 * depend on the order of the columns.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { PedidoParaExportar, RenglonParaExportar } from './exported-order';
import { exportarPedidoXlsx } from './order-workbook';

const line = (fields: Partial<RenglonParaExportar>): RenglonParaExportar => ({
  nombre: 'Agua',
  sku: null,
  codigo: null,
  pedida: 10,
  surtida: null,
  llego: null,
  precio: 12.5,
  ...fields,
});

const exported = (fields: Partial<PedidoParaExportar>) =>
  exportarPedidoXlsx({
    folio: 'P-0007',
    proveedor: 'Distribuidora Sur',
    sucursal: 'Ánimo · Centro',
    fecha: '9 mar',
    renglones: [line({})],
    envio: 0,
    ...fields,
  });

/** The cells of each row. */
const cells = ({ filas }: ReturnType<typeof exported>) => filas.map((row) => Object.values(row).join('|'));

test('a confirmed order with shipping and a product without price', () => {
  // Agua is charged for the 8 confirmed and not the 10 asked for: 8 × 12.5 = 100. Barra has no
  // price, so it counts in the 13 pieces supplied but not in the total of 100 + 50.
  const book = exported({
    renglones: [
      line({ surtida: 8, sku: 'A-1', codigo: '0750' }),
      line({ nombre: 'Barra', pedida: 5, surtida: 5, precio: null }),
    ],
    envio: 50,
  });
  expect(cells(book)).toEqual([
    '10|Agua|A-1|0750|8||12.5|100',
    '5|Barra|||5|||',
    '|Envío||||||50',
    '15|Total|||13|||150',
  ]);
  expect(book.notas).toEqual(['1 producto no tiene precio todavía: el total no lo incluye.']);
  expect(book.fileName).toBe('Pedido P-0007 · Distribuidora Sur.xlsx');
});

// The middle case guards the difference between 0 and null: a line with 0 arrived costs 0 and
// doesn't fall back to its 8 confirmed, so the total is 7 × 12.5 = 87.5.
test.each<[string, Partial<PedidoParaExportar>, string[]]>([
  [
    'hidden amounts',
    { renglones: [line({ precio: MASKED_AMOUNT })], envio: MASKED_AMOUNT },
    ['10|Agua|||||*****|*****', '10|Total||||||*****'],
  ],
  [
    'a line of which nothing arrived',
    { renglones: [line({ surtida: 8, llego: 0 }), line({ surtida: 8, llego: 7 })] },
    ['10|Agua|||8|0|12.5|0', '10|Agua|||8|7|12.5|87.5', '20|Total|||16|7||87.5'],
  ],
  ['no answer from the supplier', {}, ['10|Agua|||||12.5|125', '10|Total||||||125']],
])('%s', (_case, order, rows) => {
  expect(cells(exported(order))).toEqual(rows);
});

test('the file name has no character that Windows refuses', () => {
  // Each forbidden mark becomes a hyphen first; the two spaces after the colon are then reduced to
  // one.
  expect(exported({ proveedor: 'Agua / Hielo:  "Sur"' }).fileName).toBe('Pedido P-0007 · Agua - Hielo- -Sur-.xlsx');
});
