/** What sales and payments share: money that was taken is stored even where its references or its time are wrong. */
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { sales } from '@main/powersync/tables/sales.tables';
import { awaitSession } from '../../books/late-sessions';
import { reportDegradation } from '../../core/drops';
import { gymDay } from '../../core/gym-days';
import { findOwn } from '../../core/resources';
import type { Call } from '../../core/routes';
import type { Row } from '../../core/rows';
import { tablesByName } from '../../core/tables';

const CLOCK_TOLERANCE_MS = 5 * MINUTE_MS;
const OLDEST_SALE_MS = 30 * DAY_MS;

/** Clears the references to rows that the gym doesn't have, and reports them. */
export function dropUnknownLinks(call: Call, table: TableDefinition, row: Row): Row {
  const linked = { ...row };
  const unknown: string[] = [];
  for (const [column, value] of Object.entries(row)) {
    const target = table.columns[column]?.references?.table;
    if (!target || value === null || findOwn(call, tablesByName.get(target)!, String(value))) continue;
    linked[column] = null;
    if (column === 'session_id') awaitSession(call, table, String(row.id), String(value));
    else unknown.push(`${column} ${value}`);
  }
  if (unknown.length > 0)
    reportDegradation(call, 'SALE_DEGRADED', table.name, String(row.id), `Sin enlazar: ${unknown.join(', ')}`);
  return linked;
}

/** When money was taken, as far as the desk's clock can be trusted. */
export function chargedAt(call: Call, row: Row, claimed: string | null | undefined): string {
  const now = call.clock.now();
  if (!claimed) return call.clock.iso();
  const time = Date.parse(claimed);
  if (time <= now + CLOCK_TOLERANCE_MS && time >= now - OLDEST_SALE_MS) return new Date(time).toISOString();
  const once = `${row.session_id ?? row.branch_id}:${gymDay(call)}`;
  const message = `La computadora puso ${claimed}`;
  reportDegradation(call, 'SALE_TIME_UNTRUSTED', sales.name, String(row.id), message, once);
  return call.clock.iso();
}
