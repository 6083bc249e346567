/** What the counter sells beside memberships: products, visits and top-ups, and what that does to the stock. */
import { inventoryAdjustments } from '@main/powersync/tables/products.tables';
import type { DemoBuilder } from './builder';
import type { Catalogue, DemoProduct } from './catalogue';
import type { Essentials } from './essentials';
import { busyMinute, type DemoMember } from './members';
import type { BranchKey, SaleLine, Till } from './till';

const COUNTER_DAYS = 100;

interface Movement {
  product: DemoProduct;
  quantity: number;
  at: string;
  branch: BranchKey;
  user: string;
  saleId: string;
}

export function addCounterSales(
  demo: DemoBuilder,
  { branchIds }: Essentials,
  { products }: Catalogue,
  till: Till,
  members: readonly DemoMember[],
  /** 1 for a gym of 2,000 members. */
  size: number,
): void {
  const { random } = demo;
  const weekly = products.reduce((sum, product) => sum + product.weekly, 0);
  const soldPerTicket = 1.45;
  const byDemand = products.map((product) => [product, product.weekly] as const);
  const current = members.filter(({ isCurrent }) => isCurrent);
  const movements: Movement[] = [];

  for (let ago = COUNTER_DAYS; ago >= 0; ago--) {
    const day = demo.daysAgo(ago);
    for (const branch of ['centro', 'juriquilla'] as const) {
      const share = branch === 'centro' ? 0.66 : 0.34;
      const tickets = Math.round((weekly / 6.5 / soldPerTicket) * share * size * 0.45 * (0.8 + random.next() * 0.4));
      for (let ticket = 0; ticket < tickets; ticket++) {
        const minute = busyMinute(demo, branch, day);
        if (minute === null || !demo.isPast(demo.at(day, minute + 1))) continue;
        const buyer = random.chance(0.4) && current.length > 0 ? random.pick(current).person.id : null;
        const chosen = new Set(
          Array.from(
            {
              length: random.weighted([
                [1, 7],
                [2, 3],
                [3, 0.7],
              ]),
            },
            () => random.weighted(byDemand),
          ),
        );
        const lines = [...chosen].map((product) => {
          const quantity = product.price < 60 && random.chance(0.15) ? 2 : 1;
          return { product, quantity };
        });
        const sale = till.sell(
          branch,
          day,
          minute,
          buyer,
          lines.map(({ product, quantity }) => ({
            type: 'PRODUCT',
            description: product.name,
            price: product.price,
            quantity,
            referenceId: product.id,
            taxRate: product.taxRate,
          })),
          // Some members pay on another day.
          buyer && ago < 25 && random.chance(0.02) ? { owed: lines[0]!.product.price * lines[0]!.quantity } : {},
        );
        for (const { product, quantity } of lines)
          if (product.hasStock)
            movements.push({ product, quantity, at: sale.at, branch, user: sale.cashier, saleId: sale.id });
      }
      addVisits(demo, branch, day, till, size);
    }
  }
  writeStockBook(demo, branchIds, movements);
}

function addVisits(demo: DemoBuilder, branch: BranchKey, day: string, till: Till, size: number): void {
  const { random } = demo;
  const sell = (line: SaleLine) => {
    const minute = busyMinute(demo, branch, day);
    if (minute !== null && demo.isPast(demo.at(day, minute + 1))) till.sell(branch, day, minute, null, [line]);
  };
  const visits = Math.round(random.int(0, 4) * size);
  for (let visit = 0; visit < visits; visit++)
    sell({ type: 'VISIT', description: 'Visita', price: branch === 'centro' ? 90 : 120 });
  if (random.chance(0.35 * size)) {
    const price = random.pick([50, 100, 100, 200]);
    sell({ type: 'TOPUP', description: `Recarga $${price}`, price, taxRate: 0 });
  }
}

/** Walks back from the stock at hand: each sale left one movement, and a delivery came whenever the shelf ran low. */
function writeStockBook(demo: DemoBuilder, branchIds: Record<BranchKey, string>, movements: readonly Movement[]): void {
  const byProduct = new Map<DemoProduct, Movement[]>();
  for (const movement of movements) {
    const sold = byProduct.get(movement.product);
    if (sold) sold.push(movement);
    else byProduct.set(movement.product, [movement]);
  }
  for (const [product, sold] of byProduct) {
    const stock = demo.store.get<{ current_stock: number }>(
      'SELECT current_stock FROM products WHERE id = ?',
      product.id,
    )!;
    let after = stock.current_stock;
    const lot = Math.max(6, Math.ceil((product.weekly * 3) / 6) * 6);
    for (const { quantity, at, branch, user, saleId } of sold.toSorted((a, b) => (a.at > b.at ? -1 : 1))) {
      const common = { product_id: product.id, branch_id: branchIds[branch], user_id: user };
      demo.add(inventoryAdjustments, {
        ...common,
        adjustment_type: 'SALE',
        quantity_before: after + quantity,
        quantity_adjustment: -quantity,
        quantity_after: after,
        reason: 'Venta',
        notes: `sale:${saleId}`,
        date_time: at,
        created_at: at,
      });
      after += quantity;
      if (after < lot * 1.5) continue;
      const delivered = new Date(Date.parse(at) - 3_600_000).toISOString();
      demo.add(inventoryAdjustments, {
        ...common,
        adjustment_type: 'PURCHASE',
        quantity_before: after - lot,
        quantity_adjustment: lot,
        quantity_after: after,
        reason: 'Recepción de pedido',
        date_time: delivered,
        created_at: delivered,
      });
      after -= lot;
    }
  }
}
