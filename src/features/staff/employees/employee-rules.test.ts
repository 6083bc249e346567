/*
 * Checks the rules behind the employee screens as plain functions, without rendering a component.
 * Raw rows go through the real mappers, mapEmployeeRow and normalizeSchedule, before they reach
 * the function under test, so a change in the mapping can fail these cases too. The four people
 * built at the top are shared by the list and the statistics tests, so altering one of them shifts
 * the expected values in both. The later tests make their own small inputs.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { normalizeSchedule } from '@/common/rules/payroll/schedules';
import type { AssignableRole } from '@/features/people/users/public/user-roles';
import { type Employee, mapEmployeeRow, summarizeEmployeeStats } from '@/features/staff/records/public/employee-record';
import { toScheduleUpserts } from '@/features/staff/records/public/employee-services';
import { type EmployeeListParams, selectEmployees } from '@/features/staff/records/public/select-employees';
import { salaryDistribution } from './charts/salary-distribution-chart';
import { employeeSeniority, staffRoleName } from './detail/employee-facts';
import { employeeFormSchema, newEmployeeForm, salaryChange } from './form/employee-form';
import { roleChoice } from './form/role-choice';
import { shiftLengthText, splitShiftDays, weekRowsOf, weekText } from './schedules/week-rows';

/**
 * The first name doubles as the id, so expected results can be read as names. The row is spread
 * last and can therefore override the defaults of an active person with a visible salary.
 */
const person = (name: string, last: string, row: object): Employee =>
  mapEmployeeRow({
    id: name,
    user_id: name,
    user_first_name: name,
    user_last_name: last,
    is_active: 1,
    salary_visible: 1,
    ...row,
  });

const ana = person('Ana', 'Núñez', { position: 'Nutrición', branch_id: 'b1', monthly_salary: 12_000 });
const beto = person('Beto', 'Ruiz', { position: 'Cajero', branch_id: 'b2', monthly_salary: null });
/**
 * The only inactive one: the 9000 shows up in the list's salary filter but not in the sums of the
 * statistics.
 */
const alvaro = person('Álvaro', 'Soto', { position: 'Cajero', is_active: 0, monthly_salary: 9000 });
/**
 * No amount is given here; the flag alone makes the salary count as hidden, unlike Beto's, which
 * is visible but missing.
 */
const hidden = person('Zoe', 'Paz', { position: 'Gerente', salary_visible: 0 });
const all = [ana, beto, alvaro, hidden];

// Each row holds a title, the list parameters and the ids expected back, in order. In the last
// one, four people at three a page leave one for page 2, and the unsupported sort key keeps the
// order of the input.
test.each<[string, EmployeeListParams, string[]]>([
  ['an accent is not needed in a position', { globalFilter: 'nutricion' }, ['Ana']],
  ['nor in a name', { globalFilter: 'nunez ana' }, ['Ana']],
  ['both states are no filter', { filters: { isActive: ['true', 'false'] } }, ['Ana', 'Beto', 'Álvaro', 'Zoe']],
  ['one state', { filters: { isActive: ['false'] } }, ['Álvaro']],
  ['positions and branches', { filters: { position: ['Cajero', 'Gerente'], branch: ['b2'] } }, ['Beto']],
  ['a salary range includes its ends', { filters: { monthlySalary: ['9000', ''] } }, ['Ana', 'Álvaro']],
  ['names in Spanish order', { sorting: [{ id: 'user.name', desc: false }] }, ['Álvaro', 'Ana', 'Beto', 'Zoe']],
  [
    'missing and hidden salaries come last',
    { sorting: [{ id: 'monthlySalary', desc: true }] },
    ['Ana', 'Álvaro', 'Beto', 'Zoe'],
  ],
  ['another order leaves the newest first', { sorting: [{ id: 'email', desc: true }], page: 2, pageSize: 3 }, ['Zoe']],
])('the list: %s', (_what, params, names) => {
  expect(selectEmployees(all, params).employees.map(({ id }) => id)).toEqual(names);
});

// Only active people enter the amounts: Ana's 12,000 and Beto's missing salary make 12,000 over
// two people, hence 6000. Álvaro's 9000 stays out although he is part of the total of 3.
test('one hidden salary hides the sum and the average; a missing one counts nothing', () => {
  expect(summarizeEmployeeStats([ana, beto, alvaro])).toMatchObject({
    total: 3,
    inactive: 1,
    totalSalary: 12_000,
    averageSalary: 6000,
    hiddenSalaries: 0,
  });
  // With Zoe added, a sum of the rest would be misleading, so both amounts turn into the mask. The
  // positions still count inactive people: Beto and Álvaro make the 2 of Cajero.
  expect(summarizeEmployeeStats(all)).toMatchObject({
    totalSalary: MASKED_AMOUNT,
    averageSalary: MASKED_AMOUNT,
    hiddenSalaries: 1,
    positionDistribution: [{ count: 1 }, { position: 'Cajero', count: 2 }, { count: 1 }],
  });
  // With nobody active the average is 0 and not the NaN of a division by zero.
  expect(summarizeEmployeeStats([alvaro])).toMatchObject({ totalSalary: 0, averageSalary: 0 });
});

test('a salary on a limit belongs to the upper range', () => {
  // 0 falls in the first range, 5000 already in the second, and 30,000 in the last, which makes 1,
  // 1, 0, 0, 0, 1. The null and the mask are counted apart and enter no range.
  const salaries = [0, 5000, 30_000, null, MASKED_AMOUNT].map((monthlySalary) => ({ monthlySalary }));
  const { buckets, missing, hidden: masked } = salaryDistribution(salaries);
  expect([buckets.map(({ count }) => count), missing, masked]).toEqual([[1, 1, 0, 0, 0, 1], 1, 1]);
});

