/** In place of a catalogue that nobody has filled yet: how to fill it, for those who may. */
import { FileSpreadsheet, PackagePlus, Tags, type LucideIcon } from 'lucide-react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';

interface EmptyCatalogStateProps {
  onImport: () => void;
  onAddCategories: () => void;
  onCreateProduct: () => void;
}

/**
 * One card of the list. `title` is also its React key, so no two ways may share one.
 */
interface Way {
  icon: LucideIcon;
  title: string;
  text: string;
  /**
   * The words on the card's button, which runs `action`.
   */
  link: string;
  action: () => void;
}

/**
 * Each way depends on its own permission, so somebody who may only create products sees a single
 * card. Without any of the three, the text sends them to an administrator and no list is drawn.
 */
export function EmptyCatalogState({ onImport, onAddCategories, onCreateProduct }: EmptyCatalogStateProps) {
  // The guards are hooks: all three must run on every render and in this order, so none may move
  // into a condition or into the list below.
  const mayImport = usePermissionGuard({ access: 'resources.inventory.import' }).hasAccess;
  const mayCategorize = usePermissionGuard({ access: 'resources.inventory.categories.create' }).hasAccess;
  const mayCreate = usePermissionGuard({ access: 'resources.inventory.products.create' }).hasAccess;
  // A way that isn't permitted leaves `false` in its place. The order here is the order of the
  // cards.
  const ways: (Way | false)[] = [
    mayImport && {
      icon: FileSpreadsheet,
      title: 'Importar desde Excel',
      text: 'Sube tu lista con precios y existencias. Las categorías se crean solas.',
      link: 'Importar archivo',
      action: onImport,
    },
    mayCategorize && {
      icon: Tags,
      title: 'Agregar categorías',
      text: 'Elige de las sugeridas en un minuto, ya con ícono y color.',
      link: 'Ver sugeridas',
      action: onAddCategories,
    },
    mayCreate && {
      icon: PackagePlus,
      title: 'Crear un producto',
      text: 'Uno por uno, con su precio, existencias y categoría.',
      link: 'Nuevo producto',
      action: onCreateProduct,
    },
  ];
  // Drops the `false` entries, so what remains can be destructured as a `Way`. Its length decides
  // both the paragraph and whether there is a list, which keeps the two in agreement.
  const offered = ways.filter((way) => way !== false);
  return (
    <div className="m-auto flex max-w-3xl flex-col items-center gap-4 p-6 text-center">
      <div>
        <h2 className="font-display text-xl font-semibold">Tu caja todavía no tiene productos</h2>
        <p className="mt-1 text-base text-balance text-secondary">
          {offered.length > 0
            ? 'Carga tu catálogo una vez y aparecerá aquí, ordenado por categoría. Mientras tanto ya puedes cobrar visitas y membresías.'
            : 'Pide a un administrador que cargue el catálogo en Inventario. Mientras tanto ya puedes cobrar visitas y membresías.'}
        </p>
      </div>
      {offered.length > 0 && (
        <ul className="flex flex-wrap justify-center gap-3">
          {offered.map(({ icon: Icon, title, text, link, action }) => (
            <li key={title} className="flex w-56 flex-col items-center gap-1 rounded-control border border-line p-4">
              <Icon aria-hidden className="size-5 text-secondary" />
              <h3 className="font-semibold">{title}</h3>
              <p className="flex-1 text-sm text-secondary">{text}</p>
              <Button variant="neutral" size="small" className="mt-2" onClick={action}>
                {link}
              </Button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
