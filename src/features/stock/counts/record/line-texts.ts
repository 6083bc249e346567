/** How the lines of a count read on screens. */
import { labelOf } from '@/common/text/codes';
import type { CountLineWithCosts } from '../records/count-costs';
import { COUNT_LINE_STATUS_LABELS } from '../records/count-texts';

/**
 * Only null and undefined count as deleted; an empty name stays empty.
 */
export const productNameOf = ({ productName }: Pick<CountLineWithCosts, 'productName'>): string =>
  productName ?? 'Producto eliminado';

/**
 * Every quantity may be missing, and `??` in the functions below keeps a real 0 from being taken
 * for a missing one.
 */
type Quantities = Pick<CountLineWithCosts, 'countedQty' | 'expectedQty' | 'expectedQtyServer'>;

/** The server rebuilds the expected stock; until then there is what this computer believed. */
export const expectedQtyOf = (line: Omit<Quantities, 'countedQty'>): number | null =>
  line.expectedQtyServer ?? line.expectedQty;

export const countedText = (line: Quantities): string =>
  `contó ${line.countedQty ?? '—'} · sistema ${expectedQtyOf(line) ?? '—'}`;

/**
 * A line without a difference counts as 0, so it is not short.
 */
export const isShort = ({ differenceQty }: Pick<CountLineWithCosts, 'differenceQty'>): boolean =>
  (differenceQty ?? 0) < 0;

/**
 * A status without a label, such as null, reads as still to be applied.
 */
export const lineStatusText = ({ status }: Pick<CountLineWithCosts, 'status'>): string =>
  labelOf(COUNT_LINE_STATUS_LABELS, status) || 'Pendiente de aplicar';

/**
 * The plan is named only when it was not reached: 3 of 61 gives "3 de 61", while a plan of 0 gives
 * just "3".
 */
export const countedOfPlan = ({ linesTotal, plannedCount }: { linesTotal: number; plannedCount: number }): string =>
  plannedCount > linesTotal ? `${linesTotal} de ${plannedCount}` : String(linesTotal);
