/** The record of lost and degraded writes: desks add to it, and read what concerns their gym. */
import { DAY_MS } from '@/common/days/time-zones';
import { storeDrop } from '../../core/drops';
import { Refusal } from '../../core/errors';
import { readList } from '../../core/fields';
import { textOrNull } from '../../core/http';
import { route } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * A send or an event with a property outside these two sets is refused, so a new property must be
 * added here before desks may send it.
 */
const SEND_PROPERTIES = new Set(['replicaId', 'clientType', 'appVersion', 'events']);
const EVENT_PROPERTIES = new Set([
  'reason',
  'occurredAt',
  'clientEventId',
  'tableName',
  'opType',
  'rowId',
  'errorMessage',
  'transactionId',
  'statusCode',
  'opCount',
]);
const REQUIRED = ['reason', 'occurredAt', 'clientEventId', 'tableName', 'opType', 'rowId'];
const MAX_EVENTS = 200;
const MAX_MESSAGE = 600;

/**
 * Gives one message per unknown property. With `where` set to `events.2.`, an unknown `foo` reads
 * `property events.2.foo should not exist`.
 */
const undeclared = (object: object, known: ReadonlySet<string>, where = '') =>
  Object.keys(object)
    .filter((property) => !known.has(property))
    .map((property) => `property ${where}${property} should not exist`);

/**
 * Collects the faults of one event instead of stopping at the first, so that the sender learns of
 * them together.
 */
function faultsOf(event: Record<string, unknown>, at: number): string[] {
  const { statusCode, errorMessage } = event;
  const where = `events.${at}.`;
  // The range test is negated because comparisons with NaN are false: a status of `abc` is
  // refused, and so is null, which becomes 0. An absent status is accepted. A message of 600
  // characters passes, one of 601 doesn't.
  return [
    ...undeclared(event, EVENT_PROPERTIES, where),
    ...REQUIRED.filter((property) => typeof event[property] !== 'string').map(
      (name) => `${where}${name} must be a string`,
    ),
    ...(statusCode !== undefined && !(Number(statusCode) >= 100 && Number(statusCode) <= 599)
      ? [`${where}statusCode must be between 100 and 599`]
      : []),
    ...((textOrNull(errorMessage) ?? '').length > MAX_MESSAGE ? [`${where}errorMessage is too long`] : []),
  ];
}

/**
 * Names the columns one by one, so that others in the row, such as `gym_id`, stay out of the
 * response.
 */
const asDrop = (row: Row) => ({
  id: row.id,
  createdAt: row.created_at,
  occurredAt: row.occurred_at,
  reason: row.reason,
  tableName: row.table_name,
  rowId: row.row_id,
  opType: row.op_type,
  statusCode: row.status_code,
  opCount: row.op_count,
  replicaId: row.replica_id,
  clientType: row.client_type,
  errorMessage: row.error_message,
  userId: row.user_id,
});

export default [
  route('POST /sync-telemetry/drops', 'any-staff', (call) => {
    const { body } = call;
    const events = readList(body, 'events');
    // `flatMap` passes the index as second argument, which is the `at` of `faultsOf`.
    const faults = [...undeclared(body, SEND_PROPERTIES), ...events.flatMap(faultsOf)];
    if (events.length > MAX_EVENTS) faults.push(`events must contain no more than ${MAX_EVENTS} elements`);
    // Comes before the first `storeDrop`, so one faulty event keeps the whole send from being
    // stored.
    if (faults.length > 0) throw new Refusal(400, faults);
    const { replicaId, clientType, appVersion } = body as Record<string, string | undefined>;
    for (const event of events)
      storeDrop(call, { ...(event as never as Parameters<typeof storeDrop>[1]), replicaId, clientType, appVersion });
    // Counts the events received, whatever `storeDrop` did with each.
    return { accepted: events.length };
  }),

  route('GET /sync-telemetry/drops', 'reports:read', ({ store, session, clock, query }) => {
    // The period, 30 days unless `days` says otherwise, is measured on `created_at` and not on
    // `occurred_at`, so an old drop that was recorded late still shows.
    const since = new Date(clock.now() - Number(query.get('days') ?? 30) * DAY_MS).toISOString();
    // The two filters are bound twice each: a missing parameter is null, which makes `? IS NULL`
    // true and switches that filter off.
    const data = store.all(
      `SELECT * FROM _drops WHERE gym_id = ? AND created_at >= ?
       AND (? IS NULL OR reason = ?) AND (? IS NULL OR table_name = ?) ORDER BY created_at DESC LIMIT ?`,
      session.gymId,
      since,
      query.get('reason'),
      query.get('reason'),
      query.get('tableName'),
      query.get('tableName'),
      Number(query.get('limit') ?? 100),
    );
    return { data: data.map(asDrop) };
  }),
];
