/** One instructor: profile, working hours and classes. */
import { Award, CalendarClock, Clock, Mail, Pencil, Phone, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import type { Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatInZone, parseDateTime } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { RecordGate } from '@/common/page/record-gate';
import { ROUTES } from '@/common/routing/routes';
import { useGoBackTo } from '@/common/routing/use-leave-page';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { WEEKDAY_LABELS, weekdayLabels } from '@/features/classes/templates/public/class-labels';
import { type ClassTemplate, useClassTemplates } from '@/features/classes/templates/public/class-templates';
import {
  type Instructor,
  type InstructorWorkingHours,
  useInstructor,
} from '@/features/classes/templates/public/instructors';
import { InstructorPhoto } from './instructor-photo';
import { useDeleteInstructor } from './use-instructor-changes';

/**
 * The keys are status codes as the instructor record carries them; the label is the text on screen
 * and the tone goes to Status. The keys are typed as plain strings so that statusOf can look up a
 * code that is not listed here.
 */
const STATUSES: Readonly<Record<string, { label: string; tone: StatusTone }>> = {
  active: { label: 'Activo', tone: 'ok' },
  inactive: { label: 'Inactivo', tone: 'danger' },
  vacation: { label: 'De vacaciones', tone: 'warning' },
};

/**
 * A code outside STATUSES is shown as it stands with the tone 'off', so 'suspended' would read
 * 'suspended' instead of leaving the label blank. The figure tile and the profile card both go
 * through here, which keeps their wording the same.
 */
const statusOf = ({ status }: Instructor) => STATUSES[status] ?? { label: status, tone: 'off' as const };

/**
 * RecordGate hands a loaded instructor to the render function, so InstructorDetail has no branch
 * for waiting, failure or a missing record. The id is the gate's key: going from one instructor to
 * another mounts a fresh gate and drops the state below it, such as an open deletion dialog.
 */
export const InstructorDetailPage = ({ id }: { id: string }) => (
  <ClassesGuard
    access="classes.group_classes.instructors"
    subtitle="No tienes permisos para ver los detalles del instructor"
  >
    <RecordGate
      key={id}
      read={useInstructor(id)}
      title="Instructor"
      backTo={ROUTES.CLASSES.LIST}
      backLabel="Volver a Clases"
      what="los datos del instructor"
      empty={{
        title: 'Instructor no encontrado',
        description: `No se pudo cargar la información del instructor con ID: ${id}`,
        action: <Button linkTo={ROUTES.CLASSES.LIST}>Volver a la lista de clases</Button>,
      }}
    >
      {(instructor) => <InstructorDetail instructor={instructor} />}
    </RecordGate>
  </ClassesGuard>
);

/**
 * Lays out the loaded instructor: figures on top, then the profile beside the information and the
 * tabs. The classes are read here and not in their card because a figure needs them too.
 */
function InstructorDetail({ instructor }: { instructor: Instructor }) {
  // One read feeds both the 'Clases Asignadas' tile and ClassesCard, so the number and the list
  // agree. Until there is data the optional chain gives the tile undefined and not 0, which would
  // claim that the instructor has no classes; a failure reaches the tile as its error, with
  // refetch as the way to try again.
  const classes = useClassTemplates({ instructorId: instructor.id });
  const status = statusOf(instructor);
  // The hours come with the instructor and are passed as a plain value, while the classes tab gets
  // the whole read, because its card shows waiting and failure itself. The defaultValue has to
  // equal the key of one of the tabs.
  return (
    <Page>
      <PageHeader
        title={instructor.fullName}
        subtitle="Detalle del instructor"
        backTo={ROUTES.CLASSES.LIST}
        backLabel="Volver a Clases"
      />
      <div className="grid gap-3 sm:grid-cols-3">
        <FigureTile label="Especialidades" value={instructor.specialties.length} />
        <FigureTile
          label="Clases Asignadas"
          value={classes.data?.length}
          error={classes.error}
          onRetry={() => void classes.refetch()}
        />
        <FigureTile label="Estado" value={status.label} />
      </div>
      <div className="grid items-start gap-3 lg:grid-cols-[20rem_1fr]">
        <ProfileCard instructor={instructor} />
        <div className="flex min-w-0 flex-col gap-3">
          <InformationCard instructor={instructor} />
          <DynamicTabs
            defaultValue="horarios"
            contentClassName="py-3"
            tabs={[
              {
                key: 'horarios',
                label: 'Horarios',
                icon: Clock,
                content: <HoursCard hours={instructor.workingHours} />,
              },
              {
                key: 'clases',
                label: 'Clases',
                icon: CalendarClock,
                content: <ClassesCard classes={classes} />,
              },
            ]}
          />
        </div>
      </div>
    </Page>
  );
}

/**
 * Editing is a link, while deleting asks first: the button merely sets isAsking, and the dialog
 * calls deleteInstructor. The two buttons stand behind separate permissions, so a user may see one
 * without the other. The e-mail and phone lines are left out when empty; the date line stays.
 */
function ProfileCard({ instructor }: { instructor: Instructor }) {
  const goBackTo = useGoBackTo();
  // The start date is told in the gym's time zone, not the browser's. For a gym six hours behind
  // UTC, a createdAt of 2026-03-10T03:00:00Z falls on 9 March, and the card says 9/3/2026.
  const zone = useGymTimeZone();
  // Held here because the button that opens the dialog lies outside it; the dialog reports its own
  // closing through onOpenChange.
  const [isAsking, setAsking] = useState(false);
  const remove = useDeleteInstructor();
  const status = statusOf(instructor);
  // Tested before it is formatted: a falsy result is shown as 'No especificada'.
  const since = parseDateTime(instructor.createdAt);

  // Runs when the dialog is confirmed. A failed deletion does not make it reject: the reason goes
  // into a toast, the user stays on the page, and the answer is true either way.
  const deleteInstructor = async () => {
    try {
      // Awaited so that the success message and the departure wait for the outcome; a rejection
      // skips both and lands in the catch.
      await remove.mutateAsync(instructor.id);
      toast.success('Instructor eliminado correctamente');
      // The record this page shows is gone by now, so the user is taken back to the classes.
      goBackTo(ROUTES.CLASSES.LIST);
    } catch (error) {
      // The error itself is passed along with a general text, so that a specific reason can reach
      // the user, such as the names of the classes still assigned.
      toast.error(messageForUser(error, 'Error al eliminar el instructor'));
    }
    return true;
  };

  // The row of buttons carries empty:hidden, so when neither guard renders its button the row
  // takes up no space in the card.
  return (
    <Card className="items-center gap-3 p-4 text-center">
      <InstructorPhoto instructor={instructor} className="size-20 text-2xl" />
      <div>
        <h2 className="text-base font-semibold">{instructor.fullName}</h2>
        <p className="text-sm text-secondary">Instructor</p>
      </div>
      <Status tone={status.tone}>{status.label}</Status>
      <ul className="flex max-w-full flex-col gap-1 text-sm text-secondary [&_li]:flex [&_li]:items-center [&_li]:justify-center [&_li]:gap-2 [&_svg]:size-3.5 [&_svg]:shrink-0">
        {instructor.email && (
          <li>
            <Mail aria-hidden />
            <span className="truncate">{instructor.email}</span>
          </li>
        )}
        {instructor.phone && (
          <li>
            <Phone aria-hidden />
            {instructor.phone}
          </li>
        )}
        <li>
          Desde{' '}
          {since
            ? formatInZone(since, { day: 'numeric', month: 'numeric', year: 'numeric' }, zone, 'es-ES')
            : 'No especificada'}
        </li>
      </ul>
      <div className="flex flex-wrap justify-center gap-2 empty:hidden">
        <PermissionGuard access="classes.group_classes.instructors.edit">
          <Button
            variant="neutral"
            icon={<Pencil aria-hidden />}
            linkTo={ROUTES.CLASSES.INSTRUCTORS.EDIT(instructor.id)}
          >
            Editar Perfil
          </Button>
        </PermissionGuard>
        <PermissionGuard access="classes.group_classes.instructors.delete">
          <Button variant="danger" outline icon={<Trash2 aria-hidden />} onClick={() => setAsking(true)}>
            Eliminar
          </Button>
        </PermissionGuard>
      </div>
      <DeletionDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="Eliminar Instructor"
        description={
          <>
            ¿Está seguro que desea eliminar a <strong className="font-semibold">{instructor.fullName}</strong>? Esta
            acción no se puede deshacer.
          </>
        }
        isDeleting={remove.isPending}
        onDelete={deleteInstructor}
      />
    </Card>
  );
}

/**
 * The sections keep their headings and say in words when there is nothing to show. The bio is
 * tested with ||, so null and an empty text both get the substitute, and whitespace-pre-line keeps
 * the line breaks typed into the form. Certifications may be absent from the record, hence the
 * default.
 */
const InformationCard = ({ instructor: { bio, specialties, certifications = [] } }: { instructor: Instructor }) => (
  <Card>
    <CardHeader>
      <CardTitle>Información del Instructor</CardTitle>
    </CardHeader>
    <CardContent className="gap-3">
      <section>
        <h3 className="text-sm text-secondary">Biografía</h3>
        <p className="whitespace-pre-line">{bio || 'Sin biografía registrada'}</p>
      </section>
      <section>
        <h3 className="mb-1 text-sm text-secondary">Especialidades</h3>
        {specialties.length > 0 ? (
          <div className="flex flex-wrap gap-1.5">
            {specialties.map((specialty) => (
              <Badge key={specialty}>{specialty}</Badge>
            ))}
          </div>
        ) : (
          'Sin especialidades registradas'
        )}
      </section>
      <section>
        <h3 className="mb-1 text-sm text-secondary">Certificaciones</h3>
        {certifications.length > 0 ? (
          <div className="flex flex-wrap gap-1.5">
            {certifications.map((certification) => (
              <Badge key={certification} outline>
                <Award aria-hidden />
                {certification}
              </Badge>
            ))}
          </div>
        ) : (
          'Sin certificaciones registradas'
        )}
      </section>
    </CardContent>
  </Card>
);

/**
 * Lists the weekdays that have an entry. A day without one is left out, while a day whose entry is
 * not enabled stays in the list as 'Día libre'. With no hours at all the default gives an empty
 * object, and the card explains where they are set.
 */
const HoursCard = ({ hours = {} }: { hours: InstructorWorkingHours | undefined }) => {
  // Walking WEEKDAY_LABELS and not the stored hours gives the days the order of the labels,
  // whatever order they were saved in. flatMap filters and maps in one pass: an empty array drops
  // the day, an array of one keeps it. Monday from 09:00 to 18:00 plus a disabled Sunday gives two
  // rows.
  const days = Object.entries(WEEKDAY_LABELS).flatMap(([day, label]) => {
    const entry = hours[day];
    return entry ? [{ label, ...entry }] : [];
  });
  // start and end are printed for enabled days alone, since a day off may be stored without them.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Horario de Trabajo</CardTitle>
        <CardDescription>Horario semanal de disponibilidad del instructor.</CardDescription>
      </CardHeader>
      {days.length === 0 ? (
        <CardContent>
          <p>No hay horarios configurados</p>
          <p className="text-sm text-secondary">
            Los horarios de trabajo del instructor se pueden configurar al editar su perfil.
          </p>
        </CardContent>
      ) : (
        <ul className="divide-y divide-line p-4 pt-2">
          {days.map(({ label, enabled, start, end }) => (
            <li key={label} className="flex min-h-9 items-center gap-3">
              <span className="w-24 font-medium">{label}</span>
              <span className="flex-1 tabular-nums">{enabled ? `${start} - ${end}` : 'Día libre'}</span>
              <Status tone={enabled ? 'ok' : 'off'}>{enabled ? 'Disponible' : 'No disponible'}</Status>
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
};

/**
 * Unlike an instructor's status, a code missing here is not shown raw: ClassesCard calls it
 * 'Archivada'.
 */
const CLASS_STATUSES: Readonly<Record<string, { label: string; tone: StatusTone }>> = {
  active: { label: 'Activa', tone: 'ok' },
  paused: { label: 'Pausada', tone: 'off' },
};

/**
 * The second line of a class. Times are cut to their first five characters, so '09:00:00' reads
 * 09:00, and the weekdays drop out together with their separator when there are none. A class from
 * 09:00 to 10:00 without weekdays and with 20 places gives '09:00 – 10:00 · 20 lugares'.
 */
const lineOf = ({ startTime, endTime, weekDays = [], maxCapacity }: ClassTemplate) =>
  [
    `${startTime.slice(0, 5)} – ${endTime.slice(0, 5)}`,
    ...(weekDays.length > 0 ? [weekdayLabels(weekDays).join(', ')] : []),
    `${maxCapacity} lugares`,
  ].join(' · ');

/**
 * Takes the read and not the list, so DataView can deal with waiting, failure and emptiness; the
 * function inside it gets the classes themselves.
 */
const ClassesCard = ({ classes }: { classes: Read<ClassTemplate[]> }) => (
  <Card>
    <CardHeader>
      <CardTitle>Clases Asignadas</CardTitle>
      <CardDescription>Plantillas de clases asignadas a este instructor.</CardDescription>
    </CardHeader>
    <CardContent className="pt-2">
      <DataView
        read={classes}
        what="las clases"
        empty={{
          icon: <CalendarClock aria-hidden />,
          title: 'No hay clases asignadas todavía',
          description: 'Las clases aparecerán aquí cuando se creen plantillas de clase con este instructor.',
        }}
      >
        {(all) => (
          <ul className="divide-y divide-line">
            {all.map((template) => {
              // Whatever is neither active nor paused counts as archived, so a new status code
              // would also appear under that label until it gets an entry in CLASS_STATUSES.
              const { label, tone } = CLASS_STATUSES[template.status] ?? {
                label: 'Archivada',
                tone: 'off' as const,
              };
              return (
                <li key={template.id}>
                  <PageLink
                    href={ROUTES.CLASSES.TEMPLATES.DETAIL(template.id)}
                    className="flex items-center gap-3 rounded-sm px-1 py-2 hover:bg-hovered"
                  >
                    <span className="min-w-0 flex-1">
                      <span className="block truncate font-medium">{template.name}</span>
                      <span className="block text-sm text-secondary tabular-nums">{lineOf(template)}</span>
                    </span>
                    <Status tone={tone}>{label}</Status>
                  </PageLink>
                </li>
              );
            })}
          </ul>
        )}
      </DataView>
    </CardContent>
  </Card>
);
