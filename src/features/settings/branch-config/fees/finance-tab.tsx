/** What the branch charges to join and to visit, and the commissions of its cards and top-ups. */
import { addCents, fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { MAX_CARD_COMMISSION_RATE, MAX_VISIT_CREDITS } from '@/common/rules/settings/branch-limits';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { CardPair, Inset, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { SaveButton } from '@/features/settings/layout/public/settings-form';
import { useDefaultTaxRate, useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import { parseTopupCommissionRate } from './fee-fields';
import { FeeTab } from './fee-tab';
import type { FeeForm } from './use-fee-form';

/**
 * The value arrives as finished text, since `children` is typed as a string: rounding and the unit
 * are the caller's job. Digits of equal width keep the figures stacked in one `Inset` aligned.
 */
const Figure = ({ name, children }: { name: string; children: string }) => (
  <p className="flex justify-between gap-3 text-secondary">
    {name} <strong className="font-semibold text-main tabular-nums">{children}</strong>
  </p>
);

/**
 * Holds no state of its own. Every input is bound through `form.amount` or `form.text`, and the
 * figures are worked out again at each render from what is typed, so they move before anything is
 * saved. `branchId` serves only the two tax hooks, while the form is already tied to a branch, so
 * both must belong to the same one.
 */
export function FinanceTab({ form, branchId }: { form: FeeForm; branchId: string }) {
  const { inscriptionAmount, annualMaintenanceAmount, cardCommissionRate, topupCommissionRate } = form.fields;
  const showsVat = useDesglosaImpuestos(branchId);
  // A fraction, not a percentage, because it is used as `1 + vatRate`. With 0.16 and a base of
  // 3.55 the card shows "3.55%" and "4.118%": the product needs the third decimal that the base,
  // typed in steps of 0.01, does without.
  const vatRate = useDefaultTaxRate(branchId);
  // The field holds text, and an empty one parses to NaN. The fallback shows "0.00%" in its place.
  // This number is for display only: a save parses the typed text by itself.
  const cardRate = Number.parseFloat(cardCommissionRate) || 0;
  // An amount left empty counts as 0 in this sum but stays null in the form. The sum is made in
  // cents and converted once at the end: 50000 and 25050 give 75050, shown as 750.50.
  const entryTotal = fromCents(addCents(inscriptionAmount ?? 0, annualMaintenanceAmount ?? 0));
  // The top-up rate is parsed at each render just for its error, which therefore appears while
  // typing. That input is plain text with a decimal keyboard, so the browser holds it to no range,
  // unlike the number inputs with `min` and `max`.
  return (
    <FeeTab form={form} title="Configuración Financiera" intro="Configura cuotas, precios y comisiones de la sucursal.">
      <CardPair>
        <SettingsCard title="Cuotas de Entrada">
          <div className="grid grid-cols-2 gap-x-4">
            <Field label="Inscripción">
              <MoneyInput {...form.amount('inscriptionAmount')} />
            </Field>
            <Field label="Mantenimiento Anual">
              <MoneyInput {...form.amount('annualMaintenanceAmount')} />
            </Field>
            <Inset className="col-span-2">
              <Figure name="Total entrada:">{formatMoney(entryTotal)}</Figure>
            </Inset>
          </div>
        </SettingsCard>
        <SettingsCard title="Pase del Día">
          <div className="grid grid-cols-2 gap-x-4">
            <Field label="Precio por visita">
              <MoneyInput {...form.amount('visitPrice')} />
            </Field>
            <Field label="Entradas por compra" hint="Ej: 2 para promo 2x1">
              <Input type="number" min={1} max={MAX_VISIT_CREDITS} {...form.text('visitCreditsPerPurchase')} />
            </Field>
          </div>
        </SettingsCard>
        <SettingsCard title="Comisión TPV">
          <div className="grid grid-cols-2 items-start gap-x-4">
            <Field label="Tasa base" hint={showsVat && 'IVA se calcula automáticamente'}>
              <div className="flex items-center gap-2">
                <Input
                  type="number"
                  min={0}
                  max={MAX_CARD_COMMISSION_RATE}
                  step={0.01}
                  {...form.text('cardCommissionRate')}
                />
                <span className="text-secondary">%</span>
              </div>
            </Field>
            <Inset>
              <Figure name={showsVat ? 'Base:' : 'Comisión:'}>{`${cardRate.toFixed(2)}%`}</Figure>
              {showsVat && <Figure name="+IVA:">{`${(cardRate * (1 + vatRate)).toFixed(3)}%`}</Figure>}
            </Inset>
          </div>
        </SettingsCard>
        <SettingsCard title="Recargas celulares">
          <Field
            label="Comisión por recargas (%)"
            hint="El porcentaje que te queda de cada recarga que cobras en caja. Déjalo vacío si esta sucursal no vende recargas."
            error={parseTopupCommissionRate(topupCommissionRate).error}
          >
            <Input inputMode="decimal" placeholder="Sin configurar" {...form.text('topupCommissionRate')} />
          </Field>
        </SettingsCard>
      </CardPair>
      <SaveButton isLoading={form.isSaving}>Guardar Configuración Financiera</SaveButton>
    </FeeTab>
  );
}
