/** Folios (member numbers, sales, purchase orders): the server assigns their numbers, the desk writes and reads them. */

/** Digits of a member number. */
export const FOLIO_PAD = 5;
/** Digits of a sales folio. */
export const FOLIO_PAD_WIDE = 6;

/** The series of a branch's member numbers in a year: "GDL-25", or "2025" for a branch without a prefix. */
export function folioPrefix(prefix: string | null | undefined, year: number): string {
  const trimmed = prefix?.trim();
  return trimmed ? `${trimmed}-${String(year).slice(-2)}` : String(year);
}

/** A number longer than the width is written whole. */
export function composeFolio(series: string, number: number, width: number): string {
  return `${series}-${String(number).padStart(width, '0')}`;
}

/** "GDL-25-00017" is number 17 of its series; null when no number ends the folio. */
export function folioNumber(folio: string): number | null {
  const number = folio.slice(folio.lastIndexOf('-') + 1);
  return /^\d+$/.test(number) ? Number(number) : null;
}

export function folioSeries(folio: string): string | null {
  const end = folio.lastIndexOf('-');
  return end > 0 ? folio.slice(0, end) : null;
}

/** "P-0007"; empty for anything but a whole number above 0. */
export function purchaseOrderFolio(value: unknown): string {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isInteger(number) && number > 0 ? composeFolio('P', number, 4) : '';
}
