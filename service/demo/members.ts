/** Members and their plans: who joined when, renewed how often, and came back in January. */
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { memberFolios } from '@main/powersync/tables/gym.tables';
import {
  memberFeeAmounts,
  members,
  membershipAppointmentAccess,
  membershipClassAccess,
  membershipHistory,
  membershipHistoryAmounts,
  memberships,
} from '@main/powersync/tables/members.tables';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { composeFolio, FOLIO_PAD, folioPrefix } from '@/common/text/folios';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { People, Person } from './people';
import { openDay, openingHours, type BranchKey, type SaleLine, type Till } from './till';

interface Plan {
  id: string;
  name: string;
  price: number;
  days: number;
  /** How many of ten renew when it ends. */
  loyalty: number;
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

const HISTORY_DAYS = 1000;
/** Sales reach back this far; what a member paid before is only in the history. */
const SALES_DAYS = 400;
const MAINTENANCE_EVERY_DAYS = 365;

export interface DemoMember {
  id: string;
  person: Person;
  branch: BranchKey;
  /** Last day of the membership. */
  until: DayString;
  /** First day since when the member has come without a gap. */
  since: DayString;
  isCurrent: boolean;
  /** Visits a week while the membership lasts. */
  habit: number;
}

interface Period {
  plan: Plan;
  bought: DayString;
  start: DayString;
  end: DayString;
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
    const ago = Math.floor(HISTORY_DAYS * random.next() ** 1.25);
    const day = demo.daysAgo(ago);
    if (random.chance(SEASON[Number(day.slice(5, 7)) - 1]! / 1.8)) days.push(day);
  }
  return days.toSorted();
}

/** What a member bought, from the first day on to today. */
function periodsOf(demo: DemoBuilder, plans: readonly Plan[], joined: DayString, age: number): Period[] {
  const { random, today } = demo;
  const choose = () =>
    random.weighted(
      plans.map((plan) => [plan, plan.name.includes('estudiante') && age > 26 ? 0 : plan.weight] as const),
    );
  const periods: Period[] = [];
  let plan = choose();
  let bought = joined;
  let start = joined;
  while (bought <= today) {
    const end = addDaysToDay(start, plan.days);
    periods.push({ plan, bought, start, end });
    const month = Number(end.slice(5, 7));
    const renews = random.chance(plan.loyalty / 10 - (month === 12 ? 0.12 : month === 7 ? 0.05 : 0));
    if (renews && random.chance(0.35)) {
      bought = addDaysToDay(end, -random.int(0, Math.min(3, plan.days - 1)));
      start = addDaysToDay(end, 1);
    } else {
      const gap = renews ? random.int(1, 9) : random.chance(0.3) ? random.int(40, 260) : Infinity;
      if (gap === Infinity) break;
      bought = start = addDaysToDay(end, gap);
    }
    if (random.chance(0.15)) plan = choose();
  }
  return periods;
}

