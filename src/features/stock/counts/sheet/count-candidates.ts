/** The products that a count may include, and how many branches share their stock. */
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import type { MaybeMasked } from '@/common/money/money-display';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import { sqlSpanishOrder } from '@/common/text/collation';
import { sqlContainsWords } from '@/common/text/search';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow } from '@main/bridge/types/db.types';
import { COUNT_QUERY_KEYS } from '../records/count-queries';

export interface CountCandidate {
  id: string;
  name: string;
  sku: string;
  barcode: string | null;
  categoryId: string | null;
  categoryName: string;
  unitAbbreviation: string | null;
  expectedQty: number;
  cost: MaybeMasked | null;
}

export interface CandidateFilters {
  /** Exactly these, however many, whatever the other filters say about activity and category. */
  productIds?: readonly string[];
  categoryId?: string | null;
  search?: string;
  onlyWithStock?: boolean;
  /** With stock, or sold within the rotation window. */
  onlyEligible?: boolean;
  rotationWindowDays?: number;
}

const MAX_CANDIDATES = 500;
const MAX_ADDABLE = 20;

const WITHOUT_CATEGORY = 'Sin categoría';

const SEARCHED = ['p.name', 'p.sku'];

function eligibleSince(days: number): ClauseWithParams {
  const { clause, params } = instanteDesde('a.date_time', new Date(Date.now() - days * DAY_MS).toISOString());
  // Only the index on the product serves this: most products have stock and never get here.
  const sold = `SELECT 1 FROM inventory_adjustments a
    WHERE a.product_id = p.id AND +a.adjustment_type = 'SALE' AND +a.deleted_at IS NULL AND ${clause}`;
  return { clause: `(p.current_stock <> 0 OR EXISTS (${sold}))`, params };
}

function conditionsOf(filters: CandidateFilters): ClauseWithParams[] {
  const { productIds = [], categoryId, search = '', onlyWithStock, onlyEligible } = filters;
  const { rotationWindowDays = COUNT_POLICY_DEFAULTS.rotationWindowDays } = filters;
  return [
    ...(productIds.length > 0
      ? [{ clause: 'p.id IN (SELECT value FROM json_each(?))', params: [JSON.stringify(productIds)] }]
      : [
          { clause: 'p.is_active = 1', params: [] },
          ...(categoryId ? [{ clause: 'p.category_id = ?', params: [categoryId] }] : []),
        ]),
    ...(search.trim() ? [sqlContainsWords(search, SEARCHED)] : []),
    ...(onlyWithStock ? [{ clause: 'p.current_stock <> 0', params: [] }] : []),
    ...(onlyEligible ? [eligibleSince(rotationWindowDays)] : []),
  ];
}

const candidateOf = (row: SqlRow): CountCandidate => ({
  id: String(row.id),
  name: String(row.name ?? ''),
  sku: String(row.sku ?? ''),
  barcode: row.barcode as string | null,
  categoryId: row.category_id as string | null,
  categoryName: String(row.category_name ?? WITHOUT_CATEGORY),
  unitAbbreviation: row.unit_abbreviation as string | null,
  expectedQty: Number(row.current_stock ?? 0),
  cost: leerCosto(row),
});

/** By category and name. */
async function readCandidates(conditions: readonly ClauseWithParams[], limit: number): Promise<CountCandidate[]> {
  const rows = await readRows(
    `SELECT p.id, p.name, p.sku, p.barcode, p.category_id, c.name AS category_name,
        u.abbreviation AS unit_abbreviation, p.current_stock, ${columnasDeCosto()}
      FROM products p
        LEFT JOIN product_categories c ON c.id = p.category_id AND c.deleted_at IS NULL
        LEFT JOIN unit_of_measures u ON u.id = p.unit_id AND u.deleted_at IS NULL
        ${joinDeCostoDelProducto()}
      WHERE ${['p.deleted_at IS NULL AND p.is_service = 0', ...conditions.map(({ clause }) => clause)].join(' AND ')}
      ORDER BY ${sqlSpanishOrder(`COALESCE(c.name, '${WITHOUT_CATEGORY}')`, 'p.name')} LIMIT ${limit}`,
    conditions.flatMap(({ params }) => params),
  );
  return rows.map(candidateOf);
}

