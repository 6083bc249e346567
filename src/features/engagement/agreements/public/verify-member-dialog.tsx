/** Accredits a member in an agreement. When the member already has a link to it, saving verifies that one again. */
import { useEffect, useEffectEvent, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { verificationDaysOf } from '@/common/rules/agreements/verification-expiry';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { type SelectedPerson, UserAutocomplete } from '@/features/people/picker/public/user-autocomplete';
import { AccreditationStatusBadge, VerificationExpiryBadge } from '../agreement-badges';
import { reportOutcome } from '../report-outcome';
import { type ExistingLink, notedIn, resolveExistingLink, textsOf } from '../verification-target';
import {
  accreditationRequestOf,
  type AgreementTerms,
  COMPANY_REQUIRED,
  EVIDENCE_REQUIRED,
  type EvidenceChoice,
  lacksEvidence,
  verificationOf,
} from './accreditation-draft';
import { AgreementSelect, EvidenceSelect } from './accreditation-selects';
import { useAccreditMember, useReverifyAccreditation } from './use-accreditation-changes';
import {
  type MemberAccreditationRow,
  useActiveCorporateAgreements,
  useMemberCorporateAgreements,
} from './use-accreditations';

/**
 * What the caller gives decides what is asked. A link fixes both company and member, an agreement
 * fixes the company, and `socio` fixes the member.
 */
export interface VerifyMemberDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The dialog asks for the company and for the member unless they, or a link, are given. */
  agreement?: AgreementTerms | null;
  socio?: { memberId: string; nombre: string } | null;
  link?: ExistingLink | null;
  /** After a new accreditation only. */
  onAcreditado?: (agreementName: string) => void;
}

/**
 * `z.custom` without a check accepts anything, so the schema gives the fields their types but
 * demands nothing. The required fields depend on the agreement and on any link found, and are
 * checked in `save`.
 */
const schema = z.object({
  agreementId: z.string(),
  person: z.custom<SelectedPerson | null>(),
  employeeNumber: z.string(),
  evidencia: z.custom<EvidenceChoice>(),
  notas: z.string(),
});

type Values = z.output<typeof schema>;

/**
 * Works out first whom and what the dialog is about, and from that whether saving creates a link
 * or verifies one again. The company and the member come from the props or from the form, and the
 * member's own links then tell whether the pair is already joined. That answer, `existing`, drives
 * the texts, the visible fields and the write, so all three must keep using the same value.
 */
