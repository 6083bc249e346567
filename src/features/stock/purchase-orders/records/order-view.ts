/** A purchase order as every screen uses it: its record, lines and payments with their sums, or with amounts hidden. */
import type { FigureMode } from '@/common/access/effective-access';
import type { DayString } from '@/common/days/calendar-days';
import { formatInZone } from '@/common/days/date-texts';
import type { TimeZone } from '@/common/days/time-zones';
import { leerMarcaDeTiempo, type StoredInstant } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import {
  formatMoney,
  isMaskedAmount,
  MASKED_AMOUNT,
  MASKED_AMOUNT_TEXT,
  type MaskedAmount,
  type MaybeMasked,
} from '@/common/money/money-display';
import { umbralesDeRespuesta } from '@/common/rules/orders/priority';
import { calcularUrgencia, entradaDeUrgenciaDePedido, type UrgenciaDeOrden } from '@/common/rules/orders/urgency';
import { diaPrometidoCorto } from '@/common/rules/orders/urgency-texts';
import { motivosDeAtencion, type PurchaseOrderAlertReason } from '@/common/rules/purchase-orders/order-actions';
import {
  costoConfirmadoDelRenglon,
  costoRecibidoDelRenglon,
  envioCambiado,
  envioDelPedido,
  importeConfirmadoDelRenglon,
  importeRecibidoDelRenglon,
  pedidoMasEnvio,
  sinPrecioEnElTotal,
  sumarRenglones,
  type TotalesDelPedido,
  totalConEnvio,
  totalDeMercancia,
} from '@/common/rules/purchase-orders/order-money';
import { type ResumenDePagos, resumenDePagos } from '@/common/rules/purchase-orders/order-payments';
import { purchaseOrderFolio } from '@/common/text/folios';
import type { EventoDelPedido, FilaDePedido, FilaDeRenglon, PagoDelPedido } from './order-rows';

interface Common extends Omit<FilaDePedido, 'approvedTotal' | 'shippingCost' | 'shippingCostConfirmed'> {
  folioLabel: string;
  renglones: FilaDeRenglon[];
  /** None where the viewer sees no amounts. */
  pagos: PagoDelPedido[];
  urgencia: UrgenciaDeOrden;
  /** The supplier answers in its portal. */
  conPortal: boolean;
  motivos: PurchaseOrderAlertReason[];
}

/** Check `conCostos` before using an amount: the two kinds have different types. */
export interface PedidoConCostos extends Common {
  conCostos: true;
  approvedTotal: Pesos | null;
  shippingCost: Pesos | null;
  shippingCostConfirmed: Pesos | null;
  totales: TotalesDelPedido;
  /** What the order costs, shipping included. */
  aPagar: Pesos;
  productos: Pesos;
  envio: Pesos;
  envioCambiado: boolean;
  resumen: ResumenDePagos;
}

interface PedidoSinCostos extends Common {
  conCostos: false;
  approvedTotal: MaskedAmount;
  shippingCost: MaskedAmount;
  shippingCostConfirmed: MaskedAmount;
  totales: TotalesDelPedido<MaskedAmount, null>;
  aPagar: MaskedAmount;
  productos: MaskedAmount;
  envio: MaskedAmount;
  envioCambiado: null;
  resumen: MaskedAmount;
}

export type PurchaseOrderView = PedidoConCostos | PedidoSinCostos;

const ocultarCostosDelPedido = (order: FilaDePedido): FilaDePedido => ({
  ...order,
  approvedTotal: null,
  shippingCost: null,
  shippingCostConfirmed: null,
  costosVisibles: false,
});

const ocultarCostosDelRenglon = (line: FilaDeRenglon): FilaDeRenglon => ({
  ...line,
  unitCost: null,
  unitCostConfirmed: null,
  unitCostReceived: null,
  costosVisibles: false,
});

export const ocultarImporteDelEvento = (event: EventoDelPedido): EventoDelPedido => ({
  ...event,
  amount: MASKED_AMOUNT,
  data: event.dataPublica,
});

interface Parts {
  pedido: FilaDePedido;
  renglones: FilaDeRenglon[];
  pagos: PagoDelPedido[];
}

/** Amounts are hidden twice over: they may not have arrived, and the viewer's role may not show them. */
export const aplicarModoDeCifras = (mode: FigureMode, { pedido, renglones, pagos }: Parts): Parts =>
  mode === 'show'
    ? { pedido, renglones, pagos }
    : {
        pedido: ocultarCostosDelPedido(pedido),
        renglones: renglones.map(ocultarCostosDelRenglon),
        pagos: [],
      };

