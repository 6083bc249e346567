/** The pencil and the bin of a card, each for those who hold its right. */
import { Pencil, Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';

interface CardActionsProps {
  /** The section whose "edit" and "delete" actions govern the buttons. */
  section: 'promotions.discounts' | 'promotions.loyalty';
  name: string;
  onEdit: () => void;
  onDelete: () => void;
}

const LOOK = { text: true, size: 'small', className: 'w-8 px-0' } as const;

export const CardActions = ({ section, name, onEdit, onDelete }: CardActionsProps) => (
  <div className="-mt-1.5 -mr-2 ml-auto flex shrink-0">
    <PermissionGuard access={`${section}.edit`}>
      <Button
        {...LOOK}
        variant="neutral"
        aria-label={`Editar ${name}`}
        icon={<Pencil aria-hidden />}
        onClick={onEdit}
      />
    </PermissionGuard>
    <PermissionGuard access={`${section}.delete`}>
      <Button
        {...LOOK}
        variant="danger"
        aria-label={`Eliminar ${name}`}
        icon={<Trash2 aria-hidden />}
        onClick={onDelete}
      />
    </PermissionGuard>
  </div>
);
