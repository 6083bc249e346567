/** One recurring class, which staff edit, pause, resume or delete from here. */
import { Pause, Pencil, Play, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDayLocale, formatInZone, parseDateTime } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { RecordGate } from '@/common/page/record-gate';
import { ROUTES } from '@/common/routing/routes';
import { useGoBackTo } from '@/common/routing/use-leave-page';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { onFirstClick } from '@/common/ui/double-clicks';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { BookedPlacesNotice, readBookedPlaces, useBookedPlaces } from './booked-places';
import {
  CLASS_DIFFICULTY_LABELS,
  CLASS_FREQUENCY_LABELS,
  CLASS_TEMPLATE_STATUS_LABELS,
  classTypeLabel,
  locationLabel,
  timeRange,
  weekdayLabels,
} from './public/class-labels';
import { type ClassTemplate, useClassTemplate } from './public/class-templates';
import { useDeleteClassTemplate, usePauseClassTemplate, useResumeClassTemplate } from './use-class-template-changes';

/**
 * The key mounts everything below anew for another class, so an open question or a running check
 * isn't carried over to it. The read is an argument built here, so its hook runs on each render,
 * also for a user whom the guard then refuses.
 */
export const TemplateDetailPage = ({ id }: { id: string }) => (
  <ClassesGuard access="classes.group_classes" subtitle="No tienes permisos para ver los detalles de esta clase">
    <RecordGate
      key={id}
      read={useClassTemplate(id)}
      title="Clase"
      backTo={ROUTES.CLASSES.LIST}
      backLabel="Volver a Clases"
      what="los datos de la clase"
      empty={{ title: 'Clase no encontrada', action: <Button linkTo={ROUTES.CLASSES.LIST}>Volver</Button> }}
    >
      {(template) => <TemplateDetail template={template} />}
    </RecordGate>
  </ClassesGuard>
);

/**
 * A status that isn't listed falls back to the tone "off" where this is used.
 */
const STATUS_TONES: Readonly<Record<string, StatusTone>> = { active: 'ok', paused: 'warning' };

/**
 * The const assertion keeps 'numeric' as a literal type, which date format options require; a
 * plain object would widen it to string.
 */
const NUMERIC_DAY = { day: 'numeric', month: 'numeric', year: 'numeric' } as const;

/**
 * Receives a class that RecordGate has already read, so the cards below handle neither loading nor
 * absence. The instructor's card is left out when the class has none.
 */
const TemplateDetail = ({ template }: { template: ClassTemplate }) => (
  <Page>
    <PageHeader
      title={template.name}
      subtitle={`Clase grupal - ${classTypeLabel(template.type)}`}
      backTo={ROUTES.CLASSES.LIST}
      backLabel="Volver"
    />
    <div className="grid items-start gap-3 lg:grid-cols-[1fr_20rem]">
      <DetailsCard template={template} />
      <div className="flex flex-col gap-3">
        {template.instructor && <InstructorCard instructor={template.instructor} />}
        <ActionsCard template={template} />
        <InformationCard template={template} />
      </div>
    </div>
  </Page>
);

/**
 * The index is part of the key because a list such as the equipment may name the same thing twice,
 * and equal keys would clash.
 */
const Badges = ({ texts }: { texts: readonly string[] }) => (
  <span className="flex flex-wrap justify-end gap-1.5">
    {texts.map((text, index) => (
      <Badge key={`${index} ${text}`}>{text}</Badge>
    ))}
  </span>
);

/**
 * Facts that a class may lack (description, branch, location, weekdays, equipment) lose their
 * whole row when empty, rather than showing a label without a value. The rest are shown in any
 * case.
 */
function DetailsCard({ template }: { template: ClassTemplate }) {
  const { status, description, type, difficulty, maxCapacity, location, frequency } = template;
  // The defaults let the length tests below work for a class without these lists. They stand in
  // for undefined, not for null.
  const { weekDays = [], equipment = [], branchName } = template;
  return (
    <Card>
      <CardHeader className="justify-between">
        <CardTitle>Detalles de la Clase</CardTitle>
        <Status tone={STATUS_TONES[status] ?? 'off'}>{labelOf(CLASS_TEMPLATE_STATUS_LABELS, status)}</Status>
      </CardHeader>
      <Facts className="p-4 pt-2">
        {description && (
          <Fact name="Descripción">
            <span className="whitespace-pre-line">{description}</span>
          </Fact>
        )}
        <Fact name="Tipo de Clase">{classTypeLabel(type)}</Fact>
        <Fact name="Dificultad">{labelOf(CLASS_DIFFICULTY_LABELS, difficulty)}</Fact>
        <Fact name="Horario">{timeRange(template)}</Fact>
        <Fact name="Capacidad">{maxCapacity} personas</Fact>
        {branchName && <Fact name="Sucursal">{branchName}</Fact>}
        {location && <Fact name="Ubicación">{locationLabel(location)}</Fact>}
        <Fact name="Frecuencia">{labelOf(CLASS_FREQUENCY_LABELS, frequency)}</Fact>
        {weekDays.length > 0 && (
          <Fact name="Días de la Semana">
            <Badges texts={weekdayLabels(weekDays)} />
          </Fact>
        )}
        {equipment.length > 0 && (
          <Fact name="Equipamiento">
            <Badges texts={equipment} />
          </Fact>
        )}
      </Facts>
    </Card>
  );
}

