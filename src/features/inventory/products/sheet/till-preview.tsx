/** The product's tile at the till, as its form describes it so far. */
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { useUrlDeArchivo } from '@/common/files/use-file-address';
import type { Pesos } from '@/common/money/cents';
import { mergeClassNames } from '@/common/ui/class-names';
import { configDeCategoria } from '@/features/inventory/categories/public/category-look';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { SingleTilePreview } from '../public/tile-preview';

interface VistaPreviaEnLaCajaProps {
  nombre: string;
  precio: Pesos | null;
  /**
   * Null while the field is empty; the tile then shows 0.
   */
  existencias: number | null;
  categoria: ProductCategory | undefined;
  activo: boolean;
  /** A file that was picked and is not stored yet. It comes before the stored picture. */
  imagenPendiente?: File | null;
  /**
   * A storage key, not an address: the hook below turns it into one.
   */
  imagenKey?: string | null;
}

export function VistaPreviaEnLaCaja(props: VistaPreviaEnLaCajaProps) {
  const { nombre, precio, existencias, categoria, activo, imagenPendiente, imagenKey } = props;
  const pending = useUrlDeArchivo(imagenPendiente);
  // Hooks must run on each render, so the choice is made through the argument: a picked file
  // replaces the key with null.
  const stored = usePresignedImageUrl(imagenPendiente ? null : imagenKey);
  // The picture is chosen by whether a file was picked, not by whether its address is ready, so
  // the old picture never stands in for the new one. Half-typed values are made presentable: a
  // blank name gets a placeholder, a null price becomes 0, and a stock of 2.7 shows as 2 and -3 as
  // 0.
  return (
    <section>
      <h4 className="mb-1.5 text-sm font-medium">Así se verá en la caja</h4>
      <div className={mergeClassNames(!activo && 'opacity-50')}>
        <SingleTilePreview
          nombre={nombre.trim() || 'Nombre del producto'}
          precio={Number(precio) || 0}
          existencias={Math.max(0, Math.floor(Number(existencias) || 0))}
          imagenUrl={imagenPendiente ? pending : stored}
          categoria={categoria && configDeCategoria(categoria)}
        />
      </div>
      {!activo && <p className="mt-1.5 text-sm text-secondary">Inactivo: no aparece en la caja.</p>}
    </section>
  );
}
