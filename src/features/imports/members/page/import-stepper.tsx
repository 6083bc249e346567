/** Where the import stands. */
import { Stepper } from '@/common/ui/controls/stepper';
import type { MemberImportState } from '../run/import-state';

/**
 * The order is the order of progress, since ImportStepper compares positions in this list.
 */
const IMPORT_STEPS = [
  { id: 'upload', label: 'Preparar Datos', description: 'Descarga plantilla y sube archivo' },
  { id: 'preview', label: 'Revisar', description: 'Valida y corrige errores' },
  { id: 'complete', label: 'Completado', description: 'Resultado por fila' },
] as const;

export function ImportStepper({ step }: { step: MemberImportState['step'] }) {
  // Sending has no step of its own and is shown under the review.
  const shown = step === 'importing' ? 'preview' : step;
  // For "complete" this is 2: the first two steps are done and the third is active.
  const current = IMPORT_STEPS.findIndex(({ id }) => id === shown);
  return (
    <Stepper
      orientation="horizontal"
      className="px-1"
      items={IMPORT_STEPS.map((one, at) => ({
        ...one,
        status: at < current ? 'done' : at === current ? 'active' : 'pending',
      }))}
    />
  );
}
