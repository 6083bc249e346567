/** Moves an appointment or corrects it. Of a closed one only the notes can still change. */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { useLeavePage } from '@/common/routing/use-leave-page';
import { Button } from '@/common/ui/controls/button';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import { AppointmentsGuard } from '@/features/classes/calendar/public/appointments-guard';
import { useSpecialist, useSpecialistServices } from '@/features/classes/specialists/public/specialists';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { daysNotBookable } from '../booking/booking-window';
import { DetailsCard } from '../booking/details-card';
import { ServiceSelect, StepLabel } from '../booking/service-select';
import { SpecialistAvailability } from '../booking/specialist-availability';
import { AppointmentGate } from '../detail/appointment-gate';
import { ClientLine, SpecialistLine } from '../detail/person-cards';
import type { Appointment } from '../public/appointment-reads';
import { APPOINTMENT_STATUS_LABELS, AppointmentStatusPill } from '../public/appointment-status';
import { useUpdateAppointment } from '../use-appointments';
import { appointmentChanges, type AppointmentForm, editableSectionsFor, formOf, isMoved } from './edited-appointment';

/**
 * The key discards what was typed when the id changes, so edits of one appointment can't end up in
 * another.
 */
export const EditAppointmentPage = ({ id }: { id: string }) => (
  <AppointmentGate key={id} id={id} title="Editar Cita" keepsForm>
    {(appointment) => (
      <AppointmentsGuard
        access="classes.appointments.edit"
        subtitle="No tienes permisos para editar citas"
        needs="actualización"
      >
        <EditAppointment appointment={appointment} />
      </AppointmentsGuard>
    )}
  </AppointmentGate>
);

/**
 * Keeps two layers apart: the stored appointment, and on top of it the fields the user touched.
 * The status decides which sections can be edited, and saving sends the difference between the two
 * layers. A failed save leaves the touched fields in place for another attempt.
 */
