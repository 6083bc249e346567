/** The time clock in the access alert: the entry or exit of a staff member who has just passed the door. */
import { LogIn, LogOut } from 'lucide-react';
import { Fragment, type ReactNode, useEffect, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { type AttendanceRecord, resolveAttendanceAction } from '@/common/rules/payroll/attendance-records';
import { formatAttendanceTime, isSameDay, mayBeLeaving, shiftDayLabel } from '@/common/rules/payroll/checker-times';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Separator } from '@/common/ui/display/separator';
import { Alert } from '@/common/ui/feedback/alert';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { EmployeeAccessInfo, TodayAttendance } from '@main/bridge/types/door.types';
import { ClosePreviousForm } from '../door/close-previous-form';
import { type CheckInOptions, type CheckInOutcome, useAttendanceChecker } from '../door/use-attendance-checker';

interface AttendanceCheckerPanelProps {
  employeeInfo: EmployeeAccessInfo;
  /** When the person came, if this is an entry. */
  accessTime: string;
  /** When they left, if it is an exit: of several passes that nobody answered, the last one counts. */
  exitTime: string;
  /**
   * Called after a successful attempt, which includes closing an old shift without an entry.
   * Refusals and failures keep the panel open.
   */
  onActionComplete: () => void;
  onSkip: () => void;
  /** While it is busy the door's next event must not take its place. */
  onFlowBusyChange: (isBusy: boolean) => void;
}

/**
 * The steps after IDLE carry what their screen needs: the shift as the checker just read it, or
 * the exit that is already stored.
 */
type AttendancePanelStep =
  | { name: 'IDLE' }
  | { name: 'CLOSE_PREVIOUS'; shift: AttendanceRecord; opening: string }
  | { name: 'PENDING_CHECK_IN'; closedAt: Date };

/**
 * Typed as the whole union so that useState accepts the other steps too. Setting it again while
 * idle passes the same object, which React treats as no change.
 */
const IDLE: AttendancePanelStep = { name: 'IDLE' };

/**
 * Null means that the door reported no attendance for today. Otherwise each time appears only if
 * both its flag and its value are present.
 */
function TodayTimes({ today, zone }: { today: TodayAttendance | null; zone: string }) {
  if (!today) return <p className="text-secondary">Sin registro de asistencia hoy</p>;
  return (
    <div className="flex flex-wrap gap-x-6 gap-y-1 tabular-nums [&_svg]:size-4">
      {today.hasCheckedIn && today.checkInTime && (
        <p className="flex items-center gap-1.5">
          <LogIn aria-hidden className="text-success" />
          Entrada: {formatAttendanceTime(today.checkInTime, zone)}
        </p>
      )}
      {today.hasCheckedOut && today.checkOutTime && (
        <p className="flex items-center gap-1.5">
          <LogOut aria-hidden className="text-accent-tone" />
          Salida: {formatAttendanceTime(today.checkOutTime, zone)}
        </p>
      )}
    </div>
  );
}

const Actions = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap justify-end gap-2">{children}</div>
);

/**
 * The buttons follow from what the door reported, but the checker has the last word when one is
 * pressed. Its outcome goes through follow, which finishes, opens the form, offers the entry alone
 * or switches to the exit.
 */
