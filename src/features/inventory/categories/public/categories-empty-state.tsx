/** For a gym without categories: how to start, or whom to ask. */
import { FileSpreadsheet } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { AltaDeCategorias } from '../category-creator';

interface CategoriesEmptyStateProps {
  /** From the first of several categories on until all are written, so that this page can stay that long. */
  onWorkingChange?: (isWorking: boolean) => void;
  /** Some were added and others failed: the user may leave it at that. */
  hasCategories?: boolean;
}

export const CategoriesEmptyState = ({ onWorkingChange, hasCategories }: CategoriesEmptyStateProps) => (
  <div className="flex flex-col">
    <header className="px-6 pt-5 pb-4">
      <h2 className="text-base font-semibold">Aún no tienes categorías</h2>
      <PermissionGuard
        access="resources.inventory.categories.create"
        fallback={<p className="text-sm text-secondary">Pide a un administrador que las agregue desde aquí.</p>}
      >
        <p className="text-sm text-secondary">
          Empieza con las que suelen vender los gimnasios. Ya traen ícono y color; con el lápiz les cambias nombre,
          ícono o color antes de agregarlas.
        </p>
      </PermissionGuard>
    </header>
    <PermissionGuard access="resources.inventory.categories.create">
      <AltaDeCategorias
        onEmpezar={() => onWorkingChange?.(true)}
        onCreadas={() => onWorkingChange?.(false)}
        onCancelar={hasCategories ? () => onWorkingChange?.(false) : undefined}
      />
      <PermissionGuard access="resources.inventory.import">
        <div className="flex flex-wrap items-center gap-3 border-t border-line px-6 py-3">
          <FileSpreadsheet aria-hidden className="size-4 shrink-0 text-secondary" />
          <p className="min-w-0 flex-1 text-sm text-secondary">
            ¿Ya tienes tu lista de productos en Excel? Impórtala y las categorías se crean solas; si coinciden con una
            sugerida, te ofrecemos ponerles su ícono y color.
          </p>
          <Button variant="neutral" size="small" linkTo={ROUTES.INVENTORY.IMPORT}>
            Importar productos
          </Button>
        </div>
      </PermissionGuard>
    </PermissionGuard>
  </div>
);
