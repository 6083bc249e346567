/** At which times of a day a specialist can still be booked, and what takes the others. */
import { minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import { bufferOf } from '@/common/rules/appointments/booking-rules';
import { type DayHours, WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import type { Specialist } from '@/features/classes/specialists/public/specialists';
import type { Appointment } from '../public/appointment-reads';

/** An appointment, the pause after it, or the specialist's break. */
type TakenBy = 'cita' | 'buffer' | 'descanso';

export interface TimeSlot {
  /** "HH:MM" */
  time: string;
  available: boolean;
  /** Only of a time that is taken. */
  reason?: TakenBy;
}

export const SLOT_REASON_LABELS: Record<TakenBy, string> = {
  cita: 'Ocupado',
  buffer: 'Preparación',
  descanso: 'Descanso',
};

/** `date` as a date picker gives it: midnight on this computer's calendar. */
export const dayHoursOf = (specialist: Pick<Specialist, 'workingHours'>, date: Date): DayHours | undefined =>
  specialist.workingHours[WEEKDAY_KEYS[date.getDay()]!];

interface DayToBook {
  specialist: Pick<Specialist, 'workingHours' | 'slotDuration' | 'appointmentConfig'> | null | undefined;
  date: Date;
  /** Those that take time on that day. */
  appointments: readonly Pick<Appointment, 'startTime' | 'duration'>[];
  /** Minutes of the service to book. */
  duration: number;
  /** The present minute of the day, when the day is today. */
  now?: number;
}

/** In minutes since midnight. */
interface Block {
  start: number;
  end: number;
  /** With the pause after it. */
  until: number;
}

/** The stretches of the working day between the blocks, which are sorted by their start. */
function freeStretches(blocks: readonly Block[], opens: number, closes: number): [from: number, to: number][] {
  const stretches: [number, number][] = [];
  let cursor = opens;
  for (const { start, until } of [...blocks, { start: closes, until: closes }]) {
    const to = Math.min(start, closes);
    if (cursor < to) stretches.push([cursor, to]);
    cursor = Math.max(cursor, until);
    if (cursor >= closes) break;
  }
  return stretches;
}

export function buildDaySlots({ specialist, date, appointments, duration, now = 0 }: DayToBook): TimeSlot[] {
  const hours = specialist && dayHoursOf(specialist, date);
  const step = specialist?.slotDuration ?? 0;
  if (!hours || !(step > 0)) return [];
  const [opens, closes] = [minutesOfTime(hours.start), minutesOfTime(hours.end)];
  // Without a break no time lies between the two.
  const [breakFrom, breakTo] = [hours.breakStart, hours.breakEnd].map((time) =>
    time ? minutesOfTime(time) : Infinity,
  ) as [number, number];
  const buffer = bufferOf(specialist.appointmentConfig);
  const blocks = appointments
    .map(({ startTime, duration: length }): Block => {
      const start = minutesOfTime(startTime);
      return { start, end: start + length, until: start + length + buffer };
    })
    .sort((a, b) => a.start - b.start);

  const slots = new Map<number, TimeSlot>();
  const firstFrom = (minute: number) => Math.ceil(minute / step) * step;

  for (const [from, to] of freeStretches(blocks, opens, closes)) {
    // The next appointment needs its pause too; the end of the day needs none.
    const needed = blocks.some(({ start }) => start === to) ? duration + buffer : duration;
    for (let minute = firstFrom(from); minute + needed <= to; minute += step) {
      const meetsBreak = minute < breakTo && minute + duration > breakFrom;
      if (!meetsBreak && minute >= now) slots.set(minute, { time: timeOfMinutes(minute), available: true });
    }
  }

  const take = (from: number, until: number, reasonAt: (minute: number) => TakenBy) => {
    for (let minute = firstFrom(from); minute < Math.min(until, closes); minute += step)
      if (minute >= opens && minute >= now && !slots.has(minute))
        slots.set(minute, { time: timeOfMinutes(minute), available: false, reason: reasonAt(minute) });
  };
  for (const { start, end, until } of blocks) take(start, until, (minute) => (minute < end ? 'cita' : 'buffer'));
  if (breakTo < Infinity) take(breakFrom, breakTo, () => 'descanso');

  return [...slots].sort(([a], [b]) => a - b).map(([, slot]) => slot);
}
