/** Brings the catalogue in from a spreadsheet: the file, the review of its rows, and what came of each. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_INVENTORY } from '@/common/page/ways-back';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { DialogoDeProgreso } from '@/features/imports/batches/public/import-progress-dialog';
import { ImportSteps } from '@/features/imports/batches/public/import-steps';
import { useImportacionDeProductos } from '../run/use-product-import';
import { VistaDeResultado } from './result-view';
import { PasoDeRevision } from './review-step';
import { PasoDeArchivo } from './upload-step';

/**
 * The wizard is a component of its own, below the guard, so the import hook isn't called by the
 * page itself and the fallback needs nothing from it.
 */
export const ProductImportPage = () => (
  <PermissionGuard
    access="resources.inventory.import"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para importar productos"
        description="Necesitas permiso para crear productos en el módulo de Inventario."
        {...BACK_TO_INVENTORY}
      />
    }
  >
    <ImportWizard />
  </PermissionGuard>
);

/**
 * The ids have to equal the values of `paso`, because the current one is looked up by them.
 * 'importando' has no entry and is shown as 'revisar'.
 */
const STEPS = [
  { id: 'subir', label: 'Cargar archivo' },
  { id: 'revisar', label: 'Revisar' },
  { id: 'terminado', label: 'Resultado' },
];

/**
 * `paso` picks the view, and during 'importando' none of the three is drawn: the steps stay at
 * «Revisar» and the progress dialog covers the wait. The dialog follows `progreso.isImporting`
 * rather than `paso`, and its line about pictures appears only while `imagenes.activo` holds.
 * Leaving is questioned only in a review with corrections, as a file without any can simply be
 * loaded again.
 */
function ImportWizard() {
  // Called once here and handed down whole, so that all steps work on the same rows and progress.
  const importacion = useImportacionDeProductos();
  const { paso, progreso, imagenes } = importacion;
  return (
    <Page fill={paso === 'revisar'}>
      <PageHeader
        title="Importar productos"
        subtitle="Carga tu catálogo desde Excel: revisa cada fila antes de importarla"
        {...BACK_TO_INVENTORY}
      />
      <ImportSteps steps={STEPS} current={paso === 'importando' ? 'revisar' : paso} />
      {paso === 'subir' && <PasoDeArchivo importacion={importacion} />}
      {paso === 'revisar' && <PasoDeRevision importacion={importacion} />}
      {paso === 'terminado' && <VistaDeResultado importacion={importacion} />}
      <UnsavedChangesGuard
        when={paso === 'revisar' && importacion.corregida}
        what="las correcciones de esta revisión"
        guardsHistory
        guardsProgram
      />
      <DialogoDeProgreso open={progreso.isImporting} progress={progreso} title="Importando productos...">
        {imagenes.activo && (
          <p className="text-center text-sm text-secondary tabular-nums">
            Imágenes: {imagenes.hechas} de {imagenes.total}
          </p>
        )}
      </DialogoDeProgreso>
    </Page>
  );
}
