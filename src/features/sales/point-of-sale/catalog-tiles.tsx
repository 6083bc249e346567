/** The tiles that do something: a product to add, and a product with variants to choose from. */
import { memo, type ReactNode } from 'react';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import type { CategoryConfig } from '@/features/inventory/categories/public/category-look';
import { CatalogTile, type CatalogTileProps } from '@/features/inventory/products/public/catalog-tile';
import {
  catalogTileState,
  estadoDeGrupoDeVariantes,
  precioDesde,
} from '@/features/inventory/products/public/tile-state';
import { useUnitsInCart } from '@/features/sales/cart/public/use-units-in-cart';
import type { ProductVariantGroup } from './catalog-entries';
import type { CatalogProduct } from './catalog-products';
import { QuantityStepper } from './quantity-stepper';
import { useQuickClicks } from './use-quick-clicks';

/**
 * Takes the image's key in place of the URL that CatalogTile wants; the URL is worked out further
 * down, and only for tiles that have an image.
 */
interface PressableTileProps extends Omit<CatalogTileProps, 'imageUrl'> {
  /**
   * Null for a tile without an image; no URL is then asked for.
   */
  imageKey: string | null;
  label: string;
  isDisabled: boolean;
  /** One tile at a time is a stop of the Tab key; the arrows reach the others. */
  isTabStop: boolean;
  onPress: () => void;
  badge?: ReactNode;
}

/**
 * A component of its own because a hook can't be called conditionally: PressableTile mounts it
 * only when there is a key, and so the hook never runs without one.
 */
const TileWithImage = ({ imageKey, ...tile }: Omit<CatalogTileProps, 'imageUrl'> & { imageKey: string }) => (
  <CatalogTile {...tile} imageUrl={usePresignedImageUrl(imageKey)} />
);

/** The button lies under the tile's content, so that the content may hold buttons of its own. */
function PressableTile({ imageKey, label, isDisabled, isTabStop, onPress, badge, ...tile }: PressableTileProps) {
  // One set of props belongs to the wrapper and the other to the button. The button's are spread
  // before `onClick`, so `onPress` wins over a click handler among them.
  const [tileProps, buttonProps] = useQuickClicks();
  // `data-tile` is what the grid looks for when an arrow key moves the focus, so it has to stay on
  // the button. The content ignores the pointer and lets clicks fall through to the button; a
  // control inside it must turn pointer events on again for itself.
  return (
    <div {...tileProps} className="group/tile relative h-full">
      <button
        type="button"
        data-tile
        aria-label={label}
        tabIndex={isTabStop ? 0 : -1}
        disabled={isDisabled}
        {...buttonProps}
        onClick={onPress}
        className="absolute inset-0 rounded-control enabled:hover:bg-hovered enabled:active:bg-accent-soft"
      />
      <div className="pointer-events-none relative h-full">
        {imageKey ? <TileWithImage {...tile} imageKey={imageKey} /> : <CatalogTile {...tile} imageUrl={null} />}
      </div>
      {badge}
    </div>
  );
}

export interface ProductTileProps {
  product: CatalogProduct;
  category: CategoryConfig | undefined;
  isTabStop: boolean;
  onAdd: (product: CatalogProduct) => void;
  onRemoveOne: (product: CatalogProduct) => void;
}

/**
 * The memo pays off because an unchanged product stays the same object between reads of the
 * catalogue. It also needs `onAdd` and `onRemoveOne` to keep their identity; inline functions from
 * the parent would render every visible tile again.
 */
export const ProductTile = memo(function ProductTile(props: ProductTileProps) {
  const { product, category, isTabStop, onAdd, onRemoveOne } = props;
  const { id, name, salePrice, imageUrl, currentStock } = product;
  // Read here and not passed down, so a change in the cart reaches the tile without new props from
  // the grid.
  const unitsInCart = useUnitsInCart([id]);
  const state = catalogTileState(product);
  // The stepper appears with the first unit in the cart and stops adding at the stock: with 3 in
  // stock, `canAdd` is true at 2 units and false at 3.
  return (
    <PressableTile
      name={name}
      label={name}
      price={salePrice}
      imageKey={imageUrl}
      category={category}
      state={state}
      unitsInCart={unitsInCart}
      glyph={state.vendible ? 'agregar' : undefined}
      isDisabled={!state.vendible}
      isTabStop={isTabStop}
      onPress={() => onAdd(product)}
    >
      {unitsInCart > 0 && (
        <QuantityStepper
          name={name}
          units={unitsInCart}
          canAdd={unitsInCart < currentStock}
          onAdd={() => onAdd(product)}
          onRemove={() => onRemoveOne(product)}
        />
      )}
    </PressableTile>
  );
});

export interface VariantGroupTileProps {
  group: ProductVariantGroup;
  /** In their order. */
  variants: readonly CatalogProduct[];
  category: CategoryConfig | undefined;
  isTabStop: boolean;
  onChoose: (groupId: string) => void;
}

/**
 * Pressing it adds nothing: it hands the group's id to `onChoose`, and the variant is picked
 * elsewhere.
 */
export const VariantGroupTile = memo(function VariantGroupTile(props: VariantGroupTileProps) {
  const { group, variants, category, isTabStop, onChoose } = props;
  // One number for the whole group, since the tile can't tell which variant the units belong to.
  const unitsInCart = useUnitsInCart(variants.map(({ id }) => id));
  // With prices 25 and 30 both in stock this gives 25 and `desde` true; with the one at 25 sold
  // out it gives 30 and `desde` false.
  const { precio, desde } = precioDesde(variants);
  const state = estadoDeGrupoDeVariantes(variants, group.optionName);
  // The picture is that of the first variant, in their order, that has one. The units are a plain
  // badge and not a stepper, because taking one away would need to know the variant.
  return (
    <PressableTile
      name={group.name}
      label={group.name}
      price={precio}
      isFrom={desde}
      imageKey={variants.find(({ imageUrl }) => imageUrl)?.imageUrl ?? null}
      category={category}
      state={state}
      unitsInCart={unitsInCart}
      glyph={state.vendible ? 'elegir' : undefined}
      isDisabled={!state.vendible}
      isTabStop={isTabStop}
      onPress={() => onChoose(group.id)}
      badge={
        unitsInCart > 0 && (
          <span className="pointer-events-none absolute -top-1.5 -right-1.5 flex h-5 min-w-5 items-center justify-center rounded-full bg-accent px-1.5 text-xs font-semibold text-on-accent tabular-nums">
            {unitsInCart}
            <span className="sr-only"> en el carrito</span>
          </span>
        )
      }
    />
  );
});
