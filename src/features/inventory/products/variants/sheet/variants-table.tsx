/** The section "Variantes": codes, price and stock of each variant. */
import { ArrowDown, ArrowUp, ExternalLink, Plus, Trash2, Unlink, X } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, memo, type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { goOnAfterScan } from '@/common/ui/hooks/use-enter-goes-on';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { isLongAsCode } from '@/common/ui/key-burst';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { Product } from '@main/powersync/tables/row-types';
import { AmountInput } from '../../public/amount-input';
import { CeldaDeTexto } from '../../public/table-cell-input';
import { LARGO_MAXIMO_DE_VARIANTE, limpiarEspacios, skuDeVariante } from '../../public/variant-names';
import {
  type CampoDeFila,
  type ErroresDeFila,
  significaAlgo,
  skuEfectivo,
  type ValidacionDeLaHoja,
} from './sheet-rows';
import type { FilaDeLaHoja } from './sheet-values';
import type { FilasDeLaHoja } from './use-sheet-rows';

const LONGEST_SKU_BASE = 30;

/** Pixels: the columns beside the SKU, and a capital letter in its cell. */
const OTHER_COLUMNS = 516;
/**
 * Together with the padding this turns a number of characters into a column width. The longest SKU
 * sets it: 12 characters give 12 × 9 + 22 = 130 pixels, and the table is then at least 516 + 130 =
 * 646 wide. Up to 8 characters the width stays at 94.
 */
const LETTER = 9;
const CELL_PADDING = 22;

/**
 * Each row has exactly one such input, so the nth match belongs to the nth row. `goOn` relies on
 * this to look up the row of a field; a second input inside a `data-codes` cell would shift the
 * count.
 */
const CODE_CELL = '[data-codes] input';

/** A code that is cut can't be compared with the one on the package. */
const skuWidthOf = ({ rows, skuBase }: FilasDeLaHoja): number =>
  Math.max(8, ...rows.map((row) => skuEfectivo(row, skuBase).length)) * LETTER + CELL_PADDING;

/** How texts name a variant: by what tells the gym's variants apart. */
export interface AxisWords {
  /** "Sabor", for headings. */
  title: string;
  /** "sabor" */
  word: string;
}

/**
 * "Sabor" gives the title "Sabor" and the word "sabor". A blank name gives "Variante" and
 * "variante", so labels never end up without a noun.
 */
export const axisWordsOf = (optionName: string): AxisWords => {
  const title = limpiarEspacios(optionName) || 'Variante';
  return { title, word: title.toLowerCase() };
};

/**
 * `place` counts from 0, hence the + 1: the third row, still unnamed, is called "sabor 3".
 */
export const rowLabelOf = ({ variantName }: FilaDeLaHoja, place: number, { word }: AxisWords): string =>
  limpiarEspacios(variantName) || `${word} ${place + 1}`;

export type VariantAction = 'open' | 'leave' | 'delete';

interface TablaDeVariantesProps {
  sheet: FilasDeLaHoja;
  validation: ValidacionDeLaHoja;
  axis: AxisWords;
  /** "3 sabores" */
  countText: string;
  /** By product id; none for a new product. */
  stored: ReadonlyMap<string, Product>;
  /**
   * Decides whether adding a row asks for the permission to create products, and whether the hint
   * about each variant's own page is shown.
   */
  isNew: boolean;
  /** Of the product whose row stands out. */
  focusedId: string | null | undefined;
  /**
   * Used twice: for the price field of each row, and as the filter for the shared price, so a
   * locked row is not filled from above either.
   */
  isPriceEditable: (row: FilaDeLaHoja) => boolean;
  canOpen: boolean;
  /**
   * Blocks opening a variant from its menu, with a label that asks to save first.
   */
  hasUnsavedChanges: boolean;
  onAction: (action: VariantAction, product: Product) => void;
}

/**
 * Holds no values of its own: what is typed goes to `sheet` and comes back as new rows, with the
 * validation worked out by the form. Each row gets its own errors by `clave` and its stored
 * product by id. Keys pressed in any field bubble up to one handler, `goOn`, which finds its way
 * through the DOM by the `data-codes` attribute and the input mode of the price, so those
 * attributes are part of the behaviour.
 */
