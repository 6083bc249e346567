/** Second step: every row as it would be imported, to be corrected or taken out. */
import { Upload } from 'lucide-react';
import { useMemo, useState } from 'react';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { IgnoredColumns } from '@/features/imports/batches/public/import-ignored-columns';
import { estadisticasDeRevision, type EstadisticasDeRevision, seImporta } from '../checks/review-pass';
import { TablaDeRevision } from '../review/product-review-table';
import { EditorDeFila } from '../review/product-row-editor';
import type { ImportacionEnPagina } from '../run/use-product-import';
import { ConfirmacionDeImportacion } from './import-confirmation';
import { CatalogoNoLeido } from './unread-catalogue';

/**
 * Keeps only the state of its three dialogs. The rows and the functions that change them belong to
 * `importacion` and are handed on to the table, the editor and the confirmation. The hooks stand
 * above the early return because React needs the same hooks in the same order on each render, also
 * while `contexto` is missing.
 */
export function PasoDeRevision({ importacion }: { importacion: ImportacionEnPagina }) {
  const { contexto, lookups, filas, avisosDelArchivo, puedeSubirImagenes } = importacion;
  const estadisticas = useMemo(() => estadisticasDeRevision(filas), [filas]);
  // Looks only at the rows that `seImporta` lets through, so a rejected row with stock does not
  // count. Stocks of 0 and 0 give true, 0 and 3 give false. With no row to import `every` gives
  // true as well, but the button that opens the confirmation is disabled while `aImportar` is 0.
  const sinExistencias = useMemo(
    () => filas.filter(seImporta).every(({ interpretada }) => interpretada.stock === 0),
    [filas],
  );
  // The id is kept and not the row: the editor's row is looked up in `filas` on each render, so it
  // is the current one after a correction, and null once that row is gone.
  const [editingId, setEditingId] = useState<string | null>(null);
  const [isConfirming, setConfirming] = useState(false);
  const [isDiscarding, setDiscarding] = useState(false);
  // The read error counts only while there is no `contexto`. Once the review can be shown, a later
  // failed read does not replace it with the notice.
  if (!contexto) return lookups.lectura.error ? <CatalogoNoLeido lectura={lookups.lectura} /> : <SkeletonLines />;

  const { aImportar } = estadisticas;
  // Being offline blocks only the import button; rows can still be corrected or taken out.
  const isOffline = !lookups.conectado;
  return (
    <>
      <IgnoredColumns avisos={avisosDelArchivo} />
      <Resumen importacion={importacion} estadisticas={estadisticas} />
      <TablaDeRevision
        filas={filas}
        estadisticas={estadisticas}
        onEditar={({ id }) => setEditingId(id)}
        onQuitar={importacion.quitarFila}
        onQuitarEn={importacion.quitarFilasEn}
        onIncluirDuplicado={importacion.incluirDuplicado}
      />
      <Card className="shrink-0 flex-row items-center justify-between gap-3 px-4 py-2">
        <Button variant="neutral" outline onClick={() => setDiscarding(true)}>
          Cargar otro archivo
        </Button>
        <div className="flex items-center gap-3">
          {isOffline && <p className="text-sm text-secondary">Necesitas conexión a internet para importar</p>}
          <Button
            icon={<Upload aria-hidden />}
            disabled={aImportar === 0 || isOffline}
            onClick={() => setConfirming(true)}
          >
            Importar {countOf(aImportar, 'producto', 'productos')}
          </Button>
        </div>
      </Card>

      <EditorDeFila
        fila={filas.find(({ id }) => id === editingId) ?? null}
        filas={filas}
        contexto={contexto}
        onOpenChange={(isOpen) => !isOpen && setEditingId(null)}
        onGuardar={importacion.editarFila}
      />
      <ConfirmacionDeImportacion
        open={isConfirming}
        onOpenChange={setConfirming}
        estadisticas={estadisticas}
        puedeSubirImagenes={puedeSubirImagenes}
        sinExistencias={sinExistencias}
        onConfirm={() => void importacion.importar()}
      />
      <ConfirmDialog
        open={isDiscarding}
        onOpenChange={setDiscarding}
        title="¿Cargar otro archivo?"
        description="Se descartará esta revisión, con las correcciones que hiciste aquí. Nada se ha importado todavía."
        cancelLabel="Seguir revisando"
        actionLabel="Descartar y cargar otro"
        variant="danger"
        onConfirm={importacion.reiniciar}
      />
    </>
  );
}

/**
 * Both come from the same render as the table, so the summary and the tabs count from one
 * `estadisticas` object.
 */
interface ResumenProps {
  importacion: ImportacionEnPagina;
  estadisticas: EstadisticasDeRevision;
}

/**
 * An empty list joins to an empty string, which `||` turns into "Ninguna" or "Ninguno"; two new
 * categories become one text with a comma between them. The warning about the role needs both
 * conditions: rows with a picture link, and a role that may not upload pictures.
 */
function Resumen({ importacion, estadisticas }: ResumenProps) {
  const { archivo, puedeSubirImagenes } = importacion;
  const { aImportar, total, categoriasNuevas, proveedoresNuevos, conImagen } = estadisticas;
  return (
    <Card className="grid grid-cols-2 items-start gap-x-6 gap-y-3 px-4 py-2.5 lg:grid-cols-4">
      <div className="min-w-0">
        <p className="text-sm text-secondary">Se importarán</p>
        <p className="flex items-baseline gap-2">
          <span className="font-display text-2xl font-semibold tabular-nums">{formatCount(aImportar)}</span>
          <span className="truncate text-sm text-secondary" title={archivo ?? undefined}>
            de {formatCount(total)} filas de «{archivo}»
          </span>
        </p>
      </div>
      <Dato label="Categorías nuevas">{categoriasNuevas.join(', ') || 'Ninguna'}</Dato>
      <Dato label="Proveedores nuevos">{proveedoresNuevos.join(', ') || 'Ninguno'}</Dato>
      <div>
        <Dato label="Imágenes por link">{String(conImagen)}</Dato>
        {conImagen > 0 && !puedeSubirImagenes && (
          <p className="text-sm text-warning">Tu rol no puede editar productos: se importarán sin imagen.</p>
        )}
      </div>
    </Card>
  );
}

/**
 * `children` must be a string because it also serves as the tooltip, which gives the whole text
 * when the line is cut. That is why the number of pictures goes through `String`.
 */
const Dato = ({ label, children }: { label: string; children: string }) => (
  <div className="min-w-0">
    <p className="text-sm text-secondary">{label}</p>
    <p className="truncate leading-8 tabular-nums" title={children}>
      {children}
    </p>
  </div>
);
