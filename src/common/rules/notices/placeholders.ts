/** The placeholders in which notices and their templates are written: "Hola {{nombre}}". */

const LABELS = {
  nombre: 'nombre del socio',
  nombreCompleto: 'nombre completo del socio',
  gimnasio: 'nombre del gimnasio',
  articulo: 'artículo prestado',
  fecha: 'fecha',
  horaInicio: 'hora de inicio',
  horaFin: 'hora de fin',
};

export type AnnouncementPlaceholder = keyof typeof LABELS;
export type PlaceholderValues = Partial<Record<AnnouncementPlaceholder, string | null>>;

export const ANNOUNCEMENT_PLACEHOLDERS = Object.keys(LABELS) as readonly AnnouncementPlaceholder[];

/** Marks are part of a name: pasted text may carry an accent as a character of its own. */
const PLACEHOLDER = /\{\{\s*(\p{L}[\p{L}\p{M}\p{N}_]*)\s*\}\}/gu;

/** Without accents and capitals, for comparing what people typed. */
export const canonicalText = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

const BY_CANONICAL_NAME = new Map(ANNOUNCEMENT_PLACEHOLDERS.map((name) => [canonicalText(name), name]));

const listedAs = (written: string) => BY_CANONICAL_NAME.get(canonicalText(written));

/** The names as written, listed or not. In a filled text they are what is still unresolved. */
export function findPlaceholders(text: string): string[] {
  return [...new Set(Array.from(text.matchAll(PLACEHOLDER), ([, name]) => name!))];
}

/** One pass: braces inside a value are not expanded. A placeholder without a value stays as written. */
export function fillPlaceholders(text: string, values: PlaceholderValues): string {
  return text.replace(PLACEHOLDER, (whole, written: string) => {
    const name = listedAs(written);
    const value = name && values[name];
    return value?.trim() ? value : whole;
  });
}

export function describePlaceholder(written: string): string {
  const name = listedAs(written);
  return name ? LABELS[name] : `{{${written}}}`;
}

export function hasPlaceholder(text: string, name: AnnouncementPlaceholder): boolean {
  return findPlaceholders(text).some((written) => listedAs(written) === name);
}

/** The labels of what is unresolved in a notice, as "fecha, hora de fin"; empty when nothing is. */
export function describeUnresolved(title: string, body: string): string {
  return [...new Set(findPlaceholders(`${title}\n${body}`).map(describePlaceholder))].join(', ');
}

export function memberNameValues(fullName: string): { nombre: string; nombreCompleto: string } {
  const nombreCompleto = fullName.trim();
  return { nombre: nombreCompleto.split(/\s+/, 1)[0]!, nombreCompleto };
}
