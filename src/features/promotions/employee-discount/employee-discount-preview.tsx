/** The employee discount as it stands in the form, on an example purchase. Its cap and minimum don't enter the example. */
import { useWatch } from 'react-hook-form';
import { fromCents, multiplyCents, subtractCents, toCents } from '@/common/money/cents';
import { APPLIES_TO_FLAGS } from '@/common/rules/sales/discount-rules';
import { Badge } from '@/common/ui/display/badge';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { APPLIES_TO_FORM_LABELS } from '@/features/promotions/coupons/public/applies-to-grid';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { EMPLOYEE_DISCOUNT_NAME, type EmployeeDiscountForm } from './employee-discount-form';

/**
 * The subtotal below is written out as text, so it has to change together with this amount.
 */
const EXAMPLE = toCents(1000);

/**
 * Takes just the form's control and subscribes to the values itself, so the example follows each
 * edit before anything is saved.
 */
export function EmployeeDiscountPreview({ form: { control } }: { form: ZodForm<EmployeeDiscountForm> }) {
  const values = useWatch({ control, compute: (all: EmployeeDiscountForm) => all });
  const { discountPercentage, minPurchaseAmount, maxDiscountAmount, isActive, appliesTo } = values;
  // At 12.5% the factor is 0.125: $1,000 gives a discount of $125.00 and a total of $875.00. The
  // total is taken from the computed discount rather than from its own percentage, so the two
  // amounts add up to the subtotal.
  const discount = multiplyCents(EXAMPLE, discountPercentage / 100);
  // The keys are the visible labels as well as the React keys, and their order here is the order
  // of the columns.
  const example = {
    Subtotal: '$1,000.00',
    Descuento: `-$${fromCents(discount).toFixed(2)}`,
    Total: `$${fromCents(subtractCents(EXAMPLE, discount)).toFixed(2)}`,
  };
  // A cleared name falls back to the default one, so the heading is not blank. The minimum and the
  // cap get a badge when they are not null, and a flag that is off renders nothing.
  return (
    <SettingsCard title="Vista Previa" description="Así se verá el descuento aplicado">
      <div className="flex items-start justify-between gap-4">
        <div className="min-w-0 wrap-anywhere">
          <p className="font-medium">{values.name || EMPLOYEE_DISCOUNT_NAME}</p>
          <p className="text-sm text-secondary">{values.description}</p>
        </div>
        <p className="shrink-0 text-right text-xs text-secondary">
          <span className="block font-display text-2xl font-semibold text-main tabular-nums">
            {discountPercentage}%
          </span>
          de descuento
        </p>
      </div>
      <p className="text-sm text-secondary">Ejemplo de aplicación:</p>
      <dl className="grid grid-cols-3 gap-2">
        {Object.entries(example).map(([name, amount]) => (
          <div key={name} className="min-w-0 rounded-control bg-recessed px-3 py-2">
            <dt className="text-xs text-secondary">{name}</dt>
            <dd className="truncate font-semibold tabular-nums">{amount}</dd>
          </div>
        ))}
      </dl>
      <div className="mt-2 flex flex-wrap gap-1.5">
        <Badge color={isActive ? 'green' : 'red'}>{isActive ? 'Activo' : 'Inactivo'}</Badge>
        {minPurchaseAmount !== null && <Badge outline>Compra mín: ${fromCents(minPurchaseAmount)}</Badge>}
        {maxDiscountAmount !== null && <Badge outline>Descuento máx: ${fromCents(maxDiscountAmount)}</Badge>}
        {APPLIES_TO_FLAGS.map((flag) => appliesTo[flag] && <Badge key={flag}>{APPLIES_TO_FORM_LABELS[flag]}</Badge>)}
      </div>
    </SettingsCard>
  );
}
