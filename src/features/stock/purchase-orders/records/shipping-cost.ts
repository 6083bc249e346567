/** A shipping cost as it is typed: when an order is made, when it changes, and when the goods arrive. */
import { type Pesos, roundMoney, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { MAX_ENVIO } from '@/common/rules/purchase-orders/order-states';
import { leerImporte } from '@/common/spreadsheets/cell-values';

/** One of the two is null: the amount, or the text that says what is wrong with it. */
export type CostoDeEnvioLeido = { envio: Pesos; falta: null } | { envio: null; falta: string };

const refuse = (falta: string): CostoDeEnvioLeido => ({ envio: null, falta });

/** Where zero isn't allowed, a box beside the field says that there is no shipping. */
export function leerCostoDeEnvio(text: string, { permiteCero }: { permiteCero: boolean }): CostoDeEnvioLeido {
  if (text.trim() === '')
    return refuse(
      permiteCero ? 'Escribe el costo de envío (0 si no hubo).' : 'Escribe el costo de envío, o quita la casilla.',
    );
  const read = leerImporte(text);
  if (!read.ok || read.aviso)
    return refuse('Escribe el envío con punto decimal y hasta dos decimales (50.00); la coma sólo separa miles.');
  const amount = read.valor;
  if (amount < 0) return refuse('El envío no puede ser negativo.');
  if (amount === 0 && !permiteCero) return refuse('El envío es mayor a $0; si no hay envío, quita la casilla.');
  if (amount > MAX_ENVIO) return refuse(`El envío admite hasta ${formatMoney(MAX_ENVIO)}.`);
  return { envio: amount, falta: null };
}

export interface EnvioDeLaRecepcion {
  envio: Pesos;
  falta: string | null;
  /** Null unless it differs from what was agreed. */
  enviar: Pesos | null;
}

export function envioDeLaRecepcion({
  acordado,
  cobroSinAcordar,
  texto,
}: {
  acordado: Pesos;
  /** The supplier charged a shipping that nobody had agreed. */
  cobroSinAcordar: boolean;
  texto: string;
}): EnvioDeLaRecepcion {
  const agreed = roundMoney(acordado);
  if (agreed <= 0 && !cobroSinAcordar) return { envio: agreed, falta: null, enviar: null };
  const { envio, falta } = leerCostoDeEnvio(texto, { permiteCero: agreed > 0 });
  if (falta !== null) return { envio: agreed, falta, enviar: null };
  return { envio, falta: null, enviar: toCents(envio) === toCents(agreed) ? null : envio };
}
