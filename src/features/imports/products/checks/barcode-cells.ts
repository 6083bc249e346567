/** Reads the barcode out of a cell as people write it: with a label ("EAN-13: 750…"), or with a word for none. */
import { withoutTextMarks } from '@/common/spreadsheets/text-marks';
import { normalizarIdentidad } from '@/common/text/identity';

const withoutBlanks = (text: string) => text.replace(/\s/g, '');

const GTIN_LENGTHS = [8, 12, 13, 14];

/** The check digit of an EAN-8, UPC-A, EAN-13 or GTIN-14 code. */
export function esGtinValido(digitos: string): boolean {
  if (!/^\d+$/.test(digitos) || !GTIN_LENGTHS.includes(digitos.length)) return false;
  const [check = 0, ...others] = Array.from(digitos, Number).toReversed();
  const sum = others.reduce((total, digit, at) => total + digit * (at % 2 === 0 ? 3 : 1), 0);
  return check === (10 - (sum % 10)) % 10;
}

/** The UPC-A code that the short form stands for. Its last digit before the check digit says where the zeros were. */
function expandUpcE(code: string): string {
  const [system, a, b, c, d, e, f, check] = code;
  const body = /[0-2]/.test(f!)
    ? `${a}${b}${f}0000${c}${d}${e}`
    : ({ 3: `${a}${b}${c}00000${d}${e}`, 4: `${a}${b}${c}${d}00000${e}` }[f!] ?? `${a}${b}${c}${d}${e}0000${f}`);
  return `${system}${body}${check}`;
}

export const esUpcEValido = (digitos: string): boolean =>
  /^[01]\d{7}$/.test(digitos) && esGtinValido(expandUpcE(digitos));

/** "7,501,234,567,893.00", or between the asterisks that a barcode font prints as its bars. */
const DIGITS_WITH_SIGNS = /^\**(\d{1,3}(?:,\d{3})+|\d+)(?:[.,]0+)?\**$/;

/** Without a valid check digit, the signs may belong to the code. */
function withoutSigns(celda: string): string {
  const text = withoutTextMarks(celda);
  const code = DIGITS_WITH_SIGNS.exec(withoutBlanks(text))?.[1]?.replaceAll(',', '') ?? '';
  return esGtinValido(code) ? code : text;
}

const FULL_LABEL = /^\s*(?:EAN|UPC|GTIN|C[OÓ]D(?:IGO|\.)?\s+(?:DE\s+)?BARRAS?|BARRAS?)/i;
const SHORT_LABEL = /^\s*C[OÓ]D(?:IGO|\.)?(?=[\s:#])/i;
/** "-13" of "EAN-13", "-A" of "UPC-A". */
const TYPE_MARKER = /^\s*(?:-\s*)?(?:(8|12|13|14)(?=[\s:#.-]|$)|([AE]))/i;

const TYPES: Record<string, { length: number; isValid: (digits: string) => boolean }> = {
  8: { length: 8, isValid: esGtinValido },
  12: { length: 12, isValid: esGtinValido },
  13: { length: 13, isValid: esGtinValido },
  14: { length: 14, isValid: esGtinValido },
  A: { length: 12, isValid: esGtinValido },
  E: { length: 8, isValid: esUpcEValido },
};

const withoutLeadingSigns = (text: string) => text.replace(/^[\s:#.-]+/, '');

function codeAfterMarker(tail: string): string | null {
  const [marker = '', digits, letter] = TYPE_MARKER.exec(tail) ?? [];
  const type = TYPES[digits ?? letter?.toUpperCase() ?? ''];
  const code = withoutLeadingSigns(tail.slice(marker.length));
  return type && withoutBlanks(code).length === type.length && type.isValid(withoutBlanks(code)) ? code : null;
}

/** A doubtful cell stays whole: its label isn't followed by exactly one valid code. */
function quitarEtiquetaDeCodigo(celda: string): { texto: string; etiquetaDudosa: boolean } {
  // Some programs write "ó" as two characters.
  const text = celda.normalize();
  const label = (FULL_LABEL.exec(text) ?? SHORT_LABEL.exec(text))?.[0];
  if (label === undefined) return { texto: celda, etiquetaDudosa: false };
  const tail = text.slice(label.length);
  const whole = withoutLeadingSigns(tail);
  const candidates = [esGtinValido(withoutBlanks(whole)) ? whole : null, codeAfterMarker(tail)].filter(
    (code) => code !== null,
  );
  const [code, other = code] = candidates;
  return code !== undefined && withoutBlanks(code) === withoutBlanks(other!)
    ? { texto: code, etiquetaDudosa: false }
    : { texto: celda, etiquetaDudosa: true };
}

const WORDS_FOR_NONE = new RegExp(
  `^(?:${[
    'N ?/ ?[AD]|S ?/ ?C',
    String.raw`N\.? ?A\.?|ND`,
    String.raw`PENDIENTE|\(?SIN CODIGO\)?|SIN CODIGO DE BARRAS|SIN|NINGUNO|NO APLICA|NO TIENE|X`,
    String.raw`-+|—+|\.+`,
    '(?:EAN|UPC|GTIN)(?: ?-? ?(?:8|12|13|14|A|E))?',
    'CODIGO(?: DE BARRAS?)?|BARRAS?',
  ].join('|')})$`,
);

const LABEL_BEFORE_WORD =
  /^(?:(?:EAN|UPC|GTIN)(?: ?-? ?(?:8|12|13|14|A|E))?|COD(?:IGO|\.)?(?: (?:DE )?BARRAS?)?|BARRAS?)[\s:#.()-]*/;

// Tried only where a run of signs begins, so that a cell full of them is read once.
const SIGNS_AT_END = /(?<![\s:#.()-])[\s:#.()-]+$/;
const SIGNS_AFTER_WORD = /(?<![\s:#.()])[\s:#.()]+$/;

function saysNone(celda: string): boolean {
  const text = normalizarIdentidad(celda);
  const unlabelled = text.replace(LABEL_BEFORE_WORD, '').replace(SIGNS_AFTER_WORD, '');
  return (
    WORDS_FOR_NONE.test(text) ||
    WORDS_FOR_NONE.test(text.replace(SIGNS_AT_END, '')) ||
    (unlabelled !== text && (unlabelled === '' || WORDS_FOR_NONE.test(unlabelled)))
  );
}

/** `codigo` is empty when the product has none. */
export function leerCodigoDeBarras(escrita: string): { codigo: string; etiquetaDudosa: boolean } {
  const celda = withoutSigns(escrita);
  if (saysNone(celda)) return { codigo: '', etiquetaDudosa: false };
  const { texto, etiquetaDudosa } = quitarEtiquetaDeCodigo(celda);
  return { codigo: withoutBlanks(texto), etiquetaDudosa };
}

export const codigoDeLaCelda = (celda: string): string => leerCodigoDeBarras(celda).codigo;

/** Several codes, or a flavour with its code. */
export function variosCodigosEnCelda(escrita: string): boolean {
  const celda = withoutSigns(escrita);
  const { texto, etiquetaDudosa } = quitarEtiquetaDeCodigo(celda);
  const examined = etiquetaDudosa ? celda.normalize().replace(FULL_LABEL, '').replace(SHORT_LABEL, '') : texto;
  if (/^\d{6,14}$/.test(withoutBlanks(examined))) return false;
  return (examined.match(/\d{8,}/g)?.length ?? 0) >= 2 || /\p{L}{3}\s+\d{8}/u.test(examined);
}
