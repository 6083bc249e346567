/** Why a sale wasn't cancelled, whether it may have been all the same, and what to do. */
import { SaleWorkflowError } from '@/features/sales/records/public/use-cancel-sale';

/**
 * States flatly that the sale was not cancelled, so it belongs only to codes where the request
 * can't have taken effect.
 */
const NO_NETWORK = 'Sin conexión con el servidor: la venta NO se anuló. Inténtalo cuando vuelva la red.';
const NO_ANSWER =
  'El servidor tardó demasiado y no pudimos confirmar si la venta se anuló. NO devuelvas el efectivo a mano: vuelve a intentarlo (repetir es seguro, el servidor no anula dos veces) y comprueba cómo queda la venta.';

/**
 * Keys are the error's `code` as text; 401 written as a number is stored as '401' and so matches.
 * `Partial` makes a lookup possibly undefined, which forces the caller to handle unknown codes.
 */
const MESSAGES: Partial<Record<string, string>> = {
  ERR_NETWORK: NO_NETWORK,
  NETWORK_ERROR: NO_NETWORK,
  ECONNABORTED: NO_ANSWER,
  ETIMEDOUT: NO_ANSWER,
  TIMEOUT: NO_ANSWER,
  UPLOADS_WAITING:
    'Lo último de esta caja todavía no llega al servidor: la venta NO se anuló. Espera a que la sincronización acabe e inténtalo otra vez; si no acaba, revisa Errores de sincronización.',
  401: 'Tu sesión expiró: la venta NO se anuló. Vuelve a iniciar sesión e inténtalo otra vez.',
  403: 'No tienes permiso para anular ventas. Pídeselo a un administrador.',
  404: 'El servidor todavía no conoce esta venta: falta que termine de subir. Espera a que la sincronización acabe e inténtalo otra vez; si no baja nunca, revisa Errores de sincronización.',
};

/**
 * Used for a 422 whose message is missing or merely 'Failed to cancel sale'.
 */
const NEEDS_SESSION =
  'No se pudo anular: la venta tuvo efectivo y necesitas un turno de caja abierto (o reanudar el que tienes en pausa). No se anuló nada.';

/**
 * Goes from the specific to the general: exact code, then the server's own words for a 422, then
 * the range of the status. Only codes that reach the ranges are logged.
 */
export function cancelSaleErrorMessage(error: unknown): string {
  // Anything but a `SaleWorkflowError` has no code to look up and ends at the general message.
  const { code, message } = error instanceof SaleWorkflowError ? error : { code: '', message: String(error) };
  const known = MESSAGES[code];
  if (known) return known;
  // The server says best which of its rules stands in the way.
  if (code === '422') return message && message !== 'Failed to cancel sale' ? message : NEEDS_SESSION;
  console.warn('[anular venta] desenlace', code || 'sin código', message);
  // A code that isn't a number becomes NaN, for which both comparisons are false.
  const status = Number(code);
  // Tested before 400, since 503 would pass that one too; 409 fails here and is caught there.
  if (status >= 500)
    return 'El servidor falló al anular. No se aplicó ningún cambio —la anulación es una sola transacción—, así que puedes intentarlo de nuevo.';
  if (status >= 400)
    return 'El servidor rechazó la anulación. Vuelve a intentarlo; si sigue fallando, avisa a soporte.';
  return 'No se pudo anular la venta. Vuelve a intentarlo; si sigue fallando, avisa a soporte.';
}
