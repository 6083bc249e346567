/** What a maintenance order costs: the agreed amount, and the one that the technician reported. */
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';

export interface ParDeCostos {
  /** Agreed, or final once the order is paid. */
  acordado: Pesos | null;
  reportado: Pesos | null;
}

interface CostsOfOrder {
  costo: MaybeMasked | null;
  reportado: MaybeMasked | null;
  costosVisibles: boolean;
}

/** Null when the user may not see them. */
export function parDeCostos({ costo, reportado, costosVisibles }: CostsOfOrder): ParDeCostos | null {
  if (!costosVisibles || isMaskedAmount(costo) || isMaskedAmount(reportado)) return null;
  return { acordado: costo, reportado };
}

export function menorDelPar({ acordado, reportado }: ParDeCostos): Pesos | null {
  return acordado !== null && reportado !== null ? Math.min(acordado, reportado) : (acordado ?? reportado);
}

/** Positive when the technician charges more than was agreed; null while either is unknown. */
export const diferenciaDeCosto = ({ acordado, reportado }: ParDeCostos): number | null =>
  acordado === null || reportado === null ? null : roundMoney(reportado - acordado);

export type EstadoDelCobro =
  | { estado: 'error'; mensaje: string }
  | { estado: 'consultando' }
  | { estado: 'listo'; cobro: ParDeCostos };

export type TotalDeCobros = Exclude<EstadoDelCobro, { estado: 'listo' }> | { estado: 'listo'; total: Pesos | null };

/** `porConfirmar`: the technician has finished, so what they reported counts. */
export function totalDeCobros(items: readonly { cobro: EstadoDelCobro; porConfirmar: boolean }[]): TotalDeCobros {
  const amounts: Pesos[] = [];
  for (const { cobro, porConfirmar } of items) {
    if (cobro.estado !== 'listo') return cobro;
    const { acordado, reportado } = cobro.cobro;
    const amount = porConfirmar ? (reportado ?? acordado) : acordado;
    if (amount !== null && Number.isFinite(amount)) amounts.push(amount);
  }
  return { estado: 'listo', total: amounts.length > 0 ? sumMoney(amounts) : null };
}
