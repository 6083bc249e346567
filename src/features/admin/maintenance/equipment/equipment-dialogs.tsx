/** The dialogs that add and edit a machine with its preventive plan. */
import { Dumbbell, HeartPulse, Package, PersonStanding, Weight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Controller, useWatch } from 'react-hook-form';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { compareInstants } from '@/common/days/timestamps';
import { mergeClassNames } from '@/common/ui/class-names';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import type { Equipment } from '@main/powersync/tables/row-types';
import { useEquipmentOrders } from '../public/orders';
import { useCreateEquipment, useUpdateEquipment } from './equipment';
import {
  EQUIPMENT_FORM_DEFAULTS,
  type EquipmentFormValues,
  equipmentFormSchema,
  missingFieldsHint,
  toEquipmentRow,
  valuesOfEquipment,
} from './equipment-form';
import { CATEGORIAS_DE_EQUIPO } from './equipment-labels';
import { type CambioDeFoto, type FotoDeEquipo, resolverCambioDeFoto } from './equipment-photo';
import type { PlanHistory } from './next-service-preview';
import { EquipmentPhotoField } from './photo-field';
import { PreventivePlanSection } from './preventive-plan-section';

/**
 * The inputs take their maxLength from the table's columns, so a change of a column's limit
 * reaches the form by itself.
 */
const { columns } = equipment;

interface DialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * The order of the keys is the order of the buttons, which stand in a row of five. A key is stored
 * as the category and also finds its text in CATEGORIAS_DE_EQUIPO; a key without an entry there
 * would give a button with an icon and no text.
 */
const CATEGORY_ICONS = {
  CARDIO: HeartPulse,
  STRENGTH: Dumbbell,
  FREE_WEIGHTS: Weight,
  FUNCTIONAL: PersonStanding,
  OTHER: Package,
};

/**
 * The keys are stored as the machine's status. The retired one has a short label for the narrow
 * button and the full wording as its title.
 */
const STATUS_OPTIONS = [
  { key: 'OPERATIONAL', label: 'Operativo' },
  { key: 'OUT_OF_SERVICE', label: 'Fuera de servicio' },
  { key: 'RETIRED', label: 'De baja', title: 'Dado de baja' },
];

/**
 * What differs between adding and editing. The form itself knows neither the mutation nor the
 * record, so each dialog brings its starting values, its texts and the write.
 */
interface EquipmentFormProps extends DialogProps {
  title: string;
  description: string;
  submitLabel: string;
  defaultValues: EquipmentFormValues;
  currentPhotoKey?: string | null;
  /**
   * The instants from which the plan section can count the next service: the last completed order,
   * if there is one, and the creation of the machine.
   */
  history: PlanHistory;
  isEdit?: boolean;
  /** Gets what is to be written of the photo. Throws when nothing was saved. */
  onSave: (values: EquipmentFormValues, photo: Partial<FotoDeEquipo>) => Promise<unknown>;
  /**
   * One of these two texts is shown after a save, depending on whether the photo gave a warning.
   */
  saved: string;
  savedWithoutPhoto: string;
}

/**
 * The form behind both dialogs. It holds the typed values and the chosen photo apart, and brings
 * them together in save, where onSave receives both. The plan section works on the same form
 * object, so its fields are validated and submitted with the others.
 */
