import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { fromCents, multiplyCents, type Pesos, subtractCents, toCents } from '@/common/money/cents';
import { computeCartTotals, vatIn } from '@/common/rules/sales/cart-totals';
import {
  aggregatePaymentMethod,
  cashReceivedAndChange,
  type SalePayment,
  withoutChange,
} from '@/common/rules/sales/sale-payments';
/**
 * The tills of both branches. Everything that the demo sells, and every coin that moves, is planned here first and then
 * written down in the order of time, through the books that the service keeps.
 */
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { CartItemType, PaymentMethod } from '@main/powersync/tables/enums';
import { sales } from '@main/powersync/tables/sales.tables';
import { addCashMovement, countDrawer, cutOf } from '../books/drawer';
import { bookSale, cancelSale } from '../books/sales';
import type { Bookkeeper } from '../core/bookkeeper';
import type { DemoBuilder } from './builder';

export type BranchKey = 'centro' | 'juriquilla';

/** Minutes after midnight, by weekday from Sunday on. */
const OPENING: Record<BranchKey, readonly ([from: number, to: number] | null)[]> = {
  centro: [[480, 840], ...Array<[number, number]>(5).fill([330, 1380]), [420, 1080]],
  juriquilla: [null, ...Array<[number, number]>(5).fill([360, 1320]), [480, 960]],
};

const HOLIDAYS = new Set(['01-01', '12-25']);

export function openingHours(branch: BranchKey, day: DayString): readonly [from: number, to: number] | null {
  return HOLIDAYS.has(day.slice(5)) ? null : (OPENING[branch][new Date(`${day}T12:00:00Z`).getUTCDay()] ?? null);
}

/** That day, or the last one before it on which the branch was open. */
export function openDay(branch: BranchKey, day: DayString): DayString {
  return openingHours(branch, day) ? day : openDay(branch, addDaysToDay(day, -1));
}

export interface SaleLine {
  type: CartItemType;
  description: string;
  price: Pesos;
  quantity?: number;
  referenceId?: string | null;
  /** 0 for what bears no VAT. */
  taxRate?: number;
  metadata?: object;
}

interface Shift {
  id: string;
  branch: BranchKey;
  cashier: string;
  opened: string;
  /** When the shift ends by the clock. */
  ends: string;
}

/** By then somebody has asked the cashier about a difference. */
const REVIEWED_AFTER_DAYS = 60;

/** Cashiers of the morning and of the evening. */
export type Cashiers = Record<BranchKey, readonly [morning: string, evening: string]>;

export class Till {
  readonly #demo: DemoBuilder;
  readonly #branchIds: Record<BranchKey, string>;
  readonly #cashiers: Cashiers;
  readonly #shifts = new Map<string, Shift>();
  readonly #entries: { at: string; by: string; write: (keeper: Bookkeeper) => void }[] = [];

  constructor(demo: DemoBuilder, branchIds: Record<BranchKey, string>, cashiers: Cashiers) {
    this.#demo = demo;
    this.#branchIds = branchIds;
    this.#cashiers = cashiers;
  }

  /** Something that happens at its time, between what is sold before and after it. */
  plan(at: string, by: string, write: (keeper: Bookkeeper) => void): void {
    this.#entries.push({ at, by, write });
  }

