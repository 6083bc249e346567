/** The latest discounts that were applied, with their amounts as far as this computer has them. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import {
  columnaDeVisibilidad,
  joinMontosAjenos,
  montoVisible,
  TABLAS_DE_MONTO,
} from '@/common/money/amount-side-tables';
import type { MaybeMasked } from '@/common/money/money-display';
import { camelizeRow } from '@/common/powersync/rows';
import { useRows } from '@/common/replica/use-rows';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { AppliedDiscountRecord } from '@main/powersync/tables/row-types';

export interface AppliedDiscountRow extends Pick<
  AppliedDiscountRecord,
  'id' | 'discountType' | 'discountName' | 'couponCode' | 'appliedAt' | 'appliedById'
> {
  originalAmount: MaybeMasked | null;
  discountAmount: MaybeMasked | null;
  finalAmount: MaybeMasked | null;
  saleFolio: string | null;
  appliedByName: string | null;
}

/** The index finds the day of the oldest row wanted; only the rows since then are ordered as instants. */
// oxlint-disable-next-line nubo/stored-instants -- only the day is compared as text, with a day's margin
const HISTORY_SQL = `
  SELECT d.id, d.discount_type, d.discount_name, d.coupon_code, d.applied_at, d.applied_by_id,
    a.original_amount, a.discount_amount, a.final_amount, ${columnaDeVisibilidad('a', 'amounts_visible')},
    COALESCE(s.folio, (SELECT folio FROM sales WHERE id = d.sale_id)) AS sale_folio,
    NULLIF(TRIM(COALESCE(u.name, '') || ' ' || COALESCE(u.last_name, '')), '') AS applied_by_name
  FROM applied_discounts d
  ${joinMontosAjenos(TABLAS_DE_MONTO.appliedDiscount, 'a', 'd')}
  LEFT JOIN sales_public s ON s.id = d.sale_id
  LEFT JOIN "USERS" u ON u.id = d.applied_by_id
  WHERE +d.deleted_at IS NULL AND d.applied_at >= date(
    COALESCE((SELECT applied_at FROM applied_discounts WHERE +deleted_at IS NULL ORDER BY applied_at DESC LIMIT 1 OFFSET ?), '2000-01-01'),
    '-1 day')
  ORDER BY ${expresionDeInstante('d.applied_at', 'DESC')} LIMIT ?`;

const toAppliedDiscountRow = (row: SqlRow): AppliedDiscountRow => ({
  ...camelizeRow<AppliedDiscountRow>(row),
  originalAmount: montoVisible(row, 'original_amount', 'amounts_visible'),
  discountAmount: montoVisible(row, 'discount_amount', 'amounts_visible'),
  finalAmount: montoVisible(row, 'final_amount', 'amounts_visible'),
});

export const useAppliedDiscountHistory = (limit = 100) =>
  useRows(['applied-discounts', 'history', limit], HISTORY_SQL, [limit, limit], { transform: toAppliedDiscountRow });
