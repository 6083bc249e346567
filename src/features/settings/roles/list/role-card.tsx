/** One role of the roles page. */
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { RoleAccessReading } from '@/common/rules/roles/role-access-reading';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { roleEditorPath } from '../model/editor-session';
import { visibleModuleCount } from '../model/grant-views';
import type { RoleRecord } from '../use-roles';

/**
 * The order matters: an unreadable role is reported before anything is counted, so its grants are
 * never presented as if they were the whole truth. With 3 visible modules and some residue, the
 * result is 'Ve 3 módulos · tiene permisos del formato anterior'.
 */
function summaryOf({ unreadable, grants, residue }: RoleAccessReading): string {
  if (unreadable) return 'Guardado con una versión más nueva de Nubo Desk';
  const count = visibleModuleCount(grants);
  const sees = count === 0 ? 'No ve ningún módulo' : `Ve ${countOf(count, 'módulo', 'módulos')}`;
  return residue.length > 0 ? `${sees} · tiene permisos del formato anterior` : sees;
}

/**
 * Both callbacks only announce the click. Opening the copy and confirming the deletion belong to
 * the page that shows the cards.
 */
interface RoleCardProps {
  role: RoleRecord;
  onDuplicate: (role: RoleRecord) => void;
  onDelete: (role: RoleRecord) => void;
}

export function RoleCard({ role, onDuplicate, onDelete }: RoleCardProps) {
  // Changes only the button's wording, 'Editar' or 'Ver'. The link is the same for everybody, so
  // the editor has to decide by itself whether the role can be changed.
  const mayEdit = usePermissionGuard({ access: 'hr.access.edit' }).hasAccess;
  // Base roles are shown as read-only: they offer no deletion whatever the viewer's permissions,
  // but can be duplicated. Deleting needs both a role of the gym and 'hr.access.delete'.
  const isOwn = role.kind === 'gym';
  return (
    <Card role="group" aria-label={role.name} className="gap-1 p-4">
      <div className="flex flex-wrap items-start justify-between gap-x-2 gap-y-1">
        <h3 className="min-w-0 text-lg font-semibold wrap-anywhere">{role.name}</h3>
        <Badge color={isOwn ? 'blue' : 'default'}>{isOwn ? 'Del gimnasio' : 'Base · sólo lectura'}</Badge>
      </div>
      {role.description && (
        <p title={role.description} className="line-clamp-2 text-sm wrap-anywhere text-secondary">
          {role.description}
        </p>
      )}
      <p className="mt-auto pt-1 text-sm">{summaryOf(role.reading)}</p>
      <div className="mt-2 flex flex-wrap gap-2">
        <Button variant="neutral" size="small" linkTo={roleEditorPath(role.id)}>
          {isOwn && mayEdit ? 'Editar' : 'Ver'}
        </Button>
        <PermissionGuard access="hr.access.create">
          <Button variant="neutral" size="small" text onClick={() => onDuplicate(role)}>
            Duplicar
          </Button>
        </PermissionGuard>
        {isOwn && (
          <PermissionGuard access="hr.access.delete">
            <Button variant="danger" size="small" text className="ml-auto" onClick={() => onDelete(role)}>
              Eliminar
            </Button>
          </PermissionGuard>
        )}
      </div>
    </Card>
  );
}
