/** The sign-in screen. */
import { zodResolver } from '@hookform/resolvers/zod';
import { type PointerEvent, useEffect, useRef } from 'react';
import { useForm } from 'react-hook-form';
import { z } from 'zod';
import { BrandMark } from '../brand-mark';
import { usePendingUploadCount } from '../replica/use-pending-upload-count';
import { Button } from '../ui/controls/button';
import { Alert } from '../ui/feedback/alert';
import { Input } from '../ui/fields/input';
import { FormField } from '../ui/forms/form';
import { PasswordInput } from './password-input';
import { useAuthStore } from './session';

export const loginFormSchema = z.object({
  email: z.string().min(1, 'El email es requerido').pipe(z.email('Formato de email inválido')),
  password: z.string().min(1, 'La contraseña es requerida').min(6, 'La contraseña debe tener al menos 6 caracteres'),
});

type LoginForm = z.infer<typeof loginFormSchema>;

export function LoginPage() {
  const isLoading = useAuthStore((state) => state.isLoading);
  const login = useAuthStore((state) => state.login);
  const pendingUploads = usePendingUploadCount();
  const { control, handleSubmit, setError, setFocus, formState } = useForm<LoginForm>({
    resolver: zodResolver(loginFormSchema),
    defaultValues: { email: '', password: '' },
  });
  const hasTried = useRef(false);
  const refusal = formState.errors.root?.message;

  // Fields lose the focus while they are disabled.
  useEffect(() => {
    if (!isLoading) setFocus(hasTried.current ? 'password' : 'email', { shouldSelect: true });
  }, [isLoading, setFocus]);

  const send = async ({ email, password }: LoginForm) => {
    hasTried.current = true;
    try {
      const answer = await login(email, password);
      if (!answer.success) setError('root', { message: answer.error.message || 'Error de autenticación' });
    } catch (error) {
      console.error('Error en onSubmit:', error);
      setError('root', { message: 'Error interno. Intente nuevamente.' });
    }
  };

  return (
    <main className="glass-canvas flex min-h-full items-center justify-center p-4">
      <div
        onPointerMove={followPointer}
        className="glass-card relative w-full max-w-sm overflow-hidden p-6 before:pointer-events-none before:absolute before:inset-0 before:bg-[radial-gradient(220px_at_var(--x,50%)_var(--y,-220px),var(--accent-soft),transparent)] before:opacity-(--glass-glow)"
      >
        <div className="relative flex flex-col gap-5">
          <header className="flex flex-col items-center gap-3 text-center">
            <h1 className="flex items-center gap-2.5 font-display text-2xl font-semibold">
              <BrandMark className="size-9 text-xl" />
              Nubo Desk
            </h1>
            <p className="text-secondary">Inicie sesión para acceder al sistema</p>
          </header>
          {pendingUploads > 0 && (
            <Alert kind="warning">
              Hay {pendingUploads} cambio(s) hechos sin conexión pendientes de sincronizar. Inicia sesión con internet
              para subirlos.
            </Alert>
          )}
          <form noValidate onSubmit={(event) => handleSubmit(send)(event)} className="flex flex-col gap-1.5">
            <FormField control={control} name="email" label="Email">
              {(field) => (
                <Input
                  {...field}
                  type="email"
                  autoComplete="username"
                  placeholder="nombre@gimnasio.mx"
                  disabled={isLoading}
                />
              )}
            </FormField>
            <FormField control={control} name="password" label="Contraseña">
              {(field) => (
                <PasswordInput
                  {...field}
                  autoComplete="current-password"
                  placeholder="Ingrese su contraseña"
                  disabled={isLoading}
                />
              )}
            </FormField>
            {refusal && (
              <Alert kind="danger" className="mb-2.5">
                {refusal}
              </Alert>
            )}
            <Button type="submit" size="large" isLoading={isLoading}>
              {isLoading ? 'Iniciando sesión...' : 'Iniciar Sesión'}
            </Button>
          </form>
        </div>
      </div>
    </main>
  );
}

function followPointer({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) {
  const { left, top } = currentTarget.getBoundingClientRect();
  currentTarget.style.setProperty('--x', `${clientX - left}px`);
  currentTarget.style.setProperty('--y', `${clientY - top}px`);
}
