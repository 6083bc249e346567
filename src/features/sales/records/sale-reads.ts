/** How sales are read back from the replica, each with its people; a single one with all that belongs to it. */
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { compareInstants } from '@/common/days/timestamps';
import { montoVisible } from '@/common/money/amount-side-tables';
import type { MaybeMasked } from '@/common/money/money-display';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { owedSaleSql } from '@/common/rules/sales/owed-sales';
import { HAS_AMOUNT, LIVE_PAYMENT_CLAUSE } from '@/features/sales/drawer/public/cash-clauses';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { salesPublic } from '@main/powersync/tables/replica-only.tables';
import type { SaleDetailRecord, SalePaymentRecord, SaleRecord } from '@main/powersync/tables/row-types';
import { propertyOf, recordOf } from '@main/powersync/tables/rows';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';

/** The columns of a sale that hold money, by property. */
export const SALE_AMOUNT_COLUMNS = {
  subtotal: 'subtotal',
  subtotalExempt: 'subtotal_exempt',
  subtotalTaxed: 'subtotal_taxed',
  discount: 'discount',
  vat: 'vat',
  total: 'total',
  cashReceived: 'cash_received',
  change: 'change',
  paidAmount: 'paid_amount',
  remainingAmount: 'remaining_amount',
} as const satisfies Partial<Record<keyof SaleRecord, string>>;

export type SaleAmounts = Record<keyof typeof SALE_AMOUNT_COLUMNS, MaybeMasked | null>;

/** A sale with the people in it. */
interface ReadSale extends Omit<SaleRecord, keyof SaleAmounts | 'vatBreakdown'>, SaleAmounts {
  /** The buyer, when they are a member or still owe the sale. */
  user: { name: string; lastName: string | null } | null;
  /** The cashier's full name, or nothing. */
  vendedor: string;
}

/** No more than a list shows: all sales of a day are read again after each one. */
const LISTED = [
  'id',
  'folio',
  'createdAt',
  'cashierUserId',
  'paymentMethod',
  'status',
  'paymentStatus',
  'total',
  'paidAmount',
  'remainingAmount',
  'user',
  'vendedor',
] as const satisfies (keyof ReadSale)[];

export interface SaleListEntry extends Pick<ReadSale, Exclude<(typeof LISTED)[number], 'paymentMethod'>> {
  /** Null while nothing is paid. */
  paymentMethod: SaleRecord['paymentMethod'] | null;
  /** Lines. */
  itemCount: number;
}

export interface PaymentHistoryEntry extends SalePaymentRecord {
  /** Taken with the sale, not later on account. */
  atCheckout: boolean;
  cancelled: boolean;
}

export interface SaleWithDetails extends ReadSale {
  branchName: string | null;
  saleDetails: (SaleDetailRecord & { sku: string | null })[];
  paymentHistory: PaymentHistoryEntry[];
}

const BUYER_COLUMNS = 'buyer.name AS buyer_name, buyer.last_name AS buyer_last_name';
const PEOPLE_COLUMNS = `${USER_FULL_NAME_SQL} AS vendedor, ${BUYER_COLUMNS}`;

const BUYER_JOIN = `LEFT JOIN "USERS" buyer ON buyer.id = s.user_id
    AND (s.status = 'PENDING' OR EXISTS (SELECT 1 FROM members m WHERE m.user_id = s.user_id AND m.deleted_at IS NULL))`;
const PEOPLE_JOINS = `LEFT JOIN "USERS" u ON u.id = s.cashier_user_id ${BUYER_JOIN}`;

const buyerOf = (row: SqlRow): ReadSale['user'] =>
  row.buyer_name === null ? null : { name: String(row.buyer_name), lastName: row.buyer_last_name as string | null };

function readSaleOf(row: SqlRow): ReadSale {
  const { vatBreakdown: _, ...sale } = recordOf(sales, row);
  const amounts = Object.entries(SALE_AMOUNT_COLUMNS).map(([property, column]) => [
    property,
    montoVisible(row, column, 'amounts_visible'),
  ]);
  return {
    ...sale,
    ...(Object.fromEntries(amounts) as SaleAmounts),
    user: buyerOf(row),
    vendedor: (row.vendedor as string | null) ?? '',
  };
}

