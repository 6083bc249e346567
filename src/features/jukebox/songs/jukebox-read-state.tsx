/** What a jukebox tab shows in place of its content while its reads have none. */
import type { ReactNode } from 'react';
import type { Read } from '@/common/async/read';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { describeJukeboxError } from '../client/jukebox-errors';
import { JukeboxAlert } from './jukebox-notices';
import { JukeboxNotEnabledPanel } from './song-pieces';

/** Null when the content can be shown. The last read is the one that the tab is about; it may depend on the others. */
export function jukeboxReadState(...reads: readonly [Read<unknown>, ...Read<unknown>[]]): ReactNode | null {
  const failed = reads.find(({ error }) => error);
  const error = failed && describeJukeboxError(failed.error);
  if (error?.kind === 'not_enabled') return <JukeboxNotEnabledPanel />;
  if (reads.at(-1)!.data !== undefined) return null;
  if (reads.some(({ isLoading }) => isLoading))
    return (
      <div aria-busy>
        <span className="sr-only">Cargando…</span>
        <SkeletonLines />
      </div>
    );
  if (!error) return null;
  return <JukeboxAlert action={<RetryButton onClick={() => void failed.refetch()} />}>{error.message}</JukeboxAlert>;
}
