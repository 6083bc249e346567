/** What a message or a note about an order may carry. Screens and the service keep to the same limits. */

/** Characters, also of a note on the order. */
export const LONGEST_MESSAGE = 2000;
/** Characters, also of an answer to the technician. */
export const LONGEST_REASON = 1000;
/** Characters of an invoice's number, a carrier and its tracking number. */
export const LONGEST_REFERENCE = 200;

/** Of one request, and of one message. */
export const MAX_FOTOS_POR_ENVIO = 5;
/** Also of a machine's own photo. */
export const TIPOS_DE_FOTO_ADMITIDOS = ['image/jpeg', 'image/png', 'image/webp', 'image/avif'] as const;
