/** How an agreement's terms and tiers are worded. */
import { calendarDay } from '@/common/days/calendar-days';
import { formatDay } from '@/common/days/date-texts';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';

export type BenefitType = CorporateAgreement['benefitType'];

export const BENEFIT_LABELS: Readonly<Record<BenefitType, string>> = {
  PERCENTAGE: '% sobre la membresía',
  FIXED_PRICE: 'Precio fijo por plan',
};

export const INSCRIPTION_BENEFIT_LABELS: Readonly<Record<CorporateAgreement['inscriptionBenefit'], string>> = {
  NONE: 'La misma tasa del tramo',
  FREE: 'Gratis',
  PERCENTAGE: 'Porcentaje propio',
};

export const tierName = ({ label, minMembers }: CorporateAgreementTier): string => label || `${minMembers}+ socios`;

/** A tier keeps its percentage after the agreement has changed to fixed prices, until the tiers are saved again. */
export const tierRate = ({ percentage }: CorporateAgreementTier, benefitType: BenefitType): string | null =>
  benefitType === 'PERCENTAGE' && percentage !== null ? `${percentage}%` : null;

/** The first and the last day as they are shown; null where the agreement is open. */
export function validityDays({ validFrom, validUntil }: CorporateAgreement) {
  const [from = null, until = null] = [validFrom, validUntil].map(calendarDay).map((day) => day && formatDay(day));
  return { from, until };
}
