/** What the import will do, and leave undone, before anything is sent. */
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { EstadisticasDeRevision } from '../checks/review-pass';

/**
 * A count of 0 gives `false` instead of a sentence, and the list below drops it. The verb agrees
 * with the count: 1 gives «Se creará 1 categoría nueva.», 2 gives «Se crearán 2 categorías
 * nuevas.».
 */
const created = (count: number, one: string, several: string) =>
  count > 0 && `${count === 1 ? 'Se creará' : 'Se crearán'} ${countOf(count, one, several)}.`;

/**
 * `ending` takes the place of the full stop, so a caller that passes its own must bring the stop
 * along, as the one for rows with errors does. With a count above 1 the verb becomes «importarán».
 */
const leftOut = (count: number, one: string, several: string, ending = '.') =>
  count > 0 && `${countOf(count, one, several)} NO se importará${count === 1 ? '' : 'n'}${ending}`;

/**
 * The order of the array is the order on screen. The filter compares with `false`, which also
 * narrows the element type to `string`. With nothing to tell, the result is empty and the dialog
 * shows no list.
 */
function consecuencias(stats: EstadisticasDeRevision, uploadsPictures: boolean): string[] {
  const { categoriasNuevas, proveedoresNuevos, yaExisten, errores, posiblesDuplicados, conImagen } = stats;
  return [
    created(categoriasNuevas.length, 'categoría nueva', 'categorías nuevas'),
    created(proveedoresNuevos.length, 'proveedor nuevo', 'proveedores nuevos'),
    yaExisten > 0 && countOf(yaExisten, 'fila ya existe y se omitirá.', 'filas ya existen y se omitirán.'),
    leftOut(errores, 'fila con error', 'filas con error', ' (puedes corregirlas antes).'),
    leftOut(posiblesDuplicados, 'posible duplicado', 'posibles duplicados'),
    conImagen > 0 && uploadsPictures && `Después se descargarán y subirán ${countOf(conImagen, 'imagen', 'imágenes')}.`,
  ].filter((line) => line !== false);
}

interface ConfirmacionDeImportacionProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  estadisticas: EstadisticasDeRevision;
  /**
   * When false, the line about pictures stays out even if `conImagen` is above 0.
   */
  puedeSubirImagenes: boolean;
  /**
   * Adds a warning only; the import can still be confirmed.
   */
  sinExistencias: boolean;
  onConfirm: () => void;
}

export function ConfirmacionDeImportacion(props: ConfirmacionDeImportacionProps) {
  // What isn't taken out here, now `open` and `onOpenChange`, reaches ConfirmDialog through the
  // spread. A new prop that the dialog shouldn't get has to be named in this line.
  const { estadisticas, puedeSubirImagenes, sinExistencias, onConfirm, ...dialog } = props;
  const lines = consecuencias(estadisticas, puedeSubirImagenes);
  return (
    <ConfirmDialog
      {...dialog}
      title={`¿Importar ${countOf(estadisticas.aImportar, 'producto', 'productos')}?`}
      description="Se darán de alta en el catálogo de todas tus sucursales."
      cancelLabel="Seguir revisando"
      actionLabel="Importar"
      onConfirm={onConfirm}
    >
      {lines.length > 0 && (
        <ul className="list-disc pl-4 text-secondary">
          {lines.map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      )}
      {sinExistencias && (
        <Alert kind="warning">
          Ningún producto trae existencias, y la caja no vende lo que tiene 0 piezas. Si las sabes, ponlas en la columna
          «Stock inicial» antes de importar.
        </Alert>
      )}
    </ConfirmDialog>
  );
}
