/** How purchase orders are read from the replica: the statements, and their rows as the screens use them. */
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import {
  columnaDeVisibilidad,
  esMontoVisible,
  joinMontosAjenos,
  montoVisible,
  TABLAS_DE_COSTO,
} from '@/common/money/amount-side-tables';
import type { Pesos } from '@/common/money/cents';
import type { MaybeMasked } from '@/common/money/money-display';
import { camelizeRow } from '@/common/powersync/rows';
import type { BranchResponseLimits } from '@/common/rules/orders/priority';
import { type CantidadesDelRenglon, cantidadesDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { ESTADOS_EN_CAMINO } from '@/common/rules/purchase-orders/order-states';
import { sqlSpanishOrder } from '@/common/text/collation';
import { quotedCodes } from '@/common/text/sql-lists';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { PurchaseOrderStatus } from '@main/powersync/tables/enums';
import type { PurchaseOrder } from '@main/powersync/tables/row-types';

/**
 * Alias under which the statements tell whether a row's mirror arrived. The readers look for this
 * same name, so both sides must change together.
 */
const FLAG = 'costos_visibles';
/**
 * Prefix of the mirror's columns in a result: approved_total travels as espejo_approved_total.
 * amountOf puts it before the name it is asked for, and leerFilaDePedido uses it to drop these
 * columns. The statement for events writes it out by hand, so a change here must be made there
 * too.
 */
const MIRROR = 'espejo_';

/** The amounts of a mirror under names of their own: the row itself may still carry columns of the same name. */
const mirrored = (alias: string, ...columns: string[]) =>
  [...columns.map((column) => `${alias}.${column} AS ${MIRROR}${column}`), columnaDeVisibilidad(alias, FLAG)].join(
    ', ',
  );

/**
 * Six columns, a warning and a critical limit for each of three priorities. They are written with
 * the alias b, so a statement that uses them must name the branches table b.
 */
const RESPONSE_LIMITS = ['high', 'normal', 'low']
  .flatMap((priority) => [`response_${priority}_warning_minutes`, `response_${priority}_critical_minutes`])
  .map((column) => `b.${column}`)
  .join(', ');

/** A deleted supplier keeps its name on old orders. */
const ORDERS = `
  SELECT po.*, ${mirrored('pc', 'approved_total', 'shipping_cost', 'shipping_cost_confirmed')},
    s.name AS supplier_name, s.phone AS supplier_phone, s.email AS supplier_email, s.user_id AS supplier_user_id,
    b.name AS branch_name, ${RESPONSE_LIMITS},
    NULLIF(TRIM(COALESCE(u.name, '') || ' ' || COALESCE(u.last_name, '')), '') AS requested_by_name
  FROM purchase_orders po ${joinMontosAjenos(TABLAS_DE_COSTO.pedido, 'pc', 'po')}
    LEFT JOIN suppliers s ON s.id = po.supplier_id
    LEFT JOIN "BRANCHES" b ON b.id = po.branch_id
    LEFT JOIN "USERS" u ON u.id = po.requested_by_user_id`;

/**
 * The columns are named one by one, so a new column of the table reaches leerFilaDeRenglon only
 * once it is added here as well.
 */
const LINES = `
  SELECT l.id, l.order_id, l.product_id, l.product_name, l.product_sku, l.product_barcode, l.qty_requested,
    l.qty_confirmed, l.qty_received, l.sin_precio, l.expiry_date,
    ${mirrored('lc', 'unit_cost', 'unit_cost_confirmed', 'unit_cost_received')}
  FROM purchase_order_lines l ${joinMontosAjenos(TABLAS_DE_COSTO.renglonDePedido, 'lc', 'l')}`;

/** Which part of the order a payment covers stands only in the log. An event with unreadable data names none. */
const PAYMENTS = `
  SELECT p.*, (
    SELECT MAX(json_extract(e.data_public, '$.part')) FROM purchase_order_events e
    WHERE e.order_id = p.purchase_order_id AND e.kind = 'PAYMENT' AND +e.deleted_at IS NULL
      AND CASE WHEN json_valid(e.data_public) THEN json_extract(e.data_public, '$.expenseId') END = p.id
  ) AS part
  FROM purchase_order_payments p`;

/**
 * Lines at the same position fall back on the time they were made. Times go through
 * expresionDeInstante because stored texts differ in form: "2026-12-01 18:00:01Z" sorts as text
 * before "2026-12-01T18:00:00.000Z", though it is a second later.
 */
const IN_LINE_ORDER = `ORDER BY l.position, ${expresionDeInstante('l.created_at')}`;
const OLDEST_PAYMENT_FIRST = `ORDER BY ${expresionDeInstante('p.created_at')}`;
/**
 * The folio settles orders requested at the same instant, so that the list keeps a steady order.
 */
const NEWEST_FIRST = `ORDER BY ${expresionDeInstante('po.requested_at', 'DESC')}, po.folio DESC`;

/**
 * Becomes part of the SQL text itself and takes no parameter, which leaves the branch's id as the
 * only one of the list statements.
 */
const OPEN_STATES = quotedCodes(ESTADOS_EN_CAMINO);

/**
 * The lines of the closed orders, tens of thousands, come as one text for each order: as rows of their own they would hold
 * up the window when they arrive.
 */
const PACKED_LINES = `
  SELECT l.order_id, json_group_array(json_array(l.product_name, l.qty_requested, l.qty_confirmed, l.qty_received,
    l.sin_precio, lc.id IS NOT NULL, lc.unit_cost, lc.unit_cost_confirmed, lc.unit_cost_received)) AS lines
  FROM purchase_order_lines l ${joinMontosAjenos(TABLAS_DE_COSTO.renglonDePedido, 'lc', 'l')}`;

/**
 * Both groups test the same list of states, so no order is in both. A state that is not in
 * ESTADOS_EN_CAMINO counts as closed, also one added later.
 */
const GROUPS = { open: `AND po.status IN (${OPEN_STATES})`, closed: `AND po.status NOT IN (${OPEN_STATES})` };

/** A gym has few open orders, which are read much sooner than all that it ever made. */
export type OrderGroup = keyof typeof GROUPS;

/** With the branch's id as their parameter, or none for every branch of the replica. */
export const listQueries = (ofBranch: boolean, group?: OrderGroup) => {
  // Continues a condition that is already open, which is why each piece starts with AND. With a
  // branch it holds the single "?" of the statement, so the caller passes one id; without one it
  // must pass no parameters.
  const branch = `${ofBranch ? 'AND po.branch_id = ?' : ''} ${group ? GROUPS[group] : ''}`;
  // The join also drops the lines of deleted orders. The plus before deleted_at keeps SQLite from
  // using an index on that column, so it has to reach the lines by another way, such as their
  // order.
  const ofOrders = `JOIN purchase_orders po ON po.id = l.order_id AND po.deleted_at IS NULL ${branch}
      WHERE +l.deleted_at IS NULL`;
  // The lines of the closed group have another shape, one row for each order, and must be read
  // with leerRenglonesJuntos; in the other cases each row is a line for leerFilaDeRenglon. An
  // order without lines gives no packed row.
  return {
    orders: `${ORDERS} WHERE po.deleted_at IS NULL ${branch} ${NEWEST_FIRST}`,
    lines:
      group === 'closed' ? `${PACKED_LINES} ${ofOrders} GROUP BY l.order_id` : `${LINES} ${ofOrders} ${IN_LINE_ORDER}`,
    payments: `${PAYMENTS} JOIN purchase_orders po ON po.id = p.purchase_order_id AND po.deleted_at IS NULL ${branch}
      ${OLDEST_PAYMENT_FIRST}`,
  };
};

/** Each with the order's id as its parameter. */
export const DETAIL_QUERIES = {
  order: `${ORDERS} WHERE po.id = ? AND po.deleted_at IS NULL LIMIT 1`,
  lines: `${LINES} WHERE l.order_id = ? AND +l.deleted_at IS NULL ${IN_LINE_ORDER}`,
  payments: `${PAYMENTS} WHERE p.purchase_order_id = ? ${OLDEST_PAYMENT_FIRST}`,
  events: `
    SELECT e.id, e.order_id, e.kind, e.actor_kind, e.actor_user_id, e.body, e.created_at, ea.amount AS espejo_amount,
      COALESCE(ea.data, e.data_public) AS espejo_data, e.data_public AS data_publica, ${columnaDeVisibilidad('ea', FLAG)}
    FROM purchase_order_events e ${joinMontosAjenos(TABLAS_DE_COSTO.eventoDePedido, 'ea', 'e')}
    WHERE e.order_id = ? AND +e.deleted_at IS NULL ORDER BY ${expresionDeInstante('e.created_at')}, e.id`,
  attachments: `
    SELECT id, order_id, event_id, kind, mime_type, created_at FROM purchase_order_attachments
    WHERE order_id = ? AND +deleted_at IS NULL ORDER BY ${expresionDeInstante('created_at')}`,
};

/** Null for an amount that isn't known, and for every amount of a row whose mirror did not arrive. */
function amountOf(row: SqlRow, column: string): Pesos | null {
  // A price that is unknown and one that did not arrive look the same in the result. Whoever must
  // tell them apart reads costosVisibles.
  if (!esMontoVisible(row, FLAG)) return null;
  const value = row[MIRROR + column];
  // Null and empty text are caught before the conversion because Number turns both into 0, which
  // would read as a real price of zero. The text "12.5" gives 12.5, and text that is no number
  // gives null.
  return value === null || value === undefined || value === '' || !Number.isFinite(Number(value))
    ? null
    : Number(value);
}

/**
 * What the left joins add to an order. A supplier, branch or user that is not in the replica
 * leaves nulls here, and the order is still listed.
 */
interface JoinedToOrder extends BranchResponseLimits {
  supplierName: string | null;
  supplierPhone: string | null;
  supplierEmail: string | null;
  /** Set when the supplier answers orders in its portal. */
  supplierUserId: string | null;
  branchName: string | null;
  /**
   * Name and last name with a space between, trimmed: "Laura" without a last name gives "Laura". A
   * user with neither, or who is not in the replica, leaves an empty text that NULLIF turns into
   * null.
   */
  requestedByName: string | null;
}

/**
 * The status is typed anew as one of the known states, but nothing checks it when the row is read.
 */
export interface FilaDePedido extends Omit<PurchaseOrder, 'status' | 'gymId'>, JoinedToOrder {
  status: PurchaseOrderStatus;
  approvedTotal: Pesos | null;
  shippingCost: Pesos | null;
  shippingCostConfirmed: Pesos | null;
  /** Whether this order's own amounts reached this computer. */
  costosVisibles: boolean;
}

export function leerFilaDePedido(row: SqlRow): FilaDePedido {
  // Mirror columns and the flag are taken out before the names are changed, or they would end up
  // as extra fields of the order. The amounts are then set after the spread: in that order the
  // mirror's value wins over a column of the same name that po.* may bring.
  const columns = Object.entries(row).filter(([name]) => !name.startsWith(MIRROR) && name !== FLAG);
  return {
    ...camelizeRow<FilaDePedido>(Object.fromEntries(columns)),
    approvedTotal: amountOf(row, 'approved_total'),
    shippingCost: amountOf(row, 'shipping_cost'),
    shippingCostConfirmed: amountOf(row, 'shipping_cost_confirmed'),
    costosVisibles: esMontoVisible(row, FLAG),
  };
}

/**
 * Quantities and costs come from CantidadesDelRenglon. Both readers of lines pass theirs through
 * cantidadesDelRenglon, so a packed line can be used like a full one, apart from the ids and codes
 * it lacks.
 */
export interface FilaDeRenglon extends CantidadesDelRenglon {
  id: string;
  orderId: string;
  productId: string;
  /** Copied from the product when the order was made. */
  productName: string;
  productSku: string | null;
  productBarcode: string | null;
  /** No price is known. Everybody receives this mark, also without the costs. */
  sinPrecio: boolean;
  /**
   * Also null on packed lines, which do not carry it.
   */
  expiryDate: DayString | null;
  /**
   * Whether the line's cost row arrived. It is independent of sinPrecio: a line can have its cost
   * row and no price in it, or be marked without price while its costs are missing.
   */
  costosVisibles: boolean;
}

/**
 * String(null) would give the word "null" and show it on the screen, so absent values are caught
 * first. An empty text stays empty.
 */
const textOrNull = (value: SqlValue | undefined): string | null =>
  value === null || value === undefined ? null : String(value);

export const leerFilaDeRenglon = (row: SqlRow): FilaDeRenglon => ({
  id: String(row.id),
  orderId: String(row.order_id),
  productId: textOrNull(row.product_id) ?? '',
  productName: textOrNull(row.product_name) ?? '',
  productSku: textOrNull(row.product_sku),
  productBarcode: textOrNull(row.product_barcode),
  sinPrecio: Number(row.sin_precio) === 1,
  expiryDate: textOrNull(row.expiry_date),
  costosVisibles: esMontoVisible(row, FLAG),
  ...cantidadesDelRenglon({
    qtyRequested: Number(row.qty_requested),
    qtyConfirmed: row.qty_confirmed as number | null,
    qtyReceived: row.qty_received as number | null,
    unitCost: amountOf(row, 'unit_cost'),
    unitCostConfirmed: amountOf(row, 'unit_cost_confirmed'),
    unitCostReceived: amountOf(row, 'unit_cost_received'),
  }),
});

/** From a row of packed lines. They have what the list shows and searches, and no ids or codes. */
export function leerRenglonesJuntos({ order_id, lines }: SqlRow): FilaDeRenglon[] {
  const orderId = String(order_id);
  // The places in each array are those of json_array in PACKED_LINES: name, three quantities,
  // price mark, visibility, three costs. Nothing checks the match, so a change to one needs the
  // same change to the other.
  const packed = JSON.parse(String(lines)) as [string, ...(number | null)[]][];
  // The id is made of the order's id and the place in the array, "abc-0", "abc-1", so it is not
  // the id of any stored line and can't be used to look one up.
  return packed.map(([productName, requested, confirmed, received, unpriced, isVisible, ...costs], index) => {
    // SQLite gives IS NOT NULL as 1 or 0. With 0 an empty array stands in for the costs, and the
    // defaults turn all three into null.
    const [unitCost = null, unitCostConfirmed = null, unitCostReceived = null] = isVisible ? costs : [];
    return {
      id: `${orderId}-${index}`,
      orderId,
      productId: '',
      productName,
      productSku: null,
      productBarcode: null,
      sinPrecio: unpriced === 1,
      expiryDate: null,
      costosVisibles: isVisible === 1,
      ...cantidadesDelRenglon({
        qtyRequested: requested ?? 0,
        qtyConfirmed: confirmed,
        qtyReceived: received,
        unitCost,
        unitCostConfirmed,
        unitCostReceived,
      }),
    };
  });
}

export interface PagoDelPedido {
  /** Of the expense that pays. */
  id: string;
  purchaseOrderId: string;
  amount: Pesos;
  status: string;
  paymentMethod: string | null;
  paymentReference: string | null;
  paidAt: string | null;
  createdAt: string | null;
  /**
   * Null when no readable payment event of the order names this expense with a part.
   */
  part: 'PRODUCTS' | 'SHIPPING' | null;
}

/**
 * The fields are only renamed, so the row carries every column of its table, also those the type
 * doesn't mention. Payments have no mirror and nothing is masked here: the list is emptied later,
 * when aplicarModoDeCifras hides the amounts.
 */
export const leerFilaDePago = (row: SqlRow): PagoDelPedido => camelizeRow<PagoDelPedido>(row);

export interface EventoDelPedido {
  id: string;
  orderId: string;
  kind: string;
  actorKind: string;
  actorUserId: string | null;
  body: string | null;
  createdAt: string;
  /**
   * Holds the mask when the event's row of amounts did not arrive, unlike the amounts of orders
   * and lines, which are then null.
   */
  amount: MaybeMasked | null;
  /** JSON text, with the amounts where the viewer may see them. */
  data: unknown;
  /**
   * The event's own data, kept beside the other because the statement picks one text whole and
   * merges nothing: a key that stands only in the public data has to be read from here.
   */
  dataPublica: unknown;
}

/**
 * The text is not parsed here, so broken JSON passes through and whoever reads it must cope.
 * Numbers, booleans and undefined become null.
 */
const dataOrNull = (value: unknown): unknown =>
  typeof value === 'string' || (typeof value === 'object' && value !== null) ? value : null;

export const leerFilaDeEvento = (row: SqlRow): EventoDelPedido => ({
  id: String(row.id),
  orderId: String(row.order_id),
  kind: String(row.kind),
  actorKind: String(row.actor_kind),
  actorUserId: textOrNull(row.actor_user_id),
  body: textOrNull(row.body),
  createdAt: String(row.created_at),
  amount: montoVisible(row, 'espejo_amount', FLAG),
  data: dataOrNull(row.espejo_data),
  dataPublica: dataOrNull(row.data_publica),
});

export interface ArchivoDelPedido {
  id: string;
  orderId: string;
  eventId: string | null;
  kind: string;
  mimeType: string;
  createdAt: string;
}

/** What a new order can ask for. */
export const CATALOGUE_SQL = `
  SELECT p.id, p.name, p.sku, p.barcode, p.current_stock, p.minimum_stock, p.supplier_id, s.name AS supplier_name,
    u.abbreviation AS unit_abbreviation, c.name AS category_name, ${columnasDeCosto()}
  FROM products p ${joinDeCostoDelProducto()}
    LEFT JOIN suppliers s ON s.id = p.supplier_id AND s.deleted_at IS NULL
    LEFT JOIN unit_of_measures u ON u.id = p.unit_id
    LEFT JOIN product_categories c ON c.id = p.category_id AND c.deleted_at IS NULL
  WHERE p.deleted_at IS NULL AND p.is_active = 1 AND COALESCE(p.is_service, 0) = 0 ORDER BY ${sqlSpanishOrder('p.name')}`;

/**
 * Only live, active products get here, and a product whose is_service is null counts as no
 * service.
 */
export interface ProductoDelCatalogo {
  id: string;
  name: string;
  sku: string | null;
  barcode: string | null;
  cost: MaybeMasked | null;
  currentStock: number | null;
  minimumStock: number | null;
  /**
   * Can be set while supplierName is null: the product keeps the id of a supplier that was
   * deleted, but the join finds only live ones.
   */
  supplierId: string | null;
  supplierName: string | null;
  unitAbbreviation: string | null;
  categoryName: string | null;
}

/**
 * Keeps an unknown stock apart from an empty one, since Number would make 0 of null and of empty
 * text.
 */
const numberOrNull = (value: unknown): number | null =>
  value === null || value === undefined || value === '' ? null : Number(value);

export const leerProductoDelCatalogo = (row: SqlRow): ProductoDelCatalogo => ({
  id: String(row.id),
  name: textOrNull(row.name) ?? '',
  sku: textOrNull(row.sku),
  barcode: textOrNull(row.barcode),
  cost: leerCosto(row),
  currentStock: numberOrNull(row.current_stock),
  minimumStock: numberOrNull(row.minimum_stock),
  supplierId: textOrNull(row.supplier_id),
  supplierName: textOrNull(row.supplier_name),
  unitAbbreviation: textOrNull(row.unit_abbreviation),
  categoryName: textOrNull(row.category_name),
});

export interface SucursalParaPedido extends BranchResponseLimits {
  id: string;
  name: string;
}

/**
 * Deleted and inactive branches can't be chosen for a new order, while ORDERS joins branches
 * without this condition, so old orders still show their names.
 */
export const BRANCHES_SQL = `
  SELECT b.id, b.name, ${RESPONSE_LIMITS} FROM "BRANCHES" b WHERE b.deleted_at IS NULL AND b.is_active = 1 ORDER BY ${sqlSpanishOrder('b.name')}`;
