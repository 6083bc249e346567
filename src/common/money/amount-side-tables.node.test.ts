/*
 * Runs the SQL fragments for side tables against real SQLite databases and reads the results back
 * through `montoVisible`. A small handmade database checks which amounts are shown, empty or
 * masked. The replica's own schema then serves to check the declared columns and the query plans,
 * since these depend on how its tables are really built. The sums at the end need no database.
 */
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { tableByName } from '@main/powersync/tables/replica-schema';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import {
  columnaDeVisibilidad,
  joinCuotaDeSocio,
  joinMontosAjenos,
  montoVisible,
  sumaConMascara,
  TABLAS_DE_COSTO,
  TABLAS_DE_MONTO,
} from './amount-side-tables';
import { MASKED_AMOUNT } from './money-display';

test('every side table is declared with the column that points to its owner', () => {
  // The table's name is part of the compared pair so that a failure says which table it was. An
  // undeclared table yields no columns and fails as well.
  for (const { tabla, fk } of Object.values({ ...TABLAS_DE_MONTO, ...TABLAS_DE_COSTO }))
    expect([tabla, Object.keys(tableByName(tabla)?.columns ?? {})]).toEqual([
      tabla,
      expect.arrayContaining([fk, 'deleted_at']),
    ]);
});

test('an amount whose side row did not arrive is masked, one that is empty is none', () => {
  // The amount columns have no type, so SQLite keeps '250.5' as text and `montoVisible` has to
  // turn it into a number. The maintenance fee of 99 is there to be passed over by the inscription
  // join.
  const db = new Database(':memory:');
  db.exec(`
    CREATE TABLE members (id TEXT);
    CREATE TABLE member_fee_amounts (id TEXT, member_id TEXT, fee TEXT, amount, deleted_at TEXT);
    CREATE TABLE products (id TEXT);
    CREATE TABLE product_costs (id TEXT, unit_cost, deleted_at TEXT);
    INSERT INTO members VALUES ('paid'), ('without amount'), ('not sent'), ('removed');
    INSERT INTO member_fee_amounts VALUES
      ('a', 'paid', 'inscription', '250.5', NULL), ('b', 'paid', 'maintenance', 99, NULL),
      ('c', 'without amount', 'inscription', NULL, NULL), ('d', 'removed', 'inscription', 10, '2025-01-01');
    INSERT INTO products VALUES ('p1'), ('p2');
    INSERT INTO product_costs VALUES ('p1', 12, NULL);
  `);
  const amounts = (sql: string) =>
    (db.prepare(sql).all() as Record<string, number | null>[]).map((row) => montoVisible(row, 'amount', 'visible'));

  // In order of insertion: a row with an amount, a row whose amount is NULL, no row at all, and a
  // deleted row. The last two look the same to the join, so both are masked.
  expect(
    amounts(`SELECT f.amount, ${columnaDeVisibilidad('f', 'visible')} FROM members m
             ${joinCuotaDeSocio('inscription', 'f', 'm')} ORDER BY m.rowid`),
  ).toEqual([250.5, null, MASKED_AMOUNT, MASKED_AMOUNT]);
  // Here `fk` is `id`, which takes the direct join: p1 finds its cost and p2 has no row.
  expect(
    amounts(`SELECT c.unit_cost AS amount, ${columnaDeVisibilidad('c', 'visible')} FROM products p
             ${joinMontosAjenos(TABLAS_DE_COSTO.producto, 'c', 'p')} ORDER BY p.id`),
  ).toEqual([12, MASKED_AMOUNT]);
  db.close();
});

test('no join reads its whole side table', () => {
  const { db } = createMemoryReplica();
  // Joining each side table to `members` is enough, as the fragments use nothing of the owner but
  // its `id`.
  const joins = Object.values({ ...TABLAS_DE_MONTO, ...TABLAS_DE_COSTO }).map((side) =>
    joinMontosAjenos(side, 's', 'm'),
  );
  const steps = [...joins, joinCuotaDeSocio('inscription', 's', 'm')].flatMap((join) =>
    db.prepare<[], { detail: string }>(`EXPLAIN QUERY PLAN SELECT s.* FROM members m ${join} WHERE m.id = 'm'`).all(),
  );
  // SCAN means reading a whole table, AUTOMATIC an index built for this one query, and
  // `deleted_at` a search through that column's index instead of the owner's. The unary plus in
  // `joinWhere` rules out the last.
  expect(steps.filter(({ detail }) => /SCAN|AUTOMATIC|deleted_at/.test(detail))).toEqual([]);
  db.close();
});

test('a sum with a masked part is masked', () => {
  expect(sumaConMascara([100, MASKED_AMOUNT, 50])).toBe(MASKED_AMOUNT);
  // 100.1 and 0.2 are added as 10010 and 20 cents, giving 100.3. An empty list sums to 0,
  // unmasked.
  expect([sumaConMascara([100.1, 0.2]), sumaConMascara([])]).toEqual([100.3, 0]);
});
