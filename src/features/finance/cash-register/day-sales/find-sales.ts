/** Searches, orders and pages the sales that a table already holds. */
import type { TableQuery, TableSorting } from '@/common/data-table/table-query';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { toCents } from '@/common/money/cents';
import { type MaybeMasked, isMaskedAmount } from '@/common/money/money-display';
import { compareSpanish } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import { customerOf, saleReference } from '@/features/sales/records/public/sale-texts';
import type { SaleListEntry } from '@/features/sales/records/public/use-sales';

/**
 * Needs only the status, so it also takes objects that aren't whole list entries.
 */
export const isCancelled = ({ status }: Pick<SaleListEntry, 'status'>): boolean => status === 'CANCELLED';

/** Masked amounts all sort alike, below every other, so that the order doesn't reveal them. */
function amountKey(amount: MaybeMasked | null, countsAsZero = false): number {
  // Has to come before `countsAsZero`: a masked amount of a cancelled sale would otherwise sort as
  // 0 and stand apart from the other masked ones.
  if (isMaskedAmount(amount)) return -Infinity;
  // Null and negative amounts count as 0, so nothing readable sorts below zero.
  return countsAsZero ? 0 : Math.max(0, toCents(amount ?? 0));
}

/**
 * Keyed by the column ids that arrive in `sorting`. An id without an entry here leaves the order
 * as it was.
 */
const SORT_KEYS: Record<string, (sale: SaleListEntry) => number | string> = {
  id: saleReference,
  // A time that can't be read becomes 0 and sorts as the oldest.
  createdAt: ({ createdAt }) => leerMarcaDeTiempo(createdAt) ?? 0,
  cliente: customerOf,
  total: ({ total }) => amountKey(total),
  // Whatever a cancelled sale once took or left owing, it sorts as 0 here and under `porCobrar`,
  // while its total keeps its value.
  pagado: (sale) => amountKey(sale.paidAmount, isCancelled(sale)),
  porCobrar: (sale) => amountKey(sale.remainingAmount, isCancelled(sale)),
  // Ascending gives cancelled, paid, then the rest, which includes codes that this version doesn't
  // know.
  paymentStatus: (sale) => (isCancelled(sale) ? 0 : sale.paymentStatus === 'paid' ? 1 : 2),
};

/**
 * Numbers are compared and not subtracted, because -Infinity minus -Infinity is NaN, while two
 * masked amounts have to give 0.
 */
const compare = (a: number | string, b: number | string) =>
  typeof a === 'string' && typeof b === 'string' ? compareSpanish(a, b) : Number(a > b) - Number(a < b);

/**
 * Uses the first sort alone. `toSorted` leaves the caller's array untouched and is stable, and
 * descending flips the sign instead of reversing the list, so ties keep their incoming order in
 * both directions.
 */
function sorted(sales: readonly SaleListEntry[], [sort]: TableSorting) {
  const keyOf = sort && SORT_KEYS[sort.id];
  if (!keyOf) return sales;
  return sales.toSorted((a, b) => compare(keyOf(a), keyOf(b)) * (sort.desc ? -1 : 1));
}

/**
 * Filters, then sorts, then cuts the page, so that the order runs across pages. Pages count from
 * 1: page 2 of 25 is `slice(25, 50)`. `total` counts the matches before the cut, and a page past
 * the end gives no rows.
 */
export function findSales(sales: readonly SaleListEntry[], query: Omit<TableQuery, 'filters'>) {
  const { page, pageSize, globalFilter, sorting } = query;
  const search = globalFilter.trim();
  const found = search
    ? sales.filter((sale) => matchesSearch([saleReference(sale), customerOf(sale), sale.vendedor], search))
    : sales;
  return {
    rows: sorted(found, sorting).slice((page - 1) * pageSize, page * pageSize),
    total: found.length,
  };
}
