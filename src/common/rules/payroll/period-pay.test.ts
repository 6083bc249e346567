/*
 * Checks the payroll calculation from period dates and hourly rates through the pay of a day and
 * of a period to the texts, table totals and payment body made from the results. Most expectations
 * are worked sums, so a changed rule shows up as a changed amount. Shifts and weekly schedules
 * come from small builders, and the time zone and the current instant are passed in, so results do
 * not depend on the machine's clock. The fortnight test follows the whole path: attendance rows
 * become a summary, and that summary with manual adjustments becomes the breakdown text.
 */
import { describe, expect, test } from 'vitest';
import { ATTENDANCE_CONFIG_DEFAULTS } from './attendance-config';
import type { AttendanceDay } from './day-status';
import {
  acknowledgementKey,
  buildEmployeePaymentBody,
  formatHours,
  isOverlapError,
  type ManualAdjustment,
  OVERTIME_ADJUSTMENT_ID,
  overtimeStatusText,
  paidAmountByStatus,
  paidAtForPaymentDate,
  paymentRateExplanation,
  payPeriodLabel,
  payrollBreakdownText,
  rateBasisText,
  reviewAcknowledgementErrors,
  totalBonusesAndDeductions,
} from './payment-texts';
import {
  computeDayPay,
  computePeriodDays,
  computePeriodSummary,
  hourlyRateBasis,
  hourlyRateFromSalary,
  nextPayrollPeriod,
  payPeriodBounds,
  payrollTableTotals,
  periodDates,
  shiftHours,
} from './period-pay';

/**
 * Six hours behind UTC on the dates used here, hence the -06:00 in the fixtures.
 */
const ZONE = 'America/Mexico_City';
/**
 * Noon on 1 April in ZONE, after the March shifts below, so none of those days is still in
 * progress.
 */
const NOW = new Date('2025-04-01T18:00:00Z');
/**
 * The expected amounts rest on these defaults: 15 minutes of tolerance, a minimum late deduction
 * of 50 and a holiday multiplier of 2. Changing a default changes the sums below.
 */
const RULES = ATTENDANCE_CONFIG_DEFAULTS;
const DAY_SHIFT = { startTime: '09:00', endTime: '17:00' };
/**
 * Monday to Saturday unless told otherwise, since 0 is Sunday. With the default slot that makes 6
 * × 8 = 48 hours a week.
 */
const everyDay = (slot = DAY_SHIFT, days = [1, 2, 3, 4, 5, 6]) =>
  days.map((dayOfWeek) => ({ ...slot, dayOfWeek, isActive: true }));

/**
 * The minutes worked are given directly and not derived from the two times, so a case that
 * overrides `checkIn` must pass minutes that suit it. Null minutes also remove the exit. `extra`
 * is spread last and wins over the defaults.
 */
const shift = (minutesWorked: number | null, extra: Partial<AttendanceDay> = {}): AttendanceDay => ({
  checkIn: '09:00:00',
  checkOut: minutesWorked === null ? null : '17:00:00',
  clockIn: null,
  clockOut: null,
  minutesLate: 0,
  status: 'PRESENT',
  minutesWorked,
  ...extra,
});

// 9 March 2025 is a Sunday, the last day of its week: (0 + 6) % 7 goes back six days to Monday the
// 3rd. The 15th and 16th sit on either side of the biweekly split, and February 2024 ends on the
// 29th.
test.each([
  ['weekly', '2025-03-05', '2025-03-03', '2025-03-09'],
  ['weekly', '2025-03-09', '2025-03-03', '2025-03-09'],
  ['weekly', '2025-03-03', '2025-03-03', '2025-03-09'],
  ['biweekly', '2025-02-15', '2025-02-01', '2025-02-15'],
  ['biweekly', '2025-02-16', '2025-02-16', '2025-02-28'],
  ['biweekly', '2024-02-20', '2024-02-16', '2024-02-29'],
  ['monthly', '2025-12-31', '2025-12-01', '2025-12-31'],
] as const)('%s period that holds %s', (type, today, startDate, endDate) => {
  // Late in the evening, when it is already the next day in UTC.
  expect(payPeriodBounds(type, ZONE, new Date(`${today}T23:30:00-06:00`))).toEqual({ startDate, endDate });
});

