/** Pages of a list that is already in memory: which part is shown, how many a page, and the way to the others. */
import { ChevronFirst, ChevronLast, ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { countOf, formatCount } from '@/common/text/counts';
import { mergeClassNames } from '../class-names';
import { Button, type ButtonProps } from '../controls/button';
import { NativeSelect } from '../fields/select-field';

/**
 * Shows the position within a paged list and offers the controls to move through it. The component
 * neither slices rows nor stores the page: the caller passes consistent numbers and answers
 * `onPagina` and `onTamano` with new ones. Pages count from 0 in props and callbacks and from 1
 * only in the visible text. The navigation buttons share one wrapper that ignores clicks while
 * disabled.
 */
export interface PaginadorDeListaProps {
  total: number;
  pagina: number;
  totalPaginas: number;
  /**
   * Index of the first row shown, from 0, whereas `fin` is the index just past the last one. With
   * `inicio` 20 and `fin` 40 the text reads 21–40, so only `inicio` gets the + 1.
   */
  inicio: number;
  fin: number;
  /**
   * Should be one of `opcionesDeTamano`, since the select can only display a size that it has an
   * option for.
   */
  tamano: number;
  /** Smallest first. */
  opcionesDeTamano: readonly number[];
  onPagina: (pagina: number) => void;
  onTamano: (tamano: number) => void;
  /** What is counted. */
  sustantivo: { singular: string; plural: string };
  className?: string;
}

/**
 * The size select and the buttons appear only when `total` exceeds the smallest size: with sizes
 * 10 and 25, 10 rows show just the summary and 11 show everything.
 */
export function PaginadorDeLista(props: PaginadorDeListaProps) {
  const { total, pagina, totalPaginas, inicio, fin, tamano, opcionesDeTamano, onPagina, onTamano, sustantivo } = props;
  // Has to stay above the early return, because React needs the same hooks to run on every render.
  const id = useId();
  if (total <= 0) return null;
  const atStart = pagina <= 0;
  // With 3 pages the last index is 2. Using >= also disables moving forward when `pagina` lies
  // beyond the end, for instance after the list has shrunk.
  const atEnd = pagina >= totalPaginas - 1;
  const last = totalPaginas - 1;
  return (
    <div
      className={mergeClassNames(
        'flex flex-col gap-2 text-sm text-secondary tabular-nums sm:flex-row sm:items-center sm:justify-between',
        props.className,
      )}
    >
      <p>
        Mostrando {formatCount(inicio + 1)}–{formatCount(fin)} de{' '}
        {countOf(total, sustantivo.singular, sustantivo.plural)}
      </p>
      {total > (opcionesDeTamano[0] ?? 0) && (
        <div className="flex flex-wrap items-center gap-2">
          <label htmlFor={id}>Por página</label>
          <NativeSelect id={id} value={tamano} onChange={(event) => onTamano(Number(event.target.value))}>
            {opcionesDeTamano.map((size) => (
              <option key={size} value={size}>
                {size}
              </option>
            ))}
          </NativeSelect>
          <PageButton label="Primera página" icon={<ChevronFirst />} disabled={atStart} onClick={() => onPagina(0)} />
          <PageButton
            label="Página anterior"
            icon={<ChevronLeft />}
            disabled={atStart}
            onClick={() => onPagina(pagina - 1)}
          />
          <span>
            Página {formatCount(pagina + 1)} de {formatCount(totalPaginas)}
          </span>
          <PageButton
            label="Página siguiente"
            icon={<ChevronRight />}
            disabled={atEnd}
            onClick={() => onPagina(pagina + 1)}
          />
          <PageButton label="Última página" icon={<ChevronLast />} disabled={atEnd} onClick={() => onPagina(last)} />
        </div>
      )}
    </div>
  );
}

/**
 * Makes `disabled` mandatory and reduces `onClick` to a call without the event, so that
 * `TurnButton` can guard it.
 */
type TurnButtonProps = Omit<ButtonProps, 'disabled' | 'onClick'> & { disabled: boolean; onClick: () => void };

/** At the last page it only looks disabled, since the browser takes the focus from a disabled button. */
export const TurnButton = ({ disabled, onClick, ...rest }: TurnButtonProps) => (
  <Button
    variant="neutral"
    size="small"
    aria-disabled={disabled || undefined}
    onClick={() => disabled || onClick()}
    {...rest}
  />
);

/**
 * The button shows only an icon, so `label` supplies both its accessible name and its tooltip.
 */
export const PageButton = ({ label, ...rest }: TurnButtonProps & { label: string; icon: ReactNode }) => (
  <TurnButton text aria-label={label} title={label} {...rest} />
);
