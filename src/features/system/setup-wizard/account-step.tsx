/** The first step: somebody signs in, and the gym's data come to this computer. */
import { LogIn } from 'lucide-react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { ActionError } from '@/common/async/action-error';
import { readApiAddress } from '@/common/rest/api-address';
import { MissingSettings } from '@/common/session/missing-settings';
import { PasswordInput } from '@/common/session/password-input';
import { useAuth } from '@/common/session/use-auth';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { Form, FormField } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { ClockSkewNotice } from '../clock-check/public/clock-skew-notice';
import { FirstSync } from './first-sync';
import { StepAction, WizardStepCard } from './wizard-step-card';
import { ACCOUNT_TITLE } from './wizard-steps';

/**
 * Chooses by the session between the sign-in form and the first download. The form's values pass
 * through the schema to signIn, which hands them to login and throws an ActionError when that is
 * refused. On success signIn changes nothing itself: the screen swaps when isAuthenticated turns
 * true. The wizard's step is still "account" then, and FirstSync is what ends it.
 */
export function AccountStep() {
  const { isAuthenticated, isLoading, login } = useAuth();
  return isAuthenticated ? <FirstSync /> : <SignIn isLoading={isLoading} login={login} />;
}

/**
 * Only the email is trimmed, since spaces can be part of a password. Neither field has a minimum
 * length here: empty ones are held back by the submit button's disabledReason.
 */
const schema = z.object({ email: z.string().trim(), password: z.string() });

/**
 * The props are picked from what useAuth returns, so their types follow the hook while the hook
 * itself is called once, in AccountStep.
 */
function SignIn({ isLoading, login }: Pick<ReturnType<typeof useAuth>, 'isLoading' | 'login'>) {
  const form = useZodForm(schema, { email: '', password: '' });
  const { control, failure } = form;
  // Joins two sources of work, the session's own loading and the form's submit, so the button
  // shows its busy text during either.
  const isBusy = isLoading || form.isBusy;
  // Watched so that the button's reason follows the typing. An email of two spaces still counts as
  // empty because it is trimmed there, while a password of one space counts as written.
  const [email, password] = useWatch({ control, name: ['email', 'password'] });

  // Takes the schema's output and not the raw fields, so the email arrives already trimmed.
  const signIn = async (account: z.output<typeof schema>) => {
    // Catches only a login that rejects, and replaces its error with a general sentence. A login
    // that answers with a refusal passes through to the check below, which keeps the answer's own
    // message.
    const answer = await login(account.email, account.password).catch(() => {
      throw new ActionError('Error interno al iniciar sesión. Intenta de nuevo.');
    });
    // The operator is || and not ??, so an empty message gets the fallback sentence too.
    if (!answer.success) throw new ActionError(answer.error.message || 'Credenciales incorrectas.');
  };

  return (
    <Form form={form} onSubmit={signIn} isBusy={isLoading} retryField="password" closesAtOnce>
      <WizardStepCard
        title={ACCOUNT_TITLE}
        description="Inicia sesión con la cuenta de administrador que te entregó Nubo al contratar. Se validará tu cuenta y se descargarán los datos de tu gimnasio."
        actions={
          <StepAction
            type="submit"
            icon={<LogIn aria-hidden />}
            isLoading={isBusy}
            disabledReason={(!email.trim() || !password) && 'Escribe tu correo y tu contraseña'}
          >
            {isBusy ? 'Entrando...' : 'Iniciar sesión'}
          </StepAction>
        }
      >
        <MissingSettings />
        <ClockSkewNotice />
        <div className="flex flex-col gap-1">
          <FormField control={control} name="email" id="onboarding-email" label="Email" mark="required">
            {(field) => (
              <Input {...field} type="email" autoFocus autoComplete="username" placeholder="nombre@gimnasio.mx" />
            )}
          </FormField>
          <FormField control={control} name="password" id="onboarding-password" label="Contraseña" mark="required">
            {(field) => <PasswordInput {...field} autoComplete="current-password" placeholder="Tu contraseña" />}
          </FormField>
          {failure && (
            <>
              <Alert kind="danger">{failure}</Alert>
              {/* On a new computer the address itself may be wrong. */}
              <p className="text-sm text-secondary">Servidor: {new URL(readApiAddress()).host}</p>
            </>
          )}
        </div>
      </WizardStepCard>
    </Form>
  );
}
