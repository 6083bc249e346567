/** What reception notes when it accredits someone, in the dialog or while registering the member. */
import { verificationDaysOf } from '@/common/rules/agreements/verification-expiry';
import type { CorporateAccreditation, CorporateAgreement } from '@main/powersync/tables/row-types';

export type VerificationEvidence = NonNullable<CorporateAccreditation['verificationEvidence']>;

/** A select takes an empty value for "nothing chosen yet". */
export const NO_EVIDENCE_VALUE = '__sin__';

/**
 * Keeps the placeholder value out of `VerificationEvidence`, so the compiler demands that it be
 * turned into null before it is stored.
 */
export type EvidenceChoice = VerificationEvidence | typeof NO_EVIDENCE_VALUE;

export const EVIDENCE_OPTIONS: readonly { value: VerificationEvidence; label: string }[] = [
  { value: 'ID_BADGE', label: 'Credencial de la empresa' },
  { value: 'PAYROLL_RECEIPT', label: 'Recibo de nómina' },
  { value: 'HR_LETTER', label: 'Carta de RH' },
  { value: 'EMAIL_DOMAIN', label: 'Correo corporativo' },
  { value: 'OTHER', label: 'Otra' },
];

/**
 * Holds the fields as they were typed. Trimming and the change from blank to null happen in the
 * functions below, when a request is built.
 */
export interface AccreditationDraft {
  /** Empty until a company is chosen. */
  agreementId: string;
  employeeNumber: string;
  evidencia: EvidenceChoice;
  notas: string;
}

export const EMPTY_ACCREDITATION: AccreditationDraft = {
  agreementId: '',
  employeeNumber: '',
  evidencia: NO_EVIDENCE_VALUE,
  notas: '',
};

/** What an accreditation needs to know of its agreement. */
export type AgreementTerms = Pick<CorporateAgreement, 'id' | 'name' | 'verificationValidDays' | 'requiresEvidence'>;

export const COMPANY_REQUIRED = 'Elige la empresa del convenio';
export const EVIDENCE_REQUIRED = 'Este convenio exige registrar la evidencia';

/**
 * True only when the agreement demands evidence and none was chosen. Under an agreement without
 * that demand, the placeholder value passes and is stored as null.
 */
export const lacksEvidence = ({ evidencia }: AccreditationDraft, terms: AgreementTerms): boolean =>
  terms.requiresEvidence && evidencia === NO_EVIDENCE_VALUE;

/**
 * The part that a new accreditation and a repeated verification have in common. Notes of spaces
 * alone become null, and the days of validity come from the agreement, not from the draft.
 */
export const verificationOf = ({ evidencia, notas }: AccreditationDraft, terms: AgreementTerms) => ({
  verificationEvidence: evidencia === NO_EVIDENCE_VALUE ? null : evidencia,
  verificationNotes: notas.trim() || null,
  verificationValidDays: verificationDaysOf(terms.verificationValidDays),
});

/**
 * Takes the agreement's id from the terms, because the draft's own `agreementId` can be empty when
 * the company was fixed beforehand. An employee number of ' 42 ' is sent as '42', and a blank one
 * as null.
 */
export const accreditationRequestOf = (draft: AccreditationDraft, terms: AgreementTerms, memberId: string) => ({
  agreementId: terms.id,
  memberId,
  employeeNumber: draft.employeeNumber.trim() || null,
  ...verificationOf(draft, terms),
});

export const newVerificationText = (days: number): string =>
  `La verificación valdrá ${days} días. Vencida, el beneficio deja de aplicar.`;
