/** Verified providers whom any gym can add. The real directory is kept by the service's staff. */

export interface DirectoryEntry {
  /**
   * The last group is ten zeros, the series digit and the entry's position from 1, so the second
   * entry of series 1 ends in 12. Nine entries is the most that keeps that group at twelve digits.
   */
  id: string;
  name: string;
  company: string | null;
  specialties: string;
  city: string;
  state: string;
  email: string;
  /**
   * Adding 10 to the zero-based position keeps two digits at the end: the third entry of series 1
   * ends in 112.
   */
  phone: string;
}

/**
 * The fields go by position, in the order in which `directoryOf` takes them apart. A null company
 * is for a provider without one.
 */
type Listed = readonly [name: string, company: string | null, specialties: string, city: string, state: string];

/** `series` keeps ids, addresses and telephones of the kinds apart. */
const directoryOf = (series: number, mailbox: string, listed: readonly Listed[]): readonly DirectoryEntry[] =>
  listed.map(([name, company, specialties, city, state], at) => ({
    id: `d1ec7000-0000-4000-8000-0000000000${series}${at + 1}`,
    name,
    company,
    specialties,
    city,
    state,
    email: `${mailbox}${at + 1}@directorio.example`,
    phone: `5550001${series}${at + 10}`,
  }));

/**
 * Ids, mailboxes and telephones follow from the position, so add new entries at the end: inserting
 * or reordering gives the later ones another identity.
 */
export const SUPPLIER_DIRECTORY = directoryOf(0, 'ventas', [
  ['Norma Escobedo', 'Bebidas del Altiplano', 'Agua, isotónicos y energizantes', 'Querétaro', 'Querétaro'],
  ['Julián Saldaña', 'Proteína Directa', 'Proteínas, creatina y aminoácidos', 'León', 'Guanajuato'],
  ['Marisol Cantú', 'Textiles Cantú', 'Toallas, playeras y sudaderas con tu logo', 'Monterrey', 'Nuevo León'],
  ['Efraín Robledo', null, 'Fruta, ensaladas y jugos del día', 'Querétaro', 'Querétaro'],
  ['Leticia Nava', 'Empaques y Vasos Nava', 'Vasos, shakers y desechables', 'Ciudad de México', 'CDMX'],
]);

export const TECHNICIAN_DIRECTORY = directoryOf(1, 'servicio', [
  ['Gustavo Arriaga', 'Cardio Motores', 'Caminadoras, bandas y motores', 'Querétaro', 'Querétaro'],
  ['Rocío Villaseñor', null, 'Poleas, cables y tapicería', 'Querétaro', 'Querétaro'],
  ['Iván Zepeda', 'Electrónica Zepeda', 'Pantallas, tarjetas y sensores', 'San Juan del Río', 'Querétaro'],
  ['Hugo Barrientos', 'Soldadura Barrientos', 'Estructuras, racks y bancos', 'Celaya', 'Guanajuato'],
]);
