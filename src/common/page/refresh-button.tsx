/** Reads everything on the page again, and says whether that worked. */
import { useQueryClient } from '@tanstack/react-query';
import { RefreshCw } from 'lucide-react';
import { pause } from '../async/pause';
import { useAction } from '../async/use-action';
import { hasFailed } from '../create-query-client';
import { type QueryKey, readScreenAgain } from '../query-keys';
import { Button } from '../ui/controls/button';
import { toast } from '../ui/feedback/toast';

/** The icon turns long enough to be noticed. */
const SHORTEST_TURN_MS = 500;

interface RefreshButtonProps {
  label: string;
  /** The beginnings of the keys of what is read. */
  reads: readonly QueryKey[];
  /** What is told afterwards. */
  done: string;
}

export function RefreshButton({ label, reads, done }: RefreshButtonProps) {
  const cache = useQueryClient();
  const refreshing = useAction<void, void>(async () => {
    await readScreenAgain(cache, ...reads);
    const shown = reads.flatMap((queryKey) => cache.getQueryCache().findAll({ queryKey, type: 'active' }));
    if (shown.some(hasFailed))
      toast.error('Error al actualizar', { description: 'No se pudieron actualizar los datos' });
    else toast.success('Datos actualizados', { description: done });
    await pause(SHORTEST_TURN_MS);
  });
  return (
    <Button
      variant="neutral"
      aria-label={label}
      title={label}
      // Not `disabled`, which would take the focus away.
      aria-disabled={refreshing.isPending || undefined}
      icon={<RefreshCw aria-hidden className={refreshing.isPending ? 'animate-spin' : undefined} />}
      onClick={() => refreshing.mutate()}
    />
  );
}
