/** The receipt of an order while it is captured, and its one request: goods and payment together, or neither. */
import { useMemo, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { amountFieldText } from '@/common/money/money-display';
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { pagadoPorParte } from '@/common/rules/purchase-orders/paid-by-part';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useAuthStore } from '@/common/session/session';
import { countOf } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import {
  armarPagoDelPedido,
  atajosDePago,
  type ContextoDePago,
  mensajeDeErrorDePago,
  type PagoEnCaptura,
  pagoVacio,
} from '../payment/payment-rules';
import { useFormaDePagoDelPedido } from '../payment/use-payment-form';
import { CODIGOS_DE_PAGO_A_RENOVAR, idDePagoDelPedido, olvidarIdDePago } from '../records/attempt-ids';
import type { FilaDeRenglon } from '../records/order-rows';
import type { PurchaseOrderView } from '../records/order-view';
import type { ReceivePurchaseOrderRequest } from '../records/orders-client';
import { envioDeLaRecepcion } from '../records/shipping-cost';
import { useRecibirPedido } from '../records/use-order-changes';
import {
  cambiosDeCostoDelCatalogo,
  type CapturaDeRecepcion,
  type ErrorDeRecepcion,
  leerPiezas,
  type ModoDeLlegada,
  opcionesDeRecepcion,
  piezasDeMas,
  renglonesRecibidos,
  totalesDeRecepcion,
  type ValoresDelRenglon,
  validarRecepcion,
  valoresDeRecepcion,
} from './receipt-lines';
import { useProductosDelPedido } from './use-order-products';

/**
 * Shown only when the outcome is uncertain. Its promise about trying again rests on send repeating
 * the stored request unchanged.
 */
const UNANSWERED =
  'No hubo respuesta del servidor: puede que el pedido sí se haya recibido. Revisa su estado antes de recibirlo otra vez; reintentar desde aquí no lo duplica.';

interface Captured {
  mode: ModoDeLlegada;
  entries: CapturaDeRecepcion;
  /**
   * Only the wish. It is sent while options.catalogo holds, so it has no effect once no cost
   * differs any more.
   */
  updatesCatalogue: boolean;
  invoice: string;
  /** Null until it is typed in. */
  shippingText: string | null;
  /** The supplier charged a shipping that nobody had agreed. */
  chargedShipping: boolean;
  payment: PagoEnCaptura;
}

interface Attempt {
  /**
   * The step from which it was sent. It is repeated only from that same step.
   */
  withPayment: boolean;
  request: ReceivePurchaseOrderRequest;
  /** How many enter the stock. */
  pieces: number;
}

/**
 * Either permission is enough. Both hooks run before the ||, because a short circuit between them
 * would change the number of hooks from one render to another.
 */
function useMayPay(): boolean {
  const pays = usePermissionGuard({ accion: 'pagarPedidoAlRecibir', module: 'expenses', permissionLevel: 'update' });
  const leavesPending = usePermissionGuard({
    accion: 'dejarPagoPendienteDePedido',
    module: 'expenses',
    permissionLevel: 'create',
  });
  return pays.hasAccess || leavesPending.hasAccess;
}

/**
 * Counts wrong fields, not lines: one line with a bad cost and a bad expiry is "2 datos". The
 * product named is that of the first error.
 */
function hintOf(errors: readonly ErrorDeRecepcion[], { renglones }: PurchaseOrderView): string | null {
  const [first] = errors;
  if (!first) return null;
  const product = renglones.find(({ id }) => id === first.lineId)!.productName;
  return errors.length === 1
    ? `Corrige el dato de «${product}».`
    : `Corrige ${errors.length} datos, empezando por «${product}».`;
}

export type Receipt = ReturnType<typeof useReceipt>;

/**
 * Holds only what was typed and derives the rest on each render: entries become values, and these
 * give errors, totals, catalogue changes and the hint. A hint blocks send, so whatever must stop
 * the request has to end up there.
 */
