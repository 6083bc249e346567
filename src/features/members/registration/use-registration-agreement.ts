/** Accredits a new member in their company's agreement, so that the first membership is already sold at its price. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useAccreditMember } from '@/features/engagement/agreements/public/use-accreditation-changes';
import { useActiveCorporateAgreements } from '@/features/engagement/agreements/public/use-accreditations';
import {
  type AccreditationOutcome,
  type AgreementDraft,
  type AgreementErrors,
  chosenAgreement,
  EMPTY_AGREEMENT_DRAFT,
  toAccreditationRequest,
  validateAgreementDraft,
} from './agreement-draft';

const NOT_ACCREDITED = 'No se pudo acreditar al socio en el convenio';
const NO_LONGER_VALID = 'El convenio que elegiste dejó de estar vigente. Acredítalo de nuevo desde aquí.';

export type RegistrationAgreement = ReturnType<typeof useRegistrationAgreement>;

export function useRegistrationAgreement() {
  const [draft, setDraft] = useState(EMPTY_AGREEMENT_DRAFT);
  const [errors, setErrors] = useState<AgreementErrors>({});
  const agreements = useActiveCorporateAgreements();
  // The registration waits for the server before it writes, and the list may change meanwhile.
  const latest = useLatestRef(agreements.data);
  const accreditation = useAccreditMember();

  const problems = validateAgreementDraft(draft, agreements.data ?? []);
  const isValid = Object.keys(problems).length === 0;

  function onChange(changes: Partial<AgreementDraft>) {
    setDraft((before) => ({ ...before, ...changes }));
    setErrors({});
  }

  /** Never rejects: the member exists by now, and stays whatever happens here. */
  async function accredit(memberId: string): Promise<AccreditationOutcome | null> {
    if (!draft.activo) return null;
    const active = latest.current;
    if (!active) return { failure: NOT_ACCREDITED };
    const request = toAccreditationRequest(draft, memberId, active);
    if (!request) return { failure: NO_LONGER_VALID };
    try {
      await accreditation.mutateAsync(request);
      return { companyName: chosenAgreement(draft, active)!.name };
    } catch (error) {
      return { failure: messageForUser(error, NOT_ACCREDITED) };
    }
  }

  return {
    draft,
    errors,
    agreements,
    isValid,
    onChange,
    accredit,
    reset: () => onChange(EMPTY_AGREEMENT_DRAFT),
    /** Shows what is wrong. */
    validate(): boolean {
      setErrors(problems);
      return isValid;
    },
  };
}