/** Read anew whenever a sheet opens. It then holds still: `useCurrentProducts` follows what changes. */
export const useCountCandidates = (filters: CandidateFilters, { enabled = true } = {}) =>
  useReport(
    COUNT_QUERY_KEYS.CANDIDATES(filters),
    // A draft may have had products added.
    () => readCandidates(conditionsOf(filters), filters.productIds ? -1 : MAX_CANDIDATES),
    { staleTime: 0, enabled: enabled && filters.productIds?.length !== 0 },
  );

/** What a search finds beside the sheet's own products: also without stock, and inactive, for it may be on the shelf. */
export const useAddableProducts = (countId: string, search: string, sheet: readonly CountCandidate[]) =>
  useReport(
    COUNT_QUERY_KEYS.ADDABLE(countId, search, sheet.length),
    () => {
      const ids = JSON.stringify(sheet.map(({ id }) => id));
      const others = { clause: 'p.id NOT IN (SELECT value FROM json_each(?))', params: [ids] };
      return readCandidates([sqlContainsWords(search, SEARCHED), others], MAX_ADDABLE);
    },
    { staleTime: 0, keepPrevious: true },
  );

/**
 * The reader's own code of a product comes first, then the one printed on the package. Capitals make a difference only
 * between two products whose codes are otherwise the same.
 */
export function findScanned<Product extends Pick<CountCandidate, 'sku' | 'barcode'>>(
  products: readonly Product[],
  code: string,
): Product | undefined {
  const wanted = code.toLowerCase();
  return (
    products.find(({ sku }) => sku === code) ??
    products.find(({ barcode }) => barcode === code) ??
    products.find(({ sku }) => sku.toLowerCase() === wanted) ??
    products.find(({ barcode }) => barcode?.toLowerCase() === wanted)
  );
}

/** The countable product with that code. */
export async function readScannedProduct(code: string): Promise<CountCandidate | undefined> {
  const wanted = code.toLowerCase();
  const hasCode = { clause: '(lower(p.sku) = ? OR lower(p.barcode) = ?)', params: [wanted, wanted] };
  return findScanned(await readCandidates([hasCode], -1), code);
}

/** Sold on this computer and not yet uploaded: the server's stock doesn't know of it. */
const UNSENT_SQL = `SELECT d.item_reference_id AS id, SUM(d.quantity) AS units
  FROM ps_crud waiting CROSS JOIN sale_details d ON d.id = waiting.data ->> 'id'
  WHERE waiting.data ->> 'type' = 'sale_details' AND waiting.data ->> 'op' = 'PUT' GROUP BY 1`;

/** What of a product can change while it is being counted: the stock, and the codes that are corrected at another desk. */
export type CurrentProduct = Pick<CountCandidate, 'id' | 'sku' | 'barcode' | 'expectedQty'>;

/** Live. A deleted product keeps the stock that it had, but its codes may be another's by now. */
export const useCurrentProducts = (productIds: readonly string[]) =>
  useRows<CurrentProduct>(
    [...COUNT_QUERY_KEYS.CANDIDATES(null), 'current', productIds],
    `SELECT p.id, iif(p.deleted_at IS NULL, p.sku, NULL) AS sku, iif(p.deleted_at IS NULL, p.barcode, NULL) AS barcode,
        p.current_stock, unsent.units
      FROM products p LEFT JOIN (${UNSENT_SQL}) unsent ON unsent.id = p.id
      WHERE p.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(productIds)],
    {
      transform: ({ id, sku, barcode, current_stock, units }) => ({
        id: String(id),
        sku: String(sku ?? ''),
        barcode: barcode as string | null,
        expectedQty: Number(current_stock ?? 0) - Number(units ?? 0),
      }),
      enabled: productIds.length > 0,
      // Adding a product takes nothing from the others.
      keepPrevious: true,
    },
  );

const BRANCH_COUNT_SQL = 'SELECT COUNT(*) AS total FROM "BRANCHES" WHERE deleted_at IS NULL AND is_active = 1';

/** Active ones. A gym has at least one, also while they can't be read. */
export const useBranchCount = (): number =>
  useRecord(COUNT_QUERY_KEYS.BRANCH_COUNT, BRANCH_COUNT_SQL, [], { transform: ({ total }) => Number(total) }).data ?? 1;

export const readBranchCount = (): Promise<number> =>
  readRow<{ total: number }>(BRANCH_COUNT_SQL).then(
    (row) => row?.total ?? 1,
    () => 1,
  );
