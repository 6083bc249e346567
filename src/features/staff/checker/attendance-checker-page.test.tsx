/*
 * Drives the whole time clock page in a browser, from the board of the day through payroll and
 * payments to the dialog of the rules. The tests share one pinned evening and one small staff, and
 * a test that needs other rows replaces whole tables when it renders. After that they change the
 * replica under the open page with `sync`, `failReads` and `repair`, and expect the page to
 * follow. What leaves the page is checked in the requests kept by the fake server and in the
 * writes of the replica. Many expected figures rest on Ana's shifts and her 60 an hour, so a
 * change to the shared rows moves them in several tests.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab, press, retryRead } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { AttendanceCheckerPage } from './attendance-checker-page';

// Tuesday the 10th, 18:00 at the gym.
beforeEach(() => {
  // Only `Date` is faked, so real timers keep running for the page and for the retrying
  // assertions. In UTC it is already the 11th, so a day taken from UTC instead of the gym's clock
  // would fail these tests.
  vi.useFakeTimers({ now: new Date('2026-03-11T00:00:00Z'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
});

/**
 * Builds a shift from times on the gym's clock, six hours behind UTC. A null `to` leaves it open,
 * and `more` comes last, so it can replace any of the other columns.
 */
const shift = (
  employee_id: string,
  day: number,
  from: string,
  to: string | null,
  more: TestRow<'employeeAttendance'> = {},
): TestRow<'employeeAttendance'> => {
  // The day is padded to two digits: 3 gives 2026-03-03, a valid date string.
  const work_date = `2026-03-${String(day).padStart(2, '0')}`;
  return {
    employee_id,
    work_date,
    clock_in: `${work_date}T${from}:00-06:00`,
    clock_out: to && `${work_date}T${to}:00-06:00`,
    status: 'PRESENT',
    ...more,
  };
};

/**
 * Five days from 09:00 to 17:00 make the 40 hours. A salary of 10,400 a month is 124,800 a year,
 * 2,400 for each of 52 weeks, and so 60 an hour.
 */
const WEEKDAYS = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY'] as const;

/** Ana earns 60 an hour by her week of 40 hours. Beto has no week, and Carla's salary isn't sent. */
const STAFF: TestRows = {
  users: [
    { id: 'u-ana', name: 'Ana', last_name: 'Paz' },
    { id: 'u-beto', name: 'Beto', last_name: 'Gil' },
    { id: 'u-carla', name: 'Carla', last_name: 'Sol' },
  ],
  employees: [
    { id: 'ana', gym_id: 'g1', user_id: 'u-ana', position: 'Cajera', start_date: '2026-03-03' },
    { id: 'beto', gym_id: 'g1', user_id: 'u-beto', position: 'Limpieza', start_date: '2025-01-01' },
    { id: 'carla', gym_id: 'g1', user_id: 'u-carla', position: 'Gerente', start_date: '2025-01-01' },
  ],
  employeeSalaries: [
    { employee_id: 'ana', monthly_salary: 10_400 },
    { employee_id: 'beto', monthly_salary: 8_800 },
  ],
  employeeSchedules: WEEKDAYS.map((day_of_week) => ({
    employee_id: 'ana',
    day_of_week,
    start_time: '09:00:00',
    end_time: '17:00:00',
  })),
  employeeAttendance: [
    shift('ana', 3, '09:00', '17:00'),
    shift('ana', 4, '09:20', '17:20'),
    shift('ana', 5, '09:00', null),
    shift('ana', 6, '09:00', '21:00', { status: 'AUTO_CLOSED' }),
    shift('ana', 10, '08:55', '17:00', { minutes_worked: 485 }),
    shift('beto', 10, '12:00', null),
  ],
};

/**
 * The merge is by table: a test that passes `employeeAttendance` loses the shared shifts unless it
 * spreads them in again.
 */
const show = ({ rows, ...options }: ScreenOptions = {}) =>
  renderScreen(<AttendanceCheckerPage />, { ...options, rows: { ...STAFF, ...rows } });

/**
 * Matches a part of the row's accessible name, whereas a tile must match in full.
 */
const row = (name: string) => page.getByRole('row', { name: new RegExp(name) });
const tile = (name: string) => page.getByRole('group', { name, exact: true });

/** By keyboard: a notice may cover the menu in the narrow test window. */
async function chooseInMenu(name: string, entry: string) {
  await press(row(name).getByRole('button', { name: /^Acciones/ }));
  await press(page.getByRole('menuitem', { name: entry }));
}

