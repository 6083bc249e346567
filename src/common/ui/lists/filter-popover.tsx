/** The "Filtros" button of a list and the panel behind it. */
import { Funnel, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { DayString } from '@/common/days/calendar-days';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';
import { CancelButton } from '../controls/cancel-button';
import { LoadingSpinner } from '../feedback/loading-spinner';
import { Field } from '../fields/field';
import { Input } from '../fields/input';
import { Popover, PopoverContent, PopoverForm, PopoverTitle, PopoverTrigger } from '../overlays/popover';

/**
 * Draws the filter button and its popover panel, together with the chips, date fields and result
 * text that go inside. Criteria are edited as a draft that the caller owns: the panel receives the
 * open state and both counts as props and reports each action through a callback. Unfinished date
 * text is the exception, since it never enters the draft; `PopoverForm` reports it as
 * `hasBadText`, which blocks applying and replaces the footer text. The fields pass changes up,
 * the caller renders again with the new draft, and `onAplicar` or `onDescartar` ends the round.
 */
export interface FilterPopoverProps {
  titulo?: string;
  /** Under the title. */
  descripcion?: string;
  textoAplicar?: string;
  abierto: boolean;
  onAbrir: () => void;
  onDescartar: () => void;
  /**
   * Counts the criteria in force, not those being edited. It drives the closed button: 2 gives
   * "Filtros (2)" and the accent tone, 0 gives plain "Filtros".
   */
  criteriosAplicados: number;
  /**
   * Counts the draft's criteria and serves only to decide whether "Limpiar" has something to
   * clear.
   */
  criteriosBorrador: number;
  onLimpiar: () => void;
  /**
   * Nothing here sets `abierto` to false after applying, so the caller has to; `CountedFilters`
   * does it by calling `cerrar` right after `onApply`.
   */
  onAplicar: () => void;
  aplicarDeshabilitado?: boolean;
  /** Usually a `FilterResultCount`. */
  pie?: ReactNode;
  className?: string;
  children: ReactNode;
}

/**
 * Shared by two separate causes: unfinished text, tested in the panel's footer, and an inverted
 * range, tested in `FilterResultCount`.
 */
const FIX_PERIOD = <span className="text-warning">Corrige el periodo para continuar</span>;

/**
 * The popover is controlled, so every close that it requests by itself goes to `onDescartar`, just
 * like the cancel button. Only the submit button calls `onAplicar`.
 */
export const FilterPopover = (props: FilterPopoverProps) => (
  <Popover open={props.abierto} onOpenChange={(open) => (open ? props.onAbrir() : props.onDescartar())}>
    <PopoverTrigger
      render={
        <Button
          variant="neutral"
          outline
          icon={<Funnel aria-hidden className={props.criteriosAplicados > 0 ? 'text-accent-tone' : undefined} />}
        />
      }
    >
      {props.criteriosAplicados > 0 ? `Filtros (${props.criteriosAplicados})` : 'Filtros'}
    </PopoverTrigger>
    <PopoverContent
      className={mergeClassNames('flex w-96 max-w-(--available-width) flex-col overflow-hidden p-0', props.className)}
    >
      <PopoverForm>
        {({ hasBadText, emptyBadText }) => (
          <>
            <header className="flex items-center justify-between gap-3 border-b border-line py-2 pr-2 pl-4">
              <div>
                <PopoverTitle className="flex items-center gap-2 text-base font-semibold">
                  <Funnel aria-hidden className="size-4 text-secondary" />
                  {props.titulo ?? 'Filtros'}
                </PopoverTitle>
                {props.descripcion && <p className="text-sm text-secondary">{props.descripcion}</p>}
              </div>
              <Button
                variant="neutral"
                text
                size="small"
                title="Limpiar filtros"
                icon={<X aria-hidden />}
                disabled={props.criteriosBorrador === 0 && !hasBadText}
                onClick={() => {
                  // `wholeDay` turns unfinished text into undefined, so the draft cannot tell it
                  // from an empty field, and it has to be emptied separately from the criteria.
                  // For the same reason the button stays enabled at 0 criteria while `hasBadText`
                  // holds.
                  emptyBadText();
                  props.onLimpiar();
                }}
              >
                Limpiar
              </Button>
            </header>
            <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4">{props.children}</div>
            <footer className="flex items-center gap-2 border-t border-line bg-recessed px-4 py-3">
              <div className="min-w-0 flex-1 text-sm text-secondary">{hasBadText ? FIX_PERIOD : props.pie}</div>
              <CancelButton onClick={props.onDescartar} />
              <Button type="submit" disabled={props.aplicarDeshabilitado || hasBadText} onClick={props.onAplicar}>
                {props.textoAplicar ?? 'Aplicar'}
              </Button>
            </footer>
          </>
        )}
      </PopoverForm>
    </PopoverContent>
  </Popover>
);

/**
 * `id` must be unique in the page, because the group takes its accessible name from the heading
 * that carries it.
 */
export const FilterSection = ({ titulo, id, children }: { titulo: ReactNode; id: string; children: ReactNode }) => (
  <div role="group" aria-labelledby={id}>
    <h3 id={id} className="mb-2 text-sm font-medium">
      {titulo}
    </h3>
    <div className="flex flex-wrap gap-1.5">{children}</div>
  </div>
);

interface FilterChipProps {
  label: ReactNode;
  /**
   * The chip keeps no state of its own; this value sets `aria-pressed`, which the pressed styles
   * depend on as well.
   */
  seleccionado: boolean;
  onClick: () => void;
}

/**
 * The explicit `type="button"` matters inside the panel's form, where a plain button would submit
 * it on each toggle.
 */
export const FilterChip = ({ label, seleccionado, onClick }: FilterChipProps) => (
  <button
    type="button"
    aria-pressed={seleccionado}
    onClick={onClick}
    className="h-7 rounded-full border border-line-strong px-3 text-sm text-secondary hover:bg-hovered aria-pressed:border-accent-tone aria-pressed:bg-accent-soft aria-pressed:font-medium aria-pressed:text-accent-tone"
  >
    {label}
  </button>
);

interface DateRangeFieldsProps {
  /**
   * Must differ between ranges on one page: "alta" yields the ids "alta-desde" and "alta-hasta".
   */
  idPrefijo: string;
  desde?: DayString | undefined;
  hasta?: DayString | undefined;
  /**
   * Decided by the caller, as the fields do not compare the two days themselves. The error appears
   * under "Hasta" whichever day was changed.
   */
  invalido?: boolean;
  onDesde: (day: DayString | undefined) => void;
  onHasta: (day: DayString | undefined) => void;
}

/** A day that is still being typed bounds nothing. */
const wholeDay = (text: string) => (/^\d{4}-\d{2}-\d{2}$/.test(text.trim()) ? text.trim() : undefined);

/**
 * An absent day is passed as '' to keep the inputs controlled. On the way back, "2024-05-01" is
 * reported as it is, while "2024-05" or an emptied field is reported as undefined.
 */
export const DateRangeFields = ({ idPrefijo, desde, hasta, invalido, onDesde, onHasta }: DateRangeFieldsProps) => (
  <div className="grid w-full grid-cols-2 gap-3">
    <Field id={`${idPrefijo}-desde`} label="Desde">
      <Input type="date" value={desde ?? ''} onChange={(event) => onDesde(wholeDay(event.target.value))} />
    </Field>
    <Field id={`${idPrefijo}-hasta`} label="Hasta" error={invalido && 'Revisa el periodo'}>
      <Input type="date" value={hasta ?? ''} onChange={(event) => onHasta(wholeDay(event.target.value))} />
    </Field>
  </div>
);

interface FilterResultCountProps {
  resultCount?: number | null | undefined;
  isCounting: boolean;
  hayRangoInvalido: boolean;
  /** After a 1: "socio coincide". */
  uno: string;
  /** After more: "socios coinciden". */
  varios: string;
  /** For 0, the whole text: "Ningún socio coincide". */
  ninguno: string;
}

/**
 * The order of the tests sets the priority: an invalid range hides any count, and a count in
 * progress hides the previous number, which may belong to an older draft.
 */
export function FilterResultCount(props: FilterResultCountProps) {
  const { resultCount: count, isCounting, hayRangoInvalido, uno, varios, ninguno } = props;
  if (hayRangoInvalido) return FIX_PERIOD;
  if (isCounting)
    return (
      <span className="flex items-center gap-2">
        <LoadingSpinner size="sm" />
        Calculando…
      </span>
    );
  // No count is known yet, which differs from 0: nothing is shown instead of the text for no
  // matches.
  if (count === null || count === undefined) return null;
  return count === 0 ? ninguno : countOf(count, uno, varios);
}
