/** How much of each sold line customers brought back. */

/** By `sale_detail_id`; a return counts once it is approved. */
export const RETURNED_QTY_BY_SALE_DETAIL_SQL = `
  SELECT ri.sale_detail_id, SUM(ri.quantity_returned) AS returned
  FROM return_items ri
  JOIN returns r ON r.id = ri.return_id AND r.deleted_at IS NULL AND r.status IN ('APPROVED', 'COMPLETED')
  WHERE ri.deleted_at IS NULL GROUP BY ri.sale_detail_id`;
