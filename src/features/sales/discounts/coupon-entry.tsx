/** The box for a coupon's code. */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { Button } from '@/common/ui/controls/button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Input } from '@/common/ui/fields/input';
import { errorMessageOr } from '@main/bridge/envelope';
import type { DiscountedSale } from './discounted-sale';
import { checkCoupon } from './server-checks';
import { useCheckedApply } from './use-checked-apply';

interface CouponEntryProps {
  sale: DiscountedSale;
  onApply: (discount: CartDiscount) => void;
}

/**
 * The typed code lives here, and a check runs only on Enter or on the button. What becomes of it
 * comes back through `useCheckedApply`: `checking` locks the field and `refusal` marks it invalid
 * and fills the error line.
 */
export function CouponEntry({ sale, onApply }: CouponEntryProps) {
  const [code, setCode] = useState('');
  const { apply, checking, refusal, clearRefusal } = useCheckedApply(sale, onApply, (error) =>
    errorMessageOr(error, 'Error de validación'),
  );
  // A check is known by its code, which is a string, so null and not emptiness means that none is
  // running.
  const isChecking = checking !== null;
  // The code goes to the server check as it was typed: the `uppercase` class changes only how it
  // looks in the field. The promise is dropped because the outcome arrives through the hook's
  // state.
  const validate = () => void apply(code, () => checkCoupon(code, sale));
  return (
    <div className="flex items-start gap-1.5">
      <div className="min-w-0 flex-1">
        <Input
          aria-label="Código de cupón"
          placeholder="Código de cupón"
          autoComplete="off"
          spellCheck={false}
          value={code}
          aria-invalid={refusal !== null}
          disabled={sale.disabled || isChecking}
          onChange={({ target }) => {
            setCode(target.value);
            // A refusal speaks of the code that was sent, so the first edit takes it away.
            clearRefusal();
          }}
          onKeyDown={(event) => event.key === 'Enter' && validate()}
          className="h-8 uppercase placeholder:normal-case"
        />
        <ErrorLine className="mt-1">{refusal?.text}</ErrorLine>
      </div>
      <Button
        variant="neutral"
        size="small"
        aria-label="Validar cupón"
        icon={<Check aria-hidden />}
        isLoading={isChecking}
        disabled={sale.disabled || code.trim() === ''}
        onClick={validate}
      >
        Validar
      </Button>
    </div>
  );
}
