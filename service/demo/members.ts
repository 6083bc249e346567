/** Members and their plans: when each joined, how often they renewed, and whether they are current. */
import { addDaysToDay, type DayString, parseDay, storedDay } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { isMaintenanceDue } from '@/common/rules/membership/annual-maintenance';
import { placeNewPeriod } from '@/common/rules/membership/membership-coverage';
import { composeFolio, FOLIO_PAD, folioPrefix } from '@/common/text/folios';
import { memberFolios } from '@main/powersync/tables/gym.tables';
import {
  members as memberTable,
  membershipAppointmentAccess,
  membershipClassAccess,
  membershipHistory,
  memberships,
} from '@main/powersync/tables/members.tables';
import { feeOfLine, payFee } from '../books/member-fees';
import { addPeriod, projectMember } from '../books/memberships';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowOf } from '../core/rows';
import type { DemoBuilder } from './builder';
import { branchKeyOf, type Essentials } from './essentials';
import { SALES_DAYS } from './history';
import { busyMinute, openDay, type BranchKey } from './opening-hours';
import type { People, Person } from './people';
import type { SaleLine, Till } from './till';

interface Plan {
  id: string;
  name: string;
  price: number;
  days: number;
  /** How many in ten renew when it ends. */
  loyalty: number;
  /**
   * Relative chance of being chosen. The weights below add up to 100, so 46 in 100 first choose
   * "Mensual"; for those over 26 the student plan drops out and it is 46 in 84.
   */
  weight: number;
}

const PLANS = [
  {
    name: 'Mensual',
    description: 'Área de pesas, cardio y clases',
    price: 549,
    days: 30,
    loyalty: 8.9,
    weight: 46,
    classes: 12,
  },
  {
    name: 'Mensual estudiante',
    description: 'Con credencial vigente',
    price: 429,
    days: 30,
    loyalty: 8.6,
    weight: 16,
    classes: 8,
  },
  {
    name: 'Matutino',
    description: 'De la apertura a las 13:00',
    price: 399,
    days: 30,
    loyalty: 9.1,
    weight: 9,
    classes: 8,
  },
  {
    name: 'Trimestral',
    description: 'Tres meses, con clases',
    price: 1490,
    days: 90,
    loyalty: 7.8,
    weight: 12,
    classes: null,
  },
  {
    name: 'Semestral',
    description: 'Seis meses, con clases y una cita de nutrición',
    price: 2790,
    days: 180,
    loyalty: 7.2,
    weight: 6,
    classes: null,
  },
  {
    name: 'Anual',
    description: 'Doce meses al precio de nueve',
    price: 4900,
    days: 365,
    loyalty: 7,
    weight: 7,
    classes: null,
  },
  {
    name: 'Semana',
    description: 'Siete días, para visitantes',
    price: 220,
    days: 7,
    loyalty: 2,
    weight: 4,
    classes: 2,
  },
] as const;

/** When people begin to train: January, after Easter and in September. */
const SEASON = [1.8, 1.35, 1.1, 1.05, 1.15, 1, 0.85, 1.1, 1.25, 0.95, 0.75, 0.5];

/**
 * Reaches further back than SALES_DAYS, so the oldest purchases get a period but no sale.
 */
const HISTORY_DAYS = 1000;
/** The share of members who may pause but never leave for good. They make most members current on any day. */
const COMMITTED_SHARE = 0.62;

/** What the generators of daily activity need to know of a member. */
export interface Regular {
  id: string;
  person: Pick<Person, 'id'>;
  branch: BranchKey;
  /** Last day on which the membership lets the member in. */
  until: DayString;
  /** First day of the member's latest unbroken run of periods. */
  since: DayString;
  /**
   * False for frozen and suspended members too, even if their paid period still runs.
   */
  isCurrent: boolean;
  /** Visits a week while the membership lasts. */
  habit: number;
}

export interface DemoMember extends Regular {
  person: Person;
}

interface Purchase {
  plan: Plan;
  day: DayString;
  /** The period that the service will give for it. */
  startDate: DayString;
  expirationDate: DayString;
  /**
   * Fixed, so that earlier purchases can be given to placeNewPeriod as the member's existing
   * periods.
   */
  status: 'ACTIVE';
}