  /** The shift in which somebody charges at that time. */
  #shift(branch: BranchKey, day: DayString, minute: number): Shift {
    const [from, to] = openingHours(branch, day) ?? [480, 1080];
    const change = to - from > 720 ? from + Math.round((to - from) / 2) : to;
    const isMorning = minute < change;
    const key = `${branch} ${day} ${isMorning}`;
    let shift = this.#shifts.get(key);
    if (!shift) {
      const { random } = this.#demo;
      shift = {
        id: random.uuid(),
        branch,
        cashier: this.#cashiers[branch][isMorning ? 0 : 1],
        opened: this.#demo.at(day, (isMorning ? from : change) - random.int(0, 9)),
        ends: this.#demo.atOrNow(day, (isMorning ? change : to) + random.int(2, 15)),
      };
      this.#shifts.set(key, shift);
    }
    return shift;
  }

  /** What the customer hands over. */
  #tender(total: Pesos): SalePayment[] {
    const { random } = this.#demo;
    if (total > 600 && random.chance(0.05))
      return [
        { method: 'CASH', amount: 200 },
        { method: 'CARD', amount: fromCents(toCents(total) - toCents(200)) },
      ];
    const method = random.weighted<PaymentMethod>(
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

  /** `owed`: what of it the buyer pays another day. `isUndone`: it was a mistake, noticed at once. */
  sell(
    branch: BranchKey,
    day: DayString,
    minute: number,
    buyer: string | null,
    lines: readonly SaleLine[],
    { owed = 0, isUndone = false }: { owed?: Pesos; isUndone?: boolean } = {},
  ): { at: string; cashier: string } {
    const { random } = this.#demo;
    const { id: session_id, cashier } = this.#shift(branch, day, minute);
    const sold = lines.map(({ quantity = 1, taxRate = 0.16, ...line }) => ({ ...line, quantity, taxRate }));
    const totals = computeCartTotals(sold, 0);
    const due = fromCents(subtractCents(toCents(totals.total), toCents(owed)));
    const tendered = due > 0 ? this.#tender(due) : [];
    const { cashReceived, change } = cashReceivedAndChange(tendered, due);
    const at = this.#demo.at(day, minute + random.next());
    const id = random.uuid();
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
    if (isUndone) {
      const reason = random.pick(['Se cobró el producto equivocado', 'El cliente se arrepintió', 'Cobro repetido']);
      this.plan(this.#demo.at(day, minute + 1), cashier, (keeper) =>
        cancelSale(keeper, keeper.store.find(sales, id)!, reason, false),
      );
    }
    return { at, cashier };
  }

  /** Cash put into or taken out of a drawer; answers the movement's id and shift. */
  move(
    branch: BranchKey,
    day: DayString,
    minute: number,
    transaction_type: 'CASH_IN' | 'CASH_OUT',
    amount: Pesos,
    reason: string,
  ) {
    const { id: session_id, cashier } = this.#shift(branch, day, minute);
    const id = this.#demo.random.uuid();
    const date_time = this.#demo.at(day, minute);
    this.plan(date_time, cashier, (keeper) =>
      addCashMovement(keeper, { id, session_id, transaction_type, amount, reason, date_time }),
    );
    return { id, sessionId: session_id, cashier };
  }

  /** The latest shift of each branch stays open. */
  writeDown(): void {
    const shifts = [...this.#shifts.values()].toSorted((a, b) => (a.opened < b.opened ? -1 : 1));
    const open = new Set(
      (['centro', 'juriquilla'] as const).map((branch) => shifts.findLast((shift) => shift.branch === branch)),
    );
    for (const shift of shifts) {
      this.plan(shift.opened, shift.cashier, () => this.#open(shift));
      if (!open.has(shift)) this.plan(shift.ends, shift.cashier, (keeper) => this.#close(keeper, shift));
    }
    for (const { at, by, write } of this.#entries.toSorted((a, b) => (a.at < b.at ? -1 : 1)))
      this.#demo.book(by, at, write);
  }

  #open({ id, branch, cashier, opened }: Shift) {
    this.#demo.add(cashRegisterSessions, {
      id,
      register_id: 'MAIN-REGISTER',
      user_id: cashier,
      branch_id: this.#branchIds[branch],
      opening_balance: this.#demo.random.pick([500, 500, 500, 800, 1000]),
      opened_at: opened,
      created_at: opened,
    });
  }

  #close(keeper: Bookkeeper, { id, ends }: Shift) {
    const { random, store } = this.#demo;
    const drawer = store.find(cashRegisterSessions, id)!;
    const difference = random.weighted([
      [0, 14],
      [random.int(-40, 25), 4],
      [random.int(-250, -60), 0.6],
    ]);
    const counted = Math.max(0, countDrawer(keeper, drawer).expected_closing_balance + difference);
    const isReconciled = difference !== 0 && ends < this.#demo.at(this.#demo.daysAgo(REVIEWED_AFTER_DAYS), 0);
    store.update(cashRegisterSessions, id, {
      ...cutOf(keeper, drawer, counted),
      status: isReconciled ? 'RECONCILED' : 'CLOSED',
      closing_notes: difference < -100 ? 'Faltó dinero; se revisa con gerencia' : null,
      reconciled_at: isReconciled ? ends : null,
      reconciliation_notes: isReconciled ? 'Revisado con el cajero' : null,
    });
  }
}
