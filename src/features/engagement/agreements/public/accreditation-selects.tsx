/** The two choices of an accreditation: the company, and what proved that the person works there. */
import type { Read } from '@/common/async/read';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { SelectField, type SelectFieldProps, SelectItem } from '@/common/ui/fields/select-field';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { EVIDENCE_OPTIONS, type EvidenceChoice, NO_EVIDENCE_VALUE } from './accreditation-draft';

/**
 * Replaces the select's `onValueChange` with an `onChange` of a narrower type, so the props of a
 * form field can be spread straight into either select.
 */
interface ChoiceProps<Value extends string> extends Omit<SelectFieldProps, 'onValueChange'> {
  value: Value;
  onChange: (value: Value) => void;
}

/** Says so in place of the select when there is nothing to choose from. */
export function AgreementSelect(props: ChoiceProps<string> & { agreements: Read<CorporateAgreement[]> }) {
  const { agreements, onChange, ...select } = props;
  // The failure comes first, so that a list that could not be read is not announced as having no
  // agreements.
  if (agreements.error) return <ReadFailureAlert read={agreements} what="los convenios" />;
  // While the list is still loading, `data` is undefined and this comparison is false. The select
  // then shows without items instead of claiming that there are none.
  if (agreements.data?.length === 0)
    return <Alert>No hay convenios activos y vigentes. Créalo primero en Administración → Convenios.</Alert>;
  return (
    <SelectField {...select} onValueChange={onChange} placeholder="Elige la empresa">
      {agreements.data?.map(({ id, name, code }) => (
        <SelectItem key={id} value={id}>{`${name} · ${code}`}</SelectItem>
      ))}
    </SelectField>
  );
}

/**
 * The cast holds as long as the items are just the placeholder value and `EVIDENCE_OPTIONS`, both
 * part of `EvidenceChoice`. An item added here by hand would escape the compiler.
 */
export const EvidenceSelect = ({ onChange, ...select }: ChoiceProps<EvidenceChoice>) => (
  <SelectField {...select} onValueChange={(value) => onChange(value as EvidenceChoice)}>
    <SelectItem value={NO_EVIDENCE_VALUE}>Sin registrar</SelectItem>
    {EVIDENCE_OPTIONS.map(({ value, label }) => (
      <SelectItem key={value} value={value}>
        {label}
      </SelectItem>
    ))}
  </SelectField>
);
