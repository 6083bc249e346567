/** The discount of the sale, and the lines that it leaves out. */
import { X } from 'lucide-react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { appliesToSummary, type DiscountCartLine, splitEligibleLines } from '@/common/rules/sales/discount-rules';
import { countOf } from '@/common/text/counts';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { amountText, kindText, valueText } from './discount-texts';

interface AppliedDiscountCardProps {
  discount: CartDiscount;
  disabled: boolean;
  onClear: () => void;
}

/**
 * Lays out the same facts in two ways. A coupon is headed by its code, with its value in the badge
 * and its name below; any other discount is headed by its name, with kind, value and scope below.
 * The remove button only reports the click to onClear, so the owner of the discount has to take it
 * away.
 */
export function AppliedDiscountCard({ discount, disabled, onClear }: AppliedDiscountCardProps) {
  const isCoupon = discount.type === 'COUPON';
  return (
    <div className="rounded-control border border-success/40 py-1 pr-1 pl-2">
      <div className="flex items-center gap-1.5">
        <span className="leading-4 font-medium wrap-anywhere">{isCoupon ? discount.couponCode : discount.name}</span>
        <Badge color="green">{isCoupon ? valueText(discount) : 'Aplicado'}</Badge>
        <span className="ml-auto shrink-0 font-medium text-success tabular-nums">{amountText(discount)}</span>
        <IconButton
          label="Quitar descuento"
          icon={<X aria-hidden />}
          disabled={disabled}
          onClick={onClear}
          className="size-7 px-0"
        />
      </div>
      <div className="text-xs text-secondary">
        <p>{isCoupon ? discount.name : `${kindText(discount)} · ${valueText(discount)}`}</p>
        {!isCoupon && <p>Aplica a: {appliesToSummary(discount)}</p>}
      </div>
    </div>
  );
}

/**
 * One row of a description list, so it has to stand inside a dl. A long label is cut short while
 * the value keeps its full width.
 */
const Share = ({ label, value }: { label: string; value: string }) => (
  <div className="flex justify-between gap-2">
    <dt className="min-w-0 truncate">{label}</dt>
    <dd className="shrink-0 tabular-nums">{value}</dd>
  </div>
);

/**
 * Splits the lines by the rules of the discount and shows the count and subtotal of both groups,
 * then each excluded line with its reason. Eligible lines are not named one by one.
 */
export function EligibilityBreakdown({
  discount,
  lines,
}: {
  discount: CartDiscount;
  lines: readonly DiscountCartLine[];
}) {
  const split = splitEligibleLines(lines, discount);
  // Renders nothing when there is no split or when it leaves no line out, because a discount on
  // the whole cart needs no explanation.
  if (!split?.hasExcludedItems) return null;
  const { eligibleItems, eligibleSubtotal, excludedItems, excludedSubtotal } = split;
  return (
    <Accordion>
      <AccordionItem value="lines">
        <AccordionTrigger className="py-0.5 text-xs text-secondary">
          Qué productos reciben el descuento
        </AccordionTrigger>
        <AccordionContent className="pb-0 text-xs">
          <dl className="font-medium">
            <Share label={countOf(eligibleItems.length, 'elegible', 'elegibles')} value={cartMoney(eligibleSubtotal)} />
            <Share label={countOf(excludedItems.length, 'excluido', 'excluidos')} value={cartMoney(excludedSubtotal)} />
          </dl>
          <dl className="pl-2 text-secondary">
            {excludedItems.map(({ item, reason }) => (
              <Share key={item.productId} label={item.name} value={reason} />
            ))}
          </dl>
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
}
