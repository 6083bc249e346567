/** Corrects one row of a product file, and says while the user types what the review will make of it. */
import { CircleX, TriangleAlert } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, startTransition, useEffect, useId, useMemo, useState } from 'react';
import { type Control, useController } from 'react-hook-form';
import { z } from 'zod';
import { calendarDay } from '@/common/days/calendar-days';
import { taxRateText } from '@/common/rules/sales/tax-regime';
import { normalizarFechaDeCelda } from '@/common/spreadsheets/cell-dates';
import { leerSiNo, leerTasa } from '@/common/spreadsheets/cell-values';
import { compareSpanish } from '@/common/text/collation';
import { normalizarIdentidad } from '@/common/text/identity';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { withWrittenDay } from '@/features/imports/batches/public/written-day';
import { type ContextoDeCatalogo, indexarCatalogo } from '../checks/catalogue';
import type { DatosDeFila, FilaDeProducto } from '../checks/product-rows';
import { aplicarEdicion, revisarFilas } from '../checks/review-pass';
import type { ClaveDeColumna } from '../template/column-keys';
import { MiniaturaDeImagen } from './picture-thumbnail';
import { InsigniaDeEstado } from './row-states';

interface EditorDeFilaProps {
  /** Null while the editor is closed. */
  fila: FilaDeProducto | null;
  /**
   * All rows of the file, the edited one included, since the live review compares it with the
   * others.
   */
  filas: readonly FilaDeProducto[];
  /**
   * Compared by identity: a new object makes the open editor review the file again.
   */
  contexto: ContextoDeCatalogo;
  onOpenChange: (abierto: boolean) => void;
  /**
   * `datos` is the full set of cells, with the typed ones laid over those the row has now.
   */
  onGuardar: (id: string, datos: DatosDeFila) => void;
}

/**
 * What an open dialog needs. Here the row can no longer be null.
 */
type Shown = Pick<EditorDeFilaProps, 'filas' | 'contexto'> & { fila: FilaDeProducto };

/** While it fades out, it shows what it last had. */
export function EditorDeFila({ fila, filas, contexto, ...events }: EditorDeFilaProps) {
  // A copy of the last props, kept because `fila` is already null while the dialog closes.
  // `openings` counts how often the editor was opened and serves as the key below.
  const [last, setLast] = useState<{ shown: Shown | null; isOpen: boolean; openings: number }>({
    shown: null,
    isOpen: false,
    openings: 0,
  });
  const { shown, isOpen, openings } = last;
  // State is set during render, so React renders again before it shows an outdated row. The
  // comparison has to turn false after the update, or this would loop. If the row, the list or the
  // catalogue changes while the editor is open, `shown` is replaced but `openings` stays, and the
  // typed text survives.
  if (fila && !(isOpen && shown?.fila === fila && shown.filas === filas && shown.contexto === contexto))
    setLast({ shown: { fila, filas, contexto }, isOpen: true, openings: isOpen ? openings : openings + 1 });
  else if (!fila && isOpen) setLast({ ...last, isOpen: false });
  // A new key mounts a fresh dialog, whose form then starts from the new row. Opening row 4 and
  // afterwards row 3 gives keys 1 and 2; without that, row 3 would open with the cells typed for
  // row 4. Before the first opening nothing is rendered.
  return shown && <RowDialog key={openings} open={isOpen} {...shown} {...events} />;
}

/**
 * Without a check function `z.custom` accepts every value, so the schema blocks no save. Errors
 * come from the review alone, and a row that still has some can be saved.
 */
const CELLS = z.custom<DatosDeFila>();

/**
 * The form holds the cells as text. A copy of them, `edited`, feeds a review of the whole file
 * with this row replaced, and the badge, the hints, the field errors and the problem list all read
 * the result, `live`. Nothing reaches the page's rows until `onGuardar`.
 */
