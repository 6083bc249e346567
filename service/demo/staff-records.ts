/** What completes the staff's records: whom to call, who has left, and the trainers' links to the member app. */
import { employeePositions, employees, employeeSalaries } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { acceptInvitation, inviteToApp, revokeAppLink } from '../books/app-links';
import type { RowOf } from '../core/rows';
import { appNameOf } from './app-links';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { People } from './people';

const OWNER = 'direccion@animo.example';

/** The owner takes no salary. The row says so: without one the desk would show a hidden salary, and hide every sum with it. */
function addOwner(demo: DemoBuilder, { accounts, branchIds }: Essentials): void {
  // Six years of 365 days, so 2,190 days ago.
  const created_at = demo.at(demo.daysAgo(6 * 365), '10:00');
  const position = { name: 'Dirección', department: 'Administración' };
  // The position is added while this object is being built, so its row exists, and its id is
  // known, before the employee's row is written.
  const employee_id = demo.add(employees, {
    user_id: accounts[OWNER],
    position: position.name,
    position_id: demo.add(employeePositions, {
      key: 'direccion',
      name: position.name,
      default_department: position.department,
      role_key: 'gym_admin',
      sort_order: 10,
      created_at,
    }),
    department: position.department,
    start_date: created_at.slice(0, 10),
    branch_id: branchIds.centro,
    created_at,
  });
  demo.add(employeeSalaries, { branch_id: branchIds.centro, employee_id, monthly_salary: null, created_at });
}

/** Their position is no longer offered. */
function addFormerEmployee(demo: DemoBuilder, { branchIds }: Essentials, people: People): void {
  // Started 760 days ago and left 46 days ago, so they worked for 714 days.
  const [started, left] = [demo.daysAgo(760), demo.daysAgo(46)];
  const created_at = demo.at(started, '09:00');
  // Shared by the employee and the salary. Both rows were last changed at the moment of leaving.
  const common = { branch_id: branchIds.centro, created_at, updated_at: demo.at(left, '18:00') };
  const { id: user_id } = people.add({
    branchId: branchIds.centro,
    createdAt: created_at,
    isStaff: true,
    minAge: 21,
    maxAge: 40,
  });
  // Both the employee and the position are inactive. The end date is the same day as updated_at.
  const employee_id = demo.add(employees, {
    ...common,
    user_id,
    position: 'Promotor',
    position_id: demo.add(employeePositions, {
      key: 'promotor',
      name: 'Promotor',
      default_department: 'Ventas',
      sort_order: 11,
      is_active: false,
      created_at,
    }),
    department: 'Ventas',
    start_date: started,
    end_date: left,
    is_active: false,
  });
  demo.add(employeeSalaries, { ...common, employee_id, monthly_salary: 8400 });
}

/**
 * Reads the employees back from the table, so it also covers the owner and the former employee, if
 * they have been added by then.
 */
function addContacts(demo: DemoBuilder, people: People): void {
  const { random, store } = demo;
  // A fixed order matters: each row uses up random draws, and another order would give people
  // other birthdays and contacts.
  const staff = store.all<RowOf<typeof employees>>('SELECT * FROM "EMPLOYEES" ORDER BY rowid');
  for (const { id, user_id, created_at } of staff) {
    // Every employee needs a user that exists; otherwise the next line throws.
    const user = store.find(users, user_id!)!;
    // Accounts are created without what only a personal record needs.
    const birth_date = user.birth_date ?? demo.daysAgo(random.int(24 * 365, 48 * 365));
    // Saved before the chance below, so that everyone has a birth date, even those without a
    // contact. The time stamp is that of the user's creation, so the change doesn't look recent.
    if (!user.birth_date) store.update(users, user.id, { birth_date, updated_at: user.created_at });
    // About one in seven has no emergency contact.
    if (random.chance(0.15)) continue;
    // The difference of the years alone: 2025 and 1990 give 35.
    const age = Number(demo.today.slice(0, 4)) - Number(birth_date.slice(0, 4));
    // Keeps the first of two surnames: "García López" gives "García". A missing last name gives an
    // empty text.
    const [surname = ''] = (user.last_name ?? '').split(' ');
    store.update(employees, id, {
      emergency_contact_name: people.contactOf({ id, name: '', surname, gender: 'OTHER', age }).name,
      emergency_contact_phone: demo.phone(),
      updated_at: created_at,
    });
  }
}

/** One for each state that a link can have; the others were never invited. */
const LINKS = ['linked', 'linked', 'invited', 'revoked'] as const;

/**
 * Gives the first trainers the states in LINKS, by position, then lets some linked members have
 * one of the linked trainers in _app_advice.
 */
function linkTrainers(demo: DemoBuilder): void {
  const { random, store } = demo;
  // Ordered by row, so that the same trainers get the same states each time.
  const trainers = store.all<{ id: string; email: string }>(
    `SELECT e.id, u.email FROM "EMPLOYEES" e JOIN "USERS" u ON u.id = e.user_id WHERE e.is_trainer = 1 ORDER BY e.rowid`,
  );
  // Collects the ids of the linked trainers only. With fewer trainers than states, the states left
  // over are skipped.
  const linked = LINKS.flatMap((state, at) => {
    const trainer = trainers[at];
    if (!trainer) return [];
    const { id, email } = trainer;
    // An invitation must come before its acceptance. Both are booked at one instant, 90 days ago;
    // the one still waiting was sent 2 days ago.
    demo.book('', demo.at(demo.daysAgo(state === 'invited' ? 2 : 90), '11:00'), (keeper) => {
      inviteToApp(keeper, id);
      if (state !== 'invited') acceptInvitation(keeper, id, appNameOf(email));
    });
    // Comes 81 days after the link was accepted, and must be booked after it.
    if (state === 'revoked') demo.book('', demo.at(demo.daysAgo(9), '11:00'), (keeper) => revokeAppLink(keeper, id));
    return state === 'linked' ? [id] : [];
  });
  // Keeps only active links whose member_id belongs to a row of members.
  const members = store.all<{ member_id: string }>(
    `SELECT member_id FROM _app_links WHERE status = 'active' AND member_id IN (SELECT id FROM members) ORDER BY member_id`,
  );
  // About one in 25 of them. The check for an empty list comes first, so that nothing is picked
  // from it.
  for (const { member_id } of members)
    if (linked.length > 0 && random.chance(0.04))
      store.run('INSERT INTO _app_advice VALUES (?, ?)', member_id, random.pick(linked));
}

/**
 * The order matters: addContacts reads the employees table, so both people must be in it before
 * that.
 */
export function completeStaffRecords(demo: DemoBuilder, gym: Essentials, people: People): void {
  addOwner(demo, gym);
  addFormerEmployee(demo, gym, people);
  addContacts(demo, people);
  linkTrainers(demo);
}
