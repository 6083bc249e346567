/** What the counter sells besides memberships: products, visits and top-ups, and the goods that this takes. */
import { HOUR_MS } from '@/common/days/time-zones';
import { TOPUP_LINE_NAME } from '@/common/rules/sales/phone-topups';
import { products as productTable } from '@main/powersync/tables/products.tables';
import type { DemoBuilder } from './builder';
import type { DemoProduct } from './catalogue';
import { dailyRecordDays, footfallOn } from './history';
import type { Regular } from './members';
import { BRANCH_KEYS, busyMinute, type BranchKey } from './opening-hours';
import type { NeededGoods } from './purchase-orders';
import type { SaleLine, Till } from './till';

/** The daily figures are for a gym of this many members. */
const USUAL_MEMBERS = 2000;
/**
 * Scaled by gym size, footfall and chance: with 1,000 members, normal footfall and a middling
 * draw, centro gets 23 × 0.5 = 11.5, rounded to 12.
 */
const TICKETS_PER_DAY = { centro: 23, juriquilla: 12 };
/** One sale in so many is cancelled. */
const TICKETS_PER_MISTAKE = 25;
/** Of the sales that aren't a member's. */
const STAFF_SHARE = 0.06;
/** Unpaid sales older than this would have been collected. */
const DEBT_DAYS = 25;
/**
 * 'paid' leaves the payment method to the till, while 'paid in cash' fixes it. 'owed' takes effect
 * only with a known member as buyer.
 */
type Ending = 'paid' | 'paid in cash' | 'owed' | 'cancelled';
/** However briefly a drawer has been open, it has these sales. */
const LEAST_SALES_IN_SHIFT: readonly Ending[] = ['paid in cash', 'paid in cash', 'paid in cash', 'owed', 'cancelled'];

export type CounterProduct = Pick<DemoProduct, 'id' | 'name' | 'price' | 'taxRate' | 'weekly' | 'hasStock'>;

/**
 * One product of one sale. The time and the cashier are those that the till answered.
 */
interface Sold {
  product: CounterProduct;
  quantity: number;
  at: string;
  branch: BranchKey;
  cashier: string;
}

/** Plans the sales. Answers what has to be delivered for them. */
export function addCounterSales(
  demo: DemoBuilder,
  till: Till,
  products: readonly CounterProduct[],
  members: readonly Regular[],
): NeededGoods[] {
  const { random } = demo;
  const size = members.length / USUAL_MEMBERS;
  const byDemand = products.map((product) => [product, product.weekly] as const);
  const current = members.filter(({ isCurrent }) => isCurrent);
  const staff = demo.store
    .all('SELECT user_id FROM "EMPLOYEES" WHERE is_active = 1 AND deleted_at IS NULL')
    .map(({ user_id }) => String(user_id));
  const sold: Sold[] = [];
  // Runs on across days and branches, so the cancelled sales are spread evenly. Sales with a
  // wanted ending don't count.
  let tickets = 0;

  const usualEnding = (buyer: string | null, day: string): Ending => {
    if (++tickets % TICKETS_PER_MISTAKE === 0) return 'cancelled';
    return buyer && day > demo.daysAgo(DEBT_DAYS) && random.chance(0.05) ? 'owed' : 'paid';
  };

  const sellProducts = (branch: BranchKey, day: string, minute: number, wanted?: Ending) => {
    // Only somebody the gym knows may owe.
    const buyers = wanted === 'owed' ? current.filter(({ since }) => since < day) : random.chance(0.4) ? current : [];
    const member = buyers.length > 0 ? random.pick(buyers) : null;
    // Somebody who joined on that day or later can't have bought then as a member, so the sale
    // becomes anonymous.
    const buyer = member && member.since < day ? member.person.id : null;
    const length = random.weighted([
      [1, 7],
      [2, 3],
      [3, 0.7],
    ]);
    // The same product can be drawn twice and the Set drops the repeat, so `length` is the most a
    // ticket can have.
    const items = [...new Set(Array.from({ length }, () => random.weighted(byDemand)))].map((product) => ({
      product,
      quantity: product.price < 60 && random.chance(0.15) ? 2 : 1,
    }));
    const lines = items.map(({ product: { id, name, price, taxRate }, quantity }): SaleLine => ({
      type: 'PRODUCT',
      description: name,
      price,
      quantity,
      referenceId: id,
      taxRate,
    }));
    const ending = wanted ?? usualEnding(buyer, day);
    const customer = buyer ?? (staff.length > 0 && random.chance(STAFF_SHARE) ? random.pick(staff) : null);
    // Only the first item is left unpaid: two at 45 leave a debt of 90, whatever else is on the
    // ticket. If no buyer was found, nothing is owed and the sale counts as paid.
    const sale = till.sell(branch, day, minute, customer, lines, {
      isCancelled: ending === 'cancelled',
      owed: ending === 'owed' && buyer ? items[0]!.product.price * items[0]!.quantity : 0,
      method: ending === 'paid in cash' ? 'CASH' : undefined,
    });
    // Services need no delivery, so they are left out here.
    for (const item of items) if (item.product.hasStock) sold.push({ ...item, ...sale, branch });
  };

  for (const day of demo.daysToFill(dailyRecordDays(members.length)))
    for (const branch of BRANCH_KEYS) {
      const wanted = Math.round(TICKETS_PER_DAY[branch] * size * footfallOn(day) * (0.8 + random.next() * 0.4));
      for (let ticket = 0; ticket < wanted; ticket++) {
        const minute = busyMinute(demo, branch, day);
        // A ticket outside the span to fill is dropped and not drawn again. A day that is partly
        // on record thus gets only the share of its remaining hours, and nothing twice.
        if (minute !== null && demo.isToFill(day, minute)) sellProducts(branch, day, minute);
      }
      addVisits(demo, branch, day, till, size * footfallOn(day));
    }

  const thisMinute = Math.floor(demo.minuteOfToday(demo.now));
  for (const branch of BRANCH_KEYS) {
    const shift = till.shifts.at(branch, demo.today, thisMinute);
    // Without a shift at this minute there is no drawer to fill, and a continued one gets no
    // guaranteed sales.
    if (!shift || till.shifts.isContinued(shift)) continue;
    // Drawing between opening and now keeps these sales inside the shift and out of the future.
    const firstMinute = Math.floor(demo.minuteOfToday(Date.parse(shift.opens)));
    for (const ending of LEAST_SALES_IN_SHIFT)
      sellProducts(branch, demo.today, random.int(firstMinute, thisMinute), ending);
  }

  // Keyed by the product object itself, which works because each sale holds the very object from
  // `products`.
  const byProduct = new Map<CounterProduct, Sold[]>();
  for (const one of sold) {
    if (!byProduct.has(one.product)) byProduct.set(one.product, []);
    byProduct.get(one.product)!.push(one);
  }
  return [...byProduct].flatMap(([product, sales]) => goodsFor(demo, product, sales));
}

