/** The phase that asks for the terminal's user and password and, in a gym with several branches, for its branch. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { PasswordInput } from '@/common/session/password-input';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Form, FormField } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { StationBranches } from '../use-station-branches';
import { TerminalPhaseCard } from './terminal-phase-card';
import type { ChosenTerminal, TerminalSetup } from './use-terminal-setup';

/**
 * initialError only seeds the error state on mount; the next attempt to connect clears it, and a
 * later change of the prop has no effect.
 */
interface TerminalCredentialsFormProps {
  setup: TerminalSetup;
  terminal: ChosenTerminal;
  initialError?: string;
}

/**
 * Stands for "replaces nothing" while the choice lives in a string field. It must never equal a
 * terminal's id, and connect turns it back into undefined before saving.
 */
const NONE = 'ninguno';

/**
 * Checks types only. Which fields must be filled is decided by the derived value "missing", since
 * the branch may come from a source other than its field.
 */
const schema = z.object({ username: z.string(), password: z.string(), branchId: z.string(), replaces: z.string() });

/** Why the terminal can't be saved yet: without a branch it would admit nobody. */
function missingBranchText({ data: branches, error }: StationBranches['read']): string | null {
  // The failure is checked before the length, so an unreadable list isn't reported as one that
  // hasn't synchronized yet.
  if (error) return `No se pudieron leer las sucursales. ${error.message}`;
  // Only a list that was read and is empty counts. While it loads, the data is undefined, the
  // comparison fails and no fault is shown.
  if (branches?.length === 0)
    return 'Las sucursales del gimnasio todavía no llegan a esta computadora. Espera a que termine de sincronizar.';
  return null;
}

/**
 * What is typed, the registered records and this station's branch are combined on every render
 * into one branch and one reason not to submit. connect then hands the result to the setup, which
 * returns the text of a failure or null.
 */
export function TerminalCredentialsForm({ setup, terminal, initialError }: TerminalCredentialsFormProps) {
  const form = useZodForm(schema, {
    username: 'admin',
    password: '',
    branchId: terminal.branchId ?? '',
    replaces: terminal.replaces ?? NONE,
  });
  const { control, isBusy } = form;
  // Watching the fields renders the form again on each change, which keeps the branch and the
  // disabled reason below in step with what is typed.
  const [username, password, chosenBranch, replaces] = useWatch({
    control,
    name: ['username', 'password', 'branchId', 'replaces'],
  });
  const [error, setError] = useState(initialError ?? null);

  const { read, own } = setup.stationBranches;
  // An empty list stands in while the branches load, so the lookups work and the selector stays
  // hidden. missingBranchText gets the original read instead, because it must tell "loading" from
  // "empty".
  const branches = read.data ?? [];
  const branchFault = missingBranchText(read);
  const replaceable = setup.replaceableBy(terminal);
  const known = setup.recordOf(terminal);
  // The terminal picked for replacement wins over the record already known for this one; NONE
  // matches no id and falls back to that record. Its branch is then the second candidate below,
  // after the person's choice and before the station's own. Each candidate must exist in the list:
  // with nothing chosen, a record in B and a station in A, the result is B, but if B is no longer
  // listed it is A.
  const record = replaceable.find(({ id }) => id === replaces) ?? known;
  // One that is set up again stays in its branch: in another, its own members would no longer reach it.
  const branchId = [chosenBranch, record?.branchId, own?.id].find((id) => branches.some((branch) => branch.id === id));
  // False when nothing is missing, otherwise the text to show on the button. The credentials are
  // named first, so one reason appears at a time. The form compares with false to disable
  // submission, which also covers sending it with the Enter key.
  const missing =
    !username.trim() || !password
      ? 'Escribe el usuario y la contraseña del terminal'
      : !branchId && 'Elige la sucursal del terminal';

  // The parameters shadow the watched values, so the credentials sent are those the form
  // validated. Returning whether it succeeded lets the form tell a refused attempt from a good
  // one.
  async function connect({ username, password }: z.output<typeof schema>) {
    setError(null);
    // Takes the derived branch, not the field's value, so a branch that was filled in without the
    // person touching the selector is saved as well.
    const chosen = { ...terminal, branchId, replaces: replaces === NONE ? undefined : replaces };
    const failure = await setup.connectAndSave(chosen, { username, password });
    setError(failure);
    return failure === null;
  }

  // The branch selector shows the derived branch for the same reason: what is seen is what gets
  // saved. It appears only with two or more branches, as one leaves nothing to choose. Both
  // selectors take onChange out of the field's props because SelectField reports changes through
  // onValueChange.
  return (
    <Form form={form} onSubmit={connect} disabled={missing !== false} retryField="password">
      <TerminalPhaseCard
        title="Credenciales del terminal"
        description={`Conectando con el terminal en ${terminal.ip}. Ingresa el usuario y contraseña configurados en el dispositivo.`}
        isBusy={isBusy}
        onBack={() => setup.setStage({ phase: 'discover' })}
        actions={
          <Button type="submit" isLoading={isBusy} disabledReason={missing}>
            {isBusy ? 'Conectando…' : 'Conectar y guardar'}
          </Button>
        }
      >
        <div className="grid grid-cols-2 gap-x-4">
          {known && setup.connectionMode === 'direct' && (
            <Alert title={`Se guarda como «${known.name}», que ya está registrado`} className="col-span-2 mb-3">
              Continúa si es el mismo terminal o el que lo reemplaza. Si es uno más, conéctalo al router o al switch y
              elige «A la red del gimnasio».
            </Alert>
          )}
          <FormField control={control} name="username" id="term-user" label="Usuario" mark="required">
            {(field) => <Input {...field} autoComplete="off" />}
          </FormField>
          <FormField control={control} name="password" id="term-pass" label="Contraseña" mark="required">
            {(field) => <PasswordInput {...field} autoFocus autoComplete="new-password" />}
          </FormField>
          {replaceable.length > 0 && (
            <FormField
              control={control}
              name="replaces"
              label="¿Reemplaza a otro terminal?"
              mark={undefined}
              hint="Si cambiaste uno descompuesto, el nuevo toma su lugar y su sucursal"
              className="col-span-2"
            >
              {({ onChange, ...field }) => (
                <SelectField {...field} onValueChange={onChange}>
                  <SelectItem value={NONE}>No, es un terminal más</SelectItem>
                  {replaceable.map(({ id, name, ipAddress }) => (
                    <SelectItem key={id} value={id}>
                      Sí, a {name} ({ipAddress})
                    </SelectItem>
                  ))}
                </SelectField>
              )}
            </FormField>
          )}
          {branches.length > 1 && (
            <FormField
              control={control}
              name="branchId"
              label="Sucursal"
              mark="required"
              hint="Los socios deben tener esta misma sucursal asignada para sincronizarse"
              className="col-span-2"
            >
              {({ onChange, ...field }) => (
                <SelectField
                  {...field}
                  value={branchId ?? ''}
                  placeholder="Seleccionar sucursal"
                  onValueChange={onChange}
                >
                  {branches.map(({ id, name }) => (
                    <SelectItem key={id} value={id}>
                      {name}
                    </SelectItem>
                  ))}
                </SelectField>
              )}
            </FormField>
          )}
          {[branchFault, error].map(
            (text) =>
              text && (
                <Alert key={text} kind="danger" className="col-span-2">
                  {text}
                </Alert>
              ),
          )}
        </div>
      </TerminalPhaseCard>
    </Form>
  );
}
