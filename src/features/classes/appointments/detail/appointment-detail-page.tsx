/** One appointment: who meets whom, when and for how much, and what happens next. */
import { Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDayShort, formatWeekdayLong } from '@/common/days/date-texts';
import { ExternalLink, mailtoHref, telHref } from '@/common/links/outside-links';
import { formatMoney } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { AppointmentsGuard } from '@/features/classes/calendar/public/appointments-guard';
import { UserActivityHistory } from '@/features/people/users/public/user-activity-history';
import { PlanAllowanceNotice } from '../plan/plan-allowance-notice';
import type { Appointment } from '../public/appointment-reads';
import { AppointmentStatusPill } from '../public/appointment-status';
import { AppointmentActions } from './appointment-actions';
import { AppointmentGate } from './appointment-gate';
import { ClientLine, SpecialistLine } from './person-cards';

/**
 * LIST is used as a finished path, while EDIT is called with an appointment's id to build one.
 */
const { LIST, EDIT } = ROUTES.APPOINTMENTS;

/**
 * The gate reads the appointment and calls the function below with it, so the detail is built from
 * a record that has been read, and the guard then decides by access whether it is shown. The key
 * ties everything inside to one id: going from one appointment to another mounts a fresh tree, so
 * no state of the former carries over.
 */
export const AppointmentDetailPage = ({ id }: { id: string }) => (
  <AppointmentGate key={id} id={id} title="Detalle de Cita">
    {(appointment) => (
      <AppointmentsGuard
        access="classes.appointments.detail"
        subtitle="No tienes permisos para ver el detalle de esta cita"
      >
        <AppointmentDetail appointment={appointment} />
      </AppointmentsGuard>
    )}
  </AppointmentGate>
);

/**
 * Lays out one record without state of its own. The price is tested differently from place to
 * place: the top strip sets null apart from zero, the payment card treats both as nothing to
 * charge, and the allowance notice needs an amount above zero. With a price of 0 the strip shows a
 * formatted zero, the payment card says that the appointment doesn't go through the till, and the
 * notice stays away. The notice also needs a pending status and a specialist, whose specialtyType
 * it receives.
 */
function AppointmentDetail({ appointment }: { appointment: Appointment }) {
  // The subtitle shortens the id to its first eight characters for reading; the edit link and the
  // allowance notice get it whole.
  const { id, status, date, startTime, endTime, duration, servicePrice, serviceName, specialist } = appointment;
  return (
    <Page>
      <PageHeader
        title="Detalle de Cita"
        subtitle={`Cita #${id.slice(0, 8)}`}
        backTo={LIST}
        backLabel="Volver a citas"
        actions={[
          {
            label: 'Editar',
            icon: <Pencil aria-hidden />,
            variant: 'neutral',
            href: EDIT(id),
            access: 'classes.appointments.edit',
          },
        ]}
      />
      <Card className="flex-row flex-wrap items-center gap-x-6 gap-y-2 px-4 py-3">
        <AppointmentStatusPill status={status} />
        <span>{formatWeekdayLong(date)}</span>
        <span className="tabular-nums">
          {startTime} - {endTime} ({duration} min)
        </span>
        <span className="font-semibold tabular-nums">
          {servicePrice === null ? 'Sin precio' : formatMoney(servicePrice)}
        </span>
        {serviceName && <Badge>{serviceName}</Badge>}
      </Card>
      <div className="grid items-start gap-3 lg:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex min-w-0 flex-col gap-3">
          <ClientCard appointment={appointment} />
          <TitledCard title="Especialista Asignado">
            <SpecialistLine appointment={appointment} />
          </TitledCard>
          <DetailsCard appointment={appointment} />
        </div>
        <div className="flex min-w-0 flex-col gap-3">
          <TitledCard title="Acciones Rápidas">
            <div className="flex flex-col gap-2">
              {status === 'pending' && servicePrice !== null && servicePrice > 0 && specialist && (
                <PlanAllowanceNotice
                  userId={appointment.userId}
                  specialtyType={specialist.specialtyType}
                  day={date}
                  booked={{ id, createdAt: appointment.createdAt }}
                />
              )}
              <AppointmentActions appointment={appointment} />
            </div>
          </TitledCard>
          <TitledCard title="Información de Pago">
            {servicePrice ? (
              <>
                <Facts>
                  <Fact name="Importe del servicio">{formatMoney(servicePrice)}</Fact>
                </Facts>
                <p className="text-sm text-secondary">
                  El cobro se registra en el punto de venta; consúltalo ahí para saber si ya se pagó.
                </p>
              </>
            ) : (
              <p className="text-secondary">Esta cita no tiene importe: no pasa por caja.</p>
            )}
          </TitledCard>
        </div>
      </div>
    </Page>
  );
}