const LISTED_COLUMNS = Object.keys(sales.columns).filter((column) =>
  (LISTED as readonly string[]).includes(propertyOf(column)),
);

/** How a sale is paid, or was before its cancellation. A sale's own method only tells how it was charged. */
const methodsOf = (sale: string) => `(SELECT GROUP_CONCAT(DISTINCT sp.payment_method) FROM sale_payments sp
  WHERE sp.sale_id = ${sale}.id AND +(${LIVE_PAYMENT_CLAUSE}
    OR (${sale}.status = 'CANCELLED' AND sp.is_reversal = 1 AND ${HAS_AMOUNT}))) AS methods`;

/**
 * The newest first. `s` is the sale; every sale in this table came down whole. The "+" keeps SQLite from choosing the
 * index on `deleted_at`, which holds every sale, over the one that serves the clause.
 */
export const saleListQuery = ({ clause, params }: ClauseWithParams): Required<SqlStatement> => ({
  sql: `SELECT ${LISTED_COLUMNS.map((column) => `s.${column}`).join()}, 1 AS amounts_visible, ${PEOPLE_COLUMNS}, ${methodsOf('s')},
      (SELECT COUNT(*) FROM sale_details d WHERE d.sale_id = s.id AND d.deleted_at IS NULL) AS item_count
    FROM sales s ${PEOPLE_JOINS}
    WHERE ${clause} AND +s.deleted_at IS NULL ORDER BY ${expresionDeInstante('s.created_at', 'DESC')}`,
  params,
});

const AMOUNT_COLUMNS: readonly string[] = Object.values(SALE_AMOUNT_COLUMNS);
/** With the buyer, whose name is joined. */
const UNPAID_COLUMNS = ['user_id', ...LISTED_COLUMNS];
const HIDDEN = UNPAID_COLUMNS.map((column) => (AMOUNT_COLUMNS.includes(column) ? 'NULL' : column)).join();

/**
 * All that customers owe the branch, whoever sold it and in whatever drawer, the newest first. Other people's sales may be
 * here without their amounts.
 */
export const unpaidSalesQuery = (gymId: string, branchId: string): Required<SqlStatement> => ({
  sql: `SELECT s.*, ${PEOPLE_COLUMNS} FROM (
      SELECT ${UNPAID_COLUMNS.join()}, 1 AS amounts_visible, ${methodsOf('sales')},
        (SELECT COUNT(*) FROM sale_details d WHERE d.sale_id = sales.id AND d.deleted_at IS NULL) AS item_count
      FROM sales
      WHERE ${owedSaleSql('sales')} AND +branch_id = ? AND +deleted_at IS NULL
      UNION ALL
      SELECT ${HIDDEN}, 0, NULL, (SELECT COUNT(*) FROM sale_details_public d WHERE d.sale_id = sales_public.id)
      FROM sales_public
      WHERE gym_id = ? AND ${owedSaleSql('sales_public')} AND +branch_id = ?
        AND NOT EXISTS (SELECT 1 FROM sales own WHERE own.id = sales_public.id)
    ) s ${PEOPLE_JOINS} ORDER BY ${expresionDeInstante('s.created_at', 'DESC')}`,
  params: [branchId, gymId, branchId],
});

function paymentMethodOf({ paymentMethod, paymentStatus }: ReadSale, methods: string | null) {
  // Some payments may not be on this computer.
  if (methods === null) return paymentStatus === 'paid' ? paymentMethod : null;
  return methods.includes(',') ? 'MIXED' : (methods as ReadSale['paymentMethod']);
}

export function saleListEntryOf(row: SqlRow): SaleListEntry {
  const sale = readSaleOf(row);
  const listed = Object.fromEntries(LISTED.map((property) => [property, sale[property]]));
  return {
    ...(listed as Pick<ReadSale, (typeof LISTED)[number]>),
    paymentMethod: paymentMethodOf(sale, row.methods as string | null),
    itemCount: Number(row.item_count),
  };
}

const columnsOf = (table: TableDefinition) => Object.keys(table.columns);

/** The rows of a sub-query as one JSON list. */
const listOf = (table: TableDefinition, rest: string, extra: readonly string[] = []) => {
  const fields = [...columnsOf(table).map((column) => `'${column}', r.${column}`), ...extra];
  return `(SELECT json_group_array(json(row)) FROM (SELECT json_object(${fields.join()}) AS row FROM ${table.name} r ${rest}))`;
};

