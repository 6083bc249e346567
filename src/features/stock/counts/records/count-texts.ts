/** How counts, their lines and the reasons for a difference are called, and which reasons a difference may have. */
import type {
  CountDifferenceReason,
  CountLineStatus,
  InventoryCountScope,
  InventoryCountStatus,
} from '@main/powersync/tables/enums';

export const COUNT_SCOPE_LABELS: Readonly<Record<InventoryCountScope, string>> = {
  CYCLE_ABC: 'Conteo del ciclo',
  FULL: 'Catálogo completo',
  CATEGORY: 'Por categoría',
  SPOT: 'Selección manual',
  FOLLOW_UP: 'Re-conteo',
};

export const COUNT_STATUS_LABELS: Readonly<Record<InventoryCountStatus, string>> = {
  SUBMITTED: 'Sin enviar',
  APPLIED: 'Aplicado',
  PENDING_REVIEW: 'Pendiente de aprobación',
};

export const COUNT_LINE_STATUS_LABELS: Readonly<Record<CountLineStatus, string>> = {
  NOT_FOUND: 'No se encontró',
  MATCHED: 'Cuadró',
  AUTO_ADJUSTED: 'Ajustado',
  PENDING_APPROVAL: 'Pendiente de aprobar',
  VOIDED: 'Anulado',
  APPROVED: 'Aprobado',
  REJECTED: 'Rechazado',
  RECOUNT_REQUESTED: 'Recontar',
};

interface ReasonOption {
  value: CountDifferenceReason;
  label: string;
  hint?: string;
  /** The side of the difference that it can explain. */
  applies: 'SHORT' | 'SURPLUS' | 'BOTH';
}

/** "No lo sé" comes first and needs no note, so that nobody makes up an explanation to finish a count. */
const COUNT_DIFFERENCE_REASONS: readonly ReasonOption[] = [
  {
    value: 'UNKNOWN',
    label: 'No lo sé',
    hint: 'No hace falta explicación. Es la respuesta correcta cuando no la tienes.',
    applies: 'BOTH',
  },
  { value: 'BREAKAGE', label: 'Se rompió o se dañó', applies: 'SHORT' },
  { value: 'EXPIRED', label: 'Caducó y se retiró', applies: 'SHORT' },
  { value: 'UNREGISTERED_SALE', label: 'Se entregó sin registrar la venta', applies: 'SHORT' },
  { value: 'THEFT_SUSPECTED', label: 'Se sospecha robo', applies: 'SHORT' },
  { value: 'TRANSFER', label: 'Se movió a otra sucursal o bodega', applies: 'BOTH' },
  { value: 'RECEIVING_ERROR', label: 'Error al recibir mercancía', applies: 'BOTH' },
  { value: 'MISCOUNT_PREVIOUS', label: 'El conteo anterior estaba mal', applies: 'BOTH' },
  { value: 'UNREGISTERED_PURCHASE', label: 'Entró mercancía sin registrar', applies: 'SURPLUS' },
];

export const COUNT_REASON_LABELS = Object.fromEntries(
  COUNT_DIFFERENCE_REASONS.map(({ value, label }) => [value, label]),
) as Readonly<Record<CountDifferenceReason, string>>;

/** With these, as without any, nobody knows where the missing pieces went. */
export const UNEXPLAINED_REASONS = [
  'UNREGISTERED_SALE',
  'THEFT_SUSPECTED',
  'UNKNOWN',
] as const satisfies readonly CountDifferenceReason[];

export function reasonsForDifference(difference: number): ReasonOption[] {
  const side = difference < 0 ? 'SHORT' : 'SURPLUS';
  return COUNT_DIFFERENCE_REASONS.filter(({ applies }) => applies === 'BOTH' || applies === side);
}

export const reasonNeedsNote = (reason: string | null): boolean => reason !== null && reason !== 'UNKNOWN';

/** "+5", "−3", "0". */
export const signedUnits = (units: number): string => `${units > 0 ? '+' : units < 0 ? '−' : ''}${Math.abs(units)}`;
