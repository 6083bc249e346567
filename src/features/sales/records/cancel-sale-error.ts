/** Why a sale wasn't cancelled, whether it may have been all the same, and what to do. */
import type { ErrorDelServidor } from '@/common/server/server-error';

const NO_NETWORK = 'Sin conexión con el servidor: la venta NO se anuló. Inténtalo cuando vuelva la red.';
const NO_ANSWER =
  'El servidor tardó demasiado y no pudimos confirmar si la venta se anuló. NO devuelvas el efectivo a mano: vuelve a intentarlo (repetir es seguro, el servidor no anula dos veces) y comprueba cómo queda la venta.';

const MESSAGES: Partial<Record<string, string>> = {
  NETWORK_ERROR: NO_NETWORK,
  TIMEOUT: NO_ANSWER,
  CONNECTION_LOST: NO_ANSWER,
  EMPTY_ANSWER: NO_ANSWER,
  // A gateway's answers: the server behind it may have cancelled the sale.
  502: NO_ANSWER,
  504: NO_ANSWER,
  401: 'Tu sesión expiró: la venta NO se anuló. Vuelve a iniciar sesión e inténtalo otra vez.',
  403: 'No tienes permiso para anular ventas. Pídeselo a un administrador.',
  404: 'El servidor todavía no conoce esta venta: falta que termine de subir. Espera a que la sincronización acabe e inténtalo otra vez; si no baja nunca, revisa Errores de sincronización.',
};

const NEEDS_SESSION =
  'No se pudo anular: la venta tuvo efectivo y necesitas un turno de caja abierto (o reanudar el que tienes en pausa). No se anuló nada.';

/** `message` is empty when the server gave no reason. */
export function cancelSaleErrorMessage({ code = '', message }: ErrorDelServidor): string {
  const known = MESSAGES[code];
  if (known) return known;
  if (code === 'NOT_SENT') return message;
  // The server knows best which of its rules refused it.
  if (code === '422') return message || NEEDS_SESSION;
  console.warn('[anular venta] desenlace', code || 'sin código', message);
  const status = Number(code);
  if (status >= 500)
    return 'El servidor falló al anular. No se aplicó ningún cambio —la anulación es una sola transacción—, así que puedes intentarlo de nuevo.';
  if (status >= 400)
    return 'El servidor rechazó la anulación. Vuelve a intentarlo; si sigue fallando, avisa a soporte.';
  return 'No se pudo anular la venta. Vuelve a intentarlo; si sigue fallando, avisa a soporte.';
}
