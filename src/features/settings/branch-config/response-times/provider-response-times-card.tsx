/** After how long an order that its provider has not attended turns amber and red, for each priority. */
import { useId } from 'react';
import { InsigniaDePrioridad } from '@/common/orders/priority-badge';
import { TONOS_DE_URGENCIA } from '@/common/orders/urgency-chip';
import { PISTAS_DE_PRIORIDAD, PRIORIDADES_DE_ORDEN, priorityWord } from '@/common/rules/orders/priority';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardFooter } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Input } from '@/common/ui/fields/input';
import { NativeSelect } from '@/common/ui/fields/select-field';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { NOTHING_TO_SAVE, SaveButton, SettingsForm } from '@/features/settings/layout/public/settings-form';
import { ConfigTab } from '../config-tab';
import {
  type PriorityFields,
  RESPONSE_TIME_UNIT_LABELS,
  type ResponseField,
  responsePreviewTexts,
} from './response-fields';
import { useResponseTimesForm } from './use-response-times-form';

/**
 * `level` indexes the fields and errors of the form, which is why `as const` must keep it as a
 * literal. The array's order sets the columns, and `label` is also the start of each field's
 * accessible name.
 */
const LEVELS = [
  { level: 'ambar', label: 'Ámbar a las', dot: TONOS_DE_URGENCIA.warning.dot },
  { level: 'rojo', label: 'Rojo a las', dot: TONOS_DE_URGENCIA.critical.dot },
] as const;

const LOADING = 'Cargando los tiempos guardados de la sucursal…';
const UNREADABLE =
  'No se pudieron leer los tiempos guardados de la sucursal (es una lectura de este equipo, no de internet). Vuelve a abrir la pestaña; si sigue, reinicia la aplicación.';

/**
 * Shows the form and holds no state of its own: `useResponseTimesForm` owns the typed fields,
 * their errors and the save. An edit travels up as priority, level and the complete field, and
 * returns as new fields that feed both the input and the preview in the same row.
 */
