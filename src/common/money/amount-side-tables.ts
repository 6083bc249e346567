/**
 * Amounts that only some users receive travel in side tables beside the rows everyone gets. Reads join the side table;
 * where its row did not arrive, the amount is masked, which is not the same as there being none.
 */
import type { SqlRow } from '@main/bridge/types/db.types';
import { type Pesos, sumMoney } from './cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from './money-display';

/** `fk` is the side table's column that holds the id of the row its amounts belong to. */
export interface SideTable {
  tabla: string;
  fk: string;
}

export const TABLAS_DE_MONTO = {
  appliedDiscount: { tabla: 'applied_discount_amounts', fk: 'applied_discount_id' },
  lockerRental: { tabla: 'locker_rental_amounts', fk: 'locker_rental_id' },
} as const satisfies Record<string, SideTable>;

/** Mirrors whose rows carry the id of the row they belong to. */
export const TABLAS_DE_COSTO = {
  producto: { tabla: 'product_costs', fk: 'id' },
  conteo: { tabla: 'inventory_count_costs', fk: 'id' },
  renglonDeConteo: { tabla: 'inventory_count_line_costs', fk: 'id' },
  pedido: { tabla: 'purchase_order_costs', fk: 'id' },
  renglonDePedido: { tabla: 'purchase_order_line_costs', fk: 'id' },
  eventoDePedido: { tabla: 'purchase_order_event_amounts', fk: 'id' },
  ordenDeMantenimiento: { tabla: 'maintenance_order_costs', fk: 'id' },
  eventoDeMantenimiento: { tabla: 'maintenance_order_event_amounts', fk: 'id' },
} as const satisfies Record<string, SideTable>;

/** The replica's tables are views: a LEFT JOIN finds their rows by id, but by another column it reads them all each time. */
const joinWhere = (table: string, alias: string, condition: string) =>
  `LEFT JOIN ${table} ${alias} ON ${alias}.id = (SELECT id FROM ${table} WHERE ${condition} AND +deleted_at IS NULL)`;

export function joinMontosAjenos({ tabla, fk }: SideTable, sideAlias: string, rowAlias: string): string {
  if (fk !== 'id') return joinWhere(tabla, sideAlias, `${fk} = ${rowAlias}.id`);
  return `LEFT JOIN ${tabla} ${sideAlias} ON ${sideAlias}.id = ${rowAlias}.id AND ${sideAlias}.deleted_at IS NULL`;
}

export type MemberFeeKind = 'inscription' | 'maintenance';

export function joinCuotaDeSocio(fee: MemberFeeKind, sideAlias: string, memberAlias: string): string {
  return joinWhere('member_fee_amounts', sideAlias, `member_id = ${memberAlias}.id AND fee = '${fee}'`);
}

/** Select-list item that tells a row whose amounts arrived (1) from one whose amounts did not (0). */
export function columnaDeVisibilidad(sideAlias: string, flag: string): string {
  return `CASE WHEN ${sideAlias}.id IS NULL THEN 0 ELSE 1 END AS ${flag}`;
}

export function esMontoVisible(row: Readonly<Record<string, unknown>>, flag: string): boolean {
  const value = row[flag];
  return value === 1 || value === '1' || value === true;
}

export function montoVisible(row: Readonly<SqlRow>, amount: string, flag: string): MaybeMasked | null {
  if (!esMontoVisible(row, flag)) return MASKED_AMOUNT;
  const value = row[amount] ?? null;
  return value === null ? null : Number(value);
}

/** A sum never shows the visible parts alone: one masked part masks it. */
export function sumaConMascara(amounts: readonly MaybeMasked[]): MaybeMasked {
  return amounts.some(isMaskedAmount) ? MASKED_AMOUNT : sumMoney(amounts as readonly Pesos[]);
}
