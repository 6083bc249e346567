/**
 * The tills of both branches: every sale of the demo passes here, so that folios run in order of time, each payment
 * lies in the shift that took it, and the cuts add up.
 */
import { cashRegisterSessions, cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import type { CartItemType, PaymentMethod } from '@main/powersync/tables/enums';
import { salesFolios } from '@main/powersync/tables/gym.tables';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { roundMoney, sumMoney } from '@/common/money/cents';
import { composeFolio, FOLIO_PAD_WIDE } from '@/common/text/folios';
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
  price: number;
  quantity?: number;
  referenceId?: string | null;
  taxRate?: number;
  discount?: number;
  metadata?: object;
}

export interface DemoSale {
  id: string;
  branch: BranchKey;
  at: string;
  cashier: string;
  method: PaymentMethod;
  total: number;
}

interface PlannedSale extends DemoSale {
  buyer: string | null;
  lines: readonly SaleLine[];
  session: Shift;
  /** What of the total is still owed. */
  owed: number;
  discountId?: string | null;
}

interface Shift {
  id: string;
  branch: BranchKey;
  cashier: string;
  opened: string;
  /** When the shift ends by the clock. */
  ends: string;
  opening: number;
  cash: number[];
  moves: { type: 'CASH_IN' | 'CASH_OUT'; amount: number; reason: string; at: string; id: string }[];
}

/** Cashiers of the morning and of the evening. */
export type Cashiers = Record<BranchKey, readonly [morning: string, evening: string]>;

const CARD_COMMISSION = 0.032 * 1.16;
/** Movements of older shifts are only in the totals of their cuts. */
const DAYS_WITH_MOVEMENTS = 60;

export class Till {
  readonly #demo: DemoBuilder;
  readonly #branchIds: Record<BranchKey, string>;
  readonly #cashiers: Cashiers;
  readonly #shifts = new Map<string, Shift>();
  readonly #sales: PlannedSale[] = [];

  constructor(demo: DemoBuilder, branchIds: Record<BranchKey, string>, cashiers: Cashiers) {
    this.#demo = demo;
    this.#branchIds = branchIds;
    this.#cashiers = cashiers;
  }

