/*
 * Drives the staff page in a real browser through its visible Spanish texts and checks both what
 * the screen says and what was sent. Most tests start from the shared `rows` and replace single
 * tables by spreading them. Where requests or terminals matter, a fake server or bridge is
 * installed before the page opens, and the recorded writes are examined afterwards. Some tests
 * swap an answer halfway, to play a request that fails first and succeeds when repeated.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { formatShortDate } from '@/common/rules/payroll/wage-rules';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import {
  button,
  discardChanges,
  expectNoText,
  expectText,
  field,
  openTab,
  press,
} from '@/common/testing/screen-actions';
import { EmployeesListPage } from './employee-list-page';

/**
 * Ana is the complete case, with a salary and a Monday schedule. Beto has neither, and his
 * position is inactive but payable from the drawer. Several tests rest on these gaps, so filling
 * them in here would change what they prove.
 */
const rows = {
  users: [
    { id: 'ana', name: 'Ana', last_name: 'Ruiz', email: 'ana@x.mx' },
    { id: 'beto', name: 'Beto', last_name: 'Soto', email: 'beto@x.mx' },
  ],
  employeePositions: [
    { id: 'p1', name: 'Cajero', default_department: 'Ventas', role_key: 'cashier', sort_order: 1 },
    { id: 'p2', name: 'Promotor', is_active: false, payable_from_cash: true, sort_order: 2 },
  ],
  roles: [
    { id: 'r1', key: 'cashier', name: 'Cajero' },
    { id: 'r2', key: 'member', name: 'Socio' },
  ],
  employees: [
    { id: 'e1', user_id: 'ana', position: 'Cajero', position_id: 'p1', start_date: '2025-01-02', branch_id: 'b1' },
    { id: 'e2', user_id: 'beto', position: 'Promotor', position_id: 'p2', start_date: '2025-01-02', branch_id: 'b1' },
  ],
  employeeSalaries: [{ employee_id: 'e1', monthly_salary: 12_000 }],
  employeeSchedules: [{ employee_id: 'e1', day_of_week: 'MONDAY', start_time: '09:00', end_time: '15:00' }],
} satisfies ScreenOptions['rows'];

/**
 * `options` is spread last, so a test that passes `rows` replaces the whole set. That is why tests
 * spread the shared rows into their own.
 */
const open = (options: ScreenOptions = {}) => renderScreen(<EmployeesListPage />, { rows, ...options });

/**
 * The name is used as a pattern and found anywhere in the row's accessible name, so it must not
 * occur in another row's text.
 */
const rowOf = (name: string) => page.getByRole('row', { name: new RegExp(name) });

async function choose(name: string, entry: string) {
  await rowOf(name).getByRole('button', { name: 'Abrir menu' }).click();
  await press(page.getByRole('menuitem', { name: entry }));
}

test('salaries: a missing row is a hidden one, and who sees none can neither sort nor filter by them', async () => {
  // Kept so that the first page can be taken down before the second opens; with both mounted, the
  // locators would find two tables.
  const { unmount } = await open();
  await expect.element(rowOf('Ana')).toHaveTextContent('$12,000');
  await expect.element(rowOf('Beto').getByLabelText('Sueldo oculto')).toBeVisible();
  await expect.element(button('Filtrar Salario')).toBeVisible();
  await openTab('Estadísticas');
  // The one hidden salary is Beto's, who has no row in `employeeSalaries`.
  await expectText('No puedes ver el sueldo de 1 empleado(s) activo(s)');
  await unmount();

  // The same rows with fewer grants: Ana's salary is still in the data, so only the permission can
  // explain why it no longer shows.
  await open({ grants: { hr: 'on', 'hr.employees': 'on' } });
  await expect.element(rowOf('Ana')).not.toHaveTextContent('12,000');
  expect(button('Filtrar Salario').query()).toBeNull();
});

