/*
 * Checks how the days of half a month fall into unpaid periods, against payments that cover none,
 * some or all of them. Each case computes the same days of March 2025 with `computePeriodDays`,
 * hands them to `unpaidPeriods` with payments of its own, and compares dates and pay exactly. A
 * worked day is 8 hours at 50, so 400.
 */
import { expect, test } from 'vitest';
import { ATTENDANCE_CONFIG_DEFAULTS } from './attendance-config';
import { computePeriodDays, periodDates } from './period-pay';
import { unpaidPeriods } from './unpaid-days';

/** A shift of eight hours, at 50 pesos each. */
const shift = (day: number, more: object = {}) => ({
  date: march(day),
  checkIn: '09:00:00',
  checkOut: '17:00:00',
  clockIn: `${march(day)}T09:00:00-06:00`,
  clockOut: null,
  minutesLate: 0,
  status: 'PRESENT' as const,
  minutesWorked: 480,
  ...more,
});
const march = (day: number) => `2025-03-${String(day).padStart(2, '0')}`;
const payment = (from: number, to: number) => ({ periodStart: march(from), periodEnd: march(to) });

/**
 * Monday to Thursday, then Monday to Wednesday of the next week. Friday the 7th is scheduled but
 * has no record, so it adds nothing to the period around it.
 */
const WORKED = [3, 4, 5, 6, 10, 11, 12];

// Seven days at 400 make 2800; a payment from the 11th on leaves five of them, so 2000.
test.each<[title: string, payments: [from: number, to: number][], unpaid: [from: number, to: number, pay: number][]]>([
  ['without a payment, from the first day that earned pay to the last', [], [[3, 12, 2800]]],
  ['paid as a whole', [[1, 15]], []],
  ['a payment that only touches the period', [[11, 31]], [[3, 10, 2000]]],
  ['a payment in the middle leaves two periods', [[5, 10]], [[3, 4, 800], [11, 12, 800]]], // prettier-ignore
  ['two payments that leave only days off', [[1, 6], [10, 15]], []], // prettier-ignore
])('%s', (_, payments, unpaid) => {
  const days = computePeriodDays({
    dates: periodDates(march(1), march(15)),
    schedules: [1, 2, 3, 4, 5].map((dayOfWeek) => ({
      dayOfWeek,
      startTime: '09:00',
      endTime: '17:00',
      isActive: true,
    })),
    attendances: [
      ...WORKED.map((day) => shift(day)),
      // Worth nothing: no exit, and a late arrival that costs more than the minutes after it.
      shift(13, { checkOut: null, minutesWorked: null }),
      shift(14, { checkIn: '16:30:00', minutesWorked: 30 }),
    ],
    hourlyRate: 50,
    config: ATTENDANCE_CONFIG_DEFAULTS,
    timeZone: 'America/Mexico_City',
    now: new Date('2025-04-01T18:00:00Z'),
  });
  const found = unpaidPeriods(
    days,
    payments.map((span) => payment(...span)),
    50,
  );
  expect(found).toEqual(unpaid.map(([from, to, pay]) => ({ ...payment(from, to), pay })));
});
