/** A product's price, cost and tax, with what of the price is tax. */
import { type ReactNode, useId } from 'react';
import { useController, useWatch } from 'react-hook-form';
import { useBranchName } from '@/common/gym-identity';
import { type Cents, fromCents, subtractCents, toCents } from '@/common/money/cents';
import { taxRateText } from '@/common/rules/sales/tax-regime';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { FormField } from '@/common/ui/forms/form';
import { InputAffix } from '@/common/ui/forms/sheet-form';
import { useDefaultTaxRate, useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import type { ProductFormControl } from './product-form-control';
import { precioSinImpuesto, type ProductTaxMode, resolverImpuestoDelProducto, tasaEfectiva } from './product-tax';

interface SeccionDePreciosProps {
  /** Prices and costs are in cents. */
  control: ProductFormControl;
  /**
   * Locks the inputs for the moment, such as during a save; it says nothing about permission.
   */
  isDisabled?: boolean;
  /** False shows only the choice of tax. */
  importes?: boolean;
  /**
   * Left out, it counts as false and the cost field isn't rendered.
   */
  ofreceCosto?: boolean;
  /** The viewer may change price and tax. */
  precioEditable: boolean;
}

/**
 * Shows price and cost first, then the choice of tax with the breakdown. In a branch that doesn't
 * itemise taxes, a notice replaces both the choice and the breakdown, while price and cost remain.
 */
export function SeccionDePrecios(props: SeccionDePreciosProps) {
  const { control, isDisabled = false, importes = true, ofreceCosto, precioEditable } = props;
  const { branchId } = useGymContext();
  const branchName = useBranchName();
  const showsTax = useDesglosaImpuestos(branchId);
  const editableHint = showsTax ? 'Lo que paga el cliente, con IVA incluido.' : 'Lo que paga el cliente.';
  // Without the permission the price is read-only and not disabled, so it can still be focused and
  // copied. The cost doesn't depend on that permission, just on `ofreceCosto`.
  return (
    <div className="flex flex-col gap-3">
      {importes && (
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FormField
            control={control}
            name="price"
            label="Precio de venta final"
            hint={precioEditable ? editableHint : 'Cambiar el precio pide el permiso «Editar producto».'}
          >
            {({ disabled, ...field }) => (
              <MoneyInput {...field} disabled={disabled || isDisabled} readOnly={!precioEditable} />
            )}
          </FormField>
          {ofreceCosto && (
            <FormField
              control={control}
              name="cost"
              label="Costo"
              hint="Lo que te cuesta comprarlo. Vacío si no lo sabes."
            >
              {({ disabled, ...field }) => <MoneyInput {...field} disabled={disabled || isDisabled} />}
            </FormField>
          )}
        </div>
      )}
      {showsTax ? (
        <>
          <TaxChoice control={control} isDisabled={isDisabled} isEditable={precioEditable} />
          {importes && <PriceBreakdown control={control} />}
        </>
      ) : (
        <Alert>
          <p>
            {branchName ? `Sucursal ${branchName}` : 'Esta sucursal'} no cobra impuestos, así que este producto tampoco.
          </p>
          <p>Cuando actives el impuesto en Sucursal → Impuestos, esta sección vuelve a aparecer.</p>
        </Alert>
      )}
    </div>
  );
}

interface CardsProps {
  control: ProductFormControl;
  name: string;
  title: string;
  /** The accessible name, when the title isn't enough. */
  label?: string;
  disabled: boolean;
  /** The chosen card, for values that have none of their own. */
  shown?: (value: string) => string;
  /**
   * Two cards are laid out in two columns, any other number in three.
   */
  cards: readonly { value: string; label: string; description: string }[];
}

/**
 * A group of radio cards bound to one form field. `shown` changes just which card looks chosen;
 * the form keeps its own value until the user picks a card, whose value is then stored as it is.
 */
function Cards({ control, name, title, label, disabled, shown = (value) => value, cards }: CardsProps) {
  const id = useId();
  // The value is turned into text below because radio values are strings. An unset field becomes
  // "null" or "undefined", which matches no card, so none looks chosen.
  const { value, onChange } = useController({ control, name }).field;
  // A `label` replaces the visible title as accessible name. Without one, the group points to the
  // title through the generated id.
  return (
    <div>
      <p id={id} className="mb-1 text-sm font-medium">
        {title}
      </p>
      <RadioGroup
        {...(label ? { 'aria-label': label } : { 'aria-labelledby': id })}
        value={shown(String(value))}
        onValueChange={onChange}
        disabled={disabled}
        className={cards.length === 2 ? 'grid gap-2 sm:grid-cols-2' : 'grid gap-2 sm:grid-cols-3'}
      >
        {cards.map((card) => (
          <RadioItem key={card.value} card value={card.value} description={card.description}>
            {card.label}
          </RadioItem>
        ))}
      </RadioGroup>
    </div>
  );
}

interface TaxChoiceProps {
  control: ProductFormControl;
  isDisabled: boolean;
  isEditable: boolean;
}

/**
 * Asks in steps: `CUSTOM` brings up the treatments, and the treatment `other` brings up the field
 * for the rate. Without the permission the cards stay visible but locked, with a note that says
 * why.
 */
function TaxChoice({ control, isDisabled, isEditable }: TaxChoiceProps) {
  // The control doesn't carry the types of these fields, so they are asserted here. Renaming one
  // in the form won't raise a type error at this line.
  const [taxMode, taxCustom] = useWatch({ control, name: ['taxMode', 'taxCustom'] }) as [string, string];
  const disabled = isDisabled || !isEditable;
  // The stored treatment `exempt` has no card of its own and is shown as `zero`; displaying it
  // doesn't rewrite it. The rate remains text while it is typed, so a half-finished entry such as
  // "12." isn't lost.
  return (
    <>
      <div>
        <Cards
          control={control}
          name="taxMode"
          title="Impuesto de este producto"
          disabled={disabled}
          cards={[
            {
              value: 'INHERIT',
              label: 'Igual que la sucursal',
              description: 'Recomendado. Cada sucursal le aplica su propio impuesto',
            },
            {
              value: 'CUSTOM',
              label: 'Tratamiento especial',
              description: 'Este artículo lleva siempre la misma tasa, en todas tus sucursales',
            },
          ]}
        />
        {!isEditable && (
          <p className="mt-1 text-xs text-secondary">Cambiar el impuesto pide el permiso «Editar producto».</p>
        )}
      </div>
      {taxMode === 'CUSTOM' && (
        <>
          <Cards
            control={control}
            name="taxCustom"
            title="¿Qué tratamiento?"
            label="Tratamiento fiscal del producto"
            disabled={disabled}
            shown={(value) => (value === 'exempt' ? 'zero' : value)}
            cards={[
              { value: 'zero', label: 'No cobra impuesto', description: 'Agua en garrafón, alimentos' },
              { value: 'border', label: '8 %', description: 'Frontera' },
              { value: 'other', label: 'Otra tasa', description: 'La que te dio tu contador' },
            ]}
          />
          {taxCustom === 'other' && (
            <FormField
              control={control}
              name="taxCustomRate"
              label="Tasa"
              hint="El porcentaje que te dio tu contador. Úsalo sólo si no es 16 %, 8 % ni 0 %."
            >
              {(field) => (
                <div className="relative w-36">
                  <Input
                    {...field}
                    value={field.value ?? ''}
                    // "12,5" means twelve and a half.
                    onChange={({ target }) => field.onChange(target.value.replace(',', '.'))}
                    disabled={field.disabled || disabled}
                    inputMode="decimal"
                    autoComplete="off"
                    placeholder="12.50"
                    className="pr-8 tabular-nums"
                  />
                  <InputAffix>%</InputAffix>
                </div>
              )}
            </FormField>
          )}
          <Alert kind="warning">
            <b>Esta tasa se aplica igual en todas tus sucursales.</b> Si lo que cambia es el <b>lugar</b> (por ejemplo
            la franja fronteriza), no lo pongas aquí: configúralo en Sucursal → Impuestos.
          </Alert>
        </>
      )}
    </>
  );
}

/**
 * Two decimals and no thousands separator: 123450 cents give "$1234.50".
 */
const amountText = (cents: Cents) => `$${fromCents(cents).toFixed(2)}`;

/**
 * Recalculates as price or tax are edited, before anything is saved. The price is what the
 * customer pays, so the tax is taken out of it and not added to it.
 */
function PriceBreakdown({ control }: { control: ProductFormControl }) {
  const { branchId } = useGymContext();
  const branchName = useBranchName();
  const branchRate = useDefaultTaxRate(branchId);
  const [price, taxMode, taxCustom, taxCustomRate] = useWatch({
    control,
    name: ['price', 'taxMode', 'taxCustom', 'taxCustomRate'],
  }) as [Cents | null, ProductTaxMode['taxMode'], ProductTaxMode['taxCustom'], ProductTaxMode['taxCustomRate']];
  // Null, zero and a value that isn't a number have nothing to break down, and neither has a
  // negative price.
  if (!price || !(price > 0)) return null;
  // The branch's rate goes in next to the product's own tax, because a product on `INHERIT` has no
  // rate of its own.
  const rate = tasaEfectiva(resolverImpuestoDelProducto(taxMode, taxCustom, taxCustomRate), branchRate);
  // The base is brought to whole cents and the tax line is the price minus that base, so the two
  // lines add up to the price exactly. At 16 %, a price of 11600 cents gives a base of 10000 and a
  // tax of 1600. Working out the tax on its own could leave them a cent apart.
  const base = toCents(precioSinImpuesto(fromCents(price), rate));
  // Names the branch only when the rate comes from it; a product with its own rate has the same
  // one everywhere.
  const origin = taxMode === 'INHERIT' && branchName ? ` · el de ${branchName}` : '';
  // With a rate of zero the tax line is left out, and base and final price follow each other
  // directly.
  return (
    <div className="rounded-control bg-recessed px-3.5 py-2.5 text-sm">
      <p className="mb-1 font-medium">Desglose del precio</p>
      <dl aria-label="Desglose del precio">
        <Line label="Precio base (sin impuesto)">{amountText(base)}</Line>
        {rate > 0 && <Line label={`IVA ${taxRateText(rate)}${origin}`}>{amountText(subtractCents(price, base))}</Line>}
        <Line label="Precio final" isTotal>
          {amountText(price)}
        </Line>
      </dl>
    </div>
  );
}

/**
 * The `div` keeps each term and its amount together, which HTML allows inside a `dl`. Digits of
 * equal width line the amounts up below one another.
 */
const Line = ({ label, isTotal, children }: { label: string; isTotal?: boolean; children: ReactNode }) => (
  <div className={isTotal ? 'flex justify-between gap-4 font-medium' : 'flex justify-between gap-4 text-secondary'}>
    <dt>{label}</dt>
    <dd className="text-main tabular-nums">{children}</dd>
  </div>
);