function RowDialog({
  open,
  fila,
  filas,
  contexto,
  onOpenChange,
  onGuardar,
}: Shown & { open: boolean } & Pick<EditorDeFilaProps, 'onOpenChange' | 'onGuardar'>) {
  // Frozen at mount, because `fila` may be replaced while the dialog is open. What counts as typed
  // must be measured against the values the form started with.
  const [initial] = useState(fila.datos);
  const form = useZodForm(CELLS, initial);
  const { control } = form;
  /** Only what was typed: meanwhile the review may have given the row another SKU. */
  const cellsWith = (values: DatosDeFila): DatosDeFila => {
    const keys = Object.keys(initial) as ClaveDeColumna[];
    // Say the row opened with an empty SKU and has since received PROD-0001: if only the price was
    // typed, PROD-0001 stays. A cell that was changed and then put back counts as untouched and
    // also takes the row's present value.
    const changed = keys.filter((key) => values[key] !== initial[key]).map((key) => [key, values[key]]);
    return { ...fila.datos, ...Object.fromEntries(changed) };
  };
  // Only the field itself follows each key at once.
  const [edited, setEdited] = useState(initial);
  const { subscribe } = form;
  // `subscribe` returns its own unsubscribe function, which the effect hands on as its cleanup.
  useEffect(
    () =>
      subscribe({
        formState: { values: true },
        // The copy gives the state a new identity, so React does not skip the update if the form
        // passes the same object again. As a transition, the review of a long file can be
        // interrupted by the next key.
        callback: ({ values }) => startTransition(() => setEdited({ ...values })),
      }),
    [subscribe],
  );
  // The edited row takes its own place in the list before the review, so it is compared with the
  // other rows and not with its former self.
  const live = useMemo(() => {
    const row = aplicarEdicion(fila, cellsWith(edited));
    const review = revisarFilas(
      filas.map((other) => (other.id === fila.id ? row : other)),
      indexarCatalogo(contexto),
    );
    // If the list does not hold this row, the edited row is shown without a verdict from this
    // pass.
    return review.find(({ id }) => id === fila.id) ?? row;
    // oxlint-disable-next-line react/exhaustive-deps -- `cellsWith` depends on the row alone
  }, [edited, fila, filas, contexto]);

  const { interpretada } = live;
  // Takes the first error of a column. Warnings are left out: they appear in the problem list but
  // do not mark the field.
  const errorOf = (campo: ClaveDeColumna) =>
    live.problemas.find((problema) => problema.campo === campo && problema.nivel === 'error')?.mensaje;
  // Kept apart from `shared` because its message is extended with the text that the cell holds,
  // which the date field cannot show.
  const expiryError = errorOf('caducidad');
  // The type parameter keeps each column's literal name, so that the form can type the value of
  // its field.
  const shared = <Key extends ClaveDeColumna>(name: Key) => ({ control, name, error: errorOf(name) });

  // Saving uses the values that the form submits and not `edited`, which may still lag behind the
  // last key.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title={
        <span className="flex items-center gap-2">
          Fila {fila.fila} <InsigniaDeEstado estado={live.estado} />
        </span>
      }
      description="Corrige lo que haga falta. Tu archivo no cambia: esto sólo afecta a esta importación."
      submitLabel="Guardar cambios"
      onSubmit={(values) => onGuardar(fila.id, cellsWith(values))}
    >
      <ProblemList fila={live} />
      <div className="col-span-full grid gap-x-4 sm:grid-cols-[2fr_1fr_1fr]">
        <FormField {...shared('nombre')} label="Nombre *">
          {(field) => <Input {...field} data-no-codes />}
        </FormField>
        <FormField {...shared('variante')} label="Variante" optional>
          {(field) => <Input {...field} placeholder="Mango, 1.5 L…" />}
        </FormField>
        <FormField {...shared('tipoVariante')} label="Tipo de variante" optional>
          {(field) => <Input {...field} placeholder="Sabor, Tamaño…" />}
        </FormField>
      </div>
      <FormField
        {...shared('sku')}
        label="SKU"
        optional
        hint={live.skuGenerado && `Generado: ${live.datos.sku}. Escribe el tuyo si lo tienes.`}
      >
        {(field) => <Input {...field} placeholder="Vacío: se genera" />}
      </FormField>
      <FormField {...shared('codigo')} label="Código de barras" optional>
        {(field) => <Input {...field} data-codes placeholder="Puedes registrarlo después" />}
      </FormField>
      <FormField
        {...shared('categoria')}
        label="Categoría *"
        hint={interpretada?.categoriaNueva && 'No existe: se creará al importar.'}
      >
        {(field) => <SuggestingInput {...field} suggestions={contexto.categorias} />}
      </FormField>
      <FormField {...shared('proveedor')} label="Proveedor" optional>
        {(field) => <SuggestingInput {...field} suggestions={contexto.proveedores} />}
      </FormField>
      <FormField
        {...shared('precio')}
        label="Precio de venta (con IVA) *"
        hint={interpretada && `Sin impuesto: $${interpretada.precioSinImpuesto.toFixed(2)}`}
      >
        {(field) => <Input {...field} inputMode="decimal" />}
      </FormField>
      <FormField {...shared('costo')} label="Costo" optional>
        {(field) => <Input {...field} inputMode="decimal" />}
      </FormField>
      <FormField {...shared('iva')} label="IVA">
        {({ value, onChange, ...field }) => (
          <TaxSelect {...field} cell={value} onCell={onChange} branchRate={contexto.tasaSucursal} />
        )}
      </FormField>
      <FormField {...shared('unidad')} label="Unidad">
        {({ value, onChange, ...field }) => (
          <UnitSelect {...field} cell={value} onCell={onChange} contexto={contexto} />
        )}
      </FormField>
      <FormField {...shared('stock')} label="Stock inicial" optional>
        {(field) => <Input {...field} inputMode="numeric" />}
      </FormField>
      <FormField {...shared('stockMinimo')} label="Stock mínimo" optional>
        {(field) => <Input {...field} inputMode="numeric" />}
      </FormField>
      <FormField
        {...shared('caducidad')}
        error={expiryError && withWrittenDay(expiryError, live.datos.caducidad)}
        label="Caducidad del lote inicial"
        optional
      >
        {(field) => {
          // A date input accepts only a full day as YYYY-MM-DD. The cell is normalised first, and
          // whatever is still no calendar day becomes an empty field, while the cell keeps its
          // text.
          const day = calendarDay(normalizarFechaDeCelda(field.value)) ?? '';
          // The field shows "marzo 2027" as empty, and reports nothing when that is deleted.
          const clear = ({ key }: KeyboardEvent) => {
            // When a day is shown, the keys are left to the date input, which reports its own
            // changes.
            if (day === '' && (key === 'Delete' || key === 'Backspace')) field.onChange('');
          };
          return <Input {...field} type="date" value={day} onKeyDown={clear} />;
        }}
      </FormField>
      <FormField {...shared('diasConsumo')} label="Días para consumirlo" optional>
        {(field) => <Input {...field} inputMode="numeric" />}
      </FormField>
      <DiscountsField control={control} error={errorOf('descuentos')} />
      <FormField control={control} name="descripcion" label="Descripción" optional className="col-span-full">
        {(field) => <Textarea {...field} rows={2} />}
      </FormField>
      <div className="col-span-full flex gap-4">
        <FormField {...shared('imagen')} label="Imagen (link)" optional className="flex-1">
          {(field) => (
            <Input {...field} placeholder="https://… (clic derecho sobre la foto → Copiar dirección de imagen)" />
          )}
        </FormField>
        <MiniaturaDeImagen link={interpretada?.imagen ?? null} tamano="grande" />
      </div>
    </FormDialog>
  );
}

