/** The staff: positions, week plans, clock-ins and wages. Whoever has a demo account works here too. */
import { WEEKDAYS } from '@main/powersync/tables/enums';
import {
  attendanceConfig,
  cashPayableEmployees,
  employeeAttendance,
  employeePayments,
  employeePositions,
  employees,
  employeeSalaries,
  employeeSchedules,
} from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { People } from './people';
import { openingHours, type BranchKey, type Cashiers } from './till';

const POSITIONS = [
  { key: 'gerente', name: 'Gerente', department: 'Administración', role: 'branch_manager', salary: 21_500 },
  { key: 'cajero', name: 'Cajero', department: 'Recepción', role: 'cashier', salary: 10_800 },
  { key: 'recepcionista', name: 'Recepcionista', department: 'Recepción', role: 'receptionist', salary: 9_600 },
  { key: 'entrenador', name: 'Entrenador', department: 'Piso', role: 'trainer', salary: 11_400 },
  { key: 'limpieza', name: 'Limpieza', department: 'Servicios', role: null, salary: 8_900, fromCash: true },
  { key: 'mantenimiento', name: 'Mantenimiento', department: 'Servicios', role: null, salary: 9_800, fromCash: true },
] as const;

type PositionKey = (typeof POSITIONS)[number]['key'];
type Turn = 'morning' | 'evening';

/** An e-mail names a demo account; the others are people without one. */
const STAFF: readonly [position: PositionKey, branch: BranchKey, turn: Turn, email?: string][] = [
  ['gerente', 'centro', 'morning', 'gerencia@animo.example'],
  ['cajero', 'centro', 'morning', 'caja@animo.example'],
  ['cajero', 'centro', 'evening'],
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

const HOURS: Record<Turn, { start_time: string; end_time: string }> = {
  morning: { start_time: '06:00', end_time: '14:00' },
  evening: { start_time: '14:00', end_time: '22:00' },
};

const ATTENDANCE_DAYS = 45;

export interface Staff {
  cashiers: Cashiers;
  /** User ids of the trainers. */
  trainers: { userId: string; branch: BranchKey }[];
  /** Ids in EMPLOYEES. */
  managerId: string;
}

export function addStaff(demo: DemoBuilder, { branchIds, accounts }: Essentials, people: People): Staff {
  const { random } = demo;
  demo.add(attendanceConfig, { tolerance_minutes_late: 10, auto_clock_out_after_hours: 12 });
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

  const team = STAFF.map(([key, branch, turn, email]) => {
    const position = POSITIONS.find((one) => one.key === key)!;
    const started = demo.daysAgo(random.int(120, 1500));
    const branch_id = branchIds[branch];
    const created_at = demo.at(started, '09:00');
    const userId = email
      ? accounts[email]!
      : people.add({ branchId: branch_id, createdAt: created_at, isStaff: true, minAge: 21, maxAge: 55 }).id;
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
    const dayOff = random.pick(WEEKDAYS.slice(0, 5));
    const workDays = WEEKDAYS.filter((weekday) => weekday !== dayOff && weekday !== 'SUNDAY');
    for (const day_of_week of workDays)
      demo.add(employeeSchedules, {
        employee_id: id,
        branch_id,
        day_of_week,
        ...HOURS[turn],
        break_minutes: 30,
        created_at,
      });
    addAttendance(demo, { id, branch, branch_id }, workDays, turn);
    const lastPeriodEnd = addWages(demo, id, branch_id, salary);
    if ('fromCash' in position) {
      const { name, last_name } = demo.store.find(users, userId)!;
      demo.add(cashPayableEmployees, {
        id,
        branch_id,
        full_name: `${name} ${last_name}`,
        position_name: position.name,
        monthly_salary: salary,
        hire_date: started,
        last_period_end: lastPeriodEnd,
        last_period_status: 'PAID',
        recent_cash_periods: '[]',
      });
    }
    return { id, userId, key, branch, turn };
  });

  const cashier = (branch: BranchKey, turn: Turn) =>
    team.find((one) => one.key === 'cajero' && one.branch === branch && one.turn === turn)!.userId;
  return {
    cashiers: {
      centro: [cashier('centro', 'morning'), cashier('centro', 'evening')],
      juriquilla: [cashier('juriquilla', 'morning'), cashier('juriquilla', 'evening')],
    },
    trainers: team.filter(({ key }) => key === 'entrenador').map(({ userId, branch }) => ({ userId, branch })),
    managerId: team[0]!.id,
  };
}

function addAttendance(
  demo: DemoBuilder,
  { id: employee_id, branch, branch_id }: { id: string; branch: BranchKey; branch_id: string },
  workDays: readonly string[],
  turn: Turn,
) {
  const { random } = demo;
  const start = turn === 'morning' ? 360 : 840;
  for (let ago = ATTENDANCE_DAYS; ago >= 0; ago--) {
    const work_date = demo.daysAgo(ago);
    const weekday = WEEKDAYS[(new Date(`${work_date}T12:00:00Z`).getUTCDay() + 6) % 7]!;
    if (!workDays.includes(weekday) || !openingHours(branch, work_date) || random.chance(0.03)) continue;
    const minutes_late = random.weighted([
      [0, 7],
      [random.int(1, 9), 4],
      [random.int(12, 40), 1],
    ]);
    const clock_in = demo.at(work_date, start + minutes_late - (minutes_late === 0 ? random.int(0, 8) : 0));
    const worked = 480 + random.int(-6, 14) - minutes_late;
    const clock_out = demo.at(work_date, start + minutes_late + worked);
    if (!demo.isPast(clock_in)) continue;
    const isOver = demo.isPast(clock_out);
    demo.add(employeeAttendance, {
      employee_id,
      branch_id,
      work_date,
      clock_in,
      clock_out: isOver ? clock_out : null,
      minutes_late,
      minutes_worked: isOver ? worked : null,
      status: minutes_late > 10 ? 'LATE' : 'PRESENT',
      created_at: clock_in,
    });
  }
}

/** Paid twice a month, on the 15th and on the last day. Answers the last day that is paid. */
function addWages(demo: DemoBuilder, employee_id: string, branch_id: string, salary: number): string {
  const days = Array.from({ length: 100 }, (_, ago) => demo.daysAgo(100 - ago));
  let period_start = '';
  let lastPaid = '';
  days.forEach((day, at) => {
    if (day.endsWith('-01') || day.endsWith('-16')) period_start = day;
    if (!period_start || !(day.endsWith('-15') || days[at + 1]?.endsWith('-01'))) return;
    const half = salary / 2;
    const paid_at = demo.at(day, '17:30');
    demo.add(employeePayments, {
      employee_id,
      branch_id,
      period_start,
      period_end: day,
      base_amount: half,
      net_amount: half,
      paid_amount: 0,
      status: 'PAID',
      source: 'PAYROLL',
      payment_method: 'TRANSFER',
      paid_at,
      created_at: paid_at,
    });
    lastPaid = day;
  });
  return lastPaid;
}
