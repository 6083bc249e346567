/** What is being sold, line by line. */
import {
  CalendarCheck,
  CircleSlash,
  Lock,
  type LucideIcon,
  Medal,
  Package,
  Smartphone,
  Store,
  Tag,
  Ticket,
  Trash2,
  User,
} from 'lucide-react';
import { memo, useEffect, useRef } from 'react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { isLineEligibleFor } from '@/common/rules/sales/discount-rules';
import { mergeClassNames } from '@/common/ui/class-names';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Input } from '@/common/ui/fields/input';
import { useTypedNumber } from '@/common/ui/fields/use-typed-number';
import { Hint } from '@/common/ui/overlays/tooltip';
import {
  CATEGORY_TEXT,
  type CategoryConfig,
  estiloDeCategoria,
} from '@/features/inventory/categories/public/category-look';
import { useCategoryConfigs } from '@/features/inventory/products/public/use-active-product-categories';
import { type CartItem, discountLineOf, isSingle } from '@/features/sales/cart/public/cart-item';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import type { CartItemType } from '@main/powersync/tables/enums';

/**
 * Each entry pairs an icon with a text tone, and the tone colours both the icon and the thin bar
 * at the line's left edge. A type without an entry, such as PRODUCT, takes its look from the
 * category instead.
 */
const CART_LINE_TYPE_LOOKS: Partial<Record<CartItemType, [LucideIcon, string]>> = {
  VISIT: [Ticket, 'text-success'],
  MEMBERSHIP: [Medal, 'text-help'],
  LOCKER_RENTAL: [Lock, 'text-warning'],
  CLASS_ENROLLMENT: [CalendarCheck, 'text-help'],
  TOPUP: [Smartphone, 'text-info'],
};

/**
 * Both callbacks name the line by its id. A null discount means that no line shows a tag.
 */
interface CartLineListProps {
  items: readonly CartItem[];
  discount: CartDiscount | null;
  disabled: boolean;
  onRemove: (id: string) => void;
  onQuantityChange: (id: string, quantity: number) => void;
}

export function CartLineList({ items, ...rest }: CartLineListProps) {
  const categories = useCategoryConfigs();
  const list = useRef<HTMLUListElement>(null);
  // Holds the count seen by the last effect, in a ref so that updating it renders nothing. It
  // starts at the current length, so a cart that is already filled when the list mounts does not
  // scroll.
  const shownCount = useRef(items.length);
  useEffect(() => {
    // Each new line scrolls into view, so that the cashier sees every scan arrive.
    if (items.length > shownCount.current) list.current?.lastElementChild?.scrollIntoView({ block: 'nearest' });
    // Stored after removals too. Going from 3 lines to 2 and back to 3 compares 3 with 2 and
    // scrolls; without this the comparison would be 3 with 3.
    shownCount.current = items.length;
  }, [items.length]);
  return (
    <ul ref={list} aria-label="Productos" className="flex flex-col">
      {items.map((item) => (
        <CartLine key={item.id} item={item} category={categories[item.categoryId ?? '']} {...rest} />
      ))}
    </ul>
  );
}

/**
 * The category is undefined when no configuration is found for the item's id. The line then sets
 * no category colours.
 */
interface CartLineProps extends Omit<CartLineListProps, 'items'> {
  item: CartItem;
  category: CategoryConfig | undefined;
}

/**
 * The memo skips a line whose props are all identical to the last ones, so a changed item must
 * arrive as a new object. Callbacks or a discount rebuilt on each render would make every line
 * render again.
 */
