/** Lockers, items to lend, machines with their maintenance, and the staff's tasks. */
import { equipment, maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import {
  loanItems,
  lockerPricingConfig,
  lockerRentalAmounts,
  lockerRentals,
  lockers,
  memberLoans,
  taskInstances,
  taskTemplates,
} from '@main/powersync/tables/reception.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';
import { busyMinute } from './opening-hours';

/**
 * The one source of prices for the price list, the lockers and the amounts of the rentals, so the
 * three agree.
 */
const LOCKER_PRICES = {
  SMALL: { daily: 15, weekly: 60, monthly: 150, yearly: 1400 },
  MEDIUM: { daily: 20, weekly: 80, monthly: 200, yearly: 1900 },
  LARGE: { daily: 30, weekly: 110, monthly: 280, yearly: 2600 },
} as const;

/**
 * Adds 60 lockers to the centre and 30 to Juriquilla. Renters come from one shuffled list of
 * current members for both branches, and each is removed when chosen, so a member listed once
 * rents at most one locker.
 */
export function addLockers(
  demo: DemoBuilder,
  { branchIds, accounts }: Essentials,
  members: readonly DemoMember[],
): void {
  const { random } = demo;
  const renters = random.shuffled(members.filter(({ isCurrent }) => isCurrent));
  for (const [branch, count] of [
    ['centro', 60],
    ['juriquilla', 30],
  ] as const) {
    const branch_id = branchIds[branch];
    for (const [size, { daily, weekly, monthly, yearly }] of Object.entries(LOCKER_PRICES))
      demo.add(lockerPricingConfig, {
        branch_id,
        size,
        daily_price: daily,
        weekly_price: weekly,
        monthly_price: monthly,
        yearly_price: yearly,
      });
    for (let number = 1; number <= count; number++) {
      // The test for 6 has to come first, since multiples of 6 are also multiples of 3. Sixty
      // lockers give 10 large, 10 medium and 40 small.
      const size = number % 6 === 0 ? 'LARGE' : number % 3 === 0 ? 'MEDIUM' : 'SMALL';
      const price = LOCKER_PRICES[size];
      // Numbers 29 and 58 in the centre and 29 in Juriquilla.
      const isBroken = number % 29 === 0;
      // In a cart that nobody has charged yet.
      const isHeld = number % 29 === 14;
      // Broken and held lockers are never rented. Once the list of renters is empty, pop returns
      // undefined and the remaining lockers stay available.
      const renter = random.chance(0.55) && !isBroken && !isHeld ? renters.pop() : undefined;
      // A locker matches at most one of the first three states, so the order of the tests does not
      // matter. A hold lasts until the end of today and belongs to the cashier.
      const locker_id = demo.add(lockers, {
        branch_id,
        number: `${branch === 'centro' ? 'C' : 'J'}-${String(number).padStart(2, '0')}`,
        size,
        status: renter ? 'OCCUPIED' : isBroken ? 'MAINTENANCE' : isHeld ? 'RESERVED' : 'AVAILABLE',
        reserved_until: isHeld ? demo.at(demo.today, '23:59') : null,
        reserved_by: isHeld ? accounts['caja@animo.example'] : null,
        daily_rental_price: price.daily,
        weekly_rental_price: price.weekly,
        monthly_rental_price: price.monthly,
        yearly_rental_price: price.yearly,
      });
      // What follows is the rental and its amount, which only an occupied locker has.
      if (!renter) continue;
      const isYearly = random.chance(0.15);
      const days = isYearly ? 365 : 30;
      // A few rentals have expired and their lockers are still occupied.
      const ago = random.chance(0.08) ? days + random.int(1, 5) : random.int(0, Math.min(days, 33));
      // A rental may start today, when 18:10 can still lie ahead, hence atOrNow. The end is the
      // start plus the whole period: a monthly rental begun 33 days ago ended 3 days ago, while
      // one begun 10 days ago has 20 days left.
      const created_at = demo.atOrNow(demo.daysAgo(ago), '18:10');
      const rental = demo.add(lockerRentals, {
        locker_id,
        user_id: renter.person.id,
        start_date: demo.daysAgo(ago),
        end_date: demo.daysAgo(ago - days),
        period: isYearly ? 'YEARLY' : 'MONTHLY',
        status: 'ACTIVE',
        created_at,
      });
      // The price of one full period, read from the same prices as the locker's own.
      demo.add(lockerRentalAmounts, {
        locker_rental_id: rental,
        owner_user_id: accounts['caja@animo.example'],
        amount: isYearly ? price.yearly : price.monthly,
        created_at,
      });
    }
  }
}

/**
 * The number is the stock of each item. It must stay at 3 or more, because addLoans can leave up
 * to three units out.
 */
const LOAN_ITEMS = [
  ['Toalla', 'TOWEL', 40],
  ['Cinturón de fuerza', 'EQUIPMENT', 4],
  ['Guantes de box', 'EQUIPMENT', 6],
  ['Tapete', 'EQUIPMENT', 15],
  ['Candado', 'OTHER', 10],
] as const;

/**
 * Draws the number of open and past loans first, then writes exactly that many, so the item's
 * counters match its loans. Only the centre lends.
 */
export function addLoans(demo: DemoBuilder, { branchIds, accounts }: Essentials, members: readonly DemoMember[]): void {
  const { random } = demo;
  // Must not come out empty, as every loan picks a borrower from it; the same person may be picked
  // again.
  const borrowers = members.filter(({ isCurrent, branch }) => isCurrent && branch === 'centro');
  const staff = accounts['recepcion@animo.example'];
  for (const [name, item_type, total] of LOAN_ITEMS) {
    // With 40 towels, 2 open and 5 past loans leave 38 available and 7 in total.
    const [open, past] = [random.int(0, 3), random.int(3, 9)];
    const loan_item_id = demo.add(loanItems, {
      branch_id: branchIds.centro,
      name,
      item_type,
      total_quantity: total,
      available_quantity: total - open,
      total_loans: open + past,
    });
    for (let loan = 0; loan < open + past; loan++) {
      // The first loans of the loop are the open ones; the rest have been returned.
      const isOpen = loan < open;
      // Due today, or overdue.
      const day = demo.daysAgo(isOpen ? random.int(0, 3) : random.int(4, 40));
      // The assertion relies on the centre having a busy minute on every day used here.
      const minute = busyMinute(demo, 'centro', day)!;
      // An open loan can be from today, so its time may not have come yet. Past loans are at least
      // 4 days old, so their return, 40 to 110 minutes later, is never in the future.
      const loaned_at = demo.atOrNow(day, minute);
      demo.add(memberLoans, {
        branch_id: branchIds.centro,
        loan_item_id,
        user_id: random.pick(borrowers).person.id,
        loaned_at,
        returned_at: isOpen ? null : demo.at(day, minute + random.int(40, 110)),
        expected_return_date: demo.at(day, '23:59'),
        status: isOpen ? 'ACTIVE' : 'RETURNED',
        condition_when_loaned: 'GOOD',
        condition_when_returned: isOpen ? null : 'GOOD',
        loaned_by_user_id: staff,
        returned_by_user_id: isOpen ? null : staff,
        created_at: loaned_at,
      });
    }
  }
}

/**
 * The last two values are how many units there are and the days between services; null means no
 * regular service.
 */
const MACHINES = [
  ['Caminadora', 'CARDIO', 'Andes', 'T5', 6, 60],
  ['Elíptica', 'CARDIO', 'Andes', 'E8', 4, 90],
  ['Bicicleta de spinning', 'CARDIO', 'Ruta', 'Pro 2', 10, 90],
  ['Remadora', 'CARDIO', 'Ribera', 'R1', 2, 120],
  ['Prensa de pierna', 'STRENGTH', 'Titán', 'Lineal', 2, 180],
  ['Polea doble', 'STRENGTH', 'Titán', 'Dual', 3, 120],
  ['Máquina Smith', 'STRENGTH', 'Titán', 'Guía', 2, 180],
  ['Banco ajustable', 'FREE_WEIGHTS', 'Forja', 'B3', 6, null],
  ['Juego de mancuernas', 'FREE_WEIGHTS', 'Forja', null, 2, null],
] as const;

const TECHNICIANS = [
  ['Arturo Balderas', 'TecnoFit Servicio', '4420311908', 'Cardio'],
  ['Silvia Ontiveros', 'Poleas y Cables del Bajío', '4420287715', 'Fuerza'],
] as const;

/**
 * Each unit is a row of its own, numbered within its kind, as in 'Remadora 2'.
 */
export function addMaintenance(demo: DemoBuilder, { branchIds }: Essentials): void {
  const { random } = demo;
  for (const [name, company, phone, specialty] of TECHNICIANS)
    demo.add(maintenanceProviders, { name, company, phone, specialty });
  for (const [name, category, brand, model, count, interval] of MACHINES)
    for (let number = 1; number <= count; number++) {
      // Goes up to 15 % past the interval, so some machines are overdue: with 60 days the last
      // service was 1 to 69 days ago. The 0 for machines without an interval is never used as a
      // date.
      const lastService = interval ? random.int(1, Math.round(interval * 1.15)) : 0;
      const isBroken = random.chance(0.08);
      // Every third unit goes to Juriquilla: of six treadmills, numbers 3 and 6. Kinds with only
      // two units are all in the centre.
      demo.add(equipment, {
        branch_id: number % 3 === 0 ? branchIds.juriquilla : branchIds.centro,
        name: `${name} ${number}`,
        category,
        brand,
        model,
        serial_number: `${brand.slice(0, 2).toUpperCase()}${random.int(100_000, 999_999)}`,
        location: category === 'CARDIO' ? 'Planta alta' : 'Planta baja',
        maintenance_interval_days: interval,
        baseline_maintenance_at: interval ? demo.at(demo.daysAgo(lastService), '12:00') : null,
        status: isBroken ? 'OUT_OF_SERVICE' : 'OPERATIONAL',
        created_at: demo.at(demo.daysAgo(1100), '12:00'),
      });
    }
}

/**
 * The last value is a role key that must exist in roleIds. For a daily task it must also be in
 * ownerOf, which gives the account that does it.
 */
const TASKS = [
  ['Revisar existencias de la barra', 'HIGH', 'orange', 'DAILY', 'cashier'],
  ['Limpieza de terminales de acceso', 'MEDIUM', 'blue', 'DAILY', 'receptionist'],
  ['Revisar el corte de ayer', 'HIGH', 'purple', 'DAILY', 'branch_manager'],
  ['Llamar a socios por vencer', 'HIGH', 'green', 'DAILY', 'receptionist'],
  ['Revisar candados y casilleros vencidos', 'LOW', 'default', 'WEEKLY', 'receptionist'],
  ['Prueba de extintores', 'MEDIUM', 'red', 'MONTHLY', 'branch_manager'],
] as const;

/**
 * Every task gets a template assigned to a role. The daily ones also get a dated instance for each
 * of the last 15 days, assigned to one user.
 */
export function addTasks(demo: DemoBuilder, { accounts, roleIds }: Essentials): void {
  const { random, today } = demo;
  // The first part of the e-mail of the account that stands for each role.
  const ownerOf = { cashier: 'caja', receptionist: 'recepcion', branch_manager: 'gerencia' } as const;
  for (const [title, priority, color, recurrence_type, role] of TASKS) {
    const template_id = demo.add(taskTemplates, {
      title,
      priority,
      color,
      recurrence_type,
      recurrence_days: recurrence_type === 'WEEKLY' ? '[1]' : recurrence_type === 'MONTHLY' ? '[5]' : null,
      assignment_type: 'ROLE',
      assigned_role_id: roleIds[role],
      start_date: demo.daysAgo(90),
      created_at: demo.at(demo.daysAgo(90), '12:00'),
    });
    // Weekly and monthly tasks end here, with a template and no instances.
    if (recurrence_type !== 'DAILY') continue;
    const user = accounts[`${ownerOf[role]}@animo.example`];
    // From 14 days ago up to and including today.
    for (let ago = 14; ago >= 0; ago--) {
      const scheduled_date = demo.daysAgo(ago);
      // Today's tasks are always left pending, so there is work to tick off; earlier ones are done
      // with a chance of 0.85.
      const isDone = scheduled_date < today && random.chance(0.85);
      // A finished task was completed between 10:00 and 21:00 of its own day, by the user it was
      // assigned to.
      demo.add(taskInstances, {
        template_id,
        title,
        priority,
        color,
        scheduled_date,
        assigned_user_id: user,
        status: isDone ? 'COMPLETED' : 'PENDING',
        completed_at: isDone ? demo.at(scheduled_date, random.int(600, 1260)) : null,
        completed_by_user_id: isDone ? user : null,
        created_at: demo.at(scheduled_date, '00:00'),
      });
    }
  }
}
