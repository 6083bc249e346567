/** An amount that somebody types into a setting: read as in a spreadsheet, but never rounded. */
import type { Pesos } from '@/common/money/cents';
import { leerImporte, type ResultadoDeValor } from './cell-values';

const refuse = (error: string) => ({ ok: false, error }) as const;

export function readTypedAmount(text: string): ResultadoDeValor<Pesos> {
  const amount = leerImporte(text);
  if (!amount.ok && amount.error === 'es demasiado grande') return refuse('Ese monto es demasiado grande.');
  if (!amount.ok) return refuse(`El monto no se entiende: ${amount.error}.`);
  if (amount.aviso) return refuse('Escribe el monto con hasta dos decimales.');
  return amount.valor < 0 ? refuse('El monto no puede ser negativo.') : amount;
}
