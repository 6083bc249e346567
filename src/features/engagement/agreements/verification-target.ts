/** Whether the accreditation dialog makes a new link or verifies an existing one again, and under which terms. */
import { DEFAULT_VERIFICATION_DAYS } from '@/common/rules/agreements/verification-expiry';
import { type AgreementTerms, NO_EVIDENCE_VALUE, newVerificationText } from './public/accreditation-draft';
import type { AgreementAccreditationRow, MemberAccreditationRow } from './public/use-accreditations';

export type ExistingLink = AgreementAccreditationRow | MemberAccreditationRow;

interface Known {
  /** Given by the screen that opened the dialog. */
  agreement: AgreementTerms | null | undefined;
  link: ExistingLink | null | undefined;
  /** Chosen in the dialog. */
  chosen: AgreementTerms | undefined;
  /**
   * Undefined while not loaded. Searched only when the dialog was not opened on a link.
   */
  memberLinks: readonly MemberAccreditationRow[] | undefined;
}

/**
 * Tells the two row kinds apart by the presence of `agreementName`. A row without it gets a
 * generic name, the default validity and no evidence requirement, so real terms have to come from
 * `agreement`.
 */
function termsOf(link: ExistingLink): AgreementTerms {
  const id = link.agreementId;
  if (!('agreementName' in link))
    return { id, name: 'el convenio', verificationValidDays: DEFAULT_VERIFICATION_DAYS, requiresEvidence: false };
  const { agreementName: name, verificationValidDays, requiresEvidence } = link;
  return { id, name, verificationValidDays, requiresEvidence };
}

/** `terms` is undefined until the company is known. */
export function resolveExistingLink({ agreement, link, chosen, memberLinks }: Known) {
  // What the opening screen gave wins over the choice made in the dialog.
  const target = agreement ?? chosen;
  // A given link is never searched for again. With no match, or no list yet, this is undefined and
  // `textsOf` words the dialog as a new link.
  const detected = link ? undefined : memberLinks?.find(({ agreementId }) => agreementId === target?.id);
  // `detected` is returned apart from `existing` so that a link found here can be told from one
  // handed in. The terms of a given link come before `chosen`.
  return { existing: link ?? detected, detected, terms: agreement ?? (link ? termsOf(link) : chosen) };
}

/** What the form starts with. */
export const notedIn = (link: ExistingLink | null | undefined) =>
  ({
    employeeNumber: link?.employeeNumber ?? '',
    evidencia: link?.verificationEvidence ?? NO_EVIDENCE_VALUE,
    notas: link?.verificationNotes ?? '',
  }) as const;

/**
 * Any status other than ACTIVE counts as a reactivation. `days` is only put into the texts, not
 * checked.
 */
export function textsOf(existing: ExistingLink | undefined, days: number) {
  if (!existing) return { title: 'Acreditar socio', description: newVerificationText(days), submitLabel: 'Acreditar' };
  return existing.status === 'ACTIVE'
    ? {
        title: 'Revalidar acreditación',
        description: `Vuelve a sellar la verificación. Valdrá ${days} días más.`,
        submitLabel: 'Revalidar',
      }
    : {
        title: 'Reactivar acreditación',
        description: `Volverá a quedar acreditado y la verificación valdrá ${days} días más.`,
        submitLabel: 'Reactivar y revalidar',
      };
}
