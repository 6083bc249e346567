/*
 * Exercises the employee page in a browser against a local replica filled with rows and a fake
 * server that records requests. Each test installs its server answers first, then opens the page,
 * and changes the replica while the page is open to play the part of another desk. What counts is
 * the text on the screen and the bodies of the writes. The later tests on unpaid wages share one
 * set of rows with round numbers, so that the expected amounts can be worked out by hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addDaysToDay, todayInZone, weekdayOf } from '@/common/days/calendar-days';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import {
  button,
  discardChanges,
  expectNoText,
  expectText,
  field,
  openTab,
  retryRead,
} from '@/common/testing/screen-actions';
import { WEEKDAY_OPTIONS } from '@/features/staff/records/public/employee-services';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { EmployeeDetailPage } from './employee-detail-page';

/**
 * The smallest staff that fills the page. The schedule crosses midnight on purpose, and the
 * clock-in is UTC: 14:05 is shown as 08:05 at the gym.
 */
const rows = {
  users: [{ id: 'ana', name: 'Ana', last_name: 'Ruiz', email: 'ana@x.mx' }],
  employeePositions: [{ id: 'p1', name: 'Cajero' }],
  employees: [
    {
      id: 'e1',
      user_id: 'ana',
      position: 'Cajero',
      position_id: 'p1',
      start_date: '2025-01-02',
      branch_id: 'b1',
      department: 'Caja',
      work_phone: '4421112233',
      emergency_contact_phone: '4429998877',
    },
  ],
  employeeSalaries: [{ id: 's1', employee_id: 'e1', monthly_salary: 9000 }],
  employeeSchedules: [
    { employee_id: 'e1', day_of_week: 'MONDAY', start_time: '22:00', end_time: '06:00', break_minutes: 30 },
  ],
  employeeAttendance: [
    { employee_id: 'e1', work_date: '2026-03-09', clock_in: '2026-03-09T14:05:00Z', status: 'LATE', notes: 'Tráfico' },
  ],
} satisfies ScreenOptions['rows'];

/**
 * Answers to what the page asks by itself on opening. Tests spread them and add the requests they
 * are about.
 */
const linkAnswers = {
  'GET /employees/e1/nubo-link-status': (): unknown => refusal(404, 'no'),
  'GET /users/ana/roles': () => [{ roleId: 'r', isPrimary: true, name: 'Caja de noche' }],
};

/**
 * Options replace the rows as a whole and are not merged, so a test with its own rows has to
 * spread these itself.
 */
const open = (options: ScreenOptions = {}) => renderScreen(<EmployeeDetailPage id="e1" />, { rows, ...options });

// The contact is saved while the salary is refused, so this also covers a save that succeeds by
// half.
test('an edit sends only what was changed here, and takes back nothing that another desk saved meanwhile', async () => {
  const requests = installFakeServer({
    ...linkAnswers,
    'PATCH /employees/e1': () => ({ id: 'e1' }),
    'PUT /employees/e1/salary': () => refusal(403, 'Sin permiso'),
  });
  const { replica } = await open();
  await expectText('Cajero • Caja • Centro • Rol: Caja de noche');
  await button('Editar Perfil').click();
  // Arrives after the dialog was opened, so the form still holds "Caja". A PATCH with all fields
  // would undo "Ventas".
  await replica.sync({ employees: [{ id: 'e1', department: 'Ventas' }] });
  await field('Nombre del Contacto').fill('Luis');
  await page.getByRole('dialog').getByLabelText('Salario Mensual').fill('9,500');
  await button('Guardar Cambios').click();
  await expect
    .element(page.getByRole('dialog').getByRole('alert'))
    .toHaveTextContent('Empleado actualizado, pero no se pudo guardar el sueldo. Sin permiso');
  // The department must be missing from the first body, which is why it is compared exactly. The
  // phone is there although nobody touched it.
  expect(writesOf(requests).map(({ name, body }) => [name, body])).toEqual([
    // A contact goes as a whole, or two desks would mix up theirs.
    ['PATCH /employees/e1', { emergencyContactName: 'Luis', emergencyContactPhone: '4429998877' }],
    ['PUT /employees/e1/salary', { monthlySalary: 9500 }],
  ]);

  // The contact was saved, so emptying the field again has to be sent.
  await field('Nombre del Contacto').fill('');
  // This is the amount stored from the start, typed with separators. After the refused 9,500 it
  // still has to go out, as the number 9000.
  await page.getByRole('dialog').getByLabelText('Salario Mensual').fill('9,000.00');
  await button('Guardar Cambios').click();
  // The first save made two writes, so the second one is complete at four. Polling is needed
  // because the requests leave after the click.
  await expect.poll(() => writesOf(requests).length).toBe(4);
  expect(writesOf(requests).slice(2)).toMatchObject([
    { body: { emergencyContactName: null } },
    { body: { monthlySalary: 9000 } },
  ]);
});

