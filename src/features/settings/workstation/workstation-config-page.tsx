/** What belongs to this computer alone: its name, its ticket printer, and whether a sale prints by itself. */
import { messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { useDraft } from '@/common/ui/hooks/use-draft';
import {
  CardPair,
  ComparisonHelp,
  Inset,
  Note,
  SettingsCard,
  WORKSTATION_SCOPE,
} from '@/features/settings/layout/public/settings-cards';
import { NOTHING_TO_SAVE, SaveButton, SettingsForm } from '@/features/settings/layout/public/settings-form';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import { PrinterCard } from './printer-card';
import { useAvailablePrinters, useUpdateWorkstationConfig, useWorkstationConfig } from './use-workstation';

const SIDES = [
  { title: 'Configuración de Impresora (esta página)', points: WORKSTATION_SCOPE },
  {
    title: 'Configuración de Sucursal',
    points: [
      'Se sincroniza entre todos los terminales',
      'Logo del ticket (aparece en todos los tickets)',
      'Mensaje de pie de ticket',
      'Tarifas e información de la sucursal',
    ],
  },
];

/**
 * The hooks sit in the inner component, so the settings and printers are queried only once the
 * guard renders it.
 */
export const WorkstationConfigPage = () => (
  <SettingsGuard access="settings.workstation" refusal="No tienes permisos para configurar este terminal">
    <WorkstationSettings />
  </SettingsGuard>
);

/**
 * Settings flow one way: the query gives `saved`, the draft lies over it, and both cards edit that
 * one draft. Saving sends it, and the refresh that follows brings the new `saved`, against which
 * the draft is compared again.
 */
function WorkstationSettings() {
  const config = useWorkstationConfig();
  const printers = useAvailablePrinters();
  const update = useUpdateWorkstationConfig();
  // Without data the form shows an empty name, no printer and no automatic printing. The `||` also
  // turns an empty printer name into null, because the printer card takes anything but null for a
  // chosen printer and would list it as not detected.
  const saved = {
    workstationName: config.data?.workstationName ?? '',
    printerName: config.data?.printerName || null,
    autoPrintTicket: config.data?.autoPrintTicket ?? false,
  };
  const [draft, change] = useDraft(saved);
  // Compares the text of both objects, so the draft has to keep the fields in the order of
  // `saved`. Untrimmed input counts as a change: 'Caja 1 ' is not 'Caja 1'.
  const isUnchanged = JSON.stringify(draft) === JSON.stringify(saved);

  async function save() {
    const workstationName = draft.workstationName.trim();
    // Stops before anything is sent and leaves the draft alone, so the user can correct the name.
    // The limit of 50 characters is left to the input.
    if (!workstationName) return void toast.error('El nombre del terminal no puede estar vacío');
    try {
      // Sends all three fields, changed or not. The trimmed name stands after the spread so that
      // it replaces the one typed.
      await update.mutateAsync({ ...draft, workstationName });
      // The draft must take over the trimmed name too: with ' Recepción ' typed and 'Recepción'
      // saved, the form would otherwise still count as unsaved.
      change({ workstationName });
      toast.success('Configuración de terminal guardada');
    } catch (error) {
      // Caught here, so the form stays open with the draft intact and the save can be tried again.
      toast.error(messageForUser(error, 'Error al guardar la configuración'));
    }
  }

  // The save button depends on more than an unchanged draft. While `config.data` is missing the
  // form holds only fallbacks, and saving them would overwrite the real settings with, say, no
  // printer.
  return (
    <SettingsPage
      title="Configuración de Impresora"
      subtitle="Configura este terminal/punto de venta"
      refresh={{
        isLoading: config.isFetching || printers.isFetching,
        // Reads settings and printers together and is done when both are, since a printer may have
        // been connected since the last search.
        onRefresh: () => Promise.all([config.refetch(), printers.refetch()]),
      }}
    >
      <SettingsForm access="settings.workstation" onSave={save} isUnsaved={!isUnchanged}>
        <CardPair>
          <SettingsCard
            title="Información del Terminal"
            description="Identificación única de este punto de venta"
            isLoading={config.isLoading}
          >
            <div className="flex flex-col gap-3">
              <Field label="ID del Terminal" hint="Identificador único generado automáticamente">
                <Input readOnly value={config.data?.workstationId ?? 'No disponible'} className="text-secondary" />
              </Field>
              <Field label="Nombre del Terminal" hint="Nombre para identificar este punto de venta">
                <Input
                  maxLength={50}
                  placeholder="Ej: Caja 1, Recepción, Terminal Principal"
                  value={draft.workstationName}
                  onChange={({ target }) => change({ workstationName: target.value })}
                />
              </Field>
            </div>
            <Inset>
              <Note title="Configuración Local">
                Esta configuración se guarda solo en esta computadora. Cada terminal tiene su propia configuración de
                impresora.
              </Note>
            </Inset>
          </SettingsCard>
          <PrinterCard printers={printers} choice={draft} onChange={change} />
        </CardPair>
        <SaveButton
          isLoading={update.isPending}
          disabledReason={
            config.data ? isUnchanged && NOTHING_TO_SAVE : 'No se ha podido leer la configuración de este terminal'
          }
        >
          Guardar Configuración
        </SaveButton>
      </SettingsForm>
      <ComparisonHelp title="Ayuda: Diferencia entre configuración de Terminal y Sucursal" sides={SIDES} />
    </SettingsPage>
  );
}