function EquipmentForm(props: EquipmentFormProps) {
  const { defaultValues, currentPhotoKey = null, history, isEdit = false, onSave } = props;
  const zone = useGymTimeZone();
  // Each call builds a new schema, so it is kept until the zone changes. The zone matters because
  // the last service may not lie after the gym's today.
  const schema = useMemo(() => equipmentFormSchema(zone), [zone]);
  // The photo is no field of the schema: it is held as a change against the stored one, and "keep"
  // means that the user touched nothing. It goes to useZodForm separately, as alsoEdited, because
  // the form's own values don't show that a photo was picked.
  const [photo, setPhoto] = useState<CambioDeFoto>({ kind: 'keep' });
  const form = useZodForm(schema, defaultValues, { alsoEdited: { photo } });
  const { control } = form;
  // Watches just the four fields that missingFieldsHint reads, so the reason under the disabled
  // button follows the typing, while a change in the notes doesn't render the whole form again.
  const [name, category, scheduled, maintenanceIntervalDays] = useWatch({
    control,
    name: ['name', 'category', 'scheduled', 'maintenanceIntervalDays'],
  });

  // Runs with the submitted values. The order matters: the photo is resolved first because its
  // patch is written together with the row, and the toast comes last because a rejected onSave
  // must not be followed by a message of success.
  async function save(values: EquipmentFormValues) {
    // A photo that could not be stored comes back as a warning and not as an exception, so the
    // machine is still written with whatever the patch holds.
    const { patch, warning } = await resolverCambioDeFoto(photo);
    await onSave(values, patch);
    // Both outcomes mean that the row was saved. The warning adds why the photo is not part of it.
    if (warning) toast.warning(props.savedWithoutPhoto, { description: warning });
    else toast.success(props.saved);
  }

  // The disabled reason is null once nothing is missing. It covers missing fields only; a last
  // service in the future, for example, is left to the schema.
  return (
    <FormDialog
      form={form}
      open={props.open}
      onOpenChange={props.onOpenChange}
      title={props.title}
      description={props.description}
      size="extraWide"
      submitLabel={props.submitLabel}
      busyLabel="Guardando..."
      disabledReason={missingFieldsHint({ name, category, scheduled, maintenanceIntervalDays })}
      onSubmit={save}
    >
      <div className="col-span-2 grid items-start gap-x-6 gap-y-3 md:grid-cols-[minmax(0,1fr)_18.5rem]">
        <div className="grid grid-cols-6 gap-x-3 gap-y-1">
          <div className="col-span-6 mb-2 flex gap-4">
            <EquipmentPhotoField currentKey={currentPhotoKey} change={photo} onChange={setPhoto} />
            <FormField
              control={control}
              name="name"
              label="Nombre"
              hint="Foto: JPG, PNG o WebP, hasta 5 MB. Se sube al guardar y necesita conexión."
              className="flex-1"
            >
              {(field) => <Input {...field} autoFocus maxLength={columns.name.maxLength} placeholder="Caminadora #3" />}
            </FormField>
          </div>
          <Controller
            control={control}
            name="category"
            render={({ field: { value, onChange } }) => (
              <div role="group" aria-label="Categoría" className="col-span-6 mb-2 flex flex-col gap-1">
                <span className="text-sm font-medium">Categoría</span>
                <div className="grid grid-cols-5 gap-1.5">
                  {Object.entries(CATEGORY_ICONS).map(([key, Icon]) => (
                    <button
                      key={key}
                      type="button"
                      aria-pressed={value === key}
                      onClick={() => onChange(key)}
                      className={mergeClassNames(
                        'flex h-14 flex-col items-center justify-center gap-1 rounded-control border border-line-strong text-xs hover:bg-hovered',
                        'aria-pressed:border-accent-tone aria-pressed:bg-accent-soft aria-pressed:font-medium',
                      )}
                    >
                      <Icon aria-hidden className="size-4" />
                      {CATEGORIAS_DE_EQUIPO[key]}
                    </button>
                  ))}
                </div>
              </div>
            )}
          />
          <FormField control={control} name="brand" label="Marca" optional className="col-span-2">
            {(field) => <Input {...field} maxLength={columns.brand.maxLength} placeholder="Life Fitness" />}
          </FormField>
          <FormField control={control} name="model" label="Modelo" className="col-span-2">
            {(field) => <Input {...field} maxLength={columns.model.maxLength} placeholder="T5" />}
          </FormField>
          <FormField control={control} name="serialNumber" label="N.º de serie" className="col-span-2">
            {(field) => <Input {...field} maxLength={columns.serial_number.maxLength} />}
          </FormField>
          <div className="col-span-6 flex gap-3">
            <FormField control={control} name="location" label="Ubicación" optional className="flex-1">
              {(field) => (
                <Input {...field} maxLength={columns.location.maxLength} placeholder="Área de cardio, fila 2" />
              )}
            </FormField>
            <Controller
              control={control}
              name="status"
              render={({ field: { value, onChange } }) => (
                <div className="flex flex-col gap-1">
                  <span className="text-sm font-medium">Estado</span>
                  <ToggleGroup
                    label="Estado"
                    options={STATUS_OPTIONS}
                    isPressed={(key) => key === value}
                    onPress={onChange}
                  />
                </div>
              )}
            />
          </div>
          <FormField control={control} name="notes" label="Notas" optional className="col-span-6">
            {(field) => (
              <Textarea
                {...field}
                rows={2}
                className="resize-none"
                placeholder="Garantía, detalles del proveedor, algo que el técnico deba saber…"
              />
            )}
          </FormField>
        </div>
        <PreventivePlanSection form={form} history={history} isEdit={isEdit} />
      </div>
    </FormDialog>
  );
}

