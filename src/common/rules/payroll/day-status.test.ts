/*
 * Pins down how a day of attendance is judged, from the holiday calendar and the late and absent
 * limits to the day an entry belongs to and the merging of several shifts. Most of the cases are
 * tables that sit right on a boundary, with one row just before a limit and one just after it.
 * Times are built with a fixed offset of -06:00 and the current moment is passed in, so the
 * results don't depend on when the tests run. The records are spread from one open template and
 * name only what matters to the case.
 */
import { describe, expect, test } from 'vitest';
import { ATTENDANCE_CONFIG_DEFAULTS } from './attendance-config';
import {
  type AttendanceDay,
  clockOutState,
  computeDayStatus,
  type DayContext,
  lateMinutesOf,
  mergeAttendanceDay,
  missingClockOutText,
  workedHoursOf,
} from './day-status';
import { holidayName, isPaidHoliday } from './holidays';
import { workDayOf } from './schedules';

const ZONE = 'America/Mexico_City';
const DAY_SHIFT = { startTime: '09:00:00', endTime: '17:00:00' };
/**
 * Ends on the day after it began, so the end is a smaller time of day than the start.
 */
const NIGHT_SHIFT = { startTime: '22:00', endTime: '06:00' };
/**
 * Somebody who comes early for this one clocks in on the day before.
 */
const MIDNIGHT_SHIFT = { startTime: '00:00', endTime: '08:00' };
/**
 * Template for the records below. It has no instants, so a case that sets only `checkIn` is judged
 * by the time of day alone.
 */
const OPEN: AttendanceDay = {
  checkIn: null,
  checkOut: null,
  clockIn: null,
  clockOut: null,
  minutesLate: null,
  minutesWorked: null,
  status: 'PRESENT',
};

/** The instant at which the gym's clocks show that. */
const at = (day: string, time: string) => new Date(`${day}T${time}:00-06:00`);

// The paid day is the observed Monday: in 2025 that is February 3rd, while the 5th keeps its name
// but isn't paid. In 2024 the 5th is itself a Monday, so it is paid under its plain name.
test.each([
  ['2024-02-05', true, 'Día de la Constitución'],
  ['2025-02-03', true, 'Día de la Constitución (Observado)'],
  ['2025-02-05', false, 'Día de la Constitución'],
  ['2022-03-21', true, 'Natalicio de Benito Juárez'],
  ['2025-03-17', true, 'Natalicio de Benito Juárez (Observado)'],
  ['2023-11-20', true, 'Día de la Revolución'],
  ['2025-11-17', true, 'Día de la Revolución (Observado)'],
  ['2025-05-01', true, 'Día del Trabajo'],
  ['2025-05-05', false, null],
])('holiday: %s', (day, isPaid, name) => {
  expect([isPaidHoliday(day), holidayName(day)]).toEqual([isPaid, name]);
  // Built from parts, with months counted from 0, to get noon on this computer's clock. Parsing
  // the day as text would give midnight in UTC, which is still the day before in zones west of it.
  const noon = new Date(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8)), 12);
  expect([isPaidHoliday(noon), holidayName(noon)]).toEqual([isPaid, name]);
});

