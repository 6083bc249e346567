/** The phase that looks for a terminal on the gym's network: at its factory address, or at one that is typed. */
import { Search } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { StepAction } from '../wizard-step-card';
import { FoundList, TerminalPhaseCard } from './terminal-phase-card';
import { probeTerminal, type TerminalSetup } from './use-terminal-setup';

/**
 * The list of found terminals belongs to setup, which TerminalStep holds, so both probes and
 * FoundList share it and it outlives this card. The typed address and the two failure states are
 * local and are lost when the phase changes.
 */
export function TerminalManualProbe({ setup }: { setup: TerminalSetup }) {
  const { found, setFound } = setup;
  const [factoryProbeFailed, setFactoryProbeFailed] = useState(false);
  const [typed, setTyped] = useState('');
  const [missedAt, setMissedAt] = useState<string | null>(null);

  // Starts from an empty list, so this search also drops whatever a typed address had found
  // before. An empty list alone can't tell a failed search from one not yet made, hence the
  // separate flag. The warning needs both, and a later hit by the typed address therefore hides
  // it.
  const factoryProbe = useAction<void, void>(async () => {
    setFound([]);
    setFactoryProbeFailed(false);
    if (await probeTerminal(FACTORY_TERMINAL_ADDRESS)) setFound([{ ip: FACTORY_TERMINAL_ADDRESS }]);
    else setFactoryProbeFailed(true);
  });

  // Unlike the factory search, this one adds to the list, and a miss leaves earlier finds in
  // place.
  const manualProbe = useAction(async (ip: string) => {
    setMissedAt(null);
    // The address itself is kept, not a flag, so that the error shows only while the field still
    // holds the address that missed.
    if (!(await probeTerminal(ip))) return setMissedAt(ip);
    // The updater form reads the list as it is after the wait. An address already listed leaves it
    // unchanged, which keeps one row per address; FoundList looks a terminal up by that address.
    setFound((known) => (known.some((terminal) => terminal.ip === ip) ? known : [...known, { ip }]));
  });

  const address = typed.trim();
  // Both probes write the same list, so neither may start while the other runs.
  const isProbing = factoryProbe.isPending || manualProbe.isPending;

  // Without preventDefault the browser would submit the form and reload the page. The check
  // repeats the button's conditions, so an empty address or a second probe is refused here too.
  function probeTyped(event: FormEvent) {
    event.preventDefault();
    if (address && !isProbing) manualProbe.mutate(address);
  }

  return (
    <TerminalPhaseCard
      title="Terminal de control de acceso"
      description="El torniquete Hikvision valida membresías con rostro o huella y abre la puerta. Vamos a encontrarlo en la red del gimnasio."
      onBack={() => setup.setStage({ phase: 'connection' })}
    >
      <div className="flex flex-col gap-3">
        <StepAction
          variant="neutral"
          outline
          className="self-start"
          icon={<Search aria-hidden />}
          isLoading={factoryProbe.isPending}
          disabled={isProbing}
          onClick={() => factoryProbe.mutate()}
        >
          Buscar terminal de fábrica ({FACTORY_TERMINAL_ADDRESS})
        </StepAction>
        {factoryProbeFailed && found.length === 0 && (
          <Alert kind="warning" title={`No contestó en ${FACTORY_TERMINAL_ADDRESS} — es normal en terminales nuevos`}>
            <p className="mb-2">
              El terminal sale de fábrica en una red distinta a la del gimnasio, así que esta computadora todavía no
              puede hablarle. Podemos configurarlo de todos modos: Windows pedirá permiso de administrador una sola vez
              para alcanzarlo y moverlo a tu red.
            </p>
            <Button
              size="small"
              onClick={() => setup.goToCredentials({ ip: FACTORY_TERMINAL_ADDRESS, credentialsUnverified: true })}
            >
              Configurar terminal de fábrica
            </Button>
          </Alert>
        )}
        <FoundList setup={setup} />
        <form noValidate onSubmit={probeTyped} className="mt-1 flex items-start gap-2 border-t border-line pt-4">
          <Field
            id="manual-ip"
            label="¿Ya conoces la IP del terminal?"
            error={missedAt === address && 'No se encontró un terminal Hikvision en esa IP.'}
            className="flex-1"
          >
            <Input
              placeholder="192.168.1.64"
              value={typed}
              onChange={({ target }) => {
                setTyped(target.value);
                // Without this, typing something else and then the missed address again would
                // bring the error back before any new probe.
                setMissedAt(null);
              }}
            />
          </Field>
          <Button
            type="submit"
            variant="neutral"
            outline
            className="mt-5 h-10"
            isLoading={manualProbe.isPending}
            disabled={!address || isProbing}
          >
            Probar
          </Button>
        </form>
      </div>
    </TerminalPhaseCard>
  );
}
