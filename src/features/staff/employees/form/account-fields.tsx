/** Which role a new employee gets, and whether they can sign in. */
import { isLongEnough } from '@/common/rules/people/password-length';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { NewPasswordInput, TOO_SHORT } from '../password/new-password-input';
import type { EmployeeFormState } from './employee-form';
import type { RoleChoice } from './role-choice';

interface AccountFieldsProps {
  form: ZodForm<EmployeeFormState>;
  /**
   * Worked out by the caller. It settles the options, the selected value, the star of a required
   * role, whether the select is locked, and whether the password part is shown.
   */
  choice: RoleChoice;
}

/**
 * The select shows choice.roleId instead of the form's own value, which the spread before it would
 * have set, while a selection is still written to the form through onChange. A linked account gets
 * a text in place of the password fields, and the checkbox for changing the password appears only
 * once something other than spaces is typed.
 */
export function AccountFields({ form, choice }: AccountFieldsProps) {
  const { control } = form;
  // Watching renders this component again at each keystroke, which keeps the hint, the error and
  // the checkbox in step with the text.
  const password = form.watch('password');
  // A blank password is no error, since the field is optional and the employee can be registered
  // without access. Spaces alone count as blank, but the length is checked on the text as typed,
  // untrimmed. With 'a' typed, the hint about a missing password gives way to the error if that is
  // too short.
  const isTooShort = password.trim() !== '' && !isLongEnough(password);
  return (
    <>
      <FormField
        control={control}
        name="roleId"
        label={choice.isRequired ? 'Rol *' : 'Rol'}
        hint={choice.hint}
        className="sm:col-span-2"
      >
        {({ onChange, disabled, ...field }) => (
          <SelectField
            {...field}
            value={choice.roleId}
            onValueChange={onChange}
            disabled={disabled || !choice.isSelectable}
            placeholder="Seleccionar rol"
          >
            {choice.options.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {choice.isLinked ? (
        <p className="pb-2 text-secondary sm:col-span-2">
          Entrará con la contraseña que ya tiene su cuenta. Si no tiene, podrás dársela después con “Restablecer
          contraseña”.
        </p>
      ) : (
        <>
          <FormField
            control={control}
            name="password"
            label="Contraseña inicial"
            optional
            error={isTooShort && TOO_SHORT}
            className="sm:col-span-2"
            hint={
              password.trim() === '' && (
                <>
                  Si lo dejas vacío, el empleado se registra pero <strong>no podrá iniciar sesión</strong>. Podrás darle
                  acceso después con “Restablecer contraseña”.
                </>
              )
            }
          >
            {({ value, onChange, disabled }) => (
              <NewPasswordInput value={value} onChange={onChange} disabled={disabled} />
            )}
          </FormField>
          {password.trim() !== '' && (
            <FormField
              control={control}
              name="mustChangePassword"
              label="Primer inicio de sesión"
              className="sm:col-span-2"
            >
              {({ value, onChange, disabled }) => (
                <LabeledCheckbox
                  label="Debe cambiarla al iniciar sesión"
                  checked={value}
                  onCheckedChange={onChange}
                  disabled={disabled}
                />
              )}
            </FormField>
          )}
        </>
      )}
    </>
  );
}
