/** Whether a counted drawer is right, what must be explained when it isn't, and how the cut tells it. */
import { fromCents, type Pesos, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';

/** Up to this a difference needs no explanation. */
const CASH_TOLERANCE: Pesos = 20;
const MIN_REASON_NOTE_LENGTH = 10;
export const CLOSING_NOTE_MAX_LENGTH = 240;

export const DIFFERENCE_REASON_LABELS = {
  CHANGE_ERROR: 'Error al dar cambio',
  UNREGISTERED_SALE: 'Venta o cobro no registrado',
  UNREGISTERED_WITHDRAWAL: 'Retiro o gasto no registrado',
  WRONG_OPENING_BALANCE: 'Fondo inicial incorrecto',
  OTHER: 'Otro',
};

export type DifferenceReason = keyof typeof DIFFERENCE_REASON_LABELS;

export interface CashCountAssessment {
  /** Counted minus expected. */
  amount: Pesos;
  requiresReason: boolean;
  tone: 'success' | 'warning' | 'danger';
  headline: string;
}

export function assessCashCount(counted: Pesos, expected: Pesos): CashCountAssessment {
  const cents = toCents(counted) - toCents(expected);
  const amount = fromCents(cents);
  if (Math.abs(cents) <= toCents(CASH_TOLERANCE))
    return { amount, requiresReason: false, tone: 'success', headline: 'La caja cuadra' };
  const size = formatMoney(Math.abs(amount));
  return cents > 0
    ? { amount, requiresReason: true, tone: 'warning', headline: `Sobran ${size} en el cajón` }
    : { amount, requiresReason: true, tone: 'danger', headline: `Faltan ${size} en el cajón` };
}

/** What still has to be said about a difference; null when nothing has. */
export function missingExplanation(reason: DifferenceReason | null, note: string): string | null {
  if (!reason) return 'Elige un motivo para explicar la diferencia.';
  return note.trim().length < MIN_REASON_NOTE_LENGTH
    ? `Describe brevemente qué pasó (mínimo ${MIN_REASON_NOTE_LENGTH} caracteres).`
    : null;
}

export interface ClosingNotesInput {
  assessment: CashCountAssessment;
  counted: Pesos;
  expected: Pesos;
  /** The amount that was counted first, where the drawer was counted again. */
  firstCount: Pesos | null;
  reason: DifferenceReason | null;
  note: string;
}

/** Travels with the cut, its ticket and its report. Null when the drawer was right at the first count. */
export function buildClosingNotes({ assessment, ...count }: ClosingNotesInput): string | null {
  const { counted, expected, firstCount, reason } = count;
  const { amount, requiresReason } = assessment;
  const wasRecounted = firstCount !== null && toCents(firstCount) !== toCents(counted);
  if (!requiresReason && !wasRecounted) return null;
  // An explanation that was typed for an earlier count says nothing of this one.
  const note = requiresReason ? count.note.trim().slice(0, CLOSING_NOTE_MAX_LENGTH) : '';
  return [
    requiresReason && `${amount < 0 ? 'Faltante' : 'Sobrante'}: ${formatMoney(Math.abs(amount))}`,
    requiresReason && reason && `Motivo: ${DIFFERENCE_REASON_LABELS[reason]} [${reason}]`,
    `Contado: ${formatMoney(counted)} / Esperado: ${formatMoney(expected)}`,
    wasRecounted && `1er conteo: ${formatMoney(firstCount)}`,
    note && `--\n${note}`,
  ]
    .filter(Boolean)
    .join('\n');
}
