/** The "Filtros" button of the product table and the criteria behind it. */
import { compareSpanish } from '@/common/text/collation';
import { CountedFilters, FilterChips, FilterChoice, type FilterChoices } from '@/common/ui/lists/counted-filters';
import { isRangeInverted } from '@/common/ui/lists/filter-criteria';
import { DateRangeFields, FilterSection } from '@/common/ui/lists/filter-popover';
import { useProductCategoryLookup } from '@/features/inventory/categories/public/product-categories';
import {
  contarFiltrosActivos,
  DIAS_CADUCA_PRONTO,
  normalizarFiltros,
  type ProductFilters,
  SIN_CATEGORIA,
  SIN_PROVEEDOR,
} from '@/features/inventory/products/public/product-filters';
import { useProveedoresParaElegir } from '@/features/inventory/products/public/suppliers';
import { useVeCostosDeProductos } from '@/features/inventory/records/public/product-costs';

/**
 * The criteria that hold a list of codes, where several can be chosen at once. The supplier is a
 * single value and the periods are pairs of dates, so they stay out.
 */
type ListField = 'existencias' | 'caducidad' | 'categorias' | 'estado' | 'tipo' | 'faltan';
/**
 * Takes the codes from the filter's own type, so a misspelt or removed code fails to compile here.
 * NonNullable is needed because a criterion that is not in use may be absent.
 */
type Choices<Field extends ListField> = FilterChoices<NonNullable<ProductFilters[Field]>[number]>;

/**
 * In each pair the first part is the code kept in the filters and the second is the text on the
 * chip, so a text can change without touching the filters.
 */
const STOCK: Choices<'existencias'> = [
  ['AGOTADO', 'Agotado'],
  ['EN_MINIMO', 'En su mínimo o menos'],
  ['SUFICIENTE', 'Suficiente'],
];
/**
 * The number of days in the label comes from the shared constant, so the text follows it when it
 * changes.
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
 * The full list; the panel leaves out COSTO for viewers who may not see costs.
 */
const MISSING_DATA: Choices<'faltan'> = [
  ['COSTO', 'Sin costo'],
  ['CODIGO', 'Sin código de barras'],
  ['IMAGEN', 'Sin imagen'],
  ['MINIMO', 'Sin mínimo'],
];

/**
 * Each period has its own check, so that only the fields at fault are marked, while the panel as a
 * whole is blocked if either is inverted. From 2020-02-01 to 2020-01-31 is inverted; with the end
 * cleared it is valid again.
 */
const isExpiryInverted = ({ caducaDesde, caducaHasta }: ProductFilters) => isRangeInverted(caducaDesde, caducaHasta);
const isCreationInverted = ({ altaDesde, altaHasta }: ProductFilters) => isRangeInverted(altaDesde, altaHasta);

/**
 * Value holds the filters in force. What is being chosen lives in a draft inside CountedFilters
 * and takes effect through onApply.
 */
interface FiltrosDeProductosProps {
  value: ProductFilters;
  /**
   * Called with the chosen filters once they are to take effect, whereas the preview below reports
   * choices that may still be dropped.
   */
  onApply: (filters: ProductFilters) => void;
  /** What is being chosen, to be counted. */
  onPreviewChange: (filters: ProductFilters) => void;
  onCerrar: () => void;
  /**
   * Comes from the caller, which does the counting for the previewed filters; undefined stands for
   * no count at hand.
   */
  resultCount: number | undefined;
  isCounting?: boolean;
  className?: string;
}

/**
 * Joins the shared counted filters to what is particular to products: how a draft is tidied, how
 * its criteria are counted and which periods block it. Each control patches only its own field of
 * the draft, so the sections do not affect one another.
 */
