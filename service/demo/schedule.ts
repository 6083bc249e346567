/** Group classes with their bookings. */
import { weekdayOf } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import { CLASS_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import type { ClassType } from '@main/powersync/tables/enums';
import {
  classAttendance,
  classEnrollments,
  classSessions,
  classTemplates,
  instructors,
} from '@main/powersync/tables/schedule.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';
import { openingHours, type BranchKey } from './opening-hours';
import type { Staff } from './staff';

/**
 * With today and the days ahead this makes a window of 50 days: 28 + 1 + 21.
 */
const DAYS_BACK = 28;
/**
 * Also how long before its date a past session is said to have been created, and the last day for
 * which the templates claim to have sessions.
 */
const DAYS_AHEAD = 21;

interface GroupClass {
  name: string;
  type: ClassType;
  branch: BranchKey;
  /**
   * Two-digit hours and minutes, since the text is pasted into an ISO date to work out the
   * duration. The end must be later on the same day.
   */
  start: string;
  end: string;
  /**
   * Weekday numbers with Sunday as 0 and Saturday as 6. They are compared with `weekdayOf` and
   * also serve as indexes into `WEEKDAY_KEYS`.
   */
  days: readonly number[];
  capacity: number;
  room: string;
  price: number;
  /** How full it usually is; from 1 on, nobody finds a place any more. */
  demand: number;
}

const EVERY_DAY = [1, 2, 3, 4, 5, 6, 0];
const WEEKEND = [6, 0];

const CLASSES: readonly GroupClass[] = [
  {
    name: 'Spinning matutino',
    type: 'spinning',
    branch: 'centro',
    start: '07:00',
    end: '07:50',
    days: [1, 2, 3, 4, 5],
    capacity: 20,
    room: 'salon-spinning',
    price: 90,
    demand: 0.8,
  },
  {
    name: 'Spinning nocturno',
    type: 'spinning',
    branch: 'centro',
    start: '19:30',
    end: '20:20',
    days: [1, 2, 3, 4],
    capacity: 20,
    room: 'salon-spinning',
    price: 90,
    demand: 0.95,
  },
  {
    name: 'Yoga vinyasa',
    type: 'yoga',
    branch: 'centro',
    start: '08:00',
    end: '09:00',
    days: [1, 3, 5],
    capacity: 16,
    room: 'salon-2',
    price: 110,
    demand: 0.7,
  },
  {
    name: 'Funcional',
    type: 'funcional',
    branch: 'centro',
    start: '18:30',
    end: '19:20',
    days: [1, 3, 5],
    capacity: 18,
    room: 'area-funcional',
    price: 80,
    demand: 0.75,
  },
  {
    name: 'Zumba',
    type: 'zumba',
    branch: 'centro',
    start: '19:00',
    end: '20:00',
    days: [2, 4],
    capacity: 25,
    room: 'salon-2',
    price: 80,
    demand: 0.9,
  },
  {
    name: 'Box',
    type: 'boxeo',
    branch: 'centro',
    start: '20:30',
    end: '21:30',
    days: [2, 4],
    capacity: 12,
    room: 'area-funcional',
    price: 100,
    demand: 0.6,
  },
  {
    name: 'Pilates reformer',
    type: 'pilates',
    branch: 'centro',
    start: '19:00',
    end: '19:50',
    days: EVERY_DAY,
    capacity: 8,
    room: 'salon-1',
    price: 180,
    demand: 1,
  },
  {
    name: 'Spinning de fin de semana',
    type: 'spinning',
    branch: 'centro',
    start: '09:00',
    end: '09:50',
    days: WEEKEND,
    capacity: 20,
    room: 'salon-spinning',
    price: 90,
    demand: 0.7,
  },
  {
    name: 'Yoga en familia',
    type: 'yoga',
    branch: 'centro',
    start: '09:30',
    end: '10:30',
    days: WEEKEND,
    capacity: 16,
    room: 'salon-2',
    price: 110,
    demand: 0.5,
  },
  {
    name: 'Pilates',
    type: 'pilates',
    branch: 'juriquilla',
    start: '09:00',
    end: '09:50',
    days: [2, 4],
    capacity: 10,
    room: 'salon-1',
    price: 130,
    demand: 0.85,
  },
  {
    name: 'HIIT exprés',
    type: 'hiit',
    branch: 'juriquilla',
    start: '07:15',
    end: '07:50',
    days: [1, 3, 5],
    capacity: 14,
    room: 'salon-1',
    price: 90,
    demand: 0.65,
  },
  {
    name: 'Yoga suave',
    type: 'yoga',
    branch: 'juriquilla',
    start: '18:00',
    end: '19:00',
    days: [1, 3],
    capacity: 12,
    room: 'salon-1',
    price: 110,
    demand: 0.55,
  },
];

/**
 * The same week for each instructor, stored as text. Indexes 0 and 6 both leave no remainder when
 * divided by 6, so Sunday and Saturday are off and the other five days are on.
 */
const HOURS = JSON.stringify(
  Object.fromEntries(
    WEEKDAY_KEYS.map((day, index) => [day, { enabled: index % 6 !== 0, start: '09:00', end: '18:00' }]),
  ),
);

/**
 * Works from the top down, because each row needs the id of the one before it: instructors, then a
 * template per class, its sessions, and their enrollments and attendance. The random draws are
 * made along the way, so moving a step that draws changes the data that follows.
 */
export function addClasses(
  demo: DemoBuilder,
  { branchIds }: Essentials,
  { trainers }: Staff,
  members: readonly DemoMember[],
): void {
  const { random, today } = demo;
  const created_at = demo.at(demo.daysAgo(300), '10:00');
  // The branch is kept beside the id so that each class can find a teacher of its own branch. The
  // set removes repeated types, as Centro has several spinning classes, and the rating falls
  // between 4.2 and 4.9.
  const instructorIds = trainers.map(({ userId, branch }) => ({
    branch,
    id: demo.add(instructors, {
      user_id: userId,
      branch_id: branchIds[branch],
      bio: 'Instructor certificado, con experiencia en grupos de todos los niveles.',
      specialties: JSON.stringify([
        ...new Set(CLASSES.filter((one) => one.branch === branch).map(({ type }) => CLASS_TYPE_LABELS[type])),
      ]),
      certifications: '["FMFF nivel 2"]',
      working_hours: HOURS,
      rating: 4 + random.int(2, 9) / 10,
      created_at,
    }),
  }));
  for (const { name, type, branch, start, end, days, capacity, room, price, demand } of CLASSES) {
    const branch_id = branchIds[branch];
    // Both times are read as UTC on the same day, so no clock change can affect the difference:
    // 07:00 to 07:50 gives 50.
    const minutes = (Date.parse(`1970-01-01T${end}Z`) - Date.parse(`1970-01-01T${start}Z`)) / MINUTE_MS;
    // Each branch in `CLASSES` needs at least one trainer, because picking from an empty list
    // gives undefined and reading its id throws.
    const template_id = demo.add(classTemplates, {
      branch_id,
      name,
      type,
      instructor_id: random.pick(instructorIds.filter((one) => one.branch === branch)).id,
      duration: minutes,
      location: room,
      max_capacity: capacity,
      frequency: 'weekly',
      week_days: JSON.stringify(days.map((day) => WEEKDAY_KEYS[day])),
      start_date: demo.daysAgo(300),
      start_time: start,
      end_time: end,
      last_generated_date: demo.daysAgo(-DAYS_AHEAD),
      class_price: price,
      created_at,
    });
    // Up to 60 current members of the branch, chosen once per class, so that the same people keep
    // coming back. A branch with fewer members than places can't fill a class, not even a sold-out
    // one.
    const regulars = random
      .shuffled(members.filter((member) => member.branch === branch && member.isCurrent))
      .slice(0, 60);
    // Counts down from the oldest day to the furthest one ahead; a negative `ago` lies in the
    // future.
    for (let ago = DAYS_BACK; ago >= -DAYS_AHEAD; ago--) {
      const date = demo.daysAgo(ago);
      if (!days.includes(weekdayOf(date)) || !openingHours(branch, date)) continue;
      // Goes by the end time and not the date, so this morning's class already has its attendance
      // in the afternoon.
      const isOver = demo.isPast(demo.at(date, end));
      const isSoldOut = demand >= 1;
      // A sold-out class is never cancelled, so that there is always a full one to show.
      const isCancelled = !isSoldOut && random.chance(0.03);
      // Places fill up as the day approaches.
      const nearness = ago >= 0 ? 1 : Math.max(0.1, 1 + ago / 8);
      // The last factor runs from 0.75 to just under 1.1. Four days ahead `nearness` is 0.5, so a
      // class with 20 places and a demand of 0.8 gets 6 to 9 bookings. At a demand of 0.95 a past
      // class can reach 21, which the next line caps at its 20 places.
      const wanted = isSoldOut ? capacity : Math.round(capacity * demand * nearness * (0.75 + random.next() * 0.35));
      // A slice of a shuffled list can't hold the same member twice. Its length is stored as
      // `current_enrollment` and must match the enrollment rows written below.
      const booked = isCancelled ? [] : random.shuffled(regulars).slice(0, Math.min(capacity, wanted));
      const session_id = demo.add(classSessions, {
        branch_id,
        template_id,
        date,
        start_time: start,
        end_time: end,
        status: isCancelled ? 'cancelled' : date < today ? 'completed' : 'scheduled',
        max_capacity: capacity,
        current_enrollment: booked.length,
        cancellation_reason: isCancelled ? 'El instructor no puede asistir' : null,
        created_at: demo.at(demo.daysAgo(Math.max(ago, 0) + DAYS_AHEAD), '03:00'),
      });
      for (const { id: member_id, person } of booked) {
        const common = { branch_id, session_id, user_id: person.id, member_id };
        // Bookings for past classes and today's were made up to three days before the class; those
        // for later classes are dated today, as no one can have enrolled in the future.
        const enroll_date = ago >= 0 ? demo.daysAgo(ago + random.int(0, 3)) : today;
        demo.add(classEnrollments, { ...common, status: 'confirmed', enroll_date });
        // Drawn even if the class isn't over yet and the answer goes unused, so the number of
        // draws per booking doesn't depend on the hour.
        const attended = random.chance(0.88);
        // Someone who didn't turn up still gets a row, without a check-in time.
        if (isOver)
          demo.add(classAttendance, { ...common, attended, check_in_time: attended ? demo.at(date, start) : null });
      }
    }
  }
}
