/** The phase that moves a terminal from another network to this computer's. */
import { type FormEvent, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { MigrationProposalForm } from '@/features/access-control/public/migration-proposal-form';
import { MigrationSteps } from '@/features/access-control/public/step-checklist';
import { TerminalSearch } from '@/features/access-control/public/terminal-search';
import {
  offersSearch,
  retryLabelOf,
  useDeviceIpMigration,
} from '@/features/access-control/public/use-device-ip-migration';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import { StepAction } from '../wizard-step-card';
import { TerminalPhaseCard } from './terminal-phase-card';
import { type ChosenTerminal, TERMINAL_PORT, type TerminalSetup } from './use-terminal-setup';

interface TerminalAddressSetupProps {
  setup: TerminalSetup;
  terminal: ChosenTerminal;
  credentials: TerminalCredentials;
}

/**
 * The migration hook owns the phases (preparing, proposal, running, success, error) and this
 * component adds the saving that follows. A move has two parts that can fail separately: the
 * terminal changes its address, then the setup stores it there. Keeping the current address, or
 * adopting one found by the search, skips the first part and goes straight to saving.
 */
export function TerminalAddressSetup({ setup, terminal, credentials }: TerminalAddressSetupProps) {
  // The terminal's own address is taken out, so what remains are the addresses of the other
  // registered terminals. Both the migration and the search receive this list.
  const deviceIps = setup.registeredIps.filter((ip) => ip !== terminal.ip);
  const migration = useDeviceIpMigration({ currentIp: terminal.ip, port: TERMINAL_PORT, deviceIps });
  // Kept apart from the migration's own error, since saving can fail after the move has succeeded.
  const [saveError, setSaveError] = useState<string | null>(null);
  // Copies the chosen terminal with its new address and clears the unverified mark; the original
  // object stays as it was.
  const movedTo = (ip: string): ChosenTerminal => ({ ...terminal, ip, credentialsUnverified: false });

  /** Without an address the terminal is registered where it is. */
  const saving = useAction(async (newIp: string | null) => {
    // The old message goes first, so it isn't on screen during a new attempt. Both calls give null
    // on success, which leaves the error empty.
    setSaveError(null);
    setSaveError(
      await (newIp ? setup.completeNetworkPhase(movedTo(newIp), credentials) : setup.register(terminal, credentials)),
    );
  });

  // Moves first and saves only when the run returns an address; without one nothing is registered,
  // and the migration's phase decides what is shown.
  async function move(event: FormEvent) {
    event.preventDefault();
    // The form can still be submitted while "Dejar la IP actual" is saving. Without this check the
    // terminal could be moved while it is being registered at its old address.
    if (saving.isPending) return;
    // A failed attempt to keep the address leaves its message behind, and it would otherwise
    // reappear in the phases that follow the move.
    setSaveError(null);
    const newIp = await migration.run({ credentials });
    if (newIp) saving.mutate(newIp);
  }

  // Once it has moved, it is no longer at the address that the step chose.
  const backToCredentials = () =>
    setup.goToCredentials(migration.phase === 'success' ? movedTo(migration.newIp) : terminal);
  // False outside the error phase, and the retry button is rendered only when there is a label.
  const retryLabel = migration.phase === 'error' && retryLabelOf(migration.errorInfo);
  // Shared by the proposal, success and error branches. Only one phase is rendered at a time, so
  // the message appears once.
  const saveAlert = saveError && <Alert kind="danger">{saveError}</Alert>;

  // After a successful move, "Reintentar" repeats only the saving, with the address already
  // reached, and never the move. Keeping the current address is offered only with verified
  // credentials, because that path registers the terminal without a migration that would have used
  // them. The search receives mutateAsync rather than mutate, so it gets a promise for the saving
  // that it starts.
  return (
    <TerminalPhaseCard
      title="La red del terminal"
      description={`El terminal está en ${terminal.ip}, fuera de la red de esta computadora. Le asignamos una IP de tu red para que responda al instante.`}
      isBusy={migration.phase === 'running' || saving.isPending}
      onBack={backToCredentials}
    >
      {migration.phase === 'preparing' && (
        <LoadingSpinner className="py-6" text="Revisando tu red y buscando una IP libre…" />
      )}
      {migration.phase === 'proposal' && migration.proposal && (
        <form noValidate onSubmit={move} className="flex flex-col gap-3">
          <MigrationProposalForm
            proposal={migration.proposal}
            nics={migration.nics}
            suggesting={migration.suggesting}
            onChange={migration.updateProposal}
            onSuggestAnother={migration.suggestAnotherIp}
          />
          {saveAlert}
          <div className="flex gap-2">
            <Button
              type="submit"
              isLoading={saving.isPending}
              disabledReason={!migration.proposal.ipAddress && 'Escribe la IP nueva'}
            >
              Mover terminal a mi red
            </Button>
            {!terminal.credentialsUnverified && (
              <Button variant="neutral" text disabled={saving.isPending} onClick={() => saving.mutate(null)}>
                Dejar la IP actual
              </Button>
            )}
          </div>
        </form>
      )}
      {migration.phase === 'running' && <MigrationSteps steps={migration.steps} />}
      {migration.phase === 'success' && (
        <div className="flex flex-col gap-3">
          <Alert kind="success" title="Terminal en tu red">
            Responde en {migration.newIp}. {!saveError && 'Continuamos con la configuración…'}
          </Alert>
          {saveAlert}
          {saveError && (
            <StepAction className="self-start" onClick={() => saving.mutate(migration.newIp)}>
              Reintentar
            </StepAction>
          )}
        </div>
      )}
      {migration.phase === 'error' && (
        <div className="flex flex-col gap-3">
          <Alert kind="warning" title={migration.errorInfo.title}>
            {migration.errorInfo.hint}
          </Alert>
          <div className="flex gap-2 empty:hidden">
            {retryLabel && <StepAction onClick={migration.backToProposal}>{retryLabel}</StepAction>}
            {(migration.errorInfo.recovery === 'credentials' || terminal.credentialsUnverified) && (
              <StepAction variant="neutral" outline onClick={backToCredentials}>
                Corregir credenciales
              </StepAction>
            )}
          </div>
          {offersSearch(migration.errorInfo) && (
            <TerminalSearch label="Buscar terminal" otherDeviceIps={deviceIps} onAdopt={saving.mutateAsync} />
          )}
          {saveAlert}
        </div>
      )}
    </TerminalPhaseCard>
  );
}
