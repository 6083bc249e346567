/** Adds a run of numbered lockers at once, such as. */
import { CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { formatMoney } from '@/common/money/money-display';
import { bulkCount, bulkLabel, bulkPreview, MAX_BULK_LOCKERS } from '@/common/rules/lockers/bulk-numbers';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Notice } from '@/common/ui/feedback/notice';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/common/ui/overlays/dialog';
import { LOCKER_SIZES, type LockerSize } from '@main/powersync/tables/enums';
import { lockers } from '@main/powersync/tables/reception.tables';
import { LOCKER_SIZE_OPTIONS, sizeLabel } from './locker-texts';
import { useBulkCreateLockers } from './use-locker-changes';
import { useLockerPricingConfig } from './use-lockers';

/**
 * Checks types and choices, not the range: an end below the start passes here and is stopped by
 * blockedReason instead. padLength is a string because the select works with string values, so it
 * is turned into a number before it is used for labels or sent.
 */
const schema = z.object({
  startNumber: z.number(),
  endNumber: z.number(),
  prefix: z.string(),
  suffix: z.string(),
  padLength: z.enum(['1', '2', '3']),
  size: z.enum(LOCKER_SIZES),
  applyDefaultPricing: z.boolean(),
});
type BulkCreateValues = z.infer<typeof schema>;

/**
 * Valid as they stand: 1 to 10 with two digits gives 10 lockers, 01 to 10, so the form can be
 * submitted untouched. MEDIUM is also the size whose default prices are looked up first.
 */
const BULK_CREATE_DEFAULTS: BulkCreateValues = {
  startNumber: 1,
  endNumber: 10,
  prefix: '',
  suffix: '',
  padLength: '2',
  size: 'MEDIUM',
  applyDefaultPricing: true,
};

/**
 * The keys must match the padLength choices in the schema, since they become the option values.
 * Keys that look like integers are listed in ascending order, so the options run 1, 2, 3.
 */
const DIGITS = { '1': '1 (1, 2, 3...)', '2': '2 (01, 02, 03...)', '3': '3 (001, 002, 003...)' };

/** With four digits between them, a label just fits its column. */
const AFFIX_LENGTH = 8;
/**
 * Read from the table's column, so the check in blockedReason follows the column when its length
 * changes.
 */
const LABEL_LENGTH = lockers.columns.number.maxLength;

/** Takes whole numbers from 0 on, and keeps the last one while the field holds anything else. */
const wholeNumber = (onChange: (value: number) => void) => (value: number | null) => {
  // An emptied field gives null and is not passed on, so the form value stays a number, as the
  // schema and the count need. Fractions are cut, not rounded: 3.7 becomes 3.
  if (value !== null && value >= 0) onChange(Math.trunc(value));
};

interface LockerBulkCreateDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  branchId: string;
  /**
   * Asked for the size chosen in the form. It decides about a warning and does not block the
   * creation.
   */
  hasUnsavedPrices: (size: LockerSize) => boolean;
}