// The dialog hangs beside the page's content and not inside it, so it survives when the content
// turns into the "not found" notice.
test('the form stays open when another desk deletes the employee, and saving says what happened', async () => {
  const gone = 'Este registro ya no existe en el gimnasio';
  installFakeServer({ ...linkAnswers, 'PATCH /employees/e1': () => refusal(404, gone) });
  const { replica } = await open();
  await button('Editar Perfil').click();
  await field('Nombre del Contacto').fill('Luis');
  await replica.sync({ employees: [{ id: 'e1', deleted_at: '2026-03-09T18:00:00Z' }] });
  // Waits until the page has taken in the deletion; otherwise the save could run before it and
  // prove nothing.
  await expect.element(page.getByText('Empleado no encontrado')).toBeInTheDocument();
  await button('Guardar Cambios').click();
  await expect.element(page.getByRole('dialog').getByRole('alert')).toHaveTextContent(gone);
  // The refusal must not cost the user what was typed.
  await expect.element(field('Nombre del Contacto')).toHaveValue('Luis');
});

// Only Sunday is edited. Monday has to keep its break and its end after midnight, and Friday comes
// from another desk.
test('a changed day sends the whole week as it is now, with what its slots hold', async () => {
  const requests = installFakeServer({ ...linkAnswers, 'POST /employee-schedules/bulk-upsert': () => [] });
  const { replica } = await open();
  await button('Editar Perfil').click();
  await replica.sync({
    employeeSchedules: [{ employee_id: 'e1', day_of_week: 'FRIDAY', start_time: '10:00', end_time: '14:00' }],
  });
  // The four hours are Friday's, from 10:00 to 14:00. Seeing them proves that the synced slot has
  // arrived before the week is edited.
  await expect.element(page.getByText('4h 0m')).toBeInTheDocument();
  await openTab('Horario de Trabajo');
  await page.getByRole('checkbox', { name: 'Domingo' }).click();
  await field('Entrada del Domingo').fill('08:00');
  await field('Salida del Domingo').fill('12:00');
  await button('Guardar Cambios').click();
  await expectText('Empleado actualizado correctamente');
  // Friday was added after the dialog opened and must be in the body all the same.
  expect(writesOf(requests)[0]!.body.schedules).toMatchObject([
    { dayOfWeek: 'SUNDAY', startTime: '08:00', endTime: '12:00' },
    { dayOfWeek: 'MONDAY', startTime: '22:00', endTime: '06:00', breakMinutes: 30 },
    { dayOfWeek: 'FRIDAY', startTime: '10:00', endTime: '14:00' },
  ]);
});

test('whoever edits employees without seeing their salaries finds none in the form', async () => {
  installFakeServer(linkAnswers);
  const editor = ['hr', 'hr.employees', 'hr.employees.edit', 'hr.employees.detail', 'hr.employees.detail.salary_edit'];
  // The salary may be edited but is masked for reading. UNPAID and unpaid are declared further
  // down, which works because test bodies run only after the whole module has been evaluated.
  await open({
    rows: UNPAID,
    grants: { ...Object.fromEntries(editor.map((key) => [key, 'on'])), 'hr.employees.detail.salary': 'mask' },
    session: { permissions: [{ module: 'payroll', accessLevel: 'update', description: null }] },
  });
  await button('Editar Perfil').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/Salario Mensual\*+Lo cambia quien/);
  await page.getByRole('dialog').getByLabelText('Puesto *').click();
  await page.getByRole('option', { name: 'Gerente' }).click();
  // The mask takes the place of the amount, and the rest of the notice may not contain a single
  // peso sign: an amount after the change would give the salary away.
  await expect.element(unpaid).toHaveTextContent(/^Sueldo sin pagar \*+Trabajó [^$]+$/);
  // Searches the markup and not only the visible text, so that an amount in an attribute is found
  // too, with or without the comma.
  expect(document.body.innerHTML).not.toMatch(/\$\d|24,?266/);
});

/**
 * The days are relative to today in the zone of the gym, so that the shifts are recent whenever
 * the tests run.
 */
const TODAY = todayInZone('America/Mexico_City');
const ago = (days: number) => addDaysToDay(TODAY, -days);