export function TablaDeVariantes(props: TablaDeVariantesProps) {
  const { sheet, validation, axis, countText, stored, isNew, focusedId, isPriceEditable } = props;
  // `useSheetRows` builds new functions on each render. Passed on directly, they would differ
  // every time and no row could skip rendering, so the wrappers keep one identity.
  const actions = {
    change: useStableCallback(sheet.change),
    move: useStableCallback(sheet.move),
    remove: useStableCallback(sheet.remove),
    onAction: useStableCallback(props.onAction),
  };
  // Shows what an empty SKU would become, using what was typed where there is something: the SKU
  // base and the name of the first row. The fixed texts stand in for either one that is blank, and
  // for a sheet without rows.
  const example = skuDeVariante(
    sheet.skuBase.trim() || '0006',
    limpiarEspacios(sheet.rows[0]?.variantName ?? '') || 'Mango',
  );
  // Worked out over all rows, because the table has a fixed layout and this header cell sets the
  // width of the whole column.
  const skuWidth = skuWidthOf(sheet);
  const body = useRef<HTMLTableSectionElement>(null);

  /** The new row takes the focus, so that its name can be typed at once. */
  function add() {
    // Renders at once, so that the new row is in the document when the next line looks for it.
    // With an ordinary update the last child would still be the former last row. The first input
    // of a row is its name, as the arrows before it are buttons.
    flushSync(sheet.add);
    body.current?.lastElementChild?.querySelector('input')?.focus();
  }

  /**
   * Enter goes to the next cell: a scanner ends every code with it, and a half-filled table must not be saved. From a code
   * it goes to that of the next variant, because people scan one package after the other: to one without a code, if there is
   * any. After the last it goes to the price, which takes no code.
   */
  function goOn(event: KeyboardEvent<HTMLElement>) {
    const { target: cell, key } = event;
    // Key presses on the buttons of a row bubble up to here too and must keep their usual effect.
    if (!(cell instanceof HTMLInputElement)) return;
    goOnAfterScan(event);
    // Only an Enter in a barcode field with a value long enough for a code goes further. A short
    // or empty value gets the general treatment of the line above and nothing else.
    if (key !== 'Enter' || !cell.matches(CODE_CELL) || !isLongAsCode(cell.value.trim())) return;
    const codes = [...body.current!.querySelectorAll<HTMLInputElement>(CODE_CELL)];
    const at = codes.indexOf(cell);
    // Rows without a name are passed over, since nobody can tell which package belongs to them.
    // After a scan on Mango, with Fresa already coded and Limón not, this holds the fields of
    // both, and the focus goes to Limón. If Limón had a code too, it would go to Fresa, the
    // nearest one.
    const next = codes.filter((_, place) => place > at && sheet.rows[place]!.variantName.trim() !== '');
    // The price is the one field of a row with the decimal input mode; giving that mode to a field
    // before it would send the focus there.
    const price = cell.closest('tr')?.querySelector<HTMLInputElement>('[inputmode=decimal]');
    (next.find(({ value }) => value.trim() === '') ?? next[0] ?? price)?.focus();
  }
  // Built once and placed below either way: bare for a new product, and behind the permission to
  // create products for a stored one.
  const addition = (
    <Button variant="neutral" text size="small" icon={<Plus aria-hidden />} onClick={add}>
      Agregar {axis.word}
    </Button>
  );
  return (
    <div className="flex flex-col gap-2">
      <p>
        <b className="font-semibold">{countText}</b> · cada una con su código y su stock
      </p>
      {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- only catches the keys of the fields inside */}
      <div onKeyDown={goOn} className="flex flex-col gap-2">
        <div className="grid grid-cols-2 gap-4 sm:grid-cols-[10rem_10rem]">
          <Field label="Mismo precio">
            <AmountInput
              aria-label="Mismo precio para todas"
              value={sheet.price}
              onChange={({ target }) => sheet.setPrice(target.value, props.isPriceEditable)}
            />
          </Field>
          <Field label="SKU base">
            <Input
              aria-label="SKU base"
              placeholder="0006"
              autoComplete="off"
              maxLength={LONGEST_SKU_BASE}
              value={sheet.skuBase}
              onChange={({ target }) => sheet.setSkuBase(target.value)}
            />
          </Field>
        </div>
        <p className="-mt-4 text-xs text-secondary">
          «Mismo precio» se pone en los renglones sin precio propio; el que escribas en uno se respeta. «SKU base» arma
          el SKU de los que dejes vacío ({example}); el que escribas se queda tal cual. Con las flechas ordenas cómo
          salen en la caja.
        </p>
        <Table className="table-fixed" style={{ minWidth: OTHER_COLUMNS + skuWidth }}>
          <TableHeader>
            <tr>
              <TableHead className="w-13">
                <span className="sr-only">Orden</span>
              </TableHead>
              <TableHead>{axis.title}</TableHead>
              <TableHead className="w-33">Código de barras</TableHead>
              <TableHead style={{ width: skuWidth }}>SKU</TableHead>
              <TableHead className="w-20 text-right">Precio</TableHead>
              <TableHead className="w-13 text-right">Stock</TableHead>
              <TableHead className="w-12 text-right">Mín.</TableHead>
              <TableHead pinned className="w-10">
                <span className="sr-only">Acciones</span>
              </TableHead>
            </tr>
          </TableHeader>
          <TableBody ref={body}>
            {sheet.rows.map((row, place) => (
              <FilaDeVariante
                key={row.clave}
                {...actions}
                row={row}
                place={place}
                isLast={place === sheet.rows.length - 1}
                axis={axis}
                skuBase={sheet.skuBase}
                errors={significaAlgo(row) ? validation.porFila.get(row.clave) : undefined}
                product={row.productId === null ? undefined : stored.get(row.productId)}
                isFocused={row.productId !== null && row.productId === focusedId}
                canPrice={isPriceEditable(row)}
                canOpen={props.canOpen}
                hasUnsavedChanges={props.hasUnsavedChanges}
              />
            ))}
          </TableBody>
        </Table>
      </div>
      <div>
        {isNew ? addition : <PermissionGuard access="resources.inventory.products.create">{addition}</PermissionGuard>}
      </div>
      <p className="text-xs text-secondary">
        Categoría, IVA, unidad y proveedor son del producto: se guardan en todos.
        {!isNew && ' La foto, los lotes y el stock de cada uno, en su ficha (⋯).'}
      </p>
    </div>
  );
}

