/*
 * Checks the registry of dispatchers against the table definitions, so that a new table can't be
 * forgotten without a failing test. The first test compares names alone. The others run changes
 * through upload and look at what came out: requests, a refusal or drops. A table that the desk
 * writes needs a dispatcher or a parent to travel with, while one that the server writes must end
 * in a refusal or a reported loss.
 */
import { expect, test } from 'vitest';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { replicaTables } from '@main/powersync/tables/replica-tables';
import { INLINE_CHILD_PARENT } from '../inline-children';
import { patch, put, remove, upload, type Change } from '../testing/record-uploads';
import { dispatchersByTable, uploadDispatchers } from './registry';

const tables = Object.values<TableDefinition>(replicaTables);

test('every table that the desk writes has exactly one dispatcher, or is an inline child', () => {
  const written = tables.filter(({ writtenBy }) => writtenBy === 'desk').map(({ name }) => name);
  // The order counts too: the names left over must come in the order of the keys of
  // INLINE_CHILD_PARENT.
  expect(written.filter((name) => !dispatchersByTable.has(name))).toEqual(Object.keys(INLINE_CHILD_PARENT));
  // The map keeps one entry for a repeated table name, so a second dispatcher for a table makes
  // this list longer than the keys.
  expect(
    uploadDispatchers.map(({ table }) => table),
    'one dispatcher for each table',
  ).toEqual([...dispatchersByTable.keys()]);
});

test('nothing of a table that the server writes is sent: it is refused, or reported as lost', async () => {
  const fates: [fate: string | undefined, table: string][] = [];
  for (const { name, writtenBy } of tables)
    for (const change of [put(name, 'id', { note: 'x' }), patch(name, 'id', { note: 'x' }), remove(name, 'id')]) {
      if (writtenBy !== 'server') continue;
      const { requests, refusal, drops } = await upload([change]);
      // A request that went out is recorded by its route, which matches neither of the fates
      // counted below.
      fates.push([requests[0]?.route ?? (refusal?.status === 0 ? 'refused' : drops[0]?.reason), name]);
    }
  const tablesWith = (fate: string) => new Set(fates.filter(([its]) => its === fate).map(([, name]) => name));
  const refused = tablesWith('refused');
  // Three changes were tried for each table, so a third of the fates is the number of tables. A
  // table that met both fates would be counted twice, one that met neither not at all.
  expect(refused.size + tablesWith('NO_DISPATCHER').size).toBe(fates.length / 3);
  // A mirror has to be refused with a message; being reported as lost is not enough.
  expect(
    tables.filter(({ name, mirrorOf, writtenBy }) => mirrorOf && writtenBy === 'server' && !refused.has(name)),
  ).toEqual([]);
});

const REFUSED: [Change, string][] = [
  [patch('cash_register_sessions', 'c', { pending_workflow_action: 'burn' }), '«burn» no es un flujo de la caja'],
  [
    put('cash_payroll_payouts', 'w', { session_id: 's', employee_id: 'e', period_start: 'a', period_end: 'b' }),
    'total_amount no es un número',
  ],
  [put('cash_payroll_payouts', 'w', { session_id: ' ' }), 'falta session_id'],
  [patch('employee_attendance', 'a', { notes: 'x', updated_at: 'now' }), '(op a, keys: notes,updated_at)'],
  [patch('CLASS_SESSIONS', 'c', { notes: null }), 'PATCH sin campos enviables'],
  [remove('CLASS_SESSIONS', 'c'), 'las sesiones no se borran'],
  [patch('GYM_ACCESS_LOGS', 'g', { notes: 'x' }), 'append-only'],
  [remove('inventory_counts', 'c'), 'un acta es un registro histórico'],
  [patch('cash_payroll_payouts', 'w', { cash_amount: 1 }), 'no se edita ni se borra desde el desk'],
  [remove('product_costs', 'p'), 'el espejo no se borra desde el desk'],
  [patch('product_costs', 'p', { cost: 'mucho' }), 'el costo no es un número'],
  [['PUT', 'suppliers', 's'], 'missing opData'],
  [
    patch('inventory_count_line_costs', 'l', { cost_per_unit: 1 }),
    '`inventory_count_line_costs` (op PATCH sobre l): es un espejo de costo que mantiene el servidor desde `inventory_count_lines` (E8-07).',
  ],
  [put('member_fee_amounts', 'f'), 'es un espejo que mantiene el servidor desde `members` (E8-10).'],
  [remove('employee_salaries', 'e'), '(op DELETE sobre e). Usa PUT /employees/:id/salary.'],
];

// test.for hands over the pair as one argument, hence the destructuring.
test.for(REFUSED)('the desk itself refuses %j', async ([change, message]) => {
  const { requests, refusal } = await upload([change]);
  expect(requests).toEqual([]);
  // Status 0 marks a refusal that came from no server answer. The list holds just a part of each
  // message.
  expect(refusal).toMatchObject({ status: 0, message: expect.stringContaining(message) });
});
