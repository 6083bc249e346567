/** One class session: who comes, how many places are left, and a way to give one to somebody. */
import { Clock, MapPin, ShoppingCart, Store, UserRound, Users } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { hasMomentPassed } from '@/common/days/clock-times';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import { takesPlace } from '@/common/rules/classes/class-places';
import type { MemberClassAccess } from '@/common/server/class-enrollments-service';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { locationLabel } from '@/features/classes/templates/public/class-labels';
import { QuickUserRegistrationDialog } from '@/features/members/registration/public/quick-user-registration-dialog';
import { registeredPerson, searchedPerson } from '@/features/members/registration/public/registered-person';
import { type SelectedPerson, UserAutocomplete } from '@/features/people/picker/public/user-autocomplete';
import { useVisibleLines } from '@/features/sales/cart/public/visible-lines';
import { classAccessSummary, mayBeCoveredOnceRenewed, refusalTexts } from './class-access';
import { type ClassEnrollment, useClassEnrollments, useMemberClassAccess } from './class-enrollments';
import type { ClassSession } from './public/class-sessions';
import { SessionParticipantsList } from './session-participants';
import { useEnrollment } from './use-enrollment';

interface ClassSessionDialogProps {
  session: ClassSession | null;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * A null session keeps the dialog closed even when open is true. SessionContent is mounted only
 * with a session, so its hooks can rely on one. Closing the dialog and the onClose handed to the
 * enrolment both end in onOpenChange(false).
 */
export const ClassSessionDialog = ({ session, open, onOpenChange }: ClassSessionDialogProps) => (
  <Dialog open={open && session !== null} onOpenChange={onOpenChange}>
    <DialogContent>{session && <SessionContent session={session} onClose={() => onOpenChange(false)} />}</DialogContent>
  </Dialog>
);

/**
 * One shared array, so useEnrollment gets the same reference on each render while the enrolments
 * are unknown; a literal in the call would be a new array every time.
 */
const NOBODY: readonly ClassEnrollment[] = [];

/**
 * A count below 0, with more people than capacity, reads the same as 0. Before the start, 2 free
 * places give "2 lugares disponibles" as a warning and 4 give the tone "ok". Once the class has
 * started, the text says so whatever the count.
 */
function availabilityOf(free: number, hasStarted: boolean): { text: string; tone: StatusTone } {
  const text =
    free <= 0 ? 'No hay lugares disponibles' : free === 1 ? '1 lugar disponible' : `${free} lugares disponibles`;
  const tone = free <= 0 ? 'off' : free <= 3 ? 'warning' : hasStarted ? 'off' : 'ok';
  return { text: hasStarted ? 'La clase ya comenzó' : text, tone };
}

/**
 * The enrolments give the places taken, these the free ones, and those decide what is offered.
 * While the count is unknown it shows as a dash, and there is neither an availability nor a form.
 * The participants list, the form and the cart footer share one useEnrollment result, so a running
 * action is known to all of them. A cancelled session passes no onCharge to the list.
 */
function SessionContent({ session, onClose }: { session: ClassSession; onClose: () => void }) {
  const enrollments = useClassEnrollments(session.id);
  // Compared in the gym's time zone, not the computer's. The clock tick takes part in the
  // comparison, so a dialog left open moves on to "started" without being reopened.
  const hasStarted = hasMomentPassed(session.date, session.startTime, useGymTimeZone(), useClockTick(60_000));
  // Gets an empty list until the enrolments have arrived, so it can't tell "nobody yet" from "not
  // known yet"; the form below stays hidden during that time because free is undefined.
  const enrollment = useEnrollment(session, enrollments.data ?? NOBODY, onClose);
  // Undefined until they are known: a failed read must not look like an empty class.
  const taken = enrollments.data?.filter(takesPlace).length;
  // Enrolments that takesPlace rejects don't count, though the list still receives them: capacity
  // 12 with 11 rows, one of them not taking a place, leaves 2.
  const free = taken === undefined ? undefined : session.maxCapacity - taken;
  const availability = free === undefined ? null : availabilityOf(free, hasStarted);
  // Guards both the form and the line that explains why there is none, so a session with another
  // status shows neither.
  const isScheduled = session.status === 'scheduled';

  return (
    <>
      <DialogHeader>
        <DialogTitle>{session.className}</DialogTitle>
        <DialogDescription className="first-letter:uppercase">{formatWeekdayLong(session.date)}</DialogDescription>
      </DialogHeader>
      <ul className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
        <SessionFact icon={<Clock aria-hidden />}>
          {session.startTime} - {session.endTime}
        </SessionFact>
        <SessionFact icon={<UserRound aria-hidden />}>{session.instructorName || 'Sin asignar'}</SessionFact>
        {session.branchName && <SessionFact icon={<Store aria-hidden />}>{session.branchName}</SessionFact>}
        {session.location && <SessionFact icon={<MapPin aria-hidden />}>{locationLabel(session.location)}</SessionFact>}
        <SessionFact icon={<Users aria-hidden />}>
          {taken ?? '—'}/{session.maxCapacity} inscritos
        </SessionFact>
      </ul>
      <div className="flex flex-wrap items-center gap-3">
        {availability && <Status tone={availability.tone}>{availability.text}</Status>}
        {session.classPrice > 0 && (
          <span className="font-semibold tabular-nums">{formatMoney(session.classPrice)}</span>
        )}
        {session.status === 'cancelled' && <Badge>Clase Cancelada</Badge>}
        {session.status === 'completed' && <Status>Clase Completada</Status>}
      </div>
      <section>
        <h3 className="mb-1 font-semibold">Participantes Inscritos</h3>
        <SessionParticipantsList
          enrollments={enrollments}
          cancellingId={enrollment.cancellingId}
          onCancel={(id) => void enrollment.cancel(id)}
          onCharge={
            session.status === 'cancelled'
              ? undefined
              : ({ userId, memberId, user }) =>
                  void enrollment.enrollThroughCart({
                    userId,
                    name: personFullName(user),
                    ...(memberId && { memberId }),
                  })
          }
        />
      </section>
      {isScheduled && free !== undefined && free > 0 && !hasStarted && (
        <PermissionGuard access="classes.group_classes.calendar.enroll">
          <EnrollSection session={session} enrollment={enrollment} />
        </PermissionGuard>
      )}
      {isScheduled && (hasStarted || (free !== undefined && free <= 0)) && (
        <p className="text-secondary">
          {hasStarted ? 'Esta clase ya comenzó: no admite nuevas inscripciones' : 'No hay lugares disponibles'}
        </p>
      )}
      <CartFooter sessionId={session.id} onGoToSales={enrollment.goToSales} />
    </>
  );
}

/**
 * The min-w-0 lets a long text shrink inside the flex row instead of widening it, while the icon
 * keeps its size.
 */
const SessionFact = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <li className="flex items-center gap-2 tabular-nums [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-secondary">
    {icon}
    <span className="min-w-0">{children}</span>
  </li>
);

