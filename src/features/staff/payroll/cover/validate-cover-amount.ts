/** Whether an amount may cover the rest of a wage, from the chosen cuts or by transfer. */
import { type Cents, maxCents, sumCents } from '@/common/money/cents';

interface CoverAmount {
  metodo: 'TRANSFER' | 'CASH_REGISTER';
  importe: Cents | null;
  pendiente: Cents;
  turnos?: readonly { disponible: Cents }[];
}

/** The first problem, for the user. */
export function validateCoverAmount({ metodo, importe, pendiente, turnos = [] }: CoverAmount): string | null {
  if (importe === null) return 'Escribe un importe válido, p. ej. 1500.00.';
  if (importe <= 0) return 'El importe tiene que ser mayor que cero.';
  if (importe > pendiente) return 'Pasa de lo que falta por pagar de este sueldo.';
  if (metodo === 'TRANSFER') return null;
  if (turnos.length === 0) return 'Elige el corte del que salió el dinero.';
  if (importe <= sumCents(turnos.map(({ disponible }) => maxCents(0, disponible)))) return null;
  return turnos.length === 1
    ? 'Ese corte no tiene tanto efectivo. Elige otro corte más para completar.'
    : 'Los cortes elegidos no juntan tanto efectivo. Elige otro corte más.';
}
