/** The form of a person's identity. */
import { z } from 'zod';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { choicesWith } from '@/common/text/codes';
import { EMAIL_SHAPE } from '@/common/text/email';
import { Button } from '@/common/ui/controls/button';
import { Card, CardHeader, CardTitle } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { changedValues } from '@/common/ui/forms/changed-values';
import { Form, FormField } from '@/common/ui/forms/form';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import { IDENTITY_GENDER_LABELS } from '@/features/people/identity/public/identity-rules';
import { users } from '@main/powersync/tables/users.tables';
import type { UserDetail } from '../user-reads';
import { type UserIdentityUpdate, useUpdateUserMutation } from './use-update-user-mutation';

/**
 * The inputs take their maximum lengths from the table's columns.
 */
const { columns } = users;

/**
 * Trims before any later check, so a name of blanks counts as empty.
 */
const text = z.string().trim();
/**
 * An empty field becomes null, the value that clears it on the server.
 */
const textOrNull = text.transform((value) => value || null);

/**
 * The e-mail is checked while it is still a string and only then turned into null; the other way
 * round, the comparisons with '' would miss the empty case. An empty e-mail passes the second
 * check on purpose, so that only the first decides whether it may be missing.
 */
const schemaFor = (emailRequired: boolean) =>
  z.object({
    name: text.min(1, 'El nombre es obligatorio'),
    lastName: textOrNull,
    email: text
      .refine((email) => email !== '' || !emailRequired, 'El correo es obligatorio')
      .refine((email) => email === '' || EMAIL_SHAPE.test(email), 'Correo inválido')
      .pipe(textOrNull),
    phone: textOrNull,
    birthDate: textOrNull,
    gender: textOrNull,
    address: textOrNull,
  });

/**
 * Inputs work with strings, so inside the form '' stands for null.
 */
type UserDataForm = Record<keyof UserIdentityUpdate, string>;

/**
 * Used in both directions: for the stored person and for the parsed result of the form, so that a
 * save compares like with like. The birth date is cut to its first ten characters, as a date input
 * takes only that form: '1990-05-04T00:00:00Z' becomes '1990-05-04'.
 */
const userDataFormOf = (user: Pick<UserDetail, 'name'> & Partial<UserIdentityUpdate>): UserDataForm => ({
  name: user.name,
  lastName: user.lastName ?? '',
  email: user.email ?? '',
  phone: user.phone ?? '',
  birthDate: user.birthDate?.slice(0, 10) ?? '',
  gender: user.gender ?? '',
  address: user.address ?? '',
});

/**
 * Edits a copy of the stored person and sends just the differences.
 */
export function UserDataSection({ user }: { user: UserDetail }) {
  // Everybody but a mere member may need it to sign in.
  const emailRequired = !user.memberId || Boolean(user.employeeId || user.specialistId || user.instructorId);
  // Gets the stored values anew with each render. The page's test relies on this: an address that
  // is synced during editing appears in the form, while a last name already typed stays.
  const form = useStoredForm(schemaFor(emailRequired), userDataFormOf(user));
  const { control, isChanged, reset } = form;
  const update = useUpdateUserMutation(user);
  const { hasAccess: maySave } = usePermissionGuard({ access: 'users.detail.edit' });

  // Catches its own failures and shows them as a toast; the form isn't reset then, so what was
  // typed can be sent again.
  async function save(updateData: UserIdentityUpdate) {
    try {
      // The schema has turned empty fields into null. They go back to '' here, or an untouched
      // empty field would look different from the stored one.
      const typed = userDataFormOf(updateData);
      // A last name typed as ' Soto ' and a cleared e-mail are sent as { lastName: 'Soto', email:
      // null }, without the untouched fields.
      await update.mutateAsync(changedValues(typed, userDataFormOf(user), 'name'));
      // Takes the saved values as the new starting point, so the form counts as unchanged at once.
      // It must wait for the answer: an earlier reset would lose the typed values when the save
      // fails.
      reset(typed);
      toast.success('Datos del usuario actualizados');
    } catch (error) {
      toast.error('No se pudo actualizar', { description: (error as Error).message });
    }
  }

  // The right to edit is applied twice. The guard takes the button away, and `disabled` on the
  // form stops a submit with Enter, which needs no button.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Datos personales</CardTitle>
      </CardHeader>
      <Form form={form} onSubmit={save} disabled={!maySave || !isChanged} className="grid grid-cols-2 gap-x-4 p-4 pt-3">
        <FormField control={control} name="name" label="Nombre *">
          {(field) => <Input {...field} maxLength={columns.name.maxLength} />}
        </FormField>
        <FormField control={control} name="lastName" label="Apellido" optional>
          {(field) => <Input {...field} maxLength={columns.last_name.maxLength} />}
        </FormField>
        <FormField
          control={control}
          name="email"
          label={emailRequired ? 'Correo electrónico *' : 'Correo electrónico'}
          hint={!emailRequired && 'Opcional para socios — necesario para invitarlo a Nubo o enviarle correos.'}
        >
          {(field) => <Input {...field} maxLength={columns.email.maxLength} inputMode="email" />}
        </FormField>
        <FormField control={control} name="phone" label="Teléfono" optional>
          {(field) => <PhoneInput {...field} />}
        </FormField>
        <FormField control={control} name="birthDate" label="Fecha de nacimiento" optional>
          {(field) => <Input {...field} type="date" />}
        </FormField>
        <FormField control={control} name="gender" label="Género" optional>
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar género">
              {choicesWith(IDENTITY_GENDER_LABELS, user.gender).map(([gender, label]) => (
                <SelectItem key={gender} value={gender}>
                  {label}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
        <FormField control={control} name="address" label="Dirección" optional className="col-span-2">
          {(field) => <Input {...field} />}
        </FormField>
        <div className="col-span-2 flex justify-end empty:hidden">
          <PermissionGuard access="users.detail.edit">
            <Button type="submit" isLoading={form.isBusy} disabledReason={!isChanged && 'No hay cambios que guardar'}>
              {form.isBusy ? 'Guardando…' : 'Guardar cambios'}
            </Button>
          </PermissionGuard>
        </div>
      </Form>
    </Card>
  );
}
