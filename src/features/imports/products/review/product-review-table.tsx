/** The rows of a product file before anything is sent: how each is read and what is wrong with it. */
import { ChevronLeft, ChevronRight, CircleCheck, CircleSlash, Pencil, Trash2 } from 'lucide-react';
import { memo, type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { normalizarIdentidad } from '@/common/text/identity';
import { Button } from '@/common/ui/controls/button';
import { TabCount, Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Card, CardFooter } from '@/common/ui/display/card';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Input } from '@/common/ui/fields/input';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { PageButton } from '@/common/ui/lists/list-paginator';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import { useRowWindow } from '@/common/ui/lists/use-row-window';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { nombreCompletoDeVariante } from '@/features/inventory/products/public/variant-names';
import { formatIsoDateDmy } from '@/features/inventory/projections/public/projection-texts';
import { leerCeldas } from '../checks/cells';
import type { EstadoDeFila, FilaDeProducto } from '../checks/product-rows';
import type { EstadisticasDeRevision } from '../checks/review-pass';
import { Etiqueta } from './import-badge';
import { MiniaturaDeImagen } from './picture-thumbnail';
import { ETIQUETAS_DE_ESTADO, InsigniaDeEstado } from './row-states';

/**
 * Paging limits what is listed, and the row window then limits what of a page is drawn. A full
 * page is 50 × 56 = 2800 pixels high.
 */
const FILAS_POR_PAGINA = 50;

/** Room for the three lines of a product. */
const ROW_HEIGHT = 56;

/** The place of rows that are out of sight. */
const Gap = ({ rows }: { rows: number }) => rows > 0 && <tr aria-hidden style={{ height: rows * ROW_HEIGHT }} />;

/**
 * The same names serve the table's props and each row's, but the row needs functions that keep
 * their identity, so the table wraps them before handing them on.
 */
interface RowEvents {
  onEditar: (fila: FilaDeProducto) => void;
  onQuitar: (id: string) => void;
  onIncluirDuplicado: (id: string, incluir: boolean) => void;
}

/**
 * The statistics come from outside and must belong to the same `filas`: the tabs and the reset of
 * the filter rely on their counts, while the list is filtered from the rows themselves.
 */
interface TablaDeRevisionProps extends RowEvents {
  filas: readonly FilaDeProducto[];
  estadisticas: EstadisticasDeRevision;
  onQuitarEn: (estado: EstadoDeFila) => void;
}

type Filtro = EstadoDeFila | 'todas';

/**
 * The order of the keys in `ETIQUETAS_DE_ESTADO` is the order of the tabs. The cast is needed
 * because `Object.keys` is typed as plain strings.
 */
const ESTADOS = Object.keys(ETIQUETAS_DE_ESTADO) as EstadoDeFila[];
/** Their rows may be taken out all at once. */
const QUITABLES: readonly Filtro[] = ['error', 'posible-duplicado'];

/**
 * Searches the keys made from the cells and not `interpretada`, so a row that could not be read is
 * found as well. `buscado` must already have gone through `normalizarIdentidad`. Each key is tried
 * on its own, so a text that runs from the name into the SKU finds nothing. The row number matches
 * in part too: "12" finds rows 12, 112 and 120.
 */
function isFound({ fila, datos }: FilaDeProducto, buscado: string): boolean {
  const { claveDeNombre, claveDeVariante, claveDeSku, claveDeCodigo, claveDeCategoria } = leerCeldas(datos);
  return [claveDeNombre, claveDeVariante, claveDeSku, claveDeCodigo, claveDeCategoria, String(fila)].some((text) =>
    text.includes(buscado),
  );
}

/**
 * The rows pass through three cuts: the filter and the search give `listadas`, the pager takes one
 * page of it, and the row window takes the part of that page to draw. Only the last one depends on
 * scrolling, so moving through a page filters nothing again.
 */
