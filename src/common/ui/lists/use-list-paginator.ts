/** The page and page size of a list that is already in memory. */
import { useMemo, useState } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref';

interface Options {
  tamanoInicial: number;
  /** After a change of page: screens scroll the list's top into view. */
  alCambiarDePagina?: () => void;
}

/**
 * NaN and the infinities count as 0 and are then raised to `atLeast`, so a page size is never
 * below 1.
 */
const whole = (value: number, atLeast: number) => Math.max(atLeast, Number.isFinite(value) ? Math.trunc(value) : 0);

/**
 * Pages count from 0 and `fin` is exclusive. With 7 things, page 2 and size 5 there are 2 pages,
 * so the page becomes 1 and shows 5 to 7.
 */
export function pageWindow(count: number, page: number, pageSize: number) {
  const total = whole(count, 0);
  const size = whole(pageSize, 1);
  const totalPaginas = Math.max(1, Math.ceil(total / size));
  const pagina = Math.min(whole(page, 0), totalPaginas - 1);
  const inicio = pagina * size;
  return { totalPaginas, pagina, inicio, fin: Math.min(inicio + size, total) };
}

export function usePaginadorDeLista<T>(items: readonly T[], { tamanoInicial, alCambiarDePagina }: Options) {
  const [page, setPage] = useState(0);
  const [tamano, setTamano] = useState(tamanoInicial);
  const changed = useLatestRef(alCambiarDePagina);
  // Limited again at each render: when the list gets shorter, the last page shows without any
  // change of state.
  const shown = pageWindow(items.length, page, tamano);
  const { inicio, fin } = shown;
  const visibles = useMemo(() => items.slice(inicio, fin), [items, inicio, fin]);

  return {
    ...shown,
    total: items.length,
    tamano,
    visibles,
    irAPagina: (wanted: number) => {
      setPage(pageWindow(items.length, wanted, tamano).pagina);
      changed.current?.();
    },
    // Starts over at the first page, without calling `alCambiarDePagina`.
    cambiarTamano: (size: number) => {
      setTamano(size);
      setPage(0);
    },
    reiniciar: () => setPage(0),
  };
}
