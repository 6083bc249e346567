/** Why a song doesn't enter the round, or leaves it: the member is told. */
import {
  JUKEBOX_REJECT_REASON_OPTIONS,
  type JukeboxRejectReason,
  REVIEW_NOTE_MAX_LENGTH,
  validateReviewDecision,
} from '@/common/rules/jukebox/review-rules';
import { Field } from '@/common/ui/fields/field';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { Textarea } from '@/common/ui/fields/textarea';

/**
 * The draft of a rejection. The review panel holds it, not the picker, so it goes when the panel
 * closes or another song is selected.
 */
export interface RejectReason {
  /**
   * Null until an option is chosen: until then the tab sends no rejection.
   */
  reason: JukeboxRejectReason | null;
  note: string;
}

export const EMPTY_REASON: RejectReason = { reason: null, note: '' };

/**
 * Asks the shared review rules, where null means no objection. With «Otro» and an empty note the
 * send button stays off; the note "ara" turns it on.
 */
export const isReasonComplete = (value: RejectReason): boolean =>
  validateReviewDecision({ decision: 'reject', ...value }) === null;

interface RejectReasonPickerProps {
  titulo: string;
  value: RejectReason;
  onChange: (value: RejectReason) => void;
  disabled?: boolean;
}

/**
 * Keeps no state: each change hands the parent a new object spread from `value`, so another reason
 * keeps the note already written, and typing keeps the reason. `EMPTY_REASON` is shared and must
 * never be changed in place.
 */
export function RejectReasonPicker({ titulo, value, onChange, disabled = false }: RejectReasonPickerProps) {
  // Changes the label and the placeholder only. That the note is required is decided by
  // `isReasonComplete`.
  const isOther = value.reason === 'other';
  return (
    <div className="flex flex-col gap-3">
      <h3 className="font-semibold">{titulo}</h3>
      <RadioGroup
        aria-label={titulo}
        className="flex-row flex-wrap"
        disabled={disabled}
        value={value.reason ?? ''}
        onValueChange={(reason) => onChange({ ...value, reason: reason as JukeboxRejectReason })}
      >
        {JUKEBOX_REJECT_REASON_OPTIONS.map((option) => (
          <RadioItem
            key={option.value}
            value={option.value}
            className="gap-2 rounded-full border border-line-strong py-1 pr-3 pl-2 has-data-checked:border-accent-tone has-data-checked:bg-accent-soft"
          >
            {option.label}
          </RadioItem>
        ))}
      </RadioGroup>
      <Field
        label={isOther ? 'Nota (obligatoria con «Otro»)' : 'Nota (opcional)'}
        hint={`${value.note.length}/${REVIEW_NOTE_MAX_LENGTH}`}
      >
        <Textarea
          value={value.note}
          maxLength={REVIEW_NOTE_MAX_LENGTH}
          disabled={disabled}
          placeholder={
            isOther
              ? 'Escribe el motivo: se lo mandamos al socio.'
              : 'Nota para el socio (opcional). Ej.: busca la versión clean y vuelve a proponerla.'
          }
          onChange={({ target }) => onChange({ ...value, note: target.value })}
        />
      </Field>
    </div>
  );
}
