/** Brings the rows of a picked sheet into an order: reads the file, holds the review, and adds what came of it. */
import { useEffect, useRef, useState } from 'react';
import { countOf } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { errorMessageOr } from '@main/bridge/envelope';
import type { ProductoDelCatalogo } from '../../records/order-rows';
import { type ChosenSupplier, type RenglonDelPedidoNuevo, renglonDeProducto } from '../order-lines';
import { type EmpateDeRenglon, empatarRenglones, type sumarPorProducto } from './match-rows';
import { leerPedidoDeExcel } from './order-sheet';

interface SheetReview {
  archivo: string;
  empates: readonly EmpateDeRenglon[];
  avisos: readonly string[];
}

interface OrderImportOptions {
  catalogue: readonly ProductoDelCatalogo[];
  supplier: ChosenSupplier | null;
  onLines: (lines: readonly RenglonDelPedidoNuevo[]) => void;
}

export type OrderImport = ReturnType<typeof useOrderImport>;

export function useOrderImport(options: OrderImportOptions) {
  // The file is read asynchronously, and the catalogue may be replaced meanwhile. The ref lets
  // read match against the current one, not the one from the render that started it.
  const latest = useLatestRef(options);
  const [isReading, setIsReading] = useState(false);
  const [review, setReview] = useState<SheetReview | null>(null);
  /** Null once nobody waits for the file any more. */
  const awaited = useRef<File | null>(null);
  // Clearing the ref on unmount makes a read that ends later fail its checks, so it sets no review
  // and shows no toast.
  useEffect(() => () => void (awaited.current = null), []);

  async function read(file: File) {
    // One sheet at a time. The ref is checked because it changes at once, while isReading would
    // still be false for a second call from the same render.
    if (!options.supplier || awaited.current || review) return;
    awaited.current = file;
    setIsReading(true);
    try {
      const { renglones, errores, avisos } = await leerPedidoDeExcel(file);
      // Compares the file itself: after a restart and a new pick, the older read must not
      // overwrite the newer one.
      if (awaited.current !== file) return;
      if (errores.length > 0) toast.error('No se puede usar ese archivo', { description: errores.join(' ') });
      else setReview({ archivo: file.name, empates: empatarRenglones(renglones, latest.current.catalogue), avisos });
    } catch (error) {
      if (awaited.current === file) toast.error(errorMessageOr(error, '') || 'No se pudo leer el archivo');
    }
    // Only the read still awaited may end the waiting; an abandoned one would otherwise stop a
    // newer one.
    if (awaited.current === file) stopReading();
  }

  function stopReading() {
    awaited.current = null;
    setIsReading(false);
  }

  function apply({ cantidades, omitidas }: ReturnType<typeof sumarPorProducto>) {
    // Indexed once, so each chosen id is found without searching the catalogue again.
    const products = new Map(options.catalogue.map((product) => [product.id, product]));
    // An id that the catalogue no longer has yields no line, and the toast counts the lines, not
    // the sheet's rows.
    const lines = [...cantidades].flatMap(([id, { cantidad, filas }]) => {
      const product = products.get(id);
      return product ? [renglonDeProducto(product, options.supplier, cantidad, 'excel', rowsNote(filas))] : [];
    });
    options.onLines(lines);
    setReview(null);
    toast.success(`${countOf(lines.length, 'producto agregado', 'productos agregados')} del Excel`, {
      description: omitidas > 0 ? `${countOf(omitidas, 'fila no entró', 'filas no entraron')}.` : undefined,
    });
  }

  return {
    isReading,
    review,
    read,
    apply,
    discard: () => setReview(null),
    /** Also forgets a file that is still being read. */
    restart: () => {
      stopReading();
      setReview(null);
    },
  };
}

/**
 * For rows [4] it gives "fila 4 del Excel"; for [4, 9], "filas 4, 9 del Excel".
 */
const rowsNote = (rows: readonly number[]) =>
  rows.length === 1 ? `fila ${rows[0]} del Excel` : `filas ${rows.join(', ')} del Excel`;
