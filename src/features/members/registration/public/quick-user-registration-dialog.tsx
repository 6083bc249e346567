/** Registers a client at the counter without leaving what one is doing. */
import { zodResolver } from '@hookform/resolvers/zod';
import { useEffect, useRef } from 'react';
import { useForm } from 'react-hook-form';
import { Button } from '@/common/ui/controls/button';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { ExistingUserDialog } from '@/features/people/identity/public/existing-user-dialog';
import { IDENTITY_GENDER_LABELS } from '@/features/people/identity/public/identity-rules';
import { PossibleDuplicateDialog } from '../possible-duplicate-dialog';
import {
  QUICK_REGISTRATION_SCHEMA,
  type QuickRegistration,
  type QuickUser,
  useQuickRegistration,
} from '../use-quick-registration';

export type { QuickUser };

interface QuickUserRegistrationDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Also somebody whom the gym knew already. The dialog closes by itself. */
  onUserCreated: (user: QuickUser) => void;
  /** What is known of him, such as the name that was searched for. */
  defaultValues?: Partial<QuickRegistration>;
  title?: string;
  description?: string;
}

export function QuickUserRegistrationDialog(props: QuickUserRegistrationDialogProps) {
  const { open, onOpenChange, onUserCreated, ...content } = props;
  const registration = useQuickRegistration(open, (user) => {
    onOpenChange(false);
    onUserCreated(user);
  });
  return (
    // Somebody who is being created must still reach whoever asked for him.
    <Dialog open={open} onOpenChange={(next) => registration.isBusy || onOpenChange(next)}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        {/* Mounted with the dialog: it always opens with the default values. */}
        <QuickRegistrationForm {...content} registration={registration} />
      </DialogContent>
    </Dialog>
  );
}

const EMPTY: QuickRegistration = { name: '', lastName: '', email: '', phone: '', birthDate: '', gender: '' };

interface QuickRegistrationFormProps extends Pick<
  QuickUserRegistrationDialogProps,
  'defaultValues' | 'title' | 'description'
> {
  registration: ReturnType<typeof useQuickRegistration>;
}

function QuickRegistrationForm({
  registration,
  defaultValues,
  title = 'Registro Rápido de Usuario',
  description = 'Completa los datos básicos para registrar un nuevo usuario en el sistema.',
}: QuickRegistrationFormProps) {
  const { isBusy, isDone, doubt, closeDoubt } = registration;
  const { control, handleSubmit, setValue, getValues } = useForm({
    resolver: zodResolver(QUICK_REGISTRATION_SCHEMA),
    defaultValues: { ...EMPTY, ...defaultValues },
  });
  const form = useRef<HTMLFormElement>(null);
  const sentFrom = useRef<HTMLElement | null>(null);

  // Whatever the form was sent from is disabled while it is busy, and loses the focus with that.
  const focusAgain = () =>
    getValues('email') ? sentFrom.current : form.current!.querySelector<HTMLElement>('input[type=email]');
  useEffect(() => {
    // Once somebody is chosen, the focus belongs to whoever receives him.
    if (!isBusy && doubt.open === null && !isDone()) sentFrom.current?.focus();
  }, [isBusy, isDone, doubt.open]);

  return (
    <form
      ref={form}
      noValidate
      onSubmit={(event) => {
        sentFrom.current = document.activeElement as HTMLElement | null;
        void handleSubmit(registration.register)(event);
      }}
      className="flex min-h-0 flex-col"
    >
      <FormDialogHeader title={title} description={description} />
      <FormDialogBody>
        <FormField control={control} name="name" label="Nombre *">
          {(field) => <Input {...field} disabled={isBusy} placeholder="Nombre" autoComplete="off" />}
        </FormField>
        <FormField control={control} name="lastName" label="Apellido *">
          {(field) => <Input {...field} disabled={isBusy} placeholder="Apellido" autoComplete="off" />}
        </FormField>
        <FormField control={control} name="email" label="Correo Electrónico *">
          {(field) => (
            <Input {...field} disabled={isBusy} type="email" placeholder="nombre@correo.mx" autoComplete="off" />
          )}
        </FormField>
        <FormField control={control} name="phone" label="Teléfono *">
          {(field) => <PhoneInput {...field} disabled={isBusy} placeholder="10 dígitos" />}
        </FormField>
        <FormField control={control} name="birthDate" label="Fecha de Nacimiento">
          {(field) => <Input {...field} disabled={isBusy} type="date" />}
        </FormField>
        <FormField control={control} name="gender" label="Género">
          {({ onChange, ...field }) => (
            <SelectField {...field} disabled={isBusy} onValueChange={onChange} placeholder="Seleccionar">
              {Object.entries(IDENTITY_GENDER_LABELS).map(([gender, label]) => (
                <SelectItem key={gender} value={gender}>
                  {label}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
      </FormDialogBody>
      <DialogFooter>
        <DialogCancel disabled={isBusy} />
        <Button type="submit" isLoading={isBusy}>
          {isBusy ? 'Registrando...' : 'Registrar Usuario'}
        </Button>
      </DialogFooter>
      <ExistingUserDialog
        open={doubt.open === 'existing'}
        onOpenChange={closeDoubt}
        finalFocus={focusAgain}
        userData={doubt.existing}
        identifier={getValues('email')}
        identifierType="email"
        onUseExisting={() => void registration.useExisting()}
        onUseDifferent={() => {
          setValue('email', '');
          closeDoubt();
        }}
      />
      <PossibleDuplicateDialog
        open={doubt.open === 'similar'}
        onOpenChange={closeDoubt}
        finalFocus={focusAgain}
        candidates={doubt.similar}
        onUseExisting={registration.useSimilar}
        onCreateAnyway={() => void handleSubmit(registration.createAnyway)()}
      />
    </form>
  );
}
