/** What a purchase order costs: its lines, shipping and totals. Amounts are in pesos outside and in cents inside. */
import {
  addCents,
  type Cents,
  compareCents,
  fromCents,
  multiplyCents,
  type Pesos,
  pesosOrNull,
  sumCents,
  toCents,
} from '../../money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '../../money/money-display';
import { numberOrZero } from '../../powersync/row-values';
import { type CamposDeEstado, camposDeEstado, MAX_PIEZAS_POR_RENGLON, MAX_RENGLONES_POR_PEDIDO } from './order-states';

/** The quantities and unit costs of a line, each null until its step: asked for, confirmed by the supplier, received. */
export interface CantidadesDelRenglon {
  qtyRequested: number;
  qtyConfirmed: number | null;
  qtyReceived: number | null;
  unitCost: Pesos | null;
  unitCostConfirmed: Pesos | null;
  unitCostReceived: Pesos | null;
}

const hasValue = (value: unknown): boolean => value !== null && value !== undefined && value !== '';

/** Null stays apart from 0: no cost is known. */
const storedCents = (value: unknown): Cents | null => (hasValue(value) ? toCents(Number(value)) : null);
const times = (cents: Cents | null, quantity: number): Cents => multiplyCents(cents ?? 0, quantity);

export function cantidadesDelRenglon(line: Partial<CantidadesDelRenglon>): CantidadesDelRenglon {
  const quantityOrNull = (value: unknown) => (hasValue(value) ? numberOrZero(value) : null);
  return {
    qtyRequested: numberOrZero(line.qtyRequested ?? 0),
    qtyConfirmed: quantityOrNull(line.qtyConfirmed),
    qtyReceived: quantityOrNull(line.qtyReceived),
    unitCost: pesosOrNull(storedCents(line.unitCost)),
    unitCostConfirmed: pesosOrNull(storedCents(line.unitCostConfirmed)),
    unitCostReceived: pesosOrNull(storedCents(line.unitCostReceived)),
  };
}

/** The pieces that count while the order is on its way. */
export const cantidadVigenteDelRenglon = ({
  qtyConfirmed,
  qtyRequested,
}: Pick<CantidadesDelRenglon, 'qtyConfirmed' | 'qtyRequested'>): number => qtyConfirmed ?? qtyRequested;

const confirmedCost = (line: CantidadesDelRenglon) => storedCents(line.unitCostConfirmed) ?? storedCents(line.unitCost);
const receivedCost = (line: CantidadesDelRenglon) => storedCents(line.unitCostReceived) ?? confirmedCost(line);
const confirmedAmount = (line: CantidadesDelRenglon) => times(confirmedCost(line), cantidadVigenteDelRenglon(line));
const receivedAmount = (line: CantidadesDelRenglon) => times(receivedCost(line), line.qtyReceived ?? 0);

export const costoConfirmadoDelRenglon = (line: CantidadesDelRenglon) => pesosOrNull(confirmedCost(line));

/**
 * Null where the receipt has to ask. A catalogue cost of 0 was mostly never entered: only the supplier, or whoever
 * receives the order, says that something is free.
 */
export function costoParaRecibir(line: CantidadesDelRenglon): Pesos | null {
  const cost = costoConfirmadoDelRenglon(line);
  return cost === 0 && line.unitCostConfirmed === null ? null : cost;
}

export const costoRecibidoDelRenglon = (line: CantidadesDelRenglon) => pesosOrNull(receivedCost(line));
export const importeConfirmadoDelRenglon = (line: CantidadesDelRenglon): Pesos => fromCents(confirmedAmount(line));
export const importeRecibidoDelRenglon = (line: CantidadesDelRenglon): Pesos => fromCents(receivedAmount(line));

export function renglonCambiado(line: CantidadesDelRenglon): boolean {
  if (line.qtyConfirmed !== null && line.qtyConfirmed !== line.qtyRequested) return true;
  const confirmed = storedCents(line.unitCostConfirmed);
  return confirmed !== null && confirmed !== storedCents(line.unitCost);
}

/** Whether a line flagged without a price leaves the total incomplete: one confirmed at 0 pieces doesn't. */
export const sinPrecioEnElTotal = (
  line: Pick<CantidadesDelRenglon, 'qtyRequested' | 'qtyConfirmed' | 'qtyReceived'> & { sinPrecio: boolean },
): boolean => line.sinPrecio && (line.qtyReceived !== null || cantidadVigenteDelRenglon(line) > 0);

const lacksPrice = (line: CantidadesDelRenglon): boolean =>
  line.qtyReceived === null
    ? cantidadVigenteDelRenglon(line) > 0 && confirmedCost(line) === null
    : line.qtyReceived > 0 && receivedCost(line) === null;

export interface TotalesDelPedido<Amount = Pesos, Changed = number> {
  pedido: Amount;
  confirmado: Amount;
  recibido: Amount;
  piezasPedidas: number;
  piezasConfirmadas: number;
  piezasRecibidas: number;
  renglones: number;
  renglonesCambiados: Changed;
  renglonesSinPrecio: number;
}

export function sumarRenglones(lines: readonly CantidadesDelRenglon[]): TotalesDelPedido {
  const cents = (amountOf: (line: CantidadesDelRenglon) => Cents) => fromCents(sumCents(lines.map(amountOf)));
  const pieces = (quantityOf: (line: CantidadesDelRenglon) => number) =>
    lines.reduce((total, line) => total + quantityOf(line), 0);
  return {
    pedido: cents((line) => times(storedCents(line.unitCost), line.qtyRequested)),
    confirmado: cents(confirmedAmount),
    recibido: cents(receivedAmount),
    piezasPedidas: pieces((line) => line.qtyRequested),
    piezasConfirmadas: pieces(cantidadVigenteDelRenglon),
    piezasRecibidas: pieces((line) => line.qtyReceived ?? 0),
    renglones: lines.length,
    renglonesCambiados: lines.filter(renglonCambiado).length,
    renglonesSinPrecio: lines.filter(lacksPrice).length,
  };
}