/** Mount it anew for each opening. */
export function AddEquipmentDialog(dialog: DialogProps) {
  // The photo patch is spread after the row, so the insert carries the photo's fields too and no
  // second write is needed.
  const creating = useCreateEquipment();
  const zone = useGymTimeZone();
  // Taken once at mounting. A new instant on each render would give the plan section a moving
  // start to count from. The row gets its own creation time when it is written.
  const [createdAt] = useState(() => new Date().toISOString());
  return (
    <EquipmentForm
      {...dialog}
      title="Agregar equipo"
      description="Lo indispensable es el nombre y la categoría. Lo demás puede esperar."
      submitLabel="Agregar equipo"
      defaultValues={EQUIPMENT_FORM_DEFAULTS}
      history={{ lastCompletedAt: null, createdAt }}
      saved="Equipo agregado"
      savedWithoutPhoto="Equipo agregado sin foto"
      onSave={(values, photo) => creating.mutateAsync({ ...toEquipmentRow(values, zone), ...photo })}
    />
  );
}

/** Mount it anew for each opening. */
export function EditEquipmentDialog({ equipment: current, ...dialog }: DialogProps & { equipment: Equipment }) {
  // What the user started from: what another desk changes meanwhile is not this user's change.
  const [equipment] = useState(current);
  // From here on the record is the one frozen at mounting, so a later sync changes neither the
  // starting values nor the comparison at saving.
  const updating = useUpdateEquipment();
  const zone = useGymTimeZone();
  // Unlike the record, the orders stay live: one completed while the dialog is open moves the
  // start of the plan's count at once.
  const orders = useEquipmentOrders(equipment.id);
  // Stands in for the creation time of a record that has none, and stays the same for as long as
  // the dialog is mounted.
  const [openedAt] = useState(() => new Date().toISOString());
  // The latest completion, whatever order the list comes in. With completions on 10 March and 5
  // April it ends at 5 April. While the orders are loading, or when none is completed, the result
  // is the initial null and the creation counts instead.
  const lastCompletedAt = (orders.data ?? [])
    .filter(({ status }) => status === 'COMPLETED')
    .map(({ completedAt }) => completedAt)
    .reduce((latest, at) => (compareInstants(at, latest) > 0 ? at : latest), null);
  // Serves twice: as what the form starts with and as what the save compares against. Both must
  // come from the same frozen record, or a change from another desk would look like one made here.
  const before = valuesOfEquipment(equipment, zone);
  return (
    <EquipmentForm
      {...dialog}
      title="Editar equipo"
      description={equipment.name}
      submitLabel="Guardar cambios"
      defaultValues={before}
      currentPhotoKey={equipment.photoR2Key}
      history={{ lastCompletedAt, createdAt: equipment.createdAt ?? openedAt }}
      isEdit
      saved="Equipo actualizado"
      savedWithoutPhoto="Equipo actualizado sin la foto nueva"
      onSave={async (values, photo) => {
        // Both sides pass through toEquipmentRow, so only real differences remain. A space typed
        // after the brand is trimmed away on one side and matches the other. A last service stored
        // at 08:00 becomes noon on both sides, so a day that wasn't touched is not written again.
        // The photo is no form value and is added after the comparison.
        const data = {
          ...changedValues(toEquipmentRow(values, zone), toEquipmentRow(before, zone), 'name', 'category', 'status'),
          ...photo,
        };
        // Awaited so that a failed update rejects onSave, and the form shows no success.
        await updating.mutateAsync({ id: equipment.id, data });
      }}
    />
  );
}