/**
 * Gives the cards of both columns the same heading and spacing, so a change here reaches the
 * client, specialist, details, actions and payment cards at once.
 */
const TitledCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
    </CardHeader>
    <CardContent className="pt-3">{children}</CardContent>
  </Card>
);

/**
 * Shared by the mail, phone and profile links of the client card; the profile link puts a smaller
 * text size before it.
 */
const LINK = 'text-accent-tone hover:underline';

/**
 * Combines the client's contact details with a short history. The name is passed as elements,
 * because it holds a link to the user's page and perhaps the first-appointment badge. The history
 * is asked for by user, not by membership, so it also works for a client without one. It is
 * limited to five entries and leaves out the appointment on the screen, which would otherwise be
 * listed among the "other" ones.
 */
function ClientCard({ appointment }: { appointment: Appointment }) {
  const { id, userId, user, member, clientName, isFirstAppointment } = appointment;
  // The user's own details come first and the membership's fill the gaps. The test is || and not
  // ??, so an empty text falls back as well: with user.phone '' and member.phone '555' the phone
  // is '555'. A client may have no member, hence the optional access. What stays empty on both
  // sides gets no link below.
  const [email, phone] = [user.email || member?.email, user.phone || member?.phone];
  return (
    <TitledCard title="Información del Cliente">
      <ClientLine
        appointment={appointment}
        name={
          <>
            <PageLink href={ROUTES.USERS.DETAIL(userId)} className="hover:underline">
              {clientName || 'Cliente'}
            </PageLink>{' '}
            {isFirstAppointment && <Badge color="blue">Primera Cita</Badge>}
          </>
        }
      >
        <span>{appointment.memberId ? 'Socio' : 'Cliente'}</span>
        {email && (
          <ExternalLink href={mailtoHref(email)} detail="Escribir un correo" className={LINK}>
            {email}
          </ExternalLink>
        )}
        {phone && (
          <ExternalLink href={telHref(phone)} detail="Llamar por teléfono" className={LINK}>
            {phone}
          </ExternalLink>
        )}
      </ClientLine>
      <div className="mt-4 flex items-center justify-between">
        <h3 className="font-medium">Otras citas y clases</h3>
        <PageLink isAction href={ROUTES.USERS.DETAIL(userId)} className={`text-sm ${LINK}`}>
          Ver ficha completa
        </PageLink>
      </div>
      <UserActivityHistory
        userId={userId}
        limit={5}
        excludeAppointmentId={id}
        emptyLabel="No tiene otras citas ni clases registradas."
      />
    </TitledCard>
  );
}

/**
 * Facts without a value are left out instead of being shown blank. The price is compared with
 * null, so a price of 0 still gets its line, while an empty reason or empty notes do not. The
 * notes keep their line breaks through whitespace-pre-wrap. The update line depends on the two
 * stored values being different, not the two days, so an appointment changed on the day it was
 * made shows the same day twice.
 */
function DetailsCard({ appointment }: { appointment: Appointment }) {
  const { serviceName, duration, reason, createdAt, updatedAt, servicePrice, notes } = appointment;
  // The day on which something was created depends on the time zone. The instant
  // 2026-03-10T02:00:00Z still belongs to 9 March in a zone six hours behind UTC, so the gym's
  // zone is used for both dates.
  const zone = useGymTimeZone();
  return (
    <TitledCard title="Detalles de la Cita">
      <Facts>
        {serviceName && <Fact name="Servicio:">{serviceName}</Fact>}
        <Fact name="Duración:">{duration} minutos</Fact>
        {reason && <Fact name="Motivo:">{reason}</Fact>}
        <Fact name="Creada:">{formatDayShort(createdAt, zone)}</Fact>
        {updatedAt !== createdAt && <Fact name="Actualizada:">{formatDayShort(updatedAt, zone)}</Fact>}
        {servicePrice !== null && <Fact name="Precio:">{formatMoney(servicePrice)}</Fact>}
        {notes && (
          <Fact name="Notas:">
            <span className="whitespace-pre-wrap">{notes}</span>
          </Fact>
        )}
      </Facts>
    </TitledCard>
  );
}
