/*
 * Builds the record of one count with plain fixtures and compares the finished rows, so no
 * spreadsheet is written here. The first test checks the whole sheet in order, from the facts
 * through the table to the closing warnings. The second covers hidden amounts, the optional rows
 * and the fallbacks of the folio and money texts. Both start from the same count and line and
 * override only the fields that matter to them.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { CountLineWithCosts, CountWithCosts } from '../records/count-costs';
import { buildCountRecordExport, countRecordFolio, recordMoneyText } from './count-record-export';

/**
 * `surplusUnits` is 0 while `surplusValue` is null: with no units the side must read "—", not "sin
 * costo".
 */
const count = {
  id: '3f9a0000',
  scope: 'CYCLE_ABC',
  status: 'PENDING_REVIEW',
  // The evening of the 5th on the computer of the tests.
  submittedAt: '2026-03-06 02:30:00Z',
  countedByName: 'Ana Ruiz',
  branchName: 'Centro',
  plannedCount: 61,
  linesTotal: 3,
  linesPending: 1,
  linesNotFound: 1,
  shrinkUnits: 2,
  surplusUnits: 0,
  shrinkValue: 30,
  surplusValue: null,
  notes: null,
} as CountWithCosts;

/**
 * The two expected quantities differ on purpose (9 and 2), so a row shows which of them was used.
 */
const line = (changes: Partial<CountLineWithCosts>) =>
  ({
    productName: 'Agua',
    productSku: 'A-1',
    categoryName: null,
    notFound: false,
    countedQty: 0,
    expectedQty: 9,
    expectedQtyServer: 2,
    differenceQty: -2,
    differenceValue: -1234.5,
    status: 'PENDING_APPROVAL',
    reason: 'BREAKAGE',
    reasonNote: 'Se cayó una caja',
    resolutionNote: null,
    ...changes,
  }) as CountLineWithCosts;

/**
 * Spread before a case's own changes, because a later `differenceQty: 0` has to win over the null
 * here.
 */
const NOTHING = { differenceQty: null, differenceValue: null, reason: null, reasonNote: null };

test('the record lists its facts, then its lines, then what could be misread', () => {
  // In order: a costed shortage, a deleted product with a surplus without cost, a product not
  // found, and a line with no difference and no status yet. The third has no server quantity, so
  // its "Sistema" cell falls back to 9.
  const lines = [
    line({}),
    line({ productName: null, productSku: null, differenceQty: 1, differenceValue: null }),
    line({ ...NOTHING, notFound: true, countedQty: null, expectedQtyServer: null, status: 'NOT_FOUND' }),
    line({ ...NOTHING, status: null, differenceQty: 0 }),
  ];
  const { fileName, sheet } = buildCountRecordExport({ count, lines, showBranch: false });
  expect(fileName).toBe('CT-5mar-3f9a.xlsx');
  expect(sheet.rows).toEqual([
    ['Acta', 'CT-5mar-3f9a'],
    ['Fecha', '05/03/2026 18:30'],
    ['Contó', 'Ana Ruiz'],
    ['Alcance', 'Conteo del ciclo'],
    ['Estado', 'Pendiente de aprobación'],
    ['Productos contados', '3 de 61'],
    ['Faltante', '2 · −$30.00'],
    ['Sobrante', '—'],
    ['Producto', 'SKU', 'Categoría', 'Contó', 'Sistema', 'Diferencia', 'Valor', 'Motivo', 'Estado', 'Nota'],
    [
      'Agua',
      'A-1',
      'Sin categoría',
      '0',
      '2',
      '−2',
      '−$1234.50',
      'Se rompió o se dañó',
      'Pendiente de aprobar',
      'Se cayó una caja',
    ],
    [
      'Producto eliminado',
      '—',
      'Sin categoría',
      '0',
      '2',
      '+1',
      'sin costo',
      'Se rompió o se dañó',
      'Pendiente de aprobar',
      'Se cayó una caja',
    ],
    ['Agua', 'A-1', 'Sin categoría', 'No se encontró', '9', '—', '—', '—', 'No se encontró', '—'],
    ['Agua', 'A-1', 'Sin categoría', '0', '2', '—', '—', '—', 'Pendiente de aplicar', '—'],
    [expect.stringMatching(/^1 diferencia\(s\) sin costo/)],
    [expect.stringMatching(/^1 diferencia\(s\) siguen pendientes/)],
    [expect.stringMatching(/^1 producto\(s\) se marcaron/)],
    [expect.stringMatching(/^Conteo parcial: se planearon 61 productos y se capturaron 3\./)],
  ]);
});

test('hidden amounts are told from missing ones, also when no line has a difference', () => {
  const hidden = {
    ...count,
    shrinkValue: MASKED_AMOUNT,
    plannedCount: 0,
    linesPending: 0,
    linesNotFound: 0,
    notes: 'Rápido',
  };
  // The only line has no difference, so the warning about hidden amounts can come only from the
  // count's own totals.
  const { rows } = buildCountRecordExport({ count: hidden, lines: [line(NOTHING)], showBranch: true }).sheet;
  expect(rows.slice(5, 10)).toEqual([
    ['Productos contados', '3'],
    ['Faltante', '2 · *****'],
    ['Sobrante', '—'],
    ['Se contó en', 'Centro'],
    ['Nota', 'Rápido'],
  ]);
  expect(rows.at(-1)).toEqual(['Los importes a costo salen como *****: no tienes permiso para ver costos.']);
  expect(countRecordFolio({ id: '3f9a0000', submittedAt: 'ayer' })).toBe('CT-sinfecha-3f9a');
  // The arrow passes the value alone: `map` also hands over the index, which would land in
  // `factor`.
  expect([1234.5, -12.5, 0, null, MASKED_AMOUNT].map((value) => recordMoneyText(value))).toEqual([
    '$1234.50',
    '−$12.50',
    '—',
    'sin costo',
    '*****',
  ]);
});
