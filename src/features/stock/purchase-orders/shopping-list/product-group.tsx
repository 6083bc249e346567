/** The products to buy from one supplier, and the way to order them. */
import { Check, Package, X } from 'lucide-react';
import { memo } from 'react';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import {
  COVERED_BY_ORDERS_TEXT,
  describeOnOrder,
  describeRestockReason,
  describeShelfLifeCap,
  RESTOCK_LEVEL_LABELS,
  RESTOCK_LEVEL_TONES,
} from '@/features/inventory/projections/public/projection-texts';
import { MAX_SUGGESTED_QTY, type RestockSuggestion } from '@/features/inventory/projections/public/restock';
import type { ChosenSupplier } from '../create/order-lines';
import { unidadParaWhatsApp } from '../records/whatsapp-order';
import type { RenglonDeLaLista } from './list-text';
import { NearView } from './near-view';
import {
  cantidadDeLaLista,
  cantidadSugerida,
  type Entrada,
  estadoDelGrupo,
  type GrupoDeLaLista,
  type SeleccionDeLaLista,
} from './selection';

/**
 * Each pair carries a whole entry, so whoever changes the tick must pass the quantity along, and
 * the other way round. Taking several pairs lets a group be ticked in one call.
 */
type SetEntries = (entries: readonly (readonly [id: string, entry: Entrada])[]) => void;

interface ProductGroupProps {
  group: GrupoDeLaLista;
  selection: SeleccionDeLaLista;
  /** The group's ticked products with a valid quantity. */
  lines: readonly RenglonDeLaLista[];
  /** Absent for a supplier who isn't active. */
  supplier: ChosenSupplier | undefined;
  /** The folios of what the supplier has still to bring. */
  openOrders: readonly string[];
  /** Absent for those who may not order. */
  onOrder: ((supplier: ChosenSupplier, lines: readonly RenglonDeLaLista[]) => void) | null;
  onSet: SetEntries;
  /**
   * Called just from rows of products with enough stock, which are in the list because the user
   * added them.
   */
  onRemove: (id: string) => void;
}

/** As many as fit on a screen. */
const FIRST_ROWS = 10;
/**
 * Stands in for a product without an entry. Its empty quantity is falsy, so ticking such a product
 * falls back to the suggested one.
 */
const UNTICKED: Entrada = { checked: false, qty: '' };

/**
 * Draws one group and holds no state: ticks and quantities come from the selection, and changes go
 * back through onSet and onRemove. The order button needs both permission and an active supplier,
 * so the group without a supplier has none.
 */
export function ProductGroup(props: ProductGroupProps) {
  const { group, selection, lines, supplier, openOrders, onOrder, onSet, onRemove } = props;
  // A null supplier stands for products without one and also for those whose supplier has a blank
  // name.
  const name = group.supplier?.name ?? 'Sin proveedor';
  // The state has three values: false with nothing ticked, true when all that can be ticked is,
  // and 'indeterminate' between. With three products, one of them covered and unticked, two ticks
  // out of marcables 2 give true.
  const { estado, marcados, marcables } = estadoDelGrupo(group.items, selection);
  const entryOf = (item: RestockSuggestion) => selection.get(item.id) ?? UNTICKED;

  const toggleAll = () => {
    // A partly ticked group gets fully ticked at the first press; it takes a second press to clear
    // it.
    const checked = estado !== true;
    // Ticking skips what open orders already cover, so that one press doesn't buy it twice.
    // Unticking takes every product, because a covered one may have been ticked by hand and would
    // otherwise stay behind.
    const changed = group.items.filter((item) => !checked || !item.coveredByOrders);
    // A typed quantity survives, and an empty one becomes the suggestion. The text '0' isn't
    // empty, so it stays and shows its error rather than being replaced unseen.
    onSet(changed.map((item) => [item.id, { checked, qty: entryOf(item).qty || cantidadSugerida(item) }]));
  };

  // Adds up valid lines, whatever their unit. A ticked product with a wrong quantity counts in
  // marcados but adds nothing here.
  const pieces = lines.reduce((sum, { quantity }) => sum + quantity, 0);
  const folios = openOrders.join(', ');
  return (
    <section aria-label={name} className="space-y-1">
      <header className="flex items-start gap-2.5">
        <span title={marcables === 0 ? 'Todo lo cubre lo que viene en camino' : undefined} className="mt-0.5 flex">
          <Checkbox
            aria-label={`Marcar todos: ${name}`}
            checked={estado}
            disabled={marcables === 0}
            onCheckedChange={toggleAll}
          />
        </span>
        <div className="min-w-0 flex-1">
          <h3 className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium">
            {name}
            {supplier && <Badge>{supplier.userId ? 'Con portal' : 'Sin portal'}</Badge>}
            {openOrders.length > 0 && (
              <Badge color="orange">
                {openOrders.length === 1 ? 'Pedido abierto' : 'Pedidos abiertos'} {folios}
              </Badge>
            )}
          </h3>
          <p className="text-sm text-secondary">
            {group.supplier
              ? `${marcados} de ${group.items.length} marcados · ${countOf(pieces, 'pieza', 'piezas')}`
              : 'Asígnales un proveedor en el producto para poder pedírselos.'}
          </p>
        </div>
        {onOrder && supplier && (
          <Button
            variant="neutral"
            size="small"
            outline={openOrders.length > 0}
            icon={<Package aria-hidden />}
            aria-label={`Crear pedido de ${name}`}
            disabledReason={orderRefusal(name, marcados, lines.length)}
            title={
              openOrders.length > 0
                ? `Ya tiene ${openOrders.length === 1 ? 'un pedido abierto' : 'pedidos abiertos'} (${folios}): revisa en Inventario → Pedidos si te conviene crear otro.`
                : undefined
            }
            onClick={() => onOrder(supplier, lines)}
          >
            Crear pedido
          </Button>
        )}
      </header>
      {group.items.map((item, at) => {
        // Taken apart into plain values because the row is memoized: a new entry object with the
        // same tick and quantity then doesn't redraw it.
        const { checked, qty } = entryOf(item);
        // Positions 0 to 9 are drawn at once and the rest wait as empty room until they come near
        // the view. The key is the product, so a row keeps its state when the order by urgency
        // changes.
        return (
          <NearView key={item.id} isDrawn={at < FIRST_ROWS}>
            <FilaDeLaLista item={item} checked={checked} qty={qty} onSet={onSet} onRemove={onRemove} />
          </NearView>
        );
      })}
    </section>
  );
}

