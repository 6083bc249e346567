/*
 * Stores an entry at the door and, for a member, updates the visit counters on the member's row.
 * The POST handler checks the body, creates the log row and calls countVisit only if that row is
 * new, so a repeated send isn't counted twice. Counting compares days of the gym, not instants.
 */
import { addDaysToDay } from '@/common/days/calendar-days';
/** Who came in at the door, and what that tells of a member. */
import { members } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { Refusal } from '../core/errors';
import { fieldsOf, readFields, requireColumns } from '../core/fields';
import { gymDay } from '../core/gym-days';
import { createRow } from '../core/resources';
import type { Call, Routes } from '../core/routes';
import type { Row, RowOf } from '../core/rows';

const entryFields = fieldsOf(
  gymAccessLogs,
  'id userId visitorName branchId entryTime exitTime accessType verifiedBy notes',
);

/** Visits are counted by day: leaving for a coffee and coming back is one. */
export function countVisit(call: Call, { user_id, entry_time }: Row): void {
  const { store, session } = call;
  const member = store.get<RowOf<typeof members>>(
    'SELECT * FROM members WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    user_id ?? null,
    session.gymId,
  );
  // A visitor's entry has no user_id; the query then compares with NULL, matches nothing, and the
  // counting ends here.
  if (!member) return;
  const entry = String(entry_time);
  // Entries made without a connection arrive late and out of order.
  if (member.last_access_at && member.last_access_at >= entry) return;
  const dayOf = (instant: string) => gymDay(call, Date.parse(instant));
  const last = member.last_check_in && dayOf(member.last_check_in);
  const today = dayOf(entry);
  const isNewDay = last !== today;
  // With a streak of 4 and a last visit on the 9th, another entry that day keeps 4, one on the
  // 10th gives 5, and one on the 12th starts again at 1.
  const streak = !isNewDay
    ? member.check_in_streak!
    : last === addDaysToDay(today, -1)
      ? member.check_in_streak! + 1
      : 1;
  store.update(members, member.id, {
    last_access_at: entry,
    last_check_in: entry,
    total_check_ins: member.total_check_ins! + Number(isNewDay),
    check_in_streak: streak,
    max_check_in_streak: Math.max(streak, member.max_check_in_streak!),
  });
}

export const doorRoutes: Routes = {
  'POST /gym-access-logs': (call) => {
    const row = readFields(call.body, entryFields);
    requireColumns(row, entryFields);
    // Equal negations mean both or neither were given.
    if (!row.user_id === !row.visitor_name) throw new Refusal(400, ['either userId or visitorName must be given']);
    const { record, isNew } = createRow(call, gymAccessLogs, row);
    if (isNew) countVisit(call, row);
    return record;
  },
};
