/** How the work of a technician may be paid, and why it can't be yet. */
import { type Cents, fromCents, type Pesos } from '@/common/money/cents';
import type { EstadoDelEfectivo } from '@/features/sales/drawer/public/drawer-sufficiency';
import type { ConfirmacionDeOrden } from '../../maintenance-portal';

export type FormaDePago = ConfirmacionDeOrden['payment'];

/** Where the work is paid: in its sheet, or at the reception. */
export type LugarDePago = 'mantenimiento' | 'recepcion';

export interface DerechosDePago {
  puedeRegistrar: boolean;
  puedePagar: boolean;
  puedeSinGasto: boolean;
}

export function formasDePagoPermitidas(rights: DerechosDePago, desde: LugarDePago): FormaDePago[] {
  const forms: Record<FormaDePago, boolean> = {
    CASH: rights.puedePagar,
    PENDING: rights.puedeRegistrar,
    NONE: rights.puedeSinGasto && desde === 'mantenimiento',
  };
  const order: FormaDePago[] = desde === 'recepcion' ? ['CASH', 'PENDING'] : ['PENDING', 'CASH', 'NONE'];
  return order.filter((form) => forms[form]);
}

/** Cash is only proposed while the drawer holds enough. */
export function formaDePagoInicial(
  formas: readonly FormaDePago[],
  preferida: FormaDePago,
  efectivo: EstadoDelEfectivo,
): FormaDePago | null {
  if (formas.includes(preferida) && (preferida !== 'CASH' || efectivo.estado === 'alcanza')) return preferida;
  return formas.includes('PENDING') ? 'PENDING' : (formas[0] ?? null);
}

const DRAWER_REASONS: Partial<Record<EstadoDelEfectivo['estado'], string>> = {
  'sin-turno': 'Abre tu turno de caja para pagar en efectivo.',
  consultando: 'Consultando el efectivo del cajón…',
  'no-alcanza': 'No alcanza el efectivo del cajón.',
};

/** Null when nothing is in the way. */
export function bloqueoDelPago(
  forma: FormaDePago | null,
  importe: Pesos | null,
  efectivo: EstadoDelEfectivo,
): string | null {
  if (forma === null) return 'No tienes permiso para registrar ni pagar gastos.';
  if (forma === 'NONE') return null;
  if (!importe) return 'Escribe cuánto se paga.';
  return (forma === 'CASH' && DRAWER_REASONS[efectivo.estado]) || null;
}

interface Confirmacion {
  forma: FormaDePago;
  /** Null where none is given, or the field isn't shown. */
  importe: Cents | null;
  sessionId: string | null;
  expenseId: string;
  nota: string;
}

export function cuerpoDeConfirmacion(given: Confirmacion): ConfirmacionDeOrden {
  const { forma, importe, sessionId, expenseId } = given;
  const notes = given.nota.trim();
  return {
    payment: forma,
    ...(importe !== null && { cost: fromCents(importe) }),
    ...(forma === 'CASH' && sessionId && { sessionId }),
    ...(forma !== 'NONE' && { expenseId }),
    ...(notes && { notes }),
  };
}