/**
 * `className` is taken out before the rest is spread, so a caller's classes are merged with the
 * common ones instead of replacing them.
 */
const Cell = ({ className, ...rest }: ComponentProps<typeof TableCell>) => (
  <TableCell
    className={mergeClassNames('px-0.5 align-top whitespace-normal first:pl-1 last:pr-1', className)}
    {...rest}
  />
);

/**
 * The row is compared prop by prop by identity, except for the errors. A prop built anew on each
 * render, such as an inline function or object, would make every row render again with each key.
 */
interface FilaDeVarianteProps extends Pick<
  TablaDeVariantesProps,
  'axis' | 'canOpen' | 'hasUnsavedChanges' | 'onAction'
> {
  change: FilasDeLaHoja['change'];
  move: FilasDeLaHoja['move'];
  remove: FilasDeLaHoja['remove'];
  row: FilaDeLaHoja;
  /**
   * Counts from 0, as `move` expects; labels add 1.
   */
  place: number;
  isLast: boolean;
  skuBase: string;
  /**
   * Undefined also for a row in which nothing meaningful has been typed, so an added row is not
   * shown in red straight away.
   */
  errors: ErroresDeFila | undefined;
  /** As it is stored; absent for a new variant. */
  product: Product | undefined;
  isFocused: boolean;
  canPrice: boolean;
}

/** Every key checks all rows anew, mostly with the same outcome. */
const isSameRow = ({ errors, ...before }: FilaDeVarianteProps, next: FilaDeVarianteProps) =>
  JSON.stringify(errors) === JSON.stringify(next.errors) &&
  Object.entries(before).every(([name, value]) => value === next[name as keyof FilaDeVarianteProps]);

/**
 * Editing a row replaces that row's object and leaves the others as they are, so with `isSameRow`
 * the others can skip rendering. Moving rows changes `place`, and a new SKU base reaches every
 * row, so those do render more than one.
 */
