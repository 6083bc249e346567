/** How the cashier will see a product, for whoever edits it. */
import type { Pesos } from '@/common/money/cents';
import type { CategoryConfig } from '@/features/inventory/categories/public/category-look';
import { CatalogTile } from './catalog-tile';
import { catalogTileState, estadoDeGrupoDeVariantes } from './tile-state';

/**
 * Both previews draw a `CatalogTile` in a box of fixed size, hidden from screen readers. They
 * differ in where the state comes from: the rules for a group of variants, or those for a single
 * product's price and stock.
 */
interface SharedProps {
  nombre: string;
  precio: Pesos;
  imagenUrl: string | null;
  categoria: CategoryConfig | undefined;
}

interface TilePreviewProps extends SharedProps {
  /** What tells the variants apart. */
  tipo: string | null;
  /**
   * Only the state is taken from these. One priced variant in stock is enough to make the group
   * sellable, yet the label counts them all.
   */
  variantes: readonly { salePrice: number; currentStock: number }[];
  /**
   * Comes from the caller, as `precio` does; neither is checked against `variantes`, so they have
   * to agree beforehand.
   */
  desde: boolean;
}

const TILE = 'h-30 w-46';

export const TilePreview = ({ nombre, tipo, variantes, precio, desde, imagenUrl, categoria }: TilePreviewProps) => (
  <div aria-hidden className={TILE}>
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

/** Of a product without variants. */
export function SingleTilePreview({
  nombre,
  precio,
  existencias,
  imagenUrl,
  categoria,
}: SharedProps & { existencias: number }) {
  // With a price of 50 and 3 in stock it says "Quedan 3" and shows the glyph; with a price of 0 it
  // says "Sin precio", whatever the stock, and shows none.
  const state = catalogTileState({ salePrice: precio, currentStock: existencias });
  return (
    <div aria-hidden className={TILE}>
      <CatalogTile
        name={nombre}
        price={precio}
        imageUrl={imagenUrl}
        category={categoria}
        state={state}
        glyph={state.vendible ? 'agregar' : undefined}
      />
    </div>
  );
}
