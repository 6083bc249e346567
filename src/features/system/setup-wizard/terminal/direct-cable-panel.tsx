/** The phase for a terminal on a cable of its own. */
import { RefreshCw, Search } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { PasswordInput } from '@/common/session/password-input';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { FirewallRepairButton } from '@/features/access-control/public/firewall-repair-button';
import { TerminalPortPicker } from '@/features/access-control/public/terminal-port-picker';
import { terminalPortStateText } from '@/features/access-control/public/terminal-port-state';
import type { SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import { StepAction } from '../wizard-step-card';
import { type CableFindings, prepareDirectLink, provisionTerminal, releasePort, scanDirect } from './direct-cable';
import { FoundList, TerminalPhaseCard } from './terminal-phase-card';
import type { TerminalSetup } from './use-terminal-setup';

/**
 * Preparing, searching, releasing the port and giving an address each run a function of
 * `direct-cable` through `attempt`. It turns the result into `findings`, from which the alerts,
 * the address form and the choice of buttons follow. Once a result carries a `terminal`, the panel
 * hands over to the credentials. `initialError` only seeds the first findings; a later change of
 * the prop has no effect.
 */
export function DirectCablePanel({ setup, initialError }: { setup: TerminalSetup; initialError?: string }) {
  const { network } = setup;
  const [findings, setFindings] = useState<CableFindings>({ error: initialError });
  // Stays undefined until the person picks a port; the plan is then made without a choice.
  const [chosenAlias, setChosenAlias] = useState<string>();
  const { error, isElsewhere, terminalWithoutIp, canProvision, firewallSospechoso } = findings;

  /** What the attempt doesn't speak of stays as `kept` has it. */
  async function attempt(kept: CableFindings, run: () => Promise<CableFindings>) {
    // Takes effect before the attempt runs: with `{}`, an earlier error and the address form
    // vanish at once.
    setFindings(kept);
    const result = await run();
    // The result is laid over `kept`, so only the keys it carries replace something. A search that
    // finds nothing brings just an `error`; with `canProvision` kept as true, the message and the
    // address form are shown together.
    if (!result.terminal) return setFindings({ ...kept, ...result });
    setup.setFound([result.terminal]);
    setup.goToCredentials(result.terminal);
  }

  // Starts from nothing, because the port may change and earlier findings would then speak of
  // another cable.
  const preparing = useAction<void, void>(() => attempt({}, () => prepareDirectLink(setup, chosenAlias)));
  // Drops a terminal seen earlier without an address, as the search has to see it again, but keeps
  // `canProvision`: an empty search doesn't rule out such a terminal.
  const scanning = useAction<void, void>(() =>
    attempt({ canProvision }, async () => {
      // `found` goes into the shared set-up for `FoundList`, and the rest becomes the findings.
      // When the search got through to a terminal in another network, `found` is empty here and
      // `attempt` then sets the list to that one terminal.
      const { found, ...rest } = await scanDirect(setup);
      setup.setFound(found);
      return rest;
    }),
  );
  // Keeps both reasons for the address form, so it stays mounted with the typed credentials during
  // the attempt and after a failure.
  const provisioning = useAction((credentials: TerminalCredentials) =>
    attempt({ terminalWithoutIp, canProvision }, () => provisionTerminal(setup, credentials, terminalWithoutIp)),
  );

  const releasing = useAction((alias: string) => {
    // The choice may be the very port that is being given up, and the next plan would be handed it
    // again.
    setChosenAlias(undefined);
    return attempt({}, () => releasePort(network, alias));
  });

  /** An earlier attempt's failure would contradict what is now found. */
  function recheck() {
    // Keeps the address form but drops the error, `isElsewhere` and the firewall hint.
    setFindings({ terminalWithoutIp, canProvision });
    void network.reload(true);
  }

  // Worked out on each render from the current profile and choice, so a reload or another pick
  // changes the texts and buttons without state of its own.
  const { port: plan } = setup.cablePlan(network.profile, chosenAlias);
  const port = terminalPortStateText(plan);
  // When true, the description leaves out the promise that the internet connection isn't touched.
  // A port that needs an address counts unless its plan keeps the internet; a ready one counts if
  // it had a gateway. In the other states it is false.
  const mayTakeInternet =
    plan.state === 'needs-ip' ? !plan.keepsInternet : plan.state === 'ready' && plan.nic.hadGateway;
  // Searching is left out, so the port can still be checked again during a search, but not while a
  // port or the terminal is being changed.
  const isChanging = preparing.isPending || provisioning.isPending || releasing.isPending;
  const isBusy = isChanging || scanning.isPending;
  // A terminal seen without an address and the mere possibility of one open the same form; only
  // its wording differs.
  const offersAddress = Boolean(terminalWithoutIp || canProvision);
  // Once there is something else to go on with, the prepare button turns neutral and leaves the
  // emphasis to that.
  const hasNextStep = offersAddress || isElsewhere || setup.found.length > 0;

  // The search button also looks at `scanning.isPending`, because `attempt` clears the error that
  // may have brought it up; it could otherwise vanish during its own search. The port's alert
  // gives way when the terminal is elsewhere, since a port reported as ready would seem to
  // contradict the warning.
  return (
    <TerminalPhaseCard
      title="Cable directo a esta computadora"
      description={
        mayTakeInternet
          ? 'Dejamos listo el puerto de red que va al terminal.'
          : 'Dejamos listo el puerto de red que va al terminal. No se toca tu conexión a internet.'
      }
      isBusy={isChanging}
      onBack={() => setup.setStage({ phase: 'connection' })}
    >
      <div className="flex flex-col gap-3">
        {!network.profile && network.loading ? (
          <Skeleton className="h-16 rounded-control" />
        ) : isElsewhere ? null : (
          <Alert kind={port.blocked ? 'warning' : plan.state === 'ready' ? 'success' : 'info'} title={port.title}>
            {port.detail}
          </Alert>
        )}
        <TerminalPortPicker port={plan} disabled={isBusy} onPick={setChosenAlias} />
        {error && <Alert kind={isElsewhere ? 'warning' : 'danger'}>{error}</Alert>}
        {firewallSospechoso && <FirewallRepairButton />}
        {offersAddress && (
          <AddressOffer
            seen={terminalWithoutIp}
            isRunning={provisioning.isPending}
            disabled={isBusy}
            onSubmit={provisioning.mutate}
          />
        )}
        <div className="flex flex-wrap gap-2">
          <StepAction
            variant={hasNextStep ? 'neutral' : 'primary'}
            isLoading={preparing.isPending}
            disabled={isBusy}
            disabledReason={plan.state === 'needs-ip' && !plan.nic && 'Elige a qué puerto llega el cable'}
            onClick={() => preparing.mutate()}
          >
            {preparing.isPending
              ? 'Preparando…'
              : plan.state === 'ready'
                ? 'Buscar el terminal'
                : 'Preparar y buscar el terminal'}
          </StepAction>
          <Button variant="neutral" outline icon={<RefreshCw aria-hidden />} disabled={isChanging} onClick={recheck}>
            Volver a comprobar
          </Button>
          {(scanning.isPending || ((error || offersAddress) && !port.blocked)) && (
            <Button
              variant={isElsewhere ? 'primary' : 'neutral'}
              outline={!isElsewhere}
              icon={<Search aria-hidden />}
              isLoading={scanning.isPending}
              disabled={isBusy}
              onClick={() => scanning.mutate()}
            >
              Buscar terminal en ese cable
            </Button>
          )}
          {plan.state === 'ready' && plan.mayBeWrong && (error || offersAddress) && (
            <Button
              variant="neutral"
              outline
              isLoading={releasing.isPending}
              disabled={isBusy}
              onClick={() => releasing.mutate(plan.nic.interfaceAlias)}
            >
              El cable llega a otro puerto
            </Button>
          )}
        </div>
        <FoundList setup={setup} />
        <p className="text-sm text-secondary">
          El terminal sale de fábrica en la dirección {FACTORY_TERMINAL_ADDRESS} y así se queda: no hace falta cambiarle
          nada.
        </p>
      </div>
    </TerminalPhaseCard>
  );
}

interface AddressOfferProps {
  /** The terminal that answered without an address, if one did. */
  seen: SadpDevice | undefined;
  /**
   * True only while the address is being given; `disabled` also covers the other attempts.
   */
  isRunning: boolean;
  disabled: boolean;
  onSubmit: (credentials: TerminalCredentials) => void;
}

/**
 * The credentials live in this component, so they are lost when the form is taken away, as by an
 * attempt that starts from `{}`.
 */
function AddressOffer({ seen, isRunning, disabled, onSubmit }: AddressOfferProps) {
  const [username, setUsername] = useState('admin');
  const [password, setPassword] = useState('');

  // Without `preventDefault` the browser would submit the form itself and load the page again.
  function submit(event: FormEvent) {
    event.preventDefault();
    // Checked here too, since a form can be submitted without a click on its button. Blanks alone
    // as user name become `admin` and ` ana ` becomes `ana`; the password is passed on as typed,
    // because blanks may belong to it.
    if (password && !disabled) onSubmit({ username: username.trim() || 'admin', password });
  }

  // With `seen` the text names the model and MAC address, using a general name if the model is
  // empty; without it, the text only speaks of a possibility.
  return (
    <Alert
      kind="warning"
      title={
        seen
          ? 'Encontramos el terminal, pero no tiene dirección de red'
          : 'El terminal no respondió: puede que no tenga dirección de red'
      }
    >
      {seen
        ? `${seen.model || 'Terminal Hikvision'} · ${seen.mac}. Así viene de fábrica: la pide automáticamente y en un cable directo no hay quien se la asigne. Podemos darle una fija ahora — es cosa de unos segundos.`
        : 'El puerto ya está listo. Los terminales nuevos piden dirección automáticamente y en un cable directo no hay quien se la dé, así que quedan invisibles aunque estén encendidos. Al intentarlo escuchamos su petición: si está ahí, le damos una dirección fija.'}
      <form noValidate onSubmit={submit} className="mt-3 mb-1 grid grid-cols-[2fr_3fr] gap-x-4">
        <Field id="prov-user" label="Usuario del terminal">
          <Input placeholder="admin" value={username} onChange={({ target }) => setUsername(target.value)} />
        </Field>
        <Field id="prov-pass" label="Contraseña del terminal">
          <PasswordInput
            autoFocus
            autoComplete="new-password"
            placeholder="La que se definió al activarlo"
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </Field>
        <Button
          type="submit"
          className="col-span-2 justify-self-start"
          isLoading={isRunning}
          disabled={disabled}
          disabledReason={!password && 'Escribe la contraseña del terminal'}
        >
          {isRunning ? 'Asignando dirección…' : 'Darle dirección al terminal'}
        </Button>
      </form>
    </Alert>
  );
}