function DiscountsField({ control, error }: { control: Control<DatosDeFila>; error: string | undefined }) {
  const { field } = useController({ control, name: 'descuentos' });
  // A cell that cannot be read shows as ticked, next to its error. The first click then writes
  // «No» over the unreadable text; ticking again writes «Sí». The cell stays text, like the others
  // of the row.
  const answer = leerSiNo(field.value, true);
  return (
    <LabeledCheckbox
      label="Participa en descuentos"
      checked={!answer.ok || answer.valor}
      onCheckedChange={(checked) => field.onChange(checked ? 'Sí' : 'No')}
      error={error}
      className="mb-2"
    />
  );
}

/**
 * Receives the reviewed row, so the list changes while the user types. Column and code together
 * form the React key, which relies on a row not having the same problem twice in one column.
 */
function ProblemList({ fila: { problemas } }: { fila: FilaDeProducto }) {
  if (problemas.length === 0) return null;
  // Split in two so that errors come first, whatever order the review found them in.
  const errors = problemas.filter(({ nivel }) => nivel === 'error');
  const warnings = problemas.filter(({ nivel }) => nivel === 'advertencia');
  return (
    <ul
      aria-label="Problemas de la fila"
      className="col-span-full mb-2 flex flex-col gap-1 rounded-control border border-line bg-recessed px-3 py-2 text-sm"
    >
      {[...errors, ...warnings].map(({ campo, codigo, mensaje, nivel }) => (
        <li
          key={`${campo} ${codigo}`}
          className={`flex items-start gap-1.5 [&_svg]:mt-0.5 [&_svg]:size-3.5 [&_svg]:shrink-0 ${nivel === 'error' ? 'text-danger' : 'text-warning'}`}
        >
          {nivel === 'error' ? <CircleX aria-hidden /> : <TriangleAlert aria-hidden />}
          {mensaje}
        </li>
      ))}
    </ul>
  );
}