export function ProviderResponseTimesCard({ branchId }: { branchId: string }) {
  const form = useResponseTimesForm(branchId);
  // False once the times are read, whatever `hasFailed` says, so a later failure doesn't cover
  // times already on screen. Until then it is the text to show, and it does double duty as the
  // alert and as the reason why saving is disabled.
  const notRead = !form.isRead && (form.hasFailed ? UNREADABLE : LOADING);
  // Until the stored times are read the fields are disabled and nothing counts as unsaved, so
  // values that aren't the branch's own can't be edited and saved over the real ones. The button
  // gives `notRead` before "nothing to save", because without a read there is nothing to compare
  // with. The preview follows what is typed, so its effect is visible before saving.
  return (
    <ConfigTab
      title="Tiempos de respuesta de proveedores"
      intro="Cuándo se pinta en ámbar o en rojo una orden de mantenimiento o un pedido que el proveedor no ha atendido, según su prioridad. Se ve igual en su portal y en el desk. La prioridad se elige al pedir y se puede cambiar en la hoja de la orden."
    >
      {notRead && <Alert kind={form.hasFailed ? 'danger' : 'info'}>{notRead}</Alert>}
      <SettingsForm
        access="settings.branch_config.save"
        onSave={form.save}
        isUnsaved={form.isRead && !form.isUnchanged}
      >
        <Card className="overflow-hidden">
          <Table aria-label="Tiempos por prioridad">
            <TableHeader>
              <TableRow>
                <TableHead>Prioridad</TableHead>
                {LEVELS.map(({ label, dot }) => (
                  <TableHead key={label} className="w-52">
                    <span aria-hidden className={`mr-1.5 inline-block size-2 rounded-full ${dot}`} />
                    {label}
                  </TableHead>
                ))}
                <TableHead className="w-88">Así se ve sin atender</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {PRIORIDADES_DE_ORDEN.map((priority) => (
                <TableRow key={priority} className="align-top *:pt-3 *:whitespace-normal">
                  <TableCell>
                    <InsigniaDePrioridad prioridad={priority} conNormal />
                    <p className="text-xs text-secondary">{PISTAS_DE_PRIORIDAD[priority]}</p>
                  </TableCell>
                  {LEVELS.map(({ level, label }) => (
                    <TableCell key={level}>
                      <DurationField
                        name={`${label}, prioridad ${priorityWord(priority)}`}
                        field={form.fields[priority][level]}
                        error={form.errors[priority][level]}
                        disabled={!form.isRead || form.isSaving}
                        onChange={(field) => form.change(priority, level, field)}
                      />
                    </TableCell>
                  ))}
                  <TableCell>
                    <PreviewChips {...form.fields[priority]} />
                  </TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
          <CardFooter>
            Lo que el proveedor ya aceptó se mide contra la fecha que prometió (entrega o visita): ámbar el mismo día y
            rojo si ya pasó. Lo que espera al gimnasio —una refacción por aprobar— no se pinta.
          </CardFooter>
        </Card>
        <SaveButton isLoading={form.isSaving} disabledReason={notRead || (form.isUnchanged && NOTHING_TO_SAVE)}>
          Guardar tiempos de respuesta
        </SaveButton>
      </SettingsForm>
    </ConfigTab>
  );
}

interface DurationFieldProps {
  /**
   * The field has no visible label, so this is its accessible name. It joins level and priority to
   * tell the six fields apart.
   */
  name: string;
  field: ResponseField;
  error: string | undefined;
  disabled: boolean;
  /**
   * Gets the complete field, with the half that did not change copied in.
   */
  onChange: (field: ResponseField) => void;
}

/**
 * A number and its unit edited as one value. Changing the unit does not convert the number: 2
 * hours switched to minutes becomes 2 minutes. The number stays as typed text, so an empty or
 * wrong entry remains visible beside its error instead of being swallowed.
 */
function DurationField({ name, field, error, disabled, onChange }: DurationFieldProps) {
  // Six of these are on the page at once, so each needs its own id to point to its own error line.
  const errorId = useId();
  // The input refers to the error line only while there is an error. The box around that line
  // keeps a minimum height, so a one-line message doesn't push the table about. The options are
  // the keys of `RESPONSE_TIME_UNIT_LABELS`, and the cast on the unit holds as long as those match
  // the units that can be converted.
  return (
    <>
      <div className="flex gap-2">
        <Input
          aria-label={name}
          aria-invalid={Boolean(error)}
          aria-describedby={error && errorId}
          inputMode="numeric"
          disabled={disabled}
          value={field.valor}
          onChange={({ target }) => onChange({ ...field, valor: target.value })}
          className="w-18 text-right tabular-nums"
        />
        <NativeSelect
          aria-label={`Unidad: ${name}`}
          disabled={disabled}
          value={field.unidad}
          onChange={({ target }) => onChange({ ...field, unidad: target.value as ResponseField['unidad'] })}
          className="h-10"
        >
          {Object.entries(RESPONSE_TIME_UNIT_LABELS).map(([unit, label]) => (
            <option key={unit} value={unit}>
              {label}
            </option>
          ))}
        </NativeSelect>
      </div>
      <div className="my-0.5 min-h-4">
        <ErrorLine id={errorId}>{error}</ErrorLine>
      </div>
    </>
  );
}

/**
 * Reads the typed fields, not the stored ones. Amber at 2 h and red at 4 h give "Antes de 2 h",
 * "De 2 h a 4 h" and "Después de 4 h"; a time with an error of its own appears as a dash.
 */
function PreviewChips(fields: PriorityFields) {
  const texts = responsePreviewTexts(fields);
  // The tones run in the order in which an order passes through them, and each must be a key both
  // of `texts` and of `TONOS_DE_URGENCIA`.
  return (
    <div className="flex min-h-10 flex-wrap items-center gap-1.5">
      {(['ok', 'warning', 'critical'] as const).map((tone) => (
        <Badge key={tone} color={TONOS_DE_URGENCIA[tone].fill}>
          {texts[tone]}
        </Badge>
      ))}
    </div>
  );
}