const FilaDeVariante = memo(function FilaDeVariante(props: FilaDeVarianteProps) {
  const { change, move, remove, row, place, isLast, axis, skuBase, errors, product, isFocused, canPrice } = props;
  const label = rowLabelOf(row, place, axis);

  // The caller's props are spread before `value` and `onChange`, so they can set the look and
  // limits of the field but never detach it from the row.
  const cell = (field: CampoDeFila, name: string, inputProps: ComponentProps<'input'> = {}): ReactNode => (
    <CeldaDeTexto
      label={name}
      error={errors?.[field]}
      inputProps={{
        ...inputProps,
        value: row[field],
        // The field's name becomes the key of the patch. For the price, `change` also decides anew
        // whether the row goes on following the shared one.
        onChange: ({ target }) => change(row.clave, { [field]: target.value }),
      }}
    />
  );
  // The price spreads this and then sets its own input mode; the order matters, as the later one
  // wins. `as const` keeps 'numeric' a literal, which the type of the attribute demands.
  const number = { inputMode: 'numeric', className: 'text-right tabular-nums' } as const;
  // The attribute is what the form searches for when it scrolls to the focused variant; renaming
  // it here breaks that without a type error.
  return (
    <TableRow data-variante={row.clave} data-state={isFocused ? 'selected' : undefined}>
      <Cell>
        <div className="flex h-8 items-center">
          <Arrow name={`Subir ${label}`} disabled={place === 0} onClick={() => move(place, -1)}>
            <ArrowUp aria-hidden />
          </Arrow>
          <Arrow name={`Bajar ${label}`} disabled={isLast} onClick={() => move(place, 1)}>
            <ArrowDown aria-hidden />
          </Arrow>
        </div>
      </Cell>
      <Cell data-no-codes>
        {cell('variantName', `${axis.title} ${place + 1}`, {
          placeholder: place === 0 ? 'Ej. Mango' : undefined,
          maxLength: LARGO_MAXIMO_DE_VARIANTE,
          className: 'font-medium',
        })}
      </Cell>
      <Cell data-codes>{cell('barcode', `Código de barras de ${label}`, { placeholder: 'Escanea o escribe' })}</Cell>
      <Cell>{cell('sku', `SKU de ${label}`, { placeholder: skuEfectivo({ ...row, sku: '' }, skuBase) || 'SKU' })}</Cell>
      <Cell>
        {cell('price', `Precio de ${label}`, {
          ...number,
          inputMode: 'decimal',
          placeholder: '0.00',
          readOnly: !canPrice,
          title: canPrice ? undefined : 'Cambiar el precio pide el permiso «Editar producto».',
        })}
      </Cell>
      <Cell className="text-right">
        {row.productId === null ? (
          cell('stock', `Stock inicial de ${label}`, number)
        ) : (
          <span title="Cámbialo con «Ajustar stock» desde la ficha del sabor" className="inline-block px-2 leading-8">
            {row.stock}
          </span>
        )}
      </Cell>
      <Cell>{cell('minStock', `Stock mínimo de ${label}`, number)}</Cell>
      <Cell pinned className="text-right">
        {row.productId === null ? (
          <Arrow name={`Quitar ${label}`} onClick={() => remove(row.clave)}>
            <X aria-hidden />
          </Arrow>
        ) : (
          product && <StoredVariantMenu {...props} product={product} />
        )}
      </Cell>
    </TableRow>
  );
}, isSameRow);

interface ArrowProps {
  /**
   * Serves as both the accessible name and the tooltip, as the button shows nothing but an icon.
   */
  name: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

/**
 * Also used for the button that removes a new row, which leaves out `disabled` and so can be
 * pressed at all times.
 */
const Arrow = ({ name, disabled, onClick, children }: ArrowProps) => (
  <Button
    variant="neutral"
    text
    size="small"
    aria-label={name}
    title={name}
    disabled={disabled}
    onClick={onClick}
    className="size-6 p-0 [&_svg]:size-3.5"
  >
    {children}
  </Button>
);

type MenuProps = Pick<TablaDeVariantesProps, 'axis' | 'canOpen' | 'hasUnsavedChanges' | 'onAction'>;

/**
 * Offered only when the stored product was found; a row whose id is not in `stored` shows no menu.
 * Removing a new row needs none of this, as nothing has been written for it.
 */
const StoredVariantMenu = (props: MenuProps & { product: Product }) => {
  const { axis, canOpen, hasUnsavedChanges, onAction, product } = props;
  // Without this permission the entry for deleting becomes `false` and is left out, while opening
  // a variant stays in the menu and is merely disabled.
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.inventory.products.delete' });
  return (
    <RowActionsMenu
      label={`Acciones de ${product.name}`}
      groups={[
        [
          {
            action: 'open',
            label: hasUnsavedChanges ? 'Ficha del sabor (guarda primero)' : 'Ficha del sabor: foto, lotes, stock',
            Icon: ExternalLink,
            isDisabled: !canOpen || hasUnsavedChanges,
          },
          { action: 'leave', label: 'Quitar de este producto', Icon: Unlink },
        ],
        [mayDelete && { action: 'delete', label: `Eliminar ${axis.word}`, Icon: Trash2, isDestructive: true }],
      ]}
      onAction={(action: VariantAction) => onAction(action, product)}
    />
  );
};
