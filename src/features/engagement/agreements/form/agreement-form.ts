/** The values of the agreement form: where they start, what they must meet, and the record that they become. */
import { z } from 'zod';
import { calendarDay } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { parseAllowedMembershipIds } from '@/common/rules/agreements/agreement-tiers';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { AGREEMENT_DEFAULTS, type AgreementFields } from '../records/agreements-local-service';

/**
 * A select value for "no branch in particular". The schema turns it into null on the way out and
 * agreementValuesOf turns null back into it.
 */
export const ALL_BRANCHES = 'all';

/** A hundred years. Far beyond it, the day that results can no longer be written. */
const MOST_DAYS = 36_500;

/**
 * Text of spaces alone becomes null, so an optional field left blank has a single stored form.
 */
const textOrNull = z.string().transform((text) => text.trim() || null);

/**
 * Null becomes 0 before the checks, so `least` decides what an emptied field means: with 1 it is
 * refused, with 0 it is stored as 0. Whole numbers up to MOST_DAYS pass; 1.5 and 1e9 don't.
 */
const days = (least: number, tooFew: string) =>
  z
    .number()
    .nullable()
    .transform((count) => count ?? 0)
    .refine((count) => count >= least, tooFew)
    .refine(Number.isInteger, 'Escribe un número entero de días')
    .refine((count) => count <= MOST_DAYS, `No puede pasar de ${MOST_DAYS} días`);

const isPercentage = (value: number | null) => value !== null && value >= 0 && value <= 100;

const fields = z.object({
  name: z.string().trim().min(1, 'El nombre de la empresa es obligatorio'),
  code: z.string().trim().min(1, 'El código es obligatorio'),
  legalName: textOrNull,
  taxId: textOrNull,
  contactName: textOrNull,
  contactEmail: textOrNull,
  contactPhone: textOrNull,
  benefitType: z.custom<CorporateAgreement['benefitType']>(),
  branchId: z.string().transform((id) => (id === ALL_BRANCHES ? null : id)),
  appliesToMemberships: z.boolean(),
  appliesToInscriptions: z.boolean(),
  appliesToMaintenance: z.boolean(),
  inscriptionBenefit: z.custom<CorporateAgreement['inscriptionBenefit']>(),
  inscriptionPercentage: z.number().nullable(),
  allowedMembershipIds: z.array(z.string()),
  verificationValidDays: days(1, 'Tiene que ser al menos 1 día'),
  countingGraceDays: days(0, 'No puede ser negativo'),
  validFrom: textOrNull,
  validUntil: textOrNull,
  requiresEvidence: z.boolean(),
  isActive: z.boolean(),
});

/**
 * Single fields are checked first, then the rules that span several, and last the values become
 * the record. The final step produces a result only when no rule has refused.
 */
export const agreementSchema = fields
  .superRefine((values, context) => {
    const refuse = (field: keyof typeof values, message: string) =>
      context.addIssue({ code: 'custom', path: [field], message });
    // Typing a year digit by digit can leave a date such as 0027-01-15, which is a valid day but
    // not the one meant.
    const shortYears = (['validFrom', 'validUntil'] as const).filter((field) => hasShortYear(values[field] ?? ''));
    for (const field of shortYears) refuse(field, SHORT_YEAR_TEXT);
    // Days written as yyyy-mm-dd sort as text in the order of the calendar. Equal days pass. After
    // a short year the comparison is skipped: 2027-01-15 to 0027-12-31 would otherwise be refused
    // twice on the same field.
    if (shortYears.length === 0 && values.validFrom && values.validUntil && values.validFrom > values.validUntil)
      refuse('validUntil', 'El fin de vigencia va después del inicio');
    if (values.appliesToInscriptions && values.inscriptionBenefit === 'PERCENTAGE') {
      // An empty field counts as 0 and is refused like one. 0.5 and 100 pass, 101 doesn't.
      const percentage = values.inscriptionPercentage ?? 0;
      if (percentage <= 0) refuse('inscriptionPercentage', 'Indica el porcentaje de la inscripción');
      if (percentage > 100) refuse('inscriptionPercentage', 'El porcentaje no puede pasar de 100');
    }
    // Reported on the memberships tick, which is why the other two ticks name it as their
    // `errorAt`. Changing the field here means changing it there.
    if (!values.appliesToMemberships && !values.appliesToInscriptions && !values.appliesToMaintenance)
      refuse('appliesToMemberships', 'El convenio tiene que aplicar a algo');
  })
  .transform((values): AgreementFields => ({
    ...values,
    allowedMembershipIds: values.allowedMembershipIds.length > 0 ? values.allowedMembershipIds : null,
    // Out of range it can only be while its field is hidden, where the user couldn't correct it.
    inscriptionPercentage:
      values.inscriptionBenefit === 'PERCENTAGE' && isPercentage(values.inscriptionPercentage)
        ? values.inscriptionPercentage
        : null,
  }));

/**
 * The input side of the schema, as the fields hold it: texts are never null and the branch may be
 * ALL_BRANCHES. AgreementFields is the output side.
 */
export type AgreementValues = z.input<typeof agreementSchema>;

/**
 * The way back from record to form: null texts become '', a null branch ALL_BRANCHES, and the
 * covered plans a list. Without an agreement it gives the start of a new one.
 */
export function agreementValuesOf(agreement?: CorporateAgreement): AgreementValues {
  // The spread below also carries columns that the form doesn't have, such as the id of a saved
  // agreement. z.object drops unknown keys, so they don't reach the data that is submitted.
  const start = agreement ?? { ...AGREEMENT_DEFAULTS, name: '', code: '' };
  return {
    ...start,
    legalName: start.legalName ?? '',
    taxId: start.taxId ?? '',
    contactName: start.contactName ?? '',
    contactEmail: start.contactEmail ?? '',
    contactPhone: start.contactPhone ?? '',
    branchId: start.branchId ?? ALL_BRANCHES,
    allowedMembershipIds: parseAllowedMembershipIds(start),
    validFrom: calendarDay(start.validFrom) ?? '',
    validUntil: calendarDay(start.validUntil) ?? '',
  };
}
