/** The demo's sales and other money events. They are planned in any order, then booked in time order by the service's own code. */
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, multiplyCents, type Pesos, subtractCents, toCents } from '@/common/money/cents';
import { computeCartTotals, vatIn } from '@/common/rules/sales/cart-totals';
import {
  aggregatePaymentMethod,
  cashReceivedAndChange,
  type SalePayment,
  withoutChange,
} from '@/common/rules/sales/sale-payments';
import type { CartItemType, PaymentMethod } from '@main/powersync/tables/enums';
import { sales } from '@main/powersync/tables/sales.tables';
import { bookSale, cancelSale } from '../books/sales';
import type { DemoBuilder } from './builder';
import type { BranchKey } from './opening-hours';
import { Shifts, type PlannedEvent, type Shift } from './shifts';
import type { Cashiers } from './staff';

export interface SaleLine {
  type: CartItemType;
  description: string;
  price: Pesos;
  quantity?: number;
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

export class Till {
  readonly shifts: Shifts;
  readonly #demo: DemoBuilder;
  readonly #branchIds: Record<BranchKey, string>;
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
    const latest = Math.min(Date.parse(ends), this.#demo.now);
    return new Date(Math.max(Date.parse(opens), Math.min(Date.parse(instant), latest))).toISOString();
  }

  /** What the customer hands over. */
  #tender(total: Pesos, chosen?: PaymentMethod): SalePayment[] {
    const { random } = this.#demo;
    if (!chosen && total > 600 && random.chance(0.05))
      return [
        { method: 'CASH', amount: 200 },
        { method: 'CARD', amount: fromCents(toCents(total) - toCents(200)) },
      ];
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
    return [{ method, amount: method === 'CASH' ? Math.ceil(total / 50) * 50 : total }];
  }

  /** Plans a sale within that minute, at which the branch must be open. */
  sell(
    branch: BranchKey,
    day: DayString,
    minute: number,
    buyer: string | null,
    lines: readonly SaleLine[],
    { owed = 0, isCancelled = false, method }: SaleOptions = {},
  ): { at: string; cashier: string } {
    const { random } = this.#demo;
    const shift = this.shifts.at(branch, day, minute)!;
    const { id: session_id, cashier } = shift;
    const sold = lines.map(({ quantity = 1, taxRate = 0.16, ...line }) => ({ ...line, quantity, taxRate }));
    const totals = computeCartTotals(sold, 0);
    const due = fromCents(subtractCents(toCents(totals.total), toCents(owed)));
    const tendered = due > 0 ? this.#tender(due, method) : [];
    const { cashReceived, change } = cashReceivedAndChange(tendered, due);
    const at = this.#within(shift, this.#demo.at(day, minute + random.next()));
    const id = this.#demo.newId();
    this.plan(at, cashier, (keeper) =>
      bookSale(keeper, {
        head: {
          id,
          user_id: buyer,
          cashier_user_id: cashier,
          branch_id: this.#branchIds[branch],
          session_id,
          subtotal: totals.subtotal,
          vat: totals.vat,
          total: totals.total,
          payment_method: aggregatePaymentMethod(tendered),
          cash_received: cashReceived,
          change,
          status: owed > 0 ? 'PENDING' : 'COMPLETED',
          created_at: at,
        },
        lines: sold.map(({ type, description, price, quantity, taxRate, referenceId = null, metadata }) => {
          const total = multiplyCents(toCents(price), quantity);
          return {
            item_type: type,
            item_reference_id: referenceId,
            description,
            quantity,
            unit_price: price,
            subtotal: fromCents(total),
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
          session_id,
          created_at: at,
        })),
      }),
    );
    if (isCancelled) {
      const reason = random.pick(['Se cobró el producto equivocado', 'El cliente se arrepintió', 'Cobro repetido']);
      this.plan(this.#within(shift, this.#demo.at(day, minute + 1)), cashier, (keeper) =>
        cancelSale(keeper, keeper.store.find(sales, id)!, reason, false),
      );
    }
    return { at, cashier };
  }

  /** Books everything that was planned. The drawers of the shifts in progress stay open. */
  write(): void {
    this.shifts.writeWith(this.#events);
  }
}
