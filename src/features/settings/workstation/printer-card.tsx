/** The choice of this computer's ticket printer, and a test ticket on it. */
import { Printer } from 'lucide-react';
import type { Read } from '@/common/async/read';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { RefreshButton } from '@/features/settings/layout/public/settings-page';
import type { SystemPrinter } from '@main/bridge/types/printer.types';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';
import { useTestPrint } from './use-workstation';

/**
 * Just the two fields the card edits. The page can pass its whole draft, terminal name included,
 * because the extra field does not disturb the type.
 */
type PrinterChoice = Pick<WorkstationConfig, 'printerName' | 'autoPrintTicket'>;

/**
 * The card keeps no copy of the choice: it shows what it is given and reports changes, while the
 * page holds the draft and saves it.
 */
interface PrinterCardProps {
  /**
   * The whole read and not only the list: the card also needs its loading state, and the refresh
   * button its `isFetching` and `refetch`.
   */
  printers: Read<SystemPrinter[]>;
  /**
   * A null `printerName` means that none is chosen. The test button is then disabled, which is
   * what lets its click handler assert a name.
   */
  choice: PrinterChoice;
  /**
   * Gets only the field that changed, such as `{ printerName: 'T58' }` or `{ autoPrintTicket: true
   * }`. The receiver has to merge it; replacing the draft with it would lose the rest.
   */
  onChange: (changes: Partial<PrinterChoice>) => void;
}

export function PrinterCard({ printers, choice: { printerName, autoPrintTicket }, onChange }: PrinterCardProps) {
  // Prints on the printer shown in the card, saved or not, so a choice can be tried before it is
  // kept.
  const testPrint = useTestPrint();
  // No data yet or a failed search counts as an empty list. With 'T58' chosen and nothing found,
  // `every` on the empty list is true, so 'T58' gets an entry of its own marked as not detected,
  // and the select still has an item for its value.
  const found = printers.data ?? [];
  /** Switched off or unplugged, it is still the chosen one. */
  const isMissing = printerName !== null && found.every(({ name }) => name !== printerName);
  return (
    <SettingsCard
      title="Impresora del Terminal"
      description="Selecciona la impresora conectada a este terminal"
      actions={<RefreshButton label="Buscar impresoras" isLoading={printers.isFetching} onRefresh={printers.refetch} />}
      isLoading={printers.isLoading}
    >
      {found.length === 0 && (
        <Alert kind="warning" title="No se detectaron impresoras">
          Asegúrate de que la impresora esté conectada y encendida. Haz clic en el botón de actualizar para volver a
          buscar.
        </Alert>
      )}
      <div>
        <Field label="Impresora" hint="Impresora térmica de 58mm conectada a este terminal">
          <SelectField
            placeholder="Selecciona una impresora"
            value={printerName}
            onValueChange={(name) => onChange({ printerName: name })}
          >
            {found.map(({ name, displayName, isDefault }) => (
              <SelectItem key={name} value={name}>
                {isDefault ? `${displayName} (Predeterminada)` : displayName}
              </SelectItem>
            ))}
            {isMissing && <SelectItem value={printerName}>{`${printerName} (no detectada)`}</SelectItem>}
          </SelectField>
        </Field>
        <LabeledCheckbox
          label="Imprimir ticket automáticamente al completar la venta"
          checked={autoPrintTicket}
          onCheckedChange={(checked) => onChange({ autoPrintTicket: checked })}
        />
      </div>
      <Button
        variant="neutral"
        icon={<Printer aria-hidden />}
        isLoading={testPrint.isPending}
        disabledReason={!printerName && 'Por favor, selecciona una impresora primero'}
        onClick={() => testPrint.mutate(printerName!)}
        className="self-start"
      >
        Imprimir Prueba
      </Button>
    </SettingsCard>
  );
}
