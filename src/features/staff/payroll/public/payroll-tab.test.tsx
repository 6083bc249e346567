/*
 * Runs the payroll tab and one employee's own payments tab in a browser, on rows supplied by each
 * test. `show` lays a test's rows over the shared staff and returns a `replica`, through which
 * later rows reach the open screen. Tests that write install a fake server before rendering, drive
 * the dialogs by their Spanish labels, and then check the recorded requests. A refusal is a
 * definite answer while a lost answer leaves the outcome unknown, and several tests check how this
 * decides whether a repeated request keeps its key. Some periods follow the real month, so tests
 * that expect fixed dates freeze the clock first.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, discardChanges, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import { EmployeePaymentsTab } from './employee-payments-tab';
import { PayrollTabContent } from './payroll-tab';

/** A day of the gym's current month. */
const thisMonth = (day: number) => `${todayInZone('America/Mexico_City').slice(0, 8)}${String(day).padStart(2, '0')}`;

/**
 * Ana has a monthly salary and Beto has none, a difference that the registering tests rely on:
 * choosing Ana proposes 9,000.00, choosing Beto leaves the field empty.
 */
const STAFF: TestRows = {
  users: [
    { id: 'u-ana', name: 'Ana', last_name: 'Paz' },
    { id: 'u-beto', name: 'Beto', last_name: 'Gil' },
  ],
  employees: [
    { id: 'ana', gym_id: 'g1', user_id: 'u-ana', position: 'Limpieza' },
    { id: 'beto', gym_id: 'g1', user_id: 'u-beto', position: 'Cajero' },
  ],
  employeeSalaries: [{ employee_id: 'ana', monthly_salary: 9000 }],
};

/**
 * A pending payroll payment of 1,000 to Ana for the 1st to the 15th of the current month. `values`
 * comes last, so whatever a test passes wins over these defaults.
 */
const payment = (values: TestRow<'employeePayments'>): TestRow<'employeePayments'> => ({
  gym_id: 'g1',
  employee_id: 'ana',
  period_start: thisMonth(1),
  period_end: thisMonth(15),
  base_amount: 1000,
  net_amount: 1000,
  status: 'PENDING',
  source: 'PAYROLL',
  ...values,
});

/**
 * The merge is by table, not by row: a test that passes `employees` replaces the whole staff list,
 * while tables it doesn't name stay as in `STAFF`.
 */
const show = ({ rows, ...options }: ScreenOptions = {}) =>
  renderScreen(<PayrollTabContent />, { ...options, rows: { ...STAFF, ...rows } });

/**
 * The name is used as a pattern, so it may match any part of the row's accessible name, and
 * characters special to a regular expression would need escaping.
 */
const row = (name: string) => page.getByRole('row', { name: new RegExp(name) });
const tile = (name: string) => page.getByRole('group', { name });

/**
 * The button is looked up inside the row, because each row may have one with the same label, but
 * the entry is looked up on the whole page, so it doesn't matter where the open menu is rendered.
 */
async function chooseInMenu(name: string, entry: string) {
  await press(row(name).getByRole('button', { name: 'Abrir menu' }));
  await press(page.getByRole('menuitem', { name: entry }));
}

