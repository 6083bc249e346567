/** What an imported sheet brings: which rows are certain, and a choice for each of those that are not. */
import { Check, FileSpreadsheet } from 'lucide-react';
import { type ComponentProps, useEffect, useMemo, useRef, useState } from 'react';
import { countOf } from '@/common/text/counts';
import { exactFirst } from '@/common/text/identity';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { ProductoDelCatalogo } from '../../records/order-rows';
import { coincideConBusqueda } from '../order-lines';
import { type EmpateDeRenglon, isOpen, OMITIR_FILA, type Resoluciones, sumarPorProducto } from './match-rows';

/**
 * Caps the list of unusable rows, not their count: with 11 of them, 8 are listed and a last item
 * says "y 3 más".
 */
const MAX_INVALID_SHOWN = 8;
/**
 * Applied after exactFirst has ordered the matches, so the cut falls on the end of that order and
 * not on the catalogue's own.
 */
const MAX_FOUND = 5;

interface RevisionDelExcelProps {
  archivo: string;
  empates: readonly EmpateDeRenglon[];
  avisos: readonly string[];
  catalogo: readonly ProductoDelCatalogo[];
  /**
   * Receives the summed quantities per product, computed at the moment of the click from the
   * matches and the choices made here.
   */
  onAplicar: (result: ReturnType<typeof sumarPorProducto>) => void;
  onCancelar: () => void;
}

/**
 * Nothing leaves this component until the footer button is pressed. Choices live in local state,
 * so discarding the sheet or unmounting the review loses them. The button stays disabled while an
 * open row lacks a choice, which means onAplicar runs only once each open row has a product or is
 * skipped.
 */
export function RevisionDelExcel({ archivo, empates, avisos, catalogo, onAplicar, onCancelar }: RevisionDelExcelProps) {
  // Keyed by the sheet's row number; the value is a product id or OMITIR_FILA. A missing key means
  // undecided. The row number is also the React key of the lists below, so it has to be unique
  // among the matches.
  const [chosen, setChosen] = useState<Resoluciones>(new Map());
  const open = empates.filter(isOpen);
  const invalid = empates.filter((match) => match.estado === 'invalido');
  // What remains after the other two groups: 20 matches with 3 open and 2 invalid leave 15. This
  // holds only while isOpen and the state 'invalido' exclude each other; a row in both would be
  // subtracted twice.
  const certain = empates.length - open.length - invalid.length;
  // A skipped row counts as resolved, since OMITIR_FILA is stored like any other choice. Only rows
  // without an entry hold the order back.
  const unresolved = open.filter(({ renglon }) => !chosen.has(renglon.fila)).length;

  const section = useRef<HTMLElement>(null);
  // When a focused button goes away, the active element falls back to the body or to a container,
  // and either one contains this section; then the section takes the focus. A field elsewhere
  // doesn't contain it, so its focus stays put. The section's tabIndex of -1 is what lets a script
  // focus it. With no dependencies this runs on mounting only, so later choices don't move the
  // focus here.
  useEffect(() => {
    // The button that chose the file is off by now. Whoever went on typing meanwhile isn't interrupted.
    if (document.activeElement?.contains(section.current)) section.current?.focus();
  }, []);

  // Null takes a choice back, which makes the row undecided again and disables the footer button;
  // a string replaces the earlier choice for that row.
  const choose = (row: number, choice: string | null) =>
    setChosen((current) => {
      // React compares state by reference, so changing the current Map in place would not draw the
      // review again. Copying inside the updater also keeps choices that are made in quick
      // succession.
      const next = new Map(current);
      if (choice === null) next.delete(row);
      else next.set(row, choice);
      return next;
    });

  return (
    <section
      ref={section}
      tabIndex={-1}
      aria-label="Revisar el Excel"
      className="flex flex-col gap-3 rounded-control border border-line-strong bg-recessed p-3 outline-none"
    >
      <header className="flex items-start gap-2">
        <FileSpreadsheet aria-hidden className="mt-0.5 size-4 shrink-0 text-secondary" />
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium" title={archivo}>
            {archivo}
          </p>
          <p className="text-sm text-secondary">
            {countOf(certain, 'fila encontrada', 'filas encontradas')} en tu catálogo
            {open.length > 0 && ` · ${open.length} por resolver`}
            {invalid.length > 0 && ` · ${invalid.length} no se pueden usar`}
          </p>
        </div>
        <Button variant="neutral" text size="small" onClick={onCancelar}>
          Descartar el Excel
        </Button>
      </header>
      {avisos.length > 0 && <p className="text-sm text-secondary">{avisos.join(' ')}</p>}
      {open.length > 0 && (
        <div className="flex flex-col gap-2">
          <h3 className="text-sm font-medium">Filas por resolver</h3>
          {open.map((match) => (
            <OpenRow
              key={match.renglon.fila}
              match={match}
              choice={chosen.get(match.renglon.fila)}
              catalogue={catalogo}
              onChoose={(choice) => choose(match.renglon.fila, choice)}
            />
          ))}
        </div>
      )}
      {invalid.length > 0 && (
        <Alert kind="warning" title="No entran (corrígelas en el archivo si las necesitas):">
          <ul>
            {invalid.slice(0, MAX_INVALID_SHOWN).map(({ renglon, motivo }) => (
              <li key={renglon.fila}>
                Fila {renglon.fila}: {motivo}
              </li>
            ))}
            {invalid.length > MAX_INVALID_SHOWN && <li>y {invalid.length - MAX_INVALID_SHOWN} más</li>}
          </ul>
        </Alert>
      )}
      <footer className="flex items-center justify-end gap-3">
        <p aria-live="polite" className={unresolved > 0 ? 'text-sm text-warning' : 'text-sm text-secondary'}>
          {unresolved > 0 ? `Falta resolver ${countOf(unresolved, 'fila', 'filas')}` : 'Listo para agregar'}
        </p>
        <Button size="small" disabled={unresolved > 0} onClick={() => onAplicar(sumarPorProducto(empates, chosen))}>
          Agregar al pedido
        </Button>
      </footer>
    </section>
  );
}

