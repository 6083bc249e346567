/** Searches the network for a terminal that didn't answer at the address it was given. */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { onBridgeEvent } from '@/common/bridge-events';
import { Button } from '@/common/ui/controls/button';
import type { Events } from '@main/bridge/contract';
import { answerOf } from './bridge-answer';
import { FoundTerminals } from './found-terminals';

interface TerminalSearchProps {
  label: string;
  /** The other registered terminals answer too, and none of them is the lost one. */
  otherDeviceIps: readonly string[];
  /**
   * While this promise is pending, a new sweep can't be started and the list of found addresses is
   * passed on as disabled, so two adoptions don't overlap from here.
   */
  onAdopt: (address: string) => Promise<unknown>;
}

export function TerminalSearch({ label, otherDeviceIps, onAdopt }: TerminalSearchProps) {
  // Empty before the first sweep and also after one that failed or found nothing new. In all those
  // cases the hint returns once no sweep is pending.
  const [found, setFound] = useState<string[]>([]);
  const [progress, setProgress] = useState<Events['db:access-control:discover-progress'] | null>(null);
  const adopting = useAction(onAdopt);

  const search = useAction<void, void>(async () => {
    // An address from an earlier sweep must not stay on offer while the new one runs.
    setFound([]);
    // Listening starts before the request, so the first counts aren't missed. Each push replaces
    // the one before it.
    const stopListening = onBridgeEvent('db:access-control:discover-progress', setProgress);
    const answer = await answerOf(() => window.api!.accessControl.discoverDevices(), {
      log: '[TerminalSearch] discoverDevices:',
    });
    // This and the reset below come before the answer is examined, so a failed sweep doesn't leave
    // a count such as 40/254 on the screen.
    stopListening();
    setProgress(null);
    // Addresses are compared as exact text: if A and B answer and B is in `otherDeviceIps`, only A
    // is offered. A failed answer leaves the list empty.
    if (answer.success)
      setFound(answer.data.devices.map(({ ipAddress }) => ipAddress).filter((ip) => !otherDeviceIps.includes(ip)));
  });

  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center gap-3">
        <Button
          variant="neutral"
          icon={<Search aria-hidden />}
          isLoading={search.isPending}
          disabled={adopting.isPending}
          onClick={() => search.mutate()}
        >
          {label}
        </Button>
        <p className="text-sm text-secondary tabular-nums">
          {progress && `${progress.scanned}/${progress.total} direcciones`}
          {!search.isPending && found.length === 0 && 'El barrido revisa la red de esta PC y la IP de fábrica.'}
        </p>
      </div>
      <FoundTerminals
        addresses={found}
        pickLabel="Usar esta IP"
        disabled={adopting.isPending}
        onPick={adopting.mutate}
      />
    </div>
  );
}
