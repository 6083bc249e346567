/** What the counter sells beside memberships: products, visits and top-ups, and what that does to the stock. */
import { products as productTable } from '@main/powersync/tables/products.tables';
import { moveStock } from '../books/stock';
import type { DemoBuilder } from './builder';
import type { Catalogue, DemoProduct } from './catalogue';
import type { Essentials } from './essentials';
import { busyMinute, type DemoMember } from './members';
import type { BranchKey, SaleLine, Till } from './till';

const COUNTER_DAYS = 100;
/** One in so many is a mistake. */
const TICKETS_PER_MISTAKE = 25;

interface Sold {
  product: DemoProduct;
  quantity: number;
  at: string;
  branch: BranchKey;
  cashier: string;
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
  const sold: Sold[] = [];
  let tickets = 0;

  for (let ago = COUNTER_DAYS; ago >= 0; ago--) {
    const day = demo.daysAgo(ago);
    for (const branch of ['centro', 'juriquilla'] as const) {
      const share = branch === 'centro' ? 0.66 : 0.34;
      const wanted = Math.round((weekly / 6.5 / soldPerTicket) * share * size * 0.45 * (0.8 + random.next() * 0.4));
      for (let ticket = 0; ticket < wanted; ticket++) {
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
        const isUndone = ++tickets % TICKETS_PER_MISTAKE === 0;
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
          buyer && !isUndone && ago < 25 && random.chance(0.05)
            ? { owed: lines[0]!.product.price * lines[0]!.quantity }
            : { isUndone },
        );
        for (const line of lines) if (line.product.hasStock) sold.push({ ...line, ...sale, branch });
      }
      addVisits(demo, branch, day, till, size);
    }
  }
  planDeliveries(demo, branchIds, till, sold);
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

/** Walks back from the stock at hand: before each sale there was more, and a delivery came whenever the shelf ran low. */
function planDeliveries(
  demo: DemoBuilder,
  branchIds: Record<BranchKey, string>,
  till: Till,
  sold: readonly Sold[],
): void {
  const byProduct = new Map<DemoProduct, Sold[]>();
  for (const one of sold) byProduct.set(one.product, [...(byProduct.get(one.product) ?? []), one]);
  for (const [product, sales] of byProduct) {
    let stock = demo.store.find(productTable, product.id)!.current_stock!;
    const lot = Math.max(6, Math.ceil((product.weekly * 3) / 6) * 6);
    for (const { quantity, at, branch, cashier } of sales.toSorted((a, b) => (a.at > b.at ? -1 : 1))) {
      stock += quantity;
      if (stock < lot * 1.5) continue;
      stock -= lot;
      till.plan(new Date(Date.parse(at) - 3_600_000).toISOString(), cashier, (keeper) =>
        moveStock(keeper, {
          productId: product.id,
          branchId: branchIds[branch],
          userId: cashier,
          quantity: lot,
          type: 'PURCHASE',
          reason: 'Recepción de pedido',
        }),
      );
    }
    demo.store.update(productTable, product.id, { current_stock: stock });
  }
}