test('the month: sums with a part counted on both sides, and rows that say whose payment it is', async () => {
  const requests = installFakeServer({
    'POST /employee-payments/p1/mark-paid': () => ({}),
    'POST /employee-payments/p1/cancel': () => refusal(409, 'Este pago ya está pagado.'),
  });
  // The third payment lies in 2020, outside the month shown at first, so it can enter the sums
  // only once the period range is removed.
  await show({
    rows: {
      employeePayments: [
        payment({ id: 'p1', notes: 'aguinaldo' }),
        payment({ employee_id: 'beto', net_amount: 500, paid_amount: 200, status: 'PARTIALLY_PAID' }),
        payment({ employee_id: 'beto', period_start: '2020-01-01', period_end: '2020-01-15', status: 'PAID' }),
      ],
    },
  });
  await expect.element(row('Ana Paz')).toHaveTextContent('$1,000.00');
  await expect.element(tile('Total Pagado')).toHaveTextContent('$200.00');
  // Ana's 1,000 is wholly pending, and Beto's 500 with 200 paid adds the other 300. The same
  // payment gives its 200 to the paid tile.
  await expect.element(tile('Total Pendiente')).toHaveTextContent('$1,300.00');
  await button('Quitar el rango de periodo').click();
  // Without the range the 1,000 paid in 2020 joins the 200 of this month.
  await expect.element(tile('Total Pagado')).toHaveTextContent('$1,200.00');

  await chooseInMenu('Ana Paz', 'Aprobar Pago');
  await expectText('Pago marcado como pagado');
  // No new rows were synced after the payment was marked as paid, so the row still offers to
  // cancel it. The server then refuses with 409, and the screen has to report that error.
  await chooseInMenu('Ana Paz', 'Cancelar Pago');
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('Ana Paz');
  await press(question.getByRole('button', { name: 'Cancelar Pago' }));
  await expectText('Error al cancelar el pago');
  // Comparing the whole list also proves that neither action was sent twice and that neither
  // carries a body.
  expect(requests.map(({ name, body }) => [name, body])).toEqual([
    ['POST /employee-payments/p1/mark-paid', undefined],
    ['POST /employee-payments/p1/cancel', undefined],
  ]);
});

test('masked amounts show nowhere, and nobody can sort or filter by them', async () => {
  // The paid 1,000 differs from the suggested 900, so the detail has a comparison to show, and its
  // amounts must stay hidden too.
  const payouts = [
    { id: 'w', employee_payment_id: 'p1', total_amount: 1000, suggested_amount: 900, user_id: 'u-beto' },
  ];
  await show({
    rows: {
      employeePayments: [
        payment({ id: 'p1', source: 'CASH_REGISTER', hourly_rate: 50, worked_hours: 20, bonuses: 10 }),
      ],
      cashPayrollPayouts: payouts,
    },
    grants: { 'hr.employees': 'on', 'hr.employees.payroll.amounts': 'mask' },
  });
  // These positive checks come first: on a screen that hasn't loaded its rows yet, the search for
  // amounts below would pass without proving anything.
  await expect.element(row('Ana Paz')).toHaveTextContent('Caja · Beto Gil');
  await button('Detalle').click();
  await expectText('Contra lo sugerido');
  // The markup is searched rather than the visible text, so an amount left in an attribute fails
  // as well. `aria-valuenow` is included because a progress bar would give away a proportion even
  // without a figure.
  expect(document.body.innerHTML).not.toMatch(/\$\d|1,000|aria-valuenow/);
  await expect.element(page.getByRole('button', { name: 'Filtrar Neto' })).not.toBeInTheDocument();
});

const dialog = (name: string) => page.getByRole('dialog', { name });

/**
 * Opens the picker from the keyboard, narrows the list by typing and takes the highlighted match
 * with Enter. The field must be on screen, so the payment dialog has to be open.
 */
async function chooseEmployee(name: string) {
  await press(field('Empleado *'), '{ArrowDown}');
  await page.getByPlaceholder('Buscar…').fill(name);
  await userEvent.keyboard('{Enter}');
}

