/** Reading the sign-in log, and closing the session of another computer. */
import { z } from 'zod';
import { addDaysToDay, zonedDayStartUtc } from '@/common/days/calendar-days';
import { closeSessions, SIGN_IN_FLAGS } from '../../books/sign-ins';
import { notFound, Refusal } from '../../core/errors';
import { readBody, requireOnly } from '../../core/fields';
import { gymZone } from '../../core/gym-days';
import { type Call, route } from '../../core/routes';
import type { Row, Value } from '../../core/rows';

/**
 * Shared by the list and the count, so that both see the same entries. The join to the user is
 * also what ties an entry to a gym, through `u.gym_id`.
 */
const FROM = `FROM _sign_ins l JOIN "USERS" u ON u.id = l.user_id`;

/**
 * Without a last name, `trim` removes the blank left at the end. When a LEFT JOIN finds no user,
 * `name` is null and so is the whole expression, which leaves `endedByName` null.
 */
const nameOf = (alias: string) => `trim(${alias}.name || ' ' || COALESCE(${alias}.last_name, ''))`;

/** `rest` follows the condition on the gym. */
function readEntries({ store, session, clock }: Call, rest: string, ...params: Value[]): Row[] {
  // The order of the CASE matters: a failed attempt or an ended session never counts as active,
  // whatever its expiry. A session has the id of its log entry and its values go first; without
  // one the log's own are used. The clock fills the first `?`, the gym the second, and `params`
  // those in `rest`. As `rest` becomes SQL text, values from a request belong in `params`.
  return store.all(
    `SELECT l.id, l.user_id AS userId, ${nameOf('u')} AS userName, b.name AS branchName, l.started_at AS startedAt,
       COALESCE(s.last_seen_at, l.last_seen_at) AS lastSeenAt,
       CASE WHEN l.outcome <> 'ok' THEN 'failed'
         WHEN COALESCE(l.end_reason, s.ended_at) IS NOT NULL THEN 'ended'
         WHEN COALESCE(s.renewable_until, unixepoch(l.expires_at)) > ? THEN 'active' ELSE 'expired' END AS status,
       l.outcome, COALESCE(l.end_reason, iif(s.ended_at IS NULL, NULL, 'logout')) AS endReason,
       ${nameOf('closer')} AS endedByName, l.installation_id AS installationId,
       COALESCE(l.device, 'Equipo sin nombre') AS device, COALESCE(l.client_type, 'other') AS clientType,
       l.app_version AS appVersion, l.ip, l.last_ip AS lastIp, l.city, l.region, l.country, l.flags
     ${FROM} LEFT JOIN _sessions s ON s.id = l.id LEFT JOIN "BRANCHES" b ON b.id = u.branch_id
       LEFT JOIN "USERS" closer ON closer.id = l.ended_by
     WHERE u.gym_id = ? AND ${rest}`,
    clock.seconds(),
    session.gymId,
    ...params,
  );
}

/**
 * Turns the comma-separated flags into an object with a boolean for each known flag: `newDevice`
 * gives true for that one and false for the others.
 */
function entryOf(row: Row) {
  const set = String(row.flags).split(',');
  return { ...row, flags: Object.fromEntries(SIGN_IN_FLAGS.map((flag) => [flag, set.includes(flag)])) };
}

/**
 * Query values are text, hence the coercion of `page` and `limit`. `onlyFlagged` takes no `false`:
 * leave it out to see everything.
 */
const filtersSchema = z.strictObject({
  userId: z.string().optional(),
  from: z.iso.date().optional(),
  to: z.iso.date().optional(),
  onlyFlagged: z.literal('true').optional(),
  page: z.coerce.number().int().min(1).default(1),
  limit: z.coerce.number().int().min(1).max(200).default(50),
});

export default [
  route('GET /access-log', 'access_log:read', (call) => {
    const { userId, from, to, onlyFlagged, page, limit } = readBody(Object.fromEntries(call.query), filtersSchema);
    const startOf = (day: string) => new Date(zonedDayStartUtc(day, gymZone(call))).toISOString();
    // Each key is a clause with one `?` and each value its parameter, so filtering out the
    // undefined ones keeps both in step. `to` includes its whole day: with 2026-03-09, entries
    // must start before the gym's 10 March begins.
    const conditions = Object.entries({
      'l.user_id = ?': userId,
      'l.started_at >= ?': from && startOf(from),
      'l.started_at < ?': to && startOf(addDaysToDay(to, 1)),
      "(l.flags <> '' OR l.outcome <> ?)": onlyFlagged && 'ok',
    }).filter((condition): condition is [string, string] => condition[1] !== undefined);
    // Without filters, `true` keeps the `AND` before it valid.
    const where = conditions.map(([clause]) => clause).join(' AND ') || 'true';
    const params = conditions.map(([, value]) => value);
    const found = readEntries(
      call,
      `${where} ORDER BY l.started_at DESC LIMIT ? OFFSET ?`,
      ...params,
      limit,
      (page - 1) * limit,
    );
    // Same conditions without LIMIT, so `total` counts the matches on all pages.
    const { total } = call.store.get(
      `SELECT COUNT(*) AS total ${FROM} WHERE u.gym_id = ? AND ${where}`,
      call.session.gymId,
      ...params,
    )!;
    // `locationAvailable` speaks only for the entries on this page.
    return { data: found.map(entryOf), total, page, limit, locationAvailable: found.some(({ city }) => city !== null) };
  }),

  route('POST /access-log/:id/close', 'access_log:update', (call) => {
    requireOnly(call.body);
    const id = call.params.id!;
    // Queries afresh on each call: first for the status, then for the entry as closing left it. An
    // entry of another gym isn't found, which gives the same answer as an unknown id.
    const read = () => readEntries(call, 'l.id = ?', id)[0];
    const status = read()?.status;
    if (!status) throw notFound('El acceso', id);
    if (status !== 'active') throw new Refusal(409, 'Esa sesión ya no está activa.');
    closeSessions(call, [id]);
    return entryOf(read()!);
  }),
];
