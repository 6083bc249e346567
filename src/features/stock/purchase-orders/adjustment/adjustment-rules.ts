/** Stock movements by hand: their reasons, what they do to the stock, and what to warn about before they are saved. */
import { z } from 'zod';
import { type Cents, fromCents, multiplyCents, type Pesos } from '@/common/money/cents';
import { esquemaDeCaducidad } from '@/features/inventory/products/public/product-form-rules';
import type { LotProjection } from '@/features/inventory/projections/public/expiry';
import {
  formatIsoDateDmy,
  formatRelativeDay,
  formatSalesRate,
} from '@/features/inventory/projections/public/projection-texts';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';

/**
 * Decides what the quantity means: an amount to put in or take out for add and remove, the
 * resulting stock itself for set.
 */
export type Movimiento = 'add' | 'remove' | 'set';

export const MOVIMIENTOS_DE_AJUSTE: readonly { value: Movimiento; label: string; hint: string }[] = [
  {
    value: 'add',
    label: 'Agregar',
    hint: 'Entra mercancía: compras a proveedor o devoluciones de clientes.',
  },
  {
    value: 'remove',
    label: 'Quitar',
    hint: 'Sale mercancía sin venta: daño, merma, robo o devolución a proveedor.',
  },
  {
    value: 'set',
    label: 'Fijar',
    hint: 'Corrige la existencia a un número exacto. Para contar todo el inventario, usa Conteos.',
  },
];

/** With the type that each books in the product's history. */
const REASONS = {
  purchase: { label: 'Compra a proveedor', type: 'PURCHASE' },
  customer_return: { label: 'Devolución de cliente', type: 'GAIN' },
  damage: { label: 'Daño/Deterioro', type: 'DAMAGE' },
  loss: { label: 'Pérdida o merma', type: 'SHRINKAGE' },
  theft: { label: 'Robo', type: 'THEFT' },
  supplier_return: { label: 'Devolución a proveedor', type: 'CORRECTION' },
  other: { label: 'Otro', type: 'OTHER' },
} as const satisfies Record<string, { label: string; type: InventoryAdjustmentType }>;

/**
 * Taken from the keys of REASONS, so a new reason there is at once accepted by the schema; the
 * movements that offer it are listed apart in MOTIVOS_POR_MOVIMIENTO.
 */
export type AdjustmentReason = keyof typeof REASONS;

export const reasonLabel = (reason: AdjustmentReason): string => REASONS[reason].label;
export const adjustmentTypeOf = (reason: AdjustmentReason): InventoryAdjustmentType => REASONS[reason].type;

/** The first of each is chosen at the start. */
export const MOTIVOS_POR_MOVIMIENTO: Record<Movimiento, readonly [AdjustmentReason, ...AdjustmentReason[]]> = {
  add: ['purchase', 'customer_return', 'other'],
  remove: ['damage', 'loss', 'theft', 'supplier_return', 'other'],
  set: ['other'],
};

/**
 * Values stay as the form holds them, with null for a number that was left empty. The unit cost is
 * in cents, as purchaseTotal takes it. What depends on more than one field is checked in the
 * refinement.
 */
export const adjustmentSchema = z
  .object({
    product: z.string().min(1, 'Selecciona un producto'),
    movement: z.enum(['add', 'remove', 'set']),
    quantity: z.number().nullable(),
    reason: z.enum(Object.keys(REASONS) as [AdjustmentReason, ...AdjustmentReason[]]),
    unitCost: z.number().min(0, 'El costo debe ser un número mayor o igual a 0').nullable(),
    notes: z.string(),
    expiry: z.string(),
  })
  .superRefine(({ quantity, movement, expiry }, { addIssue }) => {
    // Parsed for each movement, but its issue counts for add alone, so a bad date can't block the
    // other two.
    const day = esquemaDeCaducidad.safeParse(expiry);
    // Elsewhere the field doesn't show.
    if (movement === 'add' && day.error) addIssue({ ...day.error.issues[0]!, path: ['expiry'] });
    const refuse = (message: string) => addIssue({ code: 'custom', path: ['quantity'], message });
    // One message at most, in this order: null goes first because the comparisons need a number,
    // and -1.5 is told as negative rather than as not whole. Zero passes with set, which may
    // correct the stock to nothing.
    if (quantity === null) refuse('La cantidad debe ser un número');
    else if (quantity < 0) refuse('La cantidad no puede ser negativa');
    else if (quantity === 0 && movement !== 'set') refuse('La cantidad debe ser mayor a 0');
    else if (!Number.isInteger(quantity)) refuse('La cantidad debe ser un número entero');
  });

export type AdjustmentValues = z.input<typeof adjustmentSchema>;

/**
 * Movement and reason go together: purchase is the first of the reasons listed for add.
 */
export const emptyAdjustment = (product = ''): AdjustmentValues => ({
  product,
  movement: 'add',
  quantity: 1,
  reason: 'purchase',
  unitCost: null,
  notes: '',
  expiry: '',
});

/**
 * Adding and removing don't go below zero: 3 less 5 gives 0, and so does -4 plus 3. With set the
 * quantity is returned as it is, with no lower limit here.
 */
export function stockAfter(movement: Movimiento, stock: number, quantity: number): number {
  if (movement === 'set') return quantity;
  return Math.max(0, movement === 'add' ? stock + quantity : stock - quantity);
}

/**
 * Multiplies in cents and converts last: 3 pieces at 1050 cents make 3150, that is 31.50 pesos.
 */
export const purchaseTotal = (unitCost: Cents, quantity: number): Pesos => fromCents(multiplyCents(unitCost, quantity));

/** What to know about a lot before it comes in; null for one that will sell in time. */
export function incomingLotNote(lot: LotProjection): string | null {
  const day = formatIsoDateDmy(lot.expirationDate);
  const when = formatRelativeDay(lot.daysToExpiry);
  // The level decides before the reason, so an expired or late lot gets its own text even if the
  // product has no sales.
  if (lot.level === 'ok') return null;
  if (lot.level === 'vencido') return `Esa fecha ya pasó (${day}): revisa la caducidad del lote.`;
  // A margin that comes from the product is told as the days it takes to be used; any other is
  // told as a plain margin.
  if (lot.level === 'fuera-de-plazo')
    return lot.marginFromProduct
      ? `Llega fuera de plazo: caduca ${when} y se consume en ${lot.marginDays} días. Revísalo con el proveedor.`
      : `Llega fuera de plazo: caduca ${when}, dentro del margen de ${lot.marginDays} días.`;
  if (lot.reason === 'sin-ventas' || lot.reason === 'nuevo-sin-ventas')
    return `Este producto todavía no tiene ventas: las ${lot.remainingQty} piezas podrían caducar el ${day}.`;
  const rate = formatSalesRate(lot.projectedDailyRate);
  // The half is fixed wording, chosen whenever the projected rate is below the daily one, such as
  // 1 against 2. It has to change along with the way the projection slows the rate.
  const pace =
    lot.projectedDailyRate < lot.dailyRate
      ? `Con pocas ventas, a la mitad de su ritmo (${rate})`
      : `Al ritmo actual (${rate})`;
  return `${pace} sobrarían ~${lot.projectedLeftover} de este lote al caducar el ${day}. Considera pedir menos la próxima vez.`;
}