test("registering: the salary of one employee is never left for the next, and a lost answer doesn't pay twice", async () => {
  // Each request takes the next answer from the front. The handler reads the variable at every
  // call, which is why assigning a new list halfway through the test takes effect.
  let answers = [lostAnswer, () => refusal(409, 'Ya hay un pago que se solapa'), lostAnswer, () => ({ id: 'p9' })];
  const requests = installFakeServer({ 'POST /employee-payments': () => answers.shift()!() });
  // Ana is paid up to the 15th, so her next period is proposed from the 16th. Beto has no
  // payments, so his starts on the 1st.
  await show({ rows: { employeePayments: [payment({ period_end: thisMonth(15), status: 'PAID' })] } });
  await button('Nuevo Pago').click();
  await press(dialog('Registrar Pago de Nómina').getByRole('button', { name: 'Registrar Pago' }));
  await expectText('Hay 2 campos por corregir');
  await chooseEmployee('ana');
  await expect.element(field('Sueldo Base *')).toHaveValue('9,000.00');
  await expectNoText(/por corregir/);
  await expect.element(field('Inicio del Periodo *')).toHaveValue(thisMonth(16));
  await field('Inicio del Periodo *').fill(thisMonth(20));
  await chooseEmployee('beto');
  // Ana's 9,000 must not stay behind for an employee without a salary, where it could be
  // registered by mistake.
  await expect.element(field('Sueldo Base *')).toHaveValue('');
  await expect.element(field('Inicio del Periodo *')).toHaveValue(thisMonth(1));
  // The dates were edited for the earlier choice: this one gets a proposal of its own.
  await chooseEmployee('ana');
  await expect.element(field('Inicio del Periodo *')).toHaveValue(thisMonth(16));
  await chooseEmployee('beto');
  await field('Sueldo Base *').fill('72.5');

  const submit = () => press(dialog('Registrar Pago de Nómina').getByRole('button', { name: 'Registrar Pago' }));
  await submit();
  await expect.element(page.getByRole('alert').first()).toHaveTextContent('No hubo respuesta del servidor');
  await submit();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('$72.50');
  const anyway = question.getByRole('button', { name: 'Registrar pago corrector' });
  // This confirmation sends the corrective request, whose answer is lost. The question closes, and
  // the next plain submit has to be refused again before the question comes back.
  await press(anyway);
  await expect.element(question).not.toBeInTheDocument();
  answers = [() => refusal(409, 'Ya hay un pago que se solapa'), () => ({ id: 'p9' })];
  await submit();
  await press(anyway);
  await expectText('Pago registrado como pendiente');
  await expect.element(dialog('Registrar Pago de Nómina')).not.toBeInTheDocument();
  // Reduces each write to whether it allowed an overlap and which key it carried, the two things
  // that tell a repeat from a new request.
  const sent = writesOf(requests).map(({ body, key }) => ({ corrective: body.allowOverlap === true, key }));
  expect(sent.map(({ corrective }) => corrective)).toEqual([false, false, true, false, true]);
  // The plain request was refused for certain in between; the corrective one had no answer yet.
  expect(sent[1]!.key).toBe(sent[0]!.key);
  // The corrective request may have been registered although its answer was lost. Sending it again
  // under the same key lets the server recognise it, even with a plain request in between.
  expect(sent[4]!.key).toBe(sent[2]!.key);
  // Five requests use three keys: one for the first two plain ones, one for both corrective ones,
  // and a new one for the plain request after the refusal.
  expect(new Set(sent.map(({ key }) => key)).size).toBe(3);
});

test('a new payment says what its period leaves unpaid; cancelling a wage names the corrections that go with it', async () => {
  const yesterday = addDaysToDay(todayInZone('America/Mexico_City'), -1);
  // The amounts are in cents: going from 0 to 12,000 for the 5th of February is the +$120.00 that
  // the cancel question must name.
  const correction = { d: '2026-02-05', m_from: 0, m_to: 60, c_from: 0, c_to: 12_000 };
  // The attendance is dated yesterday by the real clock, which may fall on a holiday. A multiplier
  // of 1 keeps the expected amount the same on any day.
  await show({
    rows: {
      attendanceConfig: [{ id: 'rules', gym_id: 'g1', holiday_multiplier: 1 }],
      employeeAttendance: [
        {
          employee_id: 'ana',
          work_date: yesterday,
          clock_in: `${yesterday}T15:00:00Z`,
          minutes_worked: 88,
          status: 'PRESENT',
        },
      ],
      employeePayments: [payment({ id: 'p1', employee_id: 'beto', source: 'CASH_REGISTER' })],
      cashPayrollPayouts: [
        {
          id: 'w',
          employee_id: 'beto',
          employee_payment_id: 'p1',
          period_start: thisMonth(1),
          period_end: thisMonth(15),
          adjustments: [{ ...correction, payout_id: '11111111-1111-4111-8111-111111111111' }],
        },
      ],
    },
  });
  await button('Nuevo Pago').click();
  await chooseEmployee('ana');
  await field('Inicio del Periodo *').fill(yesterday);
  await field('Fin del Periodo *').fill(addDaysToDay(yesterday, 5));
  await expectText('Se autocompleta con el sueldo mensual del empleado; el periodo tiene 6 días');
  const notice = dialog('Registrar Pago de Nómina').getByRole('status');
  // 88 minutes at about 51.14 an hour, the rate that a salary of 9,000 gives here, make $75.00.
  // The closing anchor also proves that no further sentence follows the amount.
  await expect.element(notice).toHaveTextContent(/^Todo el periodo contará como pagado.*: \$75\.00$/);
  await discardChanges();

  await chooseInMenu('Beto Gil', 'Cancelar Pago');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('5 feb +$120.00');
});

