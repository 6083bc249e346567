/** The sign-in screen. */
import { type PointerEvent, type ReactNode, useEffect } from 'react';
import { z } from 'zod';
import { ActionError } from '../async/action-error';
import { BrandMark } from '../brand-mark';
import { usePendingUploadCount } from '../replica/use-pending-upload-count';
import { EMAIL_SHAPE } from '../text/email';
import { Button } from '../ui/controls/button';
import { Alert } from '../ui/feedback/alert';
import { Input } from '../ui/fields/input';
import { Form, FormField } from '../ui/forms/form';
import { useZodForm } from '../ui/forms/use-zod-form';
import { MissingSettings } from './missing-settings';
import { PasswordInput } from './password-input';
import { useAuthStore } from './session';

/**
 * An empty password breaks both rules and yields both messages, the required one first; 'abc'
 * yields only the one about length.
 */
const loginFormSchema = z.object({
  email: z.string().min(1, 'El email es requerido').regex(EMAIL_SHAPE, 'Formato de email inválido'),
  password: z.string().min(1, 'La contraseña es requerida').min(6, 'La contraseña debe tener al menos 6 caracteres'),
});

type LoginForm = z.infer<typeof loginFormSchema>;

/**
 * Nothing here navigates after a successful sign-in: `signIn` just returns, and what is shown next
 * follows from the session's state elsewhere.
 */
export function LoginPage({ notice }: { notice?: ReactNode }) {
  const isLoading = useAuthStore((state) => state.isLoading);
  const login = useAuthStore((state) => state.login);
  const wasRefused = useAuthStore((state) => state.wasRefused);
  const pendingUploads = usePendingUploadCount();
  const form = useZodForm(loginFormSchema, { email: '', password: '' });
  const { control, failure, getValues, setFocus } = form;
  // `isLoading` covers work of the session that this form didn't start, such as restoring a stored
  // one; `form.isBusy` covers its own submit. The button shows either.
  const isBusy = isLoading || form.isBusy;

  // Not `autoFocus`: the fields are disabled while a stored session is being restored.
  useEffect(() => {
    // Runs again when `isLoading` falls. The check for an empty e-mail keeps the focus from
    // jumping back there after a failed attempt, when the password is what has to be typed again.
    if (!isLoading && !getValues('email')) setFocus('email');
  }, [isLoading, getValues, setFocus]);

  const signIn = async ({ email, password }: LoginForm) => {
    // Two kinds of failure end as an `ActionError`. A rejected promise is unexpected: its details
    // go to the console and the user reads a general text. A refusal arrives as an answer with
    // `success` false, and its own message is shown, or the fallback when that is empty.
    const answer = await login(email, password).catch((error: unknown) => {
      console.error('Error en onSubmit:', error);
      throw new ActionError('Error interno. Intente nuevamente.');
    });
    if (!answer.success) throw new ActionError(answer.error.message || 'Error de autenticación');
  };

  return (
    // Equal rows above and below: a notice that comes while somebody types doesn't move the fields.
    <main className="glass-canvas grid min-h-full grid-rows-[1fr_auto_1fr] items-start gap-4 p-4">
      {notice}
      <div
        onPointerMove={followPointer}
        className="glass-card relative row-start-2 w-full max-w-sm justify-self-center overflow-hidden p-6 before:pointer-events-none before:absolute before:inset-0 before:bg-[radial-gradient(220px_at_var(--x,50%)_var(--y,-220px),var(--accent-soft),transparent)] before:opacity-(--glass-glow)"
      >
        <div className="relative flex flex-col gap-5">
          <header className="flex flex-col items-center gap-3 text-center">
            <h1 className="flex items-center gap-2.5 font-display text-2xl font-semibold">
              <BrandMark className="size-9 text-xl" />
              Nubo Desk
            </h1>
            <p className="text-secondary">Inicie sesión para acceder al sistema</p>
          </header>
          <MissingSettings />
          {wasRefused && (
            <Alert title="Tu sesión se cerró">
              Alguien la cerró desde otro equipo, o cambió tu cuenta. Vuelve a entrar para seguir.
            </Alert>
          )}
          {pendingUploads > 0 && (
            <Alert kind="warning">
              Hay {pendingUploads} cambio(s) hechos sin conexión pendientes de sincronizar. Inicia sesión con internet
              para subirlos.
            </Alert>
          )}
          <Form
            form={form}
            onSubmit={signIn}
            isBusy={isLoading}
            retryField="password"
            closesAtOnce
            className="flex flex-col gap-1.5"
          >
            <FormField control={control} name="email" label="Email">
              {(field) => <Input {...field} type="email" autoComplete="username" placeholder="nombre@gimnasio.mx" />}
            </FormField>
            <FormField control={control} name="password" label="Contraseña">
              {(field) => (
                <PasswordInput {...field} autoComplete="current-password" placeholder="Ingrese su contraseña" />
              )}
            </FormField>
            {failure && (
              <Alert kind="danger" className="mb-2.5">
                {failure}
              </Alert>
            )}
            <Button type="submit" size="large" isLoading={isBusy}>
              {isBusy ? 'Iniciando sesión...' : 'Iniciar Sesión'}
            </Button>
          </Form>
        </div>
      </div>
    </main>
  );
}

/**
 * Moves the card's glow by writing two CSS variables straight onto the element, so a pointer move
 * causes no React render. They are relative to the card: with its corner at 400, 200 and the
 * pointer at 450, 230 they become 50px and 30px. Until the first move the gradient's defaults
 * apply, which centre a glow of 220px radius 220px above the top edge, just out of sight.
 */
function followPointer({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) {
  // `currentTarget` is the card that has the handler; `target` could be a field inside it, and the
  // glow would be measured from there.
  const { left, top } = currentTarget.getBoundingClientRect();
  currentTarget.style.setProperty('--x', `${clientX - left}px`);
  currentTarget.style.setProperty('--y', `${clientY - top}px`);
}
