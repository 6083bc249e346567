/** The phase that asks for the terminal's user and password. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { PasswordInput } from '@/common/session/password-input';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { Form, FormField } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { TerminalPhaseCard } from './terminal-phase-card';
import type { ChosenTerminal, TerminalSetup } from './use-terminal-setup';

interface TerminalCredentialsFormProps {
  setup: TerminalSetup;
  terminal: ChosenTerminal;
  initialError?: string;
}

const schema = z.object({ username: z.string(), password: z.string() });

export function TerminalCredentialsForm({ setup, terminal, initialError }: TerminalCredentialsFormProps) {
  const form = useZodForm(schema, { username: 'admin', password: '' });
  const { control, isBusy } = form;
  const [username, password] = useWatch({ control, name: ['username', 'password'] });
  const [error, setError] = useState(initialError ?? null);
  const isIncomplete = !username.trim() || !password;

  async function connect(credentials: z.output<typeof schema>) {
    setError(null);
    const failure = await setup.connectAndSave(terminal, credentials);
    setError(failure);
    return failure === null;
  }

  return (
    <Form form={form} onSubmit={connect} disabled={isIncomplete} retryField="password">
      <TerminalPhaseCard
        title="Credenciales del terminal"
        description={`Conectando con el terminal en ${terminal.ip}. Ingresa el usuario y contraseña configurados en el dispositivo.`}
        isBusy={isBusy}
        onBack={() => setup.setStage({ phase: 'discover' })}
        actions={
          <Button
            type="submit"
            isLoading={isBusy}
            disabledReason={isIncomplete && 'Escribe el usuario y la contraseña del terminal'}
          >
            {isBusy ? 'Conectando…' : 'Conectar y guardar'}
          </Button>
        }
      >
        <div className="grid grid-cols-2 gap-x-4">
          <FormField control={control} name="username" id="term-user" label="Usuario">
            {(field) => <Input {...field} autoComplete="off" />}
          </FormField>
          <FormField control={control} name="password" id="term-pass" label="Contraseña">
            {(field) => <PasswordInput {...field} autoFocus autoComplete="new-password" />}
          </FormField>
          {error && (
            <Alert kind="danger" className="col-span-2">
              {error}
            </Alert>
          )}
        </div>
      </TerminalPhaseCard>
    </Form>
  );
}