interface OpenRowProps {
  match: EmpateDeRenglon;
  choice: string | undefined;
  catalogue: readonly ProductoDelCatalogo[];
  onChoose: (choice: string | null) => void;
}

/**
 * Holds no choice of its own: what it draws follows from the match's state and the choice passed
 * down. A row with candidates keeps its select throughout, so the choice can be changed there. The
 * other open rows swap between a search, a skipped notice and the chosen product.
 */
function OpenRow({ match, choice, catalogue, onChoose }: OpenRowProps) {
  const { fila, producto, sku, codigo, cantidad } = match.renglon;
  // What was pressed goes away, so what takes its place gets the focus.
  const [isBack, setIsBack] = useState(false);
  // Both updates land in the same render, so the search field that replaces the notice mounts with
  // autoFocus already true. On the first drawing isBack is false, and so a list of open rows
  // doesn't fight over the focus.
  const takeBack = () => {
    setIsBack(true);
    onChoose(null);
  };
  // OMITIR_FILA has to be tested before the last branch, which takes any other choice for a
  // product id and looks its name up in the catalogue. The select shows '' while undecided and
  // turns an empty value back into null, so an empty string is never stored as a choice.
  return (
    <div className="flex flex-col gap-1.5 rounded-control border border-line bg-card px-3 py-2">
      <p className="flex justify-between gap-3 text-sm">
        <span className="min-w-0 truncate font-medium">
          Fila {fila} · {producto || sku || codigo}
          {producto && sku && ` · SKU ${sku}`}
        </span>
        <span className="shrink-0 tabular-nums">{cantidad} pz</span>
      </p>
      {match.estado === 'por-elegir' ? (
        <SelectField
          aria-label={`Elegir el producto de la fila ${fila}`}
          placeholder="¿Cuál de tus productos es?"
          value={choice ?? ''}
          onValueChange={(next) => onChoose(next || null)}
        >
          {match.candidatos.map(({ id, name, sku: code }) => (
            <SelectItem key={id} value={id}>
              {[name, code].filter(Boolean).join(' · ')}
            </SelectItem>
          ))}
          <SelectItem value={OMITIR_FILA}>No incluir esta fila</SelectItem>
        </SelectField>
      ) : choice === undefined ? (
        <>
          <p className="text-sm text-secondary">No está en tu catálogo con ese nombre. Búscalo:</p>
          <BuscadorDeFila catalogo={catalogue} fila={fila} onElegir={onChoose} autoFocus={isBack} />
          <LinkButton onClick={() => onChoose(OMITIR_FILA)}>No incluir esta fila</LinkButton>
        </>
      ) : choice === OMITIR_FILA ? (
        <p className="flex items-center gap-2 text-sm text-secondary">
          No se incluye.{' '}
          <LinkButton autoFocus onClick={takeBack}>
            Deshacer
          </LinkButton>
        </p>
      ) : (
        <p className="flex items-center gap-2 text-sm">
          <Check aria-hidden className="size-4 text-success" />
          {catalogue.find(({ id }) => id === choice)?.name}
          <LinkButton autoFocus onClick={takeBack}>
            Cambiar
          </LinkButton>
        </p>
      )}
    </div>
  );
}

/**
 * The type comes after the spread and is not among the accepted props, so this button can't submit
 * a form around it.
 */
const LinkButton = (props: Pick<ComponentProps<'button'>, 'autoFocus' | 'onClick' | 'children'>) => (
  <button {...props} type="button" className="w-fit text-sm text-accent-tone underline-offset-2 hover:underline" />
);

interface BuscadorDeFilaProps {
  catalogo: readonly ProductoDelCatalogo[];
  fila: number;
  onElegir: (productId: string) => void;
  autoFocus: boolean;
}

/**
 * Picking a result calls onElegir with the product's id. That sets the row's choice, and OpenRow
 * then replaces this search, dropping its text; taking the choice back starts with an empty field.
 */
function BuscadorDeFila({ catalogo, fila, onElegir, autoFocus }: BuscadorDeFilaProps) {
  const [search, setSearch] = useState('');
  // Filters the whole catalogue, orders the matches by name against the search and keeps the first
  // 5. Memoized because the catalogue may be long, and choices made in other rows draw this one
  // again without changing either dependency.
  const found = useMemo(
    () =>
      exactFirst(
        catalogo.filter((product) => coincideConBusqueda(product, search)),
        search,
        ({ name }) => name,
      ).slice(0, MAX_FOUND),
    [catalogo, search],
  );
  return (
    <>
      <Input
        type="search"
        autoFocus={autoFocus}
        aria-label={`Buscar el producto de la fila ${fila}`}
        placeholder="Busca por nombre, SKU o código"
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {found.length > 0 && (
        <ul className="flex flex-col">
          {found.map(({ id, name, sku }) => (
            <li key={id}>
              <button
                type="button"
                onClick={() => onElegir(id)}
                className="flex w-full items-center gap-2 rounded-sm px-2 py-1 text-left text-sm hover:bg-hovered"
              >
                {name}
                {sku && <span className="text-xs text-secondary">{sku}</span>}
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