describe('what a day was', () => {
  // One minute before the day shift ends on the 12th. The 11th is therefore over, the 12th is
  // undecided and the 13th is still to come.
  const NOW = at('2025-03-12', '16:59');
  const cases: [
    title: string,
    day: string,
    schedule: typeof DAY_SHIFT | null,
    checkIn: string | null,
    expected: string,
    context?: DayContext,
  ][] = [
    ['exactly at the late tolerance', '2025-03-11', DAY_SHIFT, '09:15:59', 'present 0'],
    ['a minute later', '2025-03-11', DAY_SHIFT, '09:16:00', 'late 16'],
    ['exactly at the absent tolerance', '2025-03-11', DAY_SHIFT, '10:00:00', 'late 60'],
    ['a minute later still', '2025-03-11', DAY_SHIFT, '10:01:00', 'absent 61'],
    ['no entry on a day that is over', '2025-03-11', DAY_SHIFT, null, 'absent 0'],
    ['today before the shift has ended', '2025-03-12', DAY_SHIFT, null, 'pending 0'],
    ['today once it has', '2025-03-12', DAY_SHIFT, null, 'absent 0', { now: at('2025-03-12', '17:00') }],
    [
      'a night shift that began today',
      '2025-03-12',
      NIGHT_SHIFT,
      null,
      'pending 0',
      { now: at('2025-03-12', '23:59') },
    ],
    ['the same on the next day', '2025-03-12', NIGHT_SHIFT, null, 'absent 0', { now: at('2025-03-13', '00:00') }],
    ['tomorrow', '2025-03-13', DAY_SHIFT, null, 'pending 0'],
    ['a holiday to come', '2025-03-17', DAY_SHIFT, null, 'pending 0'],
    ['a holiday that was worked, late', '2025-02-03', DAY_SHIFT, '11:00:00', 'holiday 0'],
    ['a holiday that was not worked', '2025-02-03', DAY_SHIFT, null, 'day_off 0'],
    ['a date that is only commemorated', '2025-02-05', DAY_SHIFT, null, 'absent 0'],
    ['a rest day that was worked', '2025-03-11', null, '11:00:00', 'day_off 0'],
    ['before the first day of work', '2025-03-10', DAY_SHIFT, null, 'day_off 0', { startDate: '2025-03-11' }],
    ['the first day itself', '2025-03-11', DAY_SHIFT, null, 'absent 0', { startDate: '2025-03-11T00:00:00Z' }],
    ['after the last day', '2025-03-11', DAY_SHIFT, null, 'day_off 0', { endDate: '2025-03-10' }],
    ['an entry before the first day', '2025-03-10', DAY_SHIFT, '09:20:00', 'late 20', { startDate: '2025-03-11' }],
  ];
  test.each(cases)('%s', (_, day, schedule, checkIn, expected, context) => {
    const attendance = checkIn ? { ...OPEN, checkIn } : null;
    // The case's context is spread after the default `now`, so a case can set its own moment.
    const { status, lateMinutes } = computeDayStatus(schedule, attendance, ATTENDANCE_CONFIG_DEFAULTS, day, ZONE, {
      now: NOW,
      ...context,
    });
    expect(`${status} ${lateMinutes}`).toBe(expected);
  });

  test('a night shift that somebody comes for after midnight', () => {
    const clockIn = at('2025-03-12', '00:30').toISOString();
    const attendance = { ...OPEN, clockIn, checkIn: '00:30:00' };
    const statusOn = (day: string) =>
      computeDayStatus(NIGHT_SHIFT, attendance, ATTENDANCE_CONFIG_DEFAULTS, day, ZONE, { now: NOW });
    // From 22:00 on the 11th to 00:30 on the 12th are 150 minutes, beyond the 60 that still count
    // as late. It takes the instant to see this, as 00:30 alone looks earlier than 22:00.
    expect(statusOn('2025-03-11')).toEqual({ status: 'absent', lateMinutes: 150 });
  });

  test('a shift that begins at midnight, for which somebody comes before it', () => {
    // Ten minutes early. Read as a time of day on the 11th, 23:50 would be 1430 minutes after the
    // start.
    const attendance = { ...OPEN, clockIn: at('2025-03-10', '23:50').toISOString(), checkIn: '23:50:00' };
    expect(
      computeDayStatus(MIDNIGHT_SHIFT, attendance, ATTENDANCE_CONFIG_DEFAULTS, '2025-03-11', ZONE, { now: NOW }),
    ).toEqual({ status: 'present', lateMinutes: 0 });
  });

  test("the day is the gym's, not that of UTC", () => {
    // 01:00 UTC on the 13th is still the evening of the 12th at the gym.
    const context = { now: new Date('2025-03-13T01:00:00Z') };
    expect(computeDayStatus(DAY_SHIFT, null, ATTENDANCE_CONFIG_DEFAULTS, '2025-03-13', ZONE, context).status).toBe(
      'pending',
    );
  });
});

// The greater of the recorded minutes and those between the two times counts: 09:30 against 09:00
// gives 30 over a recorded 5. A negative difference, as in the last case, counts as 0.
test.each([
  ['what was recorded, when that is more', '09:00', 20, '09:00:00', 20],
  ['what the clock says, when that is more', '09:00', 5, '09:30:00', 30],
  ['seconds never count', '22:00', 0, '22:10:59', 10],
  ['an entry after midnight against a start before it', '22:00', 0, '00:30:00', 0],
])('late minutes: %s', (_, start, minutesLate, checkIn, expected) => {
  expect(lateMinutesOf(start, { ...OPEN, minutesLate, checkIn })).toBe(expected);
});

/**
 * Weekdays count from 0 for Sunday, so 2 is a Tuesday and 3 a Wednesday.
 */
const week = (shift: typeof DAY_SHIFT, weekdays: readonly number[]) =>
  weekdays.map((dayOfWeek) => ({ ...shift, dayOfWeek, isActive: true }));