test('the board of a day, by the clock of the gym', async () => {
  // A second open entry for Beto, one minute after his first, as when two desks each record him.
  // The board must keep one row with the earlier time, 12:00.
  const onTwoDesks = shift('beto', 10, '12:01', null);
  await show({ rows: { employeeAttendance: [...STAFF.employeeAttendance!, onTwoDesks] } });
  await expect.element(row('Beto Gil')).toHaveTextContent(/^Beto GilLimpiezaSin horario12:00———Dentro$/);
  await expect.element(row('Ana Paz')).toHaveTextContent(/09:00 - 17:0008:5517:00—8h 5mSalió$/);
  await expect.element(row('Carla Sol')).toHaveTextContent('Descanso');
  // Two people, not three shifts: Beto's double entry counts once.
  await expect.element(tile('Entraron')).toHaveTextContent('2');

  await field('Día').fill('2026-03-09');
  // Monday the 9th is a work day in Ana's week, so a missing shift reads differently from Carla's,
  // who has neither a week nor a shift.
  await expect.element(row('Ana Paz')).toHaveTextContent('Sin registro');
  await button('Ir a hoy').click();
  await expect.element(row('Ana Paz')).toHaveTextContent('Salió');
});

test("a period's payroll: the gym's own period, one row for each salary that may be seen, and its days", async () => {
  // Beto's payment covers the whole period, and its rate of 45 is stored with it.
  const paid = { employee_id: 'beto', period_start: '2026-03-01', period_end: '2026-03-15', status: 'PAID' } as const;
  const { replica } = await show({
    rows: { employeePayments: [{ ...paid, net_amount: 900, hourly_rate: 45, worked_hours: 20 }] },
  });
  await openTab('Nómina del periodo');
  // Ana's hours are shown as 8 + 8 + 12 + 8h 5m = 36h 5m, but paid as 8 on each of those four
  // days: 32 × 60 = 1,920, less 50 is 1,870. The shift of the 5th has no exit and adds no hours.
  await expectText('1 mar - 15 mar 2026');
  // Two whole days, one with a deduction, the auto-closed one capped to its schedule, and today.
  await expect
    .element(row('Ana Paz'))
    .toHaveTextContent(/Cajera36h 5m ?1 auto ?1 sin salida11\$60.00-\$50.00\$0\$1,870.00Sin pago$/);
  // The rate is that of the payment, whatever the salary is now.
  await expect.element(row('Beto Gil')).toHaveTextContent(/\$45.00\$0\$0\$0.00Pagado: \$900.00Pagado$/);
  // The one employee is Carla, who has no salary row.
  await expectText(/Nómina incompleta: no puedes ver el sueldo de 1 empleado/);

  // The period follows the gym's rules while the page is open. The 10th is a Tuesday, so its week
  // runs from Monday the 9th to Sunday the 15th.
  await replica.sync({ attendanceConfig: [{ id: 'c', default_pay_period: 'weekly' }] });
  await expectText('9 mar - 15 mar 2026');
  // Of Ana's shifts only that of the 10th is left in the week: 8 paid hours × 60.
  await expect.element(tile('Total Nómina')).toHaveTextContent('$480.00');

  await chooseInMenu('Ana Paz', 'Ver Detalle');
  const detail = page.getByRole('dialog');
  // A work day without a shift is an absence once it has passed; the 11th is still ahead of the
  // pinned clock.
  await expect.element(detail.getByRole('row', { name: /^09/ })).toHaveTextContent('Falta');
  await expect.element(detail.getByRole('row', { name: /^11/ })).toHaveTextContent('Pendiente');
});

// The week was last changed at midnight between the 3rd and the 4th on the gym's clock. Both
// shifts start at 09:00 sharp and carry 30 stored minutes of lateness, but only the second was
// recorded after the change.
test('a late arrival counts by the week as it was corrected, unless it was measured afterwards', async () => {
  const late = { status: 'LATE', minutes_late: 30 } as const;
  await show({
    rows: {
      employeeSchedules: STAFF.employeeSchedules!.map((slot) => ({ ...slot, updated_at: '2026-03-04T06:00:00Z' })),
      employeeAttendance: [
        shift('ana', 3, '09:00', '17:00', { ...late, created_at: '2026-03-03T15:00:02Z' }),
        shift('ana', 4, '09:00', '17:00', { ...late, created_at: '2026-03-04T15:00:02Z' }),
      ],
    },
  });
  await openTab('Nómina del periodo');
  // Two days of 8 hours make 16 × 60 = 960. One deduction of 50, not two, leaves 910.
  await expect.element(row('Ana Paz')).toHaveTextContent(/-\$50\.00\$0\$910\.00Sin pago$/);
  await chooseInMenu('Ana Paz', 'Ver Detalle');
  const day = (name: RegExp) => page.getByRole('dialog').getByRole('row', { name });
  // The 3rd was recorded before the change, so it is measured again by the present week, which
  // starts at 09:00. The 4th keeps its stored minutes.
  await expect.element(day(/^03/)).not.toHaveTextContent('Retardo');
  await expect.element(day(/^04/)).toHaveTextContent('Retardo');
});

