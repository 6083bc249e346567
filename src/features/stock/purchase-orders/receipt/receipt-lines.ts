/** What arrived of an order: how it is typed, checked, summed and sent. */
import { addDaysToDay, type DayString, esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { type Pesos, roundMoney } from '@/common/money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import {
  cantidadVigenteDelRenglon,
  costoConfirmadoDelRenglon,
  costoParaRecibir,
  sumarRenglones,
  totalConEnvio,
} from '@/common/rules/purchase-orders/order-money';
import { resumenDePagos, type ResumenDePagos } from '@/common/rules/purchase-orders/order-payments';
import { MAX_PIEZAS_POR_RENGLON } from '@/common/rules/purchase-orders/order-states';
import { leerImporte } from '@/common/spreadsheets/cell-values';
import { faltaCosto } from '@/features/inventory/records/public/product-costs';
import type { FilaDeRenglon, PagoDelPedido } from '../records/order-rows';
import type { ReceivePurchaseOrderRequest } from '../records/orders-client';

/** `todo`: everything arrived as the supplier had confirmed it. */
export type ModoDeLlegada = 'todo' | 'diferencias';

/** As typed. */
export interface ValoresDelRenglon {
  /**
   * Stays text until leerPiezas reads it, so a half-typed or wrong entry can be kept and reported.
   */
  llego: string;
  costo: string;
  caducidad: string;
}

type CampoDeRecepcion = keyof ValoresDelRenglon;
/** By the id of the line; only what was typed. */
export type CapturaDeRecepcion = Readonly<Record<string, Partial<ValoresDelRenglon>>>;
/**
 * Has an entry for each line given to valoresDeRecepcion. The functions below look lines up
 * without a check, so they need values built from the same lines.
 */
export type ValoresDeRecepcion = ReadonlyMap<string, ValoresDelRenglon>;

/** Null for a line without a price, whose cost has to be captured. */
export function precioParaRecibir(line: FilaDeRenglon): MaybeMasked | null {
  if (line.costosVisibles) return costoParaRecibir(line);
  // With hidden costs the amount can't tell whether a price is missing, so sinPrecio decides.
  return line.sinPrecio ? null : MASKED_AMOUNT;
}

/**
 * A missing price can be typed in both modes, because the receipt is refused without it. A known
 * one can be changed only under "diferencias", and a masked one in neither mode.
 */
export function costoEditable(line: FilaDeRenglon, mode: ModoDeLlegada): boolean {
  const price = precioParaRecibir(line);
  return price === null || (mode === 'diferencias' && !isMaskedAmount(price));
}

export function valoresDeRecepcion(
  lines: readonly FilaDeRenglon[],
  typed: CapturaDeRecepcion,
  mode: ModoDeLlegada,
): ValoresDeRecepcion {
  return new Map(
    lines.map((line) => {
      const entry = typed[line.id] ?? {};
      const price = precioParaRecibir(line);
      // Empty for a missing or masked price. errorDelRenglon tells these two apart by asking for
      // the price again.
      const known = price === null || isMaskedAmount(price) ? '' : price.toFixed(2);
      // The ?? below replaces only what was never typed. A field that was emptied stays empty, so
      // a cleared quantity is an error and doesn't fall back to the confirmed one.
      return [
        line.id,
        {
          llego: (mode === 'diferencias' ? entry.llego : undefined) ?? String(cantidadVigenteDelRenglon(line)),
          costo: (costoEditable(line, mode) ? entry.costo : undefined) ?? known,
          caducidad: entry.caducidad ?? '',
        },
      ];
    }),
  );
}

/**
 * Null for blanks, signs, decimals and counts above the limit; "0007" gives 7.
 */
export function leerPiezas(text: string): number | null {
  const typed = text.trim();
  const pieces = /^\d+$/.test(typed) ? Number(typed) : NaN;
  // NaN fails this comparison too, so text that isn't all digits also ends as null.
  return pieces <= MAX_PIEZAS_POR_RENGLON ? pieces : null;
}