function addPlans(demo: DemoBuilder): Plan[] {
  return PLANS.map(({ name, description, price, days, loyalty, weight, classes }) => {
    const id = demo.add(memberships, {
      name,
      description,
      price,
      duration_days: days,
      has_trainer_access: days >= 90,
      created_at: demo.at(demo.daysAgo(1500), '12:00'),
    });
    for (const class_type of ['yoga', 'spinning', 'funcional', 'pilates', 'zumba'] as const)
      demo.add(membershipClassAccess, { membership_id: id, class_type, monthly_limit: classes });
    // Of the plans above, these are the half-year and the yearly one.
    if (days >= 180)
      demo.add(membershipAppointmentAccess, { membership_id: id, specialty_type: 'nutriologo', monthly_limit: 1 });
    return { id, name, price, days, loyalty, weight };
  });
}

/** One day for each member to join on, in order, busier in the seasons in which people begin. */
function joinDays(demo: DemoBuilder, count: number): DayString[] {
  const { random } = demo;
  const days: DayString[] = [];
  while (days.length < count) {
    // The exponent pulls the draws towards today: 0.5 becomes about 0.42, so half of the draws
    // fall within the last 420 days instead of 500.
    const ago = Math.floor(HISTORY_DAYS * random.next() ** 1.25);
    const day = demo.daysAgo(ago);
    // A day is kept in proportion to its month: January always (1.8 / 1.8), December in about 28
    // of 100 draws (0.5 / 1.8). Rejected days are drawn again, so the list still reaches `count`.
    if (random.chance(SEASON[Number(day.slice(5, 7)) - 1]! / 1.8)) days.push(day);
  }
  // addMembers gives out member numbers in this order.
  return days.toSorted();
}

/** Counted from a period's last day; infinite for somebody who never comes back. */
function daysUntilNextPurchase({ random }: DemoBuilder, plan: Plan, renews: boolean, isCommitted: boolean): number {
  // Six in ten renewals come up to 3 days early, but never before the period's first day; the
  // others come 1 to 7 days late. A committed member who doesn't renew still returns within 60
  // days, so Infinity is left to the uncommitted.
  if (renews) return random.chance(0.6) ? -random.int(0, Math.min(3, plan.days - 1)) : random.int(1, 7);
  if (isCommitted) return random.int(15, 60);
  return random.chance(0.3) ? random.int(40, 260) : Infinity;
}

/** Which plans a member bought, from the first day on to today. */
function purchasesOf(
  demo: DemoBuilder,
  plans: readonly Plan[],
  branch: BranchKey,
  joined: DayString,
  age: number,
): Purchase[] {
  const { random, today } = demo;
  const choose = () =>
    random.weighted(
      plans.map((plan) => [plan, plan.name.includes('estudiante') && age > 26 ? 0 : plan.weight] as const),
    );
  const purchases: Purchase[] = [];
  // Drawn once for each member and kept for all of the purchases.
  const isCommitted = random.chance(COMMITTED_SHARE);
  let plan = choose();
  let day = joined;
  while (day <= today) {
    // Uses the shared rule for placing periods, so the dates here agree with those that are booked
    // later. An early purchase thus has to see the periods before it.
    const { startDate, expirationDate } = placeNewPeriod(purchases.slice(-2), plan.days, day);
    purchases.push({ plan, day, startDate, expirationDate, status: 'ACTIVE' });
    const month = Number(expirationDate.slice(5, 7));
    // Example: a committed member renews with 0.97, or 0.87 when the period ends in December.
    // Another with "Mensual" has 0.89, or 0.85 when it ends in July.
    const renews = random.chance(
      (isCommitted ? 0.97 : plan.loyalty / 10) - (month === 12 ? 0.1 : month === 7 ? 0.04 : 0),
    );
    const gap = daysUntilNextPurchase(demo, plan, renews, isCommitted);
    // Must come before the date is computed, as there is no day at an infinite distance.
    if (gap === Infinity) break;
    day = openDay(branch, addDaysToDay(expirationDate, gap));
    // Holders of the weekly plan choose anew each time, others in 15 of 100 cases. The rest keep
    // their plan.
    if (plan.days < 30 || random.chance(0.15)) plan = choose();
  }
  return purchases;
}

function healthOf({ random }: DemoBuilder, { age }: Person) {
  const [condition, health_notes] = random.pick([
    age > 40 ? ['Hipertensión', 'Hipertensión controlada'] : ['Otro', 'Alergia a la penicilina'],
    ['Lesión reciente', 'Lesión de rodilla izquierda'],
    ['Asma', 'Asma leve'],
  ]);
  return { health_conditions: JSON.stringify([condition]), health_notes };
}