/**
 * The type excludes a missing instructor, so whoever renders this card has to test for one first,
 * as TemplateDetail does.
 */
const InstructorCard = ({ instructor }: { instructor: NonNullable<ClassTemplate['instructor']> }) => (
  <Card>
    <CardHeader>
      <CardTitle>Instructor Asignado</CardTitle>
    </CardHeader>
    <div className="flex items-center justify-between gap-3 p-4 pt-2">
      <span className="min-w-0 truncate font-medium">{instructor.fullName}</span>
      <Button variant="neutral" size="small" linkTo={ROUTES.CLASSES.INSTRUCTORS.DETAIL(instructor.id)}>
        Ver Perfil
      </Button>
    </div>
  </Card>
);

/**
 * The start and the end are calendar days and are formatted without a zone. The creation is a
 * moment, so its day depends on where it is read: 03:00 UTC on 2 March is still 1 March in a gym
 * at UTC-6.
 */
const InformationCard = ({ template }: { template: ClassTemplate }) => {
  const zone = useGymTimeZone();
  // When this gives nothing, the row "Creada:" stays with an empty value instead of failing in the
  // format call.
  const created = parseDateTime(template.createdAt);
  return (
    <Card>
      <CardHeader>
        <CardTitle>Información</CardTitle>
      </CardHeader>
      <Facts className="p-4 pt-2">
        <Fact name="Fecha inicio:">{formatDayLocale(template.startDate, NUMERIC_DAY)}</Fact>
        {template.endDate && <Fact name="Fecha fin:">{formatDayLocale(template.endDate, NUMERIC_DAY)}</Fact>}
        <Fact name="Duración:">{template.duration} minutos</Fact>
        <Fact name="Creada:">{created && formatInZone(created, NUMERIC_DAY, zone)}</Fact>
      </Facts>
    </Card>
  );
};

/**
 * Holds back the confirm button of both dialogs while the booked places load, so nobody confirms
 * before seeing who is affected.
 */
const CHECKING = 'Revisando quién tiene lugar…';

/**
 * Resuming runs at once. Pausing first looks for booked places and asks if there are some, and
 * deleting asks in all cases. The changes go through run, which reports the outcome in a toast,
 * and the buttons share one busy state so that two changes don't overlap.
 */
