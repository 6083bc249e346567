/** Sets by hand the tier that was negotiated, whatever the count, with the reason for it. */
import { useEffect, useRef, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { toast } from '@/common/ui/feedback/toast';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { Form, FormField } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { tierName, tierRate } from '../agreement-texts';
import { HelpExample, HelpPopover } from '../help-popover';
import { useSetManualTier } from '../records/use-agreement-changes';
import { reportOutcome } from '../report-outcome';

/**
 * The parent passes the same props whether the button or the form is showing, and TierPinEditor
 * hands them on to PinForm unchanged.
 */
interface TierPinEditorProps {
  agreement: CorporateAgreement;
  tiers: readonly CorporateAgreementTier[];
  /**
   * Null means that no tier is pinned. It decides the text of the button, and the form then starts
   * on the automatic choice.
   */
  pinnedId: string | null;
}

/**
 * Stands for "no pin" in the select, which works with strings. It must never equal a tier id, and
 * save turns it into null before anything is written.
 */
const AUTOMATIC = 'automatic';
const REASON_REQUIRED = 'Escribe el motivo del tramo fijado a mano';

/**
 * The reason is trimmed before the rule looks at it, so three spaces count as no reason. With the
 * automatic choice an empty reason passes. The path puts the error on the reason field, not on the
 * form as a whole.
 */
const schema = z
  .object({ tierId: z.string(), reason: z.string().trim() })
  .refine(({ tierId, reason }) => tierId === AUTOMATIC || reason !== '', {
    path: ['reason'],
    message: REASON_REQUIRED,
  });

/**
 * Swaps a button for the form and back. Closing unmounts PinForm, so a choice that was cancelled
 * is forgotten and the next opening starts again from the props.
 */
export function TierPinEditor(props: TierPinEditorProps) {
  // 'untouched' and 'closed' draw the same button. They are kept apart so that the first render of
  // the page doesn't pull the focus here, while closing the form does.
  const [state, setState] = useState<'untouched' | 'open' | 'closed'>('untouched');
  const place = useRef<HTMLDivElement>(null);
  // The control that had the focus is gone each time.
  useEffect(() => {
    // Effects run after the new content is in the DOM, so the search finds the first button of
    // what is now shown. After closing, that is the button that opens the form.
    if (state !== 'untouched') place.current?.querySelector('button')?.focus();
  }, [state]);
  return (
    <div ref={place} className="mt-3">
      {state === 'open' ? (
        <PinForm {...props} onClose={() => setState('closed')} />
      ) : (
        <Button variant="neutral" size="small" onClick={() => setState('open')}>
          {props.pinnedId ? 'Cambiar tramo fijado' : 'Fijar tramo a mano'}
        </Button>
      )}
    </div>
  );
}

function PinForm({ agreement, tiers, pinnedId, onClose }: TierPinEditorProps & { onClose: () => void }) {
  // The toast can name the missing reason outright, because that is the one rule in the schema
  // beyond the types of the two fields.
  const form = useZodForm(
    schema,
    { tierId: pinnedId ?? AUTOMATIC, reason: agreement.manualTierReason ?? '' },
    { onInvalid: () => toast.error(REASON_REQUIRED) },
  );
  // Watched, so that the reason field comes and goes as soon as another tier is chosen. The same
  // flag tells save what to write.
  const isManual = useWatch({ control: form.control, name: 'tierId' }) !== AUTOMATIC;
  const pin = useSetManualTier();

  const save = ({ tierId, reason }: z.output<typeof schema>) =>
    reportOutcome(async () => {
      // Going back to automatic clears both columns. A reason left over from an earlier pin is
      // still in the hidden field, so it must be replaced by null here or it would outlive its
      // tier.
      await pin.mutateAsync({ id: agreement.id, tierId: isManual ? tierId : null, reason: isManual ? reason : null });
      return isManual ? 'Tramo fijado manualmente' : 'Tramo de nuevo automático';
    });

  // A tier without a rate text loses the separator too. If tierName gives "Oro" and minMembers is
  // 30, the option starts "Oro (desde 30)", and " · " follows only when there is a rate.
  const optionText = (tier: CorporateAgreementTier) =>
    [`${tierName(tier)} (desde ${tier.minMembers})`, tierRate(tier, agreement.benefitType)].filter(Boolean).join(' · ');

  return (
    <Form form={form} onSubmit={save} onSaved={onClose} className="border-t border-line pt-3">
      <FormField control={form.control} name="tierId" label="Tramo">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange}>
            <SelectItem value={AUTOMATIC}>Automático por conteo</SelectItem>
            {tiers.map((tier) => (
              <SelectItem key={tier.id} value={tier.id}>
                {optionText(tier)}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {isManual && (
        <FormField
          control={form.control}
          name="reason"
          label="Motivo *"
          hint="El tramo manual REEMPLAZA al automático, en los dos sentidos."
        >
          {(field) => <Textarea {...field} rows={2} placeholder="Por qué se negoció este tramo" />}
        </FormField>
      )}
      <div className="mt-1 flex items-center gap-2">
        <PinHelp />
        <CancelButton size="small" className="ml-auto" disabled={form.isBusy} onClick={onClose} />
        <Button type="submit" size="small" isLoading={form.isBusy}>
          Guardar
        </Button>
      </div>
    </Form>
  );
}

/**
 * The names and numbers in the example are fixed text. They aren't read from the agreement on
 * screen, so they may differ from its own tiers.
 */
const PinHelp = () => (
  <HelpPopover title="Fijar el tramo a mano">
    <p>Sustituye al tramo que da el conteo, por encima o por debajo.</p>
    <HelpExample>
      con 6 acreditados el automático da Bronce (10%). Si la empresa firmó por 30, fijas Oro y el POS cobra al 20% desde
      hoy.
    </HelpExample>
    <p>Lo ya cobrado no cambia. El motivo es la única explicación que quedará dentro de seis meses.</p>
  </HelpPopover>
);
