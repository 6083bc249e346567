/** Recent entries at the door, and each member's visit counters. */
import { addDaysToDay, daysBetween, type DayString } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { members as membersTable } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { countVisit } from '../books/visits';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { Regular } from './members';
import { busyMinute, openDay } from './opening-hours';

/**
 * The boundary between the two functions: visits before it exist as counters alone, and those
 * after it as log entries. Both must use the same number.
 */
const LOG_DAYS = 40;
/** However early it is, Centro has this many entries of members today. */
const LEAST_ENTRIES_TODAY = 3;

const VISITORS = ['Amiga de Fernanda', 'Técnico del internet', 'Julián Prado', 'Visita de prueba', 'Rosa Icela Mora'];

/** Sets the counters for the visits that are older than the log. */
export function addEarlierVisits(demo: DemoBuilder, members: readonly Regular[]): void {
  const { random } = demo;
  const logStart = demo.daysAgo(LOG_DAYS);
  for (const { id, branch, since, until, habit } of members) {
    // A membership that ended before the log began has its visits counted up to its own end.
    const end = until < logStart ? until : logStart;
    // Weeks times visits per week, less up to 30 percent. For 70 days and a habit of 3 that is 10
    // * 3 = 30, so 21 to 30 visits. Somebody who joined after the log began gets zero.
    const total = Math.round((Math.max(0, daysBetween(since, end)) / 7) * habit * (0.7 + random.next() * 0.3));
    const latest = addDaysToDay(end, -random.int(1, 6));
    // The last visit falls a few days before the end, but is not taken from before the member
    // joined.
    const day = openDay(branch, latest > since ? latest : since);
    const lastEntry = total > 0 ? demo.at(day, busyMinute(demo, branch, day)!) : null;
    // These values replace the stored counters instead of adding to them, so this has to come
    // before the entries of the log are counted.
    demo.store.update(membersTable, id, {
      last_check_in: lastEntry,
      last_access_at: lastEntry,
      total_check_ins: total,
      max_check_in_streak: Math.min(total, Math.round(habit * 2)),
      average_weekly_check_ins: habit,
    });
  }
}

export function addEntries(demo: DemoBuilder, { branchIds, accounts }: Essentials, members: readonly Regular[]): void {
  const { random, store, today } = demo;
  const receptionist = accounts['recepcion@animo.example'];
  const days = demo.daysToFill(LOG_DAYS);
  const midnight = demo.at(today, 0);
  // Starts from what the log already holds, so filling the same day again doesn't let a member in
  // twice.
  const enteredToday = new Set(
    store
      .all('SELECT user_id FROM gym_access_logs WHERE user_id IS NOT NULL AND entry_time >= ?', midnight)
      .map(({ user_id }) => user_id),
  );

  // Writes the log entry, counts the visit at the same instant and remembers whoever entered
  // today.
  const enter = ({ person, branch }: Regular, entry_time: string) => {
    // The exit is written if it has already passed, and then in 70 percent of cases; the rest have
    // no recorded exit.
    const leaves = new Date(Date.parse(entry_time) + random.int(45, 110) * MINUTE_MS).toISOString();
    const isManual = random.chance(0.015);
    demo.add(gymAccessLogs, {
      user_id: person.id,
      branch_id: branchIds[branch],
      entry_time,
      exit_time: demo.isPast(leaves) && random.chance(0.7) ? leaves : null,
      access_type: 'MEMBERSHIP',
      verified_by: isManual ? receptionist : null,
      notes: isManual ? random.pick(['La terminal no leyó la huella', 'Olvidó su registro']) : null,
      created_at: entry_time,
    });
    demo.book(person.id, entry_time, (keeper) => countVisit(keeper, { user_id: person.id, entry_time }));
    if (entry_time >= midnight) enteredToday.add(person.id);
  };
  // The first day is left out: the entry could come before the purchase.
  const mayEnter = ({ person, since, until }: Regular, day: DayString) =>
    day > since && day <= until && !(day === today && enteredToday.has(person.id));

  for (const member of members)
    for (const day of days) {
      // Spreads the weekly habit over the days: 3.5 visits a week give a chance of one half per
      // day.
      if (!mayEnter(member, day) || !random.chance(member.habit / 7)) continue;
      const minute = busyMinute(demo, member.branch, day);
      // The added fraction of a minute keeps entries from falling on whole minutes. A day without
      // a busy minute is skipped.
      if (minute !== null && demo.isToFill(day, minute)) enter(member, demo.at(day, minute + random.next()));
    }

  const ofCentro = members.filter(({ branch }) => branch === 'centro');
  // Counts members, not entries. If one has entered today, two are missing.
  const missing = LEAST_ENTRIES_TODAY - ofCentro.filter(({ person }) => enteredToday.has(person.id)).length;
  // Stays within today and within the stretch being filled, so a restart adds nothing to the time
  // before it.
  const earliest = Math.max(Date.parse(midnight), demo.since);
  // Negative counts are raised to zero, because `slice(0, -2)` would return all but the last two
  // and let in nearly everybody.
  for (const member of random.shuffled(ofCentro.filter((one) => mayEnter(one, today))).slice(0, Math.max(0, missing)))
    enter(member, new Date(random.int(earliest, demo.now)).toISOString());

  for (const day of days) {
    const minute = busyMinute(demo, 'centro', day)!;
    // Visitors come on about 60 percent of the days, one at most per day. They have no `user_id`,
    // so no member's counter changes.
    if (!demo.isToFill(day, minute) || !random.chance(0.6)) continue;
    const entry_time = demo.at(day, minute);
    demo.add(gymAccessLogs, {
      visitor_name: random.pick(VISITORS),
      branch_id: branchIds.centro,
      entry_time,
      access_type: random.pick(['DAY_PASS', 'GUEST'] as const),
      verified_by: receptionist,
      created_at: entry_time,
    });
  }
}
