/** How often each product is due to be counted: by what it sells, and by what it is worth on the shelf. */
import { DAY_MS } from '@/common/days/time-zones';
import { type CountPolicy, normalizeCountPolicy } from '@/common/rules/counts/count-policy';
import { classByStock } from '@/common/rules/counts/stock-class';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import { inventoryCountClasses, inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { recordOf } from '@main/powersync/tables/rows';
import type { Bookkeeper } from '../core/bookkeeper';

/**
 * Also gives `applyCount` its tolerances. For a gym without a policy row, `normalizeCountPolicy`
 * is handed undefined.
 */
export function countPolicyOf({ store, session }: Bookkeeper): CountPolicy {
  const row = store.get(
    'SELECT * FROM inventory_count_policies WHERE gym_id = ? AND deleted_at IS NULL',
    session.gymId,
  );
  return normalizeCountPolicy(row && recordOf(inventoryCountPolicies, row));
}

interface ProductFigures {
  id: string;
  isActive: number;
  stock: number;
  cost: number | null;
  /** Within the rotation window. */
  sold: number;
  /**
   * Null when the product has no class row yet, which is how `classifyProducts` chooses between
   * insert and update.
   */
  knownClass: string | null;
  knownReason: string | null;
}

type CountClass = readonly [abcClass: 'A' | 'B' | 'C' | 'Z', reason: string];

/**
 * The left joins keep products without a cost, a sale or a class. Sales are summed per product
 * before they are joined, so they don't multiply the rows. Services hold no stock to count and are
 * left out.
 */
function readProducts({ store, session, clock }: Bookkeeper, days: number): ProductFigures[] {
  return store.all<ProductFigures>(
    `SELECT p.id, p.is_active AS isActive, p.current_stock AS stock, pc.cost, coalesce(sales.units, 0) AS sold,
       k.abc_class AS knownClass, k.reason AS knownReason
     FROM products p LEFT JOIN product_costs pc ON pc.id = p.id AND pc.deleted_at IS NULL
       LEFT JOIN inventory_count_classes k ON k.id = p.id
       LEFT JOIN (SELECT product_id, -sum(quantity_adjustment) AS units FROM inventory_adjustments
         WHERE adjustment_type = 'SALE' AND date_time >= ? AND deleted_at IS NULL GROUP BY product_id) sales
         ON sales.product_id = p.id
     WHERE p.gym_id = ? AND p.deleted_at IS NULL AND p.is_service = 0`,
    new Date(clock.now() - days * DAY_MS).toISOString(),
    session.gymId,
  );
}

/**
 * Gives each product exactly one class, which `classifyProducts` relies on when it looks them up.
 * Stock and activity come first, then a small catalogue, then a missing cost; only the rest are
 * ranked by turnover.
 */
function classesOf(products: readonly ProductFigures[], policy: CountPolicy): Map<string, CountClass> {
  const classes = new Map<string, CountClass>();
  const ranked: { id: string; flow: number; held: number }[] = [];
  // The filter also records the classes it finds: a product that `classByStock` settles is done
  // here and doesn't count towards the catalogue's size.
  const inRotation = products.filter((product) => {
    const { id, stock, isActive, sold } = product;
    const special = classByStock({ stock, isActive: Boolean(isActive), hasSold: sold > 0 });
    if (special) classes.set(id, [special.abcClass, special.reason]);
    return !special;
  });
  const isSmall = inRotation.length <= policy.smallCatalogThreshold;
  for (const { id, cost, sold, stock } of inRotation) {
    const known = usableUnitCost(cost);
    if (isSmall) classes.set(id, ['A', 'SMALL_CATALOG']);
    else if (typeof known !== 'number') classes.set(id, [sold > 0 ? 'B' : 'C', 'COST_MISSING']);
    else ranked.push({ id, flow: Math.max(0, sold) * known, held: stock * known });
  }
  const total = ranked.reduce((sum, { flow }) => sum + flow, 0);
  let before = 0;
  // The biggest turnover goes first, because each share depends on what came before it.
  for (const { id, flow, held } of ranked.toSorted((a, b) => b.flow - a.flow)) {
    // The share is what was sold before this product, so the one that crosses a cut still belongs
    // to the higher class. Flows of 500, 300 and 200 give 0, 0.5 and 0.8. A product without
    // turnover gets 1, behind every seller, which also avoids dividing by zero when nothing was
    // sold.
    const share = flow > 0 ? before / total : 1;
    before += flow;
    if (share < policy.paretoCutA) classes.set(id, ['A', 'PARETO']);
    else if (share < policy.paretoCutB) classes.set(id, ['B', 'PARETO']);
    else classes.set(id, held >= policy.heldValueFloorB ? ['B', 'HELD_VALUE_FLOOR'] : ['C', 'PARETO']);
  }
  return classes;
}

/** Writes only what changed, so that a row tells since when a product has its class. */
export function classifyProducts(keeper: Bookkeeper): void {
  const { store, session, clock } = keeper;
  // The policy must be read first, since its rotation window limits the sales that `readProducts`
  // adds up.
  const policy = countPolicyOf(keeper);
  const products = readProducts(keeper, policy.rotationWindowDays);
  const classes = classesOf(products, policy);
  for (const { id, knownClass, knownReason } of products) {
    const [abc_class, reason] = classes.get(id)!;
    // A new reason for the same class counts as a change too, and renews the date.
    if (knownClass === abc_class && knownReason === reason) continue;
    const row = { abc_class, reason, computed_at: clock.iso() };
    // The class row takes the product's own id, by which `readProducts` joins it again.
    if (knownClass === null) store.insert(inventoryCountClasses, { id, gym_id: session.gymId, ...row });
    else store.update(inventoryCountClasses, id, row);
  }
}