/**
 * The enrolment comes from SessionContent as a prop; a second useEnrollment call here would have
 * its own state, apart from the list and the footer.
 */
interface EnrollSectionProps {
  session: ClassSession;
  enrollment: ReturnType<typeof useEnrollment>;
}

/**
 * A chosen person leads to a plan check, and its answer picks the way: a covered member is
 * enrolled on the plan, anyone else goes through the cart. The button's label, its disabled reason
 * and enroll all follow the same isCovered, so they can't disagree.
 */
function EnrollSection({ session, enrollment }: EnrollSectionProps) {
  // Set by the search as well as by a finished registration, so a newly registered person takes
  // the same path as a found one.
  const [person, setPerson] = useState<SelectedPerson | null>(null);
  // Keeps what was typed in the search, to prefill the registration dialog.
  const [searched, setSearched] = useState('');
  const [isRegistering, setRegistering] = useState(false);
  // Without a member id the query is disabled: access stays null and isChecking false, so somebody
  // without a membership can go to the cart at once. Another member is another query key, and thus
  // a new question.
  const { access, isChecking } = useMemberClassAccess(person?.memberId, session.id);
  // Without this permission onCreateNew isn't passed to the search at all.
  const { hasAccess: mayRegister } = usePermissionGuard({ access: 'classes.group_classes.calendar.new_client' });
  const { isEnrolling, offlineReason } = enrollment;
  // Counts only for the cart way: a covered member can be enrolled even when this person can't
  // sell at the moment.
  const noSaleReason = useNoSaleReason();
  // False also while the answer is pending or when the check failed. The first case is held back
  // by isChecking; after a failure the person goes through the cart.
  const isCovered = Boolean(person?.memberId && access?.hasAccess);
  const label = isCovered ? 'Confirmar' : 'Agregar al carrito';

  // The person is cleared only after a success, which leaves the field ready for the next one.
  // After a failure the choice stays, so the same button can try again. The extra test of access
  // narrows its type, as isCovered already implies it.
  const enroll = async () => {
    if (!person) return;
    const isDone =
      isCovered && access ? await enrollment.enrollOnPlan(person, access) : await enrollment.enrollThroughCart(person);
    if (isDone) setPerson(null);
  };

  return (
    <section className="flex flex-col gap-2 border-t border-line pt-3">
      <h3 className="font-semibold">Inscribir Participante</h3>
      <div className="flex items-start gap-2">
        <UserAutocomplete
          value={person}
          onChange={setPerson}
          disabled={isEnrolling}
          className="min-w-0 flex-1"
          {...(mayRegister && {
            // The typed text is stored along with opening the dialog, so its default values come
            // from this search and not from an earlier one.
            onCreateNew: (typed: string) => {
              setSearched(typed);
              setRegistering(true);
            },
          })}
        />
        <Button
          className="h-10"
          isLoading={isEnrolling}
          // Not merely disabled, also while the plan is checked: the focus goes here after a choice, and stays after an
          // enrolment.
          disabledReason={
            offlineReason ||
            (!person && 'Elige a quién inscribir.') ||
            (isChecking && 'Espera a que se revise su membresía.') ||
            (!isCovered && noSaleReason)
          }
          onClick={() => void enroll()}
        >
          {isEnrolling ? 'Confirmando...' : isChecking ? 'Verificando...' : label}
        </Button>
      </div>
      <AccessNotice session={session} person={person} access={access} />
      <QuickUserRegistrationDialog
        open={isRegistering}
        onOpenChange={setRegistering}
        title="Registrar Nuevo Cliente"
        description="Completa los datos básicos para inscribirlo a esta clase."
        defaultValues={searchedPerson(searched)}
        onUserCreated={(user) => setPerson(registeredPerson(user))}
      />
    </section>
  );
}