const PLAIN_COLUMNS = columnsOf(salesPublic).join();

/**
 * Without the $0 that a sale on credit begins with. Other people's sales come down without amounts; where the whole sale is
 * there too, that one counts.
 */
const ONE_SALE_SQL = `
  SELECT s.*, ${PEOPLE_COLUMNS}, (SELECT b.name FROM "BRANCHES" b WHERE b.id = s.branch_id) AS branch_name,
    ${listOf(
      saleDetails,
      `WHERE r.sale_id = s.id AND r.deleted_at IS NULL ORDER BY ${expresionDeInstante('r.created_at')}`,
      [`'sku', (SELECT p.sku FROM products p WHERE p.id = r.item_reference_id)`],
    )} AS lines,
    ${listOf(
      salePayments,
      `WHERE r.sale_id = s.id AND r.amount <> 0 AND (r.deleted_at IS NULL OR r.is_reversal = 1)
        ORDER BY ${expresionDeInstante('r.created_at')}, ${expresionDeInstante('r.payment_date_time')}, r.id`,
    )} AS payments
  FROM (
    SELECT ${PLAIN_COLUMNS}, ${AMOUNT_COLUMNS.join()}, 1 AS amounts_visible FROM sales WHERE id = ?
    UNION ALL
    SELECT ${PLAIN_COLUMNS}, ${AMOUNT_COLUMNS.map(() => 'NULL').join()}, 0 FROM sales_public WHERE id = ?
  ) s ${PEOPLE_JOINS}
  ORDER BY s.amounts_visible DESC LIMIT 1`;

export const oneSaleQuery = (id: string): Required<SqlStatement> => ({ sql: ONE_SALE_SQL, params: [id, id] });

export function saleWithDetailsOf(found: SqlRow): SaleWithDetails {
  const sale = readSaleOf(found);
  const rowsIn = (column: string) => JSON.parse(String(found[column])) as SqlRow[];
  return {
    ...sale,
    branchName: found.branch_name as string | null,
    saleDetails: rowsIn('lines').map((line) => ({
      ...recordOf(saleDetails, line),
      sku: line.sku as string | null,
    })),
    paymentHistory: rowsIn('payments').map((row) => {
      const payment = recordOf(salePayments, row);
      const atCheckout = compareInstants(payment.createdAt, sale.createdAt) === 0;
      return { ...payment, atCheckout, cancelled: payment.isReversal || payment.deletedAt !== null };
    }),
  };
}

/** What tells a sale from others. */
export interface SaleOfRow extends Pick<
  ReadSale,
  'id' | 'folio' | 'createdAt' | 'userId' | 'notes' | 'status' | 'discountSourceType' | 'user'
> {
  rowId: string;
}

const TELLING = ['id', 'folio', 'created_at', 'user_id', 'notes', 'status', 'discount_source_type'];

/** The sales that these rows are, or belong to as a line or a payment. */
export const salesOfRowsQuery = (rowIds: readonly string[]): Required<SqlStatement> => ({
  sql: `SELECT s.*, ${BUYER_COLUMNS} FROM (
      SELECT named.row_id, ${TELLING.map((column) => `COALESCE(own.${column}, plain.${column}) AS ${column}`).join()}
      FROM (
        SELECT value AS row_id, COALESCE(
          (SELECT sale_id FROM sale_payments WHERE id = value),
          (SELECT sale_id FROM sale_details WHERE id = value),
          (SELECT sale_id FROM sale_details_public WHERE id = value),
          value) AS sale_id
        FROM json_each(?)
      ) named
      LEFT JOIN sales own ON own.id = named.sale_id
      LEFT JOIN sales_public plain ON plain.id = named.sale_id
    ) s ${BUYER_JOIN} WHERE s.id IS NOT NULL`,
  params: [JSON.stringify(rowIds)],
});

export function saleOfRowOf(row: SqlRow): SaleOfRow {
  const { id, folio, createdAt, userId, notes, status, discountSourceType } = recordOf(sales, row);
  const rowId = String(row.row_id);
  return { rowId, id, folio, createdAt, userId, notes, status, discountSourceType, user: buyerOf(row) };
}
