/** A day that was paid already and is worth more by now: paid with this wage, with a later one, or never. */
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import type { AdjustmentChoice, DayAdjustmentCandidate } from '@/common/rules/payroll/day-adjustments';
import { formatMinutesAsHours, formatShortDate } from '@/common/rules/payroll/wage-rules';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';

interface AdjustmentCandidateItemProps {
  candidate: DayAdjustmentCandidate;
  choice: AdjustmentChoice;
  /**
   * The checkbox sends 'pagar' or 'despues', the radio buttons 'despues' or 'nunca'.
   */
  onChoice: (choice: AdjustmentChoice) => void;
  disabled: boolean;
}

/**
 * Holds no state of its own: the checkbox and the radio buttons are two views of the one choice,
 * so the parent must hand back what onChoice reports. Ticking the box hides the radio buttons.
 * Unticking it gives 'despues' even on the last deadline, where that option is disabled; the group
 * then shows nothing selected, so that the user has to pick 'nunca' or tick the box again.
 */
export function AdjustmentCandidateItem({ candidate, choice, onChoice, disabled }: AdjustmentCandidateItemProps) {
  const { entrada, autoCerrado, vence, ultimoPlazo } = candidate;
  const { d, m_from, m_to, c_from, c_to } = entrada;
  const day = formatShortDate(d);
  // Only the difference is shown, as the earlier amount was paid already. The subtraction is done
  // in whole cents before converting: from 30000 to 34550 leaves 4550 cents, shown as 45.50 with a
  // plus. The sign is fixed text, so it relies on c_to being the larger.
  const amount = `+${formatMoney(fromCents(c_to - c_from))}`;
  return (
    <div>
      <LabeledCheckbox
        disabled={disabled}
        checked={choice === 'pagar'}
        onCheckedChange={(checked) => onChoice(checked ? 'pagar' : 'despues')}
        label={
          <>
            {day}: {formatMinutesAsHours(m_from)} → {formatMinutesAsHours(m_to)}
            {autoCerrado && ', horas estimadas por el cierre automático'} (
            {choice === 'nunca' ? (
              <>
                <s>{amount}</s> no se paga
              </>
            ) : (
              amount
            )}
            )
          </>
        }
      />
      {choice !== 'pagar' && (
        <RadioGroup
          aria-label={`Qué pasa con el ${day}`}
          disabled={disabled}
          value={choice === 'nunca' ? 'nunca' : ultimoPlazo ? '' : 'despues'}
          onValueChange={(value) => onChoice(value as AdjustmentChoice)}
          className="gap-1 pb-1.5 pl-6 text-sm"
        >
          <RadioItem
            value="despues"
            disabled={ultimoPlazo}
            description={
              ultimoPlazo ? (
                <span className="text-warning">Último plazo: págalo o descártalo con motivo</span>
              ) : (
                `Sale en los pagos hasta el ${formatShortDate(vence)}`
              )
            }
          >
            Que salga en el siguiente pago
          </RadioItem>
          <RadioItem value="nunca">No pagarlo nunca (acuerdo fuera)</RadioItem>
        </RadioGroup>
      )}
    </div>
  );
}
