/*
 * Checks the attendance rules from the stored row to the text on screen: the times shown for a
 * shift, the action that the checker offers, the exit typed for a forgotten shift, and the
 * settings used when the replica has gaps. The zone and the current instant are passed in, so the
 * cases can place shifts across midnight, UTC day changes and clock changes. Expected instants are
 * mostly in UTC, while typed times and texts are in the gym's zone.
 */
import { describe, expect, test } from 'vitest';
import { HOUR_MS } from '../../days/time-zones';
import { resolveAttendanceConfig } from './attendance-config';
import {
  mapAttendanceRow,
  parseManualClockOut,
  resolveAttendanceAction,
  suggestedClockOutTime,
} from './attendance-records';
import { formatDuration, isoWithZoneOffset, manualClockOutNote, shiftDayLabel, zonedDateTime } from './checker-times';
import { normalizeSchedule } from './schedules';

const ZONE = 'America/Mexico_City';
const LATER = new Date('2025-03-09T00:00:00Z');

test("a stored shift shows the gym's times", () => {
  // 04:10:59.5 UTC on the 5th is 22:10:59 on the 4th in Mexico City; the fraction is dropped.
  const row = { id: 'a', work_date: '2025-03-04', clock_in: '2025-03-05 04:10:59.5Z', clock_out: null, is_synced: 1 };
  expect(mapAttendanceRow({ ...row, minutes_worked: 485.4 }, ZONE)).toMatchObject({
    date: '2025-03-04',
    checkIn: '22:10:59',
    checkOut: null,
    workHours: '08:05',
    isSynced: true,
  });
  // Without minutes_worked the hours are null, not "00:00".
  expect(mapAttendanceRow(row, ZONE).workHours).toBeNull();
});

describe('what the checker offers', () => {
  const open = { hasCheckedIn: true, hasCheckedOut: false, attendanceId: 'a', workDate: '2025-03-04' };
  const checkInTime = '2025-03-04T08:00:00.000-06:00';
  // The limit is inclusive: one millisecond before 12 hours the shift can still be checked out,
  // and at exactly 12 a new entry is offered, but the old shift must be closed first. An entry
  // time that can't be read never expires, even after 99 hours.
  test.each([
    ['nothing recorded', null, 12, 0, 'CHECK_IN', false],
    ['a finished shift', { ...open, hasCheckedOut: true, checkInTime }, 12, 13, 'DONE', false],
    ['a shift just under the limit', { ...open, checkInTime }, 12, 12 - 1 / HOUR_MS, 'CHECK_OUT', false],
    ['a shift exactly at the limit', { ...open, checkInTime }, 12, 12, 'CHECK_IN', true],
    ['no limit of its own', { ...open, checkInTime }, 0, 11, 'CHECK_OUT', false],
    ['a limit of 8 hours', { ...open, checkInTime }, 8, 9, 'CHECK_IN', true],
    ['an unreadable entry', { ...open, checkInTime: 'ayer' }, 12, 99, 'CHECK_OUT', false],
  ])('%s', (_, todayAttendance, autoClockOutAfterHours, hoursLater, action, requiresPreviousShiftClose) => {
    const now = Date.parse(checkInTime) + hoursLater * HOUR_MS;
    expect(resolveAttendanceAction({ todayAttendance, autoClockOutAfterHours, now })).toEqual({
      action,
      requiresPreviousShiftClose,
    });
  });
});