/**
 * Only a name is required, which lets categories and suppliers share the component.
 */
interface SuggestingInputProps extends ComponentProps<typeof Input> {
  suggestions: readonly { nombre: string }[];
}

/**
 * The list suggests without restricting: any other text is kept in the cell, which is how a new
 * category can be entered.
 */
function SuggestingInput({ suggestions, ...rest }: SuggestingInputProps) {
  // The dialog holds two of these inputs, and each has to point to its own list.
  const list = useId();
  // The names serve as React keys, so repeated ones are dropped. The sort works on a copy and
  // leaves the catalogue's order alone.
  const names = useMemo(
    () => [...new Set(suggestions.map(({ nombre }) => nombre))].toSorted(compareSpanish),
    [suggestions],
  );
  return (
    <>
      <Input {...rest} list={list} autoComplete="off" />
      <datalist id={list}>
        {names.map((name) => (
          <option key={name}>{name}</option>
        ))}
      </datalist>
    </>
  );
}

/** Of the option for an empty cell. No cell holds it, because cells are trimmed. */
const WHEN_EMPTY = ' ';

/**
 * Value and change handler are taken out because the selects below translate between the text of
 * the cell and the value of an option.
 */
interface CellSelectProps extends Omit<ComponentProps<typeof SelectField>, 'value' | 'onValueChange' | 'children'> {
  /**
   * As the file has it, so it may match none of the options.
   */
  cell: string;
  /**
   * Receives trimmed text, and an empty string for the default option.
   */
  onCell: (cell: string) => void;
}

/**
 * Written exactly as `ownRate` is built below, or a rate from the file would not find its option.
 */
const PRODUCT_RATES = ['0%', '8%', '16%'];

/**
 * The cell «0.1» reads as a rate of its own of 10 %, so the chosen value is «10%». That is not
 * among the fixed rates, and an extra option is added with the value «10%» and the label «0.1».
 */
function TaxSelect({ cell, onCell, branchRate, ...rest }: CellSelectProps & { branchRate: number }) {
  const rate = leerTasa(cell);
  // Text that is no rate stands for itself, so the select still shows what the file says.
  const ownRate = rate.ok && rate.valor.modo === 'propia' ? `${rate.valor.porcentaje}%` : cell;
  const chosen = rate.ok && rate.valor.modo === 'sucursal' ? WHEN_EMPTY : ownRate;
  // Trimming turns the one-space value of the default option back into an empty cell.
  return (
    <SelectField {...rest} value={chosen} onValueChange={(next) => onCell(next.trim())}>
      <SelectItem value={WHEN_EMPTY}>Tasa de la sucursal ({taxRateText(branchRate)})</SelectItem>
      {PRODUCT_RATES.map((option) => (
        <SelectItem key={option} value={option}>
          {option} en todas las sucursales
        </SelectItem>
      ))}
      {![WHEN_EMPTY, ...PRODUCT_RATES].includes(chosen) && <SelectItem value={chosen}>{cell}</SelectItem>}
    </SelectField>
  );
}

/**
 * A cell «litro» finds the unit by its name and selects «L». «caja» finds none and gets an option
 * of its own, marked as not existing, which disappears once another unit is chosen.
 */
function UnitSelect({ cell, onCell, contexto, ...rest }: CellSelectProps & { contexto: ContextoDeCatalogo }) {
  const unit = indexarCatalogo(contexto).unidades.get(normalizarIdentidad(cell));
  // `||` and not `??`, because a unit may have an empty abbreviation. Such a unit is left out of
  // the options, and the cell's own text stands for it without the mark.
  const chosen = cell.trim() === '' ? WHEN_EMPTY : unit?.abreviatura || cell;
  // Choosing a unit writes its abbreviation to the cell, even if the file had its full name.
  return (
    <SelectField {...rest} value={chosen} onValueChange={(next) => onCell(next.trim())}>
      <SelectItem value={WHEN_EMPTY}>PZ — Pieza (por omisión)</SelectItem>
      {contexto.unidades
        .filter(({ abreviatura }) => abreviatura !== '')
        .map(({ id, abreviatura, nombre }) => (
          <SelectItem key={id} value={abreviatura}>
            {abreviatura} — {nombre}
          </SelectItem>
        ))}
      {chosen !== WHEN_EMPTY && !unit?.abreviatura && (
        <SelectItem value={chosen}>{unit ? cell : `${cell} (no existe)`}</SelectItem>
      )}
    </SelectField>
  );
}