// The day is taken from the stored text without moving it into the zone: midnight UTC on 31
// January is still the 30th in Mexico City, yet the next period starts on 1 February. An
// impossible month and a null both fall back to the month of NOW.
test.each([
  ['2025-01-31T00:00:00Z', '2025-02-01', '2025-02-28'],
  ['2025-03-15', '2025-03-16', '2025-03-31'],
  ['2025-13-15', '2025-04-01', '2025-04-30'],
  [null, '2025-04-01', '2025-04-30'],
])('the period after one that ended on %s', (lastPeriodEnd, periodStart, periodEnd) => {
  expect(nextPayrollPeriod({ lastPeriodEnd, now: NOW, timeZone: ZONE })).toEqual({ periodStart, periodEnd });
});

// The range spans the autumn clock changes of Europe (26 October) and the United States (2
// November). Stepping by 24 hours of local time would repeat a day there.
test('a period has each of its days once, and none while a date is missing', () => {
  expect(
    periodDates('2025-10-25', '2025-11-04')
      .map((day) => day.slice(8))
      .join(' '),
  ).toBe('25 26 27 28 29 30 31 01 02 03 04');
  // An end one day before the start gives a length of -1 + 1 = 0, so the list is empty rather than
  // an error.
  expect([periodDates('2025-03-02', '2025-03-01'), periodDates('', '2025-03-01')]).toEqual([[], []]);
});

test('the hourly rate follows from the salary and the week', () => {
  // 06:00 minus 22:00 is -16 hours; adding a day gives 8.
  expect(shiftHours('22:00', '06:00')).toBe(8);
  // 48 hours × 52 / 12 is 208 a month, and 10,000 / 208 = 48.076923. An empty week uses 176 hours
  // instead.
  expect([hourlyRateFromSalary(10_000, everyDay()), hourlyRateFromSalary(10_000, [])]).toEqual([48.076923, 56.818182]);
  expect(hourlyRateFromSalary(null, everyDay())).toBe(0);
  // The text shows 4.33 weeks, but the calculation uses 52 / 12. Multiplying the printed figures
  // gives 207.84, not 208.0.
  expect(rateBasisText(hourlyRateBasis(10_000, everyDay()))).toBe(
    'Tarifa: $10,000.00 mensual ÷ 208.0 h/mes (48.00 hrs/semana × 4.33 semanas) = $48.08/hr',
  );
  expect(rateBasisText(hourlyRateBasis(10_000, null))).toBe(
    'Tarifa: $10,000.00 mensual ÷ 176.0 h/mes (sin horario registrado: 22 días × 8 h) = $56.82/hr',
  );
});