function measuresOf({ random }: DemoBuilder, { gender }: Person) {
  const height = gender === 'FEMALE' ? random.int(150, 174) : random.int(162, 188);
  // Weight follows from a body mass index of 20 to 31: 170 cm with 25 gives 1.7² × 25, rounded to
  // 72 kg.
  return { height, weight: Math.round((height / 100) ** 2 * random.int(20, 31)) };
}

/** A minute of that day, or of an earlier one when the chosen minute is still to come. */
function firstVisit(demo: DemoBuilder, branch: BranchKey, joined: DayString): { day: DayString; minute: number } {
  const day = openDay(branch, joined);
  const minute = busyMinute(demo, branch, day)!;
  // The minute after the visit must be past, so that the whole visit lies behind `now`. Otherwise
  // it tries again one day earlier, and the day returned can be before the join day that was
  // drawn.
  return demo.isPast(demo.at(day, minute + 1)) ? { day, minute } : firstVisit(demo, branch, addDaysToDay(day, -1));
}

/**
 * The metadata carries the plan's id and length along with the sale. Just four fields are asked
 * for, because the row that addRenewals reads has no loyalty or weight.
 */
const membershipLine = ({ id, name, price, days }: Pick<Plan, 'id' | 'name' | 'price' | 'days'>): SaleLine => ({
  type: 'MEMBERSHIP',
  description: name,
  price,
  referenceId: id,
  metadata: { membershipId: id, membershipName: name, durationDays: days },
});

/** The annual fee, if it is due on the day. */
const maintenanceLines = (lastPaid: DayString | null, day: DayString): SaleLine[] =>
  isMaintenanceDue({ lastMaintenancePaidAt: lastPaid }, parseDay(day))
    ? [{ type: 'MAINTENANCE', description: 'Mantenimiento', price: 350 }]
    : [];

/** A purchase older than the recorded sales: only its period and fees are stored. */
function noteOldPurchase(
  keeper: Bookkeeper,
  member: { id: string; userId: string; branchId: string },
  plan: Plan,
  lines: readonly SaleLine[],
): void {
  const paid = { at: keeper.clock.iso(), cashier: null };
  addPeriod(keeper, {
    ...paid,
    userId: member.userId,
    branchId: member.branchId,
    membershipId: plan.id,
    durationDays: plan.days,
    method: 'CASH',
    pricePaid: plan.price,
    listPrice: plan.price,
  });
  // Lines that stand for no fee, such as the membership itself, are passed over; addPeriod has
  // stored that one.
  for (const { type, price } of lines) {
    const fee = feeOfLine(type);
    if (fee) payFee(keeper, { ...paid, memberId: member.id, fee, amount: price });
  }
}

/** A member with a frozen membership doesn't come in. */
function freeze(demo: DemoBuilder, member: DemoMember): void {
  const { random, store } = demo;
  const { person, branch } = member;
  const since = openDay(branch, demo.daysAgo(random.int(1, 6)));
  // A negative number of days ago lies ahead, so the freeze ends 5 to 20 days from now.
  const until = demo.daysAgo(-random.int(5, 20));
  // The period must begin before the freeze and end after it. A member whose membership runs out
  // sooner has no such period and stays unfrozen, so slightly fewer than 2 in 100 are frozen.
  const period = store.get<{ id: string }>(
    'SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND start_date < ? AND expiration_date > ?',
    person.id,
    since,
    until,
  );
  if (!period) return;
  const mayBePregnant = person.gender === 'FEMALE' && person.age >= 20 && person.age <= 42;
  store.update(membershipHistory, period.id, {
    status: 'FROZEN',
    frozen_at: demo.at(since, '12:00'),
    frozen_until: until,
    freeze_reason: random.pick(['Viaje', 'Lesión', mayBePregnant ? 'Embarazo' : 'Trabajo']),
  });
  // Changes the shared list as well as the database: the generators that run later see a member
  // whose last day of entry was the day before the freeze.
  member.isCurrent = false;
  member.until = addDaysToDay(since, -1);
}

