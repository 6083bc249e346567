/** Books an appointment: who comes, to whom, for what and when. */
import { CalendarPlus, UserPlus } from 'lucide-react';
import { memo, useCallback, useState } from 'react';
import { useSearch } from 'wouter';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useSelectedDate, useTodayDateString } from '@/common/clock/use-today';
import { toDayString } from '@/common/days/calendar-days';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { ROUTES } from '@/common/routing/routes';
import { useLeavePage } from '@/common/routing/use-leave-page';
import { specialtyLabel } from '@/common/rules/classes/type-labels';
import { ErrorDelServidor, KEY_REUSED } from '@/common/server/server-error';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { AppointmentsGuard } from '@/features/classes/calendar/public/appointments-guard';
import {
  type SpecialistService,
  SPECIALTY_TYPE_OPTIONS,
  useSpecialists,
  useSpecialistServices,
} from '@/features/classes/specialists/public/specialists';
import { QuickUserRegistrationDialog } from '@/features/members/registration/public/quick-user-registration-dialog';
import { registeredPerson, searchedPerson } from '@/features/members/registration/public/registered-person';
import { type SelectedPerson, UserAutocomplete } from '@/features/people/picker/public/user-autocomplete';
import { PlanAllowanceNotice } from '../plan/plan-allowance-notice';
import { useCreateAppointment } from '../use-appointments';
import { AppointmentSummary } from './appointment-summary';
import { daysNotBookable } from './booking-window';
import { DetailsCard } from './details-card';
import { ServiceSelect, StepLabel } from './service-select';
import { SpecialistAvailability } from './specialist-availability';

/**
 * The form is a component of its own below the guard, so its hooks run only when the guard draws
 * its children.
 */
export const NewAppointmentPage = () => (
  <AppointmentsGuard
    access="classes.appointments.new"
    subtitle="No tienes permisos para agendar citas"
    needs="creación"
  >
    <NewAppointmentForm />
  </AppointmentsGuard>
);

/**
 * What the user has entered, apart from the date, which `useBooking` keeps separately. The service
 * and the time depend on choices made before them, so whoever changes one of those clears them in
 * the same call.
 */
interface BookingForm {
  client: SelectedPerson | null;
  /** Null until one is chosen: the specialist of the address has one. */
  specialtyType: string | null;
  /**
   * An empty string while none is chosen, also when the address names none.
   */
  specialistId: string;
  /**
   * Belongs to the chosen specialist, and goes back to null when the specialist or the type
   * changes.
   */
  serviceId: string | null;
  /**
   * "HH:MM". It holds for one specialist, service and day together; a change to one of them sets
   * it back to null.
   */
  time: string | null;
  reason: string;
  notes: string;
  isFirstAppointment: boolean;
  sendReminder: boolean;
}

/**
 * Merges the given fields into the form. Clearing a field means naming it with null or an empty
 * string; a field left out keeps its value.
 */
type ChangeForm = (changes: Partial<BookingForm>) => void;

/**
 * Holds the state of the form and derives the rest from it at each drawing: the chosen specialist
 * and service, the type shown, and the first thing still missing. Rows are looked up by id and not
 * copied into the state, so a price or duration that changes while the form is open shows up here.
 */
