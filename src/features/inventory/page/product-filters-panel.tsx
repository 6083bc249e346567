/** The "Filtros" button of the product table and the criteria behind it. */
import type { ReactNode } from 'react';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { isRangeInverted, toggleInList } from '@/common/ui/lists/filter-criteria';
import {
  DateRangeFields,
  FilterChip,
  FilterPopover,
  FilterResultCount,
  FilterSection,
} from '@/common/ui/lists/filter-popover';
import { useBorradorDeFiltros } from '@/common/ui/lists/use-filter-draft';
import { useProductCategoryLookup } from '@/features/inventory/categories/public/product-categories';
import { useVeCostosDeProductos } from '@/features/inventory/products/public/product-costs';
import {
  contarFiltrosActivos,
  DIAS_CADUCA_PRONTO,
  normalizarFiltros,
  type ProductFilters,
  SIN_CATEGORIA,
  SIN_PROVEEDOR,
} from '@/features/inventory/products/public/product-filters';
import { useProveedoresParaElegir } from '@/features/inventory/products/public/suppliers';

/**
 * The criteria whose value is a list, so that several choices can hold at once. The date ranges
 * and the supplier are single values and have controls of their own.
 */
type ListField = 'existencias' | 'caducidad' | 'categorias' | 'estado' | 'tipo' | 'faltan';
/**
 * Pairs each value a criterion accepts with the text of its chip. The value type is read from
 * `ProductFilters` itself, so a code the filter does not know fails to compile. `NonNullable` is
 * needed because a criterion that is not set is undefined.
 */
type Choices<Field extends ListField> = readonly (readonly [
  value: NonNullable<ProductFilters[Field]>[number],
  label: string,
])[];

/**
 * The chips appear in the order of these entries, here and in the lists below.
 */
const STOCK: Choices<'existencias'> = [
  ['AGOTADO', 'Agotado'],
  ['EN_MINIMO', 'En su mínimo o menos'],
  ['SUFICIENTE', 'Suficiente'],
];
/**
 * The middle label takes its number from the same constant that the filter module exports, so the
 * text follows when that constant changes.
 */
const EXPIRY: Choices<'caducidad'> = [
  ['CADUCADO', 'Ya caducó'],
  ['CADUCA_PRONTO', `Caduca en ${DIAS_CADUCA_PRONTO} días`],
  ['SIN_FECHA', 'Sin fecha de caducidad'],
];
const STATES: Choices<'estado'> = [
  ['ACTIVO', 'Activo'],
  ['INACTIVO', 'Inactivo'],
];
const KINDS: Choices<'tipo'> = [
  ['PRODUCTO', 'Producto'],
  ['SERVICIO', 'Servicio'],
];
/**
 * The cost entry is taken out when the panel is drawn for someone who may not see costs, so this
 * list must stay complete and must not be used there unfiltered.
 */
const MISSING_DATA: Choices<'faltan'> = [
  ['COSTO', 'Sin costo'],
  ['CODIGO', 'Sin código de barras'],
  ['IMAGEN', 'Sin imagen'],
  ['MINIMO', 'Sin mínimo'],
];

/** Stands for "no criterion": a choice list has no empty value. */
const ANY = 'any';

/**
 * Built once, since creating a collator costs far more than comparing with it. Plain string order
 * would put "Ácidos" after "Zumos", while this one sorts it under A.
 */
const SPANISH = new Intl.Collator('es');

interface FiltrosDeProductosProps {
  /**
   * The criteria in force. What is being edited lives in a draft until it is applied.
   */
  value: ProductFilters;
  onApply: (filters: ProductFilters) => void;
  /** What is being chosen, to be counted. */
  onPreviewChange: (filters: ProductFilters) => void;
  onCerrar: () => void;
  resultCount: number | undefined;
  isCounting?: boolean;
  className?: string;
}

/**
 * Works on a draft beside the applied `value`. Chips, dates and supplier patch the draft, the
 * preview callback lets the parent count what it would match, and only the apply button hands it
 * to `onApply`. The two criteria counts passed to the popover therefore differ while someone is
 * choosing.
 */
