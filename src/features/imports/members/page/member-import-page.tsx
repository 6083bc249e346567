/** Brings the members of an earlier system in from a spreadsheet: prepare the file, review every row, see what came of each. */
import { LoaderCircle, Lock, TriangleAlert, Upload } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useLeavingGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { TarjetaDeArchivo } from '@/features/imports/batches/public/import-file-card';
import { IgnoredColumns } from '@/features/imports/batches/public/import-ignored-columns';
import { DialogoDeProgreso } from '@/features/imports/batches/public/import-progress-dialog';
import { ImportSteps } from '@/features/imports/batches/public/import-steps';
import type { MemberImportRow } from '../checks/member-rows';
import { MemberRowEditorDialog } from '../editor/member-row-editor-dialog';
import { MemberImportResults } from '../results/member-import-results';
import { adviceOnRemoved } from '../run/import-state';
import { type MemberImport, useMemberImport } from '../run/use-member-import';
import { MemberTemplateCard } from '../templates/member-template-card';
import { ImportStateScreen } from './import-state-screen';
import { MemberImportPreviewTable } from './member-import-preview-table';

/**
 * ImportSteps picks the current entry by id. The state has a further step, 'importing', with no
 * entry here, so MemberImportSteps passes 'preview' for it.
 */
const IMPORT_STEPS = [
  { id: 'upload', label: 'Preparar Datos', description: 'Descarga plantilla y sube archivo' },
  { id: 'preview', label: 'Revisar', description: 'Valida y corrige errores' },
  { id: 'complete', label: 'Completado', description: 'Resultado por fila' },
];

/**
 * useMemberImport is called in the guarded child and not here, so its state and loading hang on
 * the guard rendering its children.
 */
export const MemberImportPage = () => (
  <PermissionGuard
    access="settings.member_import"
    fallback={
      <ImportStateScreen
        variant="error"
        icon={<Lock />}
        title="Sin permisos"
        description="No tienes permisos para importar socios. Contacta al administrador si necesitas acceso."
      />
    }
  >
    <MemberImportScreen />
  </PermissionGuard>
);

/**
 * Makes the one `imports` object that the steps below read and call. MemberImportSteps mounts only
 * once the lookup is neither loading nor failed; were either to come back later, it would unmount
 * and lose the chosen branch, the checkbox and any open editor.
 */
function MemberImportScreen() {
  const imports = useMemberImport();
  // Tested before the error, so that a retry which raises the loading flag shows the spinner even
  // if the previous error is still set.
  if (imports.isLoadingLookup)
    return (
      <ImportStateScreen
        variant="loading"
        icon={<LoaderCircle />}
        title="Cargando configuración"
        description="Preparando el módulo de importación..."
      />
    );
  if (imports.lookupError)
    return (
      <ImportStateScreen
        variant="error"
        icon={<TriangleAlert />}
        title="Error al cargar datos"
        description={imports.lookupError.message}
        action={<Button onClick={() => imports.retryLookup()}>Reintentar</Button>}
      />
    );
  return <MemberImportSteps imports={imports} />;
}

/**
 * Shows one step at a time, as `step` says. What has to survive a change of step, such as the
 * options and the row being edited, is held here, above the parts that come and go.
 */
