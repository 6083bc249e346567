/** The dialogs that add and edit a supplier. */
import { z } from 'zod';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm, type ZodForm } from '@/common/ui/forms/use-zod-form';
import {
  type SupplierInput,
  useActualizarProveedor,
  useCrearProveedor,
} from '@/features/inventory/products/public/use-product-changes';
import { suppliers } from '@main/powersync/tables/products.tables';
import type { Supplier } from '@main/powersync/tables/row-types';

/**
 * The lengths come from the table's definition, so the inputs stop where the columns do and need
 * no change here when a column's limit moves.
 */
const { name: NAME, contact_person: CONTACT, email: EMAIL } = suppliers.columns;

/**
 * A form holds text in every field, so an absent email is '' and needs its own branch beside
 * z.email. For the name, min counts spaces while refine trims first: "A " passes min with two
 * characters and fails refine with one. The trimming serves the test alone, so the submitted name
 * keeps its outer spaces.
 */
const supplierFormSchema = z.object({
  name: z
    .string()
    .min(2, 'El nombre debe tener al menos 2 caracteres')
    .refine((name) => name.trim().length >= 2, {
      message: 'El nombre debe tener al menos 2 caracteres',
    }),
  contactPerson: z.string(),
  phone: z.string(),
  email: z.union([z.literal(''), z.email('Ingresa un correo electrónico válido')]),
  address: z.string(),
  notes: z.string(),
});

/**
 * Derived from the schema, so a field added there must also join FIELDS and the inputs of Fields.
 */
type SupplierValues = z.infer<typeof supplierFormSchema>;

/**
 * Must name each key of the schema. The cast in valuesOf hides a forgotten one from the type
 * checker, and that field would start as undefined instead of ''.
 */
const FIELDS = ['name', 'contactPerson', 'phone', 'email', 'address', 'notes'] as const;

/**
 * Null and absent both become '', which the inputs need. A supplier with name 'Café' and phone
 * null gives 'Café' and '' for the other five; without an argument all six are ''.
 */
const valuesOf = (supplier: Partial<Supplier> = {}): SupplierValues =>
  Object.fromEntries(FIELDS.map((field) => [field, supplier[field] ?? ''])) as SupplierValues;

/** What was left empty stays out of a new record. */
const toNewSupplier = ({ name, ...optional }: SupplierValues): SupplierInput => ({
  name,
  ...Object.fromEntries(Object.entries(optional).filter(([, text]) => text !== '')),
  isActive: true,
});

/**
 * Shared by both dialogs, so a change here shows when adding and when editing.
 */
const Fields = ({ form: { control } }: { form: ZodForm<SupplierValues> }) => (
  <>
    <FormField control={control} name="name" label="Nombre*" className="col-span-2">
      {(field) => <Input {...field} maxLength={NAME.maxLength} autoFocus placeholder="Nombre del proveedor" />}
    </FormField>
    <FormField control={control} name="contactPerson" label="Persona de Contacto">
      {(field) => <Input {...field} maxLength={CONTACT.maxLength} placeholder="Nombre del contacto" />}
    </FormField>
    <FormField control={control} name="phone" label="Teléfono">
      {(field) => <PhoneInput {...field} />}
    </FormField>
    <FormField control={control} name="email" label="Correo Electrónico" className="col-span-2">
      {(field) => <Input {...field} type="email" maxLength={EMAIL.maxLength} placeholder="ventas@proveedor.example" />}
    </FormField>
    <FormField control={control} name="address" label="Dirección" className="col-span-2">
      {(field) => <Input {...field} placeholder="Dirección del proveedor" />}
    </FormField>
    <FormField control={control} name="notes" label="Notas" className="col-span-2">
      {(field) => <Textarea {...field} rows={3} className="resize-none" placeholder="Notas adicionales" />}
    </FormField>
  </>
);

interface DialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Starts from six empty texts. There is no field for the active state: toNewSupplier sets it to
 * true.
 */
export function AddSupplierDialog({ open, onOpenChange }: DialogProps) {
  const form = useZodForm(supplierFormSchema, valuesOf());
  const creating = useCrearProveedor();
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Agregar Proveedor"
      description="Ingresa los datos del nuevo proveedor."
      submitLabel="Guardar Proveedor"
      busyLabel="Guardando..."
      onSubmit={async (values) => {
        // Name 'Aqua' with a phone and the rest empty is sent as name, phone and isActive.
        // Awaiting it matters: when the write fails, the rejection leaves this handler before the
        // success message.
        await creating.mutateAsync(toNewSupplier(values));
        toast.success('Proveedor agregado', { description: `El proveedor ${values.name} ha sido agregado.` });
      }}
    >
      <Fields form={form} />
    </FormDialog>
  );
}

/** Mount it anew for each opening. */
export function EditSupplierDialog({ open, onOpenChange, supplier }: DialogProps & { supplier: Supplier }) {
  // Serves twice: as the form's starting values and as what the submitted ones are compared with.
  // Both must come from the same valuesOf, or a null in the record would differ from the '' in its
  // field.
  const before = valuesOf(supplier);
  const form = useZodForm(supplierFormSchema, before);
  const updating = useActualizarProveedor();
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Editar Proveedor"
      description="Modifica los datos del proveedor."
      submitLabel="Guardar Cambios"
      busyLabel="Guardando..."
      onSubmit={async (values) => {
        // Sends the differences rather than the whole record. Emptying "Notas" of a supplier that
        // had 'Lunes' stores null there and leaves its phone as it was, extension included.
        await updating.mutateAsync({ id: supplier.id, data: changedValues(values, before, 'name') });
        // Uses the submitted name, so after a renaming the message shows the new one.
        toast.success('Proveedor actualizado', { description: `${values.name} ha sido actualizado correctamente.` });
      }}
    >
      <Fields form={form} />
    </FormDialog>
  );
}
