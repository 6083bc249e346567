/** An amount that the cashier takes off by hand. */
import { Percent, X } from 'lucide-react';
import { type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type Cents, fromCents, sumMoney } from '@/common/money/cents';
import { type CartDiscount, manualDiscountCandidate } from '@/common/rules/discounts/cart-discount';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import type { DiscountedSale } from './discounted-sale';

interface ManualDiscountProps {
  sale: DiscountedSale;
  onApply: (discount: CartDiscount) => void;
}

/**
 * Shows either the button or the form. The form is mounted anew at each opening, so its reason and
 * amount start empty.
 */
export function ManualDiscount(props: ManualDiscountProps) {
  const [isOpen, setIsOpen] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);
  const close = () => {
    // The button is in the page only while the form is closed. Without `flushSync` React would
    // render after this handler, `opener.current` would still be null and the focus would be lost.
    flushSync(() => setIsOpen(false));
    opener.current?.focus();
  };
  if (isOpen) return <ManualDiscountForm {...props} onClose={close} />;
  return (
    <Button
      ref={opener}
      variant="neutral"
      size="small"
      outline
      icon={<Percent aria-hidden />}
      disabled={props.sale.disabled}
      onClick={() => setIsOpen(true)}
      className="border-dashed"
    >
      Descuento manual
    </Button>
  );
}

/** The form opens at the end of a list that scrolls. */
function showWhole(form: HTMLFormElement | null): void {
  // React calls this ref with the form when it is mounted and with null when it leaves. As a
  // module function it keeps its identity, so typing in the form doesn't run it again. "nearest"
  // scrolls no further than needed, and not at all when the form is in view.
  form?.scrollIntoView({ block: 'nearest' });
}

function ManualDiscountForm({ sale, onApply, onClose }: ManualDiscountProps & { onClose: () => void }) {
  const [reason, setReason] = useState('');
  // Null until there is an amount. Null and 0 both count as no amount: they disable the button and
  // make the submit handler do nothing.
  const [amount, setAmount] = useState<Cents | null>(null);
  const amountField = useRef<HTMLInputElement>(null);
  const closeOnEscape = ({ key }: KeyboardEvent) => key === 'Escape' && onClose();
  return (
    <form
      ref={showWhole}
      aria-label="Descuento manual"
      onSubmit={(event) => {
        event.preventDefault();
        // Summed at the submit and not at the opening, so lines that changed while the form was
        // open are counted as they are now.
        const subtotal = sumMoney(sale.lines.map((line) => line.subtotal));
        // The field holds cents and the candidate takes pesos: 5000 goes in as 50. A reason of
        // spaces only becomes an empty string.
        if (amount) onApply(manualDiscountCandidate(fromCents(amount), reason.trim(), subtotal));
      }}
      className="rounded-control border border-line px-2 pb-2"
    >
      <div className="flex items-center justify-between">
        <h4 className="text-sm font-medium">Descuento manual</h4>
        <IconButton
          label="Cancelar descuento manual"
          icon={<X aria-hidden />}
          onClick={onClose}
          className="-mr-1 size-7 px-0"
        />
      </div>
      <div className="-mb-3 grid grid-cols-[1fr_7rem] gap-2">
        <Field label="Motivo" mark="optional">
          <Input
            autoFocus
            placeholder="Ej: Cliente frecuente"
            value={reason}
            onChange={({ target }) => setReason(target.value)}
            onKeyDown={(event) => {
              closeOnEscape(event);
              if (event.key !== 'Enter') return;
              // Enter in a text field submits its form. Here it must only lead on to the amount,
              // or a second visit to the reason would apply the discount at once.
              event.preventDefault();
              amountField.current?.focus();
            }}
            className="h-8"
          />
        </Field>
        <Field label="Monto" mark="required">
          {/* A barcode scanned in here must not become an amount that makes the sale free. */}
          <MoneyInput
            ref={amountField}
            data-no-codes=""
            value={amount}
            onChange={setAmount}
            onKeyDown={closeOnEscape}
            className="h-8"
          />
        </Field>
      </div>
      <Button type="submit" size="small" outline disabled={sale.disabled || !amount} className="w-full">
        Aplicar descuento
      </Button>
    </form>
  );
}
