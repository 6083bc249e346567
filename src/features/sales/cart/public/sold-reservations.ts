/** Appointments and class places that are on a sale, whichever desk made it. */
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useRecord } from '@/common/replica/use-rows';
import { placeholders } from '@/common/text/sql-lists';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { soldLinesQuery } from './sold-lines';

async function reservationsOn(ids: readonly string[], sales = '', ...more: string[]): Promise<string[]> {
  if (ids.length === 0) return [];
  const { sql, params } = soldLinesQuery('d.item_reference_id AS id', {
    clause: `d.item_reference_id IN (${placeholders(ids)})
      AND +d.item_type IN ('APPOINTMENT', 'CLASS_ENROLLMENT') ${sales}`,
    params: [...ids, ...more],
  });
  const rows = await readRows<{ id: string }>(sql, params);
  return rows.map(({ id }) => id);
}

/**
 * Each stays pending while its sale is on credit or hasn't reached the server, so its status doesn't tell whether
 * somebody has charged it. `exceptOn`: a sale that doesn't count.
 */
export const reservationsOnSales = (ids: readonly string[], exceptOn = ''): Promise<string[]> =>
  reservationsOn(ids, 'AND s.id <> ?', exceptOn);

/** Whether another sale holds one of these reservations too, as when two desks charged it. */
export const useAreSoldTwice = (ids: readonly string[], saleId: string): boolean =>
  useReport(['sales', 'sold-twice', saleId, ...ids], async () => (await reservationsOnSales(ids, saleId)).length > 0, {
    tables: [sales, saleDetails, salesPublic, saleDetailsPublic],
    enabled: ids.length > 0,
  }).data === true;

/**
 * On sales that reached the server before this one, so that of two only one is undone. Each branch numbers its sales as they
 * arrive.
 */
export const reservationsSoldBefore = (ids: readonly string[], saleId: string): Promise<string[]> =>
  reservationsOn(
    ids,
    `AND EXISTS (SELECT 1 FROM sales own
       WHERE own.id = ? AND own.id <> s.id AND (s.folio < own.folio OR s.branch_id <> own.branch_id))`,
    saleId,
  );

/** Also those that were paid in part. */
export const paidReservations = (ids: readonly string[]): Promise<string[]> =>
  reservationsOn(ids, "AND +s.payment_status IN ('paid', 'partial')");

const CANCELLED_SALES = (lines: string, sales: string) =>
  `SELECT s.status = 'CANCELLED' AS is_cancelled FROM ${lines} d JOIN ${sales} s ON s.id = d.sale_id
   WHERE d.item_reference_id = ?`;

/** Whether its sale was cancelled and no other one has it: the buyer kept what was reserved, and owes the money again. */
export function useIsOwedAgain(id: string): boolean {
  const { data } = useRecord<{ isOwed: 0 | 1 | null }>(
    ['sales', 'owed-again', id],
    `SELECT MIN(is_cancelled) AS is_owed FROM (
       ${CANCELLED_SALES('sale_details', 'sales')} AND +d.deleted_at IS NULL AND +s.deleted_at IS NULL
       UNION ALL ${CANCELLED_SALES('sale_details_public', 'sales_public')})`,
    [id, id],
  );
  return data?.isOwed === 1;
}
