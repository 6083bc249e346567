/** The staff: positions, weekly schedules and wages. The people behind the demo's accounts are among them. */
import { WEEKDAYS } from '@main/powersync/tables/enums';
import {
  attendanceConfig,
  employeePositions,
  employees,
  employeeSalaries,
  employeeSchedules,
} from '@main/powersync/tables/staff.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { BranchKey, Turn } from './opening-hours';
import type { People } from './people';

/**
 * The order gives sort_order, from 0 to 5. For fromCash only its presence counts, not its value: a
 * position with "fromCash: false" would still be payable from cash.
 */
const POSITIONS = [
  { key: 'gerente', name: 'Gerente', department: 'Administración', role: 'branch_manager', salary: 21_500 },
  { key: 'cajero', name: 'Cajero', department: 'Recepción', role: 'cashier', salary: 10_800 },
  { key: 'recepcionista', name: 'Recepcionista', department: 'Recepción', role: 'receptionist', salary: 9_600 },
  { key: 'entrenador', name: 'Entrenador', department: 'Piso', role: 'trainer', salary: 11_400 },
  { key: 'limpieza', name: 'Limpieza', department: 'Servicios', role: null, salary: 8_900, fromCash: true },
  { key: 'mantenimiento', name: 'Mantenimiento', department: 'Servicios', role: null, salary: 9_800, fromCash: true },
] as const;

/**
 * Taken from the list above, so a key in STAFF that no position has doesn't compile.
 */
type PositionKey = (typeof POSITIONS)[number]['key'];

/** Those with an e-mail are the demo's accounts; the others can't sign in. */
const STAFF: readonly [position: PositionKey, branch: BranchKey, turn: Turn, email?: string][] = [
  ['gerente', 'centro', 'morning', 'gerencia@animo.example'],
  ['cajero', 'centro', 'morning', 'caja@animo.example'],
  ['cajero', 'centro', 'evening'],
  ['cajero', 'centro', 'night'],
  ['recepcionista', 'centro', 'morning', 'recepcion@animo.example'],
  ['recepcionista', 'centro', 'evening'],
  ['entrenador', 'centro', 'morning', 'entrenador@animo.example'],
  ['entrenador', 'centro', 'evening'],
  ['entrenador', 'centro', 'evening'],
  ['limpieza', 'centro', 'morning'],
  ['limpieza', 'centro', 'evening'],
  ['mantenimiento', 'centro', 'morning'],
  ['cajero', 'juriquilla', 'morning', 'juriquilla@animo.example'],
  ['cajero', 'juriquilla', 'evening'],
  ['entrenador', 'juriquilla', 'morning'],
  ['entrenador', 'juriquilla', 'evening'],
  ['limpieza', 'juriquilla', 'morning'],
];

/**
 * Three turns of eight hours that cover the whole day. The night turn ends on the following
 * morning, so its end is smaller than its start.
 */
const HOURS: Record<Turn, { start_time: string; end_time: string }> = {
  morning: { start_time: '06:00', end_time: '14:00' },
  evening: { start_time: '14:00', end_time: '22:00' },
  night: { start_time: '22:00', end_time: '06:00' },
};

/** User ids of the people who work the till. */
export interface Cashiers {
  manager: string;
  /**
   * Throws if STAFF has no cashier for that branch and turn, such as a night at Juriquilla.
   */
  of(branch: BranchKey, turn: Turn): string;
}

export interface Staff {
  /** User ids of the trainers. */
  trainers: { userId: string; branch: BranchKey }[];
}

/**
 * Adds the positions first, then for each entry of STAFF a user if needed, the employee, the
 * salary and one schedule row per working day. It must add the first employees of all, since
 * readCashiers finds people by their row.
 */
export function addStaff(demo: DemoBuilder, { branchIds, accounts }: Essentials, people: People): Staff {
  const { random } = demo;
  demo.add(attendanceConfig, { tolerance_minutes_late: 10, auto_clock_out_after_hours: 12 });
  // Keeps the id of each position by its key, for the employees added below.
  const positionIds = new Map(
    POSITIONS.map((position, sort_order) => [
      position.key,
      demo.add(employeePositions, {
        key: position.key,
        name: position.name,
        default_department: position.department,
        role_key: position.role,
        sort_order,
        payable_from_cash: 'fromCash' in position,
      }),
    ]),
  );

  // Adds the employees in the order of STAFF. Sorting or filtering here would make readCashiers
  // return the wrong people.
  const team = STAFF.map(([key, branch, turn, email], index) => {
    const position = POSITIONS.find((one) => one.key === key)!;
    const started = demo.daysAgo(random.int(120, 1500));
    const branch_id = branchIds[branch];
    const created_at = demo.at(started, '09:00');
    // An entry with an e-mail uses the account that already exists, which must be in accounts. The
    // others get a new user, created on the day they started.
    const userId = email
      ? accounts[email]!
      : people.add({ branchId: branch_id, createdAt: created_at, isStaff: true, minAge: 21, maxAge: 55 }).id;
    // Rises in steps of 150 from the position's base: a cashier who draws 3 earns 10,800 + 450 =
    // 11,250.
    const salary = position.salary + random.int(0, 8) * 150;
    const id = demo.add(employees, {
      user_id: userId,
      position: position.name,
      position_id: positionIds.get(key),
      department: position.department,
      start_date: started,
      branch_id,
      is_trainer: key === 'entrenador',
      created_at,
    });
    demo.add(employeeSalaries, { branch_id, employee_id: id, monthly_salary: salary, created_at });
    // One of the first five entries of WEEKDAYS. As long as those are Monday to Friday, it can't
    // fall on the weekend day below, and five working days remain.
    const dayOff = random.pick(WEEKDAYS.slice(0, 5));
    // Centro never closes, so half of its people have their weekend day on a Saturday.
    const weekendOff = branch === 'centro' && index % 2 === 0 ? 'SATURDAY' : 'SUNDAY';
    const workDays = WEEKDAYS.filter((weekday) => weekday !== dayOff && weekday !== weekendOff);
    for (const day_of_week of workDays)
      demo.add(employeeSchedules, {
        employee_id: id,
        branch_id,
        day_of_week,
        ...HOURS[turn],
        break_minutes: 30,
        created_at,
      });
    return { id, userId, key, branch };
  });

  return {
    trainers: team.filter(({ key }) => key === 'entrenador').map(({ userId, branch }) => ({ userId, branch })),
  };
}

/**
 * Reads the ids from the store instead of taking them from addStaff, so it also works with a store
 * that was filled earlier.
 */
export function readCashiers({ store }: DemoBuilder): Cashiers {
  // The generated staff are the table's first rows, in the order of STAFF, whatever has been edited since.
  const userIds = store.all<{ user_id: string }>(`SELECT user_id FROM "${employees.name}" ORDER BY rowid`);
  // The index is that of STAFF. Without such a row this throws.
  const userOf = (index: number) => userIds[index]!.user_id;
  return {
    manager: userOf(0),
    // The position in STAFF is the row's position in the table: the night cashier of Centro is at
    // 3, and the evening one of Juriquilla at 13.
    of: (branch, turn) => userOf(STAFF.findIndex((one) => one[0] === 'cajero' && one[1] === branch && one[2] === turn)),
  };
}
