/**
 * How often a product deserves to be counted: class A weekly, B monthly, C each quarter, Z never. The server computes
 * the classes every night; a product that it hasn't classified yet has a provisional one.
 */
import type { MaybeMasked } from '@/common/money/money-display';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { classByStock } from '@/common/rules/counts/stock-class';
import { valorDeExistencias } from '@/features/inventory/records/public/product-costs';
import { ABC_CLASSES, type AbcClass } from '@main/powersync/tables/enums';

export const CLASS_WEIGHT: Record<AbcClass, number> = { A: 3, B: 2, C: 1, Z: 0 };

export type CountClassReason =
  | 'PARETO'
  | 'HELD_VALUE_FLOOR'
  | 'SMALL_CATALOG'
  | 'COST_MISSING'
  | 'NEGATIVE_STOCK'
  | 'NO_MOVEMENT'
  | 'INACTIVE_WITH_STOCK'
  | 'SIN_CLASE_DEL_SERVIDOR';

export interface PlanCandidateRow {
  id: string;
  name: string;
  currentStock: number;
  isActive: boolean;
  categoryId: string | null;
  categoryName: string;
  /** In the rotation window. */
  soldUnits: number;
  /** As stored: a newer server may send a class or a reason that this version doesn't know. */
  claseDelServidor: { abcClass: string | null; reason: string | null } | null;
  cost: MaybeMasked | null;
}

export interface ClassifiedProduct {
  id: string;
  name: string;
  currentStock: number;
  categoryId: string | null;
  categoryName: string;
  unitsPerDay: number;
  heldValue: MaybeMasked | null;
  abcClass: AbcClass;
  classReason: CountClassReason | (string & {});
}

type Class = Pick<ClassifiedProduct, 'abcClass' | 'classReason'>;

const isAbcClass = (value: unknown): value is AbcClass => ABC_CLASSES.includes(value as AbcClass);

function fallbackCountClass({ currentStock, isActive }: PlanCandidateRow, unitsPerDay: number): Class {
  const special = classByStock({ stock: currentStock, isActive, hasSold: unitsPerDay > 0 });
  if (special) return { abcClass: special.abcClass, classReason: special.reason };
  return { abcClass: unitsPerDay > 0 ? 'B' : 'C', classReason: 'SIN_CLASE_DEL_SERVIDOR' };
}

function classOf(row: PlanCandidateRow, unitsPerDay: number): Class {
  const { abcClass, reason } = row.claseDelServidor ?? {};
  return isAbcClass(abcClass) ? { abcClass, classReason: reason ?? 'PARETO' } : fallbackCountClass(row, unitsPerDay);
}

export function classifyCountCandidates(
  rows: readonly PlanCandidateRow[],
  { rotationWindowDays }: Pick<CountPolicy, 'rotationWindowDays'>,
) {
  const products = rows.map((row): ClassifiedProduct => {
    const { id, name, currentStock, categoryId, categoryName, cost } = row;
    const unitsPerDay = Math.max(0, row.soldUnits) / Math.max(1, rotationWindowDays);
    const heldValue = valorDeExistencias(currentStock, cost);
    return { id, name, currentStock, categoryId, categoryName, unitsPerDay, heldValue, ...classOf(row, unitsPerDay) };
  });
  return {
    products,
    inactiveWithStockCount: rows.filter(({ isActive, currentStock }) => !isActive && currentStock !== 0).length,
    costMissingCount: products.filter(({ classReason }) => classReason === 'COST_MISSING').length,
  };
}

type ClassIntervals = Pick<CountPolicy, 'intervalDaysA' | 'intervalDaysB' | 'intervalDaysC'>;

/** Infinite for what is never due. */
export const classIntervalDays = (abcClass: AbcClass, policy: ClassIntervals): number =>
  abcClass === 'Z' ? Infinity : policy[`intervalDays${abcClass}`];
