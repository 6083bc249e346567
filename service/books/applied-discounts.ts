/** The log of discounts given, built from what each sale says, and the count of a coupon's uses. */
import { sumMoney } from '@/common/money/cents';
import {
  type CorporateFootprint,
  EMPLOYEE_DISCOUNT_NAME,
  MANUAL_DISCOUNT_NAME,
} from '@/common/rules/discounts/cart-discount';
import { appliedDiscountAmounts, appliedDiscounts, discounts } from '@main/powersync/tables/discounts.tables';
import { corporateAgreements, loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import { sales } from '@main/powersync/tables/sales.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput, RowOf } from '../core/rows';

type Sale = RowOf<typeof sales>;
/**
 * The columns of a log row that say where a discount came from. `recordDiscount` spreads them into
 * the insert, and their `discount_id` decides whether a use is counted.
 */
type Origin = RowInput<typeof appliedDiscounts>;

function agreementOrigin({ store }: Bookkeeper, sale: Sale): Origin {
  // The snapshot is parsed JSON of unknown shape, so each value is checked before it becomes a
  // column. A sale without one yields an empty object, hence a fixed amount with neither label nor
  // count.
  const snapshot = JSON.parse(sale.corporate_snapshot ?? '{}') as Partial<Record<keyof CorporateFootprint, unknown>>;
  const { tierLabel, activeMemberCount, percentage } = snapshot;
  const agreement = store.find(corporateAgreements, sale.corporate_agreement_id ?? '');
  // A snapshot with percentage 10 and activeMemberCount 12 gives PERCENTAGE and 12; a count of
  // "12" or 12.5 is stored as null.
  return {
    discount_type: typeof percentage === 'number' ? 'PERCENTAGE' : 'FIXED_AMOUNT',
    discount_name: agreement ? `Convenio ${agreement.name}` : 'Convenio',
    corporate_agreement_id: sale.corporate_agreement_id,
    corporate_tier_id: sale.corporate_tier_id,
    corporate_tier_label: typeof tierLabel === 'string' ? tierLabel : null,
    corporate_active_member_count: Number.isInteger(activeMemberCount) ? Number(activeMemberCount) : null,
  };
}

/** A rule that was deleted while the sale was on its way is still found, and still names the discount. */
function originOf(keeper: Bookkeeper, sale: Sale): Origin {
  const { store, session } = keeper;
  switch (sale.discount_source_type) {
    case 'CORPORATE':
      return agreementOrigin(keeper, sale);
    case 'LOYALTY': {
      const found = store.find(loyaltyDiscountConfig, sale.loyalty_config_id ?? '');
      // A level of another gym is treated as not found: the row stays of type LOYALTY, but without
      // id, name or description.
      const level = found?.gym_id === session.gymId ? found : undefined;
      return {
        discount_type: 'LOYALTY',
        loyalty_config_id: level?.id,
        discount_name: level?.name,
        discount_description: level?.description,
      };
    }
    case 'COUPON':
    case 'AUTOMATIC': {
      // If no rule is found, the row keeps the sale's coupon code but has no `discount_id`, so no
      // use is counted.
      const rule = store.find(discounts, sale.discount_id ?? '');
      return {
        discount_type: rule?.discount_type ?? 'FIXED_AMOUNT',
        discount_id: rule?.id,
        coupon_code: sale.coupon_code,
        discount_name: rule?.name,
        discount_description: rule?.description,
      };
    }
    case 'EMPLOYEE':
      return { discount_type: 'PERCENTAGE', discount_name: EMPLOYEE_DISCOUNT_NAME };
    default:
      return { discount_type: 'FIXED_AMOUNT', discount_name: MANUAL_DISCOUNT_NAME, discount_description: sale.notes };
  }
}

function countUse({ store }: Bookkeeper, discountId: Origin['discount_id'], change: 1 | -1): void {
  // Corporate, loyalty, employee and manual discounts carry no `discount_id` and end here.
  if (typeof discountId !== 'string') return;
  const uses = store.find(discounts, discountId)!.current_usage_count!;
  // Never below zero: a count of 0 that is released stays 0.
  store.update(discounts, discountId, { current_usage_count: Math.max(0, uses + change) });
}

/** The discount was given already, so no limit refuses it here: sales made offline can take a count past its limit. */
export function recordDiscount(keeper: Bookkeeper, saleId: string): void {
  const { store } = keeper;
  const sale = store.find(sales, saleId)!;
  const origin = originOf(keeper, sale);
  // Both rows take the time of the sale, not the time at which it is recorded.
  const common = { gym_id: sale.gym_id, created_at: sale.created_at };
  const id = store.insert(appliedDiscounts, {
    ...common,
    ...origin,
    sale_id: saleId,
    applied_by_id: sale.cashier_user_id,
    applied_at: sale.created_at,
  });
  // The amounts share the id of the log row, and `releaseDiscount` relies on that to reach both
  // with one id. The sale's total is already reduced, so the original is the sum: 450 paid and 50
  // off give 500.
  store.insert(appliedDiscountAmounts, {
    ...common,
    id,
    applied_discount_id: id,
    owner_user_id: sale.cashier_user_id,
    original_amount: sumMoney([sale.total!, sale.discount!]),
    discount_amount: sale.discount,
    final_amount: sale.total,
    corporate_snapshot: sale.corporate_snapshot,
  });
  countUse(keeper, origin.discount_id, 1);
}

/** For a cancelled sale: its use of a coupon is free again, for the gym and for the customer. */
export function releaseDiscount(keeper: Bookkeeper, saleId: string): void {
  const { store, clock } = keeper;
  const applied = store.get<RowOf<typeof appliedDiscounts>>(
    'SELECT * FROM applied_discounts WHERE sale_id = ? AND deleted_at IS NULL',
    saleId,
  );
  // Sales without a discount stop here, and so does a second release, since the first one set
  // `deleted_at`. A count of 5 thus drops to 4 once, not to 3.
  if (!applied) return;
  store.update(appliedDiscounts, applied.id, { deleted_at: clock.iso() });
  store.update(appliedDiscountAmounts, applied.id, { deleted_at: clock.iso() });
  // The id comes from the log row rather than the sale, so what is given back is the use that
  // `recordDiscount` counted.
  countUse(keeper, applied.discount_id, -1);
}