/** Most come before work or after it. */
export function busyMinute(demo: DemoBuilder, branch: BranchKey, day: DayString): number | null {
  const hours = openingHours(branch, day);
  if (!hours) return null;
  const [from, to] = hours;
  const peak = demo.random.weighted([
    [420, 3],
    [600, 1.5],
    [1110, 5],
  ]);
  const minute = peak + demo.random.int(-80, 110);
  return minute > from && minute < to - 10 ? minute : demo.random.int(from + 5, to - 15);
}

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
    const day = openDay(branch, joined);
    const branch_id = branchIds[branch];
    const minute = busyMinute(demo, branch, day)!;
    const createdAt = demo.at(day, minute);
    if (!demo.isPast(createdAt)) continue;
    const person = people.add({ branchId: branch_id, createdAt });
    const periods = periodsOf(demo, plans, day, person.age);
    const inscription = branch === 'centro' ? 400 : 500;
    const memberId = random.uuid();
    let maintenancePaid = day;
    let last:
      | { periodId: string; at: string; method: PaymentMethod; price: number; cashier: string | null }
      | undefined;
    let firstCashier: string | null = null;

    const done: Period[] = [];
    periods.forEach((period, at) => {
      const { plan, bought, start, end } = period;
      const isFirst = at === 0;
      const buyingDay = openDay(branch, bought);
      const buyingMinute = isFirst ? minute : busyMinute(demo, branch, buyingDay)!;
      const boughtAt = demo.at(buyingDay, buyingMinute);
      if (!demo.isPast(boughtAt)) return;
      done.push(period);
      const owesMaintenance = addDaysToDay(maintenancePaid, MAINTENANCE_EVERY_DAYS) <= buyingDay;
      const lines: SaleLine[] = [
        {
          type: 'MEMBERSHIP',
          description: `Membresía ${plan.name}`,
          price: plan.price,
          referenceId: plan.id,
          metadata: { membershipId: plan.id, membershipName: plan.name, durationDays: plan.days },
        },
      ];
      if (isFirst) lines.push({ type: 'INSCRIPTION', description: 'Inscripción', price: inscription });
      if (owesMaintenance) {
        lines.push({ type: 'MAINTENANCE', description: 'Mantenimiento anual', price: 350 });
        maintenancePaid = buyingDay;
      }
      const sale = buyingDay >= salesFrom ? till.sell(branch, buyingDay, buyingMinute, person.id, lines) : null;
      const method = sale?.method ?? random.pick<PaymentMethod>(['CASH', 'CARD', 'CASH']);
      const periodId = demo.add(membershipHistory, {
        user_id: person.id,
        membership_id: plan.id,
        branch_id,
        sale_id: sale?.id,
        start_date: start,
        expiration_date: end,
        payment_method: method,
        status: end >= today ? 'ACTIVE' : 'EXPIRED',
        created_at: boughtAt,
      });
      const owner_user_id = sale?.cashier ?? null;
      demo.add(membershipHistoryAmounts, {
        membership_history_id: periodId,
        owner_user_id,
        price_paid: plan.price,
        plan_list_price: plan.price,
        created_at: boughtAt,
      });
      if (isFirst) firstCashier = owner_user_id;
      last = { periodId, at: boughtAt, method, price: plan.price, cashier: owner_user_id };
    });

    const latest = done.at(-1)!;
    const isCurrent = latest.end >= today;
    const isFrozen = isCurrent && latest.start < today && random.chance(0.012);
    if (isFrozen)
      demo.store.update(membershipHistory, last!.periodId, {
        status: 'FROZEN',
        frozen_at: demo.at(demo.daysAgo(random.int(1, 6)), '12:00'),
        frozen_until: demo.daysAgo(-random.int(5, 20)),
        freeze_reason: random.pick(['Viaje', 'Lesión', 'Embarazo']),
      });
    let since = latest.start;
    let months = latest.plan.days;
    for (const { start, end, plan } of done.slice(0, -1).toReversed()) {
      if (addDaysToDay(end, 15) < since) break;
      if (addDaysToDay(end, 1) >= since) since = start;
      months += plan.days;
    }
    const status =
      !isCurrent && random.chance(0.03) ? 'CANCELLED' : isCurrent && random.chance(0.004) ? 'SUSPENDED' : 'ACTIVE';
    const year = Number(day.slice(0, 4));
    const prefix = branch === 'centro' ? 'QRO' : 'JUR';
    const series = folioPrefix(prefix, year);
    const number = (numbers.get(series) ?? 0) + 1;
    numbers.set(series, number);
    const hasEmergency = random.chance(0.55);
    const feeOwner = { member_id: memberId, created_at: createdAt };
    demo.add(members, {
      id: memberId,
      user_id: person.id,
      member_number: composeFolio(series, number, FOLIO_PAD),
      join_date: day,
      status,
      fitness_goals: random.chance(0.7)
        ? JSON.stringify([
            random.pick(['WEIGHT_LOSS', 'MUSCLE_GAIN', 'MUSCLE_TONING', 'ENDURANCE_IMPROVEMENT', 'MAINTENANCE']),
          ])
        : null,
      health_notes: random.chance(0.06)
        ? random.pick(['Hipertensión controlada', 'Lesión de rodilla izquierda', 'Asma leve', 'Embarazo'])
        : null,
      medical_clearance: random.chance(0.3),
      emergency_contact_name: hasEmergency ? random.pick(['Mamá', 'Esposo', 'Esposa', 'Papá', 'Hermana']) : null,
      emergency_contact_phone: hasEmergency ? demo.phone() : null,
      emergency_contact_relation: hasEmergency ? 'Familiar' : null,
      height: random.chance(0.4) ? random.int(152, 190) : null,
      weight: random.chance(0.4) ? random.int(50, 108) : null,
      preferred_branch_id: branch_id,
      inscription_paid_at: createdAt,
      last_maintenance_paid_at: maintenancePaid === day ? null : demo.at(maintenancePaid, '12:00'),
      current_membership_id: latest.plan.id,
      membership_start_date: latest.start,
      membership_coverage_start_date: since,
      membership_expiration_date: latest.end,
      membership_status: isFrozen ? 'FROZEN' : isCurrent ? 'ACTIVE' : 'EXPIRED',
      last_payment_date: last!.at,
      last_payment_method: last!.method,
      next_payment_due: latest.end,
      loyalty_months: Math.floor(months / 30),
      loyalty_renew_by: addDaysToDay(latest.end, 15),
      loyalty_computed_at: demo.at(demo.daysAgo(1), '03:10'),
      device_employee_no: isCurrent || random.chance(0.3) ? String(list.length + 1) : null,
      access_control_status: isCurrent ? 'ACTIVE' : 'INACTIVE',
      created_at: createdAt,
      updated_at: last!.at,
    });
    demo.add(memberFeeAmounts, { ...feeOwner, fee: 'inscription', owner_user_id: firstCashier, amount: inscription });
    demo.add(memberFeeAmounts, { ...feeOwner, fee: 'last_payment', owner_user_id: last!.cashier, amount: last!.price });
    if (maintenancePaid !== day)
      demo.add(memberFeeAmounts, { ...feeOwner, fee: 'maintenance', owner_user_id: last!.cashier, amount: 350 });
    const habit = random.weighted([
      [1, 3],
      [2.5, 4],
      [4, 4],
      [5.5, 1.5],
    ]);
    list.push({ id: memberId, person, branch, until: latest.end, since, isCurrent, habit });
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