test('a payment for some of the days leaves the others to be paid, each gap as a period of its own', async () => {
  // Paying takes two calls: one creates the payment, the next marks it as paid by the id that came
  // back.
  const requests = installFakeServer({
    'POST /employee-payments': () => ({ id: 'p1' }),
    'POST /employee-payments/p1/mark-paid': () => ({ id: 'p1' }),
  });
  const paid = { employee_id: 'ana', net_amount: 900 } as const;
  // A day before the period on show, with 480 minutes at 60 an hour: the 480.00 that the dialog
  // must mention as still owed.
  const friday = { work_date: '2026-02-27', clock_in: '2026-02-27T15:00:00Z', minutes_worked: 480 };
  const { replica } = await show({
    rows: {
      employeeAttendance: [...STAFF.employeeAttendance!, { employee_id: 'ana', status: 'PRESENT', ...friday }],
      employeePayments: [
        { id: 'first', ...paid, period_start: '2026-03-04', period_end: '2026-03-05', status: 'PAID' },
      ],
    },
  });
  await openTab('Nómina del periodo');
  // Ana started on the 3rd and today is the 10th. The payment for the 4th and 5th splits those
  // days into two gaps.
  await expect.element(row('Ana Paz')).toHaveTextContent(/Pagado en parteFalta 3 mar, 6 – 10 mar$/);
  await chooseInMenu('Ana Paz', 'Registrar Pago: 3 mar');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByLabelText('Monto', { exact: true })).toHaveValue('$480.00');
  // Reception would have offered it until now.
  await expect.element(dialog).toHaveTextContent('Antes de este periodo se le deben 27 feb: $480.00.');
  // A failed read must not look like "nothing is owed", so the dialog has to say that it doesn't
  // know.
  await replica.failReads('employeePayments');
  await expect.element(dialog).toHaveTextContent('No se pudo leer si se le deben días anteriores a este periodo.');
  replica.repair();
  await dialog.getByRole('button', { name: 'Registrar Pago' }).click();
  await expectText('Pago registrado exitosamente');
  // The payment covers the gap that was chosen, not the whole period.
  expect(requests[0]!.body).toMatchObject({ periodStart: '2026-03-03', periodEnd: '2026-03-03', baseAmount: 480 });

  // Registered isn't paid, and the wage that this drawer paid hasn't reached the server yet.
  await replica.sync({
    employeePayments: [
      { id: 'second', ...paid, period_start: '2026-03-03', period_end: '2026-03-03', status: 'PENDING' },
    ],
    cashPayrollPayouts: [{ id: 'w', employee_id: 'ana', period_start: '2026-03-06', period_end: '2026-03-10' }],
  });
  // The payout from the drawer closes the gap from the 6th to the 10th, though no payment exists
  // for it. The 3rd stays open while its payment is PENDING.
  await expect.element(row('Ana Paz')).toHaveTextContent(/Pagado en parteFalta 3 mar$/);
  await replica.sync({ employeePayments: [{ id: 'second', status: 'PARTIALLY_PAID' }] });
  // A partly paid payment closes the gap, so no day is listed any more, but the row doesn't count
  // as paid yet.
  await expect.element(row('Ana Paz')).toHaveTextContent(/Pagado en parte$/);
  await replica.sync({ employeePayments: [{ id: 'second', status: 'PAID' }] });
  // The `$` matters: without it the pattern would also match "Pagado en parte".
  await expect.element(row('Ana Paz')).toHaveTextContent(/Pagado$/);
});

