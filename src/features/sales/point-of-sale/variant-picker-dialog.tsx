/** The variants of one product, each with what is left of it. The arrows move, + and − count, Enter adds one and goes on to "Listo". */
import { Package } from 'lucide-react';
import { type KeyboardEvent, useId, useRef } from 'react';
import { fromCents, multiplyCents, sumCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { KeyHint } from '@/common/ui/controls/kbd';
import { FORM_DIALOG_CLASS } from '@/common/ui/forms/form-dialog';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import {
  CATEGORY_TEXT,
  type CategoryConfig,
  estiloDeCategoria,
} from '@/features/inventory/categories/public/category-look';
import { claseDeTarjetaDeProducto, StockBadge } from '@/features/inventory/products/public/catalog-tile';
import { precioDesde, variantStockBadge } from '@/features/inventory/products/public/tile-state';
import { contarVariantes, pistaDeVariante } from '@/features/inventory/products/public/variant-count';
import { unitsInCart } from '@/features/sales/cart/public/cart-stock';
import { useVisibleLines } from '@/features/sales/cart/public/visible-lines';
import type { ProductVariantGroup } from './catalog-entries';
import type { CatalogProduct } from './catalog-products';
import { QuantityStepper } from './quantity-stepper';
import { useQuickClicks } from './use-quick-clicks';

interface VariantPickerDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  group: ProductVariantGroup | null;
  /** In their order. */
  variants: readonly CatalogProduct[];
  category: CategoryConfig | undefined;
  onAdd: (product: CatalogProduct) => void;
  onRemoveOne: (product: CatalogProduct) => void;
}

/**
 * The group may be null while the dialog is closed. The picker is rendered with a group or not at
 * all, so it needs no null checks of its own.
 */
export function VariantPickerDialog({ open, onOpenChange, ...props }: VariantPickerDialogProps) {
  return (
    <Dialog open={open && props.group !== null} onOpenChange={onOpenChange}>
      {props.group && <VariantPicker {...props} group={props.group} />}
    </Dialog>
  );
}

type VariantPickerProps = Omit<VariantPickerDialogProps, 'open' | 'onOpenChange' | 'group'> & {
  group: ProductVariantGroup;
};

/** Moves the focus among the variants as they lie on the screen. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  // The grid has two columns, so up and down are two places: from index 1, ArrowDown leads to
  // index 3, right below. Other keys have no step and return before `preventDefault`, which keeps
  // Enter and Tab working.
  const step = { ArrowRight: 1, ArrowLeft: -1, ArrowDown: 2, ArrowUp: -2 }[event.key];
  if (!step) return;
  const list = event.currentTarget.closest('ul')!;
  // Disabled buttons can't take the focus, so they are left out of the count.
  const buttons = [...list.querySelectorAll<HTMLElement>('[data-variant]:enabled')];
  // Past either end there is no button, and the focus stays where it is.
  buttons[buttons.indexOf(event.currentTarget) + step]?.focus();
  // Keeps the arrows from scrolling the list, also at its ends.
  event.preventDefault();
}

/**
 * Keeps no count of its own: units, amount and badges are worked out from the cart's visible lines
 * on each render, so a change made elsewhere in the cart shows here too.
 */
