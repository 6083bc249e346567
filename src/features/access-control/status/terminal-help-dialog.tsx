/** Says what is wrong with a terminal and leads a receptionist through the repair. It follows the terminal live. */
import { RefreshCw, RotateCcw } from 'lucide-react';
import { useId, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { guiaDelTerminal, isProblemTone, type TerminalGuide, type TerminalTone } from './terminal-guide';
import { refreshTerminalStatus, useTerminalStatusStore } from './terminal-status-store';
import { worstTerminal } from './terminal-summary';
import { useRestartTerminalLink } from './use-restart-terminal-link';

/**
 * The short status beside the title. It depends on the tone alone, so all errors read «Sin
 * servicio» and the title tells them apart.
 */
const TERMINAL_STATES: Record<TerminalTone, { tone: StatusTone; text: string }> = {
  ok: { tone: 'ok', text: 'En línea' },
  checking: { tone: 'off', text: 'Revisando…' },
  warning: { tone: 'warning', text: 'Atención' },
  error: { tone: 'danger', text: 'Sin servicio' },
};

interface TerminalHelpDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Without it, the terminal that most needs attention. */
  deviceId?: string | null;
}

/** Whether a problem was seen and then ended, since the dialog opened. */
function useHasRecovered(open: boolean, tone: TerminalTone): boolean {
  // Moves from nothing to problem to recovery, so a terminal that was well all along never gets
  // the success message. The state is set while rendering, which React allows for a component's
  // own state as long as a condition stops it: each step below makes its own condition false.
  const [seen, setSeen] = useState<'nothing' | 'problem' | 'recovery'>('nothing');
  // Closing clears the memory, so the next opening starts afresh and doesn't announce an old
  // recovery.
  if (!open && seen !== 'nothing') setSeen('nothing');
  if (open && seen === 'nothing' && isProblemTone(tone)) setSeen('problem');
  // Needs the tone `ok`. Going from a problem to `checking`, or from an error to a warning, is not
  // a recovery.
  if (open && seen === 'problem' && tone === 'ok') setSeen('recovery');
  return seen === 'recovery';
}

/**
 * The text of a step is also its React key, so the steps of one guide have to differ from each
 * other.
 */
function Steps({ pasos }: Pick<TerminalGuide, 'pasos'>) {
  // Ties the heading to the list, which gives the list the accessible name «Qué hacer». `useId`
  // keeps the id unique on the page.
  const headingId = useId();
  return (
    <div className="flex flex-col gap-2">
      <h3 id={headingId} className="font-semibold">
        Qué hacer
      </h3>
      <ol aria-labelledby={headingId} className="flex list-decimal flex-col gap-2 pl-5 marker:text-secondary">
        {pasos.map((step) => (
          <li key={step} className="pl-1">
            {step}
          </li>
        ))}
      </ol>
    </div>
  );
}

export function TerminalHelpDialog({ open, onOpenChange, deviceId }: TerminalHelpDialogProps) {
  // An id that the store doesn't know gives undefined and so the «Revisando» guide, not the help
  // for some other terminal. Only without an id is the worst one chosen, and then the choice is
  // made again with each change in the store. The selector returns a stored object and not a new
  // one, so updates that leave it alone cause no render.
  const presence = useTerminalStatusStore(({ byDeviceId }) =>
    deviceId ? byDeviceId[deviceId] : worstTerminal(Object.values(byDeviceId)),
  );
  // Worked out from the live presence on each render, so title, steps and buttons change under the
  // reader's eyes once a new result arrives.
  const guide = guiaDelTerminal(presence);
  const state = TERMINAL_STATES[guide.tone];
  const hasRecovered = useHasRecovered(open, guide.tone);
  const restart = useRestartTerminalLink();
  // With the USB path, so that an adapter just put back in its port is noticed.
  const recheck = useAction<void, void>(() => refreshTerminalStatus({ caminoUsb: true }));
  // Shared by both buttons, so a re-check can't be started during a restart or the other way
  // round. The spinner still follows each action by itself.
  const isBusy = restart.isPending || recheck.isPending;

  // The restart button also requires `presence`, because the id sent is the one of the terminal on
  // show. The `deviceId` prop can't serve for that: it is empty when the dialog follows the worst
  // terminal.
  return (
    <Dialog open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DialogContent>
        <DialogHeader>
          <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
            <DialogTitle>{guide.titulo}</DialogTitle>
            <Status tone={state.tone}>{state.text}</Status>
          </div>
          <DialogDescription>{guide.explicacion}</DialogDescription>
        </DialogHeader>
        {hasRecovered && (
          <Alert kind="success" title="¡Listo! El terminal volvió a funcionar. Ya puedes cerrar esta ventana." />
        )}
        {guide.pasos.length > 0 && <Steps pasos={guide.pasos} />}
        {guide.mientrasTanto && (
          <p className="rounded-control bg-recessed px-3.5 py-2.5 text-sm text-secondary">{guide.mientrasTanto}</p>
        )}
        {guide.paraElAdministrador && (
          <p className="text-sm text-secondary">
            <span className="font-medium text-main">Para el administrador:</span> {guide.paraElAdministrador}
          </p>
        )}
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
          <Button
            variant="neutral"
            outline
            icon={<RefreshCw aria-hidden />}
            isLoading={recheck.isPending}
            disabled={isBusy}
            onClick={() => recheck.mutate()}
          >
            {recheck.isPending ? 'Revisando…' : 'Revisar ahora'}
          </Button>
          {presence && guide.ofrecerReinicio && (
            <Button
              icon={<RotateCcw aria-hidden />}
              isLoading={restart.isPending}
              disabled={isBusy}
              onClick={() => restart.mutate(presence.deviceId)}
            >
              {restart.isPending ? 'Reiniciando…' : 'Reiniciar la conexión'}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