test('deactivating takes the fingerprint off the terminals, and says when one of them kept it', async () => {
  const requests = installFakeServer({ 'PATCH /employees/e1/deactivate': () => ({ id: 'e1' }) });
  // The call as a whole succeeds, yet one of the two terminals failed. The page has to go by the
  // counts in the summary, because `success` alone would hide the fingerprint that stayed behind.
  const removeMemberFromDevices = vi.fn(async () => ({
    success: true,
    data: { summary: { totalDevices: 2, successCount: 1, failedCount: 1, results: [] } },
  }));
  installFakeBridge({ accessControl: { removeMemberFromDevices } });
  // A device number without a paid or paused membership is the case in which the dialog announces
  // the deletion.
  await open({ rows: { ...rows, members: [{ id: 'm1', user_id: 'ana', device_employee_no: '7' }] } });
  await choose('Ana', 'Desactivar');
  await expectText('Se borrará su huella del torniquete.');
  await button('Desactivar').click();
  await expectText(/no se pudo borrar su huella del terminal/);
  expect(removeMemberFromDevices).toHaveBeenCalledExactlyOnceWith('m1');
  // The deactivation is the only write to the server; the fingerprint goes through the bridge.
  expect(writesOf(requests)).toHaveLength(1);
});

test('deactivating names what is unpaid, and says so when that is hidden', async () => {
  // Yesterday by the gym's calendar, so that the shift is over whatever the time zone of the
  // machine running the test.
  const day = addDaysToDay(todayInZone('America/Mexico_City'), -1);
  await open({
    rows: {
      ...rows,
      attendanceConfig: [{ id: 'rules', gym_id: 'g1', holiday_multiplier: 1 }],
      employeeSalaries: [{ employee_id: 'e1', monthly_salary: 17_600 }],
      employeeSchedules: [],
      employeeAttendance: [
        { employee_id: 'e1', work_date: day, clock_in: `${day}T15:00:00Z`, minutes_worked: 90, status: 'PRESENT' },
      ],
    },
  });
  await choose('Ana', 'Desactivar');
  // Ninety minutes are 1.5 hours, and $150.00 for them means $100 an hour, which is the monthly
  // 17,600 spread over 176 hours. The holiday multiplier of 1 keeps the sum the same if yesterday
  // happens to be a holiday.
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(/Sueldo sin pagar \$150\.00Trabajó/);
  await button('Cancelar').click();
  // Beto has no salary row, so the dialog must say that his pay is hidden instead of suggesting
  // that nothing is owed.
  await choose('Beto', 'Desactivar');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('No puedes ver sus pagos.');
});

