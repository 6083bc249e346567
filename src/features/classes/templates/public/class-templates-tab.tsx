/** The recurring classes as cards. */
import { CalendarClock, Plus } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { CLASS_TEMPLATE_STATUS_LABELS, classTypeLabel, locationLabel, timeRange, weekdayLabels } from './class-labels';
import { type ClassTemplate, useClassTemplates } from './class-templates';

/**
 * Stands both in the header and in the empty view, each with its own label. The guard sits inside,
 * so neither place can offer the button to somebody without the permission.
 */
const NewClassButton = ({ label }: { label: string }) => (
  <PermissionGuard access="classes.group_classes.new_class">
    <Button variant="neutral" icon={<Plus aria-hidden />} linkTo={ROUTES.CLASSES.TEMPLATES.NEW}>
      {label}
    </Button>
  </PermissionGuard>
);

/**
 * Passes the whole read on to DataView, which gets the texts for an empty list and calls the
 * function below with the classes once there are some to show.
 */
export function ClassTemplatesTab() {
  // Without filters this includes paused and archived classes, which is why each card shows its
  // status.
  const templates = useClassTemplates();
  return (
    <div className="flex flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div>
          <h2 className="text-base font-semibold">Clases Programadas</h2>
          <p className="text-sm text-secondary">Configura las clases grupales y sus horarios recurrentes</p>
        </div>
        <NewClassButton label="Nueva Clase" />
      </div>
      <DataView
        read={templates}
        what="las clases"
        empty={{
          icon: <CalendarClock aria-hidden />,
          title: 'No hay clases configuradas',
          description: 'Crea tu primera clase para comenzar a programar sesiones',
          action: <NewClassButton label="Crear Clase" />,
        }}
      >
        {(all) => (
          <div className="grid gap-3 md:grid-cols-2 xl:grid-cols-3">
            {all.map((template) => (
              <ClassTemplateCard key={template.id} template={template} />
            ))}
          </div>
        )}
      </DataView>
    </div>
  );
}

/**
 * Facts that a class may lack, such as its days, branch or location, are left out. The instructor
 * is the exception: that line stays and reads "Sin asignar", also when the instructor is there but
 * has an empty name.
 */
function ClassTemplateCard({ template }: { template: ClassTemplate }) {
  // The days are absent for a class that stores none. The empty list as default lets the check of
  // the length below work, and that check compares with 0 because React would print a bare 0.
  const { id, name, type, status, instructor, weekDays = [], branchName, location, maxCapacity } = template;
  // Only an active class gets the "ok" tone; any other status is shown as off, with its label
  // telling which.
  return (
    <Card role="group" aria-label={name} className="p-4">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="truncate font-medium" title={name}>
            {name}
          </h3>
          <p className="text-sm text-secondary">{classTypeLabel(type)}</p>
        </div>
        <Status tone={status === 'active' ? 'ok' : 'off'}>{labelOf(CLASS_TEMPLATE_STATUS_LABELS, status)}</Status>
      </div>
      <Facts className="my-2 text-sm *:min-h-8 *:py-1">
        <Fact name="Instructor:">{instructor?.fullName || 'Sin asignar'}</Fact>
        {weekDays.length > 0 && <Fact name="Días:">{weekdayLabels(weekDays).join(', ')}</Fact>}
        <Fact name="Horario:">{timeRange(template)}</Fact>
        {branchName && <Fact name="Sucursal:">{branchName}</Fact>}
        {location && <Fact name="Ubicación:">{locationLabel(location)}</Fact>}
        <Fact name="Capacidad:">{maxCapacity} personas</Fact>
      </Facts>
      <Button
        variant="neutral"
        size="small"
        className="mt-auto self-start"
        linkTo={ROUTES.CLASSES.TEMPLATES.DETAIL(id)}
      >
        Ver Detalles
      </Button>
    </Card>
  );
}