describe('the pay of one day at 50 an hour', () => {
  const TUESDAY = '2025-03-11';
  // A Monday: the third one in March, a paid holiday in Mexico.
  const HOLIDAY = '2025-03-17';
  const late = { checkIn: '09:20:00' };
  // Each case holds its title, day, schedule, attendance, `capToSchedule` and expected fields. In
  // the first, 520 minutes split into 480 paid and 40 of overtime, worth 33.33 and left out of the
  // total. Arriving 20 minutes late charges 5, which is 4.17 at this rate and is raised to the
  // minimum of 50, so 400 - 50 = 350. In the very late case half an hour earns 25, and the
  // deduction stops at that amount so that the pay cannot fall below zero.
  const cases: [string, string, typeof DAY_SHIFT | null, AttendanceDay | null, boolean, object][] = [
    [
      'late, and 40 minutes longer than planned',
      TUESDAY,
      DAY_SHIFT,
      shift(520, late),
      true,
      { status: 'late', paidHours: 8, overtimePay: 33.33, lateDeduction: 50, dayBasePay: 400, dayTotalPay: 350 },
    ],
    [
      'the same on a paid holiday',
      HOLIDAY,
      DAY_SHIFT,
      shift(520, late),
      true,
      { status: 'holiday', multiplier: 2, lateDeduction: 0, holidayBonus: 400, dayTotalPay: 800, overtimePay: 66.67 },
    ],
    ['14 minutes beyond the schedule', TUESDAY, DAY_SHIFT, shift(494), true, { overtimeHours: 0, dayTotalPay: 400 }],
    ['15 minutes beyond it', TUESDAY, DAY_SHIFT, shift(495), true, { overtimeHours: 0.25, dayTotalPay: 400 }],
    [
      'closed by the system',
      TUESDAY,
      DAY_SHIFT,
      shift(720, { status: 'AUTO_CLOSED' }),
      true,
      { overtimeHours: 0, wasAutoClosed: true, dayTotalPay: 400 },
    ],
    ['a free day that was worked', TUESDAY, null, shift(240), true, { paidHours: 0, overtimeHours: 4, dayTotalPay: 0 }],
    ['no schedule at all', TUESDAY, null, shift(600), false, { paidHours: 10, overtimeHours: 0, dayTotalPay: 500 }],
    [
      'so late that the deduction exceeds the pay',
      TUESDAY,
      DAY_SHIFT,
      shift(30, { checkIn: '16:30:00' }),
      true,
      { status: 'absent', lateMinutes: 450, lateDeduction: 25, dayTotalPay: 0 },
    ],
    [
      'without an exit',
      TUESDAY,
      DAY_SHIFT,
      shift(null, { clockIn: '2025-03-11T15:00:00Z' }),
      true,
      { actualHours: 0, missingClockOut: true, dayTotalPay: 0 },
    ],
    [
      'a holiday that was not worked',
      HOLIDAY,
      DAY_SHIFT,
      null,
      true,
      { isHoliday: false, multiplier: 1, dayTotalPay: 0 },
    ],
  ];
  test.each(cases)('%s', (_, day, schedule, attendance, capToSchedule, expected) => {
    // Compares only the fields a case names; the rest of the breakdown may change without failing
    // here.
    expect(computeDayPay(day, schedule, attendance, 50, RULES, ZONE, capToSchedule, { now: NOW })).toMatchObject(
      expected,
    );
  });

  test('only the minutes beyond the tolerance cost, once they exceed the minimum', () => {
    // The high rate lifts the cost above the minimum: 5 charged minutes at 900 an hour are 75,
    // while at 50 an hour the minimum would hide the formula.
    const pay = computeDayPay(TUESDAY, DAY_SHIFT, shift(480, late), 900, RULES, ZONE, true, { now: NOW });
    expect(pay.lateDeduction).toBe(75);
  });
});

describe('a late arrival measured by a week that was wrong', () => {
  // The week was entered as 09:00 to 17:00; people came at 14:00, as agreed. At 50 an hour.
  const SAVED = '2025-03-12 00:30:00.25Z';
  // 300 minutes is the distance from the wrong start at 09:00 to the arrival at 14:00. `createdAt`
  // says when that figure was stored and decides whether it still holds.
  const worked = (createdAt: string | null, minutesLate = 300) => ({
    ...shift(480, { checkIn: '14:00:00', clockIn: '2025-03-11T14:00:00-06:00', minutesLate, status: 'LATE' }),
    date: '2025-03-11',
    createdAt,
  });
  // Every slot carries the same `updatedAt`, the moment the week was last saved.
  const week = (startTime: string, updatedAt: string | null) =>
    everyDay({ startTime, endTime: '22:00' }).map((slot) => ({ ...slot, updatedAt }));
  const wholeDay = { lateMinutes: 0, dayTotalPay: 400 };
  // SAVED is 18:30 on 11 March in ZONE. A shift stored before it loses its 300 minutes and is
  // measured again from the clock: 0 late for a start at 14:00, 30 for 13:30. The one stored at
  // 18:31 keeps them. The stamps must be compared as instants, because as text 18:31 on the 11th
  // would sort before 00:30 on the 12th.
  const cases: [string, ReturnType<typeof worked>, ReturnType<typeof week>, object][] = [
    [
      'no longer counts once the week was corrected',
      worked('2025-03-11T14:00:12-06:00'),
      week('14:00', SAVED),
      wholeDay,
    ],
    ['nor where it is unknown when it was measured', worked(null), week('14:00', SAVED), wholeDay],
    ['counts by the corrected week', worked('2025-03-11T20:00:12Z'), week('13:30', SAVED), { lateMinutes: 30 }],
    // Sent late by a desk that was offline.
    [
      'counts when it was measured afterwards',
      worked('2025-03-11T18:31:00-06:00'),
      week('14:00', SAVED),
      { lateMinutes: 300 },
    ],
    [
      'counts while nobody knows when the week was saved',
      worked('2025-03-11'),
      week('14:00', null),
      { lateMinutes: 300 },
    ],
  ];
  test.each(cases)('%s', (_, attendance, schedules, expected) => {
    const day = { dates: ['2025-03-11'], attendances: [attendance], schedules, hourlyRate: 50, config: RULES };
    expect(computePeriodDays({ ...day, timeZone: ZONE, now: NOW })).toMatchObject([expected]);
  });
});