test('a year that is still being typed computes nothing, and a period that ends before it starts says so', async () => {
  await show();
  await openTab('Nómina del periodo');
  await field('Periodo').click();
  await page.getByRole('option', { name: 'Personalizado' }).click();
  // The custom period starts out from the dates that were on show, not from empty fields.
  await expect.element(field('Fecha Inicio')).toHaveValue('2026-03-01');
  // The year 0202 is a valid date to the browser, but would open a period of some eighteen
  // centuries.
  await field('Fecha Inicio').fill('0202-03-01');
  // Leaves the field, as a person would on moving on, before the message is expected.
  (document.activeElement as HTMLElement).blur();
  await expectText('Escribe el año con cuatro cifras.');
  await expect.element(tile('Horas Trabajadas')).toHaveTextContent('0m');
  await field('Fecha Inicio').fill('2026-03-09');
  // From the 9th on, only the shift of the 10th counts: 8h 5m.
  await expect.element(tile('Horas Trabajadas')).toHaveTextContent('8h 5m');

  // A locator is looked up anew on each use, so this one serves for both the presence and the
  // absence of the message.
  const reversed = page.getByText('Es anterior a la de inicio');
  await field('Fecha Fin').fill('2026-03-08');
  await expect.element(reversed).toBeVisible();
  // An empty end date is not a date before the start, so the message has to go.
  await field('Fecha Fin').fill('');
  await expect.element(reversed).not.toBeInTheDocument();
});

test('nothing is paid before its days were confirmed, and a lost answer pays nobody twice', async () => {
  const overlap = () => refusal(409, 'Ya existe un pago que se solapa con este periodo');
  // One answer for each attempt to create the payment, in this order: lost, refused for an
  // overlap, accepted. A fourth attempt would find the list empty and throw.
  const answers = [lostAnswer, overlap, () => ({ id: 'p1' })];
  const requests = installFakeServer({
    'POST /employee-payments': () => answers.shift()!(),
    'POST /employee-payments/p1/mark-paid': () => ({ id: 'p1' }),
  });
  await show();
  await openTab('Nómina del periodo');
  await chooseInMenu('Ana Paz', 'Registrar Pago');
  const dialog = page.getByRole('dialog');
  const pay = dialog.getByRole('button', { name: 'Registrar Pago' });
  // Pressed before anything is confirmed: the three boxes are reported together, and the focus
  // goes to the first.
  await pay.click();
  await expectText('Hay 3 campos por corregir');
  await expect.element(dialog.getByRole('checkbox', { name: /^Revisé esas jornadas/ })).toHaveFocus();
  for (const label of [/^Revisé esas jornadas/, /^Revisé esos días/, /^Entiendo que esos días/])
    await dialog.getByRole('checkbox', { name: label }).click();
  await dialog.getByRole('button', { name: 'Agregar', exact: true }).click();
  await expect.element(dialog.getByLabelText('Descripción')).toHaveFocus();
  // An amount without a description must hold the payment back, because the description goes into
  // the notes.
  await dialog.getByLabelText('Monto del ajuste').fill('72.5');
  await pay.click();
  await expectText('Todos los ajustes con monto deben tener descripción');
  await expect.element(dialog.getByLabelText('Descripción')).toHaveFocus();
  await dialog.getByLabelText('Descripción').fill('Puntualidad');
  // 1,920 of base less 50 of deduction plus 72.50 of adjustment.
  await expect.element(dialog.getByLabelText('Monto', { exact: true })).toHaveValue('$1,942.50');
  await dialog.getByLabelText('Fecha de Pago').fill('2036-03-09');
  await pay.click();
  await expectText('La fecha de pago no puede ser después de hoy');
  await dialog.getByLabelText('Fecha de Pago').fill('2026-03-09');

  // The first attempt gets no answer, so the page can't know whether the payment was recorded.
  await pay.click();
  await expectText('Error al registrar el pago');
  // The same payment again. The server now reports an overlap, and a further payment needs an
  // explicit choice in the alert.
  await press(pay);
  await page.getByRole('alertdialog').getByRole('button', { name: 'Registrar pago corrector' }).click();
  await expectText('Pago registrado exitosamente');
  await expect.element(dialog).not.toBeInTheDocument();

  const [lost, refused, corrective, marked] = requests;
  expect(lost!.body).toMatchObject({
    employeeId: 'ana',
    periodStart: '2026-03-01',
    periodEnd: '2026-03-15',
    baseAmount: 1920,
    bonuses: 72.5,
    deductions: 50,
    hourlyRate: 60,
    workedHours: 32,
    notes: expect.stringContaining('+ Puntualidad: $72.50'),
  });
  // The repeat is the same request, key included, so a server can recognise it as the one whose
  // answer was lost.
  expect(refused).toEqual(lost);
  expect(corrective!.body).toEqual({ ...lost!.body, allowOverlap: true });
  // The corrective payment is meant as another payment, so it must not travel under the key of the
  // first.
  expect(corrective!.key).not.toBe(lost!.key);
  // 18:00 UTC is noon at the gym on the chosen day.
  expect(marked!.body).toMatchObject({ paymentMethod: 'TRANSFER', paidAt: '2026-03-09T18:00:00.000Z' });
});