function useBooking() {
  // Serves only as the starting value of the form; a later change of the address doesn't choose
  // another specialist.
  const preselected = new URLSearchParams(useSearch()).get('specialistId') ?? '';
  // Every attempt of this visit books the same appointment.
  const [id] = useState(() => crypto.randomUUID());
  // Apart from `form`, because without a picked day it follows today. `changeTime` relies on that
  // difference.
  const [date, setDate] = useSelectedDate();
  const [form, setForm] = useState<BookingForm>({
    client: null,
    specialtyType: null,
    specialistId: preselected,
    serviceId: null,
    time: null,
    reason: '',
    notes: '',
    isFirstAppointment: false,
    sendReminder: true,
  });
  // Builds on the latest state, so two changes in the same event both survive. The empty
  // dependency list keeps it the same function for the whole visit, which the memoized cards need.
  const change: ChangeForm = useCallback((changes) => setForm((before) => ({ ...before, ...changes })), []);

  const today = useTodayDateString();
  const specialists = useSpecialists({ status: 'ACTIVE' });
  const services = useSpecialistServices(form.specialistId);
  // Found among active specialists only, and undefined until they are loaded, even when the
  // address already gave an id.
  const specialist = specialists.data?.find((one) => one.id === form.specialistId);
  // Searched among the services of the current specialist, so an id from another one finds
  // nothing.
  const service = services.data?.find((one) => one.id === form.serviceId);
  // The first gap in the order of the form, or null when nothing is missing; both buttons show it
  // as the reason they are disabled. Days are compared as text, which works because the year comes
  // first: "2026-03-10" < "2026-03-11". The date is checked before the time, so a form left open
  // over midnight asks for a new date even with a time chosen.
  const missing =
    (!form.client && 'Selecciona o registra un cliente') ||
    (!form.specialistId && 'Selecciona un especialista') ||
    (!service && 'Selecciona un servicio') ||
    (toDayString(date) < today && 'Selecciona una fecha') ||
    (!form.time && 'Selecciona un horario') ||
    null;

  return {
    id,
    form,
    change,
    date,
    // Clears the time along with the day, since a time free on one day may be taken on another.
    changeDate(next: Date) {
      setDate(next);
      change({ time: null });
    },
    changeTime(time: string | null) {
      // Until a day is picked the form shows today; a time chosen for today must not move on with it at midnight.
      if (time) setDate(date);
      // With null only the time is cleared, and the day stays as it was.
      change({ time });
    },
    specialtyType: form.specialtyType ?? specialist?.specialtyType ?? '',
    specialists,
    services,
    specialist,
    service,
    missing,
  };
}

/**
 * Taken from the hook itself, so a field added to its result is known to `ScheduleCard` without
 * being declared again.
 */
type Booking = ReturnType<typeof useBooking>;

/**
 * Puts the cards together and sends the appointment. A press on the main button opens the dialog,
 * and its confirmation runs `book`. Success leads back to the list; a failure keeps the page, its
 * data and the dialog for another attempt.
 */