function MemberImportSteps({ imports }: { imports: MemberImport }) {
  const { step, memberships, progress, summary } = imports;
  // Message of the last failed read, shown in the file card; null while there is none.
  const [fileError, setFileError] = useState<string | null>(null);
  // ReviewStep opens it through onEditRow, but the dialog itself is rendered at page level, beside
  // the steps.
  const editor = useDialogFor<MemberImportRow>();
  // Called here and not in ReviewStep, which unmounts when the user goes back to the upload and
  // would forget the choices.
  const options = useImportOptions(imports);

  // Marks the step bar, from which the effect below climbs to the enclosing `main`.
  const top = useRef<HTMLDivElement>(null);
  // The buttons that lead on stand at the end of a long page.
  useLayoutEffect(() => {
    // Being a layout effect, this runs before the browser paints, so the new step is never seen at
    // the old scroll position. It also runs on the first mount, and does nothing where no `main`
    // encloses the page.
    top.current?.closest('main')?.scrollTo({ top: 0 });
  }, [step]);

  // Turns a failure of processFile into text for the file card. As it catches everything, the
  // promise that the card receives does not reject; a thrown value that is not an Error gets the
  // general message.
  async function readFile(file: File) {
    // Cleared before the read starts, so that the message about the previous file does not stand
    // beside the new one.
    setFileError(null);
    try {
      await imports.processFile(file);
    } catch (error) {
      setFileError(error instanceof Error ? error.message : 'Error al procesar el archivo');
    }
  }

  // ReviewStep stays mounted from 'preview' to 'importing', with the progress dialog over it, so
  // the page of the table and the rest of its local state are kept if the run returns to the
  // review. The results need a summary as well as the 'complete' step; without one, nothing stands
  // below the step bar. The row editor exists only while it has a subject, and a new key makes
  // React build it afresh, so no text typed for one row reaches another.
  return (
    <Page>
      <PageHeader
        title="Importar Socios"
        subtitle="Importa socios desde un archivo Excel al sistema de forma masiva"
        {...BACK_TO_SETTINGS}
      />
      <div ref={top}>
        <ImportSteps steps={IMPORT_STEPS} current={step === 'importing' ? 'preview' : step} />
      </div>
      {step === 'upload' && (
        <div className="grid gap-3 lg:grid-cols-2">
          <MemberTemplateCard memberships={memberships} />
          <TarjetaDeArchivo onFileSelect={readFile} isLoading={progress.currentStatus !== ''} error={fileError} />
        </div>
      )}
      {(step === 'preview' || step === 'importing') && (
        <ReviewStep imports={imports} options={options} onEditRow={editor.show} />
      )}
      <DialogoDeProgreso open={step === 'importing'} progress={progress} />
      {step === 'complete' && summary && (
        <MemberImportResults
          summary={summary}
          filas={imports.rows}
          quitadas={imports.removedDuplicates}
          pendientes={imports.pendientes.length}
          onRetry={() => void imports.reintentarPendientes()}
          onStartNew={imports.resetImport}
        />
      )}
      {editor.subject && (
        <MemberRowEditorDialog
          key={editor.key}
          {...editor.dialog}
          row={editor.subject}
          memberships={memberships}
          onSave={imports.updateRow}
        />
      )}
    </Page>
  );
}

/** What the operator decides for the whole roster. It outlasts the file, so that the next one starts with it. */
function useImportOptions({ sucursales, sucursalDeLaSesion }: MemberImport) {
  // The branch chosen by hand, with '' for none. It has an effect only when the session brings no
  // branch and the number offered is not exactly one.
  const [picked, setPicked] = useState('');
  const [cuotasAlCorriente, setCuotasAlCorriente] = useState(true);
  // A single branch needs no choosing. With branches 'a' and 'b', nothing picked gives an empty
  // list and picking 'b' gives just that one; an id that is no longer among the branches also
  // gives an empty list.
  const offered = sucursales.length === 1 ? sucursales : sucursales.filter(({ id }) => id === picked);
  // The branch of the session wins over any choice. The result is '' when nothing is settled yet,
  // which ReviewStep and BranchCard read as "still to be chosen".
  const branchId = sucursalDeLaSesion?.id ?? offered[0]?.id ?? '';
  return { branchId, setPicked, cuotasAlCorriente, setCuotasAlCorriente };
}

/**
 * Keeps the notice short: the people beyond this number are only counted.
 */
const NAMED_IN_NOTICE = 5;

/** Who was taken out: two people may share a name or an e-mail, and only the user can tell them apart. */
function tellRemoved(rows: readonly MemberImportRow[]) {
  // Leaves early, as the code below would otherwise announce 0 duplicates with an empty list of
  // names.
  if (rows.length === 0) {
    toast.info('No hay duplicados que quitar');
    return;
  }
  const named = rows.slice(0, NAMED_IN_NOTICE).map(({ nombre, rowNumber }) => `${nombre} (fila ${rowNumber})`);
  // Seven removed rows give five names and `others` = 2, so the list ends in "y 2 más". With five
  // or fewer it is 0 and that last item is left out.
  const others = rows.length - named.length;
  const people = new Intl.ListFormat('es-MX', { type: 'conjunction' }).format([
    ...named,
    ...(others > 0 ? [`${formatCount(others)} más`] : []),
  ]);
  toast.info(rows.length === 1 ? 'Se quitó 1 duplicado' : `Se quitaron ${formatCount(rows.length)} duplicados`, {
    description: `${people}. ${adviceOnRemoved(rows)}`,
    duration: 8000,
  });
}

