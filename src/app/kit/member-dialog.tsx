/** A form dialog with its errors. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { z } from 'zod';
import { phoneDigits } from '@/common/text/phone';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';

/**
 * The text beside a rule is the message for when it fails. Names are trimmed before their length
 * is checked, so a name of spaces alone fails. The phone is measured by the result of phoneDigits,
 * which must have length 10, not by the text typed. The email passes as the literal that the form
 * starts with or as a valid address.
 */
const memberSchema = z.object({
  name: z.string().trim().min(1, 'Escribe el nombre'),
  surname: z.string().trim().min(1, 'Escribe al menos un apellido'),
  phone: z.string().refine((phone) => phoneDigits(phone).length === 10, 'Deben ser 10 dígitos'),
  email: z.union([z.literal(''), z.email('Revisa el correo')]),
  plan: z.string().min(1, 'Elige un plan'),
  start: z.string().min(1, 'Elige el día'),
});

/**
 * Has one starting value for each key of the schema; start is written year first, the form a date
 * input accepts.
 */
const EMPTY = { name: '', surname: '', phone: '', email: '', plan: '', start: '2026-12-26' };

/**
 * The button opens the dialog, and FormDialog reports its own opening and closing through setOpen.
 * Each field's name must be a key of memberSchema. The select takes its change handler as
 * onValueChange, so onChange is taken out of the field props before the rest are spread.
 */
export function RegisterMemberButton() {
  const [open, setOpen] = useState(false);
  // Made beside the button and not inside the dialog, so the form object outlives a closed dialog.
  const form = useZodForm(memberSchema, EMPTY);
  const { control } = form;
  return (
    <>
      <Button icon={<Plus aria-hidden />} onClick={() => setOpen(true)}>
        Registrar socio
      </Button>
      <FormDialog
        form={form}
        open={open}
        onOpenChange={setOpen}
        title="Registrar socio"
        description="Podrá entrar en cuanto pague su plan."
        submitLabel="Registrar"
        onSubmit={({ name }) =>
          toast.success(`${name} ya es socio`, { description: 'Cobra su plan para que pueda entrar.' })
        }
      >
        <FormField control={control} name="name" label="Nombre">
          {(field) => <Input {...field} />}
        </FormField>
        <FormField control={control} name="surname" label="Apellidos">
          {(field) => <Input {...field} />}
        </FormField>
        <FormField control={control} name="phone" label="Teléfono" hint="Recibe ahí sus avisos">
          {(field) => <PhoneInput {...field} />}
        </FormField>
        <FormField control={control} name="email" label="Correo" optional>
          {(field) => <Input {...field} type="email" />}
        </FormField>
        <FormField control={control} name="plan" label="Plan">
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange} placeholder="Elige una opción">
              <SelectItem value="mensual">Mensual</SelectItem>
              <SelectItem value="trimestral">Trimestral</SelectItem>
              <SelectItem value="anual">Anual</SelectItem>
            </SelectField>
          )}
        </FormField>
        <FormField control={control} name="start" label="Empieza el">
          {(field) => <Input {...field} type="date" />}
        </FormField>
      </FormDialog>
    </>
  );
}