/** 100 pesos an hour. The two latest of three days are unpaid. */
const UNPAID: ScreenOptions['rows'] = {
  ...rows,
  attendanceConfig: [{ id: 'rules', gym_id: 'g1', holiday_multiplier: 1 }],
  employeePositions: [...rows.employeePositions, { id: 'p2', name: 'Gerente' }],
  employeeSalaries: [{ id: 's1', employee_id: 'e1', monthly_salary: 24_266.67 }],
  employeeSchedules: WEEKDAYS.map((day_of_week) => ({
    employee_id: 'e1',
    day_of_week,
    start_time: '08:00',
    end_time: '16:00',
  })),
  employeeAttendance: [3, 2, 1].map((days) => ({
    employee_id: 'e1',
    work_date: ago(days),
    clock_in: `${ago(days)}T14:00:00Z`,
    clock_out: `${ago(days)}T22:00:00Z`,
    minutes_worked: 480,
    status: 'PRESENT',
  })),
  employeePayments: [{ employee_id: 'e1', period_start: ago(9), period_end: ago(3), status: 'PENDING' }],
};
/**
 * A locator looks for its element anew at each use, so one constant serves every dialog opened in
 * these tests.
 */
const unpaid = page.getByRole('dialog').getByRole('status');

// The pending payment ends three days ago and so covers the oldest shift. The other two, eight
// hours each, are what the notice is about.
test('before the week, the salary or the position change, the dialog names what is unpaid, and what would be left', async () => {
  installFakeServer(linkAnswers);
  const { replica } = await open({ rows: UNPAID });
  const yesterday = WEEKDAY_OPTIONS[weekdayOf(ago(1))]!.label;
  await button(`Editar horario de ${yesterday}`).click();
  // As long as nothing is changed there is nothing to warn of.
  await expect.element(unpaid).not.toBeInTheDocument();
  // An hour of that day still counts, and each hour for more: the week has fewer.
  await field('Hora de Entrada').fill('15:00');
  // 24,266.67 a month for 56 hours a week is 100 an hour, so 16 hours are 1,600. Starting at 15:00
  // leaves a week of 49 hours at about 114.29 an hour. Yesterday then counts one hour and the day
  // before eight: 9 hours, or 1,028.57.
  await expect
    .element(unpaid)
    .toHaveTextContent(
      `Sueldo sin pagar $1,600.00Trabajó ${formatPayPeriodRange(ago(2), ago(1))}. Con este cambio serían $1,028.57.`,
    );
  await expect.element(unpaid).toHaveTextContent(/guárdalo primero y paga después\.$/);
  await discardChanges();

  await button('Editar Perfil').click();
  const salary = page.getByRole('dialog').getByLabelText('Salario Mensual');
  // Half the salary means 50 an hour, and 16 hours make 800.
  await salary.fill('12,133.34');
  await expect
    .element(unpaid)
    .toHaveTextContent(/Con este cambio serían \$800\.00\.Págalo antes de guardar, para que cuente como se trabajó\.$/);
  // Back at the stored salary, the notice has to go away again.
  await salary.fill('24,266.67');
  await expect.element(unpaid).not.toBeInTheDocument();
  await page.getByRole('dialog').getByLabelText('Puesto *').click();
  await page.getByRole('option', { name: 'Gerente' }).click();
  // A new position alone doesn't alter what is owed, so the same amount stays and no second one is
  // named.
  await expect.element(unpaid).toHaveTextContent(/\$1,600\.00.*sigue igual/);
  // Reads have to fail before the sync, which then brings a payment for both unpaid days. The
  // dialog can't know of it and must say so, rather than go on showing an old amount or none.
  await replica.failReads('employeePayments');
  await replica.sync({ employeePayments: [{ employee_id: 'e1', period_start: ago(2), period_end: ago(1) }] });
  await expect.element(unpaid).toHaveTextContent('No se pudo leer si se le debe sueldo.');
});

test('a corrected week takes back what late arrivals cost by the one before', async () => {
  // A Wednesday: on a holiday nobody is late.
  vi.useFakeTimers({ now: new Date('2026-03-11T18:00:00Z'), toFake: ['Date'] });
  // Registered at once, so that the real clock comes back even if the test fails.
  onTestFinished(() => void vi.useRealTimers());
  installFakeServer(linkAnswers);
  // The schedule was last changed on 8 March, before both shifts, so their lateness was measured
  // by it. No payments means that both days are unpaid.
  await open({
    rows: {
      ...UNPAID,
      employeeSchedules: UNPAID.employeeSchedules!.map((slot) => ({ ...slot, updated_at: '2026-03-08T18:00:00Z' })),
      employeeAttendance: ['2026-03-09', '2026-03-10'].map((work_date) => ({
        employee_id: 'e1',
        work_date,
        clock_in: `${work_date}T14:00:00Z`,
        minutes_worked: 480,
        minutes_late: 60,
        status: 'LATE',
        created_at: `${work_date}T14:00:02Z`,
      })),
      employeePayments: [],
    },
  });
  await button('Editar horario de Martes').click();
  // Before the change, 16 hours at 100 less twice 45 minutes are 1,600 - 150 = 1,450. One more
  // hour on Tuesday makes an hour worth about 98.25, and 16 of them, with nothing taken off, are
  // 1,571.93.
  await field('Hora de Salida').fill('17:00');
  // Two days with 45 minutes beyond the tolerance, then 16 whole hours in a week of 57.
  await expect.element(unpaid).toHaveTextContent(/^Sueldo sin pagar \$1,450\.00.*Con este cambio serían \$1,571\.93\./);
  await discardChanges();
});