test('a period rounds its sums, not its days', () => {
  // Three days of 20 minutes at 10.01 are 3.3367 each: 10.01 together, 10.02 if each were rounded first.
  const dates = periodDates('2025-03-10', '2025-03-12');
  const attendances = dates.map((date) => ({ ...shift(20), date }));
  const input = { dates, attendances, hourlyRate: 10.01, config: RULES, timeZone: ZONE, now: NOW };
  // Without a schedule all worked time is paid, so the three days add up to one full hour.
  expect(computePeriodSummary({ ...input, schedules: [] })).toMatchObject({ baseSalary: 10.01, totalSalary: 10.01 });
});

test('a fortnight', () => {
  // The two shifts on the 4th merge into 510 minutes, giving half an hour of overtime. The
  // auto-closed one on the 5th starts 16 minutes late, one beyond the tolerance, and costs the
  // minimum of 50.
  const attendances = [
    { ...shift(480), date: '2025-03-03' },
    { ...shift(240, { checkOut: '13:00:00' }), date: '2025-03-04' },
    { ...shift(270, { checkIn: '13:30:00' }), date: '2025-03-04' },
    { ...shift(480, { checkIn: '09:16:00', status: 'AUTO_CLOSED' }), date: '2025-03-05' },
    { ...shift(null), date: '2025-03-06' },
    // Sunday, and outside the period.
    { ...shift(300), date: '2025-03-09' },
    { ...shift(480), date: '2025-02-28' },
  ];
  const dates = periodDates('2025-03-01', '2025-03-15');
  const period = { dates, attendances, schedules: everyDay(), hourlyRate: 50, config: RULES, timeZone: ZONE, now: NOW };
  const summary = computePeriodSummary(period);
  // The period has 13 working days, 13 × 8 = 104 hours. Four of them have attendance, which leaves
  // 9 absences; the day without an exit is not one, though it pays nothing. Overtime is 0.5 hours
  // on the 4th plus 5 on the Sunday, and 24 paid hours × 50 = 1200.
  expect(summary).toEqual({
    totalScheduledHours: 104,
    totalWorkedHours: 29.5,
    totalPaidHours: 24,
    totalOvertimeHours: 5.5,
    overtimePay: 275,
    totalAbsences: 9,
    totalLateArrivals: 1,
    autoClosedDays: 1,
    missingClockOutDays: 1,
    baseSalary: 1200,
    lateDeductions: 50,
    holidayBonuses: 0,
    totalSalary: 1150,
  });
  // Hired on the 5th: the 1st and the days before it were no absences.
  expect(computePeriodSummary({ ...period, startDate: '2025-03-05' }).totalAbsences).toBe(8);

  // The overtime line is recognised by its id. Its 200 differs from the calculated 275 on purpose,
  // so that the text has to show both.
  const adjustments: ManualAdjustment[] = [
    { id: 'a', type: 'bonus', description: 'Puntualidad', amount: 100 },
    { id: OVERTIME_ADJUSTMENT_ID, type: 'bonus', description: 'Tiempo extra autorizado (5h 30m)', amount: 200 },
    { id: 'c', type: 'deduction', description: 'Préstamo', amount: 30 },
    { id: 'd', type: 'deduction', description: '', amount: 0 },
  ];
  const text = payrollBreakdownText(
    { ...summary, hourlyRate: 50 },
    { startDate: '2025-03-01', endDate: '2025-03-15' },
    adjustments,
  );
  // The total is 1150 + 100 + 200 - 30 = 1420: overtime counts only through its bonus line. The
  // adjustment of 0 gets no line.
  expect(text.split('\n')).toEqual([
    'Periodo: 2025-03-01 a 2025-03-15',
    'Horas pagadas: 24.00 hrs',
    'Tarifa por hora: $50.00',
    'Sueldo base: $1,200.00',
    'Faltas: 9',
    'Retardos: 1 (Descuento: $50.00)',
    'Tiempo extra: 5h 30m (calculado $275.00, se paga $200.00 como bono)',
    '---',
    'Ajustes manuales:',
    '  + Puntualidad: $100.00',
    '  + Tiempo extra autorizado (5h 30m): $200.00',
    '  - Préstamo: $30.00',
    '---',
    'Total: $1,420.00',
  ]);
});

