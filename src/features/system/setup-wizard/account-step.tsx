/** The first step: somebody signs in, and the gym's data come to this computer. */
import { LogIn } from 'lucide-react';
import { useEffect, useRef, useState, type FormEvent } from 'react';
import { PasswordInput } from '@/common/session/password-input';
import { useAuth } from '@/common/session/use-auth';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { FirstSync } from './first-sync';
import { StepAction, WizardStepCard } from './wizard-step-card';
import { ACCOUNT_TITLE } from './wizard-steps';

export function AccountStep() {
  const { isAuthenticated, isLoading, login } = useAuth();
  return isAuthenticated ? <FirstSync /> : <SignIn isLoading={isLoading} login={login} />;
}

function SignIn({ isLoading, login }: Pick<ReturnType<typeof useAuth>, 'isLoading' | 'login'>) {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const passwordField = useRef<HTMLInputElement>(null);

  // Fields lose the focus while they are disabled.
  useEffect(() => {
    if (!error) return;
    passwordField.current?.focus();
    passwordField.current?.select();
  }, [error]);

  const signIn = async (event: FormEvent) => {
    event.preventDefault();
    setError('');
    try {
      const answer = await login(email.trim(), password);
      if (!answer.success) setError(answer.error.message || 'Credenciales incorrectas.');
    } catch {
      setError('Error interno al iniciar sesión. Intenta de nuevo.');
    }
  };

  return (
    <form noValidate onSubmit={signIn}>
      <WizardStepCard
        title={ACCOUNT_TITLE}
        description="Inicia sesión con la cuenta de administrador que te entregó Nubo al contratar. Se validará tu cuenta y se descargarán los datos de tu gimnasio."
        actions={
          <StepAction
            type="submit"
            icon={<LogIn aria-hidden />}
            isLoading={isLoading}
            disabledReason={(!email.trim() || !password) && 'Escribe tu correo y tu contraseña'}
          >
            {isLoading ? 'Entrando...' : 'Iniciar sesión'}
          </StepAction>
        }
      >
        <div className="flex flex-col gap-1">
          <Field id="onboarding-email" label="Email">
            <Input
              type="email"
              autoFocus
              autoComplete="username"
              placeholder="nombre@gimnasio.mx"
              value={email}
              onChange={(event) => setEmail(event.target.value)}
              disabled={isLoading}
            />
          </Field>
          <Field id="onboarding-password" label="Contraseña">
            <PasswordInput
              ref={passwordField}
              autoComplete="current-password"
              placeholder="Tu contraseña"
              value={password}
              onChange={(event) => setPassword(event.target.value)}
              disabled={isLoading}
            />
          </Field>
          {error && <Alert kind="danger">{error}</Alert>}
        </div>
      </WizardStepCard>
    </form>
  );
}