export function VerifyMemberDialog({ open, onOpenChange, agreement, socio, link, ...props }: VerifyMemberDialogProps) {
  const form = useZodForm(schema, { agreementId: '', person: null, ...notedIn(link) });
  const [agreementId, person] = useWatch({ control: form.control, name: ['agreementId', 'person'] });
  // A given member wins over a picked one. A picked person without a member record leaves this
  // null, which also stops the read of links below.
  const memberId = socio?.memberId ?? person?.memberId ?? null;
  const asksCompany = !agreement && !link;

  const agreements = useActiveCorporateAgreements({ enabled: open && asksCompany });
  // Not read when a link was given, since the target is then already known.
  const ownLinks = useMemberCorporateAgreements(open && !link ? memberId : null);
  // The link that this dialog has just written must not turn it into a revalidation while it closes.
  const [knownLinks, setKnownLinks] = useState(ownLinks.data);
  // Setting state during render makes React render again at once with the new links. The
  // comparison ends that cycle, and the links stay frozen while the form is busy or the dialog is
  // closed.
  if (open && !form.isBusy && knownLinks !== ownLinks.data) setKnownLinks(ownLinks.data);

  // Undefined until a company is picked, and again if the picked one drops out of the live list.
  // Saving then asks for the company.
  const chosen = agreements.data?.find(({ id }) => id === agreementId);
  // `existing` is the link that saving would verify again, whether given or found. `detected` is
  // the one found among the member's links, and it alone is announced in the dialog.
  const { existing, detected, terms } = resolveExistingLink({ agreement, chosen, link, memberLinks: knownLinks });
  const texts = textsOf(existing, verificationDaysOf(terms?.verificationValidDays));

  // Also when none is detected any more: one company's evidence must not pass for another's.
  const showNoted = useEffectEvent(() => {
    const { employeeNumber, evidencia, notas } = notedIn(existing);
    form.setValue('employeeNumber', employeeNumber);
    // Validated again so that an evidence error from the previous company does not stay on the
    // field.
    form.setValue('evidencia', evidencia, { shouldValidate: true });
    form.setValue('notas', notas);
  });
  // Runs on opening and when another link is detected, not each time the live read delivers the
  // same link. Otherwise a change arriving in the background would overwrite what the user is
  // typing.
  useEffect(() => {
    if (open) showNoted();
  }, [open, detected?.id]);

  const accredit = useAccreditMember();
  const reverify = useReverifyAccreditation();
  // The till and the registration offer this dialog to everybody, and the discount would apply before the server is asked.
  const mayAccredit = usePermissionGuard({ module: 'members', permissionLevel: 'update' }).hasAccess;

  // Marks the field, moves the focus to it and ends `save` before anything is written.
  function refuse(field: keyof Values, message: string) {
    form.setError(field, { message }, { shouldFocus: true });
    return false;
  }

  // The order matters. The terms come first because the evidence check reads them, and the
  // evidence is checked ahead of both branches so that a repeated verification cannot skip it. The
  // member is needed only for a new link, as an existing one is addressed by its own id.
  function save(values: Values) {
    if (!terms) return refuse('agreementId', COMPANY_REQUIRED);
    if (lacksEvidence(values, terms)) return refuse('evidencia', EVIDENCE_REQUIRED);
    if (existing)
      return reportOutcome(async () => {
        // Sends no employee number, which is why that field is hidden when a link exists.
        await reverify.mutateAsync({ id: existing.id, ...verificationOf(values, terms) });
        // Reads the status from before the write: an active link was verified again, while one in
        // any other status was brought back.
        return existing.status === 'ACTIVE' ? 'Acreditación revalidada' : 'Acreditación reactivada';
      });
    if (!memberId) return refuse('person', 'Elige un socio (la persona tiene que tener ficha de socio)');
    return reportOutcome(async () => {
      // Awaited before the callback, so the caller hears of an accreditation only once it is
      // stored.
      await accredit.mutateAsync(accreditationRequestOf(values, terms, memberId));
      props.onAcreditado?.(terms.name);
      // Uses `||` so that an empty name also falls through to the next one, and in the end to 'El
      // socio'.
      return `${socio?.nombre || person?.name || 'El socio'} acreditado en ${terms.name}`;
    });
  }

  const { control } = form;
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      onSubmit={save}
      disabledReason={!mayAccredit && 'No tienes permiso para acreditar socios'}
      {...texts}
    >
      {asksCompany && (
        <FormField control={control} name="agreementId" label="Empresa *">
          {(field) => <AgreementSelect {...field} agreements={agreements} />}
        </FormField>
      )}
      {!link && !socio && (
        <FormField
          control={control}
          name="person"
          label="Socio *"
          error={person && !person.memberId && 'Esta persona no tiene ficha de socio. Un convenio acredita socios.'}
        >
          {({ value, onChange, disabled }) => (
            <UserAutocomplete {...{ value, onChange, disabled }} placeholder="Busca por nombre, correo o teléfono" />
          )}
        </FormField>
      )}
      {detected && <DetectedLink link={detected} />}
      {socio && !existing && (
        <p className="mb-2 text-secondary">
          Acreditando a <strong className="font-medium text-main">{socio.nombre}</strong>.
        </p>
      )}
      {!existing && (
        <FormField control={control} name="employeeNumber" mark={undefined} label="Número de empleado en la empresa">
          {(field) => <Input {...field} placeholder="Opcional" autoComplete="off" />}
        </FormField>
      )}
      <FormField control={control} name="evidencia" label={terms?.requiresEvidence ? 'Evidencia *' : 'Evidencia'}>
        {(field) => <EvidenceSelect {...field} />}
      </FormField>
      <FormField control={control} name="notas" label="Notas">
        {(field) => <Textarea {...field} rows={2} placeholder="Qué se revisó, quién lo entregó…" />}
      </FormField>
    </FormDialog>
  );
}

/**
 * Warns that saving will reuse the link found instead of creating one. The wording follows its
 * status, since saving an active link only renews the verification and saving another also
 * reactivates it.
 */
const DetectedLink = ({ link }: { link: MemberAccreditationRow }) => (
  <Alert className="mb-3" title={link.agreementName}>
    <div className="my-1 flex flex-wrap gap-2">
      <AccreditationStatusBadge status={link.status} />
      <VerificationExpiryBadge state={link.expiryState} days={link.daysUntilExpiry} />
    </div>
    {link.status === 'ACTIVE'
      ? 'Ya estaba acreditado en esta empresa. Guardar no crea otro vínculo: vuelve a sellar el que tiene.'
      : 'Ya tenía un vínculo con esta empresa. Guardar lo reactiva y vuelve a sellar la verificación.'}
  </Alert>
);
