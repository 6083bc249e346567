/**
 * Two desks may both register a shift while one of them is offline, so the overlapping shifts of a person count once.
 * Whatever values days or shows hours asks here first.
 */
import type { DayString } from '@/common/days/calendar-days';
import { timeOfMinutes } from '@/common/days/clock-times';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { DEFAULT_AUTO_CLOCK_OUT_HOURS } from './checker-times';

interface Shift {
  /** The day it counts for. */
  date: DayString;
  clockIn: string | null;
  clockOut: string | null;
  minutesWorked: number | null;
  status: string;
  checkIn?: string | null;
  checkOut?: string | null;
  workHours?: string | null;
}

interface Span<One> {
  shift: One;
  start: number;
  end: number;
  /** Otherwise the end is an estimate. */
  hasRealExit: boolean;
}

const LONGEST_OPEN_MS = DEFAULT_AUTO_CLOCK_OUT_HOURS * HOUR_MS;

function spanOf<One extends Shift>(shift: One): Span<One> {
  const { clockIn, clockOut, minutesWorked, status } = shift;
  const start = leerMarcaDeTiempo(clockIn) ?? NaN;
  const exit = leerMarcaDeTiempo(clockOut) ?? (minutesWorked === null ? null : start + minutesWorked * MINUTE_MS);
  const hasRealExit = exit !== null && status !== 'AUTO_CLOSED';
  return { shift, start, end: exit ?? start + LONGEST_OPEN_MS, hasRealExit };
}

function endingAt<One extends Shift>(span: Span<One>, end: number, exit: Partial<Shift>): Span<One> {
  const minutesWorked = Math.round((end - span.start) / MINUTE_MS);
  return {
    ...span,
    end,
    shift: { ...span.shift, ...exit, minutesWorked, workHours: timeOfMinutes(minutesWorked) },
  };
}

/** What two overlapping shifts come to; `next` began later. */
function joined<One extends Shift>(last: Span<One>, next: Span<One>): Span<One>[] {
  if (last.hasRealExit && (!next.hasRealExit || next.end <= last.end)) return [last];
  const { date, clockIn, clockOut, checkIn, checkOut, status } = next.shift;
  if (date === last.shift.date) {
    if (!next.hasRealExit) return [last];
    const known = last.shift.status === 'AUTO_CLOSED' ? status : last.shift.status;
    return [{ ...endingAt(last, next.end, { clockOut, checkOut, status: known }), hasRealExit: true }];
  }
  // Whoever begins the next day's shift has left the last one. An open one still waits for somebody to close it.
  return [last.shift.clockOut ? endingAt(last, next.start, { clockOut: clockIn, checkOut: checkIn }) : last, next];
}

/**
 * The shifts of one person by entry, with one in place of those that overlap: from the first entry to the last exit, where
 * a real exit wins over an automatic one. All others stay as they are, such as the morning and the afternoon of a day.
 */
export function countedShifts<One extends Shift>(shifts: readonly One[]): One[] {
  if (shifts.length < 2) return [...shifts];
  const counted: Span<One>[] = [];
  for (const next of shifts.toSorted((a, b) => compareInstants(a.clockIn, b.clockIn)).map(spanOf)) {
    const last = counted.at(-1);
    if (last && next.start < last.end) counted.splice(-1, 1, ...joined(last, next));
    else counted.push(next);
  }
  return counted.map(({ shift }) => shift);
}

/** Of an employee and a day: the shifts without an exit, and all that may be the same as one of them. */
export const OPEN_OR_RECENT_SHIFTS = `SELECT * FROM employee_attendance
  WHERE employee_id = ? AND (clock_out IS NULL OR work_date >= date(?, '-5 days')) AND +deleted_at IS NULL`;

const isOpen = ({ clockOut }: Shift) => !clockOut;

/** The newest shift that waits for its exit, unless another desk registered the same one and has closed it. */
export function openShiftOf<One extends Shift>(shifts: readonly One[]): One | undefined {
  const closed = shifts.filter((shift) => !isOpen(shift));
  return shifts
    .filter(isOpen)
    .toSorted((a, b) => compareInstants(b.clockIn, a.clockIn))
    .find((open) => countedShifts([open, ...closed]).some(isOpen));
}
