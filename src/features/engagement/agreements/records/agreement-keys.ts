/*
 * Builds the keys that tell the reads of agreements apart. All share one root, followed by the
 * kind of read and then what it depends on. Counts that depend on the date carry the day, so a new
 * day gets a new key.
 */
import type { DayString } from '@/common/days/calendar-days';

const ROOT = 'corporate-agreements';

export const corporateAgreementKeys = {
  list: [ROOT, 'list'],
  allTiers: [ROOT, 'tiers', 'all'],
  stats: (today: DayString) => [ROOT, 'stats', today],
  summary: (today: DayString) => [ROOT, 'summary', today],
  active: (today: DayString) => [ROOT, 'active', today],
  detail: (id: string) => [ROOT, 'detail', id],
  tiers: (agreementId: string) => [ROOT, 'tiers', agreementId],
  members: (agreementId: string) => [ROOT, 'members', agreementId],
  ofMember: (memberId: string | null) => [ROOT, 'of-member', memberId],
  tierChanges: (agreementId: string) => [ROOT, 'tier-changes', agreementId],
};