function leerCosto(text: string): Pesos | null {
  const read = leerImporte(text);
  // An amount read with an aviso is refused like an unreadable one. Zero passes, since goods can
  // come for free.
  return read.ok && !read.aviso && read.valor >= 0 ? read.valor : null;
}

/** False for February 30. */
const esDiaReal = (text: string): boolean => esDiaValido(text) && addDaysToDay(text, 0) === text;

export interface ErrorDeRecepcion {
  lineId: string;
  campo: CampoDeRecepcion;
  mensaje: string;
}

/**
 * Gives at most one message for each field. An unreadable quantity hides the other errors, because
 * whether cost and expiry matter depends on it.
 */
function errorDelRenglon(
  line: FilaDeRenglon,
  { llego, costo, caducidad }: ValoresDelRenglon,
  today: DayString,
): Partial<Record<CampoDeRecepcion, string>> {
  const pieces = leerPiezas(llego);
  if (pieces === null) return { llego: 'Un entero de 0 en adelante.' };
  // Nothing arrived, so a missing price or a past expiry doesn't block the receipt.
  if (pieces === 0) return {};
  const errors: Partial<Record<CampoDeRecepcion, string>> = {};
  // An empty cost is an error only where no price is known; otherwise the known or masked one
  // stands.
  if (costo.trim() === '') {
    if (precioParaRecibir(line) === null) errors.costo = 'Llegó sin precio: captura cuánto costó cada pieza.';
  } else if (leerCosto(costo) === null) errors.costo = 'Pesos con punto decimal (12.50), hasta dos decimales.';
  // The order matters: 2027-02-30 is no real day, 0027-03-31 is one but has a short year, and only
  // then is the text compared with today. Days written year first sort as text in date order;
  // today itself passes.
  if (caducidad !== '' && !esDiaReal(caducidad)) errors.caducidad = 'Fecha no válida.';
  else if (hasShortYear(caducidad)) errors.caducidad = `${SHORT_YEAR_TEXT}.`;
  else if (caducidad !== '' && caducidad < today) errors.caducidad = 'Esa caducidad ya pasó.';
  return errors;
}

/** Of every line, also of those that the table doesn't show at the moment. */
export const validarRecepcion = (
  lines: readonly FilaDeRenglon[],
  values: ValoresDeRecepcion,
  today: DayString,
): ErrorDeRecepcion[] =>
  lines.flatMap((line) => {
    const errors = errorDelRenglon(line, values.get(line.id)!, today);
    // A line can give several entries, in the order in which errorDelRenglon set them.
    return Object.entries(errors).map(([campo, mensaje]) => ({
      lineId: line.id,
      campo: campo as CampoDeRecepcion,
      mensaje,
    }));
  });

type RenglonRecibido = ReceivePurchaseOrderRequest['lines'][number];

/** A cost is sent only where the supplier charged another one than was known. */
export const renglonesRecibidos = (lines: readonly FilaDeRenglon[], values: ValoresDeRecepcion): RenglonRecibido[] =>
  lines.map((line) => {
    const { llego, costo, caducidad } = values.get(line.id)!;
    // An unreadable quantity counts as 0, so totals can be worked out while typing.
    // validarRecepcion has to run before the result is sent.
    const qtyReceived = leerPiezas(llego) ?? 0;
    const price = precioParaRecibir(line);
    const cost = leerCosto(costo);
    // A missing price is null and so differs from each cost that was read: 7 is sent for it. With
    // a known 12.5, "12.50" reads as the same number and is left out.
    const isOtherCost = qtyReceived > 0 && cost !== null && !isMaskedAmount(price) && cost !== price;
    // Spreading false adds nothing, so an unchanged cost or an empty expiry leaves no key in the
    // request.
    return {
      lineId: line.id,
      qtyReceived,
      ...(isOtherCost && { unitCostReceived: cost }),
      ...(qtyReceived > 0 && caducidad !== '' && { expiryDate: caducidad }),
    };
  });

