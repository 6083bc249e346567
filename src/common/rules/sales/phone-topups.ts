/** Phone top-ups: sold at the desk, made on the provider's own terminal. The gym earns only its commission. */
import { type Pesos, roundMoney } from '@/common/money/cents';

export const TOPUP_LINE_NAME = 'Recarga celular';
export const TOPUP_PRESETS: readonly Pesos[] = [20, 30, 50, 100, 150, 200, 300, 500];
export const TOPUP_MAX_AMOUNT: Pesos = 2000;

export type TopupAmount = { importe: Pesos; error?: undefined } | { importe: null; error: string };

export function parseTopupAmount(text: string): TopupAmount {
  const typed = text.trim();
  const refuse = (error: string): TopupAmount => ({ importe: null, error });
  if (!typed) return refuse('Escribe el importe de la recarga.');
  if (!/^\d+(\.\d{1,2})?$/.test(typed)) return refuse('Escribe un importe en pesos, con dos decimales como máximo.');
  const importe = Number(typed);
  if (importe === 0) return refuse('El importe debe ser mayor que cero.');
  if (importe > TOPUP_MAX_AMOUNT) return refuse(`El importe máximo de una recarga es $${TOPUP_MAX_AMOUNT}.`);
  return { importe };
}

export interface TopupCost {
  bruto: Pesos;
  /** The gym's commission. */
  ganancia: Pesos;
  /** Owed to the provider: no income of the gym. */
  costo: Pesos;
}

/** `rate` in percent; without a usable one the whole amount is cost. */
export function topupCost(unitPrice: Pesos, quantity: number, rate: number | null): TopupCost {
  const bruto = roundMoney(unitPrice * quantity);
  const isUsable = rate !== null && rate > 0 && rate <= 100;
  const ganancia = isUsable ? roundMoney((bruto * rate) / 100) : 0;
  return { bruto, ganancia, costo: roundMoney(bruto - ganancia) };
}
