/** The till: sales paid at once, later or never, and their cancellation. */
import { expect } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { fromCents, toCents } from '@/common/money/cents';
import { memberHasTerminals } from '@/common/people/terminal-resync';
import {
  buildDiscountInfo,
  type CartDiscount,
  manualDiscountCandidate,
  pricedFor,
} from '@/common/rules/discounts/cart-discount';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { APPLIES_TO_FLAGS, onlyAppliesTo } from '@/common/rules/sales/discount-rules';
import { type CartItem, discountLineOf, topupCartItem, withQuantity } from '@/features/sales/cart/public/cart-item';
import { serviceLine } from '@/features/sales/cart/public/service-line';
import { syncMemberAfterSale } from '@/features/sales/checkout/access-after-sale';
import { soldDurations } from '@/features/sales/checkout/after-sale';
import { SALE_GONE, salePaymentsLocalRecorder } from '@/features/sales/records/public/sale-payments-recorder';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { cancelSale } from '@/features/sales/records/public/use-cancel-sale';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { Random } from '../../../service/demo/random';
import { type Gym, type Turn, ZONE } from '../gym';
import type { Payment, SoldSale } from '../records';
import { openDrawer } from './drawer';

const METHODS = ['CASH', 'CARD', 'TRANSFER'] as const;

/**
 * Keeps the sale's payments and the cash in the drawer in step, both in cents. The payment's
 * session must already have a drawer in the gym's books.
 */
function book({ drawers }: Gym, sale: SoldSale, payment: Payment): void {
  sale.payments.push(payment);
  if (payment.method === 'CASH') drawers.get(payment.session)!.cash += payment.cents;
}

/**
 * Takes goods off the shelf with -1 and puts them back with 1. Items whose id matches no product
 * on the shelf, such as a visit, change nothing.
 */
function moveGoods({ shelf }: Gym, items: readonly CartItem[], sign: 1 | -1): void {
  for (const product of shelf)
    for (const item of items) if (item.id === product.id) product.left += sign * item.quantity;
}

/**
 * Returns a copy with a random rate. The taxable flag has to follow it: 0 gives false, 0.08 and
 * 0.16 give true.
 */
const taxed = (random: Random, item: CartItem): CartItem => {
  const taxRate = random.pick([0, 0.08, 0.16]);
  return { ...item, taxRate, taxable: taxRate > 0 };
};

/**
 * Every cart holds goods from the shelf, at times with a visit. A membership needs a known buyer,
 * so only then are one to three periods of a plan added, perhaps with an inscription.
 */
function fillCart({ gym: { shelf, plans }, random }: Turn, buyer: string | null): CartItem[] {
  const goods = random.shuffled(shelf).slice(0, random.int(1, 4));
  const items = goods.map(({ id, price }) =>
    withQuantity(taxed(random, { ...topupCartItem(price), id, itemType: 'PRODUCT' }), random.int(1, 3)),
  );
  if (random.chance(0.2)) items.push({ ...serviceLine(90, 0.16), id: 'visit-1', name: 'Visita', itemType: 'VISIT' });
  if (!buyer) return random.chance(0.2) ? [...items, topupCartItem(33.33)] : items;
  const { id: membershipId, price, days: durationDays } = random.pick(plans);
  const membershipData = { membershipId, membershipName: 'Plan', durationDays };
  const membership = taxed(random, { ...topupCartItem(price), itemType: 'MEMBERSHIP', membershipData });
  const inscription = taxed(random, { ...topupCartItem(400), itemType: 'INSCRIPTION' });
  return [...items, withQuantity(membership, random.int(1, 3)), ...(random.chance(0.3) ? [inscription] : [])];
}

/**
 * Gives one entry for each unit bought, not for each line: a plan of 30 days with quantity 3
 * yields three periods of 30 days, all bought today. Items without membership data yield none.
 */
const periodsOf = (items: readonly CartItem[]): SoldSale['periods'] =>
  items.flatMap(({ membershipData, quantity }) =>
    membershipData
      ? Array.from({ length: quantity }, () => ({ days: membershipData.durationDays, boughtOn: todayInZone(ZONE) }))
      : [],
  );

/**
 * Prices a fixed coupon of 9.99 against the lines of this cart, so the result belongs to these
 * items only.
 */