function addVisits(demo: DemoBuilder, branch: BranchKey, day: string, till: Till, size: number): void {
  const { random } = demo;
  const sell = (line: SaleLine) => {
    const minute = busyMinute(demo, branch, day);
    if (minute !== null && demo.isToFill(day, minute)) till.sell(branch, day, minute, null, [line]);
  };
  // `size` already includes the day's footfall: 4 visits at size 0.5 become 2.
  const visits = Math.round(random.int(0, 4) * size);
  for (let visit = 0; visit < visits; visit++)
    sell({ type: 'VISIT', description: 'Visita', price: branch === 'centro' ? 90 : 120 });
  if (random.chance(0.35 * size)) {
    const price = random.pick([50, 100, 100, 200]);
    sell({ type: 'TOPUP', description: TOPUP_LINE_NAME, price, taxRate: 0 });
  }
}

/** The deliveries that keep a product's stock from going below zero. An earlier one does so too. */
function goodsFor(demo: DemoBuilder, product: CounterProduct, sales: readonly Sold[]): NeededGoods[] {
  // About three weeks' demand in boxes of six, at least one box: 5 a week is 15, rounded up to 18.
  const lot = Math.max(6, Math.ceil((product.weekly * 3) / 6) * 6);
  // Due an hour before the sale, but not before `since`, where the existing records end.
  const neededFor = ({ at, branch, cashier }: Sold, quantity: number): NeededGoods => ({
    productId: product.id,
    quantity,
    by: new Date(Math.max(Date.parse(at) - HOUR_MS, demo.since)).toISOString(),
    branch,
    cashier,
  });
  // The times are ISO strings in UTC, so comparing them as text gives the order in time.
  const latestFirst = sales.toSorted((a, b) => (a.at > b.at ? -1 : 1));
  let stock = demo.store.find(productTable, product.id)!.current_stock!;

  if (demo.since > 0) {
    // An existing gym keeps its stock and gets one delivery before the earliest new sale. With 40
    // sold, 10 in stock and lots of 18, the shortfall of 30 takes two lots.
    const shortfall = sales.reduce((sum, { quantity }) => sum + quantity, 0) - stock;
    return shortfall > 0 ? [neededFor(latestFirst.at(-1)!, Math.ceil(shortfall / lot) * lot)] : [];
  }
  // A new gym's catalogue gives today's stock, so the stock before the first sale is worked out backwards.
  const needed: NeededGoods[] = [];
  // Undoes each sale, newest first. Once the stock before a sale reaches one and a half lots, one
  // lot is taken to have arrived just before it: with lots of 18, 20 left and 8 sold make 28, so
  // 10 were there before the delivery. At least half a lot remains, so it can't go negative.
  for (const sale of latestFirst) {
    stock += sale.quantity;
    if (stock < lot * 1.5) continue;
    stock -= lot;
    needed.push(neededFor(sale, lot));
  }
  // The table now holds the stock before the first sale, which is also what `planCounts` starts
  // from.
  demo.store.update(productTable, product.id, { current_stock: stock });
  return needed;
}