function NewAppointmentForm() {
  const booking = useBooking();
  const { id, form, date, service, missing } = booking;
  const { branchId } = useGymContext();
  const leaveFor = useLeavePage();
  const create = useCreateAppointment();
  const { connected } = useSyncStatus();
  // Decides only about the warning at the top, and also counts a replica that isn't connected. The
  // buttons go by `create.blocked`.
  const isOffline = useOnlineOnlyAction().blocked || !connected;
  // The date isn't part of `form`, so it is added here, as a day and without a time of day.
  const edits = useUserChanges(() => ({ ...form, date: toDayString(date) }));
  const [isConfirming, setConfirming] = useState(false);
  // Known before anything is sent, because the id is made on this page. That lets the message
  // after a reused key link to an appointment whose answer never arrived.
  const detail = ROUTES.APPOINTMENTS.DETAIL(id);

  // Sends the form as it is at the press. Errors of the request are caught here and told to the
  // user, so the caller needn't wait for the promise or handle a failure.
  async function book() {
    const { client, specialistId, time, reason, notes, isFirstAppointment, sendReminder } = form;
    // A second press while the first is under way ends here, before a second request. The other
    // conditions repeat what `missing` already demands, and tell the compiler that the values are
    // there.
    if (!client || !service || !time || create.isPending) return;
    try {
      // The service's name, price and duration are sent along with its id. Spreading an empty or
      // null value adds nothing, so an empty reason, empty notes or a missing `memberId` leave no
      // key in the body at all.
      await create.mutateAsync({
        id,
        branchId,
        specialistId,
        userId: client.userId,
        ...(client.memberId && { memberId: client.memberId }),
        date: toDayString(date),
        startTime: time,
        duration: service.duration,
        serviceId: service.id,
        serviceName: service.name,
        servicePrice: service.price,
        ...(reason && { reason }),
        ...(notes && { notes }),
        isFirstAppointment,
        sendReminder,
      });
    } catch (error) {
      console.error('Error creating appointment:', error);
      const { message, code } = error as ErrorDelServidor;
      // Other errors end here with the server's own text, or a general one when it has none. The
      // reused key is different: the first attempt may have booked 10:00 and lost its answer, then
      // the notes were changed, and the second attempt carries the same id with other data. The
      // appointment exists, so calling it a failure would mislead.
      if (code !== KEY_REUSED) return void toast.error(`Error: ${message || 'Error desconocido al crear la cita'}`);
      // The answer to an earlier attempt was lost, and the form has changed since.
      toast.error('La cita ya quedó agendada en el intento anterior, con los datos de entonces.', {
        description: 'Ábrela para cambiarla: lo que ves aquí no se guardó.',
        action: { label: 'Ver la cita', onClick: () => leaveFor(detail) },
      });
      // Leaves without forgetting the edits, because what is on the screen now was not saved.
      return;
    }
    toast.success('¡Cita agendada exitosamente!');
    // Before leaving, since the data is stored now and the guard around the cards has nothing left
    // to protect.
    edits.forget();
    leaveFor(ROUTES.APPOINTMENTS.LIST);
  }

  // While a request is under way the dialog ignores attempts to close it, so its outcome is met
  // with the dialog still open. A lost connection comes before a missing field as the reason
  // shown, in the dialog as on the main button. The notice about the plan needs both a client and
  // a specialist, because it looks up the account and the kind of specialist for the chosen day.
  return (
    <Page>
      <PageHeader
        title="Nueva Cita"
        subtitle="Agenda una cita con un especialista"
        backTo={ROUTES.APPOINTMENTS.LIST}
        backLabel="Volver a citas"
      />
      {isOffline && (
        <Alert kind="warning" title="Sin internet no se puede agendar la cita">
          El servidor comprueba antes que el horario siga libre. Puedes llenar los datos mientras vuelve la conexión: no
          se pierden.
        </Alert>
      )}
      <GuardedEdits edits={edits}>
        <div className="grid items-start gap-3 lg:grid-cols-2">
          <div className="flex flex-col gap-3">
            <ClientCard client={form.client} change={booking.change} />
            <DetailsCard
              reason={form.reason}
              notes={form.notes}
              isFirstAppointment={form.isFirstAppointment}
              sendReminder={form.sendReminder}
              change={booking.change}
              notesPlaceholder="Información adicional para el especialista..."
            />
          </div>
          <ScheduleCard booking={booking} isSaved={create.isPending || create.isSuccess} />
        </div>
      </GuardedEdits>
      <Card>
        <CardHeader>
          <CardTitle>Confirmación</CardTitle>
          <CardDescription>Resumen de la cita</CardDescription>
        </CardHeader>
        <CardContent className="gap-3">
          <AppointmentSummary
            client={form.client}
            specialist={booking.specialist}
            service={service}
            day={toDayString(date)}
            time={form.time}
          />
          {form.client && booking.specialist && (
            <PlanAllowanceNotice
              userId={form.client.userId}
              specialtyType={booking.specialist.specialtyType}
              day={toDayString(date)}
            />
          )}
        </CardContent>
      </Card>
      <div data-main-action className="flex justify-end gap-2">
        <Button variant="neutral" linkTo={ROUTES.APPOINTMENTS.LIST}>
          Cancelar
        </Button>
        <Button
          icon={<CalendarPlus aria-hidden />}
          disabled={create.isPending}
          disabledReason={create.blocked ? create.reason : missing}
          onClick={() => setConfirming(true)}
        >
          {create.blocked ? 'Requiere conexión' : 'Agendar Cita'}
        </Button>
      </div>
      <ConfirmDialog
        open={isConfirming}
        onOpenChange={(open) => create.isPending || setConfirming(open)}
        title="Confirmar Cita"
        description={`¿Estás seguro de que deseas agendar esta cita? Se enviará un${
          form.sendReminder ? ' recordatorio' : 'a notificación'
        } al cliente.`}
        actionLabel={create.isPending ? 'Agendando…' : 'Confirmar y Agendar'}
        isLoading={create.isPending}
        disabledReason={create.blocked ? create.reason : missing}
        onConfirm={(event) => {
          // Keeps the dialog open after the press. It shows the progress, and after a refusal the
          // same button can be pressed again.
          event.preventDefault();
          void book();
        }}
      />
    </Page>
  );
}

