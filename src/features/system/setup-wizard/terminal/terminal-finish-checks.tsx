/** The phase that points the registered terminal's events at this computer and sets its clock. */
import { useEffect, useState } from 'react';
import { Alert } from '@/common/ui/feedback/alert';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { type CheckStatus, StepChecklist } from '@/features/access-control/public/step-checklist';
import { StepAction } from '../wizard-step-card';
import { TerminalPhaseCard } from './terminal-phase-card';
import type { RegisteredTerminal } from './use-terminal-setup';

/**
 * Each report replaces this whole object, so every one must repeat the results that are already
 * known.
 */
interface ConfigStatus {
  eventHost: CheckStatus;
  clock: CheckStatus;
  /** Of the first failure. */
  error?: string | undefined;
}

/**
 * An empty message also falls back to the general text; otherwise the step would be marked as
 * failed with no alert to explain it.
 */
async function outcomeOf(call: Parameters<typeof answerOf>[0]): Promise<{ status: CheckStatus; error?: string }> {
  const answer = await answerOf(call, { log: '[TerminalSetup] configuration:' });
  return answer.success
    ? { status: 'ok' }
    : { status: 'error', error: answer.error.message || 'Error de configuración' };
}

/**
 * Runs the two calls in order and reports after each. A failure of the first doesn't stop the
 * second, so the clock is set even if the events could not be redirected.
 */
async function configure(deviceId: string, report: (status: ConfigStatus) => void) {
  const bridge = window.api!.accessControl;
  const events = await outcomeOf(() => bridge.setEventHost(deviceId));
  report({ eventHost: events.status, clock: 'running', error: events.error });
  const clock = await outcomeOf(() => bridge.syncDeviceTime(deviceId));
  // When both fail, the message of the event host is kept; the clock's shows only if the first
  // call went well.
  report({ eventHost: events.status, clock: clock.status, error: events.error ?? clock.error });
}

export function TerminalFinishChecks(props: { terminal: RegisteredTerminal; onContinue: () => void }) {
  const { deviceId } = props.terminal;
  // The first call starts on mount, so its step begins as 'running' and configure has no need to
  // report before it.
  const [{ eventHost, clock, error }, setStatus] = useState<ConfigStatus>({ eventHost: 'running', clock: 'pending' });
  // The void operator discards the promise: React expects an effect to return nothing or a cleanup
  // function. Another device id configures again.
  useEffect(() => void configure(deviceId, setStatus), [deviceId]);

  // The way forward opens only when both steps are 'ok'; a failed one keeps the button disabled
  // with its reason.
  return (
    <TerminalPhaseCard
      title="Configurando el terminal"
      description="Apuntando los eventos del terminal a esta computadora y sincronizando su reloj."
      actions={
        <StepAction
          disabledReason={(eventHost !== 'ok' || clock !== 'ok') && 'Falta configurar el terminal'}
          onClick={props.onContinue}
        >
          Continuar
        </StepAction>
      }
    >
      <StepChecklist
        steps={[
          {
            label: 'Eventos apuntando a esta PC',
            detail: 'El terminal enviará cada acceso a esta computadora (puerto 8081).',
            status: eventHost,
          },
          {
            label: 'Reloj sincronizado',
            detail: 'La hora del terminal se ajusta a la de esta computadora.',
            status: clock,
          },
        ]}
      />
      {error && <Alert kind="danger">{error}</Alert>}
    </TerminalPhaseCard>
  );
}
