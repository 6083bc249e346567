/** Employees for the tests of the payroll. */
import { randomUUID } from 'node:crypto';
import { employeePositions, employees, employeeSalaries } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { refreshCashPayable } from '../books/payroll';
import { Clock } from '../core/clock';
import type { Store } from '../core/store';
import type { SignedIn } from './rest-client';

interface StaffMember {
  name?: string;
  /** Of an existing user; otherwise a new person. */
  userId?: string;
  payableFromCash?: boolean;
  branchId?: string;
  isActive?: boolean;
}

/** An employee of the manager's gym and branch, with a salary. */
export function addEmployee(store: Store, boss: SignedIn, staff: StaffMember = {}) {
  // The default `userId` is new on every call, so the lookup below finds nobody and a person is
  // created. With the id of an existing user, `name` goes unused.
  const { name = 'Rosa', userId = randomUUID(), payableFromCash = true, isActive = true } = staff;
  const branch_id = staff.branchId ?? boss.branchId;
  const gym_id = store.find(users, boss.userId)!.gym_id!;
  // One transaction holds every insert and the refresh, so a failure in any of them leaves no
  // partial employee.
  return store.transaction(() => {
    if (!store.find(users, userId))
      store.insert(users, { id: userId, gym_id, branch_id, name, last_name: 'Luna', password_hash: '' });
    // A new key per call gives each employee a position of their own. `payableFromCash` for one
    // therefore doesn't change the position of another, though all are named alike.
    const key = randomUUID();
    const positionId = store.insert(employeePositions, {
      gym_id,
      key,
      name: 'Limpieza',
      payable_from_cash: payableFromCash,
    });
    const id = store.insert(employees, {
      gym_id,
      branch_id,
      user_id: userId,
      position: 'Limpieza',
      position_id: positionId,
      start_date: '2025-01-02',
      is_active: isActive,
    });
    store.insert(employeeSalaries, { gym_id, branch_id, employee_id: id, monthly_salary: 9000 });
    // Runs last, once the position, employee and salary rows exist, and acts for the boss's user
    // in the boss's gym.
    refreshCashPayable({ store, clock: new Clock(), session: { gymId: gym_id, userId: boss.userId } }, { id });
    return { id, userId, positionId };
  });
}
