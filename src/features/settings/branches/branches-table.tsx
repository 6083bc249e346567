/** Every branch of the gym with its contact data and whether it is in operation. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { readablePhone } from '@/common/text/phone';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { Branch } from '@main/powersync/tables/row-types';

interface BranchesTableProps {
  branches: readonly Branch[];
  /**
   * Null matches no row, so no branch then has the 'Trabajas aquí' badge.
   */
  ownBranchId: string | null;
  /**
   * Gets the whole row, not just its id: the form is filled from it, and the corrections are later
   * worked out against it.
   */
  onEdit: (branch: Branch) => void;
}

const Detail = ({ text, missing }: { text: string | null; missing: string }) => (
  <p className="text-sm text-secondary">{text || <i>{missing}</i>}</p>
);

/**
 * Draws the branches in the order given and keeps no state. Inactive ones are muted but remain
 * editable, so they can be activated again. An absent phone skips readablePhone and falls through
 * to 'Sin teléfono'. Cells may wrap anywhere, because a long address or email without spaces would
 * otherwise widen the table. Each edit button names its branch in the aria-label, since the
 * visible 'Editar' is the same in every row; without the edit right the button is left out.
 */
export const BranchesTable = ({ branches, ownBranchId, onEdit }: BranchesTableProps) => (
  <Table>
    <TableHeader>
      <TableRow>
        <TableHead>Nombre</TableHead>
        <TableHead>Contacto</TableHead>
        <TableHead>Estado</TableHead>
        <TableHead pinned>Acciones</TableHead>
      </TableRow>
    </TableHeader>
    <TableBody>
      {branches.map((branch) => (
        <TableRow key={branch.id} className={branch.isActive ? '' : 'text-secondary'}>
          <TableCell className="py-2 whitespace-normal wrap-anywhere">
            <p className="flex items-center gap-2 font-medium">
              {branch.name} {branch.id === ownBranchId && <Badge color="blue">Trabajas aquí</Badge>}
            </p>
            <Detail text={branch.address} missing="Sin dirección" />
          </TableCell>
          <TableCell className="py-2 whitespace-normal wrap-anywhere">
            <Detail text={branch.phone && readablePhone(branch.phone)} missing="Sin teléfono" />
            <Detail text={branch.email} missing="Sin correo" />
            <Detail text={branch.schedule} missing="Sin horario" />
          </TableCell>
          <TableCell>{branch.isActive ? <Status>Activa</Status> : <Badge outline>Inactiva</Badge>}</TableCell>
          <TableCell pinned className="text-right">
            <PermissionGuard access="settings.branches.edit">
              <Button
                variant="neutral"
                size="small"
                aria-label={`Editar los datos de ${branch.name}`}
                onClick={() => onEdit(branch)}
              >
                Editar
              </Button>
            </PermissionGuard>
          </TableCell>
        </TableRow>
      ))}
    </TableBody>
  </Table>
);
