/** Which pass of a staff member is an entry or an exit, and which one a card registers and settles. */
import { HOUR_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { resolveAttendanceAction } from '@/common/rules/payroll/attendance-records';
import { isSameDay, mayBeLeaving } from '@/common/rules/payroll/checker-times';
import { type StaffPass, useStaffPasses } from '../events/staff-passes';

/** Whoever comes back within an hour hasn't begun another shift. */
export const SAME_ARRIVAL_MS = HOUR_MS;
const SAME_SHIFT_MS = 12 * HOUR_MS;

export const timeOf = ({ accessTime }: StaffPass) => leerMarcaDeTiempo(accessTime) ?? 0;

export const isExit = (pass: StaffPass): boolean =>
  resolveAttendanceAction({
    todayAttendance: pass.employeeInfo.todayAttendance,
    autoClockOutAfterHours: null,
    now: timeOf(pass),
  }).action === 'CHECK_OUT';

const isOnDayOfOpenShift = (pass: StaffPass, zone: string): boolean =>
  isSameDay(pass.employeeInfo.todayAttendance?.checkInTime, timeOf(pass), zone);

/** On the day on which their shift began nobody comes for the next one. */
export const offersExit = (pass: StaffPass, zone: string): boolean => isExit(pass) || isOnDayOfOpenShift(pass, zone);

/** What is too late for an exit by the gym's rules may still be one, or the next entry. */
const mayEndLongShift = (pass: StaffPass, zone: string): boolean =>
  mayBeLeaving(pass.employeeInfo.todayAttendance?.checkInTime, timeOf(pass), zone);

export const isSamePerson = (a: StaffPass, b: StaffPass) => a.employeeInfo.employeeId === b.employeeInfo.employeeId;

/** An answer settles these too: of several exits the last one counts, of several entries the first. */
export const isSettledBy = (answered: StaffPass) => (pass: StaffPass) =>
  isSamePerson(pass, answered) &&
  (isExit(answered)
    ? isExit(pass) && timeOf(pass) <= timeOf(answered)
    : !isExit(pass) && Math.abs(timeOf(pass) - timeOf(answered)) < SAME_ARRIVAL_MS);

export const openShiftIdOf = ({ employeeInfo: { todayAttendance } }: StaffPass) =>
  todayAttendance && !todayAttendance.hasCheckedOut ? todayAttendance.attendanceId : undefined;

/**
 * The pass that a card registers. While somebody's entry waits, it is their first one: a later one would cost them the hours
 * between, or a whole shift. The later ones come back after it.
 */
export function passToRegister(event: StaffPass, zone: string): StaffPass {
  if (isExit(event)) return event;
  const earlier = useStaffPasses
    .getState()
    .waiting.filter((pass) => isSamePerson(pass, event) && !isExit(pass) && timeOf(pass) < timeOf(event))
    // Whoever left late in the evening comes for the next shift in the morning.
    .filter((pass) => isOnDayOfOpenShift(pass, zone) === isOnDayOfOpenShift(event, zone))
    .filter((pass) => !(openShiftIdOf(event) ?? openShiftIdOf(pass)) || timeOf(event) - timeOf(pass) < SAME_SHIFT_MS)
    .toSorted((a, b) => timeOf(a) - timeOf(b));
  return earlier[0] ?? event;
}

/** The card that comes back for the first pass: whoever left several times during a shift ended it with the last one. */
export function cardOf(first: StaffPass, waiting: readonly StaffPass[], zone: string): StaffPass {
  const shiftId = openShiftIdOf(first);
  const isOfShift = (pass: StaffPass) =>
    isSamePerson(pass, first) &&
    openShiftIdOf(pass) === shiftId &&
    isExit(pass) === isExit(first) &&
    mayEndLongShift(pass, zone);
  return (shiftId && waiting.findLast(isOfShift)) || first;
}