export interface TotalesDeRecepcion {
  recibido: Pesos;
  envio: Pesos;
  aPagar: Pesos;
  piezas: number;
  resumen: ResumenDePagos;
}

/**
 * Starts from the same lines that would be sent, so the sums shown and the request rest on one
 * reading of the typed text.
 */
export function totalesDeRecepcion(
  lines: readonly FilaDeRenglon[],
  values: ValoresDeRecepcion,
  payments: readonly PagoDelPedido[],
  shipping: Pesos,
): TotalesDeRecepcion {
  const received = renglonesRecibidos(lines, values);
  // received has the order of lines, so the index pairs them. A null unitCostReceived marks a line
  // without another cost than the known one.
  const totals = sumarRenglones(
    lines.map((line, at) => ({
      ...line,
      qtyReceived: received[at]!.qtyReceived,
      unitCostReceived: received[at]!.unitCostReceived ?? null,
    })),
  );
  const envio = roundMoney(shipping);
  // Summed as already received, though it isn't yet. The confirmed shipping is passed as null,
  // which leaves envio as the only shipping amount handed over.
  const aPagar = totalConEnvio({ status: 'RECEIVED', shippingCost: envio, shippingCostConfirmed: null }, totals);
  return {
    recibido: totals.recibido,
    envio,
    aPagar,
    piezas: totals.piezasRecibidas,
    resumen: resumenDePagos(aPagar, payments),
  };
}

export interface LlegoDeMas {
  nombre: string;
  llego: number;
  confirmo: number;
}

/** Mostly a digit too many, which would be owed for good: a receipt can't be undone. */
export const piezasDeMas = (lines: readonly FilaDeRenglon[], values: ValoresDeRecepcion): LlegoDeMas[] =>
  lines.flatMap((line) => {
    const llego = leerPiezas(values.get(line.id)!.llego) ?? 0;
    const confirmo = cantidadVigenteDelRenglon(line);
    // With 10 confirmed, 100 typed gives an entry; exactly 10 or fewer give none.
    return llego > confirmo ? [{ nombre: line.productName, llego, confirmo }] : [];
  });

export interface CambioDeCosto {
  nombre: string;
  antes: Pesos | null;
  despues: Pesos;
}

/** `catalogue`: the present cost of each product. */
export function cambiosDeCostoDelCatalogo(
  lines: readonly FilaDeRenglon[],
  values: ValoresDeRecepcion,
  catalogue: ReadonlyMap<string, Pesos | null>,
): CambioDeCosto[] {
  const received = renglonesRecibidos(lines, values);
  return lines.flatMap((line, at) => {
    const { qtyReceived, unitCostReceived } = received[at]!;
    // The cost just captured goes before the confirmed one. Lines without either are left out
    // below.
    const despues = unitCostReceived ?? costoConfirmadoDelRenglon(line);
    // What came for free keeps its cost.
    if (qtyReceived === 0 || line.productId === '' || despues === null || faltaCosto(despues)) return [];
    // A product missing from the map and one whose cost is null both give null, which counts as a
    // change.
    const antes = catalogue.get(line.productId) ?? null;
    // Compared after rounding, so a difference that roundMoney removes is no change.
    const isSame = antes !== null && roundMoney(antes) === roundMoney(despues);
    return isSame ? [] : [{ nombre: line.productName, antes, despues }];
  });
}

/**
 * Each option needs visible costs. The catalogue is offered only if some cost would change there,
 * and paying only while something is still owed.
 */
export const opcionesDeRecepcion = ({
  conCostos,
  editaCatalogo,
  puedePagar,
  cambios,
  falta,
}: {
  conCostos: boolean;
  editaCatalogo: boolean;
  puedePagar: boolean;
  cambios: number;
  falta: Pesos;
}) => ({
  envio: conCostos,
  catalogo: conCostos && editaCatalogo && cambios > 0,
  pagarAlRecibir: conCostos && puedePagar && falta > 0,
});
