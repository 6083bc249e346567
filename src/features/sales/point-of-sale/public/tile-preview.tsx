/** How the cashier will see a product with variants, for whoever edits it. */
import type { CategoryConfig } from '@/features/inventory/products/public/category-look';
import { CatalogTile } from '../catalog-tile';
import { estadoDeGrupoDeVariantes } from './tile-state';

interface TilePreviewProps {
  nombre: string;
  /** What tells the variants apart. */
  tipo: string | null;
  variantes: readonly { salePrice: number; currentStock: number }[];
  precio: number;
  desde: boolean;
  imagenUrl: string | null;
  categoria: CategoryConfig | undefined;
}

export const TilePreview = ({ nombre, tipo, variantes, precio, desde, imagenUrl, categoria }: TilePreviewProps) => (
  <div aria-hidden className="h-30 w-44">
    <CatalogTile
      name={nombre}
      price={precio}
      isFrom={desde}
      imageUrl={imagenUrl}
      category={categoria}
      state={estadoDeGrupoDeVariantes(variantes, tipo)}
    />
  </div>
);