/**
 * The named fields of the form plus the way to change them. A card that takes just its own fields
 * isn't drawn again when another one changes.
 */
type CardProps<Field extends keyof BookingForm> = Pick<BookingForm, Field> & { change: ChangeForm };

// These cards are memoized, so that a press on another day only draws what depends on it.

const ClientCard = memo(function ClientCard({ client, change }: CardProps<'client'>) {
  // A right of its own: without it an appointment can still be booked for somebody who is found by
  // searching.
  const { hasAccess: mayRegister } = usePermissionGuard({ access: 'classes.appointments.new.new_client' });
  // The text of the search that found nobody, kept to fill in the registration dialog.
  const [searched, setSearched] = useState('');
  const [isRegistering, setRegistering] = useState(false);
  // Reached in two ways: the search passes on what was typed, the button passes an empty text so
  // that nothing of an earlier search is filled in.
  const register = (text: string) => {
    setSearched(text);
    setRegistering(true);
  };
  // Once a client is chosen, the button and the sentence that may replace it disappear; clearing
  // the search field brings them back. Without the right to register, the search gets no
  // `onCreateNew` either, so both ways into the dialog are closed.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Información del Cliente</CardTitle>
        <CardDescription>Busca un usuario existente o registra uno nuevo</CardDescription>
      </CardHeader>
      <CardContent>
        <Field label="Buscar Cliente *">
          <UserAutocomplete
            value={client}
            onChange={(next) => change({ client: next })}
            onCreateNew={mayRegister ? register : undefined}
            placeholder="Nombre, correo o teléfono..."
          />
        </Field>
        {!client && (
          <div className="flex items-center gap-3 text-sm text-secondary">
            <span>o</span>
            {mayRegister ? (
              <Button variant="neutral" outline icon={<UserPlus aria-hidden />} onClick={() => register('')}>
                Registrar Nuevo Usuario
              </Button>
            ) : (
              'No tienes permiso para registrar usuarios. Pídeselo a alguien de administración.'
            )}
          </div>
        )}
        <QuickUserRegistrationDialog
          open={isRegistering}
          onOpenChange={setRegistering}
          title="Registrar Nuevo Cliente"
          description="Completa los datos básicos para registrar un nuevo cliente."
          defaultValues={searchedPerson(searched)}
          // Booked as a client, also when the gym knew them as a member: the plan is found by the account.
          onUserCreated={(user) => change({ client: registeredPerson({ ...user, memberId: null }) })}
        />
      </CardContent>
    </Card>
  );
});

/**
 * The type comes apart from the form's own field, which is null while the type is only known from
 * the specialist in the address.
 */
interface SpecialistFieldsProps extends CardProps<'specialistId'> {
  specialtyType: string;
  specialists: ReturnType<typeof useSpecialists>;
}

/**
 * The two linked choices of type and specialist. A new type clears the specialist, the service and
 * the time; a new specialist clears the service and the time. Each happens in a single `change`,
 * so no drawing in between combines a new specialist with an old service.
 */
