/*
 * Checks how a branch's VAT is found by running the real query on an in-memory SQLite table,
 * building the map from its rows and asking for branch B. The other tests call the plain
 * functions: reading one row, laying a product's tax over the branch's, and working out prices and
 * labels. Validity dates are read against one fixed day, 2025-03-09.
 */
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { taxRates } from '@main/powersync/tables/gym.tables';
import {
  buildRegimeMap,
  priceWithoutTax,
  regimeForBranch,
  resolveItemTaxRegime,
  taxRegimeLabel,
  taxRegimeRowsQuery,
  toTaxRegime,
} from './tax-regime';

/** `id branch rate valid_from valid_until is_default`, with "-" for NULL. */
function regimesOf(...rows: string[]) {
  // The columns have no declared type, so SQLite keeps the cells as text: "1" still sorts above
  // "0", and the rate arrives as "0.08".
  const db = new Database(':memory:');
  db.exec(`CREATE TABLE tax_rates (${Object.keys(taxRates.columns).join()})`);
  const insert = db.prepare(
    `INSERT INTO tax_rates (id, branch_id, rate, valid_from, valid_until, is_default, gym_id, tax_type, is_active, confirmed_at)
     VALUES (?, ?, ?, ?, ?, ?, 'g', 'VAT', 1, 'yes')`,
  );
  for (const row of rows) insert.run(row.split(' ').map((cell) => (cell === '-' ? null : cell)));
  // Each of these rows breaks one condition of the query: gym, tax type, active, deleted. One that
  // slipped through would answer "0" in the case that expects null.
  db.exec(`INSERT INTO tax_rates (id, rate, gym_id, tax_type, is_active, is_default, deleted_at)
    VALUES ('0', 0.5, 'other', 'VAT', 1, 1, NULL), ('0', 0.5, 'g', 'EXCISE_TAX', 1, 1, NULL),
      ('0', 0.5, 'g', 'VAT', 0, 1, NULL), ('0', 0.5, 'g', 'VAT', 1, 1, 'gone')`);
  const { sql, params } = taxRegimeRowsQuery('g', '2025-03-09');
  return buildRegimeMap(db.prepare(sql).all(params) as Record<string, unknown>[]);
}

// NULL sorts last in descending order, so c of 2025 comes before b of 2024 and the undated a. The
// last day counts: a row until 2025-03-09 still holds.
test.each<[string, string[], wins: string | null]>([
  ["the branch's own row, even beside a default of the gym", ['a B 0.08 - - 0', 'b - 0.16 - - 1'], 'a'],
  ['the default one', ['a B 0.08 - - 0', 'b B 0.16 - - 1'], 'b'],
  ['the one that began last', ['a B 0.08 - - 1', 'b B 0.16 2024-01-01 - 1', 'c B 0.1 2025-01-01 - 1'], 'c'],
  ['the smallest id between equals', ['b B 0.08 2024-01-01 - 1', 'a B 0.16 2024-01-01 - 1'], 'a'],
  ['one valid until today', ['a B 0.08 - 2025-03-09 0'], 'a'],
  ['not one of yesterday or tomorrow', ['a B 0.08 - 2025-03-08 1', 'b B 0.1 2025-03-10 - 1', 'c - 0.16 - - 0'], 'c'],
  ['none: the usual rate', ['a C 0.08 - - 1'], null],
])('the regime of a branch is that of %s', (_, rows, wins) => {
  expect(regimeForBranch(regimesOf(...rows), 'B').rowId).toBe(wins);
});

test('what a row says about its rate', () => {
  const row = { id: 'a', rate: '0.08', branch_id: 'B', confirmed_at: '2025-01-01', factor_type: null };
  expect(toTaxRegime(row)).toMatchObject({ rate: 0.08, factor: 'TASA', origen: 'sucursal' });
  // A missing rate falls back to 0.16.
  expect(toTaxRegime({ ...row, rate: null, branch_id: null })).toMatchObject({ rate: 0.16, origen: 'gimnasio' });
  expect(toTaxRegime({ ...row, confirmed_at: null })).toMatchObject({ origen: 'sembrado' });
  expect(toTaxRegime(undefined)).toMatchObject({ rate: 0.16, factor: 'TASA', origen: 'sin-configurar' });
  expect(regimeForBranch(new Map(), 'B').origen).toBe('cargando');
});

// `shown` is the result under a TASA branch, `hidden` under SIN_DESGLOSE, which replaces the
// factor but keeps the rate.
test.each([
  ['INHERIT', false, 0.08, { rate: 0.16, factor: 'TASA' }, { rate: 0.16, factor: 'SIN_DESGLOSE' }],
  ['CUSTOM', false, 0.08, { rate: 0, factor: 'EXENTO' }, { rate: 0, factor: 'SIN_DESGLOSE' }],
  ['CUSTOM', true, 0.08, { rate: 0.08, factor: 'TASA' }, { rate: 0.08, factor: 'SIN_DESGLOSE' }],
  ['CUSTOM', true, null, { rate: 0.16, factor: 'TASA' }, { rate: 0.16, factor: 'SIN_DESGLOSE' }],
] as const)('a product with %s, taxable %s, rate %s', (taxMode, taxable, taxRate, shown, hidden) => {
  const product = { taxMode, taxable, taxRate };
  expect(resolveItemTaxRegime({ rate: 0.16, factor: 'TASA' }, product)).toEqual(shown);
  expect(resolveItemTaxRegime({ rate: 0.16, factor: 'SIN_DESGLOSE' }, product)).toEqual(hidden);
});

test('prices and labels', () => {
  // 116 / 1.16 = 100.
  expect([priceWithoutTax(116, 0.16), priceWithoutTax(50, 0)]).toEqual([100, 50]);
  expect([taxRegimeLabel(0.16, 'TASA'), taxRegimeLabel(0.085, 'TASA'), taxRegimeLabel(0, 'EXENTO')]).toEqual([
    'IVA 16 %',
    'IVA 8.5 %',
    'Exento',
  ]);
});
