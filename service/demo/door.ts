import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
/** Who came in at the door of late, and each member's count of visits. */
import { members as membersTable } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import { busyMinute, type DemoMember } from './members';
import { openDay, type BranchKey } from './till';

const LOG_DAYS = 40;

/** The latest of those that the log no longer has. */
function visitBeforeTheLog(demo: DemoBuilder, branch: BranchKey, since: DayString, until: DayString): string {
  const logged = demo.daysAgo(LOG_DAYS);
  const latest = addDaysToDay(until < logged ? until : logged, -demo.random.int(1, 6));
  const day = openDay(branch, latest > since ? latest : since);
  return demo.at(day, busyMinute(demo, branch, day)!);
}

export function addEntries(
  demo: DemoBuilder,
  { branchIds, accounts }: Essentials,
  members: readonly DemoMember[],
): void {
  const { random, today } = demo;
  for (const { id, person, branch, until, since, habit } of members) {
    const weeks = Math.max(0, daysBetween(since, until < today ? until : today) / 7);
    let total = Math.round(weeks * habit * (0.7 + random.next() * 0.3));
    let lastEntry = total > 0 ? visitBeforeTheLog(demo, branch, since, until) : null;
    let [streak, longest, previous] = [0, 0, ''];
    for (let ago = LOG_DAYS; ago >= 0; ago--) {
      const day = demo.daysAgo(ago);
      if (day < since || day > until || !random.chance(habit / 6.2)) continue;
      const minute = busyMinute(demo, branch, day);
      const entry_time = minute === null ? null : demo.at(day, minute + random.next());
      if (!entry_time || !demo.isPast(entry_time)) continue;
      const leaves = new Date(Date.parse(entry_time) + random.int(45, 110) * 60_000).toISOString();
      const byHand = random.chance(0.015);
      demo.add(gymAccessLogs, {
        user_id: person.id,
        branch_id: branchIds[branch],
        entry_time,
        exit_time: demo.isPast(leaves) && random.chance(0.7) ? leaves : null,
        access_type: 'MEMBERSHIP',
        verified_by: byHand ? accounts['recepcion@animo.example'] : null,
        notes: byHand ? random.pick(['La terminal no leyó la huella', 'Olvidó su registro']) : null,
        created_at: entry_time,
      });
      streak = previous === addDaysToDay(day, -1) ? streak + 1 : 1;
      longest = Math.max(longest, streak);
      [previous, lastEntry, total] = [day, entry_time, total + 1];
    }
    if (lastEntry)
      demo.store.update(membersTable, id, {
        last_check_in: lastEntry,
        last_access_at: lastEntry,
        total_check_ins: total,
        check_in_streak: previous >= addDaysToDay(today, -1) ? streak : 0,
        max_check_in_streak: Math.max(longest, Math.min(12, Math.round(habit * 2))),
        average_weekly_check_ins: habit,
      });
  }
  for (let ago = LOG_DAYS; ago >= 0; ago--) {
    const day = demo.daysAgo(ago);
    const minute = busyMinute(demo, 'centro', day);
    const entry_time = minute === null ? null : demo.at(day, minute);
    if (entry_time && demo.isPast(entry_time) && random.chance(0.6))
      demo.add(gymAccessLogs, {
        visitor_name: random.pick([
          'Amiga de Fernanda',
          'Técnico del internet',
          'Julián Prado',
          'Visita de prueba',
          'Rosa Icela Mora',
        ]),
        branch_id: branchIds.centro,
        entry_time,
        access_type: random.pick(['DAY_PASS', 'GUEST'] as const),
        verified_by: accounts['recepcion@animo.example'],
        created_at: entry_time,
      });
  }
}
