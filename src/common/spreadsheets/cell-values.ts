/** Reads the text of a spreadsheet cell, or of a form field that takes the same kind of value. */
import { type Pesos, roundMoney } from '../money/cents';
import { stripAccents } from '../text/search';

/** `error` follows a label ("Stock inicial: no es un número"); `aviso` says how the value differs from the text. */
export type ResultadoDeValor<T> = { ok: true; valor: T; aviso?: string } | { ok: false; error: string };

/**
 * `porcentaje` is in percent, not a fraction: 16 means 16 %. `leerTasa` keeps it from 0 to 100
 * with two decimals.
 */
export type TasaLeida = { modo: 'sucursal' } | { modo: 'propia'; porcentaje: number };

/** In characters. */
export const LIMITES_DE_IMPORTACION = { skuMin: 3, codigo: 50, descripcion: 5000 } as const;
const MAX_IMPORTE = 9_999_999_999.99;
const MAX_ENTERO = 2_147_483_647;
const MAX_LARGO_DE_LINK = 2048;

/**
 * Takes `false` so that callers can write `condition && text`; without a notice the key is left
 * out.
 */
const accept = <T>(valor: T, aviso?: string | false): ResultadoDeValor<T> =>
  aviso ? { ok: true, valor, aviso } : { ok: true, valor };
/**
 * The literal `ok: false` lets one refusal fit the result type of every reader.
 */
const refuse = (error: string) => ({ ok: false, error }) as const;

/**
 * Only null and undefined become empty; 0 and false are kept as "0" and "false".
 */
export const limpiarTexto = (value: string | number | boolean | null | undefined): string =>
  String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim();

/** A long code that the spreadsheet turned into a number, losing its last digits. */
export const pareceNotacionCientifica = (text: string): boolean => /^\d+(\.\d+)?e[+-]?\d+$/i.test(text.trim());

/**
 * Strips the currency, settles what the commas mean, then checks the form and the size. The order
 * decides which message the user gets.
 */
export function leerImporte(text: string): ResultadoDeValor<Pesos> {
  const written = text.replace(/[$\s]|MXN|mxn/g, '');
  if (written === '') return refuse('vacío');
  // Commas pass only as complete groups of three: "1,234.50" does, "19,90" and "1.234,50" don't.
  // "1,234" is thus one thousand two hundred thirty-four.
  if (written.includes(',') && !/^-?\d{1,3}(,\d{3})+(\.\d+)?$/.test(written))
    return refuse('usa punto para los decimales (19.90), no coma');
  const digits = written.replaceAll(',', '');
  const amount = Number(digits);
  // The pattern is stricter than `Number`, which would also take "1e3" and "5.". The finite check
  // catches digits so many that they became Infinity.
  if (!/^-?(\d+(\.\d+)?|\.\d+)$/.test(digits) || !Number.isFinite(amount)) return refuse('no es un importe');
  const rounded = roundMoney(amount);
  // Rounding gives 0 for an amount whose cents overflow.
  if (Math.abs(rounded) > MAX_IMPORTE || !Number.isFinite(amount * 1000)) return refuse('es demasiado grande');
  // Compares numbers, not texts: "19.90" equals 19.9 and gets no notice, while "19.999" becomes 20
  // and does.
  return accept(rounded, rounded !== amount && `se redondeó a ${rounded.toFixed(2)}`);
}

export function leerEntero(text: string): ResultadoDeValor<number> {
  const written = text.replace(/\s/g, '');
  if (written === '') return refuse('vacío');
  // Incomplete groups keep their comma, so "12,5" reaches the message about whole numbers below.
  const digits = /^\d{1,3}(,\d{3})+$/.test(written) ? written.replaceAll(',', '') : written;
  if (!/^-?\d+(\.0+)?$/.test(digits))
    return refuse(/^-?\d*[.,]\d+$/.test(digits) ? 'debe ser un número entero' : 'no es un número');
  const count = Number(digits);
  if (count < 0) return refuse('no puede ser negativo');
  // "-0" gets past the check for negatives, as -0 < 0 is false; `Math.abs` makes it a plain 0.
  return count > MAX_ENTERO ? refuse('es demasiado grande') : accept(Math.abs(count));
}

