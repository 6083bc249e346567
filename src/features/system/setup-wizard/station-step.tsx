/** The second step: the computer gets its name and its ticket printer. */
import { Printer } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useWatch, Controller, type Control } from 'react-hook-form';
import { z } from 'zod';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { useGymIdentity } from '@/common/gym-identity';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Form, FormField } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { SystemPrinter } from '@main/bridge/types/printer.types';
import { type StationSettings, useOnboardingStore } from './onboarding-store';
import { useStationBranches } from './use-station-branches';
import { StepAction, WizardStepCard } from './wizard-step-card';

/**
 * Stands for null among the select's string values. It is translated in both directions at the
 * select, so the form and the saved settings hold null instead.
 */
const NO_PRINTER = 'sin-impresora';
/**
 * Doubles as the form's content before the settings are read and as the fallback when they can't
 * be.
 */
const UNKNOWN: StationSettings = { workstationName: '', printerName: null, autoPrintTicket: false };

/** What a failed request leaves unsaid is asked of the user, so neither failure keeps the step from opening. */
async function readStation() {
  const { workstation, printer } = window.api!;
  // Each request has its own `catch`, because `Promise.all` would otherwise reject on the first
  // failure and lose the other answer. A rejection becomes null and a refusal has a false
  // `success`; both take the same fallback. If the settings fail while two printers are listed,
  // the result is `UNKNOWN` with both printers.
  const [config, printers] = await Promise.all([
    workstation.getConfig().catch(() => null),
    printer.getAvailablePrinters().catch(() => null),
  ]);
  return {
    settings: config?.success ? config.data : UNKNOWN,
    printers: printers?.success ? printers.data : [],
  };
}

/**
 * Trimming here is what takes the outer blanks off the name that `save` receives. An empty name
 * passes the schema; the submit button's `disabledReason` is the check for it.
 */
const schema = z.object({
  workstationName: z.string().trim(),
  printerName: z.string().nullable(),
  autoPrintTicket: z.boolean(),
});

/**
 * Shows a spinner until `readStation` answers, then fills the form and mounts the fields.
 * Submitting writes the settings and afterwards moves the wizard on; going back writes nothing to
 * the computer but leaves a draft in the store.
 */
export function StationStep() {
  const { gymName } = useGymIdentity();
  const branchName = useStationBranches().own?.name ?? null;
  // Taken through `getState()`, the actions come without a subscription, so changes in the store
  // don't render this step again.
  const { goToStep, advance } = useOnboardingStore.getState();
  const form = useZodForm(schema, UNKNOWN);
  const { control, reset } = form;
  // Trimmed like the schema does it, so three blanks give an empty string and disable the button.
  const name = useWatch({ control, name: 'workstationName' }).trim();
  /** Null until the settings are read. */
  const [printers, setPrinters] = useState<readonly SystemPrinter[] | null>(null);

  useEffect(() => {
    // Set by the clean-up, so an answer that arrives after the step was left changes neither the
    // form nor the state.
    let isOver = false;
    void readStation().then((station) => {
      if (isOver) return;
      // A draft wins over the saved settings: with `Caja 1` saved and `Recepción` typed before
      // going back, the field shows `Recepción`. It is read when the answer arrives, not when the
      // step is rendered.
      reset(useOnboardingStore.getState().stationDraft ?? station.settings);
      // An empty list counts as read too: it ends the spinner and brings up the warning that no
      // printer was detected.
      setPrinters(station.printers);
    });
    return () => {
      isOver = true;
    };
  }, [reset]);

  // Gives false after a failure that was caught, with the reason in a toast. The form keeps its
  // values, so the same settings can be sent again.
  const save = async (settings: StationSettings) => {
    try {
      const answer = await window.api!.workstation.updateConfig(settings);
      // Thrown, so that a refusal and a rejected call end in the same `catch`; as an `ActionError`
      // its message can be shown to the user.
      if (!answer.success) throw new ActionError(answer.error.message);
      // Going without a printer is a valid choice, so it warns and carries on.
      if (!settings.printerName)
        toast.warning('Sin impresora configurada: los tickets no se imprimirán en esta estación.', {
          description: 'Puedes configurarla después en Ajustes → Terminal.',
          duration: 6000,
        });
      // Must follow the accepted write, or the step would count as done while the computer has no
      // saved name.
      await advance('station', 'done');
      return true;
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo guardar la estación.'));
      return false;
    }
  };

  return (
    <Form form={form} onSubmit={save}>
      <WizardStepCard
        title="Esta estación de trabajo"
        description={`Identifica esta computadora dentro de ${gymName ?? 'tu gimnasio'} y conecta la impresora de tickets.`}
        onBack={() => {
          // Until the settings are read, the form holds the empty `UNKNOWN` values. Kept as a
          // draft, they would win over the saved settings on the next visit.
          if (printers) useOnboardingStore.setState({ stationDraft: form.getValues() });
          goToStep('account');
        }}
        actions={
          <StepAction
            type="submit"
            disabledReason={!name && 'Escribe el nombre de la estación'}
            isLoading={form.isBusy}
          >
            Continuar
          </StepAction>
        }
      >
        {printers ? (
          <StationFields control={control} printers={printers} branchName={branchName} />
        ) : (
          <LoadingSpinner text="Cargando configuración…" />
        )}
      </WizardStepCard>
    </Form>
  );
}

