/** Changing one's own password: from the account menu, or forced after an administrator reset it. */
import { useState } from 'react';
import { z } from 'zod';
import { ActionError } from '../async/action-error';
import { isLongEnough, MIN_PASSWORD_LENGTH } from '../rules/people/password-length';
import { CancelButton } from '../ui/controls/cancel-button';
import { Alert } from '../ui/feedback/alert';
import { toast } from '../ui/feedback/toast';
import { FormField } from '../ui/forms/form';
import { FormDialog } from '../ui/forms/form-dialog';
import { useZodForm } from '../ui/forms/use-zod-form';
import { PasswordInput, PasswordOwner } from './password-input';
import { remoteAuthService, useAuthStore } from './session';

/**
 * Both variants need the same keys, since the dialog picks one by `forced` and reads it without
 * further checks.
 */
const TEXTS = {
  forced: {
    description:
      'Tu contraseña fue reiniciada por un administrador. Debes establecer una nueva contraseña para continuar.',
    hint: 'Ingresa la contraseña temporal que te proporcionaron y elige una nueva contraseña segura.',
    network:
      'El cambio se hace en el servidor: necesitas conexión a internet. Si este equipo está sin red, cierra sesión para dejarlo libre.',
    current: 'Tu contraseña temporal',
  },
  chosen: {
    description: 'Elige una nueva contraseña. Necesitas la actual para confirmar el cambio.',
    hint: 'Ingresa tu contraseña actual y elige una nueva contraseña segura.',
    network: 'El cambio se hace en el servidor: necesitas conexión a internet.',
    current: 'Tu contraseña actual',
  },
};

/**
 * Gives the form its starting values and, through its type, the field names that the schema, the
 * rules and the inputs share.
 */
const EMPTY = { current: '', next: '', repeated: '' };

type Passwords = typeof EMPTY;

/** The first rule that is broken, and the field to correct. */
function problemOf({ current, next, repeated }: Passwords): [field: keyof Passwords, message: string] | null {
  // The order decides what is shown: a new password that is both too short and repeated wrongly
  // gets only the length message. Equality with the current one is checked last.
  if (!isLongEnough(next)) return ['next', `La nueva contraseña debe tener al menos ${MIN_PASSWORD_LENGTH} caracteres`];
  if (next !== repeated) return ['repeated', 'Las contraseñas no coinciden'];
  if (next === current) return ['next', 'La nueva contraseña no puede ser igual a la actual'];
  return null;
}

/**
 * The object itself accepts empty strings; the rules below refuse them, so that each message lands
 * on a chosen field.
 */
const schema = z
  .object({ current: z.string(), next: z.string(), repeated: z.string() })
  .superRefine((passwords, context) => {
    const refuse = (field: keyof Passwords, message: string) =>
      context.addIssue({ code: 'custom', path: [field], message });
    const empty = (['current', 'next', 'repeated'] as const).filter((field) => !passwords[field]);
    // Only the first empty field gets the general message. With `current` filled and the others
    // empty, `next` says that all fields are required and `repeated` that this one is missing.
    empty.forEach((field, at) => refuse(field, at === 0 ? 'Todos los campos son requeridos' : 'Falta este campo'));
    // The other rules wait until nothing is empty; otherwise an empty new password would also be
    // reported as too short.
    const problem = empty.length === 0 && problemOf(passwords);
    if (problem) refuse(...problem);
  });

/**
 * Throws on a refusal, so the toast and the change to the session happen only after the server has
 * accepted. `repeated` is never sent.
 */
async function changePassword({ current, next }: Passwords) {
  const answer = await remoteAuthService.changeOwnPassword(current, next);
  if (!answer.success) throw new ActionError(answer.error.message || 'Error al cambiar contraseña');
  toast.success('Contraseña cambiada exitosamente');
  // Read after the answer, not before: if the session ended meanwhile, there is no user and none
  // is put back.
  const { user, setUser } = useAuthStore.getState();
  // The answer's fields win over the old ones. This is also how a forced change ends: the gate
  // follows `mustChangePassword` in this record.
  if (user) setUser({ ...user, ...answer.data });
}

interface ChangePasswordDialogProps {
  open: boolean;
  /** It can't be closed: the way out is a new password or signing out. */
  forced?: boolean;
  /**
   * Not called while `forced`, whatever the dialog asks for.
   */
  onOpenChange?: (open: boolean) => void;
}

export function ChangePasswordDialog({ open, forced = false, onOpenChange }: ChangePasswordDialogProps) {
  const form = useZodForm(schema, EMPTY);
  // Never set back to false: once signing out has begun, the dialog stays busy for as long as it
  // is mounted.
  const [isSigningOut, setSigningOut] = useState(false);
  const email = useAuthStore((state) => state.user?.email);
  const texts = forced ? TEXTS.forced : TEXTS.chosen;

  // Marks the dialog as busy before `logout` starts, so that neither a second press nor a password
  // change can slip in while it runs.
  const signOut = () => {
    setSigningOut(true);
    void useAuthStore.getState().logout();
  };

  // `name` must be a field of the schema, because messages are attached by that path.
  const passwordField = (name: keyof Passwords, label: string, placeholder: string, autoComplete: string) => (
    <FormField control={form.control} name={name} label={label}>
      {(field) => <PasswordInput {...field} placeholder={placeholder} autoComplete={autoComplete} />}
    </FormField>
  );

  // Submitting and signing out exclude each other: a running change disables the exit button, and
  // signing out makes the form busy. The busy label is then left out, since it would announce a
  // password change that isn't happening.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={(next) => !forced && onOpenChange?.(next)}
      size="narrow"
      title="Cambiar Contraseña"
      description={texts.description}
      submitLabel="Cambiar Contraseña"
      busyLabel={isSigningOut ? undefined : 'Cambiando contraseña...'}
      isBusy={isSigningOut}
      retryField="current"
      onSubmit={changePassword}
      exit={
        forced ? (
          <CancelButton disabled={form.isBusy || isSigningOut} onClick={signOut}>
            {isSigningOut ? 'Cerrando sesión...' : 'Cerrar sesión'}
          </CancelButton>
        ) : undefined
      }
    >
      <Alert className="mb-2.5">{texts.hint}</Alert>
      <PasswordOwner email={email} />
      {passwordField('current', 'Contraseña Actual *', texts.current, 'current-password')}
      {passwordField('next', 'Nueva Contraseña *', `Mínimo ${MIN_PASSWORD_LENGTH} caracteres`, 'new-password')}
      {passwordField('repeated', 'Confirmar Contraseña *', 'Repite la nueva contraseña', 'new-password')}
      <p className="pb-2.5 text-sm text-secondary">{texts.network}</p>
    </FormDialog>
  );
}