/**
 * Compared after accents are stripped and letters raised, so "SI" also covers "sí".
 */
const YES = ['SI', 'S', 'YES', 'Y', 'TRUE', 'VERDADERO', '1', 'X'];
const NO = ['NO', 'N', 'FALSE', 'FALSO', '0'];

export function leerSiNo(text: string, whenEmpty: boolean): ResultadoDeValor<boolean> {
  const word = stripAccents(text).trim().toUpperCase();
  if (word === '') return accept(whenEmpty);
  return YES.includes(word) || NO.includes(word) ? accept(YES.includes(word)) : refuse('escribe Sí o No');
}

/**
 * Tries the words first, then a number. A value between 0 and 1 without a percent sign counts as a
 * fraction, so "0.16" gives 16 but "0.16%" gives 0.16.
 */
export function leerTasa(text: string): ResultadoDeValor<TasaLeida> {
  const written = stripAccents(text).trim().toLowerCase();
  // The whole group is optional, so an empty cell also means the branch's rate.
  if (/^((tasa de (la )?)?sucursal|heredar)?$/.test(written)) return accept({ modo: 'sucursal' });
  if (/^exent[oa]$/.test(written)) return refuse('«exento» no se importa: si no cobra impuesto, escribe 0%');
  const digits = written.replace(/%$|\s/g, '');
  // The pattern has to come before `Number`, which would read an empty text as 0 and "0x10" as 16.
  const number = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/.test(digits) ? Number(digits) : NaN;
  if (!Number.isFinite(number)) return refuse('escribe un porcentaje (16%) o déjalo vacío');
  // A cell formatted as a percentage stores 16 % as 0.16.
  const isFraction = !written.endsWith('%') && number > 0 && number < 1;
  const exact = isFraction ? number * 100 : number;
  if (exact < 0 || exact > 100) return refuse('la tasa va de 0% a 100%');
  const porcentaje = roundMoney(exact);
  // 0.07 * 100 gives 7.000000000000001; the tolerance keeps such noise from being reported as
  // rounding, while 16.666 still is.
  return accept({ modo: 'propia', porcentaje }, Math.abs(porcentaje - exact) > 1e-9 && `se redondeó a ${porcentaje} %`);
}

/** Sharing links lead to a web page, so they are replaced by the address of the file itself. */
export function leerLinkDeImagen(text: string): ResultadoDeValor<string> {
  const written = text.trim();
  // Comes before the length check, because a pasted image is usually far longer than the limit and
  // needs its own advice.
  if (/^data:/i.test(written)) return refuse('es la imagen pegada, no su link: usa «Copiar dirección de imagen»');
  if (written.length > MAX_LARGO_DE_LINK) return refuse('el link es demasiado largo');
  // `new URL` throws on a text that isn't an address, hence the test first.
  if (!URL.canParse(written)) return refuse('no es un link (debe empezar con https://)');
  const link = new URL(written);
  if (link.protocol !== 'https:' && link.protocol !== 'http:') return refuse('el link debe empezar con https://');

  // False or undefined unless the path is that of a Drive file with an id of at least ten
  // characters; other Drive links go on unchanged.
  const driveId = link.hostname === 'drive.google.com' && /^\/file\/d\/([\w-]{10,})/.exec(link.pathname)?.[1];
  if (driveId)
    return accept(
      `https://drive.google.com/uc?export=download&id=${driveId}`,
      'link de Google Drive: se usará su descarga directa (el archivo debe ser público)',
    );
  // The dot or start before the name admits subdomains but not "notdropbox.com". A link with
  // `dl=1` is left as it is.
  if (/(^|\.)dropbox\.com$/.test(link.hostname) && link.searchParams.get('dl') !== '1') {
    link.searchParams.delete('dl');
    link.searchParams.set('raw', '1');
    return accept(link.href, 'link de Dropbox: se usará su descarga directa');
  }
  // Returns the parsed form, not the typed text: the host in lower case, and blanks and accents in
  // the path percent-encoded.
  return accept(link.href);
}
