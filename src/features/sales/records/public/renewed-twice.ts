/** Two desks that don't have each other's sales yet can both renew one member, who pays twice without a notice anywhere. */
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { readRows } from '@/common/replica/read-rows';
import { soldLinesQuery } from '@/features/sales/cart/public/sold-lines';
import type { SqlRow } from '@main/bridge/types/db.types';
import { RENEWAL_KEPT_DAYS, watchMoney } from '../money-watch';
import type { RecordedSale } from './sales-local-writer';

/** The sales of memberships to the buyers of these sales, which are among them while they stand. */
export const renewalsOfBuyers = (saleIds: readonly string[]) =>
  soldLinesQuery('s.id, s.folio, s.user_id, s.created_at', {
    clause: `s.user_id IN (SELECT user_id FROM sales WHERE id IN (SELECT value FROM json_each(?)))
      AND +d.item_type = 'MEMBERSHIP'`,
    params: [JSON.stringify(saleIds)],
  });

const momentOf = ({ created_at }: SqlRow) => leerMarcaDeTiempo(String(created_at)) ?? 0;

/** Those of `renewals` that the same buyer had paid in the days before `sale`. */
export const renewalsBefore = (sale: SqlRow, renewals: readonly SqlRow[]): SqlRow[] =>
  renewals.filter((other) => {
    const earlierBy = momentOf(sale) - momentOf(other);
    const isOfBuyer = other.user_id === sale.user_id && other.id !== sale.id;
    return isOfBuyer && earlierBy >= 0 && earlierBy <= RENEWAL_KEPT_DAYS * DAY_MS;
  });

/** Those that are here now were known to the cashier: a second period can be sold on purpose. */
export async function watchRenewal({ id, userId }: Pick<RecordedSale, 'id' | 'userId'>): Promise<void> {
  if (!userId) return;
  const { sql, params } = renewalsOfBuyers([id]);
  const renewals = await readRows(sql, params);
  const sale = renewals.find((one) => one.id === id);
  if (sale)
    watchMoney({
      kind: 'membership',
      id,
      saleId: id,
      knownRenewals: renewalsBefore(sale, renewals).map((known) => String(known.id)),
    });
}
