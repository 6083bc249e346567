/** The sidebar's line that says whether this computer's changes reach the server, and leads to those that were refused. */
import { CloudAlert, CloudCheck, CloudOff, CloudUpload, Lock } from 'lucide-react';
import { useState } from 'react';
import { usePendingUploadCount } from '@/common/replica/use-pending-upload-count';
import { useRecord } from '@/common/replica/use-rows';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useRowsOwner } from '@/common/session/use-rows-owner';
import { mergeClassNames } from '@/common/ui/class-names';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import { useMissingChanges } from '@/features/system/sync-errors/public/missing-changes';
import { syncStatusModel } from '../sync-status-model';

/**
 * One entry for each tone that syncStatusModel can return; a new tone there needs its icon and
 * colours here.
 */
const TONES = {
  ok: { Icon: CloudCheck, dot: 'bg-success', text: 'text-secondary' },
  pending: { Icon: CloudUpload, dot: 'bg-warning', text: 'text-warning' },
  offline: { Icon: CloudOff, dot: 'bg-warning', text: 'text-warning' },
  error: { Icon: CloudAlert, dot: 'bg-danger', text: 'text-danger' },
  retained: { Icon: Lock, dot: 'bg-danger', text: 'text-danger' },
};

/**
 * Only letters still 'pending' count. One that was retried or deleted no longer turns the
 * indicator red.
 */
const COUNT_REFUSED = `SELECT count(*) AS count FROM upload_dead_letters WHERE status = 'pending' AND deleted_at IS NULL`;

/** A failed count leaves the last one standing: refused changes must not seem settled. */
function useRefusedCount(): number {
  // When the read brings no data, the count falls back to the last known one, and to 0 before the
  // first answer. After a count of 2, a read without data still gives 2, while a real answer of 0
  // is taken as it is, since ?? passes over only null and undefined.
  const { data } = useRecord<{ count: number }>(['sync', 'dead-letter-count'], COUNT_REFUSED);
  const [known, setKnown] = useState(0);
  const count = data?.count ?? known;
  // Set during the render, which makes React render again at once with the new value. The
  // comparison is what ends this: without it each render would ask for another.
  if (count !== known) setKnown(count);
  return count;
}

export function SyncStatusIndicator({ isCollapsed = false }: { isCollapsed?: boolean }) {
  const { connected, hasSynced, lastSyncedAt, versionGate, stuckUpload } = useSyncStatus();
  // Several hooks are called right inside this argument, so all of it must run on every render. In
  // awaitsOwnRows, useRowsOwner has to stay on the left of ||: on the right it would be skipped
  // whenever hasSynced is false, and the order of hooks would change between renders. Without a
  // version gate nothing counts as retained; only an explicit false does.
  const { tone, label, detail } = syncStatusModel({
    connected,
    lastSyncedAt,
    pendingUploads: usePendingUploadCount(),
    deadLetters: useRefusedCount(),
    awaitsOwnRows: useRowsOwner() === 'a colleague' || !hasSynced,
    retenidoPorVersion: versionGate?.puedeEscribir === false,
    stuckUpload,
    missing: useMissingChanges(),
  });
  const navigate = useAppNavigate();
  const { Icon, dot, text } = TONES[tone];
  // The error tone stands for stuck, missing or refused changes, and those are what the page
  // shows; in other tones a click does nothing. The hook comes first in the condition because
  // after && it would run only in some renders.
  const leadsOn = useOpensPage()(ROUTES.SETTINGS.SYNC_ERRORS) && tone === 'error';

  return (
    <Tooltip>
      <TooltipTrigger
        id="sync-status-indicator"
        data-sync-tone={tone}
        aria-label={isCollapsed ? label : undefined}
        aria-description={detail}
        className={mergeClassNames(
          'flex h-7 w-full items-center gap-2.5 rounded-control px-2.5 text-left text-sm select-none',
          // A desk that has just started is still connecting, which is no news.
          'transition-opacity delay-700 starting:opacity-0',
          isCollapsed && 'justify-center px-0',
          leadsOn ? 'cursor-pointer hover:bg-hovered' : 'cursor-default',
          text,
        )}
        onClick={() => leadsOn && navigate(ROUTES.SETTINGS.SYNC_ERRORS)}
      >
        <span aria-hidden className={mergeClassNames('size-1.5 shrink-0 rounded-full', dot)} />
        {!isCollapsed && (
          <>
            <span className="min-w-0 flex-1 truncate">{label}</span>
            <Icon aria-hidden className="size-3.5 shrink-0" />
          </>
        )}
      </TooltipTrigger>
      <TooltipContent side={isCollapsed ? 'right' : 'top'}>{detail}</TooltipContent>
    </Tooltip>
  );
}
