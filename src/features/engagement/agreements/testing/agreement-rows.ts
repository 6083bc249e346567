/** One agreement, "a", for the tests of its screens. */
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import type { TestRow, TestRows } from '@/common/testing/test-rows';

export const dayFromToday = (days: number) => addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), days);

interface AgreementRows {
  agreement?: TestRow<'corporateAgreements'>;
  tiers?: TestRow<'corporateAgreementTiers'>[];
  /** By the first name of a member with a membership in force, which is also the id of the member and of the link. */
  links?: Record<string, TestRow<'corporateAgreementMembers'>>;
}

export function agreementRows({ agreement, tiers = [], links = {} }: AgreementRows = {}): TestRows {
  const names = Object.keys(links);
  return {
    corporateAgreements: [{ id: 'a', name: 'Aeropartes', code: 'AERO', ...agreement }],
    corporateAgreementTiers: tiers.map((tier) => ({ agreement_id: 'a', ...tier })),
    corporateAgreementMembers: names.map((id) => ({ id, agreement_id: 'a', member_id: id, ...links[id] })),
    members: names.map((id) => ({ id, user_id: id, membership_status: 'ACTIVE' })),
    users: names.map((id) => ({ id, name: id, last_name: 'Ruiz' })),
    memberships: [{ id: 'month', name: 'Mensual', price: 500 }],
  };
}
