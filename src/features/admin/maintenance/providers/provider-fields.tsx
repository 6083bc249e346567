/** The fields of a technician, in both dialogs. */
import type { ReactNode } from 'react';
import { Controller } from 'react-hook-form';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import type { ProviderValues } from './provider-form';

interface ProviderFieldsProps {
  form: ZodForm<ProviderValues>;
  /**
   * A node rather than text, so a caller can pass the result of a condition, such as false while
   * access is off, and no hint appears.
   */
  emailHint?: ReactNode;
  /**
   * Changes how the field is marked, not what is accepted: the schema lets a blank email through,
   * and providerFormHint is what holds back saving when access needs one.
   */
  needsEmail?: boolean;
  /** Between the notes and the availability. */
  children?: ReactNode;
}

/**
 * The length limits of the inputs come from the table's own columns, so a limit changed there
 * reaches the form without an edit here.
 */
const { columns } = maintenanceProviders;

/**
 * Returns a fragment, not a wrapper, so the fields become direct children of the dialog's layout
 * and their col-span-2 classes apply there. Most fields spread the form's field onto the input;
 * isActive goes through Controller instead, because a switch takes checked and onCheckedChange
 * rather than value and onChange. Names must match the keys of ProviderValues.
 */
export const ProviderFields = ({ form: { control }, emailHint, needsEmail, children }: ProviderFieldsProps) => (
  <>
    <FormField control={control} name="name" label="Nombre" className="col-span-2">
      {(field) => <Input {...field} maxLength={columns.name.maxLength} autoFocus placeholder="Ramiro Cárdenas" />}
    </FormField>
    <FormField control={control} name="company" label="Empresa" optional>
      {(field) => <Input {...field} maxLength={columns.company.maxLength} placeholder="Refacciones GYM MX" />}
    </FormField>
    <FormField control={control} name="specialty" label="Especialidad" optional>
      {(field) => <Input {...field} maxLength={columns.specialty.maxLength} placeholder="Cardio, Fuerza, General" />}
    </FormField>
    <FormField control={control} name="phone" label="Teléfono" hint="Ahí se abrirá el WhatsApp.">
      {(field) => <PhoneInput {...field} />}
    </FormField>
    <FormField control={control} name="email" label="Correo" mark="required" optional={!needsEmail} hint={emailHint}>
      {(field) => (
        <Input {...field} type="email" maxLength={columns.email.maxLength} placeholder="contacto@taller.example" />
      )}
    </FormField>
    <FormField control={control} name="notes" label="Notas" optional className="col-span-2">
      {(field) => (
        <Textarea {...field} rows={2} className="resize-none" placeholder="Horarios, tarifas, referencias…" />
      )}
    </FormField>
    {children}
    <Controller
      control={control}
      name="isActive"
      render={({ field: { value, onChange } }) => (
        <LabeledSwitch
          label="Disponible para nuevos avisos"
          help="Apagado, no aparece al solicitar mantenimiento. Su historial se conserva."
          checked={value}
          onCheckedChange={onChange}
          className="col-span-2"
        />
      )}
    />
  </>
);