test('a shift that two desks registered is paid once, also when the other one counts it for the next day', () => {
  const at = (date: string, from: string, to: string, minutesWorked: number, extra = {}) => ({
    ...shift(minutesWorked, { clockIn: `${from}-06:00`, clockOut: `${to}-06:00`, ...extra }),
    date,
  });
  const auto = { status: 'AUTO_CLOSED' } as const;
  // Counting all four rows would give 40 hours. The second pair overlaps although its rows have
  // different dates, so duplicates must be dropped before shifts are grouped by day.
  const summary = computePeriodSummary({
    dates: periodDates('2025-03-10', '2025-03-12'),
    attendances: [
      at('2025-03-10', '2025-03-10T09:00', '2025-03-10T17:00', 480),
      at('2025-03-10', '2025-03-10T09:01', '2025-03-10T21:01', 720, auto),
      at('2025-03-11', '2025-03-11T22:00', '2025-03-12T06:00', 480),
      at('2025-03-12', '2025-03-12T00:30', '2025-03-12T12:30', 720, auto),
    ],
    schedules: [],
    hourlyRate: 50,
    config: RULES,
    timeZone: ZONE,
    now: NOW,
  });
  expect(summary).toMatchObject({ totalPaidHours: 16, baseSalary: 800, autoClosedDays: 0 });
});

test('the totals of a table add rounded rows', () => {
  // Adding 0.1 three times in floating point gives 0.30000000000000004, which the exact comparison
  // below would reject.
  const row = { holidayBonuses: 0.1, lateDeductions: 0, totalSalary: 0.1 };
  const rows = ['a', 'b', 'c'].map((employeeId) => ({ ...row, employeeId }));
  // A null `paidAmount` falls back to `netAmount`, the status `none` makes the 9 count as nothing,
  // and the employee without an entry adds 0.
  const payments = new Map([
    ['a', { status: 'paid', netAmount: 5, paidAmount: null }],
    ['b', { status: 'none', paidAmount: 9 }],
  ]);
  expect(payrollTableTotals(rows, payments)).toEqual({
    totalBonuses: 0.3,
    totalDeductions: 0,
    totalSalary: 0.3,
    totalPaid: 5,
  });
});

describe('the payment sent to the server', () => {
  const payment = { employeeId: 'e', periodStart: '2025-03-01', periodEnd: '2025-03-15', baseAmount: 100.005 };
  const sent = { ...payment, baseAmount: 100.01 };
  // Zeros, blank notes, null, false and an unknown payment method are left out of the body. The
  // rate and monthly hours go along only when hours were worked. An amount of 1.005 has to become
  // 1.01 although floating point holds it slightly below the half.
  test.each([
    [{ bonuses: 0, deductions: 0, notes: '  ', branchId: null, allowOverlap: false, paymentMethod: 'tarjeta' }, {}],
    [
      { paymentMethod: 'efectivo', notes: ' x ' },
      { paymentMethod: 'CASH', notes: 'x' },
    ],
    [
      { paymentMethod: 'Transferencia bancaria', bonuses: 1.005 },
      { paymentMethod: 'TRANSFER', bonuses: 1.01 },
    ],
    [{ hourlyRate: 56.8181818, workedHours: 0, monthlyWorkHours: 176 }, {}],
    [
      { hourlyRate: 56.8181818, workedHours: 80.123456, monthlyWorkHours: 176, allowOverlap: true },
      { hourlyRate: 56.818182, workedHours: 80.1235, monthlyWorkHours: 176, allowOverlap: true },
    ],
  ])('%o', (input, expected) => {
    // `toEqual` treats a key holding undefined like an absent one, so this does not tell the two
    // apart.
    expect(buildEmployeePaymentBody({ ...payment, ...input })).toEqual({ ...sent, ...expected });
  });

  test('its date: now for today, noon for another day', () => {
    // Already the 2nd in UTC.
    const now = new Date('2025-04-02T02:00:00Z');
    // Today is judged in ZONE, where it is still 20:00 on the 1st. Noon there is 18:00 UTC. An
    // empty or impossible day falls back to now.
    expect(['2025-04-01', '2025-03-31', '', '2025-13-01'].map((day) => paidAtForPaymentDate(day, ZONE, now))).toEqual([
      now.toISOString(),
      '2025-03-31T18:00:00.000Z',
      now.toISOString(),
      now.toISOString(),
    ]);
  });

  test('a refusal because of an overlap is known by its words', () => {
    // Both a plain string and an Error are accepted, letter case does not matter, and null is
    // simply no overlap.
    const refusals = ['Ya existe un pago que se solapa con este periodo', new Error('send AllowOverlap'), 'Otro', null];
    expect(refusals.map(isOverlapError)).toEqual([true, true, false, false]);
  });
});

