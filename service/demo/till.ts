/** The demo's sales and other money events. They are planned in any order, then booked in time order by the service's own code. */
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, multiplyCents, type Pesos, subtractCents, toCents } from '@/common/money/cents';
import { buildDiscountInfo, type CartDiscount } from '@/common/rules/discounts/cart-discount';
import { computeCartTotals, vatIn } from '@/common/rules/sales/cart-totals';
import { type DiscountCartLine, isLineEligibleFor } from '@/common/rules/sales/discount-rules';
import {
  aggregatePaymentMethod,
  cashReceivedAndChange,
  type SalePayment,
  withoutChange,
} from '@/common/rules/sales/sale-payments';
import type { CartItemType, PaymentMethod } from '@main/powersync/tables/enums';
import { sales } from '@main/powersync/tables/sales.tables';
import { bookSale, cancelSale } from '../books/sales';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput } from '../core/rows';
import type { DemoBuilder } from './builder';
import type { BranchKey } from './opening-hours';
import { discountOfSale } from './sale-discounts';
import { Shifts, type PlannedEvent, type Shift } from './shifts';
import type { Cashiers } from './staff';

export interface SaleLine {
  type: CartItemType;
  description: string;
  price: Pesos;
  quantity?: number;
  /**
   * The product's id for a product, the membership's for a membership. Discounts look the item up
   * by it.
   */
  referenceId?: string | null;
  /** 0 for items without VAT. */
  taxRate?: number;
  metadata?: object;
}

interface SaleOptions {
  /** The part that the buyer pays another day. */
  owed?: Pesos;
  /** The sale was a mistake, and the cashier cancels it at once. */
  isCancelled?: boolean;
  /** Random by default. */
  method?: PaymentMethod;
}

/**
 * A line after sell has filled in the defaults, so later code needn't handle missing values.
 */
type SoldLine = SaleLine & { quantity: number; taxRate: number };

/**
 * All that is settled when the sale is planned. Discount, totals and payments are missing because
 * #book works them out later.
 */
interface PlannedSale extends Pick<SaleOptions, 'owed' | 'method'> {
  id: string;
  at: string;
  shift: Shift;
  buyer: string | null;
  sold: readonly SoldLine[];
}

/**
 * Reads the product when the sale is booked, not when it is planned. Other kinds of item need no
 * query.
 */
function discountLineOf({ store }: Bookkeeper, line: SoldLine): DiscountCartLine {
  const { type, description, price, quantity, referenceId = null } = line;
  const product =
    type === 'PRODUCT'
      ? store.get('SELECT category_id, is_discountable FROM products WHERE id = ?', referenceId)
      : undefined;
  // Only a flag of 0 stops the discount: items that aren't products, or a product that isn't
  // found, count as discountable. The subtotal is worked out in cents, since a sum such as 0.1 * 3
  // isn't exact in floating point.
  return {
    itemType: type,
    name: description,
    productId: referenceId ?? '',
    categoryId: product ? String(product.category_id) : null,
    membershipId: type === 'MEMBERSHIP' ? referenceId : null,
    quantity,
    unitPrice: price,
    subtotal: fromCents(multiplyCents(toCents(price), quantity)),
    isDiscountable: product?.is_discountable !== 0,
    categoryIsDiscountable: true,
  };
}

/**
 * Without a discount it returns no columns at all, so the sale's head simply lacks them.
 */
function discountColumns(discount: CartDiscount | null): RowInput<typeof sales> {
  const info = buildDiscountInfo(discount);
  if (!info) return {};
  return {
    notes: discount!.name,
    discount_source_type: info.discountType,
    discount_id: info.discountId,
    loyalty_config_id: info.loyaltyConfigId,
    coupon_code: info.couponCode,
    corporate_agreement_id: info.corporateAgreementId,
    corporate_tier_id: info.corporateTierId,
    corporate_snapshot: info.corporateSnapshot && JSON.stringify(info.corporateSnapshot),
  };
}

/**
 * Collects events and books nothing until write is called. An event carries its instant, the user
 * who does it and a function that writes it, so what depends on earlier sales can wait until those
 * are booked.
 */
export class Till {
  readonly shifts: Shifts;
  readonly #demo: DemoBuilder;
  readonly #branchIds: Record<BranchKey, string>;
  /**
   * In the order of planning, which needn't be the order of time.
   */
  readonly #events: PlannedEvent[] = [];

  constructor(demo: DemoBuilder, branchIds: Record<BranchKey, string>, cashiers: Cashiers) {
    this.shifts = new Shifts(demo, branchIds, cashiers);
    this.#demo = demo;
    this.#branchIds = branchIds;
  }

  /** Plans a write that must happen between the sales before and after it. */
  plan(at: string, by: string, write: PlannedEvent['write']): void {
    this.#events.push({ at, by, write });
  }

  /** The instant, moved into the part of the shift that has passed. */
  #within({ opens, ends }: Shift, instant: string): string {
    // The end of the shift or the present, whichever comes first. In a shift from 14:00 to 22:00,
    // at 18:30, a sale planned for 19:00 moves to 18:30. The opening is applied last, so the
    // result is never before it.
    const latest = Math.min(Date.parse(ends), this.#demo.now);
    return new Date(Math.max(Date.parse(opens), Math.min(Date.parse(instant), latest))).toISOString();
  }

