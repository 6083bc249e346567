/** Builds a purchase order: for whom and where, which products and how many, and sends it. */
import { MessageCircle, Send } from 'lucide-react';
import { Activity, useMemo, useRef } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { combineReads, unwrapRead } from '@/common/async/read';
import { useGymIdentity } from '@/common/gym-identity';
import { formatMoney, MASKED_AMOUNT } from '@/common/money/money-display';
import { leerCantidadDelRenglon, resumenDelPedidoNuevo } from '@/common/rules/purchase-orders/order-money';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { TabCount, Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { useExpensePolicy } from '@/features/finance/expenses/public/use-expense-policy';
import { useProveedoresActivos } from '@/features/inventory/products/public/suppliers';
import { useRestockProjection } from '@/features/inventory/projections/public/use-restock-projection';
import { useTieneElParDeCostos } from '@/features/inventory/records/public/product-costs';
import type { PedidoCreado } from '../records/orders-client';
import { leerCostoDeEnvio } from '../records/shipping-cost';
import { useCatalogoParaPedido, useSucursalesParaPedido } from '../records/use-orders';
import { mensajeDePedidoWhatsApp } from '../records/whatsapp-order';
import { avisoDeAprobacion } from './approval-hint';
import { useOrderImport } from './import/use-order-import';
import { type DeliveryBranch, OrderHead } from './order-head';
import { type ChosenSupplier, fusionarRenglones, type RenglonDelPedidoNuevo } from './order-lines';
import { OrderTab } from './order-tab';
import {
  alternarEnElPedido,
  avisoDeYaPedidos,
  enCaminoPorProducto,
  type FilaDelCatalogoDelProveedor,
  filasDelCatalogo,
  filasUrgentesSinMarcar,
  marcarLoUrgente,
  sugerenciasDelProveedor,
} from './supplier-catalogue';
import { CatalogoDelProveedor } from './supplier-catalogue-tab';
import { useNewOrder } from './use-new-order';
import { type OrderPlace, useSendOrder } from './use-send-order';
import { WhatsAppPanel } from './whatsapp-panel';

/**
 * One shared array, because a new [] on each render would change the dependencies of the useMemo
 * calls below and recompute them every time while data is missing.
 */
const NONE: readonly never[] = [];

export interface NewOrderFormProps {
  /** Chosen by the caller, and not to be changed. */
  fixedSupplier: ChosenSupplier | null;
  /**
   * Starting content only: it is handed to useNewOrder with the first values. A non-empty list
   * also adds a sentence above the tabs saying that the order starts from the suggestion.
   */
  initialLines: readonly RenglonDelPedidoNuevo[];
  place: OrderPlace;
}

/**
 * Joins three holders of state: useNewOrder has the draft, useOrderImport the sheet under review,
 * and useSendOrder the sending and its outcome. Supplier, catalogue rows, summary and the reason
 * that blocks sending are derived from them on each render, so none of these can disagree with the
 * draft. Both tabs change the lines through the same functions, which is why a product ticked in
 * the catalogue shows up in the order.
 */
export function NewOrderForm({ fixedSupplier, initialLines, place }: NewOrderFormProps) {
  const { branchId: ownBranchId, branchName } = useGymContext();
  const { gymName } = useGymIdentity();
  const canSeeCosts = useTieneElParDeCostos();
  // Lines from the caller carry their own costs, so they are masked here as the catalogue is
  // further down; masking only one would leave amounts visible through the other.
  const { order, change, changeLines, changeQuantity, removeLine, changeSupplier } = useNewOrder({
    supplierId: fixedSupplier?.id ?? '',
    branchId: ownBranchId ?? '',
    lines: canSeeCosts ? initialLines : initialLines.map((line) => ({ ...line, costo: MASKED_AMOUNT })),
  });
  const { lines } = order;
  // Holds the switch that waits for an answer. The draft keeps its present supplier until the
  // dialog calls chooseSupplier.
  const supplierChange = useDialogFor<SupplierChange>();
  const scroller = useRef<HTMLDivElement>(null);
  const network = useOnlineOnlyAction();
  const { hasAccess: canApprove } = usePermissionGuard({
    accion: 'aprobarPedido',
    module: 'expenses',
    permissionLevel: 'admin',
  });
  const { purchaseApprovalThreshold } = useExpensePolicy().policy;

  const suppliersRead = unwrapRead(useProveedoresActivos());
  const branchesRead = useSucursalesParaPedido();
  const catalogueRead = useCatalogoParaPedido();
  // Combined only for the single alert and its retry button. The data is used read by read, so a
  // supplier can be chosen while the catalogue is still loading.
  const reads = combineReads({ suppliers: suppliersRead, branches: branchesRead, catalogue: catalogueRead });

  const suppliers = suppliersRead.data ?? NONE;
  // The caller's supplier wins over the draft's. Null means that none is chosen or that the list
  // isn't read yet, and the code below treats both alike.
  const supplier = fixedSupplier ?? suppliers.find(({ id }) => id === order.supplierId) ?? null;
  const allBranches = branchesRead.data ?? NONE;
  // Someone tied to a branch gets exactly that one. Until the list arrives, or if it lacks the
  // branch, an entry is built from the session's id and name, so the field isn't blank in the
  // meantime. Without a branch of their own they choose among all of them.
  const branches = useMemo((): readonly DeliveryBranch[] => {
    if (!ownBranchId) return allBranches;
    return [allBranches.find(({ id }) => id === ownBranchId) ?? { id: ownBranchId, name: branchName ?? '' }];
  }, [allBranches, ownBranchId, branchName]);
  const branch = branches.find(({ id }) => id === order.branchId);

  // In "Ver como" the costs are on this computer, though the role doesn't see them.
  const catalogue = useMemo(() => {
    // Masked before anything else reads the catalogue, so the supplier's rows, the order tab and
    // the Excel import all receive the same masked costs.
    const products = catalogueRead.data ?? NONE;
    return canSeeCosts ? products : products.map((product) => ({ ...product, cost: MASKED_AMOUNT }));
  }, [catalogueRead.data, canSeeCosts]);
  // Not requested until there is a supplier, since its items serve to suggest quantities and to
  // show what is already on its way for that supplier's rows.
  const projection = useRestockProjection({ enabled: supplier !== null });
  const items = projection.data?.items ?? NONE;
  // Typing a quantity changes the lines but none of these dependencies, so the rows keep their
  // identity and aren't rebuilt on each keystroke.
  const rows = useMemo(
    () => filasDelCatalogo(catalogue, order.supplierId, sugerenciasDelProveedor(items), enCaminoPorProducto(items)),
    [catalogue, order.supplierId, items],
  );

  const orderedElsewhere = useMemo(() => avisoDeYaPedidos(lines, items), [lines, items]);

  // Without a supplier the tab list isn't drawn, so the order tab is forced. The draft's own tab
  // is left as it was and applies again once a supplier is chosen.
  const tab = supplier ? order.tab : 'pedido';

  const sending = useSendOrder(supplier, place);
  const { supplierId, note, shippingText } = order;
  // Registers the supplier, lines, note and shipping text as the edits of the dialog. While
  // sending, and once the WhatsApp panel has taken over, it gets an empty object, because by then
  // the draft is no longer something left unfinished. Tab, channel, priority and branch aren't
  // part of it.
  useDialogEdits(sending.byWhatsApp || sending.isSending ? {} : { supplierId, lines, note, shippingText });
  // Imported lines are merged into the current ones through the updater, so what was added to the
  // order while the sheet was under review is kept.
  const sheet = useOrderImport({
    catalogue,
    supplier,
    onLines: (added) => changeLines((current) => fusionarRenglones(current, added)),
  });

  // With shipping switched off or costs hidden, both fields are null: text left in the field is
  // neither charged nor able to block the order. When it is on, a zero isn't accepted as a cost.
  const shipping =
    canSeeCosts && order.hasShipping
      ? leerCostoDeEnvio(order.shippingText, { permiteCero: false })
      : { envio: null, falta: null };
  // Depends on the amount and not on the shipping object, which is new on every render and would
  // defeat the memo. A missing cost adds 0 to the total.
  const summary = useMemo(() => resumenDelPedidoNuevo(lines, shipping.envio ?? 0), [lines, shipping.envio]);
  // An explicit choice wins. Until there is one, the channel follows the supplier: PORTAL when it
  // has a userId, WHATSAPP otherwise, also when none is chosen yet.
  const channel = order.channel ?? (supplier?.userId ? 'PORTAL' : 'WHATSAPP');
  const approvalHint = avisoDeAprobacion(summary.total, purchaseApprovalThreshold, canApprove, summary.sinPrecio > 0);
  // Gives one reason at a time, the first that applies: connection, supplier, branch, sheet under
  // review, then the lines, then shipping. For example, with no supplier and no branch it asks for
  // the supplier first. The same value is the footer's hint, the button's disabledReason and the
  // guard in send, so all three agree.
  const missing =
    network.reason ??
    (!supplier
      ? 'Elige el proveedor.'
      : !order.branchId
        ? 'Elige dónde se entrega.'
        : sheet.review
          ? 'Termina de revisar el Excel en «Pedido» (o descártalo).'
          : (summary.falta ?? shipping.falta));

  // Takes the order from the current render's draft. The message is passed as a function because
  // it needs the folio, which exists only after the order has been created.
  function send() {
    // Repeats the button's condition, and the check for a supplier also narrows its type for the
    // rest of the function.
    if (missing || !supplier) return;
    const notes = order.note.trim();
    // Folio, lines, quantities and notes come from the created order, so the message says what was
    // recorded. Only the unit is looked up in the draft, by product id, and it is null if that
    // product isn't there. The branch name falls back to the one chosen in the form.
    const messageOf = (created: PedidoCreado) =>
      mensajeDePedidoWhatsApp({
        gimnasio: gymName,
        folio: created.folioLabel,
        sucursal: created.branch?.name ?? branch?.name ?? null,
        renglones: created.lines.map(({ productId, productName, qtyRequested }) => ({
          nombre: productName ?? '',
          cantidad: qtyRequested,
          unidad: lines.find((line) => line.productId === productId)?.unidad ?? null,
        })),
        nota: created.notes ?? null,
      });
    // Blank notes are left out, and so is the shipping cost when there is none, instead of being
    // sent empty. Spreading '' or null into an object adds nothing.
    void sending.send({
      order: {
        branchId: order.branchId,
        priority: order.priority,
        channel,
        ...(notes && { notes }),
        ...(shipping.envio && { shippingCost: shipping.envio }),
        lines: lines.flatMap(({ productId, cantidad }) => {
          // Quantities are kept in the draft as they were typed and become numbers here. A line
          // whose quantity reads as null is dropped from what is sent.
          const qty = leerCantidadDelRenglon(cantidad);
          return qty === null ? [] : [{ productId, qty }];
        }),
      },
      messageOf,
    });
  }

  // Starting over also restarts the import, which discards the review and forgets a file still
  // being read; otherwise its rows would land in the new supplier's order. Keeping the order keeps
  // the sheet too. In both cases the last failure is cleared, as it belonged to the attempt with
  // the earlier supplier.
  function chooseSupplier(id: string, keepsOrder: boolean) {
    changeSupplier(id, keepsOrder);
    sending.clearFailure();
    if (!keepsOrder) sheet.restart();
  }

  // Picking the same supplier does nothing, and an order with no lines and no review switches at
  // once. Otherwise the dialog asks first. The stable callback keeps the memoized OrderHead from
  // being drawn again each time the lines change.
  const pickSupplier = useStableCallback((id: string) => {
    if (id === order.supplierId) return;
    if (lines.length === 0 && !sheet.review) chooseSupplier(id, true);
    else
      supplierChange.show({
        id,
        next: suppliers.find((other) => other.id === id)?.name ?? 'otro proveedor',
        current: supplier?.name ?? 'otro proveedor',
        begun: [
          lines.length > 0 && countOf(lines.length, 'producto', 'productos'),
          sheet.review && 'un Excel por revisar',
        ]
          .filter(Boolean)
          .join(' y '),
        hasShipping: order.hasShipping,
      });
  });

  // The assertion on supplier rests on where this is used: only the catalogue tab receives it, and
  // that is drawn only while there is a supplier.
  const toggle = useStableCallback((row: FilaDelCatalogoDelProveedor) =>
    changeLines((current) => alternarEnElPedido(current, row, supplier!)),
  );

  // Must come after all the hooks, since React needs them called in the same order on each render.
  // Once it is set, the panel replaces the whole form.
  if (sending.byWhatsApp) return <WhatsAppPanel {...sending.byWhatsApp} />;
  // Two keys reset the tabs on purpose. Changing the supplier remounts the catalogue, so its inner
  // state doesn't pass from one supplier to the next, and a new order.restarts does the same for
  // the order tab. Both tabs get the ref of the one scrolling container they share. That container
  // is inert while sending, so the draft can't be edited under a request that has already left.
  return (
    <>
      <FormDialogHeader
        title="Nuevo pedido"
        description={
          supplier
            ? `${countOf(summary.productos, 'producto', 'productos')} · ${countOf(summary.piezas, 'pieza', 'piezas')} para ${supplier.name}`
            : 'Elige el proveedor y lo que le vas a pedir.'
        }
      />
      <div ref={scroller} inert={sending.isSending} className="min-h-0 flex-1 overflow-y-auto px-6 pb-3">
        <OrderHead
          supplier={supplier}
          isFixed={fixedSupplier !== null}
          suppliers={suppliersRead.data}
          onSupplier={pickSupplier}
          branchId={order.branchId}
          branches={branches}
          channel={channel}
          priority={order.priority}
          onChange={change}
        />
        {reads.error && (
          <Alert kind="danger" className="mb-3" action={<RetryButton onClick={() => void reads.refetch()} />}>
            No se pudo leer todo lo que hace falta para armar el pedido.
          </Alert>
        )}
        <Tabs value={tab} onValueChange={(next) => change({ tab: next })}>
          {supplier && (
            <div className="mb-3 flex items-center gap-4">
              <TabsList>
                <TabsTrigger value="catalogo">
                  Catálogo del proveedor <TabCount>{rows.length}</TabCount>
                </TabsTrigger>
                <TabsTrigger value="pedido">
                  Pedido <TabCount>{lines.length}</TabCount>
                  {sheet.review && <span title="Excel por revisar" className="size-2 rounded-full bg-warning-fill" />}
                </TabsTrigger>
              </TabsList>
              <p className="text-sm text-secondary">
                {channel === 'WHATSAPP'
                  ? `${supplier.userId ? 'Al' : 'No usa el portal: al'} enviarlo se abre WhatsApp con el pedido, y el estado lo mueves tú desde aquí.`
                  : `Le llega a su portal y por correo. ${initialLines.length > 0 ? 'Parte de la sugerencia: cámbiala, quita o agrega lo que quieras.' : ''}`}
              </p>
            </div>
          )}
          <TabsContent value="catalogo" keepMounted>
            {supplier && !catalogueRead.error && (
              <CatalogoDelProveedor
                key={supplier.id}
                proveedor={supplier}
                filas={rows}
                renglones={lines}
                cargando={catalogueRead.isLoading}
                calculandoSugerencia={!projection.data && !projection.error}
                sinSugerencia={!projection.data && projection.error !== null}
                urgentesPorMarcar={filasUrgentesSinMarcar(lines, rows).length}
                onAlternar={toggle}
                onCambiarCantidad={changeQuantity}
                onMarcarUrgente={() => changeLines((current) => marcarLoUrgente(current, rows))}
                scroller={scroller}
              />
            )}
          </TabsContent>
          <TabsContent value="pedido" keepMounted>
            {/* While it is hidden, it follows the other tab only after that one is drawn. */}
            <Activity mode={tab === 'pedido' ? 'visible' : 'hidden'}>
              <OrderTab
                key={order.restarts}
                supplier={supplier}
                lines={lines}
                catalogue={catalogueRead.data && catalogue}
                sheet={sheet}
                note={order.note}
                onNote={(note) => change({ note })}
                shipping={
                  canSeeCosts
                    ? { isOn: order.hasShipping, text: order.shippingText, missing: shipping.falta, onChange: change }
                    : null
                }
                onAdd={(line) => changeLines((current) => fusionarRenglones(current, [line]))}
                onQuantity={changeQuantity}
                onRemove={removeLine}
                scroller={scroller}
              />
            </Activity>
          </TabsContent>
        </Tabs>
      </div>
      <div className="flex shrink-0 flex-col gap-2 px-6 not-empty:pb-3">
        {sending.earlier && (
          <Alert kind="warning">
            El intento anterior sí creó el pedido {sending.earlier.folio} ({sending.earlier.state}): lo que envíes ahora
            será otro pedido.
          </Alert>
        )}
        {sending.failure && <Alert kind="danger">{sending.failure}</Alert>}
        {/* An order that is being sent, or was sent before without an answer, would warn of itself. */}
        {orderedElsewhere && !sending.isSending && !sending.earlier && <Alert kind="warning">{orderedElsewhere}</Alert>}
        {approvalHint && <Alert kind="warning">{approvalHint}</Alert>}
      </div>
      <DialogFooter hint={missing}>
        <p className="mr-2 self-center text-right text-sm tabular-nums">
          Total estimado <span className="font-semibold">{formatMoney(summary.total)}</span>
          {summary.sinPrecio > 0 && ` · ${summary.sinPrecio} sin costo`}
          {summary.envio > 0 && (
            <span className="block text-xs text-secondary">
              Productos {formatMoney(summary.subtotal)} · Envío {formatMoney(summary.envio)}
            </span>
          )}
        </p>
        <DialogCancel disabled={sending.isSending} />
        <Button
          icon={channel === 'PORTAL' ? <Send aria-hidden /> : <MessageCircle aria-hidden />}
          isLoading={sending.isSending}
          disabledReason={missing}
          onClick={send}
        >
          {channel === 'PORTAL' ? 'Enviar pedido' : 'Enviar por WhatsApp'}
        </Button>
      </DialogFooter>
      {supplierChange.subject && (
        <SupplierChangeDialog
          {...supplierChange.dialog}
          change={supplierChange.subject}
          onChoose={(keepsOrder) => chooseSupplier(supplierChange.subject!.id, keepsOrder)}
        />
      )}
    </>
  );
}

interface SupplierChange {
  id: string;
  next: string;
  /**
   * The supplier being left; the dialog names it beside the new one.
   */
  current: string;
  /** What the order holds so far. */
  begun: string;
  /**
   * Adds the sentence saying that the shipping cost is removed, which applies to either answer.
   */
  hasShipping: boolean;
}

interface SupplierChangeDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  change: SupplierChange;
  /**
   * True keeps the lines for the new supplier, false begins an empty order. Neither is called when
   * the dialog is simply closed, and then the supplier stays.
   */
  onChoose: (keepsOrder: boolean) => void;
}

/**
 * The answer that discards the order is the confirming action, and keeping it is the alternative.
 * The remaining props, open and onOpenChange, go straight to ConfirmDialog.
 */
const SupplierChangeDialog = ({ change, onChoose, ...dialog }: SupplierChangeDialogProps) => (
  <ConfirmDialog
    {...dialog}
    title={`¿Cambiar a ${change.next}?`}
    description={
      `Ya llevas ${change.begun} para ${change.current}. Empieza de nuevo con el catálogo de ${change.next}, ` +
      `o conserva el pedido si también se lo vas a pedir a ${change.next}.` +
      (change.hasShipping ? ' El costo de envío se quita: es de cada proveedor.' : '')
    }
    alternative={{ label: 'Conservar el pedido', onChoose: () => onChoose(true) }}
    actionLabel="Empezar de nuevo"
    onConfirm={() => onChoose(false)}
  />
);
