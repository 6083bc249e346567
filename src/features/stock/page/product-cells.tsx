/** The cells of the product table that show more than one plain value. */
import { Image, TriangleAlert } from 'lucide-react';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { formatMoney, isMaskedAmount } from '@/common/money/money-display';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { margenPorcentual } from '@/features/inventory/records/public/product-costs';

interface CellProps {
  product: ProductListItem;
}

/**
 * Without an address, be it for lack of an image or because none has been obtained yet, the icon
 * fills the same square, so rows keep their height.
 */
export function MiniaturaDeProducto({ product }: CellProps) {
  const address = usePresignedImageUrl(product.imageUrl);
  return (
    <span className="flex size-8 items-center justify-center overflow-hidden rounded-[6px] border border-line bg-recessed text-secondary">
      {address ? (
        <img src={address} alt={product.name} className="size-full object-cover" />
      ) : (
        <Image aria-hidden className="size-4" />
      )}
    </span>
  );
}

/** What it is a variant of, and its description, follow on the same line. */
export function ProductNameCell({ product: { name, variantGroup, description } }: CellProps) {
  // An option named "Sabor" in the group MONSTER reads "Sabor de MONSTER"; an empty option name
  // gives "Variante de MONSTER". The cell cuts long lines, so its tooltip repeats all the parts,
  // skipping those that are missing.
  const variant = variantGroup && `${variantGroup.optionName || 'Variante'} de ${variantGroup.name}`;
  const note = 'ml-1.5 text-xs font-normal text-secondary';
  return (
    <span title={[name, variant, description].filter(Boolean).join(' · ')} className="block truncate">
      {name}
      {variant && (
        <span data-testid="variante-de-producto" className={note}>
          {variant}
        </span>
      )}
      {description && <span className={note}>{description}</span>}
    </span>
  );
}

/**
 * Stands for the margin as well as the cost, because a visible margin next to the sale price would
 * let the cost be worked out.
 */
const HiddenCost = () => <MaskedFigure figure="resources.inventory.products.costs" />;

export function ProductCostCell({ product }: CellProps) {
  const cost = usableUnitCost(product.cost);
  // Tested before null and before formatting: a masked cost is neither missing nor an amount to
  // print.
  if (isMaskedAmount(cost)) return <HiddenCost />;
  // The dash means that no usable cost is known, which is different from a cost the viewer may not
  // see.
  return cost === null ? <span title="Sin costo">—</span> : formatMoney(cost);
}

/**
 * 30 and above is green, from 15 to just under 30 is amber, and anything lower, losses included,
 * is red.
 */
const marginTone = (margin: number) => (margin >= 30 ? 'text-success' : margin >= 15 ? 'text-warning' : 'text-danger');

export function ProductMarginCell({ product }: CellProps) {
  const margin = margenPorcentual(product);
  if (isMaskedAmount(margin)) return <HiddenCost />;
  // The tone follows the unrounded margin: 29.96 prints as 30.0% and is still amber.
  return margin === null ? '—' : <span className={marginTone(margin)}>{margin.toFixed(1)}%</span>;
}

/**
 * The stock is returned as a bare number unless it has fallen to its minimum.
 */
export function ProductStockCell({ product: { currentStock: stock, minimumStock: minimum } }: CellProps) {
  // A minimum of 0 means that none is set, so even a stock of 0 gets no warning. With a minimum of
  // 5, a stock of 6 is plain and a stock of 5 is already marked.
  if (minimum <= 0 || stock > minimum) return stock;
  return (
    <span className="inline-flex items-center gap-1.5 text-warning">
      <TriangleAlert aria-hidden className="size-3.5" />
      {stock}
      <span className="text-xs text-secondary">(mín: {minimum})</span>
    </span>
  );
}
