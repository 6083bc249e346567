/** First step: the template to fill in, and the file. */
import { Download, LoaderCircle } from 'lucide-react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { TarjetaDeArchivo } from '@/features/imports/batches/public/import-file-card';
import { TarjetaDePlantilla } from '@/features/imports/batches/public/import-first-cards';
import type { ImportacionEnPagina } from '../run/use-product-import';
import { CatalogoNoLeido } from './unread-catalogue';

/**
 * A catalogue that could not be read replaces the whole step. One that is still synchronizing
 * leaves the step in view, with an alert above and both the template button and the file card held
 * back by `listoParaRevisar`.
 */
export function PasoDeArchivo({ importacion }: { importacion: ImportacionEnPagina }) {
  // There are two kinds of failure. `erroresDelArchivo` is listed in the red alert, and `error`
  // reaches the file card only while that list is empty, so the two are not shown together. Each
  // text in the list is also its React key, so the texts must differ from one another.
  const { lookups, archivo, erroresDelArchivo, error, leyendo, leerArchivo, descargarLaPlantilla } = importacion;
  const { lectura, listoParaRevisar } = lookups;
  // Comes before the check of `listoParaRevisar`, so a failed read offers its retry and not the
  // message that asks to wait.
  if (lectura.error) return <CatalogoNoLeido lectura={lectura} />;
  return (
    <>
      {!listoParaRevisar && (
        <Alert>
          Estamos terminando de sincronizar tu catálogo. En cuanto esté listo podrás descargar la plantilla y subir tu
          archivo.
        </Alert>
      )}
      {erroresDelArchivo.length > 0 && (
        <Alert kind="danger" title={`No se pudo revisar «${archivo}»:`}>
          <ul className="list-disc pl-4">
            {erroresDelArchivo.map((text) => (
              <li key={text}>{text}</li>
            ))}
          </ul>
        </Alert>
      )}
      <div className="grid gap-3 lg:grid-cols-2">
        <DescargaDePlantilla isReady={listoParaRevisar} onDownload={descargarLaPlantilla} />
        <TarjetaDeArchivo
          onFileSelect={leerArchivo}
          isLoading={leyendo || !listoParaRevisar}
          error={erroresDelArchivo.length === 0 ? error : null}
        />
      </div>
    </>
  );
}

/**
 * `onDownload` takes a `void` argument so that `mutate()` can be called with nothing. The button
 * waits for two different things: `isReady` disables it and changes its text and icon, while
 * `isPending` marks a download under way.
 */
function DescargaDePlantilla({ isReady, onDownload }: { isReady: boolean; onDownload: (_: void) => Promise<void> }) {
  // A rejected download ends in a toast, with "Vuelve a intentarlo." as the fallback handed to
  // `messageForUser`.
  const download = useAction(onDownload, {
    onError: (error) =>
      toast.error('No se pudo descargar la plantilla', { description: messageForUser(error, 'Vuelve a intentarlo.') }),
  });
  return (
    <TarjetaDePlantilla
      titulo="Descargar plantilla"
      subtitulo="Registra tus productos en el formato correcto"
      texto="Llena un producto por fila. Sólo el nombre, la categoría y el precio son obligatorios; el SKU se genera si no lo tienes, y el código de barras puedes registrarlo después."
      contenido={[
        'Hoja «Productos» con cada columna explicada y un ejemplo',
        'Hojas con tus categorías, unidades y proveedores para copiar',
        'Instrucciones: SKU, IVA, stock, caducidad, días para consumirlo e imágenes por link',
      ]}
    >
      <Button
        disabled={!isReady}
        isLoading={download.isPending}
        icon={isReady ? <Download aria-hidden /> : <LoaderCircle aria-hidden className="animate-spin" />}
        onClick={() => download.mutate()}
      >
        {isReady ? 'Descargar plantilla' : 'Sincronizando tu catálogo…'}
      </Button>
    </TarjetaDePlantilla>
  );
}
