/** Asks for the password again without leaving the screen. Mounted once, beside the layout. */
import { useEffect } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { ActionError } from '../async/action-error';
import { toast } from '../ui/feedback/toast';
import { FormField } from '../ui/forms/form';
import { FormDialog } from '../ui/forms/form-dialog';
import { useZodForm } from '../ui/forms/use-zod-form';
import { PasswordInput, PasswordOwner } from './password-input';
import { RELOGIN_TEXTS } from './relogin';
import { authTokenService, useAuthStore, useVolverAEntrar, volverAEntrar } from './session';

/**
 * An empty password passes the schema; `disabledReason` below is what asks for one.
 */
const schema = z.object({ password: z.string() });

export function VolverAEntrarDialog() {
  const email = useAuthStore((state) => state.user?.email);
  const usuario = useAuthStore((state) => state.user?.id);
  const gimnasio = useAuthStore((state) => state.currentGymContext?.gymId);
  const { abierto, descartar, cerrarTrasEntrar } = useVolverAEntrar();
  const form = useZodForm(schema, { password: '' });
  // Watched, so that each keystroke renders the dialog again and `disabledReason` follows what is
  // typed.
  const typed = useWatch({ control: form.control, name: 'password' });

  // The effect does nothing but return `cerrarTrasEntrar` as its cleanup, so that runs when the
  // dialog unmounts, not when it mounts.
  useEffect(() => cerrarTrasEntrar, [cerrarTrasEntrar]);
  // This return has to stay below the hooks, which React needs in the same order at every render.
  if (!email || !usuario || !gimnasio) return null;

  // Resolves to true when the session was renewed or is closed already, and to false after a wrong
  // password, whose message goes to the field. The remaining reasons are thrown as an
  // `ActionError` with their text.
  const enter = async ({ password }: z.output<typeof schema>) => {
    // A rejected call becomes the answer 'servidor', so the lines below handle one shape only and
    // the error takes the same way as a refusal by the server.
    const answer = await volverAEntrar(email, password, { usuario, gimnasio }).catch((error: unknown) => {
      console.error('[VolverAEntrar] no se pudo volver a entrar:', error);
      return { ok: false, motivo: 'servidor' } as const;
    });
    if (answer.ok) toast.success('Listo: tu sesión se renovó.');
    // A closed session can't be renewed from here, so it ends the dialog's work just as success
    // does, only without the toast.
    if (answer.ok || answer.motivo === 'sesion-cerrada') return true;
    if (answer.motivo !== 'contrasena') throw new ActionError(RELOGIN_TEXTS[answer.motivo]);
    form.setError('password', { message: RELOGIN_TEXTS.contrasena });
    return false;
  };

  return (
    <FormDialog
      form={form}
      open={abierto}
      onOpenChange={() => descartar(authTokenService.getToken())}
      size="narrow"
      hideClose
      title="Vuelve a entrar"
      description="Escribe tu contraseña para renovar la sesión sin salir de esta pantalla. Lo que tengas abierto se queda como está."
      cancelLabel="Ahora no"
      submitLabel="Entrar"
      busyLabel="Entrando…"
      disabledReason={!typed && 'Falta la contraseña.'}
      retryField="password"
      // A password is quickly typed again.
      closesAtOnce
      onSubmit={enter}
      onSaved={cerrarTrasEntrar}
    >
      <p className="mb-2.5">
        Entras como <strong className="font-medium">{email}</strong>
      </p>
      <PasswordOwner email={email} />
      <FormField control={form.control} name="password" label="Contraseña" mark="required">
        {(field) => <PasswordInput {...field} autoFocus autoComplete="current-password" />}
      </FormField>
    </FormDialog>
  );
}