interface StationFieldsProps {
  control: Control<StationSettings>;
  printers: readonly SystemPrinter[];
  /**
   * Null when no branch is known: the hint then shows a dash and the test ticket says `Sucursal`.
   */
  branchName: string | null;
}

/**
 * Mounted only after the form was filled, so `autoFocus` lands in a field that already has its
 * value.
 */
function StationFields({ control, printers, branchName }: StationFieldsProps) {
  // Feeds the select, the entry for a missing printer and the test button. `every` is true for an
  // empty list, so with `POS-58` saved and nothing detected, `POS-58 (no detectada)` is added;
  // without it the select would have no item for its value.
  const printerName = useWatch({ control, name: 'printerName' });
  /** Switched off or unplugged, it is still the chosen one. */
  const isMissing = printerName !== null && printers.every((printer) => printer.name !== printerName);
  return (
    <div className="flex flex-col gap-2">
      <FormField
        control={control}
        name="workstationName"
        id="station-name"
        label="Nombre de la estación"
        mark="required"
        hint={`Sucursal: ${branchName ?? '—'}`}
      >
        {(field) => <Input {...field} autoFocus placeholder="Recepción, Caja 1…" />}
      </FormField>
      <div className="flex items-start gap-2">
        <FormField control={control} name="printerName" label="Impresora de tickets" className="flex-1">
          {({ onChange, ...field }) => (
            <SelectField
              {...field}
              placeholder="Selecciona una impresora"
              value={printerName ?? NO_PRINTER}
              onValueChange={(chosen) => onChange(chosen === NO_PRINTER ? null : chosen)}
            >
              <SelectItem value={NO_PRINTER}>Sin impresora (configurar después)</SelectItem>
              {printers.map(({ name, displayName, isDefault }) => (
                <SelectItem key={name} value={name}>
                  {displayName || name}
                  {isDefault && ' (predeterminada)'}
                </SelectItem>
              ))}
              {isMissing && <SelectItem value={printerName}>{printerName} (no detectada)</SelectItem>}
            </SelectField>
          )}
        </FormField>
        <TestTicketButton printerName={printerName} branchName={branchName} />
      </div>
      {printers.length === 0 && (
        <Alert kind="warning" className="mb-2">
          No se detectaron impresoras. Conecta la POS-58 por USB y vuelve a este paso, o continúa sin impresora.
        </Alert>
      )}
      <Controller
        control={control}
        name="autoPrintTicket"
        render={({ field }) => (
          <LabeledCheckbox
            id="auto-print"
            label="Imprimir ticket automáticamente al cobrar"
            checked={field.value}
            onCheckedChange={(checked) => field.onChange(checked === true)}
          />
        )}
      />
    </div>
  );
}

/**
 * Prints on the printer chosen in the form, saved or not, so it can be tried before the step is
 * submitted.
 */
function TestTicketButton({
  printerName,
  branchName,
}: Pick<StationSettings, 'printerName'> & { branchName: string | null }) {
  const [isPrinting, setPrinting] = useState(false);

  const print = async () => {
    // The button is disabled in this case already; the check also narrows the type to a string for
    // the request.
    if (!printerName) return;
    setPrinting(true);
    try {
      const answer = await window.api!.printer.testPrint({
        printerName,
        branchInfo: { name: branchName ?? 'Sucursal' },
        printerConfig: {
          printerName,
          ticketFooterMessage: 'Ticket de prueba — configuración inicial',
          ticketLogoUrl: null,
          autoPrintTicket: false,
        },
      });
      // `||` also replaces an empty message, which `??` would show as a blank toast.
      if (answer.success) toast.success('Ticket de prueba enviado. Revisa la impresora.');
      else toast.error(answer.error.message || 'Error al imprimir la prueba.');
    } catch {
      toast.error('Error al imprimir la prueba.');
    } finally {
      // In `finally`, so the button is released after a refusal or a rejection as well.
      setPrinting(false);
    }
  };

  return (
    <Button
      variant="neutral"
      outline
      className="mt-5 h-10"
      icon={<Printer aria-hidden />}
      isLoading={isPrinting}
      disabledReason={!printerName && 'Elige una impresora para probarla'}
      onClick={print}
    >
      Probar
    </Button>
  );
}