  /** The shift in which somebody charges at that time. */
  shift(branch: BranchKey, day: DayString, minute: number): Shift {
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
        opened: this.#demo.at(day, (isMorning ? from : change) + random.int(0, 9)),
        ends: this.#demo.at(day, (isMorning ? change : to) + random.int(2, 15)),
        opening: random.pick([500, 500, 500, 800, 1000]),
        cash: [],
        moves: [],
      };
      this.#shifts.set(key, shift);
    }
    return shift;
  }

  sell(
    branch: BranchKey,
    day: DayString,
    minute: number,
    buyer: string | null,
    lines: readonly SaleLine[],
    options: { owed?: number; discountId?: string | null } = {},
  ): DemoSale {
    const { random } = this.#demo;
    const session = this.shift(branch, day, minute);
    const total = sumMoney(lines.map(({ price, quantity = 1, discount = 0 }) => price * quantity - discount));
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
    const sale: PlannedSale = {
      id: random.uuid(),
      branch,
      at: this.#demo.at(day, minute + random.next()),
      cashier: session.cashier,
      method,
      total,
      buyer,
      lines,
      session,
      owed: options.owed ?? 0,
      discountId: options.discountId,
    };
    this.#sales.push(sale);
    if (method === 'CASH') session.cash.push(total - sale.owed);
    return sale;
  }

  /** Cash put into or taken out of a drawer; answers the movement's id and shift. */
  move(
    branch: BranchKey,
    day: DayString,
    minute: number,
    type: 'CASH_IN' | 'CASH_OUT',
    amount: number,
    reason: string,
  ) {
    const shift = this.shift(branch, day, minute);
    const id = this.#demo.random.uuid();
    shift.moves.push({ type, amount, reason, at: this.#demo.at(day, minute), id });
    return { id, sessionId: shift.id, cashier: shift.cashier };
  }

  /** Writes everything down. The latest shift of each branch stays open. */
  writeDown(): void {
    const shifts = [...this.#shifts.values()].toSorted((a, b) => (a.opened < b.opened ? -1 : 1));
    const open = new Set(
      (['centro', 'juriquilla'] as const).map((branch) => shifts.findLast((shift) => shift.branch === branch)),
    );
    for (const shift of shifts) this.#writeShift(shift, open.has(shift));
    const numbers: Record<BranchKey, number> = { centro: 0, juriquilla: 0 };
    for (const sale of this.#sales.toSorted((a, b) => (a.at < b.at ? -1 : 1)))
      this.#writeSale(sale, ++numbers[sale.branch]);
    for (const branch of ['centro', 'juriquilla'] as const)
      this.#demo.store.run(
        `UPDATE ${salesFolios.name} SET last_number = ? WHERE branch_id = ?`,
        numbers[branch],
        this.#branchIds[branch],
      );
  }

  #writeShift({ id, branch, cashier, opened, ends, opening, cash, moves }: Shift, isOpen: boolean) {
    const { random } = this.#demo;
    const sumOf = (type: string) => sumMoney(moves.filter((move) => move.type === type).map(({ amount }) => amount));
    const [total_sales, total_cash_in, total_cash_out] = [sumMoney(cash), sumOf('CASH_IN'), sumOf('CASH_OUT')];
    const expected = roundMoney(opening + total_sales + total_cash_in - total_cash_out);
    const discrepancy = random.weighted([
      [0, 14],
      [random.int(-40, 25), 4],
      [random.int(-250, -60), 0.6],
    ]);
    const isRecent = this.#isRecent(opened);
    const isReconciled = !isRecent && discrepancy !== 0;
    this.#demo.add(cashRegisterSessions, {
      id,
      register_id: 'MAIN-REGISTER',
      user_id: cashier,
      branch_id: this.#branchIds[branch],
      opening_balance: opening,
      opened_at: opened,
      created_at: opened,
      ...(!isOpen && {
        status: isReconciled ? 'RECONCILED' : 'CLOSED',
        expected_closing_balance: expected,
        actual_closing_balance: expected + discrepancy,
        discrepancy,
        closed_at: ends,
        updated_at: ends,
        total_sales,
        total_cash_in,
        total_cash_out,
        transaction_count: cash.length + moves.length,
        closing_notes: discrepancy < -100 ? 'Faltó dinero; se revisa con gerencia' : null,
        reconciled_at: isReconciled ? ends : null,
        reconciliation_notes: isReconciled ? 'Revisado con el cajero' : null,
      }),
    });
    for (const { type, amount, reason, at, id: moveId } of moves)
      this.#demo.add(cashRegisterTransactions, {
        id: moveId,
        session_id: id,
        user_id: cashier,
        transaction_type: type,
        amount,
        reason,
        date_time: at,
        created_at: at,
      });
  }

  #isRecent(instant: string): boolean {
    return this.#demo.now - Date.parse(instant) < DAYS_WITH_MOVEMENTS * 86_400_000;
  }

  #writeSale(sale: PlannedSale, number: number) {
    const { id, branch, at, cashier, method, total, buyer, lines, session, owed, discountId } = sale;
    const demo = this.#demo;
    const common = { created_at: at, gym_id: demo.gymId };
    const paid = roundMoney(total - owed);
    const taxOf = (amount: number, rate: number) => roundMoney(amount - amount / (1 + rate));
    const written = lines.map((line) => {
      const { price, quantity = 1, discount = 0, taxRate = 0.16 } = line;
      const lineTotal = roundMoney(price * quantity - discount);
      return { ...line, quantity, discount, taxRate, lineTotal, tax: taxOf(lineTotal, taxRate) };
    });
    const vat = sumMoney(written.map(({ tax }) => tax));
    const exempt = sumMoney(written.filter(({ taxRate }) => taxRate === 0).map(({ lineTotal }) => lineTotal));
    const taxed = roundMoney(total - vat - exempt);
    const received = method === 'CASH' ? Math.ceil(paid / 50) * 50 : null;
    const prefix = branch === 'centro' ? 'QRO' : 'JUR';
    demo.add(sales, {
      ...common,
      id,
      folio: composeFolio(prefix, number, FOLIO_PAD_WIDE),
      user_id: buyer,
      cashier_user_id: cashier,
      branch_id: this.#branchIds[branch],
      session_id: session.id,
      subtotal: roundMoney(total - vat),
      subtotal_exempt: exempt,
      subtotal_taxed: taxed,
      discount: sumMoney(written.map(({ discount }) => discount)),
      vat,
      vat_breakdown: JSON.stringify({ exempt, border: { base: 0, tax: 0 }, general: { base: taxed, tax: vat } }),
      total,
      payment_method: method,
      cash_received: received,
      change: received && roundMoney(received - paid),
      status: owed > 0 ? 'PENDING' : 'COMPLETED',
      payment_status: owed === 0 ? 'paid' : paid > 0 ? 'partial' : 'pending',
      paid_amount: paid,
      remaining_amount: owed,
      discount_id: discountId,
      discount_source_type: discountId ? 'AUTOMATIC' : null,
    });
    for (const {
      type,
      description,
      price,
      quantity,
      discount,
      taxRate,
      lineTotal,
      tax,
      referenceId,
      metadata,
    } of written)
      demo.add(saleDetails, {
        ...common,
        sale_id: id,
        cashier_user_id: cashier,
        item_type: type,
        item_reference_id: referenceId,
        description,
        quantity,
        unit_price: price,
        subtotal: roundMoney(price * quantity),
        discount,
        tax_rate: taxRate,
        tax_amount: tax,
        tax_factor: taxRate === 0 ? 'EXENTO' : 'TASA',
        total: lineTotal,
        cost_amount: type === 'TOPUP' ? roundMoney(lineTotal * 0.96) : null,
        metadata: metadata && JSON.stringify(metadata),
      });
    if (paid === 0) return;
    const commission = method === 'CARD' ? roundMoney(paid * CARD_COMMISSION) : 0;
    demo.add(salePayments, {
      ...common,
      sale_id: id,
      payment_method: method,
      amount: paid,
      reference: method === 'CASH' ? null : String(demo.random.int(100_000, 999_999)),
      session_id: session.id,
      received_by_id: cashier,
      payment_date_time: at,
      ...(method === 'CARD' && { commission_rate: CARD_COMMISSION * 100, commission_amount: commission }),
      net_amount: roundMoney(paid - commission),
    });
    if (method === 'CASH' && this.#isRecent(session.opened))
      demo.add(cashRegisterTransactions, {
        ...common,
        session_id: session.id,
        user_id: cashier,
        transaction_type: 'SALE_PAYMENT',
        amount: paid,
        related_sale_id: id,
        date_time: at,
      });
  }
}