export function FiltrosDeProductos({ isCounting = false, ...props }: FiltrosDeProductosProps) {
  // Until the categories arrive, "Sin categoría" is the only chip. Afterwards they are sorted by
  // name, on the new array that map returns, so the lookup's own list keeps its order; "Sin
  // categoría" is appended after the sort and stays last.
  const { data: categories = [] } = useProductCategoryLookup();
  const { data: suppliers } = useProveedoresParaElegir();
  // Decides whether "Sin costo" is offered: a viewer without access to costs could otherwise learn
  // from the filter which products have one.
  const seesCosts = useVeCostosDeProductos();
  return (
    <CountedFilters
      {...props}
      isCounting={isCounting}
      podar={normalizarFiltros}
      contar={contarFiltrosActivos}
      hayRangoInvalido={(draft) => isExpiryInverted(draft) || isCreationInverted(draft)}
      uno="producto coincide"
      varios="productos coinciden"
      ninguno="Ningún producto coincide"
    >
      {(draft, patch) => (
        <>
          <FilterSection titulo="Existencias" id="filtros-existencias">
            <FilterChips choices={STOCK} value={draft.existencias} onChange={(existencias) => patch({ existencias })} />
          </FilterSection>
          <FilterSection titulo="Caducidad" id="filtros-caducidad">
            <FilterChips choices={EXPIRY} value={draft.caducidad} onChange={(caducidad) => patch({ caducidad })} />
            <p className="w-full text-xs text-secondary">Sobre lo que queda en existencia de cada lote.</p>
          </FilterSection>
          <FilterSection titulo="Caduca entre" id="filtros-caduca-entre">
            <DateRangeFields
              idPrefijo="caduca"
              desde={draft.caducaDesde}
              hasta={draft.caducaHasta}
              invalido={isExpiryInverted(draft)}
              onDesde={(caducaDesde) => patch({ caducaDesde })}
              onHasta={(caducaHasta) => patch({ caducaHasta })}
            />
          </FilterSection>
          <FilterSection titulo="Categoría" id="filtros-categoria">
            <FilterChips
              choices={[
                ...categories.map(({ id, name }) => [id, name] as const).sort(([, a], [, b]) => compareSpanish(a, b)),
                [SIN_CATEGORIA, 'Sin categoría'],
              ]}
              value={draft.categorias}
              onChange={(categorias) => patch({ categorias })}
            />
          </FilterSection>
          <FilterSection titulo="Proveedor" id="filtros-proveedor">
            <FilterChoice
              label="Proveedor"
              value={draft.proveedor}
              any="Todos"
              choices={[
                [SIN_PROVEEDOR, 'Sin proveedor'],
                ...(suppliers?.success ? suppliers.data : []).map(
                  ({ id, name, isActive }) => [id, isActive ? name : `${name} (inactivo)`] as const,
                ),
              ]}
              onChange={(proveedor) => patch({ proveedor })}
            />
          </FilterSection>
          <FilterSection titulo="Estado" id="filtros-estado">
            <FilterChips choices={STATES} value={draft.estado} onChange={(estado) => patch({ estado })} />
          </FilterSection>
          <FilterSection titulo="Tipo" id="filtros-tipo">
            <FilterChips choices={KINDS} value={draft.tipo} onChange={(tipo) => patch({ tipo })} />
          </FilterSection>
          <FilterSection titulo="Datos por completar" id="filtros-faltan">
            <FilterChips
              choices={seesCosts ? MISSING_DATA : MISSING_DATA.filter(([datum]) => datum !== 'COSTO')}
              value={draft.faltan}
              onChange={(faltan) => patch({ faltan })}
            />
          </FilterSection>
          <FilterSection titulo="Se registró entre" id="filtros-alta">
            <DateRangeFields
              idPrefijo="alta-producto"
              desde={draft.altaDesde}
              hasta={draft.altaHasta}
              invalido={isCreationInverted(draft)}
              onDesde={(altaDesde) => patch({ altaDesde })}
              onHasta={(altaHasta) => patch({ altaHasta })}
            />
          </FilterSection>
        </>
      )}
    </CountedFilters>
  );
}
