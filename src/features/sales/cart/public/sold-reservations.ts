/** Appointments and class places that are on a sale, whichever desk made it. */
import { readRows } from '@/common/replica/read-rows';

/**
 * Each stays pending while its sale is on credit or hasn't reached the server, so its status doesn't tell whether
 * somebody has charged it.
 */
export async function reservationsOnSales(ids: readonly string[]): Promise<string[]> {
  if (ids.length === 0) return [];
  const rows = await readRows<{ id: string }>(
    `SELECT d.item_reference_id AS id FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_reference_id IN (${ids.map(() => '?').join(', ')}) AND +d.item_type IN ('APPOINTMENT', 'CLASS_ENROLLMENT')
       AND +d.deleted_at IS NULL AND s.status <> 'CANCELLED' AND s.deleted_at IS NULL`,
    ids,
  );
  return rows.map(({ id }) => id);
}
