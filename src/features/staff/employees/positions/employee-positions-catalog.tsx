/** The positions offered when an employee is registered. */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { TabSection } from '@/common/page/tab-section';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Card } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { onFirstClick } from '@/common/ui/double-clicks';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { type AssignableRole, useAssignableRoles } from '@/features/people/users/public/user-roles';
import { PositionFormDialog } from './position-form-dialog';
import {
  type EmployeePosition,
  useDeletePosition,
  useEmployeePositions,
  useUpdatePosition,
} from './use-employee-positions';

/**
 * A constant, so that the form dialog gets the same array on each render while there are no roles.
 */
const NO_ROLES: AssignableRole[] = [];

/**
 * Lists the positions and holds the two dialogs once for the whole catalog. The rows only call
 * `show` with their position, and the dialog with that subject is rendered below the table.
 */
export function EmployeePositionsCatalog() {
  // Inactive ones are included because this is where they are activated again; without them a
  // deactivated position would vanish from the list.
  const positions = useEmployeePositions({ includeInactive: true });
  const { data } = useAssignableRoles();
  // There are two ways to have no roles: the read hasn't delivered, or it delivered an answer
  // without success. In both cases the role column shows a dash and the form offers only
  // «Ninguno».
  const roles = data?.success ? data.data : NO_ROLES;
  // 'new' is a subject of its own, since a missing subject means that no dialog is rendered. It
  // becomes null on the way to the form, which takes null as a creation.
  const editing = useDialogFor<EmployeePosition | 'new'>();
  const deletion = useDialogFor<EmployeePosition>();

  // In the role column a role must have a key before it is compared. Otherwise a role without a
  // key would match a position without a suggested role, null with null, and its name would appear
  // where a dash belongs. A stored role that isn't among the assignable ones shows a dash too.
  return (
    <TabSection
      title="Catálogo de Puestos"
      description="Los puestos disponibles al dar de alta un empleado. El puesto es descriptivo (nómina y reportes); los permisos los define el rol."
      buttons={
        <PermissionGuard access="hr.employees.positions.create">
          <Button variant="neutral" icon={<Plus aria-hidden />} onClick={() => editing.show('new')}>
            Nuevo Puesto
          </Button>
        </PermissionGuard>
      }
    >
      <Card className="overflow-hidden">
        <DataView
          read={positions}
          what="los puestos"
          className="p-4"
          empty={{ title: 'Aún no hay puestos en el catálogo.' }}
        >
          {(rows) => (
            <Table>
              <TableHeader>
                <tr>
                  <TableHead>Puesto</TableHead>
                  <TableHead className="max-xl:hidden">Departamento sugerido</TableHead>
                  <TableHead>Rol sugerido</TableHead>
                  <TableHead>Se paga desde caja</TableHead>
                  <TableHead>Estado</TableHead>
                  <TableHead pinned>Acciones</TableHead>
                </tr>
              </TableHeader>
              <TableBody>
                {rows.map((position) => (
                  <TableRow key={position.id}>
                    <TableCell className="font-medium">{position.name}</TableCell>
                    <TableCell className="max-xl:hidden">{position.defaultDepartment || '—'}</TableCell>
                    <TableCell>{roles.find(({ key }) => key && key === position.roleKey)?.name ?? '—'}</TableCell>
                    <TableCell>
                      <Status tone={position.payableFromCash ? 'ok' : 'off'}>
                        {position.payableFromCash ? 'Sí' : 'No'}
                      </Status>
                    </TableCell>
                    <TableCell>
                      {position.isActive ? <Status>Activo</Status> : <Status tone="off">Inactivo</Status>}
                    </TableCell>
                    <TableCell pinned className="text-right">
                      <PositionActions position={position} onEdit={editing.show} onDelete={deletion.show} />
                    </TableCell>
                  </TableRow>
                ))}
              </TableBody>
            </Table>
          )}
        </DataView>
      </Card>
      {editing.subject && (
        <PositionFormDialog
          key={editing.key}
          {...editing.dialog}
          position={editing.subject === 'new' ? null : editing.subject}
          roles={roles}
        />
      )}
      {deletion.subject && <DeletePositionDialog key={deletion.key} {...deletion.dialog} position={deletion.subject} />}
    </TabSection>
  );
}

/**
 * The position goes back whole through the callbacks, because the dialogs need its fields and not
 * just its id.
 */
interface PositionActionsProps {
  position: EmployeePosition;
  onEdit: (position: EmployeePosition) => void;
  onDelete: (position: EmployeePosition) => void;
}

/**
 * Switches the state directly from the row, while editing and deleting are handed up to the
 * catalog's dialogs.
 */
function PositionActions({ position, onEdit, onDelete }: PositionActionsProps) {
  const { id, name, isActive } = position;
  // Each row has its own mutation, so the spinner appears only on the button that was pressed.
  const switching = useUpdatePosition();

  // Catches its own failure, so no rejected promise reaches the click handler.
  async function toggle() {
    try {
      // Sends only the state, so the name, department, role and cash setting are not part of the
      // request. The new value is the opposite of what the row shows: an active position sends
      // false.
      await switching.mutateAsync({ id, data: { isActive: !isActive } });
      // `isActive` still is the value from before the change, so true means that the position has
      // just been deactivated.
      toast.success(isActive ? 'Puesto desactivado' : 'Puesto activado');
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo cambiar el estado'));
    }
  }

  // Editing and switching share one permission, deleting has another, so a user may see either
  // part alone. Switching is not repeatable: once the row shows the new state, a second run would
  // undo the first, hence `onFirstClick`. The fixed width keeps the icons aligned between rows
  // that say «Activar» and «Desactivar».
  return (
    <span className="inline-flex items-center gap-1">
      <PermissionGuard access="hr.employees.positions.edit">
        <IconButton
          title="Editar"
          label={`Editar ${name}`}
          icon={<Pencil aria-hidden />}
          onClick={() => onEdit(position)}
        />
        <Button
          variant="neutral"
          text
          size="small"
          className="w-22"
          isLoading={switching.isPending}
          disabledReason={switching.reason}
          onClick={onFirstClick(toggle)}
        >
          {isActive ? 'Desactivar' : 'Activar'}
        </Button>
      </PermissionGuard>
      <PermissionGuard access="hr.employees.positions.delete">
        <IconButton
          variant="danger"
          title="Eliminar"
          label={`Eliminar ${name}`}
          icon={<Trash2 aria-hidden />}
          onClick={() => onDelete(position)}
        />
      </PermissionGuard>
    </span>
  );
}

interface DeletePositionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  position: EmployeePosition;
}

/**
 * `dialog` holds `open` and `onOpenChange`, which pass through untouched; only the position is
 * used here.
 */
function DeletePositionDialog({ position, ...dialog }: DeletePositionDialogProps) {
  const deleting = useDeletePosition();
  /** The question closes either way: a position that is in use can only be deactivated. */
  async function remove() {
    try {
      // Waits for the answer, so success is announced only after the deletion went through. A
      // refusal lands in the catch, where its text is shown.
      await deleting.mutateAsync(position.id);
      toast.success('Puesto eliminado');
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo eliminar el puesto'));
    }
    // Reached after a success and after a caught failure alike. Returning false for a failure
    // would change what the comment above promises.
    return true;
  }
  // The description warns in advance of the refusal for a position in use, because the question
  // won't be there any more when it comes.
  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar puesto"
      description={
        <>
          Se eliminará <strong className="font-semibold text-main">{position.name}</strong> del catálogo. Si hay
          empleados con este puesto la operación será rechazada: en ese caso desactívalo en vez de eliminarlo.
        </>
      }
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}