test('a failed read shows no figures, and says so', async () => {
  const { replica, container } = await show({ unreadable: ['employeeAttendance'] });
  await openTab('Nómina del periodo');
  await expectText(/^Error al cargar los datos:/);
  // With the shifts unreadable, neither an amount nor a name may appear: a payroll worked out
  // without them would look like a real one.
  expect(container.textContent).not.toMatch(/\$|Ana Paz/);
  replica.repair();
  retryRead();
  await expect.element(row('Ana Paz')).toBeVisible();
  await expectNoText(/^Error al cargar los datos:/);
});

test('the rules are saved on this computer, and only those that changed', async () => {
  // The multiplier is stored as 2, so that the change to 3 from elsewhere, made below while the
  // dialog is open, can be told apart from it.
  const { replica } = await show({
    rows: { attendanceConfig: [{ id: 'c', gym_id: 'g1', holiday_multiplier: 2, auto_clock_out_after_hours: 12 }] },
  });
  await button('Configuraciones').click();
  const save = button('Guardar Configuración');
  // Below the 15 minutes of the tolerance for lateness, so it is refused; 15 itself is accepted
  // further down.
  await field('Tolerancia para falta (minutos)').fill('10');
  await field('Auto-cierre de jornada (horas)').fill('');
  await save.click();
  await expectText('Debe ser mayor o igual que la tolerancia para retardo');
  await expectText('Mínimo 1 hora');
  await replica.sync({ attendanceConfig: [{ id: 'c', holiday_multiplier: 3 }] });
  await field('Tolerancia para falta (minutos)').fill('15');
  await field('Auto-cierre de jornada (horas)').fill('8');
  await save.click();
  await expectText('Configuración actualizada');
  // One write to one table: the refused attempt left nothing behind.
  expect((await replica.writes()).map(({ table, data }) => [table, data])).toMatchObject([
    ['attendance_config', { absent_tolerance_minutes: 15, auto_clock_out_after_hours: 8 }],
  ]);
  // The 3 from the other desk is still there. Saving the whole form would have put the 2 back.
  expect(await replica.rows('attendanceConfig')).toMatchObject([{ holiday_multiplier: 3, late_tolerance_minutes: 15 }]);
});

test('a rule that changes the pay of days already worked says so until it is as before', async () => {
  const rules = { late_tolerance_minutes: 15, minimum_late_deduction: 12.5, holiday_multiplier: 2 };
  const { replica } = await show({ rows: { attendanceConfig: [{ id: 'c', gym_id: 'g1', ...rules }] } });
  await button('Configuraciones').click();
  const notice = page.getByRole('dialog').getByText('También cambia lo ya trabajado');
  // Neither of these two rules brings up the notice, though both are changed.
  await field('Tolerancia para falta (minutos)').fill('90');
  await field('Auto-cierre de jornada (horas)').fill('8');
  await expect.element(notice).not.toBeInTheDocument();

  // Each rule is changed and then typed back. "12.50" must count as equal to the stored 12.5, so
  // the comparison can't be one of plain text.
  for (const [name, changed, stored] of [
    ['Tolerancia para descuento (minutos)', '5', '15'],
    ['Descuento mínimo por retardo ($)', '100', '12.50'],
  ] as const) {
    await field(name).fill(changed);
    await expect.element(notice).toBeVisible();
    await field(name).fill(stored);
    await expect.element(notice).not.toBeInTheDocument();
  }
  // What another desk changes meanwhile isn't changed by saving here.
  await replica.sync({ attendanceConfig: [{ id: 'c', late_tolerance_minutes: 20 }] });
  await page.getByRole('combobox', { name: 'Multiplicador para días festivos' }).click();
  await page.getByRole('option', { name: /Pago triple/ }).click();
  // The multiplier goes from 2 to 3 and back.
  await expect.element(notice).toBeVisible();
  await page.getByRole('combobox', { name: 'Multiplicador para días festivos' }).click();
  await page.getByRole('option', { name: /Pago doble/ }).click();
  // The form still holds a tolerance of 15 while the row now has 20. The notice goes all the same,
  // so it compares with the rules as they were when the form was filled.
  await expect.element(notice).not.toBeInTheDocument();
});