// Null clears the salary, while undefined means there is nothing to send. '9,000.00' is the stored
// 9000 written differently, so the comparison has to be by amount and not by text.
test.each([
  ['12,000', 12_000],
  ['72.5', 72.5],
  ['', null],
  ['9000', undefined],
  ['9,000.00', undefined],
])('%j typed over a salary of 9000 sends %j', (typed, sent) => {
  expect(salaryChange(typed, [{ monthlySalary: '9000.00' }])).toBe(sent);
});

/**
 * The start time serves as the id, which keeps two slots of one day distinct. The extra fields
 * come last, so is_active can be switched off.
 */
const slot = (day_of_week: string, start_time: string, end_time: string, more: object = {}) =>
  normalizeSchedule({ id: start_time, day_of_week, start_time, end_time, is_active: 1, ...more });

test('a week goes back with what its slots hold, and without days of rest', () => {
  const week = weekRowsOf([
    slot('MONDAY', '22:00:00', '06:00:00', { break_minutes: 30, notes: 'Llaves', branch_id: 'b2' }),
    slot('SUNDAY', '09:00', '13:00', { is_active: 0 }),
  ]);
  // Monday sits at index 1. A shift that ends before it starts runs past midnight: 22:00 to 06:00
  // is 8 hours, with the 30 minutes of break not taken off.
  expect(shiftLengthText(week[1]!)).toBe('8h 0m');
  // The slot's own branch b2 wins over the b1 passed in, the seconds are dropped from the times,
  // and the inactive Sunday yields no entry.
  expect(toScheduleUpserts('e1', week, 'b1')).toEqual([
    {
      employeeId: 'e1',
      dayOfWeek: 'MONDAY',
      startTime: '22:00',
      endTime: '06:00',
      isActive: true,
      branchId: 'b2',
      breakMinutes: 30,
      notes: 'Llaves',
    },
  ]);
});

test('a day with two slots shows the earlier one and is named', () => {
  // The later slot is given first on purpose: the row must pick 08:00 by time, not by position in
  // the input.
  const week = weekRowsOf([slot('TUESDAY', '16:00', '20:00'), slot('TUESDAY', '08:00', '12:00')]);
  expect(week[2]).toMatchObject({ startTime: '08:00', slotCount: 2 });
  expect(splitShiftDays(week)).toEqual(['Martes']);
});

// Days are told from Monday on whatever their order in the input, as the second case shows. The
// whole week shrinks to its two ends, while separate days are listed.
test.each([
  ['MONDAY TUESDAY WEDNESDAY THURSDAY FRIDAY SATURDAY SUNDAY', 'lunes a domingo de 22:00 a 06:00'],
  ['SUNDAY SATURDAY', 'sábado y domingo de 22:00 a 06:00'],
  ['MONDAY WEDNESDAY FRIDAY', 'lunes, miércoles y viernes de 22:00 a 06:00'],
])('a week of %s is told as %j', (days, text) => {
  expect(weekText(weekRowsOf(days.split(' ').map((day) => slot(day, '22:00', '06:00'))))).toBe(text);
});

const roles = [
  { id: 'r1', key: 'member' },
  { id: 'r2', key: 'cashier' },
] as AssignableRole[];

// All cases pass r1 as the chosen role. It stands for a new account but comes out blank for a
// member, who still has to choose, and for staff, whose role can't be chosen here.
test.each([
  ['a new account', null, { isSelectable: true, isRequired: true, roleId: 'r1' }],
  ['a member', { rolDeLaCuenta: 'solo_socio' }, { isSelectable: true, isRequired: true, roleId: '' }],
  ['an account without a role', { rolDeLaCuenta: 'ninguno' }, { isSelectable: true, isRequired: false }],
  ['somebody of the staff', { rolDeLaCuenta: 'personal' }, { isSelectable: false, isRequired: false, roleId: '' }],
])('the role of %s', (_who, account, choice) => {
  expect(roleChoice(account, roles, 'r1')).toMatchObject(choice);
});

test('a year typed with two digits is refused', () => {
  // Both are well-formed days, so a check of the format alone would let them through.
  const days = { startDate: '0026-03-02', endDate: '0027-03-02' };
  const { error } = employeeFormSchema.safeParse({ ...newEmployeeForm('b1'), positionId: 'p1', ...days });
  expect(error?.issues.map(({ path }) => path[0])).toEqual(['startDate', 'endDate']);
});

// Half a day is added before dividing: from 2024-03-07 there are 730 days, and 730.5 / 365.25 is
// exactly 2, where 730 would give 1 year. A start in the future gives a negative count and ends as
// '< 1 mes'.
test.each([
  ['2026-03-10', '< 1 mes'],
  ['2026-02-04', '1 mes'],
  ['2025-12-07', '2 meses'],
  ['2025-01-31', '1 año'],
  ['2024-03-07', '2 años'],
  ['2026-04-01', '< 1 mes'],
  [null, 'N/A'],
])('whoever began on %s has been here for %s', (start, seniority) => {
  expect(employeeSeniority(start, '2026-03-07')).toBe(seniority);
});

test("the page names the staff role, and a member's only where there is no other", () => {
  // The member role is the primary one here, which shows that member roles are set aside before
  // the primary one is looked for.
  const member = { roleId: 'm', isPrimary: true, name: 'Socio' };
  const cashier = { roleId: 'c', isPrimary: false, name: 'Cajero' };
  expect(staffRoleName([member, cashier], ['m'])).toBe('Cajero');
  expect([staffRoleName([member], ['m']), staffRoleName([], ['m'])]).toEqual(['Socio', undefined]);
});
