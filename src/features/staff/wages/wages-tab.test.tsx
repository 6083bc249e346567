/*
 * Drives the wages tab in a real browser against a test replica and checks both what the cashier
 * reads and what gets stored. The tests share one employee who is owed two days of 800 pesos and
 * one open drawer with 5,000; a test that needs another situation overrides some of those rows.
 * Most go through the payment form, and some then sync new rows or make reads fail to see how an
 * open screen reacts. Amounts on screen are in pesos, while the stored day details count cents.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { formatPayPeriodRange, formatShortDate } from '@/common/rules/payroll/wage-rules';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { errorResult, okResult } from '@main/bridge/envelope';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { WagesTab } from './public/wages-tab';

/**
 * Taken once, when the module loads, in the zone that the shifts are written for: 14:00Z is 08:00
 * there. The other dates are counted from it, so the periods stay due whenever the tests run.
 */
const TODAY = todayInZone('America/Mexico_City');
/**
 * A negative number gives a day ahead: `ago(-5)` is five days from today.
 */
const ago = (days: number) => addDaysToDay(TODAY, -days);

const EVA = '11111111-1111-4111-8111-111111111111';
const DRAWER = '22222222-2222-4222-8222-222222222222';
const LAST_PAYOUT = '33333333-3333-4333-8333-333333333333';

/** From 08:00 to 16:00 at the gym. */
const shift = (day: string, row: TestRow<'employeeAttendance'> = {}): TestRow<'employeeAttendance'> => ({
  id: `shift-${day}`,
  employee_id: EVA,
  work_date: day,
  clock_in: `${day}T14:00:00Z`,
  clock_out: `${day}T22:00:00Z`,
  minutes_worked: 480,
  minutes_late: 0,
  status: 'PRESENT',
  ...row,
});

/** 100 pesos an hour, and two days to pay. */
const ROWS: TestRows = {
  // A holiday would count double on the days when it is among the two.
  attendanceConfig: [{ id: 'rules', holiday_multiplier: 1 }],
  cashPayableEmployees: [
    {
      id: EVA,
      full_name: 'Eva Luna',
      position_name: 'Limpieza',
      monthly_salary: 24_266.67,
      last_period_end: ago(3),
      last_period_status: 'PAID',
      recent_cash_periods: [],
    },
  ],
  employeeSchedules: WEEKDAYS.map((day_of_week) => ({
    id: day_of_week,
    employee_id: EVA,
    day_of_week,
    start_time: '08:00',
    end_time: '16:00',
  })),
  employeeAttendance: [shift(ago(2)), shift(ago(1))],
  cashRegisterSessions: [
    {
      id: DRAWER,
      branch_id: 'b1',
      user_id: 'u1',
      status: 'OPEN',
      opening_balance: 5000,
      opened_at: `${TODAY}T06:00:00Z`,
    },
  ],
};

/**
 * `options` is spread last, so a test's `rows` replace `ROWS` as a whole. Tests that change one
 * table therefore spread `ROWS` themselves.
 */
const open = (options: ScreenOptions = {}) => renderScreen(<WagesTab />, { rows: ROWS, ...options });
/**
 * Waits until the amount is filled in, since the suggestion depends on reads that end later than
 * the click. A test that typed earlier could act on a form without its suggestion.
 */
const openForm = async (options?: ScreenOptions) => {
  const screen = await open(options);
  await button('Pagar a Eva Luna').click();
  await expect.element(field('Monto a pagar')).not.toHaveValue('');
  return screen;
};
/**
 * Matches the submit button with or without an amount. The anchors and the dollar sign keep out
 * "Pagar a Eva Luna", which opens the form, and "Pagar tiempo extra", which is a checkbox.
 */
const pay = page.getByRole('button', { name: /^Pagar( \$.*)?$/ });

