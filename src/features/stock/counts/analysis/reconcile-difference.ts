/** How much of a difference the recorded movements explain, and whether what is left is worth asking anybody about. */
import { type Pesos, roundMoney } from '@/common/money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';

export interface KardexMovement {
  id: string;
  adjustmentType: string;
  /** Negative for what left. */
  quantityAdjustment: number;
  dateTime: string;
}

/** Units of the sales within the window that its movements don't show as they should. */
export interface SalesGap {
  /** Sold and sent to the server, but never taken out of the stock. */
  syncedUnits: number;
  /** Sold on a desk that hasn't sent the sale yet. */
  pendingUploadUnits: number;
  /** Taken out of the stock only after the count. */
  lateSyncedUnits: number;
  /** Taken out within the window, but charged before it: the earlier count already found them gone. */
  preAnchorUnits: number;
}

/** In the order in which they are shown. */
const KARDEX_BUCKET_ORDER = ['RETURNS', 'SALES', 'SHRINK', 'EXPIRY', 'TRANSFER', 'CORRECTION', 'PRE_ANCHOR'] as const;
type KardexBucketKey = (typeof KARDEX_BUCKET_ORDER)[number];

const KARDEX_BUCKET_LABELS: Record<KardexBucketKey, string> = {
  RETURNS: 'Entradas y devoluciones',
  SALES: 'Ventas registradas',
  SHRINK: 'Merma registrada',
  EXPIRY: 'Caducidad',
  TRANSFER: 'Transferencias',
  CORRECTION: 'Ajustes manuales',
  PRE_ANCHOR: 'Cobradas antes del conteo de referencia',
};

const KARDEX_BUCKET_OF_TYPE: Record<InventoryAdjustmentType, KardexBucketKey> = {
  GAIN: 'RETURNS',
  PURCHASE: 'RETURNS',
  SALE: 'SALES',
  SHRINKAGE: 'SHRINK',
  THEFT: 'SHRINK',
  DAMAGE: 'SHRINK',
  EXPIRATION: 'EXPIRY',
  TRANSFER: 'TRANSFER',
  CORRECTION: 'CORRECTION',
  OTHER: 'CORRECTION',
};

const bucketOf = (type: string): KardexBucketKey =>
  (KARDEX_BUCKET_OF_TYPE as Record<string, KardexBucketKey | undefined>)[type] ?? 'CORRECTION';

export type ReconciliationFlag =
  | 'SALES_NOT_VERIFIABLE'
  | 'KARDEX_INCOMPLETE'
  | 'SALES_PENDING_UPLOAD'
  | 'LATE_SYNCED_SALES'
  | 'PRE_ANCHOR_SALES'
  | 'BOOK_DRIFT'
  | 'BRANCHLESS_SALES_AMBIGUOUS'
  | 'COST_HIDDEN'
  | 'NO_UNIT_COST'
  | 'SURPLUS';

/** Why nobody is asked about a difference. */
export type HarmlessReason = 'SURPLUS_NOT_ATTRIBUTED' | 'NO_UNEXPLAINED_LOSS' | 'IMMATERIAL';

export interface CountReconciliation {
  buckets: { key: KardexBucketKey; label: string; units: number }[];
  expectedFromKardex: number;
  /** What should be on the shelf. */
  expectedFromAnchor: number;
  /** Negative for a shortage. */
  unexplainedUnits: number;
  /** Without a sign; null without a known cost. */
  unexplainedValue: MaybeMasked | null;
  /** How far the stock shown at the count was from what the movements say now; null where that can't be told. */
  bookDrift: number | null;
  flags: readonly ReconciliationFlag[];
  /** `REVIEW` is a shortage worth attributing to shifts. */
  signal: 'REVIEW' | 'NONE';
  /** Null for `REVIEW`. */
  reason: HarmlessReason | null;
}

const IMMATERIAL_UNITS = 1;
const IMMATERIAL_VALUE: Pesos = 100;

