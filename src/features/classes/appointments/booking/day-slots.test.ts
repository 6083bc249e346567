/*
 * Checks the times of whole days by writing both the day and its result as short text. `slotsOf`
 * turns a `Day` into the arguments of `buildDaySlots` and joins the slots into one line, where a
 * free time stands alone and a taken one carries its reason. The table runs through that helper;
 * the last test calls the function directly, for a weekday without hours.
 */
import { expect, test } from 'vitest';
import { buildDaySlots } from './day-slots';

/** A Monday. */
const MONDAY = new Date(2026, 2, 9);

interface Day {
  hours: string;
  pause?: string;
  buffer?: number;
  duration: number;
  /** "10:00+45" */
  booked?: string[];
  now?: string;
  step?: number;
}

/**
 * Cuts by position, so the hour needs two digits: "10:50" gives 10 * 60 + 50 = 650.
 */
const minutes = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

function slotsOf({ hours, pause, buffer = 0, duration, booked = [], now, step = 30 }: Day) {
  const [start = '', end = ''] = hours.split('-');
  // Without a pause both ends are undefined, which is how the function is told that there is no
  // break.
  const [breakStart, breakEnd] = pause?.split('-') ?? [];
  const slots = buildDaySlots({
    specialist: {
      workingHours: { monday: { start, end, breakStart, breakEnd } },
      slotDuration: step,
      appointmentConfig: { bufferTime: buffer },
    },
    date: MONDAY,
    appointments: booked.map((text) => ({ startTime: text.slice(0, 5), duration: Number(text.slice(6)) })),
    duration,
    now: now ? minutes(now) : undefined,
  });
  // A time that is neither free nor taken isn't in the list at all, so the expected text also
  // proves what is left out.
  return slots.map(({ time, reason }) => (reason ? `${time} ${reason}` : time)).join(', ');
}

/**
 * Before the appointment 45 + 15 = 60 minutes are needed, so 09:00 fits exactly and 09:30 is left
 * out. The pause ends at 11:00; 11:30 would run until 12:15, into the break.
 */
const FULL: Day = { hours: '09:00-14:00', pause: '12:00-13:00', buffer: 15, duration: 45, booked: ['10:00+45'] };

test.each<[string, Day, string]>([
  [
    'an appointment, its pause and a break',
    FULL,
    '09:00, 10:00 cita, 10:30 cita, 11:00, 12:00 descanso, 12:30 descanso, 13:00',
  ],
  ['the same day at 10:50', { ...FULL, now: '10:50' }, '11:00, 12:00 descanso, 12:30 descanso, 13:00'],
  ['the present minute can still be booked', { ...FULL, now: '11:00' }, '11:00, 12:00 descanso, 12:30 descanso, 13:00'],
  [
    'a long pause takes a time of its own',
    { hours: '09:00-12:00', buffer: 30, duration: 30, booked: ['10:00+30'] },
    '09:00, 10:00 cita, 10:30 buffer, 11:00, 11:30',
  ],
  [
    'times count from midnight, whenever the day begins',
    { hours: '09:10-12:00', duration: 30, booked: ['10:15+30'] },
    '09:30, 10:30 cita, 11:00, 11:30',
  ],
  [
    'overlapping appointments are one block; the one before the day moves its start',
    { hours: '09:00-11:30', duration: 30, booked: ['10:00+60', '08:45+30', '10:15+30'] },
    '09:00 cita, 09:30, 10:00 cita, 10:30 cita, 11:00',
  ],
  [
    'a short break between two times only keeps services out',
    { hours: '11:00-13:00', pause: '12:05-12:20', duration: 30 },
    '11:00, 11:30, 12:30',
  ],
  ['a step of zero never ends', { hours: '09:00-12:00', duration: 30, step: 0 }, ''],
])('%s', (_case, day, expected) => {
  expect(slotsOf(day)).toBe(expected);
});

test('a day off has no times', () => {
  const specialist = { workingHours: {}, slotDuration: 30 };
  expect(buildDaySlots({ specialist, date: MONDAY, appointments: [], duration: 30 })).toEqual([]);
});
