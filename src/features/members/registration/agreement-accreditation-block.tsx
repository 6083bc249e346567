/** In step 1 of the registration: the company that the person comes from, and what proved it. */
import { verificationDaysOf } from '@/common/rules/agreements/verification-expiry';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { Textarea } from '@/common/ui/fields/textarea';
import { newVerificationText } from '@/features/engagement/agreements/public/accreditation-draft';
import { AgreementSelect, EvidenceSelect } from '@/features/engagement/agreements/public/accreditation-selects';
import { chosenAgreement } from './agreement-draft';
import type { RegistrationAgreement } from './use-registration-agreement';

/**
 * The block holds no state of its own: the draft, the errors and the list of agreements come from
 * the registration, and each field reports just its own change through `onChange`.
 */
type BlockProps = Pick<RegistrationAgreement, 'draft' | 'errors' | 'agreements' | 'onChange'>;

/**
 * The box decides whether the fields are shown. Unticking it sends only `activo: false`, so a
 * company or note already entered stays in the draft and is there again when the box is ticked
 * once more.
 */
export const AgreementAccreditationBlock = (props: BlockProps) => (
  <div className="border-t border-line pt-2">
    <LabeledCheckbox
      label="Viene de una empresa con convenio"
      checked={props.draft.activo}
      onCheckedChange={(activo) => props.onChange({ activo })}
    />
    <p className="-mt-1.5 pl-6 text-xs text-secondary">
      Márcalo sólo si trae credencial de la empresa, recibo de nómina o carta de RH.
    </p>
    {props.draft.activo && <AccreditationFields {...props} />}
  </div>
);

/**
 * The error keys are those that `validateAgreementDraft` sets: one for the company, one for the
 * evidence. The evidence's star and hint depend on the chosen agreement and change with the
 * company.
 */
function AccreditationFields({ draft, errors, agreements, onChange }: BlockProps) {
  // Undefined while the list is loading, before a company is picked, and when the chosen agreement
  // is no longer in the list. The evidence then has no star or hint, and `verificationDaysOf`
  // works from undefined.
  const chosen = chosenAgreement(draft, agreements.data ?? []);
  // True when the list failed to load or came back empty, but not while it is loading, as `data`
  // is then undefined and its length isn't 0. With nothing to choose, the company field takes the
  // full width and the other fields are left out.
  const hasNoChoice = agreements.error !== null || agreements.data?.length === 0;
  return (
    <div className="mt-3 grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
      <Field label="Empresa *" error={errors.convenioAgreementId} className={hasNoChoice ? 'col-span-full' : undefined}>
        <AgreementSelect
          agreements={agreements}
          value={draft.agreementId}
          onChange={(agreementId) => onChange({ agreementId })}
        />
      </Field>
      {!hasNoChoice && (
        <>
          <Field label="Número de empleado en la empresa">
            <Input
              placeholder="Opcional"
              autoComplete="off"
              value={draft.employeeNumber}
              onChange={({ target }) => onChange({ employeeNumber: target.value })}
            />
          </Field>
          <Field
            label={chosen?.requiresEvidence ? 'Evidencia *' : 'Evidencia'}
            mark="optional"
            hint={chosen?.requiresEvidence && `${chosen.name} exige registrar la evidencia.`}
            error={errors.convenioEvidencia}
          >
            <EvidenceSelect value={draft.evidencia} onChange={(evidencia) => onChange({ evidencia })} />
          </Field>
          <Field label="Notas" mark="optional">
            <Textarea
              rows={2}
              placeholder="Qué se revisó, quién lo entregó…"
              value={draft.notas}
              onChange={({ target }) => onChange({ notas: target.value })}
            />
          </Field>
          <p className="col-span-full text-sm text-secondary">
            {newVerificationText(verificationDaysOf(chosen?.verificationValidDays))}
          </p>
        </>
      )}
    </div>
  );
}