interface ReconciliationInput {
  countedQty: number;
  /** What the system showed at the count. */
  expectedQtySnapshot: number | null;
  anchorPhysicalQty: number;
  movements: readonly KardexMovement[];
  costPerUnit: MaybeMasked | null;
  /** Active ones. */
  branchCount: number;
  /** Null when the sales can't be checked. */
  salesGap: SalesGap | null;
}

function harmlessReason(unexplained: number, value: MaybeMasked | null): HarmlessReason | null {
  if (unexplained > 0) return 'SURPLUS_NOT_ATTRIBUTED';
  if (unexplained === 0) return 'NO_UNEXPLAINED_LOSS';
  // A hidden or unknown value may be a large one.
  const isSmall = -unexplained < IMMATERIAL_UNITS || (typeof value === 'number' && value < IMMATERIAL_VALUE);
  return isSmall ? 'IMMATERIAL' : null;
}

export function reconcileCountDifference(input: ReconciliationInput): CountReconciliation {
  const { countedQty, expectedQtySnapshot, anchorPhysicalQty, movements, costPerUnit, branchCount, salesGap } = input;
  const flags: ReconciliationFlag[] = [];

  const units = new Map<KardexBucketKey, number>();
  let expectedFromKardex = anchorPhysicalQty;
  for (const { adjustmentType, quantityAdjustment } of movements) {
    const bucket = bucketOf(adjustmentType);
    units.set(bucket, (units.get(bucket) ?? 0) + quantityAdjustment);
    expectedFromKardex += quantityAdjustment;
  }

  if (!salesGap) flags.push('SALES_NOT_VERIFIABLE');
  else
    for (const [missing, flag] of [
      [salesGap.syncedUnits, 'KARDEX_INCOMPLETE'],
      [salesGap.pendingUploadUnits, 'SALES_PENDING_UPLOAD'],
      [salesGap.lateSyncedUnits, 'LATE_SYNCED_SALES'],
    ] as const)
      if (missing > 0) {
        expectedFromKardex -= missing;
        flags.push(flag);
      }

  // Nobody knows whether the earlier count really found these goods gone, so they may only make a surplus smaller.
  const credit = Math.max(0, Math.min(countedQty - expectedFromKardex, salesGap?.preAnchorUnits ?? 0));
  if (credit > 0) {
    flags.push('PRE_ANCHOR_SALES');
    units.set('PRE_ANCHOR', credit);
  }
  const expectedFromAnchor = expectedFromKardex + credit;
  const unexplainedUnits = countedQty - expectedFromAnchor;

  let bookDrift: number | null = null;
  if (branchCount > 1) flags.push('BRANCHLESS_SALES_AMBIGUOUS');
  else if (expectedQtySnapshot !== null) {
    bookDrift = expectedQtySnapshot - expectedFromKardex;
    if (bookDrift !== 0) flags.push('BOOK_DRIFT');
  }

  const cost = usableUnitCost(costPerUnit);
  let unexplainedValue: MaybeMasked | null = null;
  if (isMaskedAmount(cost)) {
    flags.push('COST_HIDDEN');
    unexplainedValue = MASKED_AMOUNT;
  } else if (cost === null) flags.push('NO_UNIT_COST');
  else unexplainedValue = roundMoney(Math.abs(unexplainedUnits) * cost);

  if (unexplainedUnits > 0) flags.push('SURPLUS');
  const reason = harmlessReason(unexplainedUnits, unexplainedValue);
  return {
    buckets: KARDEX_BUCKET_ORDER.filter((key) => units.has(key)).map((key) => ({
      key,
      label: KARDEX_BUCKET_LABELS[key],
      units: units.get(key)!,
    })),
    expectedFromKardex,
    expectedFromAnchor,
    unexplainedUnits,
    unexplainedValue,
    bookDrift,
    flags,
    signal: reason ? 'NONE' : 'REVIEW',
    reason,
  };
}