interface ReviewStepProps {
  imports: MemberImport;
  /**
   * Taken from the hook itself, so the two cannot drift apart.
   */
  options: ReturnType<typeof useImportOptions>;
  onEditRow: (row: MemberImportRow) => void;
}

/**
 * The review itself: table, branch and the two ways out, back to the upload or on to the import.
 */
function ReviewStep({ imports, options, onEditRow }: ReviewStepProps) {
  const { statistics, avisoSondeo, comprobando } = imports;
  // Asks before corrections are lost, and only while there are some. Going back to the upload must
  // pass through confirmDiscard, and discardDialog has to be rendered below or the question could
  // not appear.
  const { confirmDiscard, discardDialog } = useLeavingGuard({
    when: imports.hasCorrections,
    what: 'las correcciones de esta revisión',
    guardsHistory: true,
    guardsProgram: true,
  });
  // Both go to startImport as they stand at the click. The reason about the missing branch is
  // given only when that is the one thing lacking: with 12 importable rows and no branch it
  // appears, while with 0 rows, or during the check, the button is disabled without it.
  const { branchId, cuotasAlCorriente } = options;
  return (
    <>
      <IgnoredColumns avisos={imports.avisosDelArchivo} />
      <MemberImportPreviewTable
        rows={imports.filteredRows}
        statistics={statistics}
        filter={imports.filter}
        searchQuery={imports.searchQuery}
        onFilterChange={imports.setFilter}
        onSearchChange={imports.setSearchQuery}
        onEditRow={onEditRow}
        onRemoveRow={imports.removeRow}
        onRemoveDuplicates={() => tellRemoved(imports.removeDuplicates())}
      />
      {avisoSondeo && <Alert kind="warning">{avisoSondeo}</Alert>}
      <BranchCard imports={imports} options={options} />
      <div data-main-card className="flex flex-wrap justify-between gap-2 px-1">
        <Button variant="neutral" outline onClick={() => confirmDiscard(imports.goBackToUpload)}>
          Volver a cargar archivo
        </Button>
        <Button
          icon={<Upload aria-hidden />}
          disabled={comprobando || statistics.importable === 0}
          disabledReason={!comprobando && statistics.importable > 0 && !branchId && 'Elige la sucursal del padrón'}
          onClick={() => void imports.startImport({ branchId, cuotasAlCorriente })}
        >
          {comprobando ? 'Comprobando cambios…' : `Importar ${statistics.importable} Registros`}
        </Button>
      </div>
      {discardDialog}
    </>
  );
}

/**
 * Follows the same precedence as useImportOptions: a branch from the session is stated as a fact
 * with no way to change it, and otherwise there is a selector. A lone branch already shows as
 * selected there, because the value is the derived branchId and not the raw pick.
 */
function BranchCard({ imports: { sucursales, sucursalDeLaSesion }, options }: Omit<ReviewStepProps, 'onEditRow'>) {
  return (
    <Card className="gap-2 p-4">
      {sucursalDeLaSesion ? (
        <div>
          <p className="text-sm font-medium">Sucursal del padrón</p>
          <p className="text-secondary">
            Se importará en tu sucursal{sucursalDeLaSesion.name && `: ${sucursalDeLaSesion.name}`}.
          </p>
        </div>
      ) : (
        <Field
          label="Sucursal del padrón"
          mark="required"
          className="max-w-xl"
          hint={!options.branchId && 'Elige la sucursal: el folio del socio y su membresía son de una sucursal'}
        >
          <SelectField
            value={options.branchId}
            onValueChange={options.setPicked}
            placeholder="Elige la sucursal del padrón"
          >
            {sucursales.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
      )}
      <LabeledCheckbox
        id="cuotas-al-corriente"
        checked={options.cuotasAlCorriente}
        onCheckedChange={options.setCuotasAlCorriente}
        label="Estos socios están al corriente de inscripción y mantenimiento anual (si tu sucursal los cobra, no se les volverá a cobrar la inscripción, y el mantenimiento se les cobrará a partir de su próximo aniversario, como a cualquier socio). Sólo se aplica a los socios que esta importación da de alta, o completa si quedaron a medias: a los que ya estaban importados no les cambia nada."
      />
    </Card>
  );
}