export function freezeSomeMemberships(demo: DemoBuilder, members: readonly DemoMember[]): void {
  for (const member of members) if (member.isCurrent && demo.random.chance(0.02)) freeze(demo, member);
}

/** After the sales are booked: updates each member's record and periods to today. */
export function updateMemberRecords(demo: DemoBuilder, members: readonly Regular[]): void {
  const now = new Date(demo.now).toISOString();
  // Each member is booked under their own id, all at the same instant. Running this before
  // freezing would leave the records without the frozen state.
  for (const { person } of members) demo.book(person.id, now, (keeper) => projectMember(keeper, person.id));
}

/**
 * Works through the join days in order. Each member gets a person, a number and a row, then the
 * purchases: recent ones go to the till, which is written later, older ones are booked straight
 * away. The returned list is shared and changed by freezing.
 */
export function addMembers(
  demo: DemoBuilder,
  { branchIds }: Essentials,
  people: People,
  till: Till,
  count: number,
): DemoMember[] {
  const { random, today } = demo;
  const plans = addPlans(demo);
  const numbers = new Map<string, number>();
  const list: DemoMember[] = [];
  const salesFrom = demo.daysAgo(SALES_DAYS);

  for (const joined of joinDays(demo, count)) {
    const branch: BranchKey = random.chance(0.66) ? 'centro' : 'juriquilla';
    const { day, minute } = firstVisit(demo, branch, joined);
    const branch_id = branchIds[branch];
    const createdAt = demo.at(day, minute);
    const person = people.add({ branchId: branch_id, createdAt });
    const year = Number(day.slice(0, 4));
    const series = folioPrefix(branch === 'centro' ? 'QRO' : 'JUR', year);
    // Numbers count up separately for each branch and year and start at 1.
    const number = (numbers.get(series) ?? 0) + 1;
    numbers.set(series, number);
    // The first purchase keeps the minute of the first visit, which firstVisit has checked to be
    // past, so the filter can't remove it and `latest` below exists. A later purchase goes if its
    // minute today is still to come.
    const purchases = purchasesOf(demo, plans, branch, day, person.age)
      .map((purchase, at) => ({ ...purchase, minute: at === 0 ? minute : busyMinute(demo, branch, purchase.day)! }))
      .filter((purchase) => demo.isPast(demo.at(purchase.day, purchase.minute + 1)));
    const latest = purchases.at(-1)!;
    const isCurrent = latest.expirationDate >= today;
    const contact = random.chance(0.55) ? people.contactOf(person) : null;
    const isSuspended = isCurrent && random.chance(0.004);
    // Lapsed members mostly stay ACTIVE here; 3 in 100 of them are CANCELLED. Where a chance
    // fails, `false` is spread, which adds no fields.
    const id = demo.add(memberTable, {
      user_id: person.id,
      member_number: composeFolio(series, number, FOLIO_PAD),
      join_date: day,
      status: isSuspended ? 'SUSPENDED' : !isCurrent && random.chance(0.03) ? 'CANCELLED' : 'ACTIVE',
      fitness_goals: random.chance(0.7)
        ? JSON.stringify([
            random.pick(['WEIGHT_LOSS', 'MUSCLE_GAIN', 'MUSCLE_TONING', 'ENDURANCE_IMPROVEMENT', 'MAINTENANCE']),
          ])
        : null,
      ...(random.chance(0.06) && healthOf(demo, person)),
      medical_clearance: random.chance(0.3),
      ...(contact && {
        emergency_contact_name: contact.name,
        emergency_contact_phone: demo.phone(),
        emergency_contact_relation: contact.relation,
      }),
      ...(random.chance(0.4) && measuresOf(demo, person)),
      preferred_branch_id: branch_id,
      created_at: createdAt,
    });

    // Joining counts as the first payment of the annual fee. Each payment moves the date on, so
    // the next one is measured from there.
    let maintained = day;
    purchases.forEach((purchase, at) => {
      const lines = [membershipLine(purchase.plan)];
      if (at === 0)
        lines.push({ type: 'INSCRIPTION', description: 'Inscripción', price: branch === 'centro' ? 400 : 500 });
      const maintenance = maintenanceLines(maintained, purchase.day);
      if (maintenance.length > 0) maintained = purchase.day;
      lines.push(...maintenance);
      // Days are compared as text, which works because year, month and day stand in that order.
      // The till needs only recent purchases; the others are stored without a sale.
      if (purchase.day >= salesFrom) till.sell(branch, purchase.day, purchase.minute, person.id, lines);
      else
        demo.book(person.id, demo.at(purchase.day, purchase.minute), (keeper) =>
          noteOldPurchase(keeper, { id, userId: person.id, branchId: branch_id }, purchase.plan, lines),
        );
    });

    // Walks back from the latest period as long as the one before ended no earlier than the day
    // before. A period to 30 January joins one from 31 January; one from 2 February starts a new
    // run.
    let since = latest.startDate;
    for (const { startDate, expirationDate } of purchases.slice(0, -1).toReversed())
      if (addDaysToDay(expirationDate, 1) >= since) since = startDate;
      else break;
    const habit = random.weighted([
      [1, 3],
      [2.5, 4],
      [4, 4],
      [5.5, 1.5],
    ]);
    // A suspended member was last let in 5 to 25 days ago, although the paid period goes on.
    const until = isSuspended ? demo.daysAgo(random.int(5, 25)) : latest.expirationDate;
    list.push({ id, person, branch, until, since, isCurrent: isCurrent && !isSuspended, habit });
  }

  const year = Number(today.slice(0, 4));
  for (const [branch, prefix] of [
    ['centro', 'QRO'],
    ['juriquilla', 'JUR'],
  ] as const)
    demo.store.run(
      `UPDATE ${memberFolios.name} SET last_number = ? WHERE branch_id = ? AND year = ?`,
      numbers.get(folioPrefix(prefix, year)) ?? 0,
      branchIds[branch],
      year,
    );
  return list;
}