export function TablaDeRevision(props: TablaDeRevisionProps) {
  const { filas, estadisticas, onQuitarEn } = props;
  // Also set while rendering, when the chosen state has no rows left. React then renders again at
  // once, and this cannot loop because "todas" no longer meets that condition.
  const [filtro, setFiltro] = useState<Filtro>('todas');
  const [busqueda, setBusqueda] = useState('');
  // The input shows each key press at once, while the filtering follows with the deferred text and
  // may lag behind a little in a long file.
  const buscado = useDeferredValue(normalizarIdentidad(busqueda));
  // `ETIQUETAS_DE_ESTADO` names the field of the statistics that counts each state. `Number` is
  // there for the type, since other fields of the statistics are lists.
  const conteoDe = (estado: EstadoDeFila) => Number(estadisticas[ETIQUETAS_DE_ESTADO[estado].conteo]);
  // Its last row was corrected or taken out.
  if (filtro !== 'todas' && conteoDe(filtro) === 0) setFiltro('todas');

  // A row must pass both the tab and the search, and the order of the file stays. While the
  // deferred text has not changed, typing gets the same array back and no row is read again.
  const listadas = useMemo(
    () =>
      filas.filter(
        (fila) => (filtro === 'todas' || fila.estado === filtro) && (buscado === '' || isFound(fila, buscado)),
      ),
    [filas, filtro, buscado],
  );
  // One element with two uses: the window is worked out from its scrolling, and a change of page
  // sends it back to the top.
  const scroller = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  const toTop = () => scroller.current?.scrollTo({ top: 0 });
  const pages = usePaginadorDeLista(listadas, { tamanoInicial: FILAS_POR_PAGINA, alCambiarDePagina: toTop });
  // Both are places within the current page, not within `listadas`. The gaps stand for the rows
  // left out, so the scrollbar keeps its length: with 50 rows, `first` 10 and `end` 30, there are
  // 560 pixels above, 20 rows of 56 drawn, and 1120 below, which is 2800 again.
  const { first, end } = useRowWindow(scroller, pages.visibles.length, ROW_HEIGHT, body);
  const removal = useDialogFor<{ estado: EstadoDeFila; cuenta: number }>();
  // Empty until the dialog has been asked for, which is why the description and the confirmation
  // both check it.
  const aQuitar = removal.subject;

  // The review step passes a new arrow function for `onEditar` on each render. Without a stable
  // one, `memo` would not spare any row, and each scroll or key press would draw all the visible
  // ones again.
  const onEditar = useStableCallback(props.onEditar);
  const onQuitar = useStableCallback(props.onQuitar);
  const onIncluirDuplicado = useStableCallback(props.onIncluirDuplicado);
  return (
    <Card className="min-h-80 flex-1 overflow-hidden">
      <div className="flex flex-wrap items-center gap-2 border-b border-line p-2.5 px-3">
        <Input
          type="search"
          placeholder="Buscar por nombre, SKU, código…"
          aria-label="Buscar en la revisión"
          className="h-9 w-72"
          value={busqueda}
          onChange={(event) => {
            setBusqueda(event.target.value);
            // Another search may leave fewer pages than the one in view, so the pager starts over.
            pages.reiniciar();
          }}
        />
        <Tabs
          value={filtro}
          onValueChange={(next) => {
            // The values come from the triggers alone, "todas" or one of `ESTADOS`, so the cast
            // holds.
            setFiltro(next as Filtro);
            pages.reiniciar();
          }}
        >
          <TabsList aria-label="Filtrar filas">
            <TabsTrigger value="todas">
              Todas <TabCount>{estadisticas.total}</TabCount>
            </TabsTrigger>
            {ESTADOS.filter((estado) => conteoDe(estado) > 0).map((estado) => (
              <TabsTrigger key={estado} value={estado}>
                {ETIQUETAS_DE_ESTADO[estado].plural} <TabCount>{conteoDe(estado)}</TabCount>
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        {filtro !== 'todas' && QUITABLES.includes(filtro) && listadas.length > 0 && (
          <Button
            size="small"
            variant="danger"
            outline
            className="ml-auto"
            icon={<Trash2 aria-hidden />}
            onClick={() => removal.show({ estado: filtro, cuenta: conteoDe(filtro) })}
          >
            {listadas.length === 1 ? 'Quitar esta fila' : `Quitar estas ${listadas.length} filas`}
          </Button>
        )}
      </div>
      <Table
        aria-label="Filas en revisión"
        className="table-fixed xl:min-w-270"
        containerRef={scroller}
        containerClassName="min-h-0 flex-1 scroll-pt-9"
      >
        <TableHeader className="sticky top-0 z-1">
          <tr>
            <TableHead className="w-11 xl:w-14">Fila</TableHead>
            <TableHead className="w-31">Estado</TableHead>
            <TableHead className="w-[28%] xl:w-1/4">Producto</TableHead>
            <TableHead className="w-[12%] max-xl:hidden">Categoría</TableHead>
            <TableHead className="w-24 text-right xl:w-30">Precio</TableHead>
            <TableHead className="w-28 text-right max-xl:hidden 2xl:w-52">Stock</TableHead>
            <TableHead>Detalle</TableHead>
            <TableHead pinned className="w-32">
              Acciones
            </TableHead>
          </tr>
        </TableHeader>
        <TableBody ref={body}>
          <Gap rows={first} />
          {pages.visibles.slice(first, end).map((fila, at) => (
            <ReviewRow
              // By its place: another page then fills the rows that are there.
              key={first + at}
              fila={fila}
              onEditar={onEditar}
              onQuitar={onQuitar}
              onIncluirDuplicado={onIncluirDuplicado}
            />
          ))}
          <Gap rows={pages.visibles.length - end} />
          {listadas.length === 0 && (
            <tr>
              <TableCell colSpan={8} className="h-20 text-center text-sm text-secondary">
                No hay filas con ese filtro
              </TableCell>
            </tr>
          )}
        </TableBody>
      </Table>
      {pages.totalPaginas > 1 && (
        <CardFooter className="h-11 justify-end tabular-nums">
          <span>
            {pages.inicio + 1}–{pages.fin} de {pages.total}
          </span>
          <PageButton
            label="Página anterior"
            icon={<ChevronLeft />}
            disabled={pages.pagina === 0}
            onClick={() => pages.irAPagina(pages.pagina - 1)}
          />
          <PageButton
            label="Página siguiente"
            icon={<ChevronRight />}
            disabled={pages.pagina === pages.totalPaginas - 1}
            onClick={() => pages.irAPagina(pages.pagina + 1)}
          />
        </CardFooter>
      )}
      <ConfirmDialog
        {...removal.dialog}
        title="¿Quitar estas filas de la importación?"
        description={
          aQuitar &&
          `Se quitarán ${countOf(aQuitar.cuenta, 'fila', 'filas')} «${ETIQUETAS_DE_ESTADO[aQuitar.estado].etiqueta}» de esta revisión. Tu archivo no cambia: si las corriges en Excel, puedes subirlo otra vez.`
        }
        actionLabel="Quitar"
        variant="danger"
        onConfirm={() => {
          // The check also tells the compiler that there is a state to hand over. The filter then
          // returns to "todas", since the tab of that state is about to lose its rows.
          if (aQuitar) onQuitarEn(aQuitar.estado);
          setFiltro('todas');
        }}
      />
    </Card>
  );
}

/** The first error, else the first warning. */
const primerProblema = ({ problemas }: FilaDeProducto): string | undefined =>
  (problemas.find(({ nivel }) => nivel === 'error') ?? problemas[0])?.mensaje;

/**
 * A `className` given here replaces the small grey text of the default and is not added to it; the
 * flex layout stays either way.
 */
const Line = ({ className = 'text-xs text-secondary', children }: { className?: string; children: ReactNode }) => (
  <div className={`flex min-w-0 items-center gap-1.5 ${className}`}>{children}</div>
);

/**
 * Shows the row as it was read, or the typed cells when it could not be. For a variant the
 * product's name and the variant's are separate spans, so that the first is cut earlier; the
 * tooltip carries the full name.
 */
function ProductCell({ fila: { datos, interpretada, skuGenerado } }: { fila: FilaDeProducto }) {
  const typedName = datos.variante ? nombreCompletoDeVariante(datos.nombre, datos.variante) : datos.nombre;
  const nombre = interpretada?.nombre ?? typedName;
  // Not a `??`: a row that was read without a barcode must show none, and `??` would bring back
  // the typed text.
  const codigo = interpretada ? interpretada.codigo : datos.codigo;
  const variante = interpretada?.variante;
  // For a variant this is only the product's name, because the variant's follows in its own span
  // and would otherwise appear twice.
  const base = variante ? variante.producto : nombre;
  return (
    <div className="flex items-center gap-2.5">
      <MiniaturaDeImagen link={interpretada?.imagen ?? (datos.imagen || null)} />
      <div className="min-w-0 flex-1 leading-4">
        <div className="flex font-medium" title={nombre}>
          <span className="truncate">{base || <i className="font-normal text-secondary">Sin nombre</i>}</span>
          {/* A long name is cut before what tells its variants apart. */}
          {variante && <span className="max-w-3/5 shrink-0 truncate whitespace-pre"> {variante.nombre}</span>}
        </div>
        {variante && (
          <Line>
            <span className="truncate">
              {variante.tipo ?? 'Variante'} de <b className="font-medium text-main">{variante.producto}</b>
            </span>
            {interpretada.varianteDeProductoExistente && <Etiqueta>ya existe</Etiqueta>}
          </Line>
        )}
        <Line>
          <span title={datos.sku} className="truncate">
            {datos.sku || '—'}
          </span>
          {skuGenerado && <Etiqueta>generado</Etiqueta>}
          {codigo && (
            <span title={`Código de barras: ${codigo}`} className="truncate">
              · {codigo}
            </span>
          )}
        </Line>
      </div>
    </div>
  );
}

/**
 * A row that was not read shows what was typed, or "0" for a blank cell.
 */
function StockCell({ fila: { datos, interpretada } }: { fila: FilaDeProducto }) {
  if (!interpretada) return datos.stock || '0';
  const { stock, caducidad, diasConsumo } = interpretada;
  // Compared with null and not by truth, so a value of 0 days would still be noted. With no expiry
  // date and 30 days, the first entry is false and is dropped, which leaves "consumo 30 d".
  const notes = [
    caducidad !== null && `cad. ${formatIsoDateDmy(caducidad)}`,
    diasConsumo !== null && `consumo ${diasConsumo} d`,
  ].filter(Boolean);
  return (
    <>
      {stock}
      {notes.length > 0 && <div className="text-xs whitespace-normal text-secondary">{notes.join(' · ')}</div>}
    </>
  );
}

/** The next row takes the place of one that goes, and the focus with it; after the last there is none. */
function focusRowBefore(button: HTMLElement) {
  // Must run while the row is still in the document, because it looks at its neighbours. If
  // something follows, nothing moves: rows are keyed by place, so the same button stays and shows
  // the next row. For the last one, focus goes to the last button of the row before. With no row
  // before, or just a gap, the optional calls end it quietly.
  const row = button.closest('tr');
  if (!row?.nextElementSibling)
    row?.previousElementSibling?.querySelector<HTMLElement>('td:last-child button:last-child')?.focus();
}

/**
 * `as const` keeps the literal types, such as "small", that the props of `Button` can be checked
 * against when this is spread.
 */
const ACTION = { variant: 'neutral', outline: true, size: 'small', className: 'size-7 p-0' } as const;

/**
 * `memo` compares props by identity, so a corrected row has to arrive as a new object; one changed
 * in place would keep its old look. The height `h-14` is 56 pixels at the usual root size and must
 * agree with `ROW_HEIGHT`, or the gaps would be off. The remove button has to stay the last one in
 * the last cell, where `focusRowBefore` looks for it.
 */
const ReviewRow = memo(function ReviewRow({ fila, ...events }: { fila: FilaDeProducto } & RowEvents) {
  // `incluirDuplicado` keeps the include button in place when the state is no longer
  // "posible-duplicado", so that the choice can be undone.
  const { datos, interpretada, problemas, estado, incluirDuplicado } = fila;
  // The cell shows this one and counts the rest: three problems give the first and "(+2)", while
  // the tooltip lists all three.
  const problema = primerProblema(fila);
  return (
    <TableRow className="h-14">
      <TableCell className="text-secondary">{fila.fila}</TableCell>
      <TableCell>
        <InsigniaDeEstado estado={estado} />
      </TableCell>
      <TableCell>
        <ProductCell fila={fila} />
      </TableCell>
      <TableCell className="max-xl:hidden">
        <div className="truncate" title={interpretada?.categoria ?? datos.categoria}>
          {interpretada?.categoria ?? datos.categoria}
        </div>
        {interpretada?.categoriaNueva && <Etiqueta>nueva</Etiqueta>}
      </TableCell>
      <TableCell className="text-right">
        {interpretada ? (
          <>
            {formatMoney(interpretada.precio)}
            <div className="text-xs text-secondary max-xl:hidden">IVA {interpretada.etiquetaDeImpuesto}</div>
          </>
        ) : (
          datos.precio
        )}
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        <StockCell fila={fila} />
      </TableCell>
      <TableCell
        title={problemas.map(({ mensaje }) => `• ${mensaje}`).join('\n') || undefined}
        className={estado === 'error' ? 'text-danger' : 'text-secondary'}
      >
        <div className="line-clamp-3 text-xs whitespace-normal">
          {problema ?? '—'}
          {problemas.length > 1 && <span className="text-secondary"> (+{problemas.length - 1})</span>}
        </div>
      </TableCell>
      <TableCell pinned>
        <div className="flex justify-end gap-1">
          {(estado === 'posible-duplicado' || incluirDuplicado) && (
            <Button
              {...ACTION}
              title={
                incluirDuplicado ? 'No importarlo: es el mismo producto' : 'Es otro producto: importarlo de todos modos'
              }
              aria-label={`${incluirDuplicado ? 'Excluir' : 'Incluir'} fila ${fila.fila}`}
              icon={incluirDuplicado ? <CircleSlash aria-hidden /> : <CircleCheck aria-hidden />}
              onClick={onFirstClick(() => events.onIncluirDuplicado(fila.id, !incluirDuplicado))}
            />
          )}
          <Button
            {...ACTION}
            aria-label={`Editar fila ${fila.fila}`}
            title="Editar"
            icon={<Pencil aria-hidden />}
            onClick={() => events.onEditar(fila)}
          />
          <Button
            {...ACTION}
            aria-label={`Quitar fila ${fila.fila}`}
            title="Quitar"
            icon={<Trash2 aria-hidden />}
            onClick={onFirstClick((event) => {
              focusRowBefore(event.currentTarget);
              // After this the same button belongs to the next row, so a second click handled here
              // would take that one out too; hence `onFirstClick`.
              events.onQuitar(fila.id);
            })}
          />
        </div>
      </TableCell>
    </TableRow>
  );
});
