/** Lines of what no shelf holds: visits and memberships. */
import type { Pesos } from '@/common/money/cents';
import type { CartItem, MembershipLineData } from '@/features/sales/cart/public/cart-item';
import { serviceLine } from '@/features/sales/cart/public/service-line';

/** `entries`: how many people it lets in. */
export const visitLine = (price: Pesos, entries: number, taxRate: number, now = Date.now()): CartItem => ({
  ...serviceLine(price, taxRate),
  id: `visit-${now}`,
  name: entries > 1 ? `Visita (${entries} entradas)` : 'Visita',
  itemType: 'VISIT',
});

/**
 * The id joins the plan's id and the millisecond `now`, so the same plan added at two different
 * moments gives two lines with distinct ids.
 */
export const membershipLine = (
  plan: MembershipLineData & { price: Pesos },
  taxRate: number,
  now = Date.now(),
): CartItem => {
  // Picked field by field, so that neither `price` nor anything else the plan object carries gets
  // into `membershipData`.
  const { price, membershipId, membershipName, durationDays, description } = plan;
  // `serviceLine` is spread first, so the fields below win over its own.
  return {
    ...serviceLine(price, taxRate),
    id: `membership-${membershipId}-${now}`,
    name: `Membresía: ${membershipName}`,
    itemType: 'MEMBERSHIP',
    membershipData: { membershipId, membershipName, durationDays, description },
  };
};