export function useReceipt(pedido: PurchaseOrderView, close: () => void) {
  const { id, renglones, pagos, conCostos } = pedido;
  const userId = useAuthStore((state) => state.user?.id);
  const today = useTodayDateString();
  const receiving = useRecibirPedido();
  const products = useProductosDelPedido(renglones);
  const editaCatalogo = usePermissionGuard({ module: 'inventory', permissionLevel: 'update' }).hasAccess;
  const puedePagar = useMayPay();

  // Read from the order once. Later changes of the order don't overwrite what is being captured.
  const [captured, setCaptured] = useState<Captured>(() => ({
    mode: 'todo',
    entries: {},
    updatesCatalogue: false,
    invoice: pedido.invoiceNumber ?? '',
    shippingText: null,
    chargedShipping: false,
    payment: pagoVacio(0),
  }));
  const [isPaying, setIsPaying] = useState(false);
  // Taken once and kept in state. idDePagoDelPedido draws a new id when the kept one shows among
  // the payments, so calling it on each render could change the id in the middle of an attempt.
  const [paymentId, setPaymentId] = useState(() => idDePagoDelPedido(userId, id, pagos).id);
  const [failure, setFailure] = useState<string | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  // A ref, because it changes at once. isBusy is seen only after the next render, which would let
  // a second press in between send again.
  const isLocked = useRef(false);
  // Until something is changed, the next press repeats this request as it was. The server then answers it once more,
  // also when the order has meanwhile arrived here as received.
  const [unanswered, setUnanswered] = useState<Attempt | null>(null);

  const { mode, entries, payment } = captured;
  const values = useMemo(() => valoresDeRecepcion(renglones, entries, mode), [renglones, entries, mode]);
  const errors = useMemo(() => validarRecepcion(renglones, values, today), [renglones, values, today]);

  // Without visible costs no amount was agreed as far as this viewer is concerned, so shipping
  // starts from 0.
  const agreed = conCostos ? pedido.envio : 0;
  const shipping = envioDeLaRecepcion({
    acordado: agreed,
    cobroSinAcordar: conCostos && captured.chargedShipping,
    texto: captured.shippingText ?? amountFieldText(agreed),
  });
  const totals = useMemo(
    () => totalesDeRecepcion(renglones, values, pagos, shipping.envio),
    [renglones, values, pagos, shipping.envio],
  );
  // Empty until the products are read. Lines whose product isn't among them are taken out first,
  // or they would pass for products without an earlier cost.
  const catalogueChanges = useMemo(() => {
    if (!products.data) return [];
    const costs = new Map([...products.data].map(([productId, { cost }]) => [productId, cost]));
    const inCatalogue = renglones.filter(({ productId }) => costs.has(productId));
    return cambiosDeCostoDelCatalogo(inCatalogue, values, costs);
  }, [renglones, values, products.data]);
  // They are owed, but enter no stock.
  const piecesOf = (line: FilaDeRenglon) => leerPiezas(values.get(line.id)!.llego) ?? 0;
  // While the products are loading, has gives undefined and not false, so only lines without a
  // product id count as outside until then.
  const outsideCatalogue = renglones.filter(
    (line) => (line.productId === '' || products.data?.has(line.productId) === false) && piecesOf(line) > 0,
  );
  const options = opcionesDeRecepcion({
    conCostos,
    editaCatalogo,
    puedePagar,
    cambios: catalogueChanges.length,
    falta: totals.resumen.falta,
  });

  const context: ContextoDePago = {
    id,
    branchId: pedido.branchId,
    aPagar: totals.aPagar,
    productos: totals.recibido,
    envio: totals.envio,
    registrado: pagadoPorParte(pagos),
    approvedTotal: conCostos ? pedido.approvedTotal : null,
    resumen: totals.resumen,
    faltanPrecios: false,
  };
  const paymentForm = useFormaDePagoDelPedido(context, payment, { aPagar: totals.aPagar, alRecibir: true });

  const allowed = puedeHacerAccion('receive', pedido);
  // False without an unanswered attempt, since undefined equals neither true nor false. Going back
  // from the payment step also suspends the repetition, because a request with a payment must not
  // leave from the step without one.
  const repeats = unanswered?.withPayment === isPaying;
  // The first reason found is shown. A repetition skips the checks of order and fields: its
  // request is already fixed, and the order may meanwhile count as received, which would forbid
  // it.
  const hint =
    receiving.reason ??
    (repeats
      ? null
      : ((allowed.ok ? null : allowed.mensaje) ??
        hintOf(errors, pedido) ??
        shipping.falta ??
        (isPaying ? paymentForm.motivo : null)));

  // Any edit drops the unanswered request, so the next press builds a new one from what is now
  // typed.
  function change(changes: Partial<Captured>) {
    setUnanswered(null);
    setCaptured((current) => ({ ...current, ...changes }));
  }

  // Merges into what was typed for this line, so a new cost leaves its quantity alone. The updates
  // start from the current state, so two in a row don't undo each other.
  const changeLine = (lineId: string, changes: Partial<ValoresDelRenglon>) => {
    setUnanswered(null);
    setCaptured((current) => ({
      ...current,
      entries: { ...current.entries, [lineId]: { ...current.entries[lineId], ...changes } },
    }));
  };

  // The quantities may have changed since the last visit, so the amount of a chosen part is taken
  // anew from its shortcut. An empty amount starts at what is still owed, and an amount typed by
  // hand stays but belongs to no part.
  function goToPayment() {
    const shortcut = payment.parte && atajosDePago(context).find(({ parte }) => parte === payment.parte);
    const next = shortcut
      ? { ...payment, importe: amountFieldText(shortcut.importe) }
      : payment.importe.trim() === ''
        ? pagoVacio(totals.resumen.falta)
        : { ...payment, parte: null };
    change({ payment: next });
    setFailure(null);
    setIsPaying(true);
  }

  // Turns the present capture into one fixed request. The payment is built only on the payment
  // step, and optional fields without a value are left out.
  async function prepare(): Promise<Attempt> {
    const invoiceNumber = captured.invoice.trim();
    const paid =
      isPaying &&
      (await armarPagoDelPedido(id, { ...payment, parte: paymentForm.parte }, paymentId, paymentForm.caja.sessionId));
    // Pieces outside the catalogue are received and owed but don't enter the stock: 7 pieces with
    // 3 of them outside give 4.
    return {
      withPayment: isPaying,
      pieces: outsideCatalogue.reduce((pieces, line) => pieces - piecesOf(line), totals.piezas),
      request: {
        lines: renglonesRecibidos(renglones, values),
        ...(options.catalogo && captured.updatesCatalogue && { updateCatalogCost: true }),
        ...(invoiceNumber && { invoiceNumber }),
        ...(shipping.enviar !== null && { shippingCost: shipping.enviar }),
        ...(paid && { payment: paid }),
      },
    };
  }

  // Sends a new request or repeats the unanswered one, and closes on success. On failure it stays
  // open and keeps the request only if the outcome is uncertain.
  async function send() {
    if (hint || isLocked.current) return;
    isLocked.current = true;
    setIsBusy(true);
    setFailure(null);
    // Repeats the very same object, with the same payment id, even if totals or order data have
    // changed since.
    let attempt = repeats ? unanswered : null;
    try {
      // Inside the try, so a failure while the payment is being built also gives a message and
      // releases the lock.
      attempt ??= await prepare();
      await receiving.mutateAsync({ id, recepcion: attempt.request });
      // Only now is the id used up. Forgotten earlier, a repetition after a lost answer would
      // carry another id.
      if (attempt.withPayment) olvidarIdDePago(userId, id);
      toast.success(`Pedido ${pedido.folioLabel} recibido`, {
        description: `Entraron ${countOf(attempt.pieces, 'pieza', 'piezas')} al inventario${attempt.withPayment ? ' y quedó registrado el pago' : ''}.`,
      });
      close();
    } catch (error) {
      const isUncertain = error instanceof ErrorDelServidor && error.incierto;
      // After a definite refusal nothing is kept, and the next press builds its request anew.
      setUnanswered(isUncertain ? attempt : null);
      setFailure(isUncertain ? UNANSWERED : textOf(error));
      if (error instanceof ErrorDelServidor && CODIGOS_DE_PAGO_A_RENOVAR.includes(error.code)) {
        // Has to come before the next line, which would otherwise find the refused id and give it
        // back.
        olvidarIdDePago(userId, id);
        setPaymentId(idDePagoDelPedido(userId, id, pagos).id);
      }
    }
    // Reached after success and failure alike, since the catch doesn't throw again.
    isLocked.current = false;
    setIsBusy(false);
  }

  return {
    captured,
    change,
    changeLine,
    values,
    errors,
    products,
    today,
    agreed,
    shipping,
    totals,
    catalogueChanges,
    outsideCatalogue,
    /** To ask about before it is sent, but not again before it is repeated. */
    excess: unanswered ? [] : piezasDeMas(renglones, values),
    options,
    context,
    isPaying,
    goToPayment,
    // Keeps the payment data and the unanswered attempt; only an edit or goToPayment clears the
    // latter.
    goBack: () => {
      setFailure(null);
      setIsPaying(false);
    },
    hint: isBusy ? null : hint,
    failure,
    isBusy,
    send,
  };
}

const textOf = (error: unknown): string =>
  error instanceof ErrorDelServidor
    ? mensajeDeErrorDePago(error.code, error.message, error.detalle)
    : messageForUser(error, 'No se pudo recibir el pedido');
