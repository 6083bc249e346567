/** A form dialog with its errors. */
import { zodResolver } from '@hookform/resolvers/zod';
import { useState, type ReactElement } from 'react';
import { useForm } from 'react-hook-form';
import { z } from 'zod';
import { phoneDigits } from '@/common/text/phone';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogFooter, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogClose, DialogContent, DialogTrigger } from '@/common/ui/overlays/dialog';

const memberSchema = z.object({
  name: z.string().trim().min(1, 'Escribe el nombre'),
  surname: z.string().trim().min(1, 'Escribe al menos un apellido'),
  phone: z.string().refine((phone) => phoneDigits(phone).length === 10, 'Deben ser 10 dígitos'),
  email: z.union([z.literal(''), z.email('Revisa el correo')]),
  plan: z.string().min(1, 'Elige un plan'),
  start: z.string().min(1, 'Elige el día'),
});

export function MemberDialog({ trigger }: { trigger: ReactElement }) {
  const [open, setOpen] = useState(false);
  const form = useForm({
    resolver: zodResolver(memberSchema),
    defaultValues: { name: '', surname: '', phone: '', email: '', plan: '', start: '2026-12-26' },
  });
  const { control } = form;
  const wrong = Object.keys(form.formState.errors).length;
  const save = form.handleSubmit(({ name }) => {
    setOpen(false);
    form.reset();
    toast.success(`${name} ya es socio`, { description: 'Cobra su plan para que pueda entrar.' });
  });
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogTrigger render={trigger} />
      <DialogContent className={FORM_DIALOG_CLASS}>
        <form noValidate onSubmit={save} className="flex min-h-0 flex-col">
          <FormDialogHeader title="Registrar socio" description="Podrá entrar en cuanto pague su plan." />
          <FormDialogBody>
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
          </FormDialogBody>
          <FormDialogFooter
            hint={wrong > 0 && (wrong === 1 ? 'Hay 1 campo por corregir' : `Hay ${wrong} campos por corregir`)}
          >
            <DialogClose render={<Button variant="neutral" text />}>Cancelar</DialogClose>
            <Button type="submit">Registrar</Button>
          </FormDialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