/** Mount it anew for each opening. */
export function LockerBulkCreateDialog(props: LockerBulkCreateDialogProps) {
  const { open, onOpenChange, branchId, hasUnsavedPrices } = props;
  // The values live as long as this component, and so does the result below; that is why a new
  // opening needs a new mount.
  const form = useZodForm(schema, BULK_CREATE_DEFAULTS);
  const { control } = form;
  // Watching the whole form renders again on each change, so the count, the preview, the submit
  // label and the blocking reason follow the typing. The cast holds because the form starts with a
  // value for each field.
  const values = useWatch({ control }) as BulkCreateValues;
  const creating = useBulkCreateLockers();
  // Null until a run has been created. isShown picks which of the two dialogs is open; the figures
  // are kept when it turns false, so the text of the result dialog does not lose them.
  const [result, setResult] = useState<{ created: number; skipped: number; isShown: boolean } | null>(null);
  const mayCreate = usePermissionGuard({ access: 'resources.locker_config.bulk' }).hasAccess;
  const count = bulkCount(values);
  // What bulkLabel and bulkPreview take: the form values with the digits as a number.
  const label = { ...values, padLength: Number(values.padLength) };

  // Gives the first reason that applies, so the order decides what the user reads: permission,
  // then too many, then too long a name, then an empty range, and last whatever the mutation
  // itself reports. For 1 to 201 the count is 201, above the limit of 200, and the length is not
  // looked at.
  function blockedReason() {
    if (!mayCreate) return 'No tienes permiso para crear casilleros en lote';
    if (count > MAX_BULK_LOCKERS)
      return `No se pueden crear más de ${MAX_BULK_LOCKERS} casilleros a la vez. Reduce el rango.`;
    // Checking the last number is enough, because no number in the range has more digits. With
    // Planta-A, 10009 and -Mujeres the label has 8 + 5 + 8 = 21 characters, one more than the 20
    // allowed, though both affixes fit their inputs.
    if (bulkLabel(label, values.endNumber).length > LABEL_LENGTH)
      return `Un casillero no puede llamarse con más de ${LABEL_LENGTH} caracteres. Acorta el prefijo o el sufijo.`;
    return count === 0 ? 'Revisa el rango de números' : creating.reason;
  }

  // Sends the run and moves on to the result dialog. The affixes and the digits are taken out of
  // the values because they need treatment: a blank affix is left out of the request altogether,
  // and the digits go as a number. The rest is sent as it is.
  async function create({ prefix, suffix, padLength, ...rest }: BulkCreateValues) {
    try {
      // A count that the answer lacks is taken as 0, so the result text has a number to show.
      const { created = 0, skipped = 0 } = await creating.mutateAsync({
        ...rest,
        branchId,
        padLength: Number(padLength),
        ...(prefix && { prefix }),
        ...(suffix && { suffix }),
      });
      // Closes the form and opens the result in one step, since both open props depend on isShown.
      setResult({ created, skipped, isShown: true });
    } catch {
      // The action has told the user.
    }
    // Returned after success too, because the switch to the result dialog is made through the
    // state above and not by the form. After a failure that state is unchanged, so the form's open
    // prop stays true and the user can try again.
    return false;
  }

  return (
    <>
      <FormDialog
        form={form}
        open={open && !result?.isShown}
        onOpenChange={onOpenChange}
        title="Creación en Lote de Casilleros"
        description="Crea múltiples casilleros a la vez con numeración automática"
        submitLabel={`Crear ${count} Casillero${count === 1 ? '' : 's'}`}
        disabledReason={blockedReason()}
        closesAtOnce
        onSubmit={create}
      >
        <FormField control={control} name="startNumber" label="Número Inicial *">
          {({ onChange, ...field }) => (
            <NumberInput {...field} onChange={wholeNumber(onChange)} min={0} placeholder="1" />
          )}
        </FormField>
        <FormField control={control} name="endNumber" label="Número Final *">
          {({ onChange, ...field }) => (
            <NumberInput {...field} onChange={wholeNumber(onChange)} min={0} placeholder="10" />
          )}
        </FormField>
        <div className="col-span-2 grid grid-cols-3 gap-x-4">
          <FormField control={control} name="prefix" label="Prefijo">
            {(field) => <Input {...field} maxLength={AFFIX_LENGTH} placeholder="Ej: A-" />}
          </FormField>
          <FormField control={control} name="suffix" label="Sufijo">
            {(field) => <Input {...field} maxLength={AFFIX_LENGTH} placeholder="Ej: -PB" />}
          </FormField>
          <FormField control={control} name="padLength" label="Dígitos">
            {({ onChange, ...field }) => (
              <SelectField {...field} onValueChange={onChange}>
                {Object.entries(DIGITS).map(([length, label]) => (
                  <SelectItem key={length} value={length}>
                    {label}
                  </SelectItem>
                ))}
              </SelectField>
            )}
          </FormField>
        </div>
        <FormField control={control} name="size" label="Tamaño de Casilleros" className="col-span-2">
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange}>
              {LOCKER_SIZE_OPTIONS.map(({ size, label, description }) => (
                <SelectItem key={size} value={size}>
                  {label} · {description}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
        <section className="col-span-2 flex flex-wrap items-center gap-1.5 pb-2">
          <h3 className="mr-1 text-sm font-medium">Vista Previa ({count} casilleros)</h3>
          {bulkPreview(label).map((text) => (
            <Badge key={text} className="tabular-nums">
              {text}
            </Badge>
          ))}
        </section>
        <div className="col-span-2 flex flex-col gap-2 pb-3">
          <FormSwitch
            checked={values.applyDefaultPricing}
            onChange={(checked) => form.setValue('applyDefaultPricing', checked)}
            size={values.size}
          />
          {values.applyDefaultPricing && hasUnsavedPrices(values.size) && (
            <Alert kind="warning">
              Los precios que cambiaste para este tamaño no están guardados: no se aplicarán.
            </Alert>
          )}
          {values.applyDefaultPricing && <DefaultPrices branchId={branchId} size={values.size} />}
        </div>
      </FormDialog>
      <Dialog open={open && Boolean(result?.isShown)} onOpenChange={(next) => onOpenChange(next)}>
        <DialogContent>
          <Notice
            icon={<CircleCheck aria-hidden className="text-success!" />}
            title={<DialogTitle>¡Casilleros Creados!</DialogTitle>}
            description={
              <>
                Se crearon {result?.created} casilleros exitosamente.
                {Boolean(result?.skipped) && <> {result?.skipped} números omitidos por duplicado.</>}
              </>
            }
          />
          <DialogFooter>
            <Button variant="neutral" onClick={() => setResult(result && { ...result, isShown: false })}>
              Crear más casilleros
            </Button>
            <Button onClick={() => onOpenChange(false)}>Cerrar</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}

interface FormSwitchProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  /**
   * Used just for the help text, which names the size whose prices would be applied.
   */
  size: BulkCreateValues['size'];
}

const FormSwitch = ({ checked, onChange, size }: FormSwitchProps) => (
  <LabeledSwitch
    checked={checked}
    onCheckedChange={onChange}
    label="Aplicar Precios por Defecto"
    help={`Usa la configuración de precios para tamaño ${sizeLabel(size)}`}
  />
);

/**
 * Shows what the switch would apply, and is mounted only while the switch is on. The order of the
 * early returns matters: an error comes first, then nothing while there are no prices to read,
 * then the warning, then the list.
 */
function DefaultPrices({ branchId, size }: { branchId: string; size: BulkCreateValues['size'] }) {
  const { data, error } = useLockerPricingConfig(branchId);
  // The configuration is asked for by branch and the size picked from it here, so another size
  // needs no other argument to the hook.
  const prices = data?.[size];
  if (error) return <Alert kind="danger">{error.message}</Alert>;
  if (!prices) return null;
  // An entry without an id stands for a size with no saved prices. It gets a warning instead of a
  // row of dashes, and does not stop the creation.
  if (!prices.id)
    return (
      <Alert kind="warning">No hay precios configurados para este tamaño. Los casilleros se crearán sin precios.</Alert>
    );
  // Tests for null and not for a falsy value, so a price of 0 is shown as an amount and a dash
  // means that none is set.
  const shown = (price: number | null) => (price === null ? '-' : formatMoney(price));
  return (
    <div className="rounded-control bg-recessed px-3.5 py-2.5 text-sm">
      <p className="font-medium">Precios configurados</p>
      <dl className="flex flex-wrap gap-x-5 text-secondary tabular-nums [&_dt]:mr-1 [&_div]:flex">
        {(
          [
            ['Diario:', prices.dailyPrice],
            ['Semanal:', prices.weeklyPrice],
            ['Mensual:', prices.monthlyPrice],
            ['Anual:', prices.yearlyPrice],
          ] as const
        ).map(([label, price]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd className="text-main">{shown(price)}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
