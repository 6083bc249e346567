/** Asks what happened with a product whose difference is too large to correct without a question. */
import { MAX_COUNT_NOTE_LENGTH, MIN_COUNT_NOTE_LENGTH } from '@/common/rules/counts/count-tolerance';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import type { CountDifferenceReason } from '@main/powersync/tables/enums';
import type { InventoryCountLine } from '@main/powersync/tables/row-types';
import { reasonNeedsNote, reasonsForDifference } from '../records/count-texts';

/**
 * A controlled picker: neither the reason nor the note is kept here. Both come in as props and
 * edits go back through the two callbacks, so the caller must feed the new value back or the
 * fields won't change.
 */
interface DifferenceReasonPickerProps {
  productName: string;
  difference: number;
  /**
   * Null until a reason is chosen, and the field shows its error for as long as it is null.
   */
  reason: InventoryCountLine['reason'];
  note: string;
  /**
   * Picking the empty item gives an empty string, which is turned into null before it is passed
   * on.
   */
  onReasonChange: (reason: CountDifferenceReason | null) => void;
  onNoteChange: (note: string) => void;
}

const QUESTION = '¿Qué pasó con este producto?';

export function DifferenceReasonPicker(props: DifferenceReasonPickerProps) {
  const { productName, difference, reason, note } = props;
  // The offer depends on the difference, and the hint is looked up within it: a reason that isn't
  // offered for this difference shows no hint.
  const offered = reasonsForDifference(difference);
  // Outer spaces don't count, so "  ok " has a length of 2. The note itself is passed on with its
  // spaces, and the maximum applies to that untrimmed text, so the counter may stand below the
  // limit when the field is full.
  const length = note.trim().length;
  const isTooShort = length < MIN_COUNT_NOTE_LENGTH;
  return (
    <div className="flex flex-col gap-2">
      <SelectField
        aria-label={`${QUESTION} ${productName}`}
        placeholder={QUESTION}
        value={reason}
        onValueChange={(chosen) => props.onReasonChange((chosen || null) as CountDifferenceReason | null)}
        error={reason === null && 'Elige un motivo para poder enviar el conteo'}
      >
        <SelectItem value="">{QUESTION}</SelectItem>
        {offered.map(({ value, label }) => (
          <SelectItem key={value} value={value}>
            {label}
          </SelectItem>
        ))}
      </SelectField>
      <p className="text-xs text-secondary empty:hidden">{offered.find(({ value }) => value === reason)?.hint}</p>
      {reasonNeedsNote(reason) && (
        <div>
          <Textarea
            aria-label={`Explicación de ${productName}`}
            aria-invalid={isTooShort}
            rows={2}
            placeholder="Cuenta brevemente qué pasó"
            maxLength={MAX_COUNT_NOTE_LENGTH}
            value={note}
            onChange={({ target }) => props.onNoteChange(target.value.slice(0, MAX_COUNT_NOTE_LENGTH))}
          />
          <p className="flex justify-between gap-3 text-xs text-secondary">
            <span>
              {isTooShort
                ? `Escribe al menos ${MIN_COUNT_NOTE_LENGTH} caracteres`
                : 'Esta nota la leerá quien apruebe la diferencia'}
            </span>
            <span className="tabular-nums">
              {length}/{MAX_COUNT_NOTE_LENGTH}
            </span>
          </p>
        </div>
      )}
    </div>
  );
}