test('what is added to a payment and taken from it', () => {
  const line = (type: 'bonus' | 'deduction', amount: number) => ({
    id: `${type}${amount}`,
    type,
    description: '',
    amount,
  });
  // Holiday bonuses and late deductions join the manual lines: 200 + 100 and 50 + 30.
  expect(
    totalBonusesAndDeductions({ holidayBonuses: 200, lateDeductions: 50 }, [
      line('bonus', 100),
      line('bonus', 0),
      line('deduction', 30),
    ]),
  ).toEqual({ bonuses: 300, deductions: 80 });
  const overtime = (amount: number) => [{ ...line('bonus', amount), id: OVERTIME_ADJUSTMENT_ID }];
  // Three outcomes: no overtime line, one equal to the calculated amount, and one that differs,
  // where both amounts are shown.
  expect([[], overtime(33.33), overtime(20)].map((lines) => overtimeStatusText(33.33, lines))).toEqual([
    'no incluido',
    'agregado como bono',
    'calculado $33.33, se paga $20.00 como bono',
  ]);
});

test('an acknowledgement holds for one exact set of days', () => {
  const autoClosedDates = ['2025-03-03', '2025-03-01'];
  // The key is sorted, so the order in which the days arrive does not matter.
  const autoClosed = acknowledgementKey(autoClosedDates);
  expect(autoClosed).toBe('2025-03-01,2025-03-03');
  expect(reviewAcknowledgementErrors({ autoClosedDates, missingClockOutDates: [] }, { autoClosed })).toEqual({});
  // One more auto-closed day changes the key and voids the earlier confirmation. An empty list, as
  // in the check above, needs none.
  expect(
    reviewAcknowledgementErrors(
      { autoClosedDates: [...autoClosedDates, '2025-03-04'], missingClockOutDates: ['2025-03-05'] },
      { autoClosed },
    ),
  ).toEqual({
    autoClosed: 'Confirma que revisaste las jornadas cerradas automáticamente',
    missingClockOut: 'Confirma que revisaste los días sin salida: se pagan como 0 horas',
  });
});

test('names of periods, hours and stored rates', () => {
  expect(payPeriodLabel('2025-03-01', '2025-03-15')).toBe('Quincena 1 - Marzo 2025');
  expect(payPeriodLabel('2025-02-16', '2025-02-28')).toBe('Quincena 2 - Febrero 2025');
  // One day short of the month's end is no fortnight, so the label falls back to the plain dates.
  expect(payPeriodLabel('2025-02-16', '2025-02-27')).toBe('16 feb - 27 feb 2025');
  expect(payPeriodLabel('', '2025-02-27')).toBe('');
  // `map` also passes the index, so a second parameter added to `formatHours` would receive it
  // here.
  expect([0.5, 8, 0].map(formatHours)).toEqual(['0.500 hrs', '8.00 hrs', '0 hrs']);
  // The salary is worked back from the stored rate: 50.50 × 200 hours = 10,100.
  expect(paymentRateExplanation({ hourlyRate: 50.5, workedHours: 10, monthlyWorkHours: 200 })).toBe(
    '10.00 hrs × $50.50/hr = $505.00 · Tarifa: $10,100.00 mensual ÷ 200.0 h/mes',
  );
  expect(paymentRateExplanation({ hourlyRate: null, workedHours: 10 })).toContain('se capturo a mano');
  // A paid status takes the first amount, a partial one the second, and a pending one 0 even where
  // an amount is given.
  expect([
    paidAmountByStatus('PAID', 100, 0),
    paidAmountByStatus('PARTIALLY_PAID', 100, 40),
    paidAmountByStatus('PENDING', 100, 40),
  ]).toEqual([100, 40, 0]);
});
