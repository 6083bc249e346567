/** What a search finds beside the products of a sheet, to be added to it. */
import { Button } from '@/common/ui/controls/button';
import { type CountCandidate, useAddableProducts } from './count-candidates';
import type { useCountSheet } from './use-count-sheet';

interface OtherProductsProps {
  /**
   * Narrowed to the two members used here, so changes to the rest of the sheet's state don't touch
   * this component.
   */
  sheet: Pick<ReturnType<typeof useCountSheet>, 'countId' | 'candidates'>;
  search: string;
  /** The search found nothing on the sheet. */
  isAlone: boolean;
  /**
   * Gets the whole candidate, not just its id.
   */
  onAdd: (product: CountCandidate) => void;
}

export function OtherProducts({ sheet, search, isAlone, onAdd }: OtherProductsProps) {
  // The sheet's present candidates go in with the search, so the query is asked again with the new
  // list after a product is added.
  const { data: products, error } = useAddableProducts(sheet.countId, search, sheet.candidates);
  // Tested before the missing data below, or a failed search would leave the place blank without a
  // word.
  if (error) return <p className="p-4 text-secondary">No se pudo buscar en el resto del catálogo.</p>;
  // No answer yet. Rendering nothing keeps the message about no matches from showing before the
  // search is done.
  if (!products) return null;
  // An empty answer is worth a message only if the sheet had no match either. Otherwise this
  // returns false, which React renders as nothing.
  if (products.length === 0)
    return isAlone && <p className="p-6 text-center text-secondary">No hay productos que coincidan con la búsqueda.</p>;
  // The second line of each product joins what is there: with a SKU of "A1" and no category it
  // reads "A1", without a stray dot.
  return (
    <section aria-label="Fuera de esta hoja">
      <h2 className="px-4 pt-3 pb-1 text-sm font-medium text-secondary">Fuera de esta hoja</h2>
      <ul>
        {products.map((product) => (
          <li key={product.id} className="flex items-center gap-3 border-b border-line-faint py-1.5 pr-4 pl-17">
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{product.name}</span>
              <span className="block truncate text-xs text-secondary">
                {[product.sku, product.categoryName].filter(Boolean).join(' · ')}
              </span>
            </span>
            <Button
              variant="neutral"
              size="small"
              outline
              aria-label={`Añadir ${product.name}`}
              onClick={() => onAdd(product)}
            >
              Añadir
            </Button>
          </li>
        ))}
      </ul>
    </section>
  );
}
