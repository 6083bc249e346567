/** The access alert's first view: who is at the door, what happened, and what the person owes. */
import { useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { dayStringInZone, todayInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { formatMoney } from '@/common/money/money-display';
import { MemberAvatar } from '@/common/people/member-avatar';
import { shiftDayLabel } from '@/common/rules/payroll/checker-times';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Separator } from '@/common/ui/display/separator';
import { Alert } from '@/common/ui/feedback/alert';
import { FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { DialogFooter } from '@/common/ui/overlays/dialog';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { accessEventStore, useAccessEventStore } from '../events/access-event-store';
import { formatDateShort, TONE_CLASSES } from '../events/access-texts';
import type { StaffPass } from '../events/staff-passes';
import { type VeredictoDeAcceso, veredictoDeAcceso } from './access-verdict';
import { AlertBody, AlertLine, AlertSection, TotalPending } from './alert-parts';
import type { AlertSlots } from './alert-slots';
import { ManualAccessButton } from './manual-access';
import { offersExit } from './staff-pass-rules';
import type { AccessAlertActions } from './use-access-alert-actions';

/**
 * Keyed by the tipo of the verdict's card, so a new tipo there needs an entry here. The const
 * assertion keeps the values as literals that fit the Alert's kind.
 */
const CARD_KINDS = { expirada: 'danger', 'aun-no-empieza': 'warning', inactiva: 'info' } as const;

/**
 * Tells whoever is answering this alert that other people have passed since, without replacing the
 * person on screen.
 */
function MeanwhileNotice() {
  // The first entry is split off so that it can be named when it is alone. With three notices,
  // others holds 2 and the title adds the first back: 'Otros 3 socios pasaron mientras tanto'.
  const [first, ...others] = useAccessEventStore((state) => state.avisosPendientes);
  if (!first) return null;
  const title =
    others.length === 0
      ? `Otro socio pasó mientras tanto: ${first.memberName}`
      : `Otros ${others.length + 1} socios pasaron mientras tanto`;
  return <Alert kind="warning" title={title} />;
}

/**
 * Exactly one of the three badges appears. A refusal sets hayAlertas too, so the red badge tests
 * paso alone and the other two require it to be true.
 */
function Person({ event, verdict }: { event: AccessEvent; verdict: VeredictoDeAcceso }) {
  // The two explanatory paragraphs exclude each other, because the verdict never sets
  // hayDiscrepancia and esDeOtraSucursal together. Only the first asks the person to try again.
  const { paso, motivo, hayDiscrepancia, esDeOtraSucursal, lineaVigencia, hayAlertas } = verdict;
  return (
    <div className="flex items-center gap-5">
      <MemberAvatar foto={event.profilePictureUrl} nombre={event.memberName} className="size-28 text-3xl" />
      <div className="flex min-w-0 flex-col gap-1">
        <p className="font-display text-2xl font-semibold wrap-anywhere">{event.memberName}</p>
        {event.memberNumber && <p className="text-secondary">Miembro #{event.memberNumber}</p>}
        {!paso && <Badge color="red">Acceso denegado</Badge>}
        {/* Staff, or whoever entered while the alert showed somebody else. */}
        {paso && !hayAlertas && <Badge color="green">Acceso permitido</Badge>}
        {paso && hayAlertas && <Badge color="orange">Acceso permitido con alertas</Badge>}
        {motivo && <p className="font-medium text-danger first-letter:uppercase">{motivo}</p>}
        {hayDiscrepancia && (
          <p className="text-sm text-secondary">
            En el sistema su membresía está al corriente. Se está corrigiendo su credencial en el terminal; pídele que
            lo intente de nuevo en unos segundos.
          </p>
        )}
        {esDeOtraSucursal && (
          <p className="text-sm text-secondary">
            En el sistema su membresía está al corriente, pero es de otra sucursal: este terminal no le da acceso.
          </p>
        )}
        {lineaVigencia && <p className={TONE_CLASSES[lineaVigencia.tono]}>{lineaVigencia.texto}</p>}
      </div>
    </div>
  );
}

/**
 * Below this delay the notice stays hidden. A pass answered after 4 minutes shows nothing, and one
 * answered after exactly 5 minutes does.
 */
const LATE_MS = 5 * MINUTE_MS;

/** The attendance gets the time of the pass, however late somebody answers the card. */
function LatePassNotice({ pass, isFirstOfSeveral }: { pass: StaffPass; isFirstOfSeveral: boolean }) {
  const zone = useGymTimeZone();
  // Read once when the notice mounts and kept across renders, so the notice does not pop up while
  // somebody is already reading the card. Passing the function itself, not its result, makes React
  // call it only for the first render.
  const [now] = useState(Date.now);
  // An unreadable time gives null, and the notice is then left out because there is no hour to
  // announce.
  const passedAt = leerMarcaDeTiempo(pass.accessTime);
  // Undefined when there is no attendance today, which counts as not done, so the notice can still
  // appear for a first entry.
  const isDone = pass.employeeInfo.todayAttendance?.hasCheckedOut;
  if (isDone || passedAt === null || now - passedAt < LATE_MS) return null;
  // Days are compared in the gym's zone, not the computer's. A pass at 23:57 answered at 00:04 is
  // 7 minutes old but belongs to another day, so the title also names the day.
  const isToday = dayStringInZone(passedAt, zone) === dayStringInZone(now, zone);
  const day = isToday ? '' : ` el ${shiftDayLabel(pass.accessTime, zone)}`;
  // When the card answers for an earlier pass than the one on screen, the title says 'su entrada',
  // because only the entry takes that hour. The extra sentence about skipping depends on
  // offersExit, since for such a pass the recorded hour could end a shift.
  return (
    <Alert
      kind="info"
      title={`Pasó${day} a las ${timeOfDayInZone(passedAt, zone)}: ${isFirstOfSeveral ? 'su entrada ' : ''}se registrará con esa hora`}
    >
      {/* No screen corrects a shift that was ended too early. */}
      {offersExit(pass, zone) && 'Si a esa hora no se fue, presiona «Omitir registro».'}
    </Alert>
  );
}

/**
 * The attendance panel arrives as a component, so this view only hands it times and callbacks and
 * does not import it.
 */
interface AlertMainViewProps extends Pick<AlertSlots, 'AttendancePanel'> {
  /**
   * The pass on screen. It supplies the person, the verdict and the debts, even when staffPass
   * points to an earlier one.
   */
  event: AccessEvent;
  /** What a staff member's card registers: this event, or an earlier one that nobody answered. */
  staffPass: StaffPass | null;
  actions: AccessAlertActions;
  onShowDetails: () => void;
}

/**
 * Members and staff share this layout. A member gets the closing and manual access buttons in the
 * footer, while for a staff member with a staffPass the attendance panel carries the ways to
 * finish: completing or skipping.
 */
export function AlertMainView({ event, staffPass, actions, AttendancePanel, onShowDetails }: AlertMainViewProps) {
  // The panel reports this through setAttendanceFlowBusy, and it disables the details button so
  // that nobody leaves this view halfway through a registration.
  const isBusy = useAccessEventStore((state) => state.attendanceFlowBusy);
  // Today is taken in the gym's time zone, so the days left do not shift with the computer's own
  // settings.
  const verdict = veredictoDeAcceso(event, todayInZone(useGymTimeZone()));
  const { employeeInfo, alerts } = event;
  const { pendingPayments, unseenDebts, pendingLoans } = alerts;
  // Decides whether there is a footer at all. Staff without alerts have none, whereas a member
  // keeps it even with nothing pending, because it holds 'Cerrar'.
  const offersDetails = !employeeInfo || verdict.hayAlertas;

  /** Somebody else may have come to the door while the answer was on its way. */
  function closeOwnAlert() {
    // The store is read at the moment of the call, since the event captured by this render may be
    // outdated once the panel finishes. If the current event belongs to another member, nothing is
    // closed and that person's alert stays up. Comparing memberId and not the event lets a newer
    // pass of the same person close as well. Skipping makes no such comparison and closes
    // directly.
    if (accessEventStore.getState().currentEvent?.memberId === event.memberId) actions.close({ shown: staffPass });
  }

  // The panel receives two times. If an unanswered pass at 08:00 is in staffPass and the event on
  // screen is from 17:00, accessTime is 08:00 and exitTime is 17:00; when both are the same event
  // the times match. Comparing staffPass with event by identity is what tells the late notice
  // which case applies, so the caller must pass the very same object when there is only one pass.
  return (
    <>
      <FormDialogHeader title={<span className="text-danger">Alerta de Acceso</span>} />
      <AlertBody>
        <MeanwhileNotice />
        <Person event={event} verdict={verdict} />
        <Separator className="last:hidden" />
        {verdict.tarjeta && (
          <Alert kind={CARD_KINDS[verdict.tarjeta.tipo]} title={verdict.tarjeta.titulo}>
            {verdict.tarjeta.detalle}
          </Alert>
        )}
        {pendingPayments.length + unseenDebts.length > 0 && (
          <AlertSection title="Pagos Pendientes">
            {pendingPayments.map(({ saleId, description, createdAt, remainingAmount }) => (
              <AlertLine key={saleId} end={<span className="text-danger">{formatMoney(remainingAmount)}</span>}>
                {description || formatDateShort(createdAt)}
              </AlertLine>
            ))}
            {unseenDebts.map(({ saleId, description, createdAt }) => (
              <AlertLine key={saleId}>{description || formatDateShort(createdAt)}</AlertLine>
            ))}
            <TotalPending alerts={alerts} actions={actions} />
          </AlertSection>
        )}
        {pendingLoans.length > 0 && (
          <AlertSection title="Préstamos Pendientes">
            {pendingLoans.map(({ loanId, itemName, loanedAt }) => (
              <AlertLine
                key={loanId}
                end={<span className="text-secondary">Prestado: {formatDateShort(loanedAt)}</span>}
              >
                {itemName}
              </AlertLine>
            ))}
            <p className="text-sm text-secondary">{pendingLoans.length} artículo(s) por devolver</p>
          </AlertSection>
        )}
        {staffPass && <LatePassNotice pass={staffPass} isFirstOfSeveral={staffPass !== event} />}
        {employeeInfo && staffPass && (
          <AttendancePanel
            employeeInfo={employeeInfo}
            accessTime={staffPass.accessTime}
            exitTime={event.accessTime}
            onActionComplete={closeOwnAlert}
            onSkip={() => actions.close({ shown: staffPass })}
            onFlowBusyChange={accessEventStore.getState().setAttendanceFlowBusy}
          />
        )}
      </AlertBody>
      {offersDetails && (
        <DialogFooter>
          {!employeeInfo && !verdict.paso && <ManualAccessButton onClick={() => actions.openManualAccess(event)} />}
          {!employeeInfo && (
            <Button variant="neutral" onClick={() => actions.close()}>
              Cerrar
            </Button>
          )}
          {offersDetails && (
            <Button variant={employeeInfo ? 'neutral' : undefined} disabled={isBusy} onClick={onShowDetails}>
              {employeeInfo ? 'Ver Detalles de Alertas' : 'Ver Detalles'}
            </Button>
          )}
        </DialogFooter>
      )}
    </>
  );
}