export function AttendanceCheckerPanel(props: AttendanceCheckerPanelProps) {
  const { employeeInfo, accessTime, exitTime, onActionComplete, onSkip } = props;
  const { employeeId, position, todayAttendance } = employeeInfo;
  const zone = useGymTimeZone();
  const checker = useAttendanceChecker();
  const { autoClockOutAfterHours: hours, isLoading: isWriting } = checker;
  const entry = usePermissionGuard({ access: 'reception.access.clock_in' });
  const exit = usePermissionGuard({ access: 'reception.access.clock_out' });
  const [canEnter, canLeave] = [entry.hasAccess, exit.hasAccess];
  const [step, setStep] = useState(IDLE);
  /** The entry turned out to be registered already, since the door event was read. */
  const [mustLeave, setMustLeave] = useState(false);

  // An unreadable timestamp becomes NaN, which is not a valid instant, and not the present time.
  const accessAt = leerMarcaDeTiempo(accessTime) ?? NaN;
  // Judged at the instant of the door event, so a panel that stays unanswered for a while does not
  // change its mind.
  const computed = resolveAttendanceAction({ todayAttendance, autoClockOutAfterHours: hours, now: accessAt });
  // The door's report is older than the refusal that set mustLeave, so it no longer decides the
  // action or asks for a shift to be closed.
  const action = mustLeave ? 'CHECK_OUT' : computed.action;
  const mustClose = !mustLeave && computed.requiresPreviousShiftClose;
  const clockIn = todayAttendance?.checkInTime;
  const exitAt = leerMarcaDeTiempo(exitTime) ?? NaN;
  /** After so many hours, somebody may end a long shift, or have forgotten its exit and come for the next one. */
  const mayLeave = mustClose && canLeave && mayBeLeaving(clockIn, exitAt, zone);
  // Decides which button is the main one. From 08:00 to 20:30 on one day it is the exit; from
  // 19:00 to 08:30 the next morning it is the entry, with the exit beside it.
  const isLeaving = mayLeave && isSameDay(clockIn, exitAt, zone);
  // The permissions and the configured hours decide which buttons appear, so pressing waits until
  // both are known.
  const isLocked = isWriting || entry.isLoading || exit.isLoading || !checker.isConfigReady;

  // The parent may pass a new function on each render. Without a stable one, the cleanup below
  // would run each time and report false in the middle of the flow.
  const tellBusy = useStableCallback(props.onFlowBusyChange);
  // The form and the owed entry count as busy even while nothing is being written.
  const isBusy = isWriting || step.name !== 'IDLE';
  useEffect(() => tellBusy(isBusy), [isBusy, tellBusy]);
  // Reports the end when the panel is removed, so that a step left open does not hold back later
  // door events.
  useEffect(() => () => tellBusy(false), [tellBusy]);

  function follow(outcome: CheckInOutcome) {
    if (outcome.ok) return onActionComplete();
    // The fresh id becomes the key of the form, so it starts over without the earlier time or
    // tick, even if the shift is the same.
    if (outcome.reason === 'OPEN_STALE_NEEDS_CLOSE')
      return setStep({ name: 'CLOSE_PREVIOUS', shift: outcome.open, opening: crypto.randomUUID() });
    // The typed exit is stored already, so this step shows its time and asks for nothing but the
    // entry.
    if (outcome.reason === 'CHECK_IN_FAILED_AFTER_CLOSE')
      return setStep({ name: 'PENDING_CHECK_IN', closedAt: outcome.closedAt });
    // A failed exit or entry changes nothing here and falls through to the rule below, which leads
    // from the form back to the first buttons.
    if (outcome.reason === 'OPEN_FRESH') setMustLeave(true);
    // A failed repetition keeps its button.
    if (step.name !== 'PENDING_CHECK_IN' || outcome.reason === 'OPEN_FRESH') setStep(IDLE);
  }
  // The entry takes the first pass and the exit below takes the last one, which matters when
  // several passes went unanswered.
  const checkIn = async (options?: CheckInOptions) => follow(await checker.checkIn(employeeId, accessTime, options));

  async function checkOut() {
    // The shift may have been closed elsewhere, so after a failure the action follows the door's
    // report again.
    if (await checker.checkOut(employeeId, exitTime)) onActionComplete();
    else setMustLeave(false);
  }

  const day = shiftDayLabel(todayAttendance?.checkInTime, zone);
  // The button's own props come last and win, which lets the form's button be a submit button with
  // a stricter disabled.
  const act = (label: string, button: ButtonProps) => (
    <Button disabled={isLocked} isLoading={isWriting} {...button}>
      {isWriting ? 'Registrando...' : label}
    </Button>
  );
  const leave = (look?: ButtonProps) => act('Registrar Salida', { onClick: () => void checkOut(), ...look });
  // Someone who may close shifts is led to the old one first. Someone who may only enter gets a
  // plain entry that leaves it open, and without either right there is no button.
  const enter = (look?: ButtonProps) =>
    mustClose && canLeave
      ? act(canEnter ? 'Cerrar turno anterior y registrar entrada' : 'Cerrar turno anterior', {
          // Gives no exit time, so the checker answers that the old shift needs closing and the
          // form opens. With the right to leave alone, skipCheckIn is set and no entry follows.
          onClick: () => void checkIn({ skipCheckIn: !canEnter }),
          ...look,
        })
      : canEnter && act('Registrar Entrada', { onClick: () => void checkIn({ allowStaleWithoutClose: !canLeave }) });
  // Locked only during a write, so the panel can be dismissed while permissions or settings are
  // still loading.
  const skip = (label: string) => (
    <Button variant="neutral" disabled={isWriting} onClick={onSkip}>
      {label}
    </Button>
  );

  // One step shows at a time, with its main button last. The form sends the id of its shift along
  // with the time, so the checker can refuse if another shift is open by then. The retry in the
  // last step passes no options, because the old shift is closed and only the entry remains.
  return (
    <section aria-label="Checador de Asistencia" className="flex flex-col gap-3">
      <Separator />
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">Checador de Asistencia</h3>
        <Badge color="blue">{position}</Badge>
      </div>
      <TodayTimes today={todayAttendance} zone={zone} />

      {step.name === 'IDLE' && mustClose && (
        <Alert kind="warning">
          {day ? `La entrada del ${day} quedó sin salida.` : 'La entrada anterior quedó sin salida.'}{' '}
          {canLeave
            ? 'Antes de registrar la nueva entrada, indica a qué hora terminó ese turno.'
            : `Se registrará la entrada de hoy, pero cerrar ese turno necesita permiso de salida: el sistema lo cerrará a las ${hours}h si un supervisor no lo corrige.`}
          {mayLeave && ' Si apenas va saliendo, presiona «Registrar Salida».'}
        </Alert>
      )}
      {step.name === 'IDLE' && action === 'DONE' && (
        <>
          <Alert kind="success">Asistencia completa para hoy</Alert>
          <Actions>
            <Button variant="neutral" disabled={isLocked} onClick={onSkip}>
              Cerrar
            </Button>
          </Actions>
        </>
      )}
      {step.name === 'IDLE' && action !== 'DONE' && (
        <Actions>
          {skip('Omitir registro')}
          {isLeaving ? enter({ variant: 'neutral' }) : mayLeave && leave({ variant: 'neutral' })}
          {/* The exit must not take over the entry's element with its focus: a second Enter would register it. */}
          {action === 'CHECK_IN' && !isLeaving ? enter() : canLeave && <Fragment key="exit">{leave()}</Fragment>}
        </Actions>
      )}

      {step.name === 'CLOSE_PREVIOUS' && (
        <ClosePreviousForm
          key={step.opening}
          shift={step.shift}
          accessAt={accessAt}
          autoClockOutAfterHours={hours}
          canClose={canLeave}
          disabled={isLocked}
          onSubmit={(closePreviousAt) =>
            void checkIn({ closePreviousAt, skipCheckIn: !canEnter, expectedOpenId: step.shift.id })
          }
        >
          {(canSubmit) => (
            <Actions>
              {skip('Omitir registro')}
              <Button variant="neutral" disabled={isLocked} onClick={() => setStep(IDLE)}>
                Cancelar
              </Button>
              {canLeave &&
                act(canEnter ? 'Cerrar turno y registrar entrada' : 'Cerrar turno anterior', {
                  type: 'submit',
                  disabled: isLocked || !canSubmit,
                })}
            </Actions>
          )}
        </ClosePreviousForm>
      )}

      {step.name === 'PENDING_CHECK_IN' && (
        <>
          <Alert kind="warning">
            Turno anterior cerrado a las {timeOfDayInZone(step.closedAt, zone)}. Falta registrar la entrada de hoy.
          </Alert>
          <Actions>
            {skip('Salir sin registrar la entrada')}
            {canEnter && act('Reintentar registrar entrada', { onClick: () => void checkIn() })}
          </Actions>
        </>
      )}
    </section>
  );
}