const SpecialistFields = memo(function SpecialistFields(props: SpecialistFieldsProps) {
  const { specialtyType, specialistId, specialists, change } = props;
  // Empty while loading, and also when no active specialist has this type. The messages below
  // therefore look at the unfiltered list first: an empty one means that there are none at all,
  // and otherwise the type is to blame.
  const ofType = (specialists.data ?? []).filter((one) => one.specialtyType === specialtyType);
  return (
    <div className="grid gap-x-3 xl:grid-cols-2">
      <Field label="Tipo de Especialista" mark="required">
        <SelectField
          placeholder="Seleccionar tipo"
          value={specialtyType}
          onValueChange={(next) => change({ specialtyType: next, specialistId: '', serviceId: null, time: null })}
        >
          {SPECIALTY_TYPE_OPTIONS.map(({ value, label }) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Field
        label="Especialista"
        mark="required"
        // At once: whoever leaves to create one loses what was typed here.
        hint={specialists.data?.length === 0 && 'Crea antes uno en la pestaña Especialistas'}
        error={specialists.error?.message}
      >
        <Combobox
          options={ofType.map((one) => ({
            value: one.id,
            label: one.fullName,
            hint: [specialtyLabel(one.specialty), one.branchName].filter(Boolean).join(' · '),
          }))}
          value={specialistId}
          onChange={(next) => change({ specialistId: next, serviceId: null, time: null })}
          disabled={!specialtyType}
          loading={specialists.isLoading}
          placeholder="Seleccionar especialista"
          searchPlaceholder="Buscar por nombre o especialidad…"
          emptyMessage={
            specialists.data?.length === 0
              ? 'Todavía no hay especialistas activos. Crea el primero en la pestaña Especialistas de Citas y vuelve aquí.'
              : ofType.length === 0
                ? 'No hay especialistas de este tipo.'
                : 'Ningún especialista coincide.'
          }
        />
      </Field>
    </div>
  );
});

/**
 * The steps in the order in which they depend on each other: specialist, date, service, time. It
 * isn't memoized, because `useBooking` returns a new object at each drawing; the fields for the
 * specialist are, and get just the parts they need.
 */
function ScheduleCard({ booking, isSaved }: { booking: Booking; isSaved: boolean }) {
  const { id, form, change, date, specialtyType, specialists, services, specialist, service } = booking;
  // The days that can be picked start here and end where the chosen specialist's rules say, so the
  // calendar's range can change with the specialist.
  const today = useTodayDateString();
  // The time goes with the service because it was free for one duration: 11:30 may suit 30 minutes
  // before a break at 12:00, but not 45. Since `change` stays the same function, so does this one.
  const chooseService = useCallback(
    (chosen: SpecialistService | null) => change({ serviceId: chosen?.id ?? null, time: null }),
    [change],
  );
  // Until the services are loaded neither the choice nor a hint about services appears, so "not
  // loaded yet" isn't mistaken for "has none", which is an empty list. The times need a service
  // longer than zero minutes, since their calculation depends on its length. The id of this visit
  // is left out of the taken times, so the page's own appointment, once synced, doesn't count
  // against the chosen time.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Especialista y Horario</CardTitle>
        <CardDescription>Selecciona especialista, fecha y hora</CardDescription>
      </CardHeader>
      <CardContent>
        <SpecialistFields
          specialtyType={specialtyType}
          specialistId={form.specialistId}
          specialists={specialists}
          change={change}
        />
        <Field label="Fecha de la Cita" mark="required">
          <DatePicker
            date={date}
            onDateChange={booking.changeDate}
            disabled={daysNotBookable(today, specialist?.appointmentConfig)}
            className="w-full"
          />
        </Field>
        {services.error && (
          <FailedNotice
            what="los servicios del especialista"
            message={services.error.message}
            retry={() => void services.refetch()}
            retrying={services.isFetching}
          />
        )}
        {specialist && services.data && services.data.length > 0 && (
          <ServiceSelect services={services.data} value={form.serviceId} onChange={chooseService} />
        )}
        {specialist && services.data?.length === 0 && (
          <Alert kind="warning" title="Sin Servicios Configurados">
            {specialist.fullName} no tiene servicios registrados. Contacta al administrador para agregar servicios a
            este especialista.
          </Alert>
        )}
        {specialist && services.data && services.data.length > 0 && !service && (
          <Alert title="Selecciona el Servicio">
            Elige un servicio para ver los horarios disponibles de {specialist.fullName}
          </Alert>
        )}
        {form.specialistId && service && service.duration > 0 && (
          <section className="flex flex-col gap-2">
            <h3 className="text-sm font-medium">
              <StepLabel isDone={form.time !== null}>Horarios Disponibles</StepLabel>
            </h3>
            <SpecialistAvailability
              specialistId={form.specialistId}
              date={date}
              selectedTime={form.time}
              onTimeSelect={booking.changeTime}
              duration={service.duration}
              // An attempt whose answer was lost may come back by sync: it isn't somebody else's.
              excludeAppointmentId={id}
              submitted={isSaved}
            />
          </section>
        )}
      </CardContent>
    </Card>
  );
}
