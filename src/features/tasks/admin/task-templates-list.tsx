/** The templates from which the staff's tasks are made. */
import { ClipboardList, Pencil, Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Read } from '@/common/async/read';
import { labelOf } from '@/common/text/codes';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { dataStateOf } from '@/common/ui/feedback/data-state';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import type { TaskTemplate } from '../public/task-records';
import { useDeleteTaskTemplate } from '../public/use-tasks';
import { ColorBar, PriorityBadge, recurrenceText } from './task-look';

interface TaskTemplatesListProps {
  read: Read<TaskTemplate[]>;
  /**
   * Hands the template up to the parent; the list has no editing dialog of its own.
   */
  onEdit: (template: TaskTemplate) => void;
}

/**
 * Shows the one notice, skeleton or list that fits the state of the read, with a single deletion
 * dialog for all rows. A row's delete button passes its template to deletion.show, which makes it
 * the subject; the dialog shows that subject's title, and remove deletes it by id.
 */
export function TaskTemplatesList({ read, onEdit }: TaskTemplatesListProps) {
  // Holds the template that the dialog asks about. It is the row's own object, so the title in the
  // dialog needs no further lookup.
  const deletion = useDialogFor<TaskTemplate>();
  const deleting = useDeleteTaskTemplate();
  // Reduces the read to one kind, so the branches below exclude each other: a failed read gets its
  // own notice and is not taken for an empty list.
  const state = dataStateOf(read);

  // Given to the dialog as onDelete. A failure is caught here and told in a toast, so the promise
  // resolves to true in both cases and the dialog cannot tell them apart by the result.
  async function remove() {
    try {
      // The `!` relies on the order of steps: deletion.show has set the subject before the dialog
      // can be confirmed. Calling remove without a subject would throw inside the try and end as
      // the error toast.
      await deleting.mutateAsync(deletion.subject!.id);
      toast.success('Plantilla eliminada', { description: 'La plantilla de tarea ha sido eliminada correctamente' });
    } catch (error) {
      toast.error('Error al eliminar', { description: (error as Error).message });
    }
    return true;
  }

  return (
    <Card>
      {state.kind === 'loading' && <SkeletonRows rows={3} columns={4} />}
      {state.kind === 'failed' && <FailedNotice title="Error al cargar las plantillas" {...state} />}
      {state.kind === 'empty' && (
        <EmptyNotice
          icon={<ClipboardList aria-hidden />}
          title="No hay plantillas de tareas"
          description="Crea tu primera plantilla para comenzar a asignar tareas"
        />
      )}
      {state.kind === 'data' && (
        <ul aria-label="Plantillas" className="divide-y divide-line-faint">
          {state.data.map((template) => (
            <TemplateRow key={template.id} template={template} onEdit={onEdit} onDelete={deletion.show} />
          ))}
        </ul>
      )}
      <DeletionDialog
        {...deletion.dialog}
        title="¿Eliminar plantilla?"
        description="Esta acción no se puede deshacer. La plantilla será eliminada permanentemente, pero las tareas ya generadas seguirán existiendo."
        isDeleting={deleting.isPending}
        onDelete={remove}
      >
        <p className="font-medium">{deletion.subject?.title}</p>
      </DeletionDialog>
    </Card>
  );
}

/**
 * Keyed by the codes of assignmentType, which the row looks up through labelOf. A new kind of
 * assignment needs its words here.
 */
const ASSIGNMENTS = { USER: 'Usuario específico', ROLE: 'Por rol' };

interface TemplateRowProps {
  template: TaskTemplate;
  onEdit: (template: TaskTemplate) => void;
  /**
   * Opens the question and deletes nothing yet; the deletion itself waits for the dialog's
   * confirmation.
   */
  onDelete: (template: TaskTemplate) => void;
}

/**
 * An inactive template stays in the list and is marked with a badge. Editing and deleting have
 * separate guards, so a person may see one button without the other. The buttons' labels contain
 * the title, which tells the same button of two rows apart for screen readers and for the tests.
 */
function TemplateRow({ template, onEdit, onDelete }: TemplateRowProps) {
  const { title, description, isActive, priority, assignmentType } = template;
  return (
    <li className="flex min-h-12 flex-wrap items-center gap-x-3 px-4 py-1.5">
      <ColorBar task={template} />
      <div className="min-w-40 flex-1">
        <div className="flex items-center gap-2">
          <span title={title} className="truncate font-medium">
            {title}
          </span>
          {!isActive && <Badge>Inactivo</Badge>}
        </div>
        {description && (
          <p title={description} className="truncate text-sm text-secondary">
            {description}
          </p>
        )}
      </div>
      <span title={recurrenceText(template)} className="line-clamp-2 w-52 text-sm">
        {recurrenceText(template)}
      </span>
      <span className="w-32 text-sm text-secondary">{labelOf(ASSIGNMENTS, assignmentType)}</span>
      <span className="w-16">
        <PriorityBadge priority={priority} />
      </span>
      <span className="flex gap-1">
        <PermissionGuard access="settings.tasks.edit">
          <IconButton
            label={`Editar «${title}»`}
            title="Editar"
            icon={<Pencil aria-hidden />}
            onClick={() => onEdit(template)}
          />
        </PermissionGuard>
        <PermissionGuard access="settings.tasks.delete">
          <IconButton
            label={`Eliminar «${title}»`}
            title="Eliminar"
            icon={<Trash2 aria-hidden />}
            onClick={() => onDelete(template)}
          />
        </PermissionGuard>
      </span>
    </li>
  );
}