function EditAppointment({ appointment }: { appointment: Appointment }) {
  const { id, status, specialistId } = appointment;
  // Only what the user touched: the rest follows the record, also when another desk changes it.
  const [edited, setEdited] = useState<Partial<AppointmentForm>>({});
  // Rebuilt on each render, with touched fields winning. If the user typed the notes 'Ayuno' and
  // another desk sets the reason to 'Rodilla', the form holds both.
  const form = { ...formOf(appointment), ...edited };
  // Merges into the latest state and not into the one of this render, so two changes in a row
  // don't undo each other.
  const change = (changes: Partial<AppointmentForm>) => setEdited((before) => ({ ...before, ...changes }));

  // Compares the form with the record to tell whether anything is unsaved. The result goes to
  // GuardedEdits, and save() clears it once the server has accepted.
  const edits = useUserChanges(
    () => form,
    () => formOf(appointment),
  );

  const services = useSpecialistServices(specialistId);
  const update = useUpdateAppointment();
  const leaveFor = useLeavePage();
  const may = editableSectionsFor(status);
  // Undefined while the services are being read, when none is chosen, or when the stored service
  // is no longer offered.
  const service = services.data?.find((one) => one.id === form.serviceId);
  // False whenever the status closes the schedule, so correcting the notes of a finished
  // appointment never asks for a service or a time.
  const moved = may.schedule && isMoved(form, appointment);
  // Holds the first reason why a moved appointment can't be saved yet, or false. The order
  // matters: as long as the services are unread, the first message ends the expression and
  // services.data! is not reached. A specialist with an empty list of services needs none chosen,
  // only a time. An appointment that wasn't moved skips all of this, so an old time can stay.
  const missing =
    moved &&
    ((!services.data && 'Espera a que se lean los servicios') ||
      (services.data!.length > 0 && !form.serviceId && 'Selecciona un servicio') ||
      (!form.startTime && 'Selecciona un horario'));
  const detail = ROUTES.APPOINTMENTS.DETAIL(id);

  // The steps after the request depend on its success: a refusal shows the message and returns,
  // with the page and the touched fields as they were.
  async function save() {
    const data = appointmentChanges(form, appointment, service);
    // Save is enabled as soon as a field was touched, but a text typed and then restored differs
    // in nothing, so no request is sent. The void drops the toast's result to allow the return on
    // the same line.
    if (Object.keys(data).length === 0) return void toast.info('No hay cambios para guardar');
    try {
      await update.mutateAsync({ id, data });
    } catch (error) {
      toast.error(`Error: ${(error as Error).message || 'Error desconocido al actualizar la cita'}`);
      return;
    }
    toast.success('Cita actualizada exitosamente');
    // Comes before leaving, so that values already saved aren't held back as unsaved changes.
    edits.forget();
    leaveFor(detail);
    // Undefined means that the price wasn't part of the change, while null is a price that was
    // removed; both a new price and a removed one are looked into. The sales are read after
    // leaving, so a slow read doesn't keep the user on this page.
    if (data.servicePrice !== undefined) await tellOfCharge(appointment, data.servicePrice);
  }

  return (
    <Page>
      <PageHeader
        title="Editar Cita"
        subtitle={`Cita #${id.slice(0, 8)}`}
        backTo={detail}
        backLabel="Volver al detalle"
      />
      <p className="flex items-center gap-2 px-1">
        Estado actual: <AppointmentStatusPill status={status} />
      </p>
      {status === 'confirmed' && may.schedule && (
        <Alert kind="warning" title="Cita ya confirmada">
          El cliente ya recibió un email de confirmación. Si cambias la fecha u hora, deberás notificarle manualmente.
        </Alert>
      )}
      {!may.schedule && !may.service && (
        <Alert title="Edición limitada">
          Esta cita está {(APPOINTMENT_STATUS_LABELS[status] ?? status).toLowerCase()}. Solo puedes editar las notas
          para documentación.
        </Alert>
      )}
      <GuardedEdits edits={edits}>
        <div className="grid items-start gap-3 lg:grid-cols-2">
          <div className="flex min-w-0 flex-col gap-3">
            <PeopleCards appointment={appointment} />
            <DetailsCard
              reason={form.reason}
              notes={form.notes}
              isFirstAppointment={form.isFirstAppointment}
              sendReminder={form.sendReminder}
              change={change}
              notesPlaceholder="Información adicional..."
              isReadOnly={!may.details}
              hasFlags={may.schedule}
            />
          </div>
          <Card>
            <CardHeader>
              <CardTitle>Programación</CardTitle>
              <CardDescription>{may.schedule ? 'Fecha y hora de la cita' : 'Solo lectura'}</CardDescription>
            </CardHeader>
            <CardContent>
              {may.schedule ? (
                <ScheduleFields
                  {...{ appointment, form, change, services }}
                  // Its own time needs no confirmation by the specialist's present rules.
                  isSettled={!moved || update.isPending || update.isSuccess}
                />
              ) : (
                <StoredSchedule appointment={appointment} />
              )}
            </CardContent>
          </Card>
        </div>
      </GuardedEdits>
      <div data-main-action className="flex justify-end gap-2">
        <Button variant="neutral" disabled={update.isPending} linkTo={update.isPending ? undefined : detail}>
          Cancelar
        </Button>
        <Button
          icon={<Save aria-hidden />}
          isLoading={update.isPending}
          disabled={Object.keys(edited).length === 0}
          disabledReason={update.blocked ? update.reason : missing}
          onClick={() => void save()}
        >
          {update.isPending ? 'Guardando...' : 'Guardar Cambios'}
        </Button>
      </div>
    </Page>
  );
}

/** What was sold keeps its price, and what was confirmed can't be charged any more. */
async function tellOfCharge({ id, status }: Appointment, price: number | null): Promise<void> {
  // A failed read becomes null, which differs from the empty list of an appointment that was never
  // sold. The change is already saved by now, so the failure is only logged.
  const sold = await reservationsOnSales([id]).catch((error: unknown) => {
    console.error('No se pudo leer si la cita ya está en una venta:', error);
    return null;
  });
  // With [] and a confirmed status, a price of 900 brings the second warning and a price of 0 or
  // null brings none. A null from the failed read matches neither branch, so nothing is claimed
  // about sales that couldn't be read. The status is the one the appointment had when it was saved
  // from this page.
  if (sold?.length)
    toast.warning('Esta cita ya está en una venta, que conserva el precio anterior.', {
      description: 'Para cobrar el nuevo, anula esa venta y cobra la cita otra vez.',
    });
  else if (sold && status === 'confirmed' && price)
    toast.warning('Esta cita ya está confirmada: el precio nuevo ya no se puede cobrar aquí.');
}

/**
 * Shows both people from the record and takes no part in the form. Empty contacts are filtered
 * out, so they leave no blank entries, and the contact's text serves as its key.
 */
