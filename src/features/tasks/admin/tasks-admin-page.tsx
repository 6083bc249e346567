/** What the staff has to do day by day: the templates of their tasks, and what was done. */
import { ClipboardList, History, Plus } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import type { Read } from '@/common/async/read';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { RefreshButton } from '@/common/page/refresh-button';
import { TabSection } from '@/common/page/tab-section';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { TASK_TEMPLATES_KEY, type TaskTemplate } from '../public/task-records';
import { TaskHistoryTab } from './task-history-tab';
import { TASK_HISTORY_KEY, useTaskTemplates } from './task-reads';
import { TaskTemplateDialog } from './task-template-dialog';
import { TaskTemplatesList } from './task-templates-list';

/**
 * The guard stands outside TasksAdmin, so the hooks that read the templates run only once the
 * guard renders it.
 */
export const TasksAdminPage = () => (
  <PermissionGuard
    access="settings.tasks"
    fallback={
      <PermissionDenied
        {...BACK_TO_SETTINGS}
        subtitle="No tienes permisos para ver la gestión de tareas"
        description="Necesitas permisos de lectura en el módulo de Configuración para acceder a esta sección."
      />
    }
  >
    <TasksAdmin />
  </PermissionGuard>
);

/**
 * Both tabs' data, so the refresh button covers the history as well while the templates are open.
 */
const READS = [TASK_TEMPLATES_KEY, TASK_HISTORY_KEY];

/**
 * Reads the templates once and shares that read between the figures, the list and the dialog, so a
 * change shows in all three. The dialog sits beside the tabs, and both the button for a new
 * template and the list's edit buttons open it through `editing`.
 */
function TasksAdmin() {
  const templates = useTaskTemplates();
  /** `template` is null for a new one. */
  const editing = useDialogFor<{ template: TaskTemplate | null }>();
  // Null for a new template and also while nothing is open, so the rendering below asks for
  // editing.subject to tell whether there is a dialog.
  const edited = editing.subject?.template ?? null;
  // Each tab carries its own access code, apart from the one that opens the page.
  const { tabs } = useVisibleTabs([
    {
      key: 'templates',
      label: 'Plantillas',
      icon: ClipboardList,
      color: 'indigo',
      access: 'settings.tasks.templates',
      content: (
        <TabSection
          title="Plantillas de Tareas"
          description="Define las tareas que se asignarán automáticamente a tu equipo."
          buttons={
            <PermissionGuard access="settings.tasks.create">
              <Button icon={<Plus aria-hidden />} onClick={() => editing.show({ template: null })}>
                Nueva Plantilla
              </Button>
            </PermissionGuard>
          }
        >
          <TaskTemplatesList read={templates} onEdit={(template) => editing.show({ template })} />
        </TabSection>
      ),
    },
    {
      key: 'history',
      label: 'Historial de Tareas',
      icon: History,
      color: 'indigo',
      access: 'settings.tasks.history',
      content: <TaskHistoryTab />,
    },
  ]);
  // The dialog gets two versions: `template` as it was when editing began, and `current` as the
  // latest read has it. `current` is undefined while there is no data, and null when no template
  // has the id, as for a new one or one deleted meanwhile. A changed editing.key makes React mount
  // a fresh dialog, so no values carry over from the one before.
  return (
    <Page>
      <PageHeader
        {...BACK_TO_SETTINGS}
        title="Gestión de Tareas"
        subtitle="Administra las plantillas de tareas y visualiza el historial de tu equipo"
        rightContent={
          <RefreshButton
            label="Actualizar tareas"
            reads={READS}
            done="Los datos de tareas se han actualizado correctamente"
          />
        }
      />
      <TemplateFigures read={templates} />
      <DynamicTabs tabs={tabs} defaultValue="templates" contentClassName="py-3" />
      {editing.subject && (
        <TaskTemplateDialog
          key={editing.key}
          {...editing.dialog}
          template={edited}
          current={templates.data && (templates.data.find(({ id }) => id === edited?.id) ?? null)}
        />
      )}
    </Page>
  );
}

/**
 * Counts over the whole list, inactive templates included: an active weekly one and an inactive
 * monthly one give 2 in total, 1 active and 2 recurring.
 */
function TemplateFigures({ read }: { read: Read<TaskTemplate[]> }) {
  // Stays undefined while there is no data, so that a missing read is not passed on as a count of
  // 0.
  const countOf = (counts: (template: TaskTemplate) => boolean) => read.data?.filter(counts).length;
  // The three tiles rest on one read, so they show the same error, and a retry from one renews
  // them all.
  const shared = { error: read.error, onRetry: () => void read.refetch() };
  return (
    <div className="grid gap-3 sm:grid-cols-3">
      <FigureTile {...shared} label="Total Plantillas" value={read.data?.length} />
      <FigureTile {...shared} label="Plantillas Activas" tone="success" value={countOf(({ isActive }) => isActive)} />
      <FigureTile
        {...shared}
        label="Tareas Recurrentes"
        tone="accent"
        value={countOf(({ recurrenceType }) => recurrenceType !== 'NONE')}
      />
    </div>
  );
}