export function FiltrosDeProductos(props: FiltrosDeProductosProps) {
  const { value, onApply, onPreviewChange, onCerrar, resultCount, isCounting = false, className } = props;
  const filters = useBorradorDeFiltros(value, normalizarFiltros, onPreviewChange, onCerrar);
  const { borrador: draft, parchear: patch } = filters;
  // Until the categories have been read the list is empty, and the section offers only "Sin
  // categoría".
  const { data: categories = [] } = useProductCategoryLookup();
  const seesCosts = useVeCostosDeProductos();
  // A range is inverted when its first day lies after its last, as from 2030-05-10 to 2030-05-01.
  // Each range is checked apart so that only the wrong one is marked.
  const isExpiryInverted = isRangeInverted(draft.caducaDesde, draft.caducaHasta);
  const isCreationInverted = isRangeInverted(draft.altaDesde, draft.altaHasta);
  // One inverted range is enough to disable applying for the whole draft, and the result count is
  // told as well.
  const hayRangoInvalido = isExpiryInverted || isCreationInverted;

  // Draws the chips of one list criterion and toggles its values in the draft. A criterion that is
  // not set counts as an empty list: no chip is selected, and the first click starts from `[]`.
  // The casts are needed because TypeScript cannot match a choice to the list of a field that is
  // still generic.
  const chips = <Field extends ListField>(field: Field, choices: Choices<Field>): ReactNode =>
    choices.map(([choice, label]) => (
      <FilterChip
        key={choice}
        label={label}
        seleccionado={(draft[field] as string[] | undefined)?.includes(choice) ?? false}
        onClick={() => patch({ [field]: toggleInList((draft[field] as string[] | undefined) ?? [], choice) })}
      />
    ));

  return (
    <FilterPopover
      abierto={filters.abierto}
      onAbrir={filters.abrir}
      onDescartar={filters.descartar}
      criteriosAplicados={contarFiltrosActivos(value)}
      criteriosBorrador={contarFiltrosActivos(draft)}
      onLimpiar={() => filters.setBorrador({})}
      onAplicar={() => {
        // Normalised first, so the parent receives the same form that the draft hook works with.
        // The draft is handed over before the popover closes.
        onApply(normalizarFiltros(draft));
        filters.cerrar();
      }}
      aplicarDeshabilitado={hayRangoInvalido}
      pie={
        <FilterResultCount
          resultCount={resultCount}
          isCounting={isCounting}
          hayRangoInvalido={hayRangoInvalido}
          uno="producto coincide"
          varios="productos coinciden"
          ninguno="Ningún producto coincide"
        />
      }
      className={className}
    >
      <FilterSection titulo="Existencias" id="filtros-existencias">
        {chips('existencias', STOCK)}
      </FilterSection>
      <FilterSection titulo="Caducidad" id="filtros-caducidad">
        {chips('caducidad', EXPIRY)}
        <p className="w-full text-xs text-secondary">Sobre lo que queda en existencia de cada lote.</p>
      </FilterSection>
      <FilterSection titulo="Caduca entre" id="filtros-caduca-entre">
        <DateRangeFields
          idPrefijo="caduca"
          desde={draft.caducaDesde}
          hasta={draft.caducaHasta}
          invalido={isExpiryInverted}
          onDesde={(day) => patch({ caducaDesde: day })}
          onHasta={(day) => patch({ caducaHasta: day })}
        />
      </FilterSection>
      <FilterSection titulo="Categoría" id="filtros-categoria">
        {chips('categorias', [
          ...categories.map(({ id, name }) => [id, name] as const).sort(([, a], [, b]) => SPANISH.compare(a, b)),
          [SIN_CATEGORIA, 'Sin categoría'],
        ])}
      </FilterSection>
      <FilterSection titulo="Proveedor" id="filtros-proveedor">
        <SupplierChoice value={draft.proveedor} onChange={(proveedor) => patch({ proveedor })} />
      </FilterSection>
      <FilterSection titulo="Estado" id="filtros-estado">
        {chips('estado', STATES)}
      </FilterSection>
      <FilterSection titulo="Tipo" id="filtros-tipo">
        {chips('tipo', KINDS)}
      </FilterSection>
      <FilterSection titulo="Datos por completar" id="filtros-faltan">
        {chips('faltan', seesCosts ? MISSING_DATA : MISSING_DATA.filter(([datum]) => datum !== 'COSTO'))}
      </FilterSection>
      <FilterSection titulo="Se registró entre" id="filtros-alta">
        <DateRangeFields
          idPrefijo="alta-producto"
          desde={draft.altaDesde}
          hasta={draft.altaHasta}
          invalido={isCreationInverted}
          onDesde={(day) => patch({ altaDesde: day })}
          onHasta={(day) => patch({ altaHasta: day })}
        />
      </FilterSection>
    </FilterPopover>
  );
}

interface SupplierChoiceProps {
  /**
   * Undefined means that the supplier is no criterion, which differs from `SIN_PROVEEDOR`, the
   * choice of products that have none.
   */
  value: string | undefined;
  onChange: (supplier: string | undefined) => void;
}

/**
 * Translates between the filter, where no criterion is undefined, and the select, which needs a
 * real value for it: undefined is shown as `ANY`, and choosing `ANY` gives undefined back.
 * Inactive suppliers stay on offer with a mark, so their products can still be found. While the
 * suppliers are unread or could not be read, the two fixed choices remain.
 */
function SupplierChoice({ value, onChange }: SupplierChoiceProps) {
  const { data } = useProveedoresParaElegir();
  return (
    <SelectField
      aria-label="Proveedor"
      value={value ?? ANY}
      onValueChange={(next) => onChange(next === ANY ? undefined : next)}
    >
      <SelectItem value={ANY}>Todos</SelectItem>
      <SelectItem value={SIN_PROVEEDOR}>Sin proveedor</SelectItem>
      {data?.success &&
        data.data.map(({ id, name, isActive }) => (
          <SelectItem key={id} value={id}>
            {isActive ? name : `${name} (inactivo)`}
          </SelectItem>
        ))}
    </SelectField>
  );
}
