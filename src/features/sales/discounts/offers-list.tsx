/** The discounts that the cart may take, the best first. */
import { memo, useState } from 'react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { appliesToSummary } from '@/common/rules/sales/discount-rules';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { amountText, valueText } from './discount-texts';
import type { DiscountedSale } from './discounted-sale';
import { checkOffer } from './server-checks';
import { useCheckedApply } from './use-checked-apply';

interface DiscountOffersListProps {
  sale: DiscountedSale;
  /**
   * Must arrive sorted, the best first: nothing is sorted here, and the card at index 0 gets the
   * badge.
   */
  offers: readonly CartDiscount[];
  onApply: (discount: CartDiscount) => void;
}

export function DiscountOffersList({ sale, offers, onApply }: DiscountOffersListProps) {
  // One id for the whole list, so at most one card is open, and it stays open when a new amount
  // moves it to another place.
  const [openId, setOpenId] = useState<string | null>(null);
  const { apply, checking, refusal, clearRefusal } = useCheckedApply(
    sale,
    onApply,
    () => 'Error al validar el descuento',
  );
  // Takes an id and finds the offer at the click, so what is checked is the offer as presently
  // priced, and the buttons need no new prop when amounts change. The `!` relies on the id coming
  // from a card of this same list.
  const applyOfferedDiscount = useStableCallback((id: string) => {
    const offer = offers.find((listed) => listed.id === id)!;
    void apply(id, () => checkOffer(offer, sale));
  });
  // A refusal outranks the cashier's own choice, because the error shows only in an open card.
  // With A opened and B refused, B is shown; pressing A then clears the refusal and shows A.
  const shownId = refusal?.of ?? openId;
  const toggle = useStableCallback((id: string) => {
    // Compared with the card that is shown and not with `openId`: a card that a refusal opened
    // must close at the first press. Compared with `openId`, it would be stored as open and stay
    // so after the refusal is cleared.
    setOpenId(id === shownId ? null : id);
    clearRefusal();
  });
  // Stands after the hooks, which must run in the same order at each render, even with no offers.
  if (offers.length === 0) return null;
  return (
    <section className="flex flex-col gap-1">
      <div className="flex justify-between text-xs text-secondary">
        <h4 className="font-medium">Descuentos disponibles</h4>
        <p>{countOf(offers.length, 'opción', 'opciones')}</p>
      </div>
      <ul aria-label="Descuentos disponibles" className="flex flex-col gap-1">
        {offers.map((offer, at) => (
          <OfferCard
            key={offer.id}
            offer={offer}
            isBest={at === 0}
            isOpen={offer.id === shownId}
            isChecking={offer.id === checking}
            error={offer.id === refusal?.of ? refusal.text : undefined}
            disabled={sale.disabled}
            onToggle={toggle}
            onApply={applyOfferedDiscount}
          />
        ))}
      </ul>
    </section>
  );
}

interface OfferCardProps {
  offer: CartDiscount;
  isBest: boolean;
  isOpen: boolean;
  isChecking: boolean;
  /**
   * Set for the refused card alone, which the list also keeps open, so the message is seen.
   */
  error: string | undefined;
  disabled: boolean;
  /**
   * Both callbacks take the card's id, so one function serves the whole list. A closure made for
   * each card would be new at each render and defeat `memo`.
   */
  onToggle: (id: string) => void;
  onApply: (id: string) => void;
}

/**
 * Opening a card changes `isOpen` for two cards at most, the one that closes and the one that
 * opens; `memo` spares the others that render.
 */
const OfferCard = memo(function OfferCard(props: OfferCardProps) {
  const { offer, isBest, isOpen, isChecking, error, disabled, onToggle, onApply } = props;
  return (
    // Cards that are scrolled out of view aren't laid out: a change of the cart changes the amount of every one.
    <li
      data-best={isBest || undefined}
      className="rounded-control border border-line px-2 py-1 [contain-intrinsic-size:auto_2.25rem] [content-visibility:auto] data-best:border-accent"
    >
      <div className="flex items-center gap-2">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => onToggle(offer.id)}
          className="min-w-0 flex-1 rounded-sm text-left"
        >
          <span className="flex justify-between gap-2 py-0.5 leading-4 font-medium">
            <span className="wrap-anywhere">{offer.name}</span>
            <span className="shrink-0 text-success tabular-nums">{amountText(offer)}</span>
          </span>
          <span className="flex items-center gap-1.5 text-xs text-secondary">
            {valueText(offer)} de descuento
            {isBest && <Badge color="blue">Mejor opción</Badge>}
          </span>
        </button>
        <ApplyButton id={offer.id} name={offer.name} isChecking={isChecking} disabled={disabled} onApply={onApply} />
      </div>
      {isOpen && (
        <div className="flex flex-col gap-0.5 py-1 text-xs text-secondary">
          <ErrorLine>{error}</ErrorLine>
          <p>Aplica a: {appliesToSummary(offer)}</p>
          {offer.description && <p>{offer.description}</p>}
        </div>
      )}
    </li>
  );
});

/**
 * Plain values instead of the whole offer: repricing may make a new offer object, which `memo`
 * would take for a change.
 */
type ApplyButtonProps = Pick<CartDiscount, 'id' | 'name'> & Pick<OfferCardProps, 'isChecking' | 'disabled' | 'onApply'>;

/** Memoized: the costliest part of a card to render, and the amount doesn't change it. */
const ApplyButton = memo(function ApplyButton({ id, name, isChecking, disabled, onApply }: ApplyButtonProps) {
  // The buttons all read "Aplicar"; the description tells a screen reader which discount each one
  // applies.
  return (
    <Button
      size="small"
      outline
      aria-description={name}
      isLoading={isChecking}
      disabled={disabled}
      onClick={() => onApply(id)}
    >
      Aplicar
    </Button>
  );
});
