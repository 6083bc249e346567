/** What the record of a change is called on its own screen, where nobody finds it by its id. */
import { personFullName } from '@/common/people/person-name';
import { longReads, type ReadRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { tableByName } from '@main/powersync/tables/replica-schema';
import { users } from '@main/powersync/tables/users.tables';
import type { DeadLetter } from './replay-dead-letter';
import { readableOps } from './use-dead-letters';

const NAME_COLUMNS = ['name', 'title', 'concept', 'number', 'folio', 'visitor_name', 'display_name'];

/** Where a record has no name of its own: the column with the id of the record that it is known by. */
const KNOWN_BY: Readonly<Record<string, string>> = {
  members: 'user_id',
  EMPLOYEES: 'user_id',
  INSTRUCTORS: 'user_id',
  GYM_ACCESS_LOGS: 'user_id',
  corporate_agreement_members: 'member_id',
  corporate_agreement_tiers: 'agreement_id',
  MEMBERSHIP_CLASS_ACCESS: 'membership_id',
  MEMBERSHIP_APPOINTMENT_ACCESS: 'membership_id',
  sales: 'user_id',
  sale_details: 'sale_id',
  sale_payments: 'sale_id',
  cash_register_sessions: 'user_id',
  cash_register_transactions: 'session_id',
  cash_payroll_payouts: 'employee_id',
  employee_attendance: 'employee_id',
  product_costs: 'id',
  product_batches: 'product_id',
  inventory_count_lines: 'product_id',
  CLASS_SESSIONS: 'template_id',
  gym_challenge_winners: 'challenge_id',
  maintenance_orders: 'equipment_id',
  maintenance_order_costs: 'id',
};

type Change = Pick<DeadLetter, 'id' | 'tableName' | 'rowId'> & Partial<Pick<DeadLetter, 'opsJson'>>;

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';

function ownName(table: TableDefinition, row: SqlRow): string {
  if (table === users) return personFullName({ name: textOf(row.name), lastName: textOf(row.last_name) });
  return NAME_COLUMNS.map((column) => textOf(row[column])).find(Boolean) ?? '';
}

async function nameOf(read: ReadRows, { tableName, rowId, opsJson = '[]' }: Omit<Change, 'id'>): Promise<string> {
  const table = tableByName(tableName);
  if (!table) return '';
  const [stored] = await read(`SELECT * FROM "${table.name}" WHERE id = ?`, [rowId]);
  // The replica has no record whose creation was refused, nor one that another desk has deleted.
  const written = readableOps({ opsJson })?.find((op) => op.table === tableName && op.id === rowId)?.opData;
  const row: SqlRow = { ...written, ...stored, id: rowId };
  const column = KNOWN_BY[tableName];
  const { references, idOf } = (column && table.columns[column]) || {};
  const owner = references?.table ?? idOf;
  return (
    ownName(table, row) ||
    (column && owner && row[column] ? nameOf(read, { tableName: owner, rowId: textOf(row[column]), opsJson }) : '')
  );
}

/** By the id of each change; empty for what has no name. */
export function useRecordNames(changes: readonly Change[]) {
  const tables = [...new Set(changes.map(({ tableName }) => tableName))].flatMap((name) => tableByName(name) ?? []);
  return useReport(
    ['sync-errors', 'record-names', changes.map(({ id }) => id)],
    async (signal) => {
      const read = longReads(signal);
      const names = await Promise.all(changes.map((change) => nameOf(read, change)));
      return new Map(changes.map(({ id }, at) => [id, names[at]!]));
    },
    { tables: [users, ...tables], enabled: changes.length > 0, keepPrevious: true },
  );
}