export function armarVistaDelPedido(
  { pedido, renglones, pagos }: Parts,
  now: Date | number,
  today: DayString,
): PurchaseOrderView {
  const common = {
    ...pedido,
    folioLabel: purchaseOrderFolio(pedido.folio),
    renglones,
    pagos,
    urgencia: calcularUrgencia(entradaDeUrgenciaDePedido(pedido), now, today, umbralesDeRespuesta(pedido)),
    conPortal: Boolean(pedido.supplierUserId),
  };
  const totals = sumarRenglones(renglones);
  const hasCosts =
    pedido.costosVisibles && renglones.length > 0 && renglones.every(({ costosVisibles }) => costosVisibles);
  if (!hasCosts)
    return {
      ...common,
      conCostos: false,
      approvedTotal: MASKED_AMOUNT,
      shippingCost: MASKED_AMOUNT,
      shippingCostConfirmed: MASKED_AMOUNT,
      totales: {
        ...totals,
        pedido: MASKED_AMOUNT,
        confirmado: MASKED_AMOUNT,
        recibido: MASKED_AMOUNT,
        renglonesCambiados: null,
        renglonesSinPrecio: renglones.filter(sinPrecioEnElTotal).length,
      },
      aPagar: MASKED_AMOUNT,
      productos: MASKED_AMOUNT,
      envio: MASKED_AMOUNT,
      envioCambiado: null,
      resumen: MASKED_AMOUNT,
      motivos: motivosDeAtencion(ocultarCostosDelPedido(pedido), totals),
    };
  const aPagar = totalConEnvio(pedido, totals);
  const resumen = resumenDePagos(aPagar, pagos);
  return {
    ...common,
    conCostos: true,
    totales: totals,
    aPagar,
    productos: totalDeMercancia(pedido, totals),
    envio: envioDelPedido(pedido),
    envioCambiado: envioCambiado(pedido),
    resumen,
    motivos: motivosDeAtencion(pedido, totals, resumen),
  };
}

/** Whoever sees no amounts doesn't know of the payments; the server refuses then. */
export const tienePagos = ({ resumen }: PurchaseOrderView): boolean => !isMaskedAmount(resumen) && resumen.pagos > 0;

/** Whether that drawer has closed since, only the server knows. */
export const tienePagosDelCajon = (pedido: PurchaseOrderView): boolean =>
  tienePagos(pedido) && pedido.pagos.some(({ status, paymentMethod }) => status === 'PAID' && paymentMethod === 'CASH');

export interface EstadoDelCobro {
  pagado: MaybeMasked;
  /** Null for none. */
  pendiente: Pesos | null;
  falta: MaybeMasked;
  quedaPorPagar: boolean;
  estado: string;
}

export function estadoDelCobro(view: PurchaseOrderView): EstadoDelCobro {
  if (!view.conCostos)
    return {
      pagado: MASKED_AMOUNT,
      pendiente: null,
      falta: MASKED_AMOUNT,
      quedaPorPagar: false,
      estado: `Pagos ${MASKED_AMOUNT_TEXT}`,
    };
  const { pagado, pendiente, falta } = view.resumen;
  const quedaPorPagar = falta > 0;
  const estado = quedaPorPagar ? `Falta pagar ${formatMoney(falta)}` : 'Pagado';
  return { pagado, pendiente: pendiente > 0 ? pendiente : null, falta, quedaPorPagar, estado };
}

export interface PrecioDelRenglon {
  oculto: boolean;
  original: Pesos | null;
  vigente: MaybeMasked | null;
  subtotal: MaybeMasked;
}

export function precioDelRenglon(line: FilaDeRenglon, wasReceived: boolean): PrecioDelRenglon {
  if (!line.costosVisibles) return { oculto: true, original: null, vigente: MASKED_AMOUNT, subtotal: MASKED_AMOUNT };
  return {
    oculto: false,
    original: line.unitCost,
    vigente: wasReceived ? costoRecibidoDelRenglon(line) : costoConfirmadoDelRenglon(line),
    subtotal: wasReceived ? importeRecibidoDelRenglon(line) : importeConfirmadoDelRenglon(line),
  };
}

export const totalDelPedido = (view: PurchaseOrderView): MaybeMasked =>
  view.conCostos ? (view.approvedTotal ?? pedidoMasEnvio(view.totales, view.shippingCost)) : MASKED_AMOUNT;

/** Null for an order without shipping. */
export function envioVisible(view: PurchaseOrderView): string | null {
  if (!view.conCostos) return MASKED_AMOUNT_TEXT;
  return view.envio > 0 ? formatMoney(view.envio) : null;
}

export const importeDelPago = (view: PurchaseOrderView, payment: PagoDelPedido): MaybeMasked =>
  view.conCostos ? Number(payment.amount) : MASKED_AMOUNT;

export const puedeRegistrarPago = ({
  paga,
  puedePagarse,
  cobro,
}: {
  /** The user's right. */
  paga: boolean;
  /** The order's state. */
  puedePagarse: boolean;
  cobro: EstadoDelCobro;
}): boolean => paga && puedePagarse && (cobro.quedaPorPagar || isMaskedAmount(cobro.falta));

/** The order whose shipping can be changed: without its costs there is nothing to start from. */
export const pedidoParaEnvio = (view: PurchaseOrderView | null, sheet: string | null): PedidoConCostos | null =>
  sheet === 'envio' && view?.conCostos ? view : null;

/** For a dialog that was opened for one record while another is already shown. */
export const soloSiCoincide = <Value>(value: Value, openedFor: string | null, shown: string | null): Value | null =>
  openedFor === shown ? value : null;

export const buscarPorId = <Item extends { id: string }>(items: readonly Item[], id: string | null): Item | null =>
  (id !== null && items.find((item) => item.id === id)) || null;

/** "lun 9 mar"; empty without a day. */
export const fechaDeEntrega = (day: string | null | undefined): string => diaPrometidoCorto(day?.slice(0, 10));

/** "9 mar" on the gym's calendar, with the year when it isn't this one; empty for a text that is no instant. */
export function fechaCorta(instant: StoredInstant, zone: TimeZone, now: number = Date.now()): string {
  const time = leerMarcaDeTiempo(instant);
  if (time === null) return '';
  const yearOf = (date: number) => formatInZone(date, { year: 'numeric' }, zone);
  const year = yearOf(time) === yearOf(now) ? undefined : 'numeric';
  return formatInZone(time, { day: 'numeric', month: 'short', year }, zone);
}
