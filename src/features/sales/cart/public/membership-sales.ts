/**
 * Whether a member was renewed at another desk while their membership waited in this cart. The sales known when the line
 * was added are kept with it, because desks whose clocks differ can't compare times.
 */
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { readRows } from '@/common/replica/read-rows';
import { useAuthStore } from '@/common/session/session';
import type { CartItem } from './cart-item';
import { soldLinesQuery } from './sold-lines';
import { lineCreatedAt } from './visible-lines';

/**
 * The sales of memberships, to anybody or to one buyer, since the day before the line was made. A line's span is always
 * the same, and includes sales that another desk made offline and sent since.
 */
export async function membershipSalesAround(line: CartItem, buyerId?: string): Promise<string[]> {
  const since = instanteDesde('s.created_at', new Date(lineCreatedAt(line) - DAY_MS).toISOString());
  const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
  const { sql, params } = soldLinesQuery('s.id', {
    clause: `s.gym_id = ? AND ${since.clause} AND +d.item_type = 'MEMBERSHIP' ${buyerId ? 'AND s.user_id = ?' : ''}`,
    params: [gymId, ...since.params, ...(buyerId ? [buyerId] : [])],
  });
  return (await readRows<{ id: string }>(sql, params)).map(({ id }) => id);
}

/** False also for a line whose known sales couldn't be read. */
export async function isRenewedMeanwhile(line: CartItem, buyerId: string): Promise<boolean> {
  const { knownSales } = line;
  if (!knownSales) return false;
  return (await membershipSalesAround(line, buyerId)).some((id) => !knownSales.includes(id));
}