/**
 * A null access means no answer, whether it is still pending, failed or was never asked for.
 */
interface AccessNoticeProps {
  session: ClassSession;
  person: SelectedPerson | null;
  access: MemberClassAccess | null;
}

/** What the enrolment will cost the chosen person. */
function AccessNotice({ session, person, access }: AccessNoticeProps) {
  // Before anybody is chosen the only thing worth saying is a missing price: a class at 0 shows
  // the notice, one at 150 shows nothing.
  if (!person)
    return session.classPrice > 0 ? null : (
      <p className="text-sm text-secondary">
        Esta clase no tiene precio configurado. Se agregará al carrito con precio $0.
      </p>
    );
  // Has to come before the test of access, which is null for a person without a membership too;
  // the other way round this line would never appear.
  if (!person.memberId)
    return <p className="text-sm text-secondary">Usuario sin membresía - se agregará al carrito para cobro</p>;
  // Shows nothing rather than a guess; during the check the button already reads "Verificando...".
  if (!access) return null;
  if (access.hasAccess)
    return (
      <Alert kind="success" title="Incluido en su membresía">
        {classAccessSummary(access)}
      </Alert>
    );
  // An expired membership gives "Membresía expirada", the line about the cart and the advice to
  // charge the renewal first. A used-up limit gives its own line and no advice, since
  // mayBeCoveredOnceRenewed covers just the expired and the missing membership.
  const { title, line } = refusalTexts(access);
  return (
    <Alert kind="warning" title={title}>
      <p>{line}</p>
      {mayBeCoveredOnceRenewed(access) && <p>Si va a renovar, cobra antes la membresía: puede incluir esta clase.</p>}
    </Alert>
  );
}

/** What of this session waits in the cart. */
function CartFooter({ sessionId, onGoToSales }: { sessionId: string; onGoToSales: () => void }) {
  // Both hooks run before the early return, so their order stays the same when the count goes from
  // 0 to 1.
  const noSaleReason = useNoSaleReason();
  // Cart lines without class data yield undefined here and never match, so products and places in
  // other sessions aren't counted.
  const count = useVisibleLines().filter((line) => line.classEnrollmentData?.sessionId === sessionId).length;
  if (count === 0) return null;
  return (
    <footer className="flex flex-wrap items-center gap-3 border-t border-line pt-3">
      <span>
        {count === 1 ? '1 inscripción pendiente en el carrito' : `${count} inscripciones pendientes en el carrito`}
      </span>
      <Badge color="yellow">Pendiente de pago</Badge>
      <Button
        variant="neutral"
        className="ml-auto"
        icon={<ShoppingCart aria-hidden />}
        disabledReason={noSaleReason}
        onClick={onGoToSales}
      >
        Ir al Punto de Venta
      </Button>
    </footer>
  );
}
