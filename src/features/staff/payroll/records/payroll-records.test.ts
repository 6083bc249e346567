/*
 * Checks the payroll rules that work on plain values, without rendering a component or reaching a
 * server. Rows as the database or the server would deliver them go in, with amounts as text, nulls
 * and broken JSON among them, and the expected sums, texts and dates are written out by hand. The
 * tests share a time zone, one sample payout and a small builder of payments, none of which is
 * changed, so they can run in any order.
 */
import { expect, test } from 'vitest';
import { reviewFlagsKey } from '@/common/rules/payroll/wage-rules';
import { validateCoverAmount } from '../cover/validate-cover-amount';
import { exportDateCell, payrollExportColumns } from '../export/use-payroll-export';
import { foldPaymentStatuses } from '../public/payroll-payments';
import type { PayrollExportRow } from './employee-payments-service';
import { formatDayMonthTime, paymentOriginText, paymentPayoutDifference, paymentProgress } from './payment-origin';
import type { PaymentPayout, PayrollPaymentRow } from './payment-reads';
import { buildPayoutBreakdown, parseReviewFlags } from './payout-reviews';
import { payrollExportPeriod, payrollRangeOf } from './payroll-range';

/**
 * Six hours behind UTC on the dates used here, so that an evening in the gym already falls on the
 * next day in UTC.
 */
const ZONE = 'America/Mexico_City';

test('an employee with several payments for a period: the furthest decides, the sums are of all, no rate is frozen', () => {
  const row = { deductions: 10, bonuses: 0, hourly_rate: 50, worked_hours: 80, monthly_work_hours: 208 };
  const found = foldPaymentStatuses(
    [
      { ...row, employee_id: 'a', payment_id: 'paid', status: 'PAID', net_amount: 1000, paid_amount: 0 },
      { ...row, employee_id: 'a', payment_id: 'part', status: 'PARTIALLY_PAID', net_amount: 500, paid_amount: 200.1 },
      { ...row, employee_id: 'b', payment_id: 'open', status: 'PENDING', net_amount: 300, paid_amount: null },
      { ...row, employee_id: 'stranger', payment_id: 'x', status: 'PAID', net_amount: 1, paid_amount: 1 },
    ],
    ['a', 'b', 'c'],
  );
  // Each employee asked for gets an entry, in the order asked, even without a payment; a row of
  // somebody else is ignored.
  expect([...found.keys()]).toEqual(['a', 'b', 'c']);
  // The PAID row counts with its whole net although its paid amount is 0: 1000 + 200.1 = 1200.1.
  // Both rows have the same hourly rate, yet none is reported, because two payments were folded
  // into one.
  expect(found.get('a')).toMatchObject({
    status: 'paid',
    paymentId: 'paid',
    netAmount: 1500,
    paidAmount: 1200.1,
    totalDeductions: 20,
    paymentCount: 2,
    frozenHourlyRate: null,
  });
  expect(found.get('b')).toMatchObject({ status: 'pending', netAmount: 300, paidAmount: 0, frozenHourlyRate: 50 });
  expect(found.get('c')).toMatchObject({ status: 'none', netAmount: null, paymentId: null });
});

test('what neither attendance nor corrections explain of a wage, and unreadable data', () => {
  // The c_ values are in cents, so each entry adds 200 pesos.
  const entry = { payout_id: '11111111-1111-4111-8111-111111111111', m_from: 0, m_to: 60, c_from: 0, c_to: 20_000 };
  // One entry to count, one that was agreed not to be paid, and one whose day can't be read and
  // which has to vanish from both lists.
  const adjustments = JSON.stringify([
    { ...entry, d: '2026-03-05' },
    { ...entry, d: '2026-03-04', descartado: true, motivo: 'Pagado aparte' },
    { ...entry, d: 'ayer' },
  ]);
  const wage = { total_amount: '1500.00', suggested_amount: '1200.00', adjustments, difference_reason: ' ' };
  expect(buildPayoutBreakdown(wage)).toMatchObject({
    semana: 120_000,
    diferencia: 10_000,
    motivo: null,
    correcciones: [{ d: '2026-03-05', cents: 20_000, invalido: false }],
    descartados: [{ d: '2026-03-04', motivo: 'Pagado aparte' }],
  });
  // An empty suggestion must not be taken for zero: with it null, the difference is null as well.
  const unreadable = buildPayoutBreakdown({ ...wage, suggested_amount: '', adjustments: '{' });
  expect(unreadable).toMatchObject({ semana: null, diferencia: null, correcciones: [] });
  expect([parseReviewFlags('turno_ajeno'), parseReviewFlags(null)]).toEqual([[], []]);
  expect(reviewFlagsKey(['sin_motivo', 'turno_ajeno', 'sin_motivo'])).toBe('sin_motivo|turno_ajeno');
});

