/** Asking the server before a coupon or a promotion is applied. */
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { readRow } from '@/common/replica/read-rows';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { couponCandidate, isLimitedPerCustomer, NEEDS_MEMBER_TEXT } from '@/common/rules/discounts/catalogue-discounts';
import { personRefusal } from '@/common/rules/discounts/customer-rules';
import type { DiscountCartLine } from '@/common/rules/sales/discount-rules';
import { type CouponCheck, discountsService } from '@/features/promotions/coupons/public/discounts-service';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { readDiscountById } from './discount-catalogue';
import type { DiscountedSale } from './discounted-sale';

/** The discount to apply, or what to tell the cashier. */
export type Verdict = CartDiscount | string;

type AskedSale = Pick<DiscountedSale, 'lines' | 'client' | 'branchId'>;

/** The server refuses the whole question over one id of another form. */
const STRICT_UUID = /^[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

const toCouponCart = (lines: readonly DiscountCartLine[]): CouponCheck['cart'] =>
  lines.map(({ itemType, productId, membershipId, quantity, unitPrice }) => {
    const reference = itemType === 'PRODUCT' ? productId : itemType === 'MEMBERSHIP' ? membershipId : null;
    return {
      itemType,
      ...(reference && STRICT_UUID.test(reference) && { itemReferenceId: reference }),
      quantity: Math.max(1, Math.round(quantity)),
      unitPrice: Math.max(0, unitPrice),
    };
  });

const ask = (code: string, { lines, client, branchId }: AskedSale) =>
  discountsService.validateCoupon({
    code,
    ...(client?.memberId && { memberId: client.memberId }),
    ...(branchId && { branchId }),
    cart: toCouponCart(lines),
  });

/** The server leaves the age, gender and birthday of who is no member to the desk, for any discount that needs no code. */
async function typedPromotionRefusal(rule: DiscountRecord, client: AskedSale['client']): Promise<string | null> {
  const sql = 'SELECT birth_date, gender FROM "USERS" WHERE id = ?';
  const row = client && (await readRow<{ birth_date: string | null; gender: string | null }>(sql, [client.userId]));
  const customer = { birthDate: row?.birth_date ?? null, gender: row?.gender ?? null };
  return personRefusal(rule, customer, await readTodayInGymZone());
}

/** A coupon is never applied without the server's word. */
export async function checkCoupon(typed: string, sale: AskedSale): Promise<Verdict> {
  const code = typed.trim().toUpperCase();
  if (!code) return 'Ingresa un código';
  const answer = await ask(code, sale);
  if (answer.success) {
    const { discount: rule, reason } = answer.data;
    const coupon = couponCandidate(answer.data, code, sale.lines);
    if (!coupon) return reason || 'Cupón inválido';
    return (rule?.requiresCode === false && (await typedPromotionRefusal(rule, sale.client))) || coupon;
  }
  const { status = 0 } = answer.error;
  return status >= 400 && status < 500
    ? 'El servidor no pudo validar el cupón. Avisa a soporte.'
    : 'No se pudo validar el cupón con el servidor. Revisa la conexión.';
}

/** Without the server a promotion holds as the desk priced it, unless each customer's uses must be counted. */
export async function checkOffer(offer: CartDiscount, sale: AskedSale): Promise<Verdict> {
  if (offer.source !== 'DISCOUNTS') return offer;
  const rule = await readDiscountById(offer.sourceId).catch(() => null);
  if (!rule) return 'No se pudo verificar el descuento';
  if (isLimitedPerCustomer(rule) && !sale.client?.memberId) return NEEDS_MEMBER_TEXT;
  const answer = await ask(rule.code, sale);
  if (answer.success) return answer.data.valid ? offer : answer.data.reason || 'No puedes usar este descuento';
  return isLimitedPerCustomer(rule) ? 'No se pudo validar el descuento con el servidor. Revisa la conexión.' : offer;
}