test('choosing the same employee again keeps the amount that was typed', async () => {
  await show();
  await button('Nuevo Pago').click();
  await chooseEmployee('ana');
  await expect.element(field('Sueldo Base *')).toHaveValue('9,000.00');
  await field('Sueldo Base *').fill('4500');
  await chooseEmployee('ana');
  // Waits until the picker has closed, so that the second choice has been handled. Checked
  // earlier, the typed amount would still be there whatever the choice did to it.
  await expect.element(page.getByPlaceholder('Buscar…')).not.toBeInTheDocument();
  await expect.element(field('Sueldo Base *')).toHaveValue('4,500.00');
});

test('a new payment names the corrections that the drawer offers for its days, while it can still pay them', async () => {
  // Only `Date` is replaced. The real timers keep running, because the retrying assertions and the
  // screen itself may wait on them.
  vi.useFakeTimers({ now: new Date('2026-03-20T18:00:00Z'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const position = { id: 'cleaner', name: 'Limpieza', payable_from_cash: true };
  // The day goes into the date as it is, so it must have two digits.
  const worked = (day: number) => ({
    employee_id: 'ana',
    work_date: `2026-03-${day}`,
    clock_in: `2026-03-${day}T15:00:00Z`,
    minutes_worked: 480,
    status: 'PRESENT' as const,
  });
  const rules = {
    holidayMultiplier: 2,
    lateToleranceMinutes: 15,
    minimumLateDeduction: 50,
    absentToleranceMinutes: 60,
  };
  // The earlier payout covers the 10th to the 15th but counts just the 11th in its `day_basis`.
  // The 10th and the 12th, 480 minutes each at 100 an hour, are therefore still open at $800.00
  // apiece.
  const { replica } = await show({
    rows: {
      employees: [{ ...STAFF.employees![0], position_id: 'cleaner' }],
      employeePositions: [position],
      // The exits of the 10th and the 12th came after the payment.
      employeeAttendance: [worked(10), worked(11), worked(12)],
      cashPayrollPayouts: [
        {
          id: '11111111-1111-4111-8111-111111111111',
          employee_id: 'ana',
          period_start: '2026-03-10',
          period_end: '2026-03-15',
          hourly_rate: 100,
          pay_rules: { ...rules, horarios: [] },
          day_basis: [{ d: '2026-03-11', m: 480, c: 80_000 }],
        },
      ],
    },
  });
  await button('Nuevo Pago').click();
  await chooseEmployee('ana');
  await field('Inicio del Periodo *').fill('2026-03-10');
  // Ending on the 11th keeps the 12th out of the new period, so the notice must name the 10th
  // alone.
  await field('Fin del Periodo *').fill('2026-03-11');
  const notice = dialog('Registrar Pago de Nómina').getByRole('status');
  const offer = 'Caja ya ofrece en su siguiente pago: 10 mar +$800.00. No lo pagues dos veces.';
  await expect.element(notice).toHaveTextContent(offer);
  // The drawer's next payment would come after the last day for corrections, the 15th of April.
  await field('Fin del Periodo *').fill('2026-04-14');
  await expect.element(notice).not.toHaveTextContent('Caja');
  // One day earlier than the end that silenced the notice. The pair pins the limit exactly, and
  // the longer period now takes in the 12th as well.
  await field('Fin del Periodo *').fill('2026-04-13');
  await expect.element(notice).toHaveTextContent('10 mar +$800.00, 12 mar +$800.00');
  await replica.sync({ employeePositions: [{ ...position, payable_from_cash: false }] });
  await expect.element(notice).not.toHaveTextContent('Caja');
  // The position is made payable again and the offer awaited, so that its next disappearance can
  // be due only to the role.
  await replica.sync({ employeePositions: [position] });
  await expect.element(notice).toHaveTextContent('Caja');
  // Reception's list leaves out whoever pays wages.
  await replica.sync({
    roles: [{ id: 'boss', key: 'boss', name: 'Encargada' }],
    rolePermissions: [{ role_id: 'boss', module: 'cash_payroll', access_level: 'read' }],
    userRoles: [{ user_id: 'u-ana', role_id: 'boss' }],
  });
  await expect.element(notice).not.toHaveTextContent('Caja');
});

test('a new payment names the unpaid days before its period, and the year of a last day that is far away', async () => {
  // In Mexico City this instant is still the evening of the 28th of December, so the UTC date and
  // the gym's date differ.
  vi.useFakeTimers({ now: new Date('2026-12-29T00:00:00Z'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  // At 51.14 an hour: a monthly salary of 9,000 and no weekly schedule.
  const worked = ['2025-12-02', '2025-12-30', '2026-02-10', '2026-12-07', '2026-12-15', '2026-12-18'].map(
    (work_date) => ({
      employee_id: 'ana',
      work_date,
      clock_in: `${work_date}T15:00:00Z`,
      minutes_worked: 480,
      status: 'PRESENT' as const,
    }),
  );
  // The paid periods leave out the 30th of December 2025, the 10th of February and the 7th of
  // December, all of them worked. The 15th of December lies only in a cancelled payment, which
  // covers nothing.
  const { replica } = await show({
    rows: {
      employeeAttendance: worked,
      employeePayments: [
        payment({ period_start: '2025-12-03', period_end: '2025-12-29', status: 'PAID' }),
        payment({ period_start: '2026-01-01', period_end: '2026-02-09', status: 'PAID' }),
        payment({ period_start: '2026-02-11', period_end: '2026-12-06', status: 'PAID' }),
        payment({ period_start: '2026-12-08', period_end: '2026-12-14' }),
        payment({ period_start: '2026-12-10', period_end: '2026-12-15', status: 'CANCELLED' }),
      ],
    },
  });
  await button('Nuevo Pago').click();
  await chooseEmployee('ana');
  const notice = dialog('Registrar Pago de Nómina').getByRole('status');
  // The proposed period starts on the 15th, right after the pending payment that ends on the 14th.
  // The cancelled one doesn't push it to the 16th.
  await expect
    .element(notice)
    .toHaveTextContent(/^Todo el periodo contará como pagadoPor checadas se le deben 15 – 18 dic/);
  // Moving the start by one day takes the 15th out of the period, so it must pass to the list of
  // earlier unpaid days.
  await field('Inicio del Periodo *').fill('2026-12-16');
  // Five earlier days of 480 minutes at $409.09 each make $2,045.45. Four are named, and the 2nd
  // of December 2025 is folded into the "1 periodo anterior".
  const earlier = '30 dic 2025, 10 feb, 7 dic, 15 dic y 1 periodo anterior: $2,045.45';
  const owed = `Por checadas se le deben 18 dic: $409.09Antes de este periodo se le deben ${earlier}.`;
  await expect.element(notice).toHaveTextContent(`Todo el periodo contará como pagado${owed}`);
  await field('Fin del Periodo *').fill('2027-12-31');
  await expect.element(notice).toHaveTextContent(`Todo el periodo contará como pagado, hasta el 31 dic 2027${owed}`);
  // A failed read must say so. A notice that merely dropped the debt would look as if nothing were
  // owed.
  await replica.failReads('employeeAttendance');
  await expect.element(notice).toHaveTextContent(/No se pudo leer si trabajó días sin pagar/);
});

const AT = '2026-03-09T18:00:00Z';
/**
 * Paid 300 above the suggestion, which is the +$300.00 shown in the review. Another test reuses
 * this wage with its own cash amount.
 */
const WAGE: TestRow<'cashPayrollPayouts'> = {
  id: 'w',
  employee_id: 'ana',
  session_id: 'open',
  period_start: '2026-03-02',
  period_end: '2026-03-08',
  total_amount: 1500,
  cash_amount: 1500,
  suggested_amount: 1200,
  paid_at: AT,
};

test('a marked wage is reviewed only with the marks that were seen', async () => {
  const requests = installFakeServer({
    'PATCH /cash-register/payroll-payouts/w/review': () => refusal(409, 'Las marcas cambiaron'),
  });
  const { replica } = await show({
    rows: {
      cashPayrollPayouts: [WAGE],
      cashPayrollPayoutReviews: [{ id: 'w', flags: ['sin_motivo'] }],
    },
  });
  await expectText(/Difiere del sugerido sin motivo · Ana Paz, 2 – 8 mar/);
  await expectText('Diferencia: +$300.00');
  await button('Marcar revisado').click();
  // A note of nothing but spaces counts as no note: the body checked below holds the flags alone.
  await dialog('Marcar revisado').getByRole('textbox').fill('  ');
  await press(dialog('Marcar revisado').getByRole('button', { name: 'Marcar revisado' }));
  // After the refusal the button stays disabled until the changed marks arrive, so nobody can
  // confirm again the marks that the server has just rejected.
  await expectText(/Esperando la versión nueva/);
  await expect.element(button('Marcar revisado')).toBeDisabled();
  expect(requests[0]!.body).toEqual({ flags: ['sin_motivo'] });
  await replica.sync({ cashPayrollPayoutReviews: [{ id: 'w', flags: ['turno_firmado', 'sin_motivo'] }] });
  await expectText('Las marcas de este pago cambiaron: revísalas antes de marcarlo.');
  await expect.element(button('Marcar revisado')).toBeEnabled();
});

test('the rest of a wage comes from the cuts in the order in which they are chosen, each once', async () => {
  const path = 'POST /employee-payments/p1/disbursements';
  // Kept in a variable so that the same handler can first lose the answer and later succeed.
  let answer: () => unknown = lostAnswer;
  const requests = installFakeServer({ [path]: () => answer() });
  const wage = payment({ id: 'p1', net_amount: 2000, status: 'PARTIALLY_PAID', paid_amount: 100 });
  const closed = { status: 'CLOSED', closed_at: AT, user_id: 'u-beto' } as const;
  const { replica } = await show({
    rows: {
      employeePayments: [wage],
      cashRegisterSessions: [
        { id: 'signed', register_id: 'Caja 1', actual_closing_balance: 700, ...closed },
        // The server computes the totals of an open drawer only at its close.
        {
          id: 'open',
          register_id: MAIN_REGISTER_ID,
          opening_balance: 300,
          opened_at: AT,
          status: 'OPEN',
          user_id: 'u-beto',
        },
      ],
      cashRegisterTransactions: [
        {
          session_id: 'signed',
          transaction_type: 'CASH_OUT',
          amount: -50,
          is_post_close_adjustment: true,
          date_time: '2026-03-10T18:00:00Z',
        },
        { session_id: 'open', transaction_type: 'CASH_IN', amount: 500, date_time: AT },
      ],
    },
  });
  await button('Cubierto con efectivo de otro corte').click();
  const cut = (name: string | RegExp) => page.getByRole('checkbox', { name });
  // The signed cut closed with 700, and the adjustment of 50 after its close leaves $650.00.
  await expect.element(page.getByText('$650.00')).toBeVisible();
  await page.getByLabelText('Monto que salió de los cortes').fill('900');
  // The open drawer holds 300 + 500 = 800, which falls short of the 900 typed. Chosen first, it
  // gives all it has, and the second cut gives the remaining 100.
  await press(cut(/^Beto Gil/), ' ');
  await expectText('Ese corte no tiene tanto efectivo. Elige otro corte más para completar.');
  await press(cut('Caja 1'), ' ');
  await expectText(/Ajuste posterior al cierre · Resto del sueldo de Ana Paz/);
  const submit = button('Registrar salida de $900.00 (2 cortes)');
  await press(submit);
  await expectText(/No hubo respuesta del servidor/);
  // It did arrive: without the 800, the cuts would give other parts.
  await replica.sync({
    employeePayments: [{ ...wage, paid_amount: 900 }],
    cashRegisterTransactions: [{ session_id: 'open', transaction_type: 'CASH_OUT', amount: 800, date_time: AT }],
  });
  // The synced rows empty the open drawer, yet the submit button keeps its 900 from two cuts. The
  // split has to stay as first sent, or the repeat would no longer match the request that arrived.
  await expect.element(dialog('Cubrir con efectivo de otro corte')).toHaveTextContent('Abierto$0.00');
  answer = () => ({ payment: {} });
  await press(submit);
  await expectText('Salidas registradas en 2 cortes');
  // The first cut is sent twice because its answer was lost. The second one is requested only
  // after the first has been confirmed.
  expect(requests.map(({ body }) => [body.sessionId, body.amount])).toEqual([
    ['open', 800],
    ['open', 800],
    ['signed', 100],
  ]);
  expect(requests[1]!.key).toBe(requests[0]!.key);
  // Each cut is a payment of its own, so the 100 must not travel under the key of the 800.
  expect(requests[2]!.key).not.toBe(requests[1]!.key);
});

test('after a lost answer, the same amount is the same payment until the first one shows', async () => {
  const requests = installFakeServer({ 'POST /employee-payments/p1/disbursements': lostAnswer });
  const wage = payment({ id: 'p1', status: 'PARTIALLY_PAID', paid_amount: 100 });
  const payout = { ...WAGE, employee_payment_id: 'p1', user_id: 'u-beto', cash_amount: 100 };
  const { replica } = await show({ rows: { employeePayments: [wage], cashPayrollPayouts: [payout] } });
  await expectText('La caja de Beto Gil pagó $100.00 de $1,000.00.');
  // One full attempt: open, type 300, submit, lose the answer and discard the dialog. Waiting for
  // the dialog to go keeps the next attempt from acting on the old one.
  const transfer = async () => {
    // Held down, as by a slow hand: it opens the dialog and presses nothing in it.
    await press(button('Cubierto por transferencia'), '{Enter>60/}');
    await page.getByLabelText('Monto transferido').fill('300');
    await press(button('Registrar transferencia de $300.00'));
    await expectText(/No hubo respuesta del servidor/);
    await discardChanges();
    await expect.element(dialog('Cubrir por transferencia')).not.toBeInTheDocument();
  };
  await transfer();
  await transfer();
  // The paid amount rises from 100 to 400, which shows that the first 300 arrived. Another 300
  // after this is a second transfer and needs a new key, although the key had survived closing the
  // dialog until then.
  await replica.sync({ employeePayments: [{ ...wage, paid_amount: 400 }] });
  await expectText('Se pagó $400.00 de $1,000.00.');
  await transfer();
  expect(requests.map(({ body }) => body.amount)).toEqual([300, 300, 300]);
  const [first, second, third] = requests.map(({ key }) => key);
  expect(second).toBe(first);
  expect(third).not.toBe(first);
});

// An unreadable table must not pass for an empty one: a total of $0.00 would claim that nothing
// was paid.
test('what cannot be read is no zero and no empty list', async () => {
  await show({ unreadable: ['employeePayments'] });
  await expect.element(tile('Total Pagado')).toHaveTextContent('No se pudo calcular');
  await expectText('No se pudieron leer los pagos por revisar');
  await expectNoText('$0.00');
});

test("an employee's own tab has only their payments, in the order of the chosen column", async () => {
  const rows: TestRows = {
    ...STAFF,
    employeePayments: [
      payment({ period_end: '2026-01-31', net_amount: 300, payment_method: 'CHECK' }),
      payment({ period_end: '2026-02-28', net_amount: 200 }),
      payment({ period_end: '2026-03-31', net_amount: 100, notes: 'Finiquito' }),
      payment({ employee_id: 'beto', net_amount: 999 }),
    ],
  };
  await renderScreen(<EmployeePaymentsTab employee={{ id: 'ana' }} />, { rows });
  // Takes the last whole amount under a thousand in each row, since the lookahead rejects a match
  // with another one after it. The base of $1,000.00 never matches because of its comma, so the
  // net amount is what remains.
  const amounts = () =>
    [...document.querySelectorAll('tbody tr')].map((one) => /\$(\d+)\.00(?!.*\$\d+\.00)/.exec(one.textContent)?.[1]);
  await expect.poll(amounts).toEqual(['100', '200', '300']);
  // Two presses give the descending order. The ascending one would be 100, 200, 300, the same as
  // the initial order by latest period, and would prove nothing.
  await press(button('Neto'));
  await press(button('Neto'));
  await expect.poll(amounts).toEqual(['300', '200', '100']);
  // Matches the note "Finiquito" despite the different case, which leaves the March payment of
  // 100.
  await page.getByPlaceholder('Buscar...').fill('finiq');
  await expect.poll(amounts).toEqual(['100']);
});
