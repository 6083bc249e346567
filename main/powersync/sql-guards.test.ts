/*
 * Pins down which statements the two checks let through and which refusal the others get. Null
 * means allowed; otherwise the whole text is compared, which also shows which rule decided when
 * several could. The rules on names see the raw statement, while those on the kind of statement
 * see it with literals and comments blanked.
 */
import { expect, test } from 'vitest';
import { checkReadSql, checkWriteSql } from './sql-guards';

const SYNC = 'La sincronización no se maneja desde la interfaz.';
const CREDENTIALS = 'Las credenciales no se manejan desde la interfaz.';
const DRAWERS = 'Los cortes guardados de otras personas no se manejan desde la interfaz.';
const READ_ONLY = 'Por la consulta de la interfaz sólo se lee.';
const INTERNAL = 'Las tablas internas de la sincronización no se escriben desde la interfaz.';
const SCHEMA_TABLES = 'El esquema de la base no se toca desde la interfaz.';
const SCHEMA = 'La interfaz escribe datos, no el esquema de la base.';
const TRANSACTIONS = 'Cada lote ya es una transacción: la interfaz no las abre ni las cierra.';

// Word boundaries let `deleted_at` pass although `delete` is refused, and `replace(` passes
// because only `replace into` writes. The credentials rule has no boundary, so it also finds the
// name behind `ps_data__`.
test.each<[sql: unknown, refusal: string | null]>([
  ['  (SELECT 1)', null],
  ['/* lista */ SELECT * FROM "MEMBERS"', null],
  ["SELECT 'it''s an insert' AS word, replace(name, 'a', 'b') FROM products -- delete", null],
  ['WITH t AS (SELECT 1) SELECT * FROM t', null],
  ['SELECT count(*) FROM ps_crud', null],
  ['SELECT deleted_at, updated_at FROM sales', null],
  [7, 'La consulta no es texto.'],
  ['', READ_ONLY],
  ['PRAGMA table_info(sales)', READ_ONLY],
  ['SELECT 1; DELETE FROM sales', READ_ONLY],
  ['WITH t AS (SELECT 1) UPDATE sales SET total = 0', READ_ONLY],
  ['WITH t AS (SELECT 1) REPLACE  INTO sales (id) VALUES (1)', READ_ONLY],
  ['SELECT "PowerSync_client_id"()', SYNC],
  ['SELECT * FROM User_Credentials', CREDENTIALS],
  ['SELECT data FROM "ps_data__USER_CREDENTIALS"', CREDENTIALS],
  ['SELECT data FROM kept_drawers', DRAWERS],
  ['SELECT data FROM [ps_oplog]', 'El registro de la sincronización no se lee desde la interfaz.'],
])('reads: %s', (sql, refusal) => expect(checkReadSql(sql)).toBe(refusal));

// 'drop table' as a value passes because it is blanked before the schema check, but 'ps_x' is
// refused because the table rules read the raw text. In the last case the comment ends before the
// line break, which leaves `rollback` as the first word.
test.each<[sql: unknown, refusal: string | null]>([
  ["UPDATE products SET name = 'drop table' WHERE id = ?", null],
  ['INSERT INTO sales (id, notes) VALUES (?, ?)', null],
  [undefined, 'La sentencia no es texto.'],
  ['SELECT powersync_clear(0)', SYNC],
  ['UPDATE user_credentials SET password_hash = 1', CREDENTIALS],
  ['DELETE FROM "Kept_Drawers"', DRAWERS],
  ['DELETE FROM ps_crud', INTERNAL],
  ['DELETE FROM "ps_data__sales"', INTERNAL],
  ["UPDATE products SET name = 'ps_x'", INTERNAL],
  ['DELETE FROM SQLITE_sequence', SCHEMA_TABLES],
  ['/* a */ CREATE TABLE x (y)', SCHEMA],
  [' ;drop view sales', SCHEMA],
  ['PRAGMA writable_schema = 1', SCHEMA],
  ['EXPLAIN PRAGMA query_only=1', SCHEMA],
  ['; /* a */ explain query plan pragma query_only=1', SCHEMA],
  ['COMMIT', TRANSACTIONS],
  ['-- so that the rest stays\nrollback', TRANSACTIONS],
])('writes: %s', (sql, refusal) => expect(checkWriteSql(sql)).toBe(refusal));

// A pattern that backtracks would take minutes and run into the test's timeout.
test('a megabyte of unclosed literals is checked without backtracking', () => {
  // The repeated piece has 4 characters, so 250,000 of them make a million. An unclosed literal
  // matches up to the end of the text.
  for (const opening of ["'", '"', '/*', '--', '[', '((('])
    expect(checkWriteSql(`UPDATE products SET name = ${opening}${"a'' ".repeat(250_000)}`)).toBeNull();
});
