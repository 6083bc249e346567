/** The fields of one tier, and what is to be said about them. */
import { CircleAlert, Info, Trash2, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { centsOrNull, type Pesos, pesosOrNull, subtractCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput, type MoneyInputProps } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import type { BenefitType } from '../agreement-texts';
import { tierDiscountPerMember } from './simulate-tiers';
import type { CoveredPlan, TierDraftRow } from './tier-draft';
import type { TierIssue } from './validate-tiers';

/**
 * The row keeps no copy of these: what is typed goes up through `onChange` and comes back in
 * `row`.
 */
interface TierRowProps {
  row: TierDraftRow;
  /** From 1 on. */
  number: number;
  /**
   * Null while the minimum is empty or below 1; the line is then left out.
   */
  caption: string | null;
  /**
   * Those of this row alone; the editor shows the ones of the whole draft below the list.
   */
  issues: readonly TierIssue[];
  benefitType: BenefitType;
  plans: readonly CoveredPlan[];
  disabled: boolean;
  /**
   * Takes only the fields that change; the editor lays them over the row, so the others stay as
   * they are.
   */
  onChange: (changes: Partial<TierDraftRow>) => void;
  /**
   * Undefined hides the button. The editor leaves it out for the only row, so that the last tier
   * can't be removed.
   */
  onRemove: (() => void) | undefined;
}

/**
 * The benefit type decides which fields appear: percentage and cap, or one price per plan. Values
 * of the other type stay in the draft unseen until `tierInputsOf` clears them on saving.
 * `disabled` sits on the fieldset, which passes it to every control inside.
 */
export function TierRow({
  row,
  number,
  caption,
  issues,
  benefitType,
  plans,
  disabled,
  onChange,
  onRemove,
}: TierRowProps) {
  // Warnings and notes leave the border as it is, since they don't keep the draft from being
  // saved.
  const hasError = issues.some(({ severity }) => severity === 'error');
  return (
    <fieldset
      aria-label={`Tramo ${number}`}
      disabled={disabled}
      className={mergeClassNames(
        'flex min-w-0 flex-col gap-2 rounded-control border p-3',
        hasError ? 'border-danger' : 'border-line',
      )}
    >
      <div className="flex flex-wrap items-end gap-3">
        <Labeled label="Desde" className="w-24">
          <NumberInput min={1} value={row.minMembers} onChange={(minMembers) => onChange({ minMembers })} />
        </Labeled>
        <Labeled label="Etiqueta" className="min-w-28 flex-1">
          <Input placeholder="Bronce" value={row.label} onChange={({ target }) => onChange({ label: target.value })} />
        </Labeled>
        {benefitType === 'PERCENTAGE' && (
          <>
            <Labeled label="%" className="w-24">
              <NumberInput
                min={0}
                max={100}
                step={0.01}
                value={row.percentage}
                onChange={(percentage) => onChange({ percentage })}
              />
            </Labeled>
            <Labeled label="Tope $ (opc.)" className="w-32">
              <PesosInput
                signed
                placeholder="Sin tope"
                value={row.maxDiscountAmount}
                onChange={(maxDiscountAmount) => onChange({ maxDiscountAmount })}
              />
            </Labeled>
          </>
        )}
        {onRemove && (
          <Button
            variant="neutral"
            text
            aria-label="Quitar tramo"
            title="Quitar tramo"
            className="size-10 p-0"
            icon={<Trash2 aria-hidden />}
            onClick={onFirstClick(onRemove)}
          />
        )}
      </div>
      {caption && <p className="text-xs text-secondary">{caption}</p>}
      {benefitType === 'FIXED_PRICE' && <FixedPrices row={row} plans={plans} onChange={onChange} />}
      <TierIssues issues={issues} />
    </fieldset>
  );
}

/** Unlike `Field` it keeps no line for an error: a tier's issues stand under its whole row. */
const Labeled = ({ label, className, children }: { label: string; className: string; children: ReactNode }) => (
  <label className={mergeClassNames('flex flex-col gap-1', className)}>
    <span className="text-sm font-medium">{label}</span>
    {children}
  </label>
);

/**
 * Replaces the two props that `MoneyInput` handles in cents with the same two in pesos.
 */
interface PesosInputProps extends Omit<MoneyInputProps, 'value' | 'onChange'> {
  value: Pesos | null;
  onChange: (amount: Pesos | null) => void;
}

/**
 * The draft holds pesos and the field works in cents, so 450.5 goes in as 45050 and comes back as
 * 450.5. Null passes both ways as the empty field.
 */
const PesosInput = ({ value, onChange, ...rest }: PesosInputProps) => (
  <MoneyInput {...rest} value={centsOrNull(value)} onChange={(cents) => onChange(pesosOrNull(cents))} />
);

/**
 * Lists only the active plans that the agreement covers. Prices stored for other plans aren't
 * shown, but they stay in `fixedPrices` when a listed one changes.
 */
function FixedPrices({ row, plans, onChange }: Pick<TierRowProps, 'row' | 'plans' | 'onChange'>) {
  function setPrice(planId: string, price: Pesos | null) {
    // Copies the other prices without touching the row. A cleared price loses its key instead of
    // staying as null, because the check counts the entries and `Equivalent` looks for undefined:
    // clearing a in { a: 450, b: 900 } leaves { b: 900 }.
    const { [planId]: _, ...others } = row.fixedPrices;
    // Only null removes a price. A typed 0 is kept, as it makes the plan free.
    onChange({ fixedPrices: price === null ? others : { ...others, [planId]: price } });
  }
  return (
    <div className="flex flex-col gap-1 border-t border-line pt-2">
      <p className="text-sm font-medium">Precio de convenio por plan</p>
      {plans.length === 0 && <p className="text-sm text-secondary">No hay planes activos que este convenio cubra.</p>}
      {plans.map((plan) => (
        <div key={plan.id} className="flex flex-wrap items-center gap-x-3">
          <span title={plan.name} className="min-w-24 flex-1 truncate">
            {plan.name}
          </span>
          <span className="w-20 text-right text-secondary tabular-nums">{formatMoney(plan.price)}</span>
          <PesosInput
            aria-label={`Precio de convenio de ${plan.name}`}
            placeholder="Convenio"
            className="h-8 w-28"
            value={row.fixedPrices[plan.id] ?? null}
            onChange={(price) => setPrice(plan.id, price)}
          />
          <span className="w-32 text-xs text-secondary">
            <Equivalent row={row} plan={plan} />
          </span>
        </div>
      ))}
    </div>
  );
}

/**
 * Uses the same discount as the simulation instead of subtracting the prices, so both show the
 * same benefit.
 */
function Equivalent({ row, plan }: { row: TierDraftRow; plan: CoveredPlan }) {
  const price = row.fixedPrices[plan.id];
  // The list price is the divisor below, so a plan that costs nothing has no percentage.
  if (price === undefined || plan.price <= 0) return null;
  // Keeps one decimal: 480 on a list price of 549.90 gives 69.90 off, 127.1 per thousand, rounded
  // to 127 and shown as 12.7%.
  const percent = Math.round((tierDiscountPerMember(row, 'FIXED_PRICE', plan) / plan.price) * 1000) / 10;
  // Covers a price at or above the list, which gives no discount, and a discount too small for one
  // decimal.
  if (percent <= 0) return null;
  // A cap remains from when the agreement gave a percentage.
  const cap = toCents(row.maxDiscountAmount ?? 0);
  // A cap of 0 or none limits nothing. With a list price of 500 and an agreed 400, a cap of 50
  // shows the notice, as 10000 cents exceed 5000; a cap of 100 doesn't, because it takes nothing
  // away.
  const isCapped = cap > 0 && subtractCents(toCents(plan.price), toCents(price)) > cap;
  return (
    <>
      equivale a {percent}%
      {isCapped && <span className="block text-warning">acotado por un tope heredado · se quita al guardar</span>}
    </>
  );
}

/**
 * Needs an entry for each severity that `validateTiers` can give, because `TierIssues` unpacks the
 * pair without a fallback.
 */
const SEVERITY_LOOKS = {
  error: [CircleAlert, 'text-danger'],
  warning: [TriangleAlert, 'text-warning'],
  info: [Info, 'text-secondary'],
} as const;

/**
 * Serves a single row and the whole draft alike. The container is rendered even without issues,
 * and `empty:hidden` then keeps it from taking up a gap.
 */
export const TierIssues = ({ issues }: { issues: readonly TierIssue[] }) => (
  <div aria-live="polite" className="flex flex-col gap-1 empty:hidden">
    {issues.map(({ severity, message }, index) => {
      const [Icon, tone] = SEVERITY_LOOKS[severity];
      return (
        <p key={index} className={mergeClassNames('flex items-start gap-1.5 text-xs', tone)}>
          <Icon aria-hidden className="mt-0.5 size-3 shrink-0" />
          {message}
        </p>
      );
    })}
  </div>
);