  /** What the customer hands over. */
  #tender(total: Pesos, chosen?: PaymentMethod): SalePayment[] {
    const { random } = this.#demo;
    // About one in twenty larger sales is split when no method is asked for: 750 becomes 200 in
    // cash and 550 by card.
    if (!chosen && total > 600 && random.chance(0.05))
      return [
        { method: 'CASH', amount: 200 },
        { method: 'CARD', amount: fromCents(toCents(total) - toCents(200)) },
      ];
    // The weights are relative: above 800 a card has 6 chances in 11, and up to 800 cash has 6 in
    // 10.5.
    const method =
      chosen ??
      random.weighted<PaymentMethod>(
        total > 800
          ? [
              ['CARD', 6],
              ['CASH', 3],
              ['TRANSFER', 2],
            ]
          : [
              ['CASH', 6],
              ['CARD', 4],
              ['TRANSFER', 0.5],
            ],
      );
    // Cash is rounded up to the next 50: 180 is paid with 200, and 200 with exactly 200. The other
    // methods pay the exact total.
    return [{ method, amount: method === 'CASH' ? Math.ceil(total / 50) * 50 : total }];
  }

  /** Priced only now: a discount depends on the sales before it, by its uses or by the member's months. */
  #book(keeper: Bookkeeper, { id, at, shift, buyer, sold, owed = 0, method }: PlannedSale): void {
    const { random } = this.#demo;
    const branchId = this.#branchIds[shift.branch];
    // Keeps the order of sold. The discounts and the sale's lines below are matched to it by
    // position.
    const lines = sold.map((line) => discountLineOf(keeper, line));
    // A sale that is partly owed gets no discount.
    const discount = owed > 0 ? null : discountOfSale(keeper, random, { buyer, branchId, lines });
    const eligibility = lines.map((line) => isLineEligibleFor(line, discount).eligible);
    const totals = computeCartTotals(sold, discount?.calculatedAmount ?? 0, eligibility);
    // What is paid now. A total of 1,200 with 700 owed leaves 500. If nothing is due, no payment
    // is made up, and the sale is booked without one.
    const due = fromCents(subtractCents(toCents(totals.total), toCents(owed)));
    const tendered = due > 0 ? this.#tender(due, method) : [];
    // For 180 due and 200 handed over in cash, the change is 20.
    const { cashReceived, change } = cashReceivedAndChange(tendered, due);
    // The head keeps the full total even if part is owed; only the status and the payments show
    // that. Every row bears the instant and the session of the shift, so the sale counts in the
    // right drawer.
    bookSale(keeper, {
      head: {
        ...discountColumns(discount),
        id,
        user_id: buyer,
        cashier_user_id: shift.cashier,
        branch_id: branchId,
        session_id: shift.id,
        subtotal: totals.subtotal,
        discount: totals.discount,
        vat: totals.vat,
        total: totals.total,
        payment_method: aggregatePaymentMethod(tendered),
        cash_received: cashReceived,
        change,
        status: owed > 0 ? 'PENDING' : 'COMPLETED',
        created_at: at,
      },
      lines: sold.map(({ type, description, price, quantity, taxRate, referenceId = null, metadata }, position) => {
        const { subtotal } = lines[position]!;
        const share = totals.lineDiscounts[position]!;
        // The tax is taken from what is left after the line's discount and isn't added to the
        // total, because prices include VAT.
        const total = subtractCents(toCents(subtotal), toCents(share));
        return {
          item_type: type,
          item_reference_id: referenceId,
          description,
          quantity,
          unit_price: price,
          subtotal,
          discount: share,
          tax_rate: taxRate,
          tax_amount: fromCents(vatIn(total, taxRate)),
          total: fromCents(total),
          metadata: metadata && JSON.stringify(metadata),
        };
      }),
      payments: withoutChange(tendered, due).map(({ method, amount }) => ({
        payment_method: method,
        amount,
        reference: method === 'CASH' ? null : String(random.int(100_000, 999_999)),
        session_id: shift.id,
        created_at: at,
      })),
    });
  }

  /** Plans a sale within that minute, at which the branch must be open. */
  sell(
    branch: BranchKey,
    day: DayString,
    minute: number,
    buyer: string | null,
    lines: readonly SaleLine[],
    { isCancelled = false, ...payment }: SaleOptions = {},
  ): { at: string; cashier: string } {
    const { random } = this.#demo;
    // There must be a shift at that minute; when the branch is closed, the next line throws.
    const shift = this.shifts.at(branch, day, minute)!;
    const { cashier } = shift;
    // A random fraction of the minute keeps sales of the same minute apart, before the instant is
    // fitted into the shift.
    const at = this.#within(shift, this.#demo.at(day, minute + random.next()));
    // The id is made now, so that the cancellation planned below can name a sale that isn't booked
    // yet.
    const id = this.#demo.newId();
    // The defaults apply only to missing values, so a tax rate of 0 stays 0.
    const sold = lines.map(({ quantity = 1, taxRate = 0.16, ...line }) => ({ ...line, quantity, taxRate }));
    this.plan(at, cashier, (keeper) => this.#book(keeper, { id, at, shift, buyer, sold, ...payment }));
    if (isCancelled) {
      const reason = random.pick(['Se cobró el producto equivocado', 'El cliente se arrepintió', 'Cobro repetido']);
      // One minute later, or at the latest instant the shift allows, which may be that of the sale
      // itself. The sale must be booked first: its row is looked up only when this event runs.
      this.plan(this.#within(shift, this.#demo.at(day, minute + 1)), cashier, (keeper) =>
        cancelSale(keeper, keeper.store.find(sales, id)!, reason, false),
      );
    }
    // The instant after fitting, which may differ from the minute asked for. Use it for rows that
    // belong to this sale.
    return { at, cashier };
  }

  /** Books everything that was planned. The drawers of the shifts in progress stay open. */
  write(): void {
    // Call it once, after all the planning: the list isn't emptied here.
    this.shifts.writeWith(this.#events);
  }
}