const couponOf = ({ couponId }: Gym, items: readonly CartItem[]): CartDiscount =>
  pricedFor(items.map(discountLineOf), {
    ...onlyAppliesTo(...APPLIES_TO_FLAGS),
    id: `coupon-${couponId}`,
    type: 'COUPON',
    source: 'DISCOUNTS',
    sourceId: couponId,
    name: 'Bienvenida',
    description: null,
    discountType: 'FIXED_AMOUNT',
    value: 9.99,
    priority: 0,
    couponCode: 'HOLA',
  });

/** Charges the cart, or leaves all or a part of it to be paid later. */
export async function charge(turn: Turn, items: CartItem[], buyer: string | null, isPending = false): Promise<void> {
  const { gym, desk, random } = turn;
  const { id: session } = await openDrawer(turn);
  // The manual discount is worked out against the undiscounted price, so this total has to come
  // first. The totals that are charged are computed again below, once the discount is known.
  const price = computeCartTotals(items, 0).total;
  // By weight, 7 sales in 11 have no discount, 2 a manual one and 2 the coupon.
  const discount = random.weighted([
    [null, 7],
    [manualDiscountCandidate(5.55, 'Cortesía', price), 2],
    [couponOf(gym, items), 2],
  ]);
  const totals = computeCartTotals(items, discount?.calculatedAmount ?? 0);
  const total = toCents(totals.total);
  // A pending sale must leave at least one cent unpaid: of a total of 10,000, at most 9,999 go by
  // card or transfer. The outer maximum keeps the range valid when the total is 0.
  const byCard = random.chance(0.4) ? random.int(0, isPending ? Math.max(0, total - 1) : total) : 0;
  const inCash = isPending ? 0 : total - byCard;
  // A total of 12,000 with 5,000 by card leaves 7,000 in cash. A pending sale with nothing paid
  // down still gets one cash line of 0 cents, while a finished sale with a total of 0 gets no line
  // at all.
  const kept = [
    ...(byCard > 0 ? [{ method: random.pick(['CARD', 'TRANSFER'] as const), cents: byCard }] : []),
    ...(inCash > 0 || (isPending && byCard === 0) ? [{ method: 'CASH' as const, cents: inCash }] : []),
  ];
  // Buyers and member ids are matched by position. Without a buyer the index is -1, which reads as
  // undefined, so no member is synced later; a pending sale skips the member as well.
  const memberId = isPending ? undefined : gym.memberIds[gym.buyers.findIndex((id) => id === buyer)];
  const opensOn = memberId && (await memberHasTerminals(memberId)) ? todayInZone(ZONE) : undefined;
  // The request carries the cash handed over, the gym's books the cash that is kept. For 12,345
  // cents due, the request says 15,000, and the drawer gains 12,345.
  const request = {
    abreLaPuertaEl: opensOn,
    branchId: gym.branchId,
    sessionId: session,
    cashierUserId: desk.person.userId,
    userId: buyer,
    items,
    totals,
    // Cash is handed over in whole notes.
    payments: kept.map(({ method, cents }) => ({
      method,
      amount: fromCents(method === 'CASH' ? Math.ceil(cents / 5000) * 5000 : cents),
    })),
    discountInfo: buildDiscountInfo(discount),
    status: isPending ? ('PENDING' as const) : ('COMPLETED' as const),
  };
  // The gym's own books are touched only after this answer is unwrapped, since they must describe
  // sales that were written.
  const { id } = unwrapApiResponse(await salesLocalWriter.create(request), '').data;

  const seller = desk.person.userId;
  const sale = { seller, total, buyer, payments: [], periods: periodsOf(items), goods: items, isCancelled: false };
  gym.sales.set(id, sale);
  // These payments are stored without an id, unlike those that payOnAccount adds. The cancellation
  // uses this difference to tell them apart.
  for (const payment of kept) book(gym, sale, { ...payment, session });
  moveGoods(gym, items, -1);
  const durations = soldDurations(items);
  // Only a known member who bought some duration needs syncing. The fingerprint prompt is a
  // function that does nothing, as there is no screen to show it.
  if (memberId && durations.length > 0)
    await syncMemberAfterSale({ memberId, saleId: id, durations, opensOn, timeZone: ZONE, askForFingerprint() {} });
}