// At 00:30 on Wednesday the shift of Tuesday evening is still running, so the entry counts for
// Tuesday if there was such a shift. At 05:40 the morning shift that starts 20 minutes later takes
// precedence over the night shift that is about to end. Before a shift at midnight, 15 minutes
// early counts for the next day and 90 minutes early doesn't.
test.each([
  ['after midnight, for the shift of the evening before', '00:30', week(NIGHT_SHIFT, [2, 3]), '2025-03-11'],
  ['once that shift is over', '06:00', week(NIGHT_SHIFT, [2, 3]), '2025-03-12'],
  ['in time', '21:50', week(NIGHT_SHIFT, [2, 3]), '2025-03-12'],
  ['after a free evening', '00:30', week(NIGHT_SHIFT, [3]), '2025-03-12'],
  [
    'early for a morning shift after a night shift',
    '05:40',
    [...week(NIGHT_SHIFT, [2]), ...week({ startTime: '06:00', endTime: '14:00' }, [3])],
    '2025-03-12',
  ],
  ['for a day shift', '00:30', week(DAY_SHIFT, [2, 3]), '2025-03-12'],
  ['shortly before a shift that begins at midnight', '23:45', week(MIDNIGHT_SHIFT, [3, 4]), '2025-03-13'],
  ['long before it', '22:30', week(MIDNIGHT_SHIFT, [4]), '2025-03-12'],
  ['in the middle of the day, without a schedule', '12:00', [], '2025-03-12'],
])('the day that an entry counts for: %s', (_, time, schedules, expected) => {
  // A Wednesday.
  expect(workDayOf(at('2025-03-12', time), schedules, ZONE)).toBe(expected);
});

describe('several shifts on one day', () => {
  // The two instants are written in different forms on purpose of the merge: 08:00 at -06:00 is
  // 14:00 UTC, which leaves 240 minutes until 18:00 UTC.
  const morning: AttendanceDay = {
    ...OPEN,
    checkIn: '08:00:00',
    checkOut: '12:00:00',
    clockIn: '2025-03-11T08:00:00.000-06:00',
    clockOut: '2025-03-11 18:00:00Z',
    minutesWorked: 240,
    minutesLate: 3,
  };
  const afternoon: AttendanceDay = {
    ...OPEN,
    checkIn: '13:00:00',
    clockIn: '2025-03-11 19:00:00.12Z',
    status: 'AUTO_CLOSED',
  };

  // The later shift is passed first, so the order has to come from the instants. The merged day
  // keeps the morning's exit, and only `hasOpenShift` tells that the afternoon has none.
  test('the first entry, the last exit and all hours', () => {
    // As text, "2025-03-11 19:…" comes before "2025-03-11T08:…".
    expect(mergeAttendanceDay([afternoon, morning])).toEqual({
      ...morning,
      wasAutoClosed: true,
      hasOpenShift: true,
    });
    // `toBe` asks for the same object: a single record comes back as it is, without the added
    // flags.
    expect(mergeAttendanceDay([afternoon])).toBe(afternoon);
    expect(mergeAttendanceDay([])).toBeNull();
  });

  // An open day shift is in progress until the day ends, not just until 17:00. A night shift lasts
  // until its end on the next morning, and 06:00 itself is already too late. Without a schedule
  // midnight decides.
  test.each([
    ['2025-03-11', '17:00', DAY_SHIFT, 'in_progress'],
    ['2025-03-12', '00:00', DAY_SHIFT, 'missing_clock_out'],
    ['2025-03-12', '05:59', NIGHT_SHIFT, 'in_progress'],
    ['2025-03-12', '06:00', NIGHT_SHIFT, 'missing_clock_out'],
    ['2025-03-12', '00:00', null, 'missing_clock_out'],
  ])('an open one on %s at %s', (today, time, schedule, expected) => {
    const day = mergeAttendanceDay([morning, afternoon]);
    expect(clockOutState(day, '2025-03-11', ZONE, schedule, at(today, time))).toBe(expected);
    // A shift with an exit is closed at each of these moments, whatever the schedule.
    expect(clockOutState(morning, '2025-03-11', ZONE, schedule, at(today, time))).toBe('closed');
  });

  test('hours come from the server, else from the instants, else from the clock', () => {
    // The recorded 90 minutes win although the clock times span four hours. The next two lines
    // take away first the minutes and then the entry's instant, and both fallbacks arrive at 4.
    expect(workedHoursOf({ ...morning, minutesWorked: 90 })).toBe(1.5);
    expect(workedHoursOf({ ...morning, minutesWorked: null })).toBe(4);
    expect(workedHoursOf({ ...morning, minutesWorked: null, clockIn: null })).toBe(4);
    expect(workedHoursOf(afternoon)).toBe(0);
  });
});

// The noun, the verb and the pronoun all change with the number, and "día" needs a different
// sentence from "jornada", so each combination is written out.
test('the notice of days without an exit', () => {
  expect([
    missingClockOutText(1, 'día'),
    missingClockOutText(2, 'día'),
    missingClockOutText(1, 'jornada'),
    missingClockOutText(2, 'jornada'),
  ]).toEqual([
    '1 día sin salida en el periodo: su jornada cuenta 0 horas hasta que alguien la cierre.',
    '2 días sin salida en el periodo: sus jornadas cuentan 0 horas hasta que alguien las cierre.',
    '1 jornada sin salida en el periodo: cuenta 0 horas hasta que alguien la cierre.',
    '2 jornadas sin salida en el periodo: cuentan 0 horas hasta que alguien las cierre.',
  ]);
});