test('a week that was not read is a failure: nothing can be edited over it', async () => {
  installFakeServer(linkAnswers);
  // The employee itself can be read, only the schedules can't, and even that keeps the page from
  // showing the employee.
  const { replica } = await open({ unreadable: ['employeeSchedules'] });
  await expectText('No se pudieron cargar los horarios');
  // query() looks once and doesn't wait, so it has to come after the notice was seen.
  expect(button('Editar Perfil').query()).toBeNull();
  // The replica has to answer again before the retry is pressed.
  replica.repair();
  retryRead();
  // The cells run together in the text: 22:00, 06:00, 8h 0m. The hours cross midnight, and the
  // break of 30 minutes is not taken off.
  await expect.element(page.getByRole('row', { name: /^Lunes/ })).toHaveTextContent('22:0006:008h 0m');
  await openTab('Asistencia');
  // Clock-out and hours are both missing, hence two dashes.
  await expect.element(page.getByRole('row', { name: /Tráfico/ })).toHaveTextContent('Retardo08:05——');
  await replica.failReads('employeeAttendance');
  await expectText('No se pudieron leer las asistencias');
  // A failed read must not look like an employee without shifts.
  await expectNoText('No hay registros de asistencia');
});

test('a trainer is invited to the member app, and the state is read again', async () => {
  const partner = { partnerName: 'Nubo' };
  // The two answers typed as unknown are replaced later in the test by ones of another shape.
  const answers = {
    ...linkAnswers,
    'GET /employees/e1/nubo-link-status': (): unknown => ({ status: 'never_linked', ...partner }),
    'POST /employees/e1/invite-to-nubo': (): unknown => refusal(503, 'El correo no responde'),
    'GET /employees/trainer-nubo-stats': () => ({
      available: true,
      generatedAt: null,
      trainers: [{ employeeId: 'e1', advisedMembersCount: 7 }],
    }),
  };
  const requests = installFakeServer(answers);
  await open();
  await button('Invitar a Nubo').click();
  await button('Enviar invitación').click();
  await expectText('El correo no responde');

  // The server was given this very object, so new functions on it answer the next requests without
  // installing it again.
  answers['POST /employees/e1/invite-to-nubo'] = () => ({ sentToEmail: 'ana@x.mx' });
  answers['GET /employees/e1/nubo-link-status'] = () => ({ status: 'active', nuboDisplayName: 'ana', ...partner });
  // After the refusal the dialog is still open and the same button can be pressed again.
  await button('Enviar invitación').click();
  await expectText('Invitación enviada a ana@x.mx');
  await expectText('Vinculado a Nubo como @ana');
  await expectText('Socios asesorando en Nubo: 7');
  // The refused invitation counts as a write too; reading the state doesn't.
  expect(writesOf(requests)).toHaveLength(2);
});

test('a new password shows once, and is gone when the dialog closes', async () => {
  const requests = installFakeServer({ ...linkAnswers, 'POST /users/ana/reset-password': () => ({}) });
  await open();
  const reset = button('Restablecer Contraseña');
  await reset.click();
  const password = page.getByRole('dialog').getByLabelText('Contraseña nueva');
  // Eight characters with the spaces, six without: the spaces around a password don't count
  // towards its length.
  await password.fill(' siete7 ');
  await expectText('Debe tener al menos 8 caracteres');
  await button('Generar una contraseña segura').click();
  // The generated value isn't known beforehand, so it is taken from the field to be compared with
  // the request and the screen.
  const generated = (password.element() as HTMLInputElement).value;
  // The box is ticked at first, so this click clears it and the request carries false.
  await page.getByRole('checkbox', { name: 'Debe cambiarla' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Restablecer Contraseña' }).click();
  await button('Confirmar').click();
  // Text content leaves out the values of inputs, so this proves that the password is written out
  // for handing over.
  await expect.element(page.getByRole('dialog')).toHaveTextContent(generated);
  expect(writesOf(requests)[0]!.body).toEqual({ newPassword: generated, mustChangePassword: false });
  await button('Cerrar').click();
  await expectNoText(generated);
  await reset.click();
  // Reopening starts from an empty field, so nothing of the last password is kept in the form.
  await expect.element(password).toHaveValue('');
});