const PAYOUT: PaymentPayout = {
  id: 'w',
  totalAmount: 1150,
  cashAmount: 1150,
  suggestedAmount: 1000,
  differenceReason: null,
  paidAt: '2026-03-10 04:05:00Z',
  voidedAt: null,
  cashierName: 'Beto Gil',
};
/**
 * The cast lets a test name only the fields it needs; a function that reads another one gets
 * undefined.
 */
const payment = (values: Partial<PayrollPaymentRow>) =>
  ({ source: 'PAYROLL', status: 'PAID', netAmount: 1000, paidAmount: 0, ...values }) as PayrollPaymentRow;

test('where a payment came from, on the calendar of the gym', () => {
  const fromDrawer = payment({ source: 'CASH_REGISTER', payout: PAYOUT });
  // 04:05 UTC on March 10 is 22:05 on March 9 in the gym, so both the day and the hour change.
  expect(paymentOriginText(fromDrawer, ZONE)).toBe('Efectivo desde caja · turno de Beto Gil · 9 mar 22:05');
  expect(paymentPayoutDifference(fromDrawer)).toBe(150);
  expect(paymentOriginText(payment({}), ZONE)).toBe('Nómina');
  expect(paymentOriginText(payment({ paymentMethod: 'CHECK', paidByName: 'Ana' }), ZONE)).toBe(
    'Cheque · registrado por Ana',
  );
  expect(formatDayMonthTime('ayer', ZONE)).toBe('');
});

test.each([
  [{ status: 'PAID' }, { paid: 1000, pending: 0, percent: 100 }],
  [
    { status: 'PARTIALLY_PAID', paidAmount: 400 },
    { paid: 400, pending: 600, percent: 40 },
  ],
  [{ status: 'CANCELLED' }, { paid: 0, pending: 0, percent: 0 }],
] as const)('%o is paid so far: %o', (values, progress) =>
  expect(paymentProgress(payment(values))).toMatchObject(progress),
);

// The amounts are in cents, so 150_000 is the 1500.00 still owed, and paying exactly that is
// allowed. In the last case 100 + 1 covers 101 only because the cut with -50 counts as nothing
// instead of being subtracted.
test.each([
  ['TRANSFER', null, [], 'Escribe un importe válido, p. ej. 1500.00.'],
  ['TRANSFER', 0, [], 'El importe tiene que ser mayor que cero.'],
  ['TRANSFER', 150_001, [], 'Pasa de lo que falta por pagar de este sueldo.'],
  ['TRANSFER', 150_000, [], null],
  ['CASH_REGISTER', 100, [], 'Elige el corte del que salió el dinero.'],
  ['CASH_REGISTER', 101, [100], 'Ese corte no tiene tanto efectivo. Elige otro corte más para completar.'],
  ['CASH_REGISTER', 101, [100, -50], 'Los cortes elegidos no juntan tanto efectivo. Elige otro corte más.'],
  ['CASH_REGISTER', 101, [100, 1, -50], null],
] as const)('covering by %s with %s from %j: %s', (metodo, importe, cuts, problem) => {
  const turnos = cuts.map((disponible) => ({ disponible }));
  expect(validateCoverAmount({ metodo, importe, pendiente: 150_000, turnos })).toBe(problem);
});

test('the sheet dates an evening payment by the gym, and counts what was paid by the state', () => {
  // 04:30 UTC is 22:30 of the evening before, and in 2026 the day before March 1 is February 28.
  expect(exportDateCell('2026-03-01T04:30:00Z', ZONE)).toBe('2026-02-28');
  // A plain day has no time to convert and stays as it is; a value that can't be read leaves the
  // cell empty.
  expect(['2026-03-01', '2026-02-30x', null].map((value) => exportDateCell(value, ZONE))).toEqual([
    '2026-03-01',
    '',
    '',
  ]);
  const row = {
    employeeName: 'Ana',
    employeeLastName: null,
    baseAmount: null,
    netAmount: 8000,
    paidAmount: 5000,
    status: 'PARTIALLY_PAID',
    paymentMethod: 'VALES',
  } as PayrollExportRow;
  const cells = Object.fromEntries(payrollExportColumns(ZONE).map(({ header, value }) => [header, value(row)]));
  // A missing salary is exported as 0 and a missing position as empty text, while a payment method
  // without a label keeps its raw name.
  expect(cells).toMatchObject({
    Empleado: 'Ana',
    Puesto: '',
    'Sueldo base': 0,
    'Neto a pagar': 8000,
    Pagado: 5000,
    Estado: 'Pagado en parte',
    'Método de pago': 'VALES',
  });
});

test('without a range the table has every period, and the export the current month', () => {
  // 2028 is a leap year, so the end of the month can't be a fixed 28.
  expect(payrollRangeOf('month', '2028-02-10')).toEqual({ from: '2028-02-01', to: '2028-02-29' });
  expect(payrollRangeOf(null, '2028-02-10')).toBeNull();
  // The same null that shows every period in the table falls back to the month of the given day
  // here.
  expect(payrollExportPeriod(null, '2028-02-10')).toEqual({ periodStart: '2028-02-01', periodEnd: '2028-02-29' });
});
