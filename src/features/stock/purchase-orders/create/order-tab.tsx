/** The order as it stands, and everything that adds to it: a search in the whole catalogue, a sheet, a note, shipping. */
import { Upload } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { formatMoney } from '@/common/money/money-display';
import { LONGEST_MESSAGE } from '@/common/rules/orders/message-limits';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Label } from '@/common/ui/fields/label';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { AmountInput } from '@/features/inventory/products/public/amount-input';
import type { ProductoDelCatalogo } from '../records/order-rows';
import { RevisionDelExcel } from './import/spreadsheet-review';
import type { OrderImport } from './import/use-order-import';
import {
  type ChosenSupplier,
  coincideConBusqueda,
  notaDeProveedor,
  type RenglonDelPedidoNuevo,
  renglonDeProducto,
  unicoDeLaBusqueda,
} from './order-lines';
import { OrderLinesTable } from './order-lines-table';

/**
 * One shared array in place of a new [] on each draw; a new one would make OrderLinesTable build
 * its lookup of products again every time.
 */
const NONE: readonly never[] = [];
/**
 * Limits only the list on screen; Enter looks through the whole catalogue.
 */
const MAX_FOUND = 8;
interface ShippingProps {
  isOn: boolean;
  /**
   * As typed, so that an unfinished amount stays in the field.
   */
  text: string;
  /** Why the amount can't be used. */
  missing: string | null;
  /**
   * Carries just the part that changed, so the receiver has to merge it with what it holds.
   * Ticking the box sends hasShipping alone, and typing sends shippingText alone.
   */
  onChange: (change: { hasShipping?: boolean; shippingText?: string }) => void;
}

interface OrderTabProps {
  supplier: ChosenSupplier | null;
  lines: readonly RenglonDelPedidoNuevo[];
  /** Undefined while it can't be read. */
  catalogue: readonly ProductoDelCatalogo[] | undefined;
  /**
   * Reads a chosen sheet and holds the outcome in review until the user applies or discards it; no
   * other sheet can be chosen meanwhile.
   */
  sheet: OrderImport;
  note: string;
  onNote: (note: string) => void;
  /** Absent for those who may not see costs. */
  shipping: ShippingProps | null;
  /**
   * Called with a product that the order lacks; ProductAdder checks that first.
   */
  onAdd: (line: RenglonDelPedidoNuevo) => void;
  onQuantity: (productId: string, text: string) => void;
  onRemove: (productId: string) => void;
  scroller: RefObject<HTMLElement | null>;
}

/**
 * Holds only the search text itself; lines, note and shipping belong to the caller and change
 * through the callbacks. The search at the top narrows the lines on screen, while the one in
 * ProductAdder looks in the catalogue, and neither affects the other.
 */
export function OrderTab(props: OrderTabProps) {
  // The empty default serves the parts that just need a list. The import button and ProductAdder
  // get props.catalogue instead, because they must tell a catalogue that can't be read from one
  // without products: the first disables them, the second doesn't.
  const { supplier, lines, catalogue = NONE, sheet, note, shipping } = props;
  const [search, setSearch] = useState('');
  // Takes the first file and ignores a choice without files. The promise isn't awaited here;
  // progress shows through sheet.isReading.
  const chooser = useFileChooser({ accept: '.xlsx,.xls,.csv', onFiles: ([file]) => file && void sheet.read(file) });
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-2">
        <Input
          type="search"
          aria-label="Buscar en el pedido"
          placeholder="Buscar en el pedido"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        <Button
          variant="neutral"
          size="small"
          icon={<Upload aria-hidden />}
          isLoading={sheet.isReading}
          disabled={sheet.review !== null || !props.catalogue}
          disabledReason={!supplier && 'Elige primero el proveedor'}
          onClick={chooser.open}
        >
          Importar de Excel
        </Button>
        {chooser.input}
      </div>
      {sheet.review && (
        <RevisionDelExcel {...sheet.review} catalogo={catalogue} onAplicar={sheet.apply} onCancelar={sheet.discard} />
      )}
      {lines.length === 0 ? (
        <p className="py-6 text-center text-sm text-balance text-secondary">
          {supplier
            ? 'Aún no hay productos. Márcalos en «Catálogo del proveedor», agrégalos abajo o importa un Excel con Cantidad y Producto.'
            : 'Elige el proveedor para empezar.'}
        </p>
      ) : (
        <OrderLinesTable
          lines={lines}
          search={search}
          catalogue={catalogue}
          supplier={supplier}
          scroller={props.scroller}
          onQuantity={props.onQuantity}
          onRemove={props.onRemove}
        />
      )}
      <ProductAdder supplier={supplier} lines={lines} catalogue={props.catalogue} onAdd={props.onAdd} />
      <Field label="Nota para el proveedor" optional>
        <Input
          maxLength={LONGEST_MESSAGE}
          placeholder="Lo necesitamos para la promo del fin de semana"
          value={note}
          onChange={({ target }) => props.onNote(target.value)}
        />
      </Field>
      {shipping && <Shipping {...shipping} />}
    </div>
  );
}

type ProductAdderProps = Pick<OrderTabProps, 'supplier' | 'lines' | 'catalogue' | 'onAdd'>;

