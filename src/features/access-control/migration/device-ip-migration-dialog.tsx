/** Moves a registered terminal to this computer's network. It is mounted for one opening. */
import { type FormEvent, useId, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import type { ConnectionMode, DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { MigrationProposalForm } from '../public/migration-proposal-form';
import { MigrationSteps } from '../public/step-checklist';
import { TerminalSearch } from '../public/terminal-search';
import { offersSearch, retryLabelOf, useDeviceIpMigration } from '../public/use-device-ip-migration';
import { foreignAddressOf } from '../status/terminal-guide';
import { useTerminalStatusStore } from '../status/terminal-status-store';

/**
 * What the dialog needs from its page. The callbacks fall at different moments:
 * `onResolveTopology` when the cable question is answered, `onMigrated` as soon as a move succeeds
 * and the dialog is still open, and `onClosed` last.
 */
export interface DeviceIpMigrationDialogProps {
  /**
   * A `connectionMode` other than 'lan', null included, brings up the cable question first.
   */
  device: Pick<DeviceWithBranch, 'id' | 'name' | 'ipAddress' | 'port' | 'connectionMode'>;
  /**
   * Addresses that are taken: they are handed to the proposal's checks and to the search.
   */
  otherDeviceIps: readonly string[];
  /**
   * Its result is not awaited, so the success message does not depend on it.
   */
  onMigrated: (newIp: string) => unknown;
  /** The search found the terminal at this address. */
  onAdoptIp: (address: string) => Promise<unknown>;
  /**
   * Awaited: with 'direct' the dialog closes only once this has resolved.
   */
  onResolveTopology: (mode: ConnectionMode) => Promise<unknown>;
  /** Once it has left the screen. */
  onClosed: () => void;
}

/**
 * The hook's `phase` decides what is shown: spinner, proposal, steps, success or error. The cable
 * question comes before the spinner and the proposal, so nothing can be submitted until it is
 * answered.
 */
export function DeviceIpMigrationDialog(props: DeviceIpMigrationDialogProps) {
  const { device, otherDeviceIps, onMigrated, onAdoptIp, onResolveTopology, onClosed } = props;
  // Read once, without subscribing. The terminal's status may change while it is being moved, and
  // `currentIp` must stay the address the move started from.
  const [foreignIp] = useState(() => foreignAddressOf(useTerminalStatusStore.getState().byDeviceId[device.id]));
  const currentIp = foreignIp ?? device.ipAddress;
  const migration = useDeviceIpMigration({ currentIp, port: device.port, deviceIps: otherDeviceIps });
  // Closing only sets this to false. The component stays mounted until the closing has finished,
  // and then `onClosed` is called.
  const [open, setOpen] = useState(true);
  // Remembers the answer given here, so the question goes away without waiting for `device` to
  // arrive with the new mode.
  const [answeredLan, setAnsweredLan] = useState(false);
  const formId = useId();

  // 'lan' is noted before the wait, so the dialog moves on at once. 'direct' ends the matter: no
  // move is started, and the dialog closes after the answer has been recorded.
  const answering = useAction(async (mode: ConnectionMode) => {
    setAnsweredLan(mode === 'lan');
    await onResolveTopology(mode);
    if (mode === 'direct') setOpen(false);
  });

  // Submit handler of the proposal form, reached by the footer button or by Enter. Without
  // `preventDefault` the browser would submit the form itself and reload the page.
  async function migrate(event: FormEvent) {
    event.preventDefault();
    // The form is still on screen while the dialog closes; a submit in that interval must not move
    // a terminal the user has just cancelled.
    if (!open) return;
    // The optional fields are left out rather than sent empty: `currentIp` only if the terminal
    // was heard elsewhere, the acknowledgement only if the question was answered in this dialog.
    const newIp = await migration.run({
      deviceId: device.id,
      ...(foreignIp && { currentIp: foreignIp }),
      ...(answeredLan && { acknowledgedConnectionMode: 'lan' }),
    });
    // No address means that nothing was migrated, and the page isn't told.
    if (newIp) onMigrated(newIp);
  }

  // Closes only after the address has been adopted. If that fails, the dialog stays open with the
  // search still in it.
  async function adopt(address: string) {
    await onAdoptIp(address);
    setOpen(false);
  }

  const { phase, proposal } = migration;
  // In these phases a close request is dropped and the cancel button is disabled.
  const mustStay = phase === 'preparing' || phase === 'running';
  const asksForCable = device.connectionMode !== 'lan' && !answeredLan;
  // Governs the form and its submit button together. The button sits in the footer, outside the
  // form, and is tied to it by `formId`.
  const showsProposal = !asksForCable && phase === 'proposal' && proposal !== null;
  // Tested on `migration.phase`, not on the destructured `phase`, because only that narrows
  // `migration` to the variant that has `errorInfo`.
  const retryLabel = migration.phase === 'error' && retryLabelOf(migration.errorInfo);

  // `onOpenChange` is the way out by Escape or the cancel button, and `mustStay` swallows it.
  // "Listo", `adopt` and the answer 'direct' call `setOpen` directly. `onOpenChangeComplete` also
  // reports the end of opening, so `onClosed` is called only when `isOpen` is false.
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => mustStay || setOpen(next)}
      onOpenChangeComplete={(isOpen) => isOpen || onClosed()}
    >
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title="Migrar IP del terminal"
          description={`${device.name} está en ${currentIp}, fuera de la red de esta computadora. Vamos a moverlo a una IP de tu red para que responda al instante.`}
        />
        <div className="flex min-h-0 flex-col gap-3 overflow-y-auto px-6 pt-0.5 pb-5">
          {asksForCable && <CableQuestion disabled={answering.isPending} onAnswer={answering.mutate} />}
          {!asksForCable && phase === 'preparing' && (
            <LoadingSpinner className="py-6" text="Revisando la red y buscando una IP libre…" />
          )}
          {showsProposal && (
            <form id={formId} noValidate onSubmit={migrate}>
              <MigrationProposalForm
                proposal={proposal}
                nics={migration.nics}
                suggesting={migration.suggesting}
                onChange={migration.updateProposal}
                onSuggestAnother={migration.suggestAnotherIp}
              />
            </form>
          )}
          {migration.phase === 'running' && <MigrationSteps steps={migration.steps} />}
          {migration.phase === 'success' && (
            <Alert kind="success" title="Terminal migrado">
              Ahora responde en {migration.newIp} y quedó guardado con esa IP.
            </Alert>
          )}
          {migration.phase === 'error' && (
            <>
              <Alert kind="warning" title={migration.errorInfo.title}>
                {migration.errorInfo.hint}
              </Alert>
              {offersSearch(migration.errorInfo) && (
                <TerminalSearch label="Buscar terminal en la red" otherDeviceIps={otherDeviceIps} onAdopt={adopt} />
              )}
            </>
          )}
        </div>
        <DialogFooter>
          {phase === 'success' ? (
            <Button autoFocus onClick={() => setOpen(false)}>
              Listo
            </Button>
          ) : (
            <DialogCancel disabled={mustStay}>{phase === 'error' ? 'Cerrar' : 'Cancelar'}</DialogCancel>
          )}
          {showsProposal && (
            <Button type="submit" form={formId} disabledReason={!proposal.ipAddress && 'Escribe la IP nueva'}>
              Migrar terminal
            </Button>
          )}
          {retryLabel && (
            <Button autoFocus onClick={migration.backToProposal}>
              {retryLabel}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Both buttons are disabled while an answer is being recorded, so a second click can't send the
 * opposite one.
 */
const CableQuestion = ({ disabled, onAnswer }: { disabled: boolean; onAnswer: (mode: ConnectionMode) => void }) => (
  <Alert kind="warning" title="Antes de mover el terminal: ¿por dónde llega su cable?">
    Si está conectado directo a esta computadora, cambiarle la IP lo dejaría inalcanzable: por ese cable no hay red del
    gimnasio, y recuperarlo exigiría software del fabricante o un reset de fábrica.
    <div className="mt-2 flex flex-wrap gap-2">
      <Button size="small" disabled={disabled} onClick={() => onAnswer('lan')}>
        A la red del gimnasio (router/switch)
      </Button>
      <Button variant="neutral" size="small" disabled={disabled} onClick={() => onAnswer('direct')}>
        Directo a esta computadora
      </Button>
    </div>
  </Alert>
);