/** The generated members of an existing gym. Those that users registered have no habit and are left alone. */
export function readRegulars(demo: DemoBuilder, gym: Essentials): Regular[] {
  return demo.store
    .all<RowOf<typeof memberTable>>('SELECT * FROM members WHERE average_weekly_check_ins > 0 AND deleted_at IS NULL')
    .map((row) => {
      // Needs both: an active member record and a membership that isn't frozen.
      const mayEnter = row.status === 'ACTIVE' && row.membership_status !== 'FROZEN';
      const until = (mayEnter && row.membership_expiration_date) || '';
      return {
        id: row.id,
        person: { id: row.user_id! },
        branch: branchKeyOf(gym, row.preferred_branch_id),
        until,
        since: row.join_date!,
        isCurrent: until >= demo.today,
        habit: row.average_weekly_check_ins!,
      };
    });
}

/** In an existing gym, most members buy their plan again on its last day. */
export function addRenewals(demo: DemoBuilder, till: Till, members: readonly Regular[]): void {
  const [firstDay] = demo.daysToFill(SALES_DAYS);
  for (const member of members) {
    // Leaves out those who lapsed before the days to fill and those whose membership lasts beyond
    // today.
    if (member.until < firstDay! || member.until > demo.today) continue;
    // Finds nothing if the current plan was deleted or has no length. A plan of zero days would
    // never move `until` on, and the loop below relies on that to end.
    const plan = demo.store.get<Plan & { feePaidAt: string | null }>(
      `SELECT p.id, p.name, p.price, p.duration_days AS days,
         coalesce(m.last_maintenance_paid_at, m.inscription_paid_at) AS feePaidAt FROM "${memberships.name}" p
       JOIN members m ON m.current_membership_id = p.id WHERE m.id = ? AND p.deleted_at IS NULL AND p.duration_days > 0`,
      member.id,
    );
    if (!plan) continue;
    let maintained = plan.feePaidAt && storedDay(plan.feePaidAt, DEFAULT_TIME_ZONE);
    // Each round is one renewal, so a long absence is filled with several: two in a row happen in
    // 81 of 100 cases. It ends with a failed draw or at a moment that isn't to be filled.
    while (demo.random.chance(0.9)) {
      const day = openDay(member.branch, member.until);
      const minute = busyMinute(demo, member.branch, day)!;
      if (!demo.isToFill(day, minute)) break;
      const maintenance = maintenanceLines(maintained, day);
      if (maintenance.length > 0) maintained = day;
      till.sell(member.branch, day, minute, member.person.id, [membershipLine(plan), ...maintenance]);
      // Counted from the old last day and not from the purchase, so the periods follow on without
      // a gap. The change is made in the shared member, for generators that run afterwards.
      member.until = addDaysToDay(member.until, plan.days);
    }
  }
}