const CartLine = memo(function CartLine(props: CartLineProps) {
  const { item, category, discount, disabled, onRemove, onQuantityChange } = props;
  // The line's type wins over its category, and Package is the last resort. Package also marks a
  // line as plain: the coloured bar below is left out for it.
  const [Icon, tone] =
    CART_LINE_TYPE_LOOKS[item.itemType] ?? (category ? [category.icon, CATEGORY_TEXT] : [Package, 'text-secondary']);
  // The first name that is not empty wins, in the order locker, class, appointment. With none of
  // them, only the branch can fill the second row.
  const personName =
    item.lockerData?.clientName || item.classEnrollmentData?.memberName || item.appointmentData?.clientName;
  const { branchName } = item;
  return (
    <li
      style={category && estiloDeCategoria(category.color, category.colorDark)}
      className="group relative flex min-h-9 items-center gap-1.5 border-b border-line-faint py-px"
    >
      {Icon !== Package && (
        <span aria-hidden className={mergeClassNames('absolute inset-y-1 -left-4 w-0.5 rounded-r bg-current', tone)} />
      )}
      {/* The remove button takes the icon's place, which leaves the width to the name. */}
      <span className="-ml-1.5 grid size-7 shrink-0 place-items-center *:col-start-1 *:row-start-1">
        <IconButton
          variant="danger"
          disabled={disabled}
          label={`Quitar ${item.name} del carrito`}
          icon={<Trash2 aria-hidden />}
          onClick={() => onRemove(item.id)}
          className="peer size-7 px-0 opacity-0 group-hover:opacity-100 focus-visible:opacity-100 disabled:invisible"
        />
        <Icon
          aria-hidden
          className={mergeClassNames('size-4 peer-focus-visible:invisible group-hover:peer-enabled:invisible', tone)}
        />
      </span>
      <span className="min-w-0 flex-1">
        <span title={item.name} className="line-clamp-2 leading-4 font-medium wrap-anywhere">
          {item.name}
        </span>
        {(personName || branchName) && (
          <span className="flex items-center gap-1 text-xs text-secondary">
            {personName && <User aria-hidden className="size-3 shrink-0" />}
            {personName && <span className="truncate">{personName}</span>}
            {branchName && <Store aria-hidden className="size-3 shrink-0" />}
            {branchName && <span className="truncate">{branchName}</span>}
          </span>
        )}
      </span>
      {discount && <DiscountTag item={item} discount={discount} />}
      <QuantityField
        name={item.name}
        quantity={item.quantity}
        disabled={disabled || isSingle(item)}
        onChange={(quantity) => onQuantityChange(item.id, quantity)}
      />
      <span className="flex min-w-19 shrink-0 flex-col items-end tabular-nums">
        <span className="leading-4 font-medium">{cartMoney(item.total)}</span>
        <span className="text-xs text-secondary">{cartMoney(item.price)} c/u</span>
      </span>
    </li>
  );
});

interface QuantityFieldProps {
  name: string;
  quantity: number;
  disabled: boolean;
  onChange: (quantity: number) => void;
}

/**
 * Turns any text into a whole quantity of at least 1: "3" gives 3, "2.7" gives 2, an emptied field
 * gives NaN and so 1, "0" gives 1 and "-4" gives 1.
 */
const quantityOf = (text: string) => Math.max(1, Number.parseInt(text, 10) || 1);

/** Also follows the cart, which counts up under whoever is in the field. */
function QuantityField({ name, quantity, disabled, onChange }: QuantityFieldProps) {
  // The comparison says whether the typed text still stands for the cart's quantity. An emptied
  // field reads as 1 and agrees with a cart at 1; once a scan raises the cart to 2, it no longer
  // does.
  const { field, typed, setTyped, forgetOnLeaving } = useTypedNumber(quantity, (text) => quantityOf(text) === quantity);
  return (
    <Input
      ref={field}
      type="number"
      data-no-codes
      min={1}
      aria-label={`Cantidad de ${name}`}
      disabled={disabled}
      value={typed ?? quantity}
      onBlur={forgetOnLeaving}
      // The number is entered: what is scanned next is no part of it.
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
      onChange={({ target }) => {
        // The raw text is kept beside the parsed number, so a field emptied for retyping can stay
        // blank while the cart already holds 1.
        setTyped(target.value);
        onChange(quantityOf(target.value));
      }}
      className="h-7 w-12 shrink-0 px-1 text-center tabular-nums"
    />
  );
}

/**
 * An eligible line shows the discount's name with its value, for example 10 as "10%" for a
 * percentage and as money otherwise. Another line shows the reason why it is left out.
 */
function DiscountTag({ item, discount }: { item: CartItem; discount: CartDiscount }) {
  const eligibility = isLineEligibleFor(discountLineOf(item), discount);
  const { name, discountType, value } = discount;
  const text = eligibility.eligible
    ? `${name} (${discountType === 'PERCENTAGE' ? `${value}%` : cartMoney(value)})`
    : eligibility.reason;
  // Only an ineligible line without a reason gets here with no text, since the eligible text has
  // at least its brackets.
  if (!text) return null;
  const Icon = eligibility.eligible ? Tag : CircleSlash;
  return (
    <Hint text={text}>
      <span role="img" aria-label={text} className={eligibility.eligible ? 'text-success' : 'text-secondary'}>
        <Icon aria-hidden className="size-3.5" />
      </span>
    </Hint>
  );
}
