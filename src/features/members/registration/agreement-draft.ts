/** The company that a new member comes from, as step 1 of the registration collects it. */
import {
  type AccreditationDraft,
  accreditationRequestOf,
  type AgreementTerms,
  COMPANY_REQUIRED,
  EMPTY_ACCREDITATION,
  EVIDENCE_REQUIRED,
  lacksEvidence,
} from '@/features/engagement/agreements/public/accreditation-draft';
import type { AccreditationRequest } from '@/features/engagement/agreements/public/use-accreditation-changes';

export interface AgreementDraft extends AccreditationDraft {
  /** The box is ticked. Unticking it keeps the other fields. */
  activo: boolean;
}

export const EMPTY_AGREEMENT_DRAFT: AgreementDraft = { ...EMPTY_ACCREDITATION, activo: false };

export type AgreementErrors = Partial<Record<'convenioAgreementId' | 'convenioEvidencia', string>>;

export type AccreditationOutcome = { companyName: string } | { failure: string };

export const chosenAgreement = <Terms extends AgreementTerms>(draft: AgreementDraft, agreements: readonly Terms[]) =>
  agreements.find(({ id }) => id === draft.agreementId);

export function validateAgreementDraft(draft: AgreementDraft, agreements: readonly AgreementTerms[]): AgreementErrors {
  if (!draft.activo) return {};
  if (!draft.agreementId) return { convenioAgreementId: COMPANY_REQUIRED };
  const chosen = chosenAgreement(draft, agreements);
  if (!chosen) return { convenioAgreementId: 'Ese convenio ya no está vigente. Elige otro o desmarca la casilla.' };
  return lacksEvidence(draft, chosen) ? { convenioEvidencia: EVIDENCE_REQUIRED } : {};
}

/** Null when no company was named, or its agreement is no longer among the active ones. */
export function toAccreditationRequest(
  draft: AgreementDraft,
  memberId: string,
  agreements: readonly AgreementTerms[],
): AccreditationRequest | null {
  const chosen = chosenAgreement(draft, agreements);
  return draft.activo && chosen ? accreditationRequestOf(draft, chosen, memberId) : null;
}
