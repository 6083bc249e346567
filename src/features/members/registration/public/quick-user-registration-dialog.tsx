/** Registers a client at the counter without leaving what one is doing. */
import { useId, useRef } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm, type SaveHandler } from '@/common/ui/forms/use-zod-form';
import { ExistingUserDialog } from '@/features/people/identity/public/existing-user-dialog';
import { IDENTITY_GENDER_LABELS } from '@/features/people/identity/public/identity-rules';
import { users } from '@main/powersync/tables/users.tables';
import { PossibleDuplicateDialog } from '../possible-duplicate-dialog';
import {
  QUICK_REGISTRATION_SCHEMA,
  type QuickRegistration,
  type QuickUser,
  useQuickRegistration,
} from '../use-quick-registration';

/**
 * A short form that ends with a user handed to the caller, either a new one or one the gym already
 * had. Submitting calls register, which may raise a doubt instead of finishing: an existing
 * account or similar people. The doubt opens one of two dialogs, and its answer runs through the
 * same form as a further save step. The focus is noted at each submit, so that it can be put back
 * after a question.
 */
export type { QuickUser };

interface QuickUserRegistrationDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Also somebody whom the gym knew already. The dialog closes by itself. */
  onUserCreated: (user: QuickUser) => void;
  /** What is known of the person, such as the name that was searched for. */
  defaultValues?: Partial<QuickRegistration>;
  title?: string;
  description?: string;
}

/**
 * The inputs take their maximum lengths from the table's columns, so nobody can type more than the
 * column allows.
 */
const { columns } = users;

/**
 * Gives every field a string from the start, which keeps the inputs controlled.
 */
const EMPTY: QuickRegistration = { name: '', lastName: '', email: '', phone: '', birthDate: '', gender: '' };

export function QuickUserRegistrationDialog({
  open,
  onOpenChange,
  onUserCreated,
  defaultValues,
  title = 'Registro Rápido de Usuario',
  description = 'Completa los datos básicos para registrar un nuevo usuario en el sistema.',
}: QuickUserRegistrationDialogProps) {
  // What the caller knows overrides the empty values: with { name: 'Ana' } the form starts with
  // that name and five empty fields.
  const form = useZodForm(QUICK_REGISTRATION_SCHEMA, { ...EMPTY, ...defaultValues });
  const { control, getValues, setValue } = form;
  // The doubt is kept apart from the actions that answer it. Its open value names a single
  // question, so the two dialogs below can't be open at once.
  const { doubt, closeDoubt, ...registration } = useQuickRegistration(open, onUserCreated);
  // Where the focus was at the last submit. It returns there after a question, unless the email
  // was emptied, in which case it goes to the email field to be filled in again.
  const submittedFrom = useRef<HTMLElement | null>(null);
  const emailId = useId();
  const today = useTodayDateString();

  // A question opens while the form is disabled, so it can't tell by itself where the focus was.
  const focusAfterQuestion = () => (getValues('email') ? submittedFrom.current : document.getElementById(emailId));
  // An answer is a save of its own: form.submit runs the given step in place of register, with the
  // closing of this dialog as its second argument. The candidate or the choice comes in through
  // the step, the rest from the form.
  const answerWith = (step: SaveHandler<QuickRegistration>) => {
    // An answer that arrives after the dialog was closed is dropped, so it can't register anybody.
    if (open) void form.submit(step, () => onOpenChange(false));
  };

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={title}
      description={description}
      submitLabel="Registrar Usuario"
      busyLabel="Registrando..."
      onSubmit={(person) => {
        // Has to be read before register is called: the form is disabled while it saves, and a
        // disabled control loses the focus.
        submittedFrom.current = document.activeElement as HTMLElement | null;
        return registration.register(person);
      }}
    >
      <FormField control={control} name="name" label="Nombre *">
        {(field) => <Input {...field} maxLength={columns.name.maxLength} placeholder="Nombre" autoComplete="off" />}
      </FormField>
      <FormField control={control} name="lastName" label="Apellido *">
        {(field) => (
          <Input {...field} maxLength={columns.last_name.maxLength} placeholder="Apellido" autoComplete="off" />
        )}
      </FormField>
      <FormField control={control} name="email" id={emailId} label="Correo Electrónico *">
        {(field) => (
          <Input
            {...field}
            type="email"
            maxLength={columns.email.maxLength}
            placeholder="nombre@correo.mx"
            autoComplete="off"
          />
        )}
      </FormField>
      <FormField control={control} name="phone" label="Teléfono *">
        {(field) => <PhoneInput {...field} placeholder="10 dígitos" />}
      </FormField>
      <FormField control={control} name="birthDate" label="Fecha de Nacimiento">
        {(field) => <Input {...field} type="date" max={today} />}
      </FormField>
      <FormField control={control} name="gender" label="Género">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar">
            {Object.entries(IDENTITY_GENDER_LABELS).map(([gender, label]) => (
              <SelectItem key={gender} value={gender}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <ExistingUserDialog
        open={doubt.open === 'existing'}
        onOpenChange={closeDoubt}
        finalFocus={focusAfterQuestion}
        userData={doubt.existing}
        identifier={getValues('email')}
        identifierType="email"
        onUseExisting={() => answerWith(registration.chooseExisting)}
        onUseDifferent={() => {
          // Somebody else with this email needs another address, so the field is emptied and
          // nothing is saved. It happens before the question closes, because the empty value is
          // what sends the returning focus to the email field.
          setValue('email', '');
          closeDoubt();
        }}
      />
      <PossibleDuplicateDialog
        open={doubt.open === 'similar'}
        onOpenChange={closeDoubt}
        finalFocus={focusAfterQuestion}
        candidates={doubt.similar}
        onUseExisting={(candidate) => answerWith(() => registration.chooseSimilar(candidate))}
        onCreateAnyway={() => answerWith(registration.createAnyway)}
      />
    </FormDialog>
  );
}