test('corrections that only the drawer can pay are named before the employee or the position leaves its list', async () => {
  const today = todayInZone('America/Mexico_City');
  // The payout below covers both days and ends on `day`, so the attendance of `day` falls inside a
  // period already paid.
  const [start, day] = [addDaysToDay(today, -5), addDaysToDay(today, -4)];
  // The rules are stored with the payout as `pay_rules`, together with its hourly rate, so the
  // correction can be worked out by the terms of that payment.
  const rules = {
    holidayMultiplier: 1,
    lateToleranceMinutes: 15,
    minimumLateDeduction: 50,
    absentToleranceMinutes: 60,
  };
  await open({
    rows: {
      ...rows,
      employeePositions: [...rows.employeePositions, { id: 'p3', name: 'Limpieza', payable_from_cash: true }],
      employeeSalaries: [{ employee_id: 'e2', monthly_salary: 17_600 }],
      // Closed after the wage was paid, which counted no hours.
      employeeAttendance: [
        { employee_id: 'e2', work_date: day, clock_in: `${day}T15:00:00Z`, minutes_worked: 90, status: 'PRESENT' },
      ],
      cashPayrollPayouts: [
        {
          id: '11111111-1111-4111-8111-111111111111',
          employee_id: 'e2',
          period_start: start,
          period_end: day,
          hourly_rate: 100,
          pay_rules: { ...rules, horarios: [] },
          day_basis: [],
        },
      ],
    },
  });
  // The payout has an empty `day_basis`, so it paid nothing for `day`. The whole shift is now due:
  // 1.5 hours at the stored rate of 100 gives +$150.00.
  const correction = `${formatShortDate(day)} +$150.00`;
  await choose('Beto', 'Desactivar');
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent(`Correcciones de días ya pagados: ${correction}`);
  // A day within a paid period must turn up as a correction only; listed as unpaid wages too, it
  // would count twice.
  await expect.element(question).not.toHaveTextContent('Sueldo sin pagar');
  await button('Cancelar').click();

  await choose('Beto', 'Editar información');
  // "Cajero" isn't payable from the drawer, so moving Beto there would strand the correction and
  // the form names it. "Limpieza" is payable, so the notice must go away again when it is chosen
  // next.
  for (const [position, isLost] of [
    ['Cajero', true],
    ['Limpieza', false],
  ] as const) {
    await field('Puesto *').click();
    await page.getByRole('option', { name: position }).click();
    // Polled because the notice comes and goes with a later render. Comparing with `isLost` lets
    // one line check both its presence and its absence.
    await expect.poll(() => page.getByRole('dialog').getByText(correction).query() !== null).toBe(isLost);
  }
  await discardChanges();

  // The other way to lose the correction: the employee stays, but the position itself stops being
  // payable from the drawer. The dialog then has to name whom it concerns.
  await openTab('Puestos');
  await button('Editar Promotor').click();
  await page.getByRole('checkbox', { name: 'Se le puede pagar sueldo desde caja' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent(`Beto Soto: ${correction}`);
});

test('the department that a position brought goes with it, the stored one stays', async () => {
  // Ana gets a stored department while Beto has none, which is the difference under test.
  // "Limpieza" has no default department, so it can only take back what an earlier position
  // brought.
  const employees = rows.employees.map((one) => (one.id === 'e1' ? { ...one, department: 'Nutrición' } : one));
  const positions = [...rows.employeePositions, { id: 'p3', name: 'Limpieza' }];
  await open({ rows: { ...rows, employees, employeePositions: positions } });
  // Each pair holds the department expected after "Cajero" and then after "Limpieza". Beto's field
  // is empty, so "Ventas" is proposed and remembered, and the empty proposal that follows clears
  // it. Ana's "Nutrición" was never proposed, so neither position touches it.
  for (const [name, departments] of [
    ['Ana', ['Nutrición', 'Nutrición']],
    ['Beto', ['Ventas', 'Seleccionar departamento']],
  ] as const) {
    await choose(name, 'Editar información');
    for (const [at, position] of ['Cajero', 'Limpieza'].entries()) {
      await field('Puesto *').click();
      await page.getByRole('option', { name: position }).click();
      await expect.element(field('Departamento')).toHaveTextContent(departments[at]!);
    }
    await discardChanges();
    // The next round opens another row's menu, which must not happen while this dialog is still
    // closing.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
});

// Each case gives the state of the membership, the state of the account and the message after
// deactivating. The last two show that a pause on either side is enough to keep the fingerprint
// without opening the turnstile.
test.each([
  ['ACTIVE', 'ACTIVE', /mantiene una membresía de pago vigente hasta el 01\/01\/2999/],
  ['FROZEN', 'ACTIVE', /no lo abre mientras su membresía esté congelada/],
  ['ACTIVE', 'SUSPENDED', /no lo abre mientras su membresía esté suspendida/],
] as const)('whoever keeps an %s membership, in an %s account, keeps the fingerprint', async (plan, status, told) => {
  installFakeServer({ 'PATCH /employees/e1/deactivate': () => ({ id: 'e1' }) });
  const removeMemberFromDevices = vi.fn();
  installFakeBridge({ accessControl: { removeMemberFromDevices } });
  // `status` belongs to the account and `membership_status` to the plan, in the opposite order of
  // the case's values. The far expiry date keeps the membership from running out, so only the two
  // states decide.
  const membership = { status, membership_status: plan, membership_expiration_date: '2999-01-01' };
  await open({ rows: { ...rows, members: [{ user_id: 'ana', device_employee_no: '7', ...membership }] } });
  await choose('Ana', 'Desactivar');
  // The dialog has the same title for a paid and a paused membership; the message after confirming
  // is what tells the cases apart.
  await expectText('Su huella se conservará.');
  await button('Desactivar').click();
  await expectText(told);
  expect(removeMemberFromDevices).not.toHaveBeenCalled();
});

test('one day of a week is changed and the others go back as they were', async () => {
  // Answers with the slots it was sent, so the table afterwards shows what the page really
  // submitted.
  const requests = installFakeServer({
    'POST /employee-schedules/bulk-upsert': ({ body }) =>
      // The server adds the seconds.
      body.schedules.map((slot: { startTime: string; endTime: string }, index: number) => ({
        ...slot,
        id: String(index),
        startTime: `${slot.startTime}:00`,
        endTime: `${slot.endTime}:00`,
      })),
  });
  await open();
  await choose('Ana', 'Ver horario');
  await button('Editar horario de Martes').click();
  await expect.element(field('Hora de Entrada')).toHaveFocus();
  await field('Hora de Entrada').fill('22:00');
  await field('Hora de Salida').fill('22:00');
  // Equal hours are refused, while an earlier exit is read as the next morning: from 22:00 to
  // 06:00 is two hours up to midnight plus six, hence 8h 0m.
  await expectText('La hora de salida debe ser posterior a la de entrada');
  await field('Hora de Salida').fill('06:00');
  await expectText('Termina al día siguiente: 8h 0m.');
  await button('Guardar Cambios').click();
  // The cells' texts run together without spaces: 22:00, 06:00 and 8h 0m. The seconds that the
  // server added must not show.
  await expect.element(page.getByRole('row', { name: /^Martes/ })).toHaveTextContent('22:0006:008h 0m');
  // Monday goes along with its old hours although only Tuesday was edited. The lengths must match
  // too, so a slot for a day of rest would fail here.
  expect(writesOf(requests)[0]!.body.schedules).toMatchObject([
    { dayOfWeek: 'MONDAY', startTime: '09:00', endTime: '15:00' },
    { dayOfWeek: 'TUESDAY', startTime: '22:00', endTime: '06:00' },
  ]);
});

/**
 * What the e-mail check answers for an account that exists but isn't staff. With "solo_socio",
 * `roleChoice` lets a role be chosen and also requires one.
 */
const account = (rolDeLaCuenta: string) => ({
  exists: true,
  isEmployee: false,
  rolDeLaCuenta,
  user: { id: 'eva', name: 'Eva', lastName: 'Luna', email: 'eva@x.mx' },
});

test('a member is hired with a role; after a lost answer the same request is repeated, and a failed week can be sent again', async () => {
  // Kept in a variable because entries are replaced during the test; the fake server then gives
  // the new answer to the next request.
  const answers = {
    'GET /users/check-email/eva%40x.mx': () => account('solo_socio'),
    'POST /employees/': lostAnswer as () => unknown,
    'POST /employee-schedules/bulk-upsert': (): unknown => refusal(500, 'down'),
  };
  const requests = installFakeServer(answers);
  await open({ path: '/employees' });
  await button('Nuevo Empleado').click();
  // A linked account keeps its own, so a short one must not stop the form.
  await page.getByLabelText('Contraseña inicial').fill('corta');
  await field('Correo Electrónico *').fill('eva@x.mx');
  await userEvent.tab();
  await button('Usar cuenta existente').click();
  await page.getByRole('combobox', { name: 'Puesto' }).click();
  await page.getByRole('option', { name: 'Cajero' }).click();
  // Department and role were not touched by the user: both come from "Cajero", whose `role_key`
  // leads to the role with the same key, `r1`.
  await expect.element(page.getByRole('combobox', { name: 'Departamento' })).toHaveTextContent('Ventas');
  await expect.element(page.getByRole('combobox', { name: 'Rol' })).toHaveTextContent('Cajero');
  await field('Fecha de Inicio *').fill('2026-01-05');
  await field('Salario Mensual').fill('12,000');
  await button('Guardar Empleado').click();
  // After a lost answer nobody knows whether the employee was created, so the form has to stay
  // open and say so instead of reporting a plain failure.
  await expect.element(page.getByRole('dialog').getByText(/puede que el empleado sí se haya creado/)).toBeVisible();

  answers['POST /employees/'] = () => ({ id: 'e9' });
  await button('Guardar Empleado').click();
  await expectText('Empleado creado, pero fallaron los horarios');
  // The employee exists by now, so the form closes even though the week failed. Sending the week
  // again is left to the message with "Reintentar"; saving the form again would be a second
  // hiring.
  await expect.element(page.getByRole('dialog', { name: 'Añadir Nuevo Empleado' })).not.toBeInTheDocument();
  const [first, second] = writesOf(requests).filter(({ name }) => name === 'POST /employees/');
  // The same key marks the second request as a repetition, so a server that had already carried
  // out the first can avoid creating another employee.
  expect(second!.key).toBe(first!.key);
  expect(second!.body).toMatchObject({ userId: 'eva', roleId: 'r1', positionId: 'p1', monthlySalary: 12_000 });
  // A linked account already has its personal data, so the request names it by `userId` and leaves
  // these fields out.
  expect(second!.body).not.toHaveProperty('firstName');

  await press(button('Reintentar'));
  // The first retry fails as well and must offer another, so the week can be sent until it gets
  // through.
  await expectText('Empleado creado, pero fallaron los horarios');
  answers['POST /employee-schedules/bulk-upsert'] = () => [];
  await press(button('Reintentar'));
  await expectText('Horario guardado');
  const weeks = writesOf(requests).filter(({ name }) => name.includes('schedules'));
  // Comparing with the first one three times proves two things: there were exactly three attempts,
  // and each sent the same as the first.
  expect(weeks).toEqual([weeks[0], weeks[0], weeks[0]]);
});

test("the e-mail of a new account is not taken for somebody else's when its creation got no answer", async () => {
  // The e-mail is free at first. This answer changes later, as it would if the lost request had in
  // fact created the employee.
  const answers = {
    'GET /users/check-email/eva%40x.mx': (): object => ({ exists: false }),
    'POST /employees/': lostAnswer as () => unknown,
    'POST /employee-schedules/bulk-upsert': () => [],
  };
  const requests = installFakeServer(answers);
  await open({ path: '/employees' });
  await button('Nuevo Empleado').click();
  await button('Guardar Empleado').click();
  // Saving the empty form counts the errors and moves the focus. Four entries are enough to mend
  // the five fields, because the position brings the role with it.
  await expectText('Hay 5 campos por corregir');
  await expect.element(field('Correo Electrónico *')).toHaveFocus();
  await field('Nombre *').fill('Eva');
  await field('Correo Electrónico *').fill('eva@x.mx');
  await page.getByRole('combobox', { name: 'Puesto' }).click();
  await page.getByRole('option', { name: 'Cajero' }).click();
  // The position brought the role.
  await expectNoText('Debes seleccionar un rol para el empleado.');
  await field('Fecha de Inicio *').fill('2026-01-05');
  await button('Guardar Empleado').click();
  await expect.element(page.getByRole('dialog').getByText(/puede que el empleado sí se haya creado/)).toBeVisible();

  // From here on the address belongs to an employee, namely the one whose creation got no answer.
  // Taking that for a conflict would block the very repetition that settles the matter.
  answers['GET /users/check-email/eva%40x.mx'] = () => ({ exists: true, isEmployee: true });
  answers['POST /employees/'] = () => ({ id: 'e9' });
  await button('Guardar Empleado').click();
  await expectText('Empleado creado correctamente');
  // The e-mail checks are reads and don't appear here, so the three writes are the lost creation,
  // its repetition and the week.
  const [first, second, week] = writesOf(requests);
  expect(second).toMatchObject({ key: first!.key, body: first!.body });
  // Nobody touched the schedule, so these five slots are the week that a new employee starts with.
  // It is filed under the id from the repeated request's answer.
  expect(week!.body).toMatchObject({ employeeId: 'e9', schedules: { length: 5 } });
});

test('positions: who may not edit wages never sends who is paid from the drawer', async () => {
  const requests = installFakeServer({ 'PATCH /employee-positions/p2': () => ({}) });
  // Editing positions is granted along with each level above it, but nothing that concerns wages,
  // which is what the checkbox depends on.
  const positions = ['hr', 'hr.employees', 'hr.employees.positions', 'hr.employees.positions.edit'] as const;
  await open({ grants: Object.fromEntries(positions.map((key) => [key, 'on'])) });
  await openTab('Puestos');
  await button('Editar Promotor').click();
  await expect.element(page.getByRole('checkbox', { name: /pagar sueldo desde caja/ })).toBeDisabled();
  await field('Nombre *').fill(' Anfitrión ');
  await button('Guardar').click();
  await expectText('Puesto actualizado');
  // Only the changed name is sent, without its outer spaces. Promotor is payable from the drawer,
  // and leaving that out of the body keeps this user from writing it, even with its present value.
  expect(writesOf(requests).map(({ body }) => body)).toEqual([{ name: 'Anfitrión' }]);
  await expectNoText('Editar Puesto');
});

test('in a gym without positions the form says where to create the first', async () => {
  await open({ path: '/employees', rows: { ...rows, employeePositions: [] } });
  await button('Nuevo Empleado').click();
  // Before anything is typed, which going there would lose.
  await expectText('Crea antes un puesto, en la pestaña Puestos');
  // The same advice has to appear inside the empty list, for whoever goes straight to the field.
  await page.getByRole('combobox', { name: 'Puesto' }).click();
  await expectText(/Crea el primero en la pestaña Puestos/);
});