/**
 * Compares the ticked products with those that became lines; the difference is the invalid
 * quantities. That check goes first: with 1 ticked and 0 valid, the other message would ask for a
 * tick that is already there. With 2 and 2 it returns null and the order can be made.
 */
function orderRefusal(name: string, ticked: number, valid: number): string | null {
  if (valid < ticked) return 'Corrige las cantidades marcadas primero.';
  return valid === 0 ? `Marca al menos un producto de ${name}.` : null;
}

interface FilaDeLaListaProps {
  item: RestockSuggestion;
  checked: boolean;
  qty: string;
  onSet: SetEntries;
  onRemove: (id: string) => void;
}

/**
 * The memo compares props by identity, so it helps only while onSet, onRemove and the item keep
 * theirs between renders. Typing in one row then leaves the others alone.
 */
const FilaDeLaLista = memo(function FilaDeLaLista({ item, checked, qty, onSet, onRemove }: FilaDeLaListaProps) {
  const { id, name, level, stock, minimumStock, coveredByOrders, cappedByShelfLife } = item;
  // A product at this level is listed only when it has an entry in the selection, which makes it
  // one that the user added. The rest are in the list because of their level, so they get no
  // remove button.
  const isAdded = level === 'ok';
  // Parts that don't apply become false or empty and are filtered out before joining. Stock can be
  // negative, and -2 is shown as 0.
  const left = [
    `Quedan ${Math.max(0, stock)}`,
    minimumStock > 0 && `mín. ${minimumStock}`,
    describeOnOrder(item),
  ].filter(Boolean);
  // The quantity stays as typed text, so a half-written number isn't rewritten under the user. An
  // unticked product that is covered shows a blank field although its entry keeps the quantity,
  // which returns when it is ticked. The error shows on ticked rows alone, since the others don't
  // reach the text.
  return (
    <div className="flex items-start gap-2 border-t border-line-faint py-1.5">
      <div className="min-w-0 flex-1">
        <LabeledCheckbox
          className="py-0"
          checked={checked}
          onCheckedChange={(next) => onSet([[id, { checked: next, qty: qty || cantidadSugerida(item) }]])}
          label={
            <>
              <span className="flex flex-wrap items-center gap-x-2 font-medium">
                {!isAdded && (
                  <Status tone={RESTOCK_LEVEL_TONES[level]} tinted={false}>
                    <span className="sr-only">{RESTOCK_LEVEL_LABELS[level]}</span>
                  </Status>
                )}
                {name}
                {isAdded && <Badge>Agregado</Badge>}
              </span>
              <span className="line-clamp-2 text-sm text-secondary">{describeRestockReason(item)}</span>
              {cappedByShelfLife && <span className="block text-xs text-warning">{describeShelfLifeCap(item)}</span>}
              <span className="block text-xs text-secondary">{left.join(' · ')}</span>
              {coveredByOrders && (
                <span className="flex items-center gap-1 text-xs text-success">
                  <Check aria-hidden className="size-3" /> {COVERED_BY_ORDERS_TEXT}
                </span>
              )}
            </>
          }
        />
      </div>
      <div className="w-24 shrink-0">
        <Input
          type="number"
          aria-label={`Cantidad de ${name}`}
          min={1}
          max={MAX_SUGGESTED_QTY}
          step={1}
          placeholder="—"
          disabled={!checked}
          value={!checked && coveredByOrders ? '' : qty}
          onChange={({ target }) => onSet([[id, { checked, qty: target.value }]])}
          error={checked && cantidadDeLaLista(qty) === null && 'Entero de 1 a 9999'}
          className="h-8 px-2 text-right tabular-nums"
        />
      </div>
      <span className="mt-1.5 w-10 shrink-0 truncate text-sm text-secondary">
        {unidadParaWhatsApp(item.unitAbbreviation)}
      </span>
      <span className="flex w-8 shrink-0">
        {isAdded && (
          <IconButton label={`Quitar ${name}`} title="Quitar" icon={<X aria-hidden />} onClick={() => onRemove(id)} />
        )}
      </span>
    </div>
  );
});
