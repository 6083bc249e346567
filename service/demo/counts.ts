/**
 * Weekly counts of the stock. One product is under watch after a shortage that nobody could explain, and the last count
 * left a shortage to look into and a surplus to decide on. The next count is due.
 */
import type { CountDifferenceReason } from '@main/powersync/tables/enums';
import { inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { applyCount, type CapturedLine, type Decision, resolveCount } from '../books/counts';
import { stockAt } from '../books/stock';
import type { Bookkeeper } from '../core/bookkeeper';
import type { DemoBuilder } from './builder';
import type { Catalogue, DemoProduct } from './catalogue';
import type { Essentials } from './essentials';
import type { Till } from './till';

const COUNTS = 12;
/**
 * With a count every 7 days, the twelve reach from 85 to 8 days ago.
 */
const LAST_DAYS_AGO = 8;
/** The best sellers and one expensive product are counted every time, the others in turn. */
const EVERY_TIME = 7;
const IN_TURN = 10;
/**
 * Compared with the sale price, whereas CHEAP is compared with the cost.
 */
const EXPENSIVE = 300;
const CHEAP = 50;

interface Finding {
  /** 0 for the last count. */
  countsAgo: number;
  /** Among those that are counted every time. */
  product: number;
  /** Negative for what was missing. */
  difference: number;
  reason: CountDifferenceReason;
  note?: string;
  /**
   * Left out where the difference is still open.
   */
  decision?: Omit<Decision, 'lineId'>;
}

const WATCHED = 2;
/**
 * The expensive product comes right after the best sellers, whose positions are 0 to 6.
 */
const DEAR = EVERY_TIME;

/**
 * `product` is a position in `regular`, so 0 to 7. A count can have several findings, but only one
 * for each product.
 */
const FINDINGS: readonly Finding[] = [
  {
    countsAgo: 4,
    product: 4,
    difference: -5,
    reason: 'TRANSFER',
    note: 'Creo que se los llevaron a Juriquilla',
    decision: { decision: 'REJECT', resolutionNote: 'Estaban en la bodega, detrás de las cajas de agua' },
  },
  {
    countsAgo: 3,
    product: 3,
    difference: -2,
    reason: 'BREAKAGE',
    note: 'Se cayó una caja al acomodar el refrigerador',
    decision: { decision: 'APPROVE' },
  },
  { countsAgo: 2, product: WATCHED, difference: -3, reason: 'UNKNOWN', decision: { decision: 'APPROVE' } },
  { countsAgo: 1, product: 5, difference: -2, reason: 'UNKNOWN', decision: { decision: 'RECOUNT' } },
  { countsAgo: 0, product: DEAR, difference: -2, reason: 'UNKNOWN' },
  {
    countsAgo: 0,
    product: 1,
    difference: 4,
    reason: 'RECEIVING_ERROR',
    note: 'Llegaron más de las que dice el último pedido',
  },
];

interface Counted {
  product: DemoProduct;
  isRegular: boolean;
  difference: number;
  finding?: Finding;
  notFound: boolean;
}

function linesOf(demo: DemoBuilder, keeper: Bookkeeper, counted: readonly Counted[]): CapturedLine[] {
  return counted.map(({ product, isRegular, difference, finding, notFound }, at) => {
    // Lines are 40 seconds apart and end before the submission: the first of 18 is counted 12
    // minutes earlier, at 11:28, after the start at 11:15.
    const counted_at = new Date(keeper.clock.now() - (counted.length - at) * 40_000).toISOString();
    // Looked up when the plan runs and for the moment of counting, so the difference is set
    // against the stock of that moment and not today's.
    const { stock } = stockAt(keeper, product.id, counted_at);
    return {
      id: demo.newId(),
      product_id: product.id,
      abc_class: isRegular ? 'A' : 'B',
      selection_reason: 'CYCLE',
      counted_qty: notFound ? null : Math.max(0, stock + difference),
      not_found: notFound,
      expected_qty: notFound ? null : stock,
      counted_at,
      reason: finding?.reason,
      reason_note: finding?.note,
    };
  });
}

/** For a new gym. Call it while only the stock before the first sale is known: what goes missing is added to it. */
export function planCounts(demo: DemoBuilder, gym: Essentials, till: Till, catalogue: Catalogue): void {
  const { random, store } = demo;
  const [owner, counter] = ['direccion@animo.example', 'recepcion@animo.example'].map((email) => gym.accounts[email]!);
  const byDemand = catalogue.products.filter(({ hasStock }) => hasStock).toSorted((a, b) => b.weekly - a.weekly);
  const regular = [...byDemand.slice(0, EVERY_TIME), byDemand.find(({ price }) => price > EXPENSIVE)!];
  const others = byDemand.filter((product) => !regular.includes(product));

  for (let countsAgo = COUNTS - 1; countsAgo >= 0; countsAgo--) {
    const daysAgo = LAST_DAYS_AGO + countsAgo * 7;
    // Each count takes a block of ten next to that of the following week and wraps around at the
    // end: with 45 others, the oldest starts at 110 % 45 = 20.
    const inTurn = Array.from({ length: IN_TURN }, (_, at) => others[(countsAgo * IN_TURN + at) % others.length]!);
    const counted = [...regular, ...inTurn].map((product, at): Counted => {
      // Findings name positions below 8, so they never fall on a product counted in turn.
      const finding = FINDINGS.find((one) => one.countsAgo === countsAgo && one.product === at);
      const isRegular = at < regular.length;
      // Small enough to be corrected without a question.
      const slip = !isRegular && product.cost < CHEAP && random.chance(0.2) ? random.pick([-1, -1, 1]) : 0;
      // Not combined with a slip, since a product that wasn't found has no counted quantity to be
      // wrong.
      const notFound = !isRegular && slip === 0 && random.chance(0.03);
      return { product, isRegular, difference: finding?.difference ?? slip, finding, notFound };
    });
    // A loss that the count will take off is first added to the opening stock: a difference of -3
    // raises it by 3. Otherwise later sales could run short. Rejected, recounted and open
    // differences are left out, as are surpluses.
    for (const { product, difference, finding } of counted)
      if (difference < 0 && (!finding || finding.decision?.decision === 'APPROVE'))
        store.run('UPDATE products SET current_stock = current_stock - ? WHERE id = ?', difference, product.id);

    const id = demo.newId();
    // Shared by both plans: the count fills it when it runs, and the decision on the next day
    // reads the line ids from it. Reading them while planning would find it empty.
    let lines: CapturedLine[] = [];
    till.plan(demo.at(demo.daysAgo(daysAgo), '11:40'), counter!, (keeper) => {
      lines = linesOf(demo, keeper, counted);
      store.insert(inventoryCounts, {
        id,
        gym_id: demo.gymId,
        branch_id: gym.branchIds.centro,
        counted_by_user_id: counter,
        scope: 'CYCLE_ABC',
        status: 'SUBMITTED',
        started_at: demo.at(demo.daysAgo(daysAgo), '11:15'),
        submitted_at: keeper.clock.iso(),
        planned_count: lines.length,
      });
      // The count row is inserted first, since the lines are applied under its id.
      applyCount(keeper, id, lines);
    });
    // Positions in `counted` and `lines` match, because `linesOf` keeps the order.
    counted.forEach(({ finding }, at) => {
      const decision = finding?.decision;
      if (decision)
        till.plan(demo.at(demo.daysAgo(daysAgo - 1), '17:20'), owner!, (keeper) =>
          resolveCount(keeper, store.find(inventoryCounts, id)!, [{ lineId: lines[at]!.id, ...decision }]),
        );
    });
  }
}
