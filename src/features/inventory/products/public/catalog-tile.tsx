/** The look of one catalogue tile, without its behaviour. */
import { ChevronRight, Package, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import {
  CATEGORY_TEXT,
  type CategoryConfig,
  estiloDeCategoria,
} from '@/features/inventory/categories/public/category-look';
import type { BadgeTone, TileState } from './tile-state';

/**
 * Typed as a Record, so a tone added to BadgeTone without classes here fails to compile.
 */
const TONES: Record<BadgeTone, string> = {
  quiet: 'text-secondary',
  warning: 'rounded-full bg-tint px-1.5 font-medium text-warning',
  danger: 'rounded-full bg-tint px-1.5 font-medium text-danger',
};

/** Only what needs attention is tinted. */
export const StockBadge = ({ tone, etiqueta }: Pick<TileState, 'tone' | 'etiqueta'>) => (
  <span className={`w-fit text-xs whitespace-nowrap tabular-nums ${TONES[tone]}`}>{etiqueta}</span>
);

/**
 * Looks at two separate facts, so a product that can't be sold but is in the cart gets both sets
 * of classes. The cart's come last, because its solid accent border has to replace the dashed one.
 */
export const claseDeTarjetaDeProducto = (isSellable: boolean, unitsInCart: number): string =>
  mergeClassNames(
    'rounded-control border border-line bg-control',
    !isSellable && 'border-dashed border-line-strong bg-transparent text-secondary',
    unitsInCart > 0 && 'border-solid border-accent-tone shadow-[inset_0_0_0_1px_var(--accent-tone)]',
  );

/**
 * The keys are the values the glyph prop accepts; a new entry here widens that type by itself.
 */
const GLYPHS = { agregar: Plus, elegir: ChevronRight };

export interface CatalogTileProps {
  name: string;
  price: Pesos;
  /** Other variants cost more. */
  isFrom?: boolean;
  /**
   * With null, the icon of the category stands in for the picture.
   */
  imageUrl: string | null;
  /**
   * When undefined, the tile shows a package icon and the label Sin categoría.
   */
  category: CategoryConfig | undefined;
  state: TileState;
  /**
   * Left out, the tile has no mark in its corner.
   */
  glyph?: keyof typeof GLYPHS;
  /**
   * Above 0 the tile gets the accent border; left out, it counts as 0.
   */
  unitsInCart?: number;
  /** In the place of the glyph. */
  children?: ReactNode;
}

/** The cents are set smaller; where thousands need the room, zero cents are left out. */
function Price({ amount }: { amount: Pesos }) {
  // Relies on the formatted text having a point before the cents. 25.00 is shown in full as it is
  // below 1000, 1,500.00 loses its zero cents, and 1,234.50 keeps the 50.
  const [whole, cents] = formatMoney(amount).split('.');
  return (
    <span className="font-display text-lg font-semibold tabular-nums">
      {whole}
      {(amount < 1000 || cents !== '00') && <span className="text-xs">.{cents}</span>}
    </span>
  );
}

/**
 * Pure display: it takes no click handler, so whatever wraps it brings the behaviour. The hover
 * colours of the glyph react to a surrounding element marked group/tile and do nothing without
 * one. Children that are truthy take the place of the glyph.
 */
export function CatalogTile(props: CatalogTileProps) {
  const { name, price, isFrom, imageUrl, category, state, glyph, unitsInCart = 0, children } = props;
  const Icon = category?.icon ?? Package;
  // Stays undefined without a glyph, which the markup below tests before drawing it.
  const Glyph = glyph && GLYPHS[glyph];
  return (
    <div
      style={estiloDeCategoria(category?.color, category?.colorDark)}
      className={mergeClassNames(
        'flex h-full flex-col overflow-hidden px-2.5 pt-2 pb-1.5',
        claseDeTarjetaDeProducto(state.vendible, unitsInCart),
      )}
    >
      <div className="flex items-center gap-2">
        <span
          className={`relative flex size-7 shrink-0 items-center justify-center overflow-hidden rounded-[6px] ${CATEGORY_TEXT}`}
        >
          <span aria-hidden className="absolute inset-0 bg-current opacity-14" />
          {imageUrl ? (
            <img src={imageUrl} alt="" className="relative size-full object-cover" />
          ) : (
            <Icon aria-hidden className="size-4" />
          )}
        </span>
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="truncate text-xs leading-3.5 text-secondary uppercase">
            {category?.label ?? 'Sin categoría'}
          </span>
          <StockBadge {...state} />
        </span>
      </div>
      <p title={name} className="mt-1 line-clamp-2 text-base leading-4.5 font-medium">
        {name}
      </p>
      <div className="mt-auto flex h-6.5 items-center justify-between gap-1">
        <span className="truncate">
          {isFrom && <span className="mr-1 text-xs text-secondary">desde</span>}
          <Price amount={price} />
        </span>
        {children ||
          (Glyph && (
            <span
              aria-hidden
              className="flex size-6 shrink-0 items-center justify-center rounded-[6px] bg-recessed text-secondary group-hover/tile:bg-accent group-hover/tile:text-on-accent"
            >
              <Glyph className="size-3.5" />
            </span>
          ))}
      </div>
    </div>
  );
}
