/** The specialists who can be booked. */
import { CalendarPlus, Pencil, Plus, Stethoscope, Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useTodayDateString } from '@/common/clock/use-today';
import { MemberAvatar } from '@/common/people/member-avatar';
import { ROUTES } from '@/common/routing/routes';
import { specialtyLabel } from '@/common/rules/classes/type-labels';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Status } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import {
  type Specialist,
  useDeleteSpecialist,
  useSpecialists,
} from '@/features/classes/specialists/public/specialists';
import { useOpenAppointmentCount } from '../use-appointments';

const { SPECIALISTS } = ROUTES.CLASSES;

/**
 * One deletion dialog serves the whole list. A row's delete button calls `show` with its
 * specialist, who becomes `subject`, and only then is SpecialistDeletion mounted.
 */
export function SpecialistsDirectory() {
  // Only active specialists are read, which is why SpecialistRow can print "Activo" as a fixed
  // text. Reading others as well would make that label wrong.
  const read = useSpecialists({ status: 'ACTIVE' });
  // Used here only to learn whether deleting is blocked and why, for the buttons in the rows. The
  // deletion itself runs through the separate call of this hook in SpecialistDeletion.
  const { blocked, reason } = useDeleteSpecialist();
  const { subject, show, dialog } = useDialogFor<Specialist>();

  return (
    <>
      <DataView
        read={read}
        what="los especialistas"
        empty={{
          icon: <Stethoscope aria-hidden />,
          title: 'No hay especialistas registrados',
          action: (
            <PermissionGuard access="classes.appointments.specialists.new">
              <Button icon={<Plus aria-hidden />} linkTo={SPECIALISTS.NEW}>
                Crear Especialista
              </Button>
            </PermissionGuard>
          ),
        }}
      >
        {(specialists) => (
          <ul className="divide-y divide-line">
            {specialists.map((one) => (
              <SpecialistRow
                key={one.id}
                specialist={one}
                onDelete={() => show(one)}
                offlineReason={blocked && reason}
              />
            ))}
          </ul>
        )}
      </DataView>
      {subject && <SpecialistDeletion {...dialog} specialist={subject} />}
    </>
  );
}

interface SpecialistDeletionProps {
  specialist: Specialist;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * `open` and `onOpenChange` stay together in `dialog` and go to DeletionDialog unchanged.
 */
function SpecialistDeletion({ specialist: { id, fullName }, ...dialog }: SpecialistDeletionProps) {
  const deleting = useDeleteSpecialist();
  // Counts the open appointments from today on. The hook sits in this component and not in the
  // row, so the count is asked for one specialist when the dialog is needed, and not for each one
  // in the list.
  const open = useOpenAppointmentCount(id, useTodayDateString());

  // Answers true or false and catches the failure itself, so `onDelete` doesn't reject when the
  // deletion fails. The user learns the outcome from the toast.
  async function remove() {
    try {
      await deleting.mutateAsync(id);
      toast.success(`Especialista ${fullName} eliminado`);
      return true;
    } catch (error) {
      // An error with an empty message falls back to the general text, so the toast isn't blank.
      toast.error((error as Error).message || 'Error al eliminar el especialista');
      return false;
    }
  }

  // A failed count is said openly, since silence would look like having none. A count above zero
  // adds the advice to set the specialist inactive instead. Zero adds nothing, and neither does a
  // count that is still being read. The texts begin with a space because they follow the last
  // sentence of the description.
  const waiting = open.error
    ? ' No se pudo leer cuántas tiene pendientes.'
    : open.data
      ? ` Tiene ${countOf(open.data, 'pendiente o confirmada', 'pendientes o confirmadas')} de hoy en adelante, que se quedarían sin especialista: mejor edítalo y cambia su estado a «Inactivo».`
      : '';
  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar especialista"
      description={`${fullName} dejará de aparecer en el listado y no podrán agendarse citas nuevas con él. Las citas ya agendadas se conservan.${waiting}`}
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}

interface SpecialistRowProps {
  specialist: Specialist;
  onDelete: () => void;
  /**
   * The result of `blocked && reason`, hence the false: the text while deleting is blocked, and
   * otherwise a falsy value that gives the button no reason to be disabled.
   */
  offlineReason: string | false | undefined;
}

/**
 * Each action has its own permission, so a user may see some of the buttons and not the others.
 * The booking link carries the specialist's id in its query string.
 */
function SpecialistRow({ specialist, onDelete, offlineReason }: SpecialistRowProps) {
  const { id, fullName, photo, specialty, branchName, workingHours } = specialist;
  // The first entry alone stands for the hours in the row; other days with different hours aren't
  // shown. An empty object leaves `firstDay` undefined, which reads "No disponible". Object.values
  // throws on null, so `workingHours` has to be an object.
  const [firstDay] = Object.values(workingHours);
  return (
    <li className="flex min-h-12 items-center gap-3 py-1.5">
      <MemberAvatar foto={photo} nombre={fullName} />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2 font-medium">
          <span className="truncate">{fullName}</span>
          <Status>Activo</Status>
        </span>
        <span className="block truncate text-sm text-secondary">
          {[specialtyLabel(specialty), branchName].filter(Boolean).join(' · ')}
        </span>
      </span>
      <span className="text-sm text-secondary tabular-nums">
        {firstDay ? `${firstDay.start} - ${firstDay.end}` : 'No disponible'}
      </span>
      <PermissionGuard access="classes.appointments.new">
        <Button
          variant="neutral"
          size="small"
          icon={<CalendarPlus aria-hidden />}
          linkTo={`${ROUTES.APPOINTMENTS.NEW}?specialistId=${id}`}
          aria-label={`Agendar con ${fullName}`}
        >
          Agendar
        </Button>
      </PermissionGuard>
      <PermissionGuard access="classes.appointments.specialists.edit">
        <IconButton icon={<Pencil aria-hidden />} linkTo={SPECIALISTS.EDIT(id)} label={`Editar a ${fullName}`} />
      </PermissionGuard>
      <PermissionGuard access="classes.appointments.specialists.delete">
        <IconButton
          icon={<Trash2 aria-hidden />}
          disabledReason={offlineReason}
          onClick={onDelete}
          label={`Eliminar a ${fullName}`}
        />
      </PermissionGuard>
    </li>
  );
}
