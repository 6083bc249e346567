/** Gathers who was at the gym during a window from the replica. */
import { instanteEntre, vigenteEn } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo, toIsoInstant } from '@/common/days/timestamps';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRow, readRows } from '@/common/replica/read-rows';
import { effectiveAutoClockOutHours } from '@/common/rules/payroll/checker-times';
import { hasCashCutClaim, saleInstantSql } from '../sales-history';
import {
  buildShiftTimeline,
  type CashierSale,
  type CashSession,
  emptyTimeline,
  type Presence,
  type ShiftTimeline,
} from './shift-timeline';

export interface ShiftPreconditions {
  ok: boolean;
  /** `REPLICA_SCOPE`: this session is sent no cash history. `REPLICA_HORIZON`: it begins only after the window did. */
  failure: 'REPLICA_SCOPE' | 'REPLICA_HORIZON' | null;
  /** From then on the replica has both cash sessions and sales; null when it has neither. */
  replicaHorizonAt: string | null;
}

export interface LoadedShifts {
  /** Empty when the preconditions fail. */
  timeline: ShiftTimeline;
  preconditions: ShiftPreconditions;
}

/** The raw text finds the first day by its index; stored in several forms, it doesn't order the instants of one day. */
const earliest = (table: string, column: string): string =>
  `(SELECT MIN(datetime(${column})) FROM ${table} WHERE +deleted_at IS NULL AND ${column} < date(
    (SELECT ${column} FROM ${table} WHERE +deleted_at IS NULL ORDER BY ${column} LIMIT 1), '+2 days'))`;

const HORIZON_SQL = `SELECT ${earliest('cash_register_sessions', 'opened_at')} AS sessionAt,
  ${earliest('sales', 'created_at')} AS saleAt`;

function checkShiftPreconditions(
  permCashCut: boolean,
  earliestRecords: readonly (string | null)[],
  windowStartsAt: string,
): ShiftPreconditions {
  if (!permCashCut) return { ok: false, failure: 'REPLICA_SCOPE', replicaHorizonAt: null };
  const known = earliestRecords.map(leerMarcaDeTiempo).filter((instant) => instant !== null);
  if (known.length === 0) return { ok: true, failure: null, replicaHorizonAt: null };
  const horizon = Math.max(...known);
  const ok = (leerMarcaDeTiempo(windowStartsAt) ?? 0) >= horizon;
  return { ok, failure: ok ? null : 'REPLICA_HORIZON', replicaHorizonAt: toIsoInstant(new Date(horizon)) };
}

const NAME = `NULLIF(${USER_FULL_NAME_SQL}, '') AS userName`;

/** Throws when a read fails: a missing source would leave its people out, and the others would stand out. */
export async function loadShiftTimeline(startsAt: string, endsAt: string, nowMs: number): Promise<LoadedShifts> {
  const horizon = await readRow<{ sessionAt: string | null; saleAt: string | null }>(HORIZON_SQL);
  const preconditions = checkShiftPreconditions(
    hasCashCutClaim(),
    [horizon?.sessionAt ?? null, horizon?.saleAt ?? null],
    startsAt,
  );
  if (!preconditions.ok) return { timeline: emptyTimeline(), preconditions };

  const open = vigenteEn('c.opened_at', 'c.closed_at', startsAt, endsAt);
  const sold = instanteEntre('at', startsAt, endsAt);
  const clockedIn = vigenteEn('a.clock_in', 'a.clock_out', startsAt, endsAt);
  const entered = vigenteEn('l.entry_time', 'l.exit_time', startsAt, endsAt);
  const [sessions, sales, attendance, entries, config] = await Promise.all([
    readRows<CashSession>(
      `SELECT c.id, c.user_id AS userId, ${NAME}, c.opened_at AS openedAt, c.closed_at AS closedAt
        FROM cash_register_sessions c ${joinUserSql('c')} AND u.deleted_at IS NULL
        WHERE +c.deleted_at IS NULL AND ${open.clause} ORDER BY datetime(c.opened_at)`,
      open.params,
    ),
    // Only sales by others than the opener can split a session.
    readRows<CashierSale>(
      `SELECT sessionId, cashierUserId, NULLIF(${USER_FULL_NAME_SQL}, '') AS cashierName, at
        FROM (SELECT s.session_id AS sessionId, s.cashier_user_id AS cashierUserId, ${saleInstantSql('s')} AS at
          FROM cash_register_sessions c CROSS JOIN sales s ON s.session_id = c.id
          WHERE +c.deleted_at IS NULL AND ${open.clause} AND s.cashier_user_id <> c.user_id AND +s.deleted_at IS NULL)
          LEFT JOIN "USERS" u ON u.id = cashierUserId AND u.deleted_at IS NULL
        WHERE ${sold.clause} ORDER BY at`,
      [...open.params, ...sold.params],
    ),
    readRows<Presence>(
      `SELECT e.user_id AS userId, ${NAME}, a.clock_in AS startsAt, a.clock_out AS endsAt
        FROM employee_attendance a JOIN "EMPLOYEES" e ON e.id = a.employee_id AND e.deleted_at IS NULL
          ${joinUserSql('e')} AND u.deleted_at IS NULL
        WHERE e.user_id IS NOT NULL AND +a.deleted_at IS NULL AND ${clockedIn.clause}`,
      clockedIn.params,
    ),
    readRows<Presence>(
      `SELECT l.user_id AS userId, ${NAME}, l.entry_time AS startsAt, l.exit_time AS endsAt
        FROM (SELECT DISTINCT user_id FROM "EMPLOYEES" WHERE deleted_at IS NULL) e
          CROSS JOIN "GYM_ACCESS_LOGS" l ON l.user_id = e.user_id ${joinUserSql('l')} AND u.deleted_at IS NULL
        WHERE +l.deleted_at IS NULL AND ${entered.clause}`,
      entered.params,
    ),
    readRow<{ hours: number | null }>(
      'SELECT auto_clock_out_after_hours AS hours FROM attendance_config WHERE deleted_at IS NULL LIMIT 1',
    ),
  ]);
  const timeline = buildShiftTimeline({
    windowStartsAt: startsAt,
    windowEndsAt: endsAt,
    sessions,
    sales,
    presence: [...attendance, ...entries],
    maxOpenShiftHours: effectiveAutoClockOutHours(config?.hours),
    nowMs,
  });
  return { timeline, preconditions };
}
