/** How a figure changed against an earlier period, and whether that is good. */

export type ChangeSense = 'subir-es-bueno' | 'bajar-es-bueno' | 'neutro';

export interface PeriodChange {
  porcentaje: number;
  tono: 'bueno' | 'malo' | 'neutro';
}

/** Null when there is nothing to compare with. */
export function periodChange(
  current: number,
  previous: number | null | undefined,
  sense: ChangeSense,
): PeriodChange | null {
  if (!previous) return null;
  // Divided by the size, so that a smaller loss counts as a rise.
  const porcentaje = ((current - previous) / Math.abs(previous)) * 100;
  if (porcentaje === 0 || sense === 'neutro') return { porcentaje, tono: 'neutro' };
  const rose = porcentaje > 0;
  return { porcentaje, tono: rose === (sense === 'subir-es-bueno') ? 'bueno' : 'malo' };
}

const oneDecimal = new Intl.NumberFormat('es-MX', { minimumFractionDigits: 1, maximumFractionDigits: 1 });

/** "+12.5%", "−3.0%" (with the minus sign, not a hyphen) or "0.0%". */
export function formatPercentChange(porcentaje: number): string {
  const sign = porcentaje > 0 ? '+' : porcentaje < 0 ? '−' : '';
  return `${sign}${oneDecimal.format(Math.abs(porcentaje))}%`;
}
