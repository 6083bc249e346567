/** What finds a payment at the bank: a tracking key, a card authorisation or a cheque number. Cash has none. */

type Method = string | null | undefined;

export const PAYMENT_REFERENCE_MAX_LENGTH = 100;

export const methodNeedsReference = (method: Method): boolean =>
  method === 'TRANSFER' || method === 'CARD' || method === 'CHECK';

export function paymentReferenceLabel(method: Method): string {
  if (method === 'CHECK') return 'Número de cheque';
  return method === 'CARD' ? 'Autorización de la tarjeta' : 'Clave de rastreo o referencia';
}

export const paymentReferencePlaceholder = (method: Method): string | undefined =>
  method === 'TRANSFER' ? 'Ej. BNET01002610090012345678' : undefined;

export const normalizePaymentReference = (method: Method, text: string): string | null =>
  (methodNeedsReference(method) && text.trim()) || null;
