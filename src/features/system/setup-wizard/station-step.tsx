import { Printer } from 'lucide-react';
import { useEffect, useState, type FormEvent } from 'react';
import { useGymIdentity } from '@/common/gym-identity';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
/** The second step: the computer gets its name and its ticket printer. */
import type { SystemPrinter } from '@main/bridge/types/printer.types';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';
import { useOnboardingStore } from './onboarding-store';
import { StepAction, WizardStepCard } from './wizard-step-card';

type StationSettings = Pick<WorkstationConfig, 'workstationName' | 'printerName' | 'autoPrintTicket'>;

const NO_PRINTER = 'sin-impresora';
const UNKNOWN: StationSettings = { workstationName: '', printerName: null, autoPrintTicket: false };

/** What a failed request leaves unsaid is asked of the user, so neither failure keeps the step from opening. */
async function readStation() {
  const { workstation, printer } = window.api!;
  const [config, printers] = await Promise.all([
    workstation.getConfig().catch(() => null),
    printer.getAvailablePrinters().catch(() => null),
  ]);
  return {
    settings: config?.success ? config.data : UNKNOWN,
    printers: printers?.success ? printers.data : [],
  };
}

export function StationStep() {
  const { gymName, branchName } = useGymIdentity();
  const { goToStep, advance } = useOnboardingStore.getState();
  const [settings, setSettings] = useState<StationSettings | null>(null);
  const [printers, setPrinters] = useState<readonly SystemPrinter[]>([]);
  const [isSaving, setSaving] = useState(false);

  useEffect(() => {
    let isOver = false;
    void readStation().then((station) => {
      if (isOver) return;
      setPrinters(station.printers);
      setSettings(station.settings);
    });
    return () => {
      isOver = true;
    };
  }, []);

  const name = settings?.workstationName.trim() ?? '';

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (!settings || !name || isSaving) return;
    const { printerName, autoPrintTicket } = settings;
    setSaving(true);
    try {
      const answer = await window.api!.workstation.updateConfig({
        workstationName: name,
        printerName,
        autoPrintTicket,
      });
      if (!answer.success) return void toast.error(answer.error.message || 'No se pudo guardar la estación.');
      if (!printerName)
        toast.warning('Sin impresora configurada: los tickets no se imprimirán en esta estación.', {
          description: 'Puedes configurarla después en Ajustes → Terminal.',
          duration: 6000,
        });
      await advance('station', 'done');
    } catch {
      toast.error('No se pudo guardar la estación.');
    } finally {
      setSaving(false);
    }
  };

  return (
    <form noValidate onSubmit={save}>
      <WizardStepCard
        title="Esta estación de trabajo"
        description={`Identifica esta computadora dentro de ${gymName ?? 'tu gimnasio'} y conecta la impresora de tickets.`}
        onBack={() => goToStep('account')}
        actions={
          <StepAction type="submit" disabledReason={!name && 'Escribe el nombre de la estación'} isLoading={isSaving}>
            Continuar
          </StepAction>
        }
      >
        {settings ? (
          <StationFields
            settings={settings}
            onChange={(changes) => setSettings({ ...settings, ...changes })}
            printers={printers}
            branchName={branchName}
          />
        ) : (
          <LoadingSpinner text="Cargando configuración…" />
        )}
      </WizardStepCard>
    </form>
  );
}

interface StationFieldsProps {
  settings: StationSettings;
  onChange: (changes: Partial<StationSettings>) => void;
  printers: readonly SystemPrinter[];
  branchName: string | null;
}

function StationFields({ settings, onChange, printers, branchName }: StationFieldsProps) {
  const { workstationName, printerName, autoPrintTicket } = settings;
  /** Switched off or unplugged, it is still the chosen one. */
  const isMissing = printerName !== null && printers.every((printer) => printer.name !== printerName);
  return (
    <div className="flex flex-col gap-2">
      <Field id="station-name" label="Nombre de la estación" hint={`Sucursal: ${branchName ?? '—'}`}>
        <Input
          autoFocus
          placeholder="Recepción, Caja 1…"
          value={workstationName}
          onChange={(event) => onChange({ workstationName: event.target.value })}
        />
      </Field>
      <div className="flex items-start gap-2">
        <Field label="Impresora de tickets" className="flex-1">
          <SelectField
            placeholder="Selecciona una impresora"
            value={printerName ?? NO_PRINTER}
            onValueChange={(chosen) => onChange({ printerName: chosen === NO_PRINTER ? null : chosen })}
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
        </Field>
        <TestTicketButton printerName={printerName} branchName={branchName} />
      </div>
      {printers.length === 0 && (
        <Alert kind="warning" className="mb-2">
          No se detectaron impresoras. Conecta la POS-58 por USB y vuelve a este paso, o continúa sin impresora.
        </Alert>
      )}
      <LabeledCheckbox
        id="auto-print"
        label="Imprimir ticket automáticamente al cobrar"
        checked={autoPrintTicket}
        onCheckedChange={(checked) => onChange({ autoPrintTicket: checked === true })}
      />
    </div>
  );
}

function TestTicketButton({
  printerName,
  branchName,
}: Pick<StationSettings, 'printerName'> & { branchName: string | null }) {
  const [isPrinting, setPrinting] = useState(false);

  const print = async () => {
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
      if (answer.success) toast.success('Ticket de prueba enviado. Revisa la impresora.');
      else toast.error(answer.error.message || 'Error al imprimir la prueba.');
    } catch {
      toast.error('Error al imprimir la prueba.');
    } finally {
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
