/** What to buy now: the user ticks products, and sends the list or orders from each supplier. */
import { ClipboardList, MessageCircle, Plus } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { useGymIdentity } from '@/common/gym-identity';
import { shareOnWhatsApp } from '@/common/links/outside-links';
import { isMaskedAmount } from '@/common/money/money-display';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useGymContext } from '@/common/session/use-gym-context';
import { matchesSearch } from '@/common/text/search';
import { isTooLongForWhatsApp } from '@/common/text/whatsapp';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { Input } from '@/common/ui/fields/input';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { useProveedoresActivos } from '@/features/inventory/products/public/suppliers';
import { formatIsoDateDmy } from '@/features/inventory/projections/public/projection-texts';
import type { RestockSuggestion } from '@/features/inventory/projections/public/restock';
import type { RestockProjection } from '@/features/inventory/projections/public/use-restock-projection';
import { CrearPedidoDialog } from '../create/create-order-dialog';
import type { ChosenSupplier, RenglonDelPedidoNuevo } from '../create/order-lines';
import type { AccesosDeAlertas } from '../public/alert-access';
import {
  guardarPreferenciasDeLaLista,
  leerPreferenciasDeLaLista,
  type PreferenciasDeLaLista,
} from './list-preferences';
import { productCount, type RenglonDeLaLista, resumenDeRenglones, textoDeLaLista } from './list-text';
import { MessagePanel } from './message-panel';
import { useOpenOrders } from './open-orders';
import { ProductGroup } from './product-group';
import { cantidadSugerida, gruposDeLaLista, renglonesDeLaLista, type SeleccionDeLaLista } from './selection';
import { useListSelection } from './use-list-selection';

interface ShoppingListProps {
  /**
   * Undefined both while the projection loads and when it failed; isLoading tells the two apart.
   */
  data: (Pick<RestockProjection, 'items'> & { meta: Pick<RestockProjection['meta'], 'hoy'> }) | undefined;
  isLoading: boolean;
  /** Whether the user may order, and see costs, in the place that opens the list. */
  nodos: Pick<AccesosDeAlertas, 'pedir' | 'costoDeLaLista'>;
}

/**
 * One shared array instead of a new one for each render, which would change the identity of the
 * fallback and make every memo that depends on it run again.
 */
const NONE: readonly never[] = [];

export interface ShoppingListDialogProps extends ShoppingListProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Each opening begins with what the projection proposes. */
export const ShoppingListDialog = ({ open, onOpenChange, ...list }: ShoppingListDialogProps) => (
  <GuardedDialog open={open} onOpenChange={onOpenChange}>
    <DialogContent size="extraWide" className={FORM_DIALOG_CLASS}>
      <ShoppingList {...list} />
    </DialogContent>
  </GuardedDialog>
);

/**
 * Everything shown derives from two sources, the projection's items and the user's selection: they
 * give the groups on the left and the lines, and the lines with the options give the text on the
 * right. Orders go through a second dialog, which reports back to the selection when one is
 * created.
 */