/** What of an order's own record its totals depend on. */
export interface CamposDeEstadoYCostos extends CamposDeEstado {
  approvedTotal: Pesos | null;
  shippingCost: Pesos | null;
  shippingCostConfirmed: Pesos | null;
}

export const camposDeEstadoYCostos = (order: CamposDeEstadoYCostos): CamposDeEstadoYCostos => ({
  ...camposDeEstado(order),
  approvedTotal: order.approvedTotal,
  shippingCost: order.shippingCost,
  shippingCostConfirmed: order.shippingCostConfirmed,
});

type Shipping = Pick<CamposDeEstadoYCostos, 'shippingCost' | 'shippingCostConfirmed'> & { status: string };

const orderedShipping = (order: Pick<Shipping, 'shippingCost'>) => storedCents(order.shippingCost) ?? 0;

/** A cancelled order costs nothing. */
export const envioDelPedido = (order: Shipping): Pesos =>
  order.status === 'CANCELLED' ? 0 : fromCents(storedCents(order.shippingCostConfirmed) ?? orderedShipping(order));

export function envioCambiado(order: Omit<Shipping, 'status'>): boolean {
  const confirmed = storedCents(order.shippingCostConfirmed);
  return confirmed !== null && confirmed !== orderedShipping(order);
}

type GoodsTotals = Pick<TotalesDelPedido, 'confirmado' | 'recibido'>;

export function totalDeMercancia({ status }: { status: string }, { confirmado, recibido }: GoodsTotals): Pesos {
  if (status === 'CANCELLED') return 0;
  return status === 'RECEIVED' ? recibido : confirmado;
}

/** What the order costs, and so what there is to pay. */
export const totalConEnvio = (order: Shipping, totals: GoodsTotals): Pesos =>
  fromCents(addCents(toCents(totalDeMercancia(order, totals)), toCents(envioDelPedido(order))));

/** The total as it was ordered. */
export const pedidoMasEnvio = ({ pedido }: Pick<TotalesDelPedido, 'pedido'>, shipping: Pesos | null): Pesos =>
  fromCents(addCents(toCents(pedido), storedCents(shipping) ?? 0));

/** Whether an order must wait for approval: from the threshold on, and always while its total isn't known. */
export function pasaDelUmbral(
  total: Pesos,
  threshold: Pesos | null | undefined,
  canApprove: boolean,
  lacksPrices = false,
): boolean {
  if (threshold === null || threshold === undefined || canApprove) return false;
  return lacksPrices || compareCents(toCents(total), toCents(threshold)) >= 0;
}

/** A typed quantity; null for anything but a whole number from 1 on. */
export function leerCantidadDelRenglon(text: string): number | null {
  const digits = text.trim();
  const quantity = /^\d+$/.test(digits) ? Number(digits) : 0;
  return quantity >= 1 && quantity <= MAX_PIEZAS_POR_RENGLON ? quantity : null;
}

/** A line of an order that is being put together. */
export interface RenglonNuevo {
  productId: string;
  nombre: string;
  /** As typed. */
  cantidad: string;
  costo: MaybeMasked | null;
}

export interface ResumenDelPedidoNuevo {
  productos: number;
  piezas: number;
  subtotal: MaybeMasked;
  envio: Pesos;
  total: MaybeMasked;
  sinPrecio: number;
  /** Product ids of the lines whose quantity can't be read. */
  invalidos: string[];
  /** What still prevents the order. */
  falta: string | null;
}

function missingOf(lines: readonly RenglonNuevo[], invalid: readonly RenglonNuevo[]): string | null {
  if (lines.length === 0) return 'Agrega al menos un producto.';
  const [first] = invalid;
  if (first && invalid.length === 1) return `Corrige la cantidad de «${first.nombre}» (un entero de 1 en adelante).`;
  if (first) return `Corrige ${invalid.length} cantidades (enteros de 1 en adelante), empezando por «${first.nombre}».`;
  return lines.length > MAX_RENGLONES_POR_PEDIDO
    ? `Un pedido admite hasta ${MAX_RENGLONES_POR_PEDIDO} productos: pártelo en dos.`
    : null;
}

export function resumenDelPedidoNuevo(lines: readonly RenglonNuevo[], shipping: Pesos = 0): ResumenDelPedidoNuevo {
  const invalid: RenglonNuevo[] = [];
  const priced: CantidadesDelRenglon[] = [];
  let pieces = 0;
  let isMasked = false;
  for (const line of lines) {
    const qtyRequested = leerCantidadDelRenglon(line.cantidad);
    isMasked ||= isMaskedAmount(line.costo);
    if (qtyRequested === null) {
      invalid.push(line);
      continue;
    }
    pieces += qtyRequested;
    if (!isMaskedAmount(line.costo)) priced.push(cantidadesDelRenglon({ qtyRequested, unitCost: line.costo }));
  }
  const totals = sumarRenglones(priced);
  return {
    productos: lines.length,
    piezas: pieces,
    subtotal: isMasked ? MASKED_AMOUNT : totals.pedido,
    envio: shipping,
    total: isMasked ? MASKED_AMOUNT : pedidoMasEnvio(totals, shipping),
    sinPrecio: totals.renglonesSinPrecio,
    invalidos: invalid.map(({ productId }) => productId),
    falta: missingOf(lines, invalid),
  };
}
