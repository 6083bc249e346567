/** The members' jukebox: what they propose, vote and ask for in the member app, and what reception does with it. */
import { ListMusic, ListOrdered, Music, Radio, SlidersHorizontal, SquareCheckBig, Trophy } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { useCloseWarning } from '@/common/ui/hooks/use-close-warning';
import { describeJukeboxError } from '../client/jukebox-errors';
import {
  approvedRequestsQuery,
  queueQuery,
  roundsQuery,
  useCachedQueryData,
  useOfficialList,
  usePendingRequests,
} from '../client/jukebox-queries';
import { OfficialListTab } from '../official-list/official-list-tab';
import { useOfficialListDraft } from '../official-list/use-official-list-draft';
import { QueueTab } from '../queue/queue-tab';
import { ReviewTab } from '../requests/requests-tab';
import { ResultsTab } from '../rounds/results-tab';
import { RoundTab } from '../rounds/round-tab';
import { useJukeboxSettings } from '../settings/jukebox-settings';
import { JukeboxSettingsTab } from '../settings/settings-tab';
import { JukeboxAlert, JukeboxNotice } from '../songs/jukebox-notices';
import { JukeboxNotEnabledPanel } from '../songs/song-pieces';
import { useQueueBranch } from './use-queue-branch';

/**
 * The order here is the order of the tabs, and key is also the value of the tab parameter in the
 * address. Because of "as const", TabKey follows this list, so a new entry does not compile until
 * Jukebox has contents for it.
 */
export const JUKEBOX_TABS = [
  { key: 'queue', label: 'Cola', icon: Radio, access: 'jukebox.queue' },
  { key: 'review', label: 'Por revisar', icon: SquareCheckBig, access: 'jukebox.requests' },
  { key: 'round', label: 'En la ronda', icon: ListMusic, access: 'jukebox.requests' },
  { key: 'results', label: 'Resultados', icon: Trophy, access: 'jukebox.requests' },
  { key: 'official', label: 'Lista oficial', icon: ListOrdered, access: 'jukebox.official_list' },
  { key: 'settings', label: 'Ajustes', icon: SlidersHorizontal, access: 'jukebox.settings' },
] as const;

type TabKey = (typeof JUKEBOX_TABS)[number]['key'];

/**
 * The hooks and reads of the page sit in Jukebox, below the guard, so they do not start for
 * someone who gets the fallback.
 */
export const JukeboxPage = () => (
  <PermissionGuard
    access="jukebox"
    fallback={
      <PermissionDenied
        icon={<Music aria-hidden />}
        subtitle="No tienes permisos para ver la Rockola"
        description="Pide a quien administra el gimnasio que te dé acceso a la Rockola."
      />
    }
  >
    <Page>
      <PageHeader title="Rockola" subtitle="Las canciones que proponen, votan y piden los socios en Nubo" />
      <Jukebox />
    </Page>
  </PermissionGuard>
);

const isNotEnabled = (error: unknown) => error != null && describeJukeboxError(error).kind === 'not_enabled';

/** Only what the tabs themselves have read: a count asks the server for nothing. */
function useTabCounts(branchId: string | null): Partial<Record<TabKey, number | undefined>> {
  const queue = useCachedQueryData(queueQuery(branchId));
  const rounds = useCachedQueryData(roundsQuery);
  const openRound = rounds?.data.find(({ state }) => state === 'open');
  const approved = useCachedQueryData(approvedRequestsQuery(openRound?.id ?? null));
  // Undefined means that there is no count to show, while 0 does show. Without an open round the
  // count of the round stays undefined, even if approved songs are cached.
  return { queue: queue?.data.length, round: openRound && approved?.data.length };
}

function Jukebox() {
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(JUKEBOX_TABS, { urlParam: 'tab' });
  const shows = (key: TabKey) => tabs.some((tab) => tab.key === key);
  const branch = useQueueBranch(shows('queue'));
  const pending = usePendingRequests(shows('review'));
  // One probe is enough to learn whether the gym has the jukebox, so the official list is read
  // here only when the pending requests are not.
  const officialList = useOfficialList(shows('official') && !shows('review'));
  const settings = useJukeboxSettings(shows('settings'));
  // The hooks have to be called before the early return below, in the same order on every render.
  const listEditing = useOfficialListDraft();
  useCloseWarning(listEditing.draft !== null);
  const network = useOnlineOnlyAction();
  const counts = { ...useTabCounts(branch.sucursal.branchId), review: pending.data?.meta?.pendingCount };

  const probe = shows('review') ? pending : officialList;
  // The settings' error is weighed as well, because the settings can be refused while the probe
  // succeeds. Only an error of the kind not_enabled replaces the page; with another one the tabs
  // still render.
  if (isNotEnabled(probe.error) || (shows('settings') && isNotEnabled(settings.error)))
    return <JukeboxNotEnabledPanel />;

  // Undefined for users without the settings tab. That takes away the banner and the queue's way
  // there, since setActiveTab would have no such tab to open.
  const openSettings = shows('settings') ? () => setActiveTab('settings') : undefined;
  // These are only elements: a tab's component mounts when DynamicTabs renders it, and the entries
  // of hidden tabs go unused because the map below walks the visible ones.
  const contents: Record<TabKey, ReactNode> = {
    queue: <QueueTab sucursal={branch.sucursal} onIrAAjustes={openSettings} />,
    review: <ReviewTab sucursalDeLaCola={shows('queue') ? branch.sucursal.branchId : null} />,
    round: <RoundTab />,
    results: <ResultsTab onAdded={listEditing.takeAdded} />,
    official: <OfficialListTab editing={listEditing} />,
    settings: <JukeboxSettingsTab />,
  };
  // The comparison with false keeps the banner away while the settings are still unread. A failure
  // to read the branches adds an alert and leaves the tabs in place. The guard and the close
  // warning both hang on the draft being non-null, so saving or discarding has to set it to null,
  // as the draft hook does.
  return (
    <>
      {network.blocked && <JukeboxNotice texto={network.reason!} />}
      {settings.data?.data.active === false && openSettings && activeTab !== 'settings' && (
        <JukeboxPausedBanner onOpenSettings={openSettings} />
      )}
      {branch.error && (
        <JukeboxAlert action={<RetryButton onClick={() => void branch.refetch()} />}>
          No se pudieron leer las sucursales.
        </JukeboxAlert>
      )}
      <DynamicTabs
        tabs={tabs.map((tab) => {
          // An unread count leaves the plain label; a count of zero gives "Cola · 0".
          const count = counts[tab.key];
          return {
            ...tab,
            label: count === undefined ? tab.label : `${tab.label} · ${count}`,
            content: contents[tab.key],
          };
        })}
        value={activeTab ?? undefined}
        onValueChange={setActiveTab}
        contentClassName="py-3"
      />
      <UnsavedChangesGuard
        when={listEditing.draft !== null}
        what="los cambios de la lista oficial"
        onDiscard={listEditing.discard}
        guardsHistory
      />
    </>
  );
}

/**
 * Shown only where openSettings exists, so its button has somewhere to go.
 */
const JukeboxPausedBanner = ({ onOpenSettings }: { onOpenSettings: () => void }) => (
  <Alert
    kind="warning"
    action={
      <button type="button" className="underline" onClick={onOpenSettings}>
        Ir a Ajustes
      </button>
    }
  >
    La Rockola está pausada: tus socios no la ven.
  </Alert>
);
