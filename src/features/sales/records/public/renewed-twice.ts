/** Two desks that don't have each other's sales yet can both renew one member, who pays twice without a notice anywhere. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { readRows } from '@/common/replica/read-rows';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { RENEWAL_KEPT_DAYS, watchMoney } from '../money-watch';
import type { RecordedSale } from './sales-local-writer';

const earlierIn = (sales: string, details: string) => `
  SELECT own.id AS saleId, own.folio, s.id AS otherId, s.folio AS otherFolio
  FROM sales own JOIN ${sales} s ON s.user_id = own.user_id
  WHERE own.id IN (SELECT value FROM json_each(?)) AND +own.status <> 'CANCELLED'
    AND +s.id <> own.id AND +s.status <> 'CANCELLED'
    AND julianday(${expresionDeInstante('s.created_at')}) - julianday(${expresionDeInstante('own.created_at')})
      BETWEEN -${RENEWAL_KEPT_DAYS} AND 0
    AND EXISTS (SELECT 1 FROM ${details} d WHERE d.sale_id = s.id AND +d.item_type = 'MEMBERSHIP')`;

/** The earlier sales of memberships to the buyers of these sales, whichever desk made them. */
export const earlierRenewals = (saleIds: readonly string[]): Required<SqlStatement> => ({
  sql: `${earlierIn('sales', 'sale_details')} UNION ${earlierIn('sales_public', 'sale_details_public')}`,
  params: [JSON.stringify(saleIds), JSON.stringify(saleIds)],
});

/** Those that are here now were known to the cashier: a second period can be sold on purpose. */
export async function watchRenewal({ id, userId }: RecordedSale): Promise<void> {
  if (!userId) return;
  const { sql, params } = earlierRenewals([id]);
  const known = await readRows<{ otherId: string }>(sql, params);
  watchMoney({ id, saleId: id, knownRenewals: known.map(({ otherId }) => otherId) });
}
