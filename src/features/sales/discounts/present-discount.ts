/**
 * The applied discount as the replica knows it by now: while its cart was open, another desk may have used it up, and the
 * gym may have changed it or switched it off.
 */
import { todayInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import type { TimeZone } from '@/common/days/time-zones';
import { readRow, readRows } from '@/common/replica/read-rows';
import { type CartDiscount, employeeDiscountCandidate, pricedFor } from '@/common/rules/discounts/cart-discount';
import {
  catalogueTerms,
  isLimitedPerCustomer,
  ruleRefusal,
  USED_BY_CUSTOMER_TEXT,
} from '@/common/rules/discounts/catalogue-discounts';
import { bestLoyaltyCandidate, buildMemberLoyaltyDiscount } from '@/common/rules/discounts/loyalty-offers';
import { cartPlanIds } from '@/common/rules/sales/discount-rules';
import { loyaltyTierOf } from '@/features/engagement/loyalty/public/use-loyalty-config';
import { readStaffDiscount } from '@/features/people/picker/public/staff-discount';
import { discounts } from '@main/powersync/tables/discounts.tables';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import type { DiscountedSale } from './discounted-sale';
import { readReplicaLoyalty } from './replica-loyalty';
import type { Verdict } from './server-checks';

interface SaleNow extends Pick<DiscountedSale, 'lines' | 'client' | 'branchId'> {
  zone: TimeZone;
  gymId: string | null;
}

const GONE = 'Este descuento está desactivado';

/** A sale can be in both tables. */
const CUSTOMER_USES_SQL = `SELECT id FROM sales
  WHERE user_id = ? AND +discount_id = ? AND +status <> 'CANCELLED' AND +deleted_at IS NULL
  UNION SELECT id FROM sales_public WHERE user_id = ? AND +discount_id = ? AND +status <> 'CANCELLED'`;

async function isUsedUpBy(userId: string | undefined, rule: DiscountRecord): Promise<boolean> {
  if (!userId || !isLimitedPerCustomer(rule)) return false;
  return (await readRows(CUSTOMER_USES_SQL, [userId, rule.id, userId, rule.id])).length >= rule.maxUsagePerCustomer!;
}

async function presentRule(applied: CartDiscount, { lines, client, branchId, zone }: SaleNow): Promise<Verdict> {
  const row = await readRow('SELECT * FROM discounts WHERE id = ?', [applied.sourceId]);
  // Made a moment ago: only the server knows it.
  if (!row) return applied;
  const rule = recordOf(discounts, row);
  const now = new Date();
  const refusal = ruleRefusal(rule, { zone, branchId, today: todayInZone(zone), time: timeOfDayInZone(now, zone) });
  if (refusal) return refusal;
  if (await isUsedUpBy(client?.userId, rule)) return USED_BY_CUSTOMER_TEXT;
  return pricedFor(lines, { ...applied, ...catalogueTerms(rule) });
}

/** The server has counted the member's months. Here it only matters whether they still hold, and what they give. */
async function presentLevel(applied: CartDiscount, { lines, client, branchId, zone }: SaleNow): Promise<Verdict> {
  const row = await readRow('SELECT * FROM loyalty_discount_config WHERE id = ?', [applied.sourceId]);
  const loyalty = row && client?.memberId && (await readReplicaLoyalty(client.memberId, todayInZone(zone)));
  if (!loyalty) return applied;
  const tier = loyaltyTierOf(row);
  if (!loyalty.programme.enabled || !tier.isActive || tier.deletedAt) return GONE;
  const { renewBy } = loyalty.streak;
  if (renewBy === null) return 'El socio perdió su racha de meses';
  const question = { membershipIds: cartPlanIds(lines), branchId };
  const programme = { enabled: true, tiers: [tier] };
  const standing = buildMemberLoyaltyDiscount(programme, { months: tier.minConsecutiveMonths, renewBy }, question);
  return bestLoyaltyCandidate(standing, lines) ?? GONE;
}

async function presentStaffDiscount(applied: CartDiscount, { lines, gymId }: SaleNow): Promise<Verdict> {
  const settings = gymId && (await readStaffDiscount(gymId));
  const candidate = settings && employeeDiscountCandidate({ ...settings, isEmployee: true }, lines);
  return candidate ? { ...candidate, id: applied.id } : GONE;
}

/** The discount with its present amount, or why it can't be given any more. Throws when a read fails. */
export async function readPresentDiscount(applied: CartDiscount, sale: SaleNow): Promise<Verdict> {
  // An agreement is followed live, and a manual discount is nobody else's to change.
  if (applied.corporateFootprint || applied.sourceId === 'manual') return applied;
  if (applied.source === 'LOYALTY_CONFIG') return presentLevel(applied, sale);
  return applied.sourceId === 'employee' ? presentStaffDiscount(applied, sale) : presentRule(applied, sale);
}