/**
 * Two ways lead to add: the button beside a result, and Enter in the field. Both end in the same
 * check for duplicates, so a product can't get a second line from here.
 */
function ProductAdder({ supplier, lines, catalogue, onAdd }: ProductAdderProps) {
  const frame = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState('');
  // Each added line pushes the search down, and what it finds lies below it.
  useEffect(() => {
    // Only while the user is in this field; otherwise a line added or removed elsewhere would pull
    // the page down here. With "nearest", nothing moves when the frame is already in view.
    if (document.activeElement === field.current) frame.current?.scrollIntoView({ block: 'nearest' });
  }, [search, lines.length]);
  // A blank search finds nothing, so the list isn't filled with the first 8 products. If 12 match,
  // the first 8 in catalogue order are shown and the user has to type more to reach the others.
  const found = useMemo(
    () => catalogue?.filter((product) => coincideConBusqueda(product, search)).slice(0, MAX_FOUND) ?? [],
    [catalogue, search],
  );
  const label = 'Busca en el catálogo por nombre, SKU o código';

  function add(product: ProductoDelCatalogo) {
    // Reached through Enter, as the list shows "En el pedido" instead of a button for such a
    // product. Neither the quantity nor the search text changes, so scanning the same code twice
    // doesn't order two pieces.
    if (lines.some(({ productId }) => productId === product.id))
      toast.info(`${product.name} ya está en el pedido: cambia su cantidad.`);
    else {
      // Starts with one piece and no suggestion. Without a note of its own, the line gets one from
      // the product and the chosen supplier.
      onAdd(renglonDeProducto(product, supplier, 1, 'agregado'));
      // Leaves the field blank for the next product; otherwise the next scanned code would be
      // appended to this text.
      setSearch('');
      // What was pressed goes away with the results.
      field.current?.focus();
    }
  }

  /** Also of a barcode scanner, which ends each code with it. */
  function addOnEnter(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== 'Enter') return;
    // Enter in an input would otherwise submit a form around it.
    event.preventDefault();
    // An exact SKU or barcode wins over partial matches: with the barcodes "750-1" and "750-1031",
    // the query "750-1" matches both and yields the first. Without an exact one, the query must
    // match a single product.
    const product = unicoDeLaBusqueda(catalogue ?? [], event.currentTarget.value);
    // With no match or several, nothing is added and the text stays, so the user can refine it or
    // press a button in the list.
    if (product) add(product);
  }

  // The results need a supplier, a readable catalogue and a search that isn't blank. Whether a
  // product is in the order is worked out from the lines on each draw, so removing its line brings
  // the button back.
  return (
    <div ref={frame} className="flex flex-col gap-1">
      <Label>
        Agregar otro producto <span className="font-normal text-secondary">· aunque no venga en la sugerencia</span>
      </Label>
      <Input
        ref={field}
        type="search"
        aria-label={label}
        placeholder={supplier ? label : 'Elige primero el proveedor'}
        disabled={!supplier || !catalogue}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        onKeyDown={addOnEnter}
      />
      {supplier && catalogue && search.trim() !== '' && (
        <ul className="flex flex-col rounded-control border border-line">
          {found.map((product) => (
            <li key={product.id} className="flex items-center gap-3 border-line-faint px-3 py-1.5 not-last:border-b">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{product.name}</p>
                <p className="truncate text-xs text-secondary">
                  {notaDeProveedor(product, supplier)} ·{' '}
                  {product.cost === null ? 'sin costo' : formatMoney(product.cost)}
                </p>
              </div>
              {lines.some(({ productId }) => productId === product.id) ? (
                <span className="text-sm text-secondary">En el pedido</span>
              ) : (
                <Button
                  variant="neutral"
                  size="small"
                  aria-label={`Agregar ${product.name} al pedido`}
                  onClick={() => add(product)}
                >
                  Agregar
                </Button>
              )}
            </li>
          ))}
          {found.length === 0 && <li className="px-3 py-2 text-sm text-secondary">Nada en el catálogo coincide.</li>}
        </ul>
      )}
    </div>
  );
}

/**
 * The amount field exists only while the box is ticked, so it takes the focus each time it
 * appears. The reason the amount can't be used is held back while the field is blank, so ticking
 * the box doesn't greet the user with an error; an amount that is typed but unusable shows it at
 * once.
 */
const Shipping = ({ isOn, text, missing, onChange }: ShippingProps) => (
  <div className="flex flex-col gap-1">
    <LabeledCheckbox
      label="Agregar costo de envío"
      checked={isOn}
      onCheckedChange={(hasShipping) => onChange({ hasShipping })}
    />
    {isOn && (
      <Field
        label="Costo de envío"
        mark="required"
        hint="Lo cobra el proveedor aparte de los productos: se suma al total y queda por pagar hasta que lo pagues."
        error={text.trim() !== '' && missing}
      >
        <div className="w-40">
          <AmountInput
            autoFocus
            placeholder="50.00"
            value={text}
            onChange={({ target }) => onChange({ shippingText: target.value })}
          />
        </div>
      </Field>
    )}
  </div>
);
