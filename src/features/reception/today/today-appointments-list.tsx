/** Who comes to a specialist today. */
import { CalendarClock, Clock, Eye, User } from 'lucide-react';
import { useMemo } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { mapRead, type Read } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { MemberAvatar } from '@/common/people/member-avatar';
import { initialsOf, personFullName } from '@/common/people/person-name';
import { useRows } from '@/common/replica/use-rows';
import { ROUTES } from '@/common/routing/routes';
import { OPEN_APPOINTMENT_STATUSES } from '@/common/rules/appointments/appointment-states';
import { compareTexts } from '@/common/text/collation';
import { Button } from '@/common/ui/controls/button';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import {
  type Appointment,
  buildAppointmentsQuery,
  mapAppointmentRow,
} from '@/features/classes/appointments/public/appointment-reads';
import { AppointmentStatusPill } from '@/features/classes/appointments/public/appointment-status';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';

/** Those still to come or to be confirmed, the earliest first. */
export function useTodayAppointments(): Read<Appointment[]> {
  // The date is part of both the query and its key, so a new day asks for its own rows instead of
  // reusing those of the day before.
  const today = useTodayDateString();
  // The status filter is applied by the query, so appointments outside the open statuses don't
  // reach the list or its count.
  const { sql, params } = buildAppointmentsQuery({ date: today, status: OPEN_APPOINTMENT_STATUSES });
  const read = useRows(['today-appointments', today], sql, params, { transform: mapAppointmentRow });
  // Sorts a copy, since toSorted leaves the rows of the read as they are. Start times compare as
  // text, so "09:30" comes before "10:00" as long as hours have two digits. The memo keeps the
  // same array between renders until the read itself changes.
  return useMemo(
    () => mapRead(read, (all) => all.toSorted((one, other) => compareTexts(one.startTime, other.startTime))),
    [read],
  );
}

/**
 * Takes the read from its caller and runs no query itself, so the caller can use the same result
 * elsewhere, for example to count.
 */
export function TodayAppointmentsList({ read }: { read: Read<Appointment[]> }) {
  if (read.error) return <ReadFailure what="las citas" read={read} />;
  // Comes after the error check: a failed read may have no data either and would otherwise show
  // the spinner for good.
  if (!read.data) return <LoadingSpinner text="Cargando citas del día..." className="py-10" />;
  // From here the data is an array, and an empty one means a day without open appointments. The
  // button to make one sits behind its own permission, so the notice also suits those who may only
  // look.
  if (read.data.length === 0)
    return (
      <EmptyNotice
        icon={<CalendarClock aria-hidden />}
        title="No hay citas programadas para hoy"
        description="Las citas agendadas aparecerán aquí"
        action={
          <PermissionGuard access="classes.appointments.new">
            <Button size="small" linkTo={ROUTES.APPOINTMENTS.NEW}>
              Agendar Cita
            </Button>
          </PermissionGuard>
        }
      />
    );
  // Keeps the order it receives; the sorting is done in the hook above.
  return (
    <ReceptionList label="Citas de hoy">
      {read.data.map((appointment) => (
        <TodayAppointmentRow key={appointment.id} appointment={appointment} />
      ))}
    </ReceptionList>
  );
}

function TodayAppointmentRow({ appointment }: { appointment: Appointment }) {
  const { id, clientName, user, startTime, endTime, specialistName, branchName, serviceName, status } = appointment;
  // The avatar uses the name of the linked user, while the title and the button's label use the
  // appointment's own client name. When no initials come out of the name, "??" takes their place.
  const holder = personFullName(user);
  // Specialist, branch and service are optional, and an absent one leaves no gap or empty label.
  // The detail button shows only an icon, so its label includes the client to tell the rows apart
  // for a screen reader.
  return (
    <ReceptionRow
      lead={
        <MemberAvatar
          foto={user.profilePictureUrl}
          nombre={holder}
          iniciales={initialsOf(holder) || '??'}
          className="size-8"
        />
      }
      title={clientName}
      badges={<AppointmentStatusPill status={status} />}
      details={
        <>
          <span className="inline-flex items-center gap-1 tabular-nums">
            <Clock aria-hidden className="size-3.5" />
            {startTime} - {endTime}
          </span>
          {specialistName && (
            <span className="inline-flex items-center gap-1">
              <User aria-hidden className="size-3.5" />
              {specialistName}
            </span>
          )}
          {branchName && <span>{branchName}</span>}
          {serviceName && <span className="text-accent-tone">{serviceName}</span>}
        </>
      }
      end={
        <PermissionGuard access="classes.appointments.detail">
          <Button
            variant="neutral"
            outline
            size="small"
            title="Ver detalles de la cita"
            aria-label={`Ver detalles de la cita de ${clientName}`}
            linkTo={ROUTES.APPOINTMENTS.DETAIL(id)}
            icon={<Eye aria-hidden />}
          />
        </PermissionGuard>
      }
    />
  );
}