describe('a typed exit', () => {
  // LATER is days after the default entry, so only rows with their own `now` can fail for an exit
  // in the future.
  const exitAt = (time: string, clockIn = '2025-03-04T08:00:00.000-06:00', now = LATER, timeZone = ZONE) =>
    parseManualClockOut({ ctx: { clockIn, timeZone }, time, now, autoClockOutAfterHours: 12 });

  // An exit 30 seconds after the entry is refused, being less than a full minute. 06:00 after an
  // entry at 22:00 means the next morning, 12:00 UTC, one minute after that row's `now`. In
  // Tijuana, 22:00 to 22:00 lasts 25 hours that night, so the 24-hour limit must count elapsed
  // time, not clock time.
  test.each([
    ['18:3', 'Formato de hora inválido (HH:MM)'],
    ['7:30', 'Formato de hora inválido (HH:MM)'],
    ['24:00', 'Formato de hora inválido (HH:MM)'],
    ['18.30', 'Formato de hora inválido (HH:MM)'],
    ['18:30', 'No se pudo leer la hora de entrada del turno anterior', 'ayer'],
    ['08:01', 'La salida debe ser posterior a la entrada', '2025-03-04T08:00:30-06:00'],
    [
      '06:00',
      'La salida no puede ser posterior a la hora del acceso',
      '2025-03-04T22:00:00-06:00',
      '2025-03-05T11:59:00Z',
    ],
    // Clocks in Tijuana are set back in the night of 2 November.
    [
      '22:00',
      'La jornada no puede pasar de 24h',
      '2025-11-01T22:00:00-07:00',
      '2025-11-04T00:00:00Z',
      'America/Tijuana',
    ],
  ])('%s is refused: %s', (time, error, clockIn?: string, now?: string, zone?: string) => {
    expect(exitAt(time, clockIn, now ? new Date(now) : LATER, zone)).toEqual({ ok: false, error });
  });

  // A time that isn't after the entry on the same day rolls to the next, so 08:00 after 08:00
  // gives exactly 24 hours, which is still accepted. 721 minutes pass the threshold of 12 hours,
  // 720; that sets a flag but doesn't refuse the exit.
  test.each([
    [' 18:30 ', undefined, '2025-03-05T00:30:00.000Z', 630, false, false, 'mar 4 mar, 18:30 · 10h 30m'],
    ['20:01', undefined, '2025-03-05T02:01:00.000Z', 721, false, true, 'mar 4 mar, 20:01 · 12h 1m'],
    ['06:00', '2025-03-04T22:00:00-06:00', '2025-03-05T12:00:00.000Z', 480, true, false, 'mié 5 mar, 06:00 · 8h'],
    ['08:00', undefined, '2025-03-05T14:00:00.000Z', 1440, true, true, 'mié 5 mar, 08:00 · 24h'],
  ])('%s after an entry at %s', (time, clockIn, at, minutesWorked, rolledToNextDay, exceeds, preview) => {
    expect(exitAt(time, clockIn)).toEqual({
      ok: true,
      at: new Date(at),
      minutesWorked,
      rolledToNextDay,
      exceedsAutoCloseThreshold: exceeds,
      preview,
    });
  });

  // 21:00 would make 13 hours, over the threshold of 12, so nothing is suggested.
  test.each([
    ['the scheduled end', '17:00:00', 1, '17:00'],
    ['a night schedule', '06:00', 1, '06:00', '2025-03-04T22:00:00-06:00'],
    ['one that would need a confirmation', '21:00', 1, ''],
    ['an inactive one', '17:00', 0, ''],
  ])(
    'is suggested from the schedule: %s',
    (_, end_time, is_active, expected, clockIn = '2025-03-04T08:00:00-06:00') => {
      // 4 March 2025 is a Tuesday. The night entry at 22:00 is already Wednesday in UTC, so the
      // schedule must be found by the gym's day.
      const schedules = [normalizeSchedule({ day_of_week: 'TUESDAY', start_time: '09:00:00', end_time, is_active })];
      const ctx = { clockIn, timeZone: ZONE };
      expect(suggestedClockOutTime({ ctx, schedules, now: LATER, autoClockOutAfterHours: 12 })).toBe(expected);
    },
  );
});

test("times are stored with the offset of the gym's zone", () => {
  const instant = new Date('2025-03-04T14:02:11.345Z');
  expect(isoWithZoneOffset(instant, ZONE)).toBe('2025-03-04T08:02:11.345-06:00');
  expect(isoWithZoneOffset(instant, 'Europe/London')).toBe('2025-03-04T14:02:11.345+00:00');
  expect(isoWithZoneOffset(instant, 'Asia/Kolkata')).toBe('2025-03-04T19:32:11.345+05:30');
  expect(manualClockOutNote(' Turno doble ', instant, ZONE)).toBe(
    'Turno doble [Salida capturada manualmente: 04/03/2025 08:02]',
  );
  // Clocks go back early that day, so noon is at -08:00; the offset of midnight would give 19:00
  // UTC.
  expect(zonedDateTime('2025-11-02', 12, 0, 'America/Tijuana').toISOString()).toBe('2025-11-02T20:00:00.000Z');
  expect(shiftDayLabel('2025-03-05T04:00:00Z', ZONE)).toBe('mar 4 mar');
});

// 0.004 hours are about 14 seconds. 1.9999 hours must be rounded to 120 minutes before they are
// split, or they could read "1h 60m".
test.each([
  [0.004, '<1m'],
  [0.75, '45m'],
  [1.5, '1h 30m'],
  [2, '2h'],
  [1.9999, '2h'],
  [-1, '0m'],
  [NaN, '0m'],
])('%s hours are %s', (hours, text) => {
  expect(formatDuration(hours)).toBe(text);
});

test('rules that the replica holds as NULL or as text', () => {
  // Numeric text is converted and a stored 0 is kept. Null, absent fields, text that is no number
  // and an unknown pay period get the defaults.
  expect(
    resolveAttendanceConfig({
      id: 'c',
      autoClockOutAfterHours: '8',
      lateToleranceMinutes: 0,
      minimumLateDeduction: 'nada',
      holidayMultiplier: null,
      defaultPayPeriod: 'yearly',
    }),
  ).toEqual({
    id: 'c',
    gymId: '',
    createdAt: '',
    updatedAt: '',
    autoClockOutAfterHours: 8,
    lateToleranceMinutes: 0,
    minimumLateDeduction: 50,
    holidayMultiplier: 2,
    defaultPayPeriod: 'biweekly',
    absentToleranceMinutes: 60,
    toleranceMinutesLate: 10,
  });
});