function ShoppingList({ data, isLoading, nodos }: ShoppingListProps) {
  const items = data?.items ?? NONE;
  const { gymName } = useGymIdentity();
  const { branchId } = useGymContext();
  // The function itself is passed, not its result, so the saved preferences are read just on the
  // first render.
  const [preferences, setPreferences] = useState(leerPreferenciasDeLaLista);
  // Kept out of the saved preferences, so showing costs has to be chosen again each time this
  // component mounts.
  const [includeCost, setIncludeCost] = useState(false);
  // Gets the raw value and not the empty fallback: undefined means that there is no projection,
  // which an empty list wouldn't say.
  const { selection, isUnused, set, remove, noteOrder, noteUse } = useListSelection(data?.items);
  useDialogEdits({ isUnused });
  const ordering = useDialogFor<{ supplier: ChosenSupplier; lines: readonly RenglonDelPedidoNuevo[] }>();

  const canOrder = usePermissionGuard({ access: nodos.pedir }).hasAccess;
  const seesCosts = useFigure(nodos.costoDeLaLista) === 'show';
  // A single masked cost would mask the whole estimate, so the choice is withdrawn even from
  // someone who may see costs in general.
  const canIncludeCost = seesCosts && !items.some(({ cost }) => isMaskedAmount(cost));
  const suppliers = useProveedoresActivos().data?.data ?? NONE;
  // The query is enabled just for those who may order.
  const openOrders = useOpenOrders(branchId, canOrder);

  // Depends on the selection too, because adding or removing a product with enough stock changes
  // which rows are listed.
  const groups = useMemo(() => gruposDeLaLista(items, selection), [items, selection]);
  const { lines, invalid } = useMemo(() => renglonesDeLaLista(items, selection), [items, selection]);
  // The cost is checked against the permission again here. Hiding the checkbox alone would leave
  // an earlier tick in force if a cost became masked while the dialog is open.
  const options = {
    ...preferences,
    gymName,
    dateLabel: formatIsoDateDmy(data?.meta.hoy),
    includeCost: includeCost && canIncludeCost,
  };
  // Lines are matched to groups by product, not by their supplierId. A product whose supplier has
  // a blank name keeps that supplier's id in its line but sits in the group without a supplier, so
  // going by supplierId would leave that group without its lines.
  const linesOf = useMemo(() => {
    const groupOf = new Map(groups.flatMap(({ key, items: own }) => own.map(({ id }) => [id, key])));
    // A line needs an entry, and a product with an entry is listed in some group, so the empty
    // fallback is there to satisfy the type.
    return groupBy(lines, ({ productId }) => groupOf.get(productId) ?? '');
  }, [groups, lines]);
  // This one string is previewed, measured, copied and sent, which is what the dialog's
  // description promises.
  const text = textoDeLaLista(lines, options);
  // One invalid quantity blocks sharing altogether. With 5 ticked and 1 invalid, the text would
  // hold 4 products and nothing in it would tell that one is missing.
  const canShare = lines.length > 0 && invalid === 0;

  function changePreferences(changes: Partial<PreferenciasDeLaLista>) {
    // Merged once, so that what is shown and what is saved can't differ.
    const next = { ...preferences, ...changes };
    setPreferences(next);
    guardarPreferenciasDeLaLista(next);
  }

  // Lines carry neither the SKU nor the suggested quantity, so an order looks both up here by
  // product.
  const suggested = useMemo(() => new Map(items.map((item) => [item.id, item])), [items]);
  // Hands the lines over as they are at the press. The lookup can't miss, because lines are made
  // from these same items.
  const order = (supplier: ChosenSupplier, own: readonly RenglonDeLaLista[]) =>
    ordering.show({ supplier, lines: own.map((line) => orderLineOf(line, suggested.get(line.productId)!)) });

  // The section marked data-list is the one that scrolls, and each row looks for that mark to know
  // what to be near to. Without it the rows would be measured against the browser's viewport. The
  // supplier is searched among the active ones, so a group whose supplier isn't active gets
  // undefined and offers no order.
  return (
    <>
      <FormDialogHeader
        title={
          <span className="flex items-center gap-2">
            <ClipboardList aria-hidden className="size-5 text-secondary" /> Lista de compras
          </span>
        }
        description="Lo que conviene comprar ya, por proveedor: crea el pedido de cada uno, o copia la lista. El texto de la derecha es exactamente lo que se copia."
      />
      <div className="grid min-h-0 flex-1 grid-cols-[minmax(0,3fr)_minmax(0,2fr)] gap-6 px-6 *:min-h-0 *:overflow-y-auto *:px-0.5 *:pt-0.5 *:pb-4">
        <section data-list aria-label="Productos" className="space-y-4">
          <ProductAdder
            items={items}
            selection={selection}
            disabled={!data}
            onAdd={(item) => set([[item.id, { checked: true, qty: cantidadSugerida(item) }]])}
          />
          {!data ? (
            isLoading ? (
              <LoadingSpinner />
            ) : (
              <Notice title="No se pudo calcular el reabastecimiento" />
            )
          ) : groups.length === 0 ? (
            <Notice
              title="Nada por reabastecer ahora mismo"
              description="Si quieres pedir algo de todos modos, búscalo arriba y agrégalo."
            />
          ) : (
            groups.map((group) => (
              <ProductGroup
                key={group.key}
                group={group}
                selection={selection}
                lines={linesOf.get(group.key) ?? NONE}
                supplier={suppliers.find(({ id }) => id === group.supplier?.id)}
                openOrders={openOrders.get(group.key) ?? NONE}
                onOrder={canOrder ? order : null}
                onSet={set}
                onRemove={remove}
              />
            ))
          )}
        </section>
        <MessagePanel
          text={text}
          lines={lines}
          options={options}
          canShare={canShare}
          canIncludeCost={canIncludeCost}
          onPreferences={changePreferences}
          onIncludeCost={setIncludeCost}
          onSent={noteUse}
        />
      </div>
      <DialogFooter
        hint={
          <>
            <span className="block font-medium text-main">{resumenDeRenglones(lines)}</span>
            <FooterNote invalid={invalid} />
          </>
        }
      >
        <DialogCancel>Cerrar</DialogCancel>
        <Button
          variant="neutral"
          icon={<MessageCircle aria-hidden />}
          disabled={!canShare}
          disabledReason={
            canShare && isTooLongForWhatsApp(text) && 'Lista larga para un enlace de WhatsApp: usa Copiar y pégala.'
          }
          onClick={() => {
            // No phone goes along, unlike the buttons for each supplier, because the full list
            // isn't meant for one of them. As with copying, the use is noted so that the selection
            // knows of it.
            shareOnWhatsApp(text);
            noteUse();
          }}
        >
          {isTooLongForWhatsApp(text) ? 'Lista larga: usa Copiar' : 'Abrir WhatsApp'}
        </Button>
        <CopyButton
          variant="primary"
          value={text}
          disabled={!canShare}
          copiedLabel="¡Copiada!"
          copiedMs={2500}
          onCopied={noteUse}
          success={{
            title: `Lista copiada: ${productCount(lines.length)}`,
            description: 'Pégala en WhatsApp, un correo o donde la necesites.',
          }}
          failure={{
            title: 'No se pudo copiar automáticamente',
            description: 'Selecciona el texto de la vista previa y cópialo con Ctrl+C.',
          }}
        >
          Copiar lista
        </CopyButton>
      </DialogFooter>
      <CrearPedidoDialog
        {...ordering.dialog}
        proveedor={ordering.subject?.supplier}
        renglonesIniciales={ordering.subject?.lines}
        onCreado={noteOrder}
      />
    </>
  );
}