export async function sellPaid(turn: Turn): Promise<void> {
  const buyer = turn.random.chance(0.5) ? turn.random.pick(turn.gym.buyers) : null;
  await charge(turn, fillCart(turn, buyer), buyer);
}

export async function sellOnAccount(turn: Turn): Promise<void> {
  // Filling the cart without a buyer keeps memberships out, and top-ups and visits are removed
  // here. The buyer who will owe the sale is picked afterwards.
  const items = fillCart(turn, null).filter(({ itemType }) => itemType !== 'TOPUP' && itemType !== 'VISIT');
  await charge(turn, items, turn.random.pick(turn.gym.buyers), true);
}

export async function payOnAccount(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const owed = await desk.rows<{ id: string; remaining_amount: number }>(
    `SELECT id, remaining_amount FROM sales WHERE status <> 'CANCELLED' AND remaining_amount > 0 ORDER BY created_at`,
  );
  if (owed.length === 0) return;
  const { id: session } = await openDrawer(turn);
  const { id: saleId, remaining_amount } = random.pick(owed);
  // Settles the whole rest or a part of it, from one cent up. The row holds an amount of money, so
  // it is turned into cents before drawing.
  const cents = random.chance(0.5) ? toCents(remaining_amount) : random.int(1, toCents(remaining_amount));
  const method = random.pick(METHODS);
  const { userId: receivedById, role } = desk.person;
  const input = { saleId, amount: fromCents(cents), paymentMethod: method, sessionId: session, receivedById };
  const answer = await salePaymentsLocalRecorder.create(input);
  if (!answer.success && answer.error.message === SALE_GONE) {
    // After a change of shift the sync takes a colleague's sales away from the cashier, at any moment.
    expect(role).toBe('cashier');
    // Only somebody else's sale may vanish like this. If the cashier's own sale were gone, the
    // test has to fail.
    expect(gym.sales.get(saleId)!.seller).not.toBe(receivedById);
    return;
  }
  const { id } = unwrapApiResponse(answer, '').data;
  // The id is kept with the payment so that a cancellation can look for its reversal in the
  // backend.
  book(gym, gym.sales.get(saleId)!, { id, method, cents, session });
}

export async function cancel(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const { store, sales } = gym;
  const known = await desk.rows<{ id: string }>(
    `SELECT id FROM sales WHERE status <> 'CANCELLED' AND folio IS NOT NULL ORDER BY created_at`,
  );
  const { drawer } = await openDrawer(turn);
  // A drawer can't return more cash than it holds.
  const returnable = known.filter(({ id }) =>
    sales.get(id)!.payments.every(({ method, cents }) => method !== 'CASH' || cents <= drawer.cash),
  );
  // Every sale on the list may include a cash payment larger than what the drawer holds now, which
  // leaves nothing to cancel.
  if (returnable.length === 0) return;
  const { id } = random.pick(returnable);
  const sale = sales.get(id)!;
  // Without an answer the user tries again.
  if (!(await cancelSale({ id })).success) await cancelSale({ id });
  // The backend's status decides, whatever the two attempts answered. A sale that is already
  // marked was undone in an earlier turn, and going on would return its cash and goods again.
  if (sale.isCancelled || store.get('SELECT status FROM sales WHERE id = ?', id)!.status !== 'CANCELLED') return;
  sale.isCancelled = true;
  const reversed = store.all('SELECT id FROM sale_payments WHERE sale_id = ? AND is_reversal = 1', id);
  // Payments made with the sale have no id and count as reversed along with it. A later payment
  // counts only if the backend holds a reversal under its id.
  for (const payment of sale.payments)
    payment.isReversed = !payment.id || reversed.some((row) => row.id === payment.id);
  // Skips the cash line of 0 cents that a pending sale may carry.
  const returned = sale.payments.find(({ method, cents, isReversed }) => isReversed && method === 'CASH' && cents > 0);
  // The cash leaves the drawer open now, which need not be the one that took the payment. Both
  // figures move by the same amount, or by 0 if no cash was reversed.
  drawer.cash -= returned?.cents ?? 0;
  drawer.returned += returned?.cents ?? 0;
  // Uses the items stored at the sale, so exactly what was taken off the shelf goes back.
  moveGoods(gym, sale.goods, 1);
}