function VariantPicker(props: VariantPickerProps) {
  const { group, variants, category, onAdd, onRemoveOne } = props;
  const lines = useVisibleLines();
  const { name, optionName } = group;
  // `desde` tells whether the header shows a starting price or one price for each unit. It also
  // decides whether the tiles carry their own prices.
  const { precio, desde } = precioDesde(variants);
  const Icon = category?.icon ?? Package;
  const chosen = variants.filter(({ id }) => unitsInCart(lines, id) > 0);
  // Counts units, while `chosen.length` counts variants: two of one and one of another are 3 units
  // in 2 variants.
  const units = chosen.reduce((sum, { id }) => sum + unitsInCart(lines, id), 0);
  // Summed in whole cents, because pesos as floating-point numbers drift: 10.1 × 3 gives
  // 30.299999999999997, while 1010 × 3 is exactly 3030.
  const amount = sumCents(chosen.map(({ id, salePrice }) => multiplyCents(toCents(salePrice), unitsInCart(lines, id))));
  // Used to find the first enabled variant, for the focus on opening and for the way back from
  // "Listo".
  const list = useRef<HTMLUListElement>(null);
  const doneButton = useRef<HTMLButtonElement>(null);
  // The focus starts on the first variant that can be sold, and `initialFocus` falls back to
  // `true` when all are disabled. The key hint is made invisible rather than removed, so its space
  // stays reserved and the footer doesn't jump when a variant gets the focus.
  return (
    <DialogContent
      className={FORM_DIALOG_CLASS}
      initialFocus={() => list.current?.querySelector<HTMLElement>('[data-variant]:enabled') ?? true}
    >
      <header className="flex items-center gap-3 px-6 pt-5 pr-14 pb-4">
        <span
          style={estiloDeCategoria(category?.color, category?.colorDark)}
          className={`relative flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-control ${CATEGORY_TEXT}`}
        >
          <span aria-hidden className="absolute inset-0 bg-current opacity-14" />
          <Icon aria-hidden className="size-5" />
        </span>
        <div className="min-w-0">
          <DialogTitle className="truncate">{name}</DialogTitle>
          <DialogDescription>
            {pistaDeVariante(optionName)} · {desde ? `desde ${formatMoney(precio)}` : `${formatMoney(precio)} c/u`}
          </DialogDescription>
        </div>
      </header>
      <ul
        ref={list}
        aria-label={`${contarVariantes(optionName, variants.length)} de ${name}`}
        className="peer grid min-h-0 grid-cols-2 gap-2 overflow-y-auto px-6 py-1"
      >
        {variants.map((variant) => (
          <VariantButton
            key={variant.id}
            variant={variant}
            units={unitsInCart(lines, variant.id)}
            showsPrice={desde && variant.salePrice > 0}
            onAdd={() => onAdd(variant)}
            onRemove={() => onRemoveOne(variant)}
            onDone={() => doneButton.current?.focus()}
          />
        ))}
      </ul>
      <p className="invisible flex px-6 py-2 peer-has-[[data-variant]:focus]:visible">
        <KeyHint keys={['+', '−']}>cantidad</KeyHint>
      </p>
      <DialogFooter
        hint={
          units > 0
            ? `${units} ${name} en el carrito · ${contarVariantes(optionName, chosen.length)} · ${formatMoney(fromCents(amount))}`
            : 'El escáner agrega el sabor directo, sin abrir esto.'
        }
      >
        <DialogClose
          ref={doneButton}
          render={<Button />}
          onKeyDown={(event) => {
            // Goes to the first enabled variant, not to the one that was added last. With none
            // enabled nothing happens.
            if (event.key === 'ArrowUp') list.current?.querySelector<HTMLElement>('[data-variant]:enabled')?.focus();
          }}
        >
          Listo
        </DialogClose>
      </DialogFooter>
    </DialogContent>
  );
}

/**
 * The callbacks are already bound to this variant, so the button passes no product along.
 */
interface VariantButtonProps {
  variant: CatalogProduct;
  units: number;
  showsPrice: boolean;
  onAdd: () => void;
  onRemove: () => void;
  /** Moves the focus on. */
  onDone: () => void;
}

function VariantButton({ variant, units, showsPrice, onAdd, onRemove, onDone }: VariantButtonProps) {
  const { name, variantName, salePrice, currentStock } = variant;
  // Takes the units in the cart into account. Its `vendible` governs both the button and the plus
  // of the stepper, so the two agree.
  const badge = variantStockBadge(variant, units);
  // Looks at price and stock without the cart and affects the tile's style alone; whether the
  // button works is up to `badge.vendible`.
  const isForSale = salePrice > 0 && currentStock > 0;
  // Ties price and stock to the button as its description. Their span is `aria-hidden`, yet
  // `aria-describedby` still reads it, so a screen reader gets it once, as part of the button.
  const noteId = useId();
  const [tileProps, buttonProps] = useQuickClicks();
  // For Enter and a click: add one, then go on to "Listo", so that a second Enter closes the
  // dialog instead of adding again.
  const choose = () => {
    onAdd();
    onDone();
  };
  // With 3 in stock and 1 in the cart, "+" gives 2 < 3 and the focus stays for more. With 2 in the
  // cart, 3 < 3 fails, so the last unit is added through `choose`. A "-" at zero units falls
  // through to `moveFocus`, which ignores it.
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // The last unit disables the button, which would drop the focus.
    if (event.key === '+') (units + 1 < currentStock ? onAdd : choose)();
    else if (event.key === '-' && units > 0) onRemove();
    else moveFocus(event);
  };
  // `buttonProps` is spread before `disabled`, `onClick` and `onKeyDown`, so the ones written here
  // win. The stepper is a sibling laid over the button, since HTML allows no controls inside a
  // button; the extra right padding keeps the text clear of it.
  return (
    <li {...tileProps} className="group/tile relative">
      <button
        type="button"
        data-variant
        {...buttonProps}
        aria-describedby={noteId}
        disabled={!badge.vendible}
        onClick={choose}
        onKeyDown={onKeyDown}
        className={mergeClassNames(
          'flex min-h-14 w-full flex-col justify-center gap-0.5 px-3 py-2 text-left enabled:hover:bg-hovered',
          claseDeTarjetaDeProducto(isForSale, units),
          units > 0 && 'bg-accent-soft pr-22',
        )}
      >
        <span className="sr-only">Agregar {name}</span>
        <span aria-hidden className="text-base font-medium">
          {variantName || name}
        </span>
        <span id={noteId} aria-hidden className="flex items-center gap-2">
          {showsPrice && <span className="text-sm tabular-nums">{formatMoney(salePrice)}</span>}
          <StockBadge {...badge} />
        </span>
      </button>
      {units > 0 && (
        <span className="pointer-events-none absolute inset-y-0 right-2 flex items-center">
          <QuantityStepper name={name} units={units} canAdd={badge.vendible} onAdd={onAdd} onRemove={onRemove} />
        </span>
      )}
    </li>
  );
}