const PeopleCards = ({ appointment }: { appointment: Appointment }) => (
  <>
    <Card>
      <CardHeader>
        <CardTitle>Cliente</CardTitle>
        <CardDescription>Información del cliente (no editable)</CardDescription>
      </CardHeader>
      <CardContent className="pt-3">
        <ClientLine appointment={appointment}>
          {[appointment.user.email, appointment.user.phone].filter(Boolean).map((contact) => (
            <span key={contact}>{contact}</span>
          ))}
        </ClientLine>
      </CardContent>
    </Card>
    <Card>
      <CardHeader>
        <CardTitle>Especialista</CardTitle>
        <CardDescription>Especialista asignado (no editable)</CardDescription>
      </CardHeader>
      <CardContent className="pt-3">
        <SpecialistLine appointment={appointment} />
      </CardContent>
    </Card>
  </>
);

interface FormProps {
  form: AppointmentForm;
  /**
   * Takes only the fields that change; the others keep what they had.
   */
  change: (changes: Partial<AppointmentForm>) => void;
}

interface ScheduleFieldsProps extends FormProps {
  appointment: Appointment;
  services: ReturnType<typeof useSpecialistServices>;
  /** The time holds and is not withdrawn. */
  isSettled: boolean;
}

/**
 * The offered times depend on the day and on the service's length, so picking either one clears
 * the chosen time: 11:00 may be free for 30 minutes but not for 60. Picking a service also
 * replaces the price with its own, converted by toCents, while clearing the service leaves the
 * price as it is. Choosing a time stores the day along with it, which fixes a day that until then
 * followed the record.
 */
function ScheduleFields({ appointment, form, change, services, isSettled }: ScheduleFieldsProps) {
  const { id, specialistId } = appointment;
  const today = useTodayDateString();
  const specialist = useSpecialist(specialistId);
  // Also empty while the services are being read or when that failed, and then the service field
  // isn't shown.
  const offered = services.data ?? [];
  // The chosen service's present length comes first and the stored one fills in: a stored 45 with
  // a chosen service of 60 asks for times of 60 minutes. Until the services are read, the stored
  // length is used. At 0 there is nothing to look for, so the times aren't shown.
  const duration = offered.find((one) => one.id === form.serviceId)?.duration ?? appointment.duration;
  return (
    <>
      <Field label="Fecha de la Cita" mark="required">
        <DatePicker
          date={parseDay(form.date)}
          onDateChange={(date) => change({ date: toDayString(date), startTime: null })}
          disabled={daysNotBookable(today, specialist.data?.appointmentConfig)}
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
      {offered.length > 0 && (
        <ServiceSelect
          services={offered}
          value={form.serviceId}
          onChange={(chosen) =>
            change({ serviceId: chosen?.id ?? null, startTime: null, ...(chosen && { price: toCents(chosen.price) }) })
          }
        />
      )}
      <Field label="Precio del Servicio (MXN)">
        <MoneyInput value={form.price} onChange={(price) => change({ price })} />
      </Field>
      {duration > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className="text-sm font-medium">
            <StepLabel isDone={form.startTime !== null}>Horarios Disponibles</StepLabel>
            {form.startTime && <span className="font-normal text-secondary tabular-nums"> · {form.startTime}</span>}
          </h3>
          <SpecialistAvailability
            specialistId={specialistId}
            date={parseDay(form.date)}
            selectedTime={form.startTime}
            // A time is chosen for the day on the screen, also when another desk moves the appointment meanwhile.
            onTimeSelect={(startTime) => change({ date: form.date, startTime })}
            duration={duration}
            excludeAppointmentId={id}
            submitted={isSettled}
          />
        </section>
      )}
    </>
  );
}

/**
 * Stands in for the fields when the status closes the schedule. It reads the record and not the
 * form, so it shows what is stored. A price of 0 is still listed; only null leaves the line out.
 */
function StoredSchedule({ appointment }: { appointment: Appointment }) {
  const { date, startTime, endTime, duration, serviceName, servicePrice } = appointment;
  return (
    <Facts>
      <Fact name="Fecha:">{formatWeekdayLong(date)}</Fact>
      <Fact name="Hora:">
        {startTime} - {endTime} ({duration} min)
      </Fact>
      {serviceName && (
        <Fact name="Servicio:">
          <Badge>{serviceName}</Badge>
        </Fact>
      )}
      {servicePrice !== null && <Fact name="Precio:">{formatMoney(servicePrice)}</Fact>}
    </Facts>
  );
}