function ActionsCard({ template: { id, name, status } }: { template: ClassTemplate }) {
  const goBackTo = useGoBackTo();
  const zone = useGymTimeZone();
  // One state for both questions, so they can't be open together. Null means that nothing is
  // asked.
  const [asksAbout, setAsksAbout] = useState<'pause' | 'delete' | null>(null);
  // Covers the time between the click on pause and the answer about booked places, when no change
  // is pending yet.
  const [isChecking, setChecking] = useState(false);
  const pause = usePauseClassTemplate();
  const resume = useResumeClassTemplate();
  const remove = useDeleteClassTemplate();
  // Enabled only while its own question is open, so the page doesn't look up booked places for a
  // user who just views the class. The check before a pause doesn't use this hook but
  // readBookedPlaces.
  const bookedIfPaused = useBookedPlaces(id, 'pause', { enabled: asksAbout === 'pause' });
  const bookedIfDeleted = useBookedPlaces(id, 'delete', { enabled: asksAbout === 'delete' });
  const isPaused = status === 'paused';
  // Any one of the changes blocks the others too: while a pause is running, the class can't be
  // deleted.
  const isBusy = isChecking || pause.isPending || resume.isPending || remove.isPending;
  // Spread into the pause or resume button and the delete button. The edit button is a link and
  // stays usable.
  const state = { disabled: isBusy, disabledReason: pause.reason };

  // Never rejects when the action fails: the error becomes a toast, with the failure text handed
  // to messageForUser. Code chained after run therefore goes on in both cases, and what must
  // follow a success alone belongs in then.
  const run = async (action: () => Promise<unknown>, done: string, failure: string, then?: () => void) => {
    try {
      await action();
      toast.success(done);
      then?.();
    } catch (error) {
      toast.error(messageForUser(error, failure));
    }
  };

  // Shared by the direct pause and by the dialog's confirm button, so both give the same messages.
  const pauseNow = () => run(() => pause.mutateAsync(id), 'Clase pausada', 'Error al pausar la clase');

  /** Where nobody loses a class there is nothing to ask. */
  async function pauseOrAsk() {
    // Set before the wait, so the button shows as loading and is disabled while the places are
    // read.
    setChecking(true);
    // When it can't be read, the question shows so.
    const booked = await readBookedPlaces(id, 'pause', zone).catch(() => null);
    // Cleared before going on. From here the pause's own isPending keeps the button busy, or the
    // dialog takes over.
    setChecking(false);
    // A count of 0 pauses at once and a count of 3 opens the question. A failed read gives null,
    // whose count is undefined and not 0, so it also asks instead of pausing unseen.
    if (booked?.count === 0) await pauseNow();
    else setAsksAbout('pause');
  }

  // Each action has its own permission, so a user may see some of the buttons and not others. The
  // dialogs stand outside those guards, but they open through buttons inside them. While its
  // change is pending a dialog ignores requests to close, so it stays until the outcome is known.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Acciones</CardTitle>
      </CardHeader>
      <div className="flex flex-col gap-2 p-4 pt-3">
        <PermissionGuard access="classes.group_classes.edit_class">
          <Button variant="neutral" icon={<Pencil aria-hidden />} linkTo={ROUTES.CLASSES.TEMPLATES.EDIT(id)}>
            Editar Clase
          </Button>
        </PermissionGuard>
        <PermissionGuard access="classes.group_classes.templates.pause">
          {/* One button, which keeps the focus when its action has turned it into the other. */}
          {(isPaused || status === 'active') && (
            <Button
              {...state}
              variant="neutral"
              icon={isPaused ? <Play aria-hidden /> : <Pause aria-hidden />}
              isLoading={isChecking || pause.isPending || resume.isPending}
              onClick={onFirstClick(
                () =>
                  void (isPaused
                    ? run(() => resume.mutateAsync(id), 'Clase reanudada', 'Error al reanudar la clase')
                    : pauseOrAsk()),
              )}
            >
              {pause.isPending
                ? 'Pausando...'
                : resume.isPending
                  ? 'Reanudando...'
                  : isPaused
                    ? 'Reanudar Clase'
                    : 'Pausar Clase'}
            </Button>
          )}
        </PermissionGuard>
        <PermissionGuard access="classes.group_classes.templates.delete">
          <Button
            {...state}
            variant="danger"
            outline
            icon={<Trash2 aria-hidden />}
            onClick={() => setAsksAbout('delete')}
          >
            Eliminar Clase
          </Button>
        </PermissionGuard>
      </div>
      <ConfirmDialog
        open={asksAbout === 'pause'}
        onOpenChange={() => pause.isPending || setAsksAbout(null)}
        title="¿Pausar esta clase?"
        description={`Las próximas sesiones de "${name}" que tienen inscritos se cancelan. Si la reanudas a tiempo, vuelven con los mismos lugares.`}
        actionLabel={pause.isPending ? 'Pausando...' : 'Pausar'}
        isLoading={pause.isPending}
        disabledReason={pause.reason || (bookedIfPaused.isLoading && CHECKING)}
        onConfirm={(event) => {
          // The click's default is prevented because the closing is done below, after the pause
          // has ended. Until then the dialog stays and shows "Pausando...".
          event.preventDefault();
          // As run swallows the failure, the dialog closes after a failed pause too, and the toast
          // tells why.
          void pauseNow().then(() => setAsksAbout(null));
        }}
      >
        <BookedPlacesNotice read={bookedIfPaused} />
      </ConfirmDialog>
      <ConfirmDialog
        open={asksAbout === 'delete'}
        onOpenChange={() => remove.isPending || setAsksAbout(null)}
        title="¿Eliminar esta clase?"
        description={`Esta acción eliminará la clase "${name}" y todas sus sesiones futuras programadas. Esta acción no se puede deshacer.`}
        actionLabel={remove.isPending ? 'Eliminando...' : 'Eliminar'}
        variant="danger"
        isLoading={remove.isPending}
        disabledReason={remove.reason || (bookedIfDeleted.isLoading && CHECKING)}
        onConfirm={(event) => {
          // As with the pause, the dialog is closed by the chain below and not by the click.
          event.preventDefault();
          // Leaving for the list is passed as then, so it happens only once the class is deleted.
          // After a failure the user stays on this page, the question closes and the button can be
          // tried again.
          void run(
            () => remove.mutateAsync(id),
            'Clase eliminada',
            'Error al eliminar la clase',
            () => goBackTo(ROUTES.CLASSES.LIST),
          ).then(() => setAsksAbout(null));
        }}
      >
        <BookedPlacesNotice read={bookedIfDeleted} />
      </ConfirmDialog>
    </Card>
  );
}