// Two shifts of 480 minutes at 100 pesos an hour make 2 × 800 = 1,600, and the drawer goes from
// 5,000 to 3,400.
it('pays the suggested wage once: from the drawer, in one transaction, with a receipt', async () => {
  const printPayrollReceipt = vi.fn(async () => okResult({}));
  installFakeBridge({
    workstation: { getConfig: async () => okResult({ printerName: 'Caja', autoPrintTicket: false }) },
    printer: { printPayrollReceipt },
  });
  const { replica } = await open();
  await expectText('$1,600.00');
  await button('Pagar a Eva Luna').click();
  // The double click submits twice in quick succession. That only one payment results is checked
  // below, where `others` must be empty.
  await button('Pagar $1,600.00 del cajón').dblClick();
  await expectText('Entrega $1,600.00 a Eva Luna.');
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  await expectText('$3,400.00');
  await button('Imprimir comprobante').click();
  await expectText('Comprobante impreso');

  // The cash movement is written first and the payout second. Further writes would land in
  // `others`.
  const [movement, payout, ...others] = await replica.writes();
  expect(others).toEqual([]);
  // Each row carries the other's id and both share a transaction, so neither the cash nor the
  // payout can be stored without its counterpart.
  expect(movement).toMatchObject({
    table: 'cash_register_transactions',
    transaction: payout!.transaction,
    data: {
      session_id: DRAWER,
      transaction_type: 'CASH_OUT',
      amount: 1600,
      related_payroll_payout_id: payout!.id,
      reason: `Sueldo · Eva Luna · ${ago(2)} – ${ago(1)}`,
    },
  });
  // 480 minutes at 100 pesos an hour are 800 pesos, kept as 80,000 cents for each day. The pattern
  // for the rules has no end anchor: it checks the start of the text and the first day of the
  // timetable, not the whole week.
  expect(payout).toMatchObject({
    table: 'cash_payroll_payouts',
    data: {
      cash_transaction_id: movement!.id,
      total_amount: 1600,
      cash_amount: 1600,
      suggested_amount: 1600,
      day_basis: `[{"d":"${ago(2)}","m":480,"c":80000},{"d":"${ago(1)}","m":480,"c":80000}]`,
      pay_rules: expect.stringMatching(
        /^{"holidayMultiplier":1,"lateToleranceMinutes":15,"minimumLateDeduction":50,"absentToleranceMinutes":60,"horarios":\[{"dayOfWeek":0,"startTime":"08:00","endTime":"16:00"}/,
      ),
    },
  });
  // No earlier payout exists in `ROWS`, so there is nothing to correct and the key must be absent,
  // not just empty.
  expect(payout!.data).not.toHaveProperty('adjustments');
  expect(printPayrollReceipt.mock.calls).toEqual([
    [
      expect.objectContaining({
        receiptData: expect.objectContaining({ hoursLabel: '16 h', cashAmount: 1600, pendingAmount: 0 }),
      }),
    ],
  ]);

  // Closing the receipt shows the list again: the employee is up to date, the cash that left is
  // listed, and the button that would open a second payment is gone.
  await button('Listo').click();
  await expectText('Al día');
  await expectText('−$1,600.00');
  await expect.element(button('Pagar a Eva Luna')).not.toBeInTheDocument();
});

it('does not pay with the Enter that opened the form, whether held down or pressed twice', async () => {
  const { replica } = await open();
  const opener = button('Pagar a Eva Luna');
  await expectText('$1,600.00');
  opener.element().focus();
  // Holds Enter down for 20 key events, releases it and presses it once more. The first event
  // opens the form; the rest must not reach the payment.
  await userEvent.keyboard('{Enter>20/}{Enter}');
  await expect.element(pay).toBeEnabled();
  // The earlier presses might have come while the button was still disabled. This one comes when a
  // payment is possible, and still none may be stored.
  await userEvent.keyboard('{Enter}');
  await expect.element(pay).toBeEnabled();
  expect(await replica.writes()).toEqual([]);
});

it('takes only an amount that can be read in one way, asks why it differs, and leaves to the owner what the drawer lacks', async () => {
  // Holds less than the suggested 1,600, so that the payment has to be split between the drawer
  // and the owner.
  const drawer = { ...ROWS.cashRegisterSessions![0]!, opening_balance: 1000 };
  const { replica } = await openForm({ rows: { ...ROWS, cashRegisterSessions: [drawer] } });
  // A comma followed by one digit fits neither thousands nor the decimal point that the form
  // accepts, so the amount is refused rather than guessed.
  await field('Monto a pagar').fill('1500,5');
  await expectText(/Escribe un importe válido/);
  await expect.element(pay).toBeDisabled();
  // Expected only when less than the suggestion is paid, because then a rest is given up. One cent
  // too much must not show it.
  const settles = 'Todo el periodo contará como pagado: el resto ya no se ofrecerá.';
  await field('Monto a pagar').fill('1,600.01');
  await expectText('$0.01 más que el sugerido. Explica el motivo: el dueño lo verá marcado.');
  await expectNoText(settles);
  // 1,600 − 1,500.50 = 99.50. The comma is accepted here because three digits follow it.
  await field('Monto a pagar').fill('1,500.5');
  await expectText('$99.50 menos que el sugerido. Explica el motivo: el dueño lo verá marcado.');
  await expectText(settles);
  // Enter is pressed while the reason is still empty. The two writes at the end prove that it
  // stored nothing.
  await userEvent.keyboard('{Enter}');
  await field('Motivo de la diferencia').fill('  Salió antes ');
  await expectText('El cajón no alcanza para todo el pago.');
  // The button names what leaves the drawer, 1,000, not the agreed 1,500.50. The remaining 500.50
  // is left to the owner, and the reason is stored without its outer spaces.
  await button('Pagar $1,000.00 del cajón').click();
  await expectText('Pendiente (lo cubre el dueño)');
  expect((await replica.writes()).map(({ data }) => data)).toEqual([
    expect.objectContaining({ amount: 1000 }),
    expect.objectContaining({ total_amount: 1500.5, cash_amount: 1000, difference_reason: 'Salió antes' }),
  ]);
});

it('a form that opens with nothing to pay says what is missing, and calls it an error once an amount was typed', async () => {
  // Without attendance the suggestion is zero. The hint shows from the start, but the field isn't
  // marked invalid, as the cashier has done nothing wrong yet.
  await openForm({ rows: { ...ROWS, employeeAttendance: [] } });
  const missing = page.getByText('El monto debe ser mayor que cero.');
  await expect.element(missing).toBeVisible();
  await expect.element(field('Monto a pagar')).toHaveValue('0.00');
  await expect.element(field('Monto a pagar')).not.toBeInvalid();
  await expect.element(pay).toBeDisabled();
  // Zero is still zero; the difference is that it was now typed, which turns the same hint into an
  // error.
  await field('Monto a pagar').fill('0');
  await expect.element(field('Monto a pagar')).toBeInvalid();
  await expect.element(missing).toBeVisible();
});

it('does not pay again after an attempt whose answer was lost', async () => {
  const { replica } = await openForm();
  // Kept before the spy takes its place, so that the mock can still store the payment for real.
  const store = replica.adapter.executeBatch;
  let resumeReads = () => {};
  // Only the first call is replaced. A second attempt would reach the real method, so a repeated
  // payment would show up among the writes.
  vi.spyOn(replica.adapter, 'executeBatch').mockImplementationOnce(async (statements) => {
    // The payment is stored, but the screen learns of neither the answer nor the new rows.
    resumeReads = replica.holdReads();
    await store(statements);
    return errorResult('DB_ERROR', 'The bridge was closed');
  });
  await pay.click();
  await expectText('No se pudo registrar el pago en este equipo.');
  // Pressed while the reads are still held back, so the screen can't yet know that the first
  // attempt was stored.
  await pay.click();
  resumeReads();
  await expectText('Este empleado no tiene un periodo por pagar.');
  // Two writes are one payment: its cash movement and its payout.
  expect(await replica.writes()).toHaveLength(2);
});

it('stops when the drawer is closed or the wage is paid elsewhere while the form is open', async () => {
  const { replica } = await openForm();
  // The sync changes the status of the same session, so the open form has to notice it without
  // being opened again.
  await replica.sync({ cashRegisterSessions: [{ id: DRAWER, status: 'CLOSED' }] });
  await expectText('No hay un turno de caja abierto del que salga el efectivo.');
  await expect.element(pay).toBeDisabled();
  // The drawer reopens in the same sync that brings the payout. The refusal that remains can
  // therefore only come from the period, which covers both days owed.
  await replica.sync({
    cashRegisterSessions: [{ id: DRAWER, status: 'OPEN' }],
    cashPayrollPayouts: [{ id: LAST_PAYOUT, employee_id: EVA, period_start: ago(2), period_end: ago(1) }],
  });
  await expectText('Este empleado no tiene un periodo por pagar.');
  await expect.element(pay).toBeDisabled();
});

it('pays overtime only when told to, and asks to review the days without an exit as they are now', async () => {
  // 14:00Z to 00:00Z is ten hours, two more than the timetable gives.
  const overtime = shift(ago(2), { clock_out: `${ago(1)}T00:00:00Z`, minutes_worked: 600 });
  const { replica } = await openForm({
    rows: { ...ROWS, employeeAttendance: [overtime, shift(ago(1), { clock_out: null, minutes_worked: null })] },
  });
  // Only the eight scheduled hours of the first day count. The second day has no exit and adds
  // nothing.
  await expect.element(field('Monto a pagar')).toHaveValue('800.00');
  await page.getByRole('checkbox', { name: 'Pagar tiempo extra' }).click();
  // Two extra hours add 200. The form also writes the reason for the difference itself, so the
  // cashier needn't explain it.
  await expect.element(field('Monto a pagar')).toHaveValue('1000.00');
  await expect.element(field('Motivo de la diferencia')).toHaveValue('Tiempo extra autorizado: 2 h');
  await expect.element(pay).toBeDisabled();
  const reviewed = page.getByRole('checkbox', { name: 'Revisé estos días con el empleado' });
  await reviewed.click();
  await expect.element(pay).toBeEnabled();
  // The confirmation was given for the days as they stood. When one of them changes, the tick is
  // withdrawn and payment is blocked until the days are looked at again.
  await replica.sync({ employeeAttendance: [{ id: `shift-${ago(2)}`, status: 'AUTO_CLOSED' }] });
  await expect.element(reviewed).not.toBeChecked();
  await expect.element(pay).toBeDisabled();
});

it('offers the growth of days that were paid already, and never drops one silently', async () => {
  const rules = {
    holidayMultiplier: 1,
    lateToleranceMinutes: 15,
    minimumLateDeduction: 50,
    absentToleranceMinutes: 60,
  };
  // The period covered two days, but `day_basis` lists only the first. The second had no minutes
  // then and has a full shift now, so it grew from 0 to 480 minutes, worth 800 pesos.
  const paidBefore: TestRow<'cashPayrollPayouts'> = {
    id: LAST_PAYOUT,
    employee_id: EVA,
    period_start: ago(27),
    period_end: ago(26),
    total_amount: 800,
    suggested_amount: 800,
    hourly_rate: 100,
    pay_rules: {
      ...rules,
      horarios: WEEKDAYS.map((_, dayOfWeek) => ({ dayOfWeek, startTime: '08:00', endTime: '16:00' })),
    },
    day_basis: [{ d: ago(27), m: 480, c: 80_000 }],
  };
  // `last_period_end` is yesterday, so no ordinary day is due and what the screen says about the
  // old day stands alone.
  const { replica } = await open({
    rows: {
      ...ROWS,
      cashPayableEmployees: [{ ...ROWS.cashPayableEmployees![0]!, last_period_end: ago(1) }],
      cashPayrollPayouts: [paidBefore],
      employeeAttendance: [...ROWS.employeeAttendance!, shift(ago(27)), shift(ago(26))],
    },
  });
  await expectText('Al día');
  // The day is 26 days back and the deadline five days ahead, 31 days after the day itself.
  const lastCall = `Último plazo para pagar la corrección del ${formatShortDate(ago(26))}: ${formatShortDate(ago(-5))}.`;
  await expectText(lastCall);
  // A month that was paid in advance: the drawer comes too late.
  await replica.sync({ cashPayableEmployees: [{ id: EVA, last_period_end: ago(-20) }] });
  await expectText(`${lastCall} Su siguiente pago desde caja llega después: que la pague el dueño.`);
  // Makes the two recent days due again: 1,600 for them and 800 for the correction give the 2,400
  // below.
  await replica.sync({ cashPayableEmployees: [{ id: EVA, last_period_end: ago(3) }] });
  await button('Pagar a Eva Luna').click();
  await expect.element(field('Monto a pagar')).toHaveValue('2400.00');
  // Leaves the correction out. As its day can't wait for a later payment, the form demands a
  // decision.
  await page.getByRole('checkbox').click();
  await expectText('Un día del ajuste está en su último plazo: págalo o descártalo con motivo.');
  await page.getByRole('radio', { name: 'No pagarlo nunca' }).click();
  // Choosing to drop it isn't enough: the payment stays blocked until the agreement has a reason.
  await expect.element(pay).toBeDisabled();
  await field('Motivo del acuerdo').fill('Se lo dio el dueño');
  await button('Pagar $1,600.00 del cajón').click();
  await expectText('Pago registrado');
  // The payout is the last write, after the cash movement. Its adjustments are stored as JSON text
  // and have to be parsed.
  const stored = (await replica.writes()).at(-1)!.data;
  // The dropped day is stored with its growth and the reason, so the record shows what was given
  // up although only 1,600 was paid.
  expect(JSON.parse(String(stored.adjustments))).toEqual([
    {
      payout_id: LAST_PAYOUT,
      d: ago(26),
      m_from: 0,
      m_to: 480,
      c_from: 0,
      c_to: 80_000,
      descartado: true,
      motivo: 'Se lo dio el dueño',
    },
  ]);
});

it('names the days of somebody never paid that come before the first one that the drawer offers', async () => {
  // Ten days before the first of yesterday's month, hence always in the month before: with
  // yesterday on 15 March, it is 19 February in a common year.
  const hired = addDaysToDay(`${ago(1).slice(0, 8)}01`, -10);
  await openForm({
    rows: {
      ...ROWS,
      cashPayableEmployees: [{ ...ROWS.cashPayableEmployees![0]!, last_period_end: null, hire_date: hired }],
      employeeAttendance: [shift(hired), shift(addDaysToDay(hired, 2)), shift(ago(1))],
    },
  });
  // The range runs over three dates but only the first and last have a shift, so the text counts
  // two days.
  const days = formatPayPeriodRange(hired, addDaysToDay(hired, 2));
  const text = `No incluye 2 días con checada sin pagar (${days}): los paga el dueño en Nómina.`;
  // Looked for inside the dialog first, then on the tab once the dialog is closed: both have to
  // say it.
  await expect.element(page.getByRole('dialog')).toHaveTextContent(text);
  await button('Cancelar').click();
  await expectText(text);
});

it('never tells a cashier what the drawer holds', async () => {
  const grants = {
    reception: 'on',
    'reception.payroll_payout': 'on',
    'reception.payroll_payout_amounts': 'on',
  } as const;
  // 1,234 is less than the 1,600 due, which makes the form refuse for lack of cash, the case in
  // which the balance could slip out.
  const drawer = { ...ROWS.cashRegisterSessions![0]!, opening_balance: 1234 };
  await openForm({ grants, rows: { ...ROWS, cashRegisterSessions: [drawer] } });
  await expectText('El efectivo del cajón no alcanza para este pago. Pídele a tu encargado que lo pague.');
  // An amount on the button would be what the drawer can give, which here is its whole balance.
  // For this cashier the label stays bare.
  await expect.element(pay).toHaveTextContent(/^Pagar$/);
  await expectNoText(/1,234/);
});

it('tells a failed read, a failed calculation and a missing salary apart from nothing to pay', async () => {
  // The list itself can be read; only the attendance can't, so the employee is shown without a
  // figure.
  const { replica } = await open({ unreadable: ['employeeAttendance'] });
  await expectText('No se pudo calcular');
  await replica.sync({ cashPayableEmployees: [{ id: EVA, monthly_salary: null }] });
  await expectText('Sin sueldo capturado: pídele al dueño que lo registre en Recursos Humanos.');
  // Now the list fails too. It must not be taken for an empty one, as the last line checks.
  await replica.failReads('cashPayableEmployees');
  await expectText('No se pudo leer la lista en este equipo. Cierra la pestaña y vuelve a abrirla.');
  await expectNoText('No hay empleados que pagar desde caja');
});