/**
 * Turns a line of the list into one of a new order, with the quantity as text again. The raw
 * suggestion decides the origin: 40 typed over a suggestion of 3 gives cantidad '40', sugerida 3
 * and origen 'sugerencia'. With a suggestion of 0, sugerida is null and origen is 'agregado', even
 * though the list itself proposed 1.
 */
const orderLineOf = (line: RenglonDeLaLista, { sku, suggestedQty }: RestockSuggestion): RenglonDelPedidoNuevo => ({
  productId: line.productId,
  nombre: line.name,
  sku,
  codigo: null,
  unidad: line.unit,
  costo: line.unitCost,
  cantidad: String(line.quantity),
  sugerida: suggestedQty > 0 ? suggestedQty : null,
  existencia: line.stock,
  origen: suggestedQty > 0 ? 'sugerencia' : 'agregado',
  nota: null,
});

/**
 * Shows one message at a time, the most pressing first: what blocks sharing, then the lost
 * connection, then how recent the data is.
 */
function FooterNote({ invalid }: { invalid: number }) {
  const { connected, lastSyncedAt } = useSyncStatus();
  const zone = useGymTimeZone();
  const syncedAt = leerMarcaDeTiempo(lastSyncedAt);
  if (invalid > 0)
    return `Corrige ${invalid === 1 ? 'la cantidad marcada' : `las ${invalid} cantidades marcadas`} para poder compartir.`;
  // Goes before the time of the last sync, which would otherwise make old data look current.
  if (!connected) return 'Sin conexión: lo vendido en otras cajas aparecerá al reconectar.';
  // Null means that there is no sync time to show, so the text speaks of sales in general.
  return syncedAt === null
    ? 'Las ventas sin subir se cuentan al sincronizar.'
    : `Datos sincronizados a las ${timeOfDayInZone(syncedAt, zone)}.`;
}

interface ProductAdderProps {
  items: readonly RestockSuggestion[];
  selection: SeleccionDeLaLista;
  /**
   * True while there is no projection, since there would be nothing to search.
   */
  disabled: boolean;
  /**
   * The parent answers by ticking the product with its suggested quantity, which is at least 1.
   */
  onAdd: (item: RestockSuggestion) => void;
}

/**
 * Cuts the results without saying so; a longer search brings up the rest.
 */
const MAX_FOUND = 8;

/** Finds the products that don't have to be bought yet. */
function ProductAdder({ items, selection, disabled, onAdd }: ProductAdderProps) {
  const field = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState('');
  // Looks just among products that the groups leave out: enough stock and no entry. The cut comes
  // after both filters, so the 8 places go to real matches. A search of spaces finds nothing and
  // hides the results.
  const found = search.trim()
    ? items
        .filter(({ id, level }) => level === 'ok' && !selection.has(id))
        .filter(({ name, sku }) => matchesSearch([name, sku], search))
        .slice(0, MAX_FOUND)
    : [];
  return (
    <div className="flex flex-col gap-1">
      <Input
        ref={field}
        type="search"
        aria-label="Agregar otro producto"
        placeholder="Agregar otro producto (nombre o SKU)"
        disabled={disabled}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {search.trim() && (
        <ul aria-label="Productos para agregar" className="flex flex-col rounded-control border border-line p-1">
          {found.map((item) => (
            <li key={item.id}>
              <button
                type="button"
                onClick={() => {
                  // The product gets an entry, so it moves from these results to its supplier's
                  // group.
                  onAdd(item);
                  // Empties the results, and the pressed button leaves the page with them. Focus
                  // has to be put back by hand, so that the next product can be typed at once.
                  setSearch('');
                  // What was pressed goes away with the results.
                  field.current?.focus();
                }}
                className="flex w-full items-center gap-2 rounded-sm px-2 py-1 text-left hover:bg-hovered"
              >
                <span className="min-w-0 flex-1 truncate">{item.name}</span>
                <span className="text-sm text-secondary">Quedan {Math.max(0, item.stock)}</span>
                <Plus aria-hidden className="size-4 text-secondary" />
              </button>
            </li>
          ))}
          {found.length === 0 && (
            <li className="px-2 py-1 text-sm text-secondary">Sin coincidencias entre los productos al día.</li>
          )}
        </ul>
      )}
    </div>
  );
}
