/** Brings back the cards of staff that nobody has answered. */
import { useEffect, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { MINUTE_MS } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import { OPEN_OR_RECENT_SHIFTS, openShiftOf } from '@/common/rules/payroll/overlapping-shifts';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import type { AccessEvent, TodayAttendance } from '@main/bridge/types/door.types';
import { employeeAttendance, employees } from '@main/powersync/tables/staff.tables';
import { accessEventStore, useAccessEventStore } from '../events/access-event-store';
import { changeStaffPasses, isStaffPass, type StaffPass, useStaffPasses } from '../events/staff-passes';
import {
  cardOf,
  isExit,
  isSamePerson,
  isSettledBy,
  offersExit,
  openShiftIdOf,
  passToRegister,
  SAME_ARRIVAL_MS,
  timeOf,
} from './staff-pass-rules';

/** So that the second click of a double click doesn't answer the next card. */
const PAUSE_MS = 700;

const isSamePass = (a: AccessEvent, b: AccessEvent) => a.memberId === b.memberId && a.accessTime === b.accessTime;

const settle = (answered: StaffPass) => {
  const isSettled = isSettledBy(answered);
  changeStaffPasses((waiting) => waiting.filter((pass) => !isSettled(pass)));
};

const ACTIVE_EMPLOYEE = 'SELECT id FROM "EMPLOYEES" WHERE id = ? AND +is_active = 1 AND +deleted_at IS NULL';

/** Where the person's shift has begun or ended since the pass, what the card must show now. */
interface Changed {
  todayAttendance: TodayAttendance | null;
}
type Outcome = 'waits' | 'registered' | 'unknown' | Changed;

const attendanceIn = ({ id, clockIn, workDate }: AttendanceRecord): TodayAttendance => ({
  hasCheckedIn: true,
  hasCheckedOut: false,
  checkInTime: clockIn,
  attendanceId: id,
  workDate,
});

async function outcomeOf(pass: StaffPass, zone: string): Promise<Outcome> {
  const { employeeId } = pass.employeeInfo;
  // Their rows may not have arrived yet.
  if (!(await readRow(ACTIVE_EMPLOYEE, [employeeId]))) return 'unknown';
  const rows = await readRows(OPEN_OR_RECENT_SHIFTS, [employeeId, pass.accessTime]);
  const shifts = rows.map((row) => mapAttendanceRow(row, zone));
  const open = openShiftOf(shifts);
  if (isExit(pass)) return open && compareInstants(open.clockIn, pass.accessTime) < 0 ? 'waits' : 'registered';
  const isRegistered = shifts.some(({ clockIn, clockOut }) =>
    clockOut
      ? // After a long shift, what looked like the next entry may have been the exit.
        compareInstants(clockOut, pass.accessTime) >= 0
      : timeOf(pass) - (leerMarcaDeTiempo(clockIn) ?? 0) < SAME_ARRIVAL_MS,
  );
  if (isRegistered) return 'registered';
  // An entry that was answered late leaves the passes after it, and one of them is the exit.
  return open?.id === openShiftIdOf(pass) ? 'waits' : { todayAttendance: open ? attendanceIn(open) : null };
}

const HELD_BACK_MINUTES = 10;

/**
 * A click beside a card is easily made by accident, and no other screen registers the attendance. So that is no answer: the
 * passes go on waiting, and only their card stays away for a while.
 */
function useHeldBack() {
  /** Their ids, once for each time. */
  const [employeeIds, setEmployeeIds] = useState<readonly string[]>([]);
  const noticeOf = (id: string) => `staff-pass:${id}`;
  const release = (id: string) => setEmployeeIds((all) => all.filter((one) => one !== id));
  return {
    isHeldBack: ({ employeeInfo }: StaffPass) => employeeIds.includes(employeeInfo.employeeId),
    release({ employeeInfo: { employeeId } }: StaffPass) {
      release(employeeId);
      toast.dismiss(noticeOf(employeeId));
    },
    holdBack({ employeeInfo: { employeeId }, memberName }: StaffPass, what: 'entrada' | 'salida') {
      setEmployeeIds((all) => [...all, employeeId]);
      setTimeout(
        () => setEmployeeIds((all) => all.filter((id, at) => id !== employeeId || at !== all.indexOf(id))),
        HELD_BACK_MINUTES * MINUTE_MS,
      );
      toast.info(`No se registró la ${what} de ${memberName}`, {
        id: noticeOf(employeeId),
        description: `Su tarjeta vuelve en ${HELD_BACK_MINUTES} minutos. Para que no vuelva, presiona en ella «Omitir registro».`,
        duration: 10_000,
        action: { label: 'Registrar', onClick: () => release(employeeId) },
      });
    },
  };
}

export interface CardClosing {
  /** The pass that the card registers: once it is, the event alone no longer tells. */
  shown?: StaffPass | null;
  /** Closed without one of its buttons. */
  isDismissed?: boolean;
}

/** Gives what to call before the alert closes because the user answered the card, or dismissed it. */
export function useStaffPassReturns(): (event: AccessEvent, closing: CardClosing) => void {
  const zone = useGymTimeZone();
  const canEnter = usePermissionGuard({ access: 'reception.access.clock_in' }).hasAccess;
  const canLeave = usePermissionGuard({ access: 'reception.access.clock_out' }).hasAccess;
  const isPreviewing = useAuthStore(({ preview }) => preview !== null);
  const isAlertOpen = useAccessEventStore((state) => state.isAlertModalOpen);
  const waiting = useStaffPasses((state) => state.waiting);
  const held = useHeldBack();
  /** Whoever may not register it only closes the card. */
  const mayAnswer = (pass: StaffPass) => !isPreviewing && (isExit(pass) ? canLeave : canEnter);

  const passes = waiting.filter(mayAnswer).toSorted((a, b) => timeOf(a) - timeOf(b));
  const { data: outcomes, isFetching } = useReport(
    ['access-staff-passes', zone, passes.map((pass) => [pass.memberId, pass.accessTime, openShiftIdOf(pass)])],
    () => Promise.all(passes.map((pass) => outcomeOf(pass, zone))),
    { tables: [employeeAttendance, employees], enabled: passes.length > 0 },
  );

  const current = outcomes && !isFetching ? outcomes : [];
  const registered = passes.filter((_, at) => current[at] === 'registered');
  const unanswered = passes.filter((_, at) => current[at] === 'waits');
  const changed = new Map(passes.flatMap((pass, at) => (typeof current[at] === 'object' ? [[pass, current[at]]] : [])));
  const first = unanswered.find((pass) => !held.isHeldBack(pass));
  const next = changed.size === 0 && first && cardOf(first, unanswered, zone);

  useEffect(() => {
    if (changed.size === 0) return;
    const asItIsNow = (pass: StaffPass) => ({ ...pass, employeeInfo: { ...pass.employeeInfo, ...changed.get(pass) } });
    changeStaffPasses((all) => all.map((pass) => (changed.has(pass) ? asItIsNow(pass) : pass)));
  });

  useEffect(() => {
    if (registered.length === 0) return;
    const { currentEvent, attendanceFlowBusy, closeAlertModal } = accessEventStore.getState();
    changeStaffPasses((all) => all.filter((pass) => !registered.includes(pass)));
    // Another desk was faster.
    const isShown = registered.some((pass) => currentEvent && isSamePass(pass, currentEvent));
    if (isShown && !attendanceFlowBusy) closeAlertModal();
  });

  useEffect(() => {
    if (!next || isAlertOpen) return;
    const timer = setTimeout(() => {
      const { addEvent, openAlertModal } = accessEventStore.getState();
      addEvent(next);
      openAlertModal();
    }, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [next, isAlertOpen]);

  return (event, { shown, isDismissed }) => {
    if (!isStaffPass(event)) return;
    const pass = shown ?? passToRegister(event, zone);
    if (!mayAnswer(pass)) return;
    if (!isDismissed) {
      settle(pass);
      held.release(pass);
    } else if (waiting.some((one) => isSamePerson(one, pass)))
      held.holdBack(pass, offersExit(pass, zone) ? 'salida' : 'entrada');
  };
}
