/** The live access monitor, for the terminals page and for reception. */
import { ListFilter } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { mapRead } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { dayStringInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { isDesktopApp } from '@/common/desktop-app';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { useAccessEventStore } from '../events/access-event-store';
import { AccessFilterDialog } from '../monitor/access-filter-dialog';
import { AccessRow } from '../monitor/access-row';
import { EventServerControlCard } from '../monitor/event-server-control-card';
import { LastAccessCard, memberCaption } from '../monitor/last-access-card';
import { MembershipExpiryText } from '../monitor/membership-expiry-text';
import { feedMonitorEntry, latestAccess, type MonitorEntry } from '../monitor/monitor-entries';
import { FEED_FAILED_TEXT, useTodayAccessFeed } from '../monitor/use-today-access-feed';

/**
 * Applies only to the list on the page; the filter dialog receives the whole feed, up to
 * `FEED_LIMIT` rows.
 */
const RECENT_ENTRIES = 10;

/**
 * Either permission is enough, because the guard takes them through `anyOf`.
 */
const MAY_FILTER = [
  { module: 'check_in', permissionLevel: 'read' },
  { module: 'reception', permissionLevel: 'read' },
] as const;

export function AccessMonitorContent({ showServerStatus = true }: { showServerStatus?: boolean }) {
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  const [isFiltering, setIsFiltering] = useState(false);
  // Each tick renders the whole monitor again, which keeps the clock, the rows and the expiry
  // texts on the same moment.
  const now = useClockTick();
  // The gym's day, used for judging membership expiry. The feed picks its rows by this computer's
  // day, so the two can differ if the computer is set to another zone.
  const today = dayStringInZone(now, useGymTimeZone());
  const rows = useTodayAccessFeed();
  // Memoized because the clock renders far more often than the rows change: without it each tick
  // would map up to 300 rows again and hand the dialog a new feed.
  const feed = useMemo(() => mapRead(rows, (all) => all.map(feedMonitorEntry)), [rows]);
  // The feed is ordered newest first, so the slice holds the latest ten. While it loads or after a
  // failure without data this is empty, and `recent[0]` below is undefined.
  const recent = feed.data?.slice(0, RECENT_ENTRIES) ?? [];
  const currentEvent = useAccessEventStore((state) => state.currentEvent);
  // Takes both sources, the newest stored row and the event held in the store, so the card can
  // have something to show even when the feed can't be read.
  const latest = latestAccess(recent[0], currentEvent);

  // Most receptionists may open the members, but not the users.
  const recordOf = ({ userId, memberId }: MonitorEntry) =>
    [userId && ROUTES.USERS.DETAIL(userId), memberId && ROUTES.MEMBERS.DETAIL(memberId)].find(
      (page) => page && opensPage(page),
    );
  // Undefined means the row leads nowhere. For an entry with both ids the user's page is tried
  // first, then the member's, and the first that this person may open wins; a visitor, with
  // neither id, has no page.
  const openerOf = (entry: MonitorEntry) => {
    const page = recordOf(entry);
    if (!page) return undefined;
    return () => {
      // The same openers serve the filter dialog, which would otherwise stay open while the page
      // changes.
      setIsFiltering(false);
      navigate(page);
    };
  };

  // Falsy without an error, and the layout below relies on that in its conditions. Rows that are
  // still held are listed under the notice.
  const failure = feed.error && (
    <FailedNotice title={FEED_FAILED_TEXT} message={feed.error.message} retry={feed.refetch} />
  );
  // The last access card is left out only when reading failed and there is no entry at all. The
  // list is then the first child of the grid, and its `first:col-span-full` makes it fill both
  // columns. The message for an empty list is skipped on failure, so that an error is never
  // presented as a day without entries. The server card needs both the caller's consent and the
  // desktop app.
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="mr-auto">
          <h2 className="font-display text-xl font-semibold">Monitor en Tiempo Real</h2>
          <p className="text-sm text-secondary">Seguimiento de accesos al gimnasio</p>
        </div>
        <PermissionGuard anyOf={MAY_FILTER}>
          <Button variant="neutral" icon={<ListFilter aria-hidden />} onClick={() => setIsFiltering(true)}>
            Usar filtros
          </Button>
        </PermissionGuard>
        <time className="font-display text-2xl font-semibold tabular-nums">{timeOfDayInZone(now)}</time>
      </div>
      <div className="grid min-h-112 flex-1 gap-3 lg:grid-cols-2 lg:grid-rows-[minmax(0,1fr)] xl:grid-cols-[3fr_2fr]">
        {(latest || !failure) && (
          <Card aria-label="Último acceso">
            <LastAccessCard entry={latest} today={today} isLoading={feed.isLoading} />
          </Card>
        )}
        <Card aria-label="Últimos Accesos" className="first:col-span-full">
          <CardHeader>
            <CardTitle>Últimos Accesos</CardTitle>
          </CardHeader>
          <CardContent className="overflow-y-auto pt-2 lg:basis-0">
            {failure ||
              (recent.length === 0 && (
                <p className="m-auto text-secondary">{feed.isLoading ? 'Cargando...' : 'No hay accesos recientes'}</p>
              ))}
            <ul>
              {recent.map((entry) => (
                <AccessRow
                  key={entry.key}
                  entry={entry}
                  now={now}
                  caption={memberCaption(entry)}
                  onOpen={openerOf(entry)}
                >
                  <MembershipExpiryText form="compact" expiresAt={entry.membershipExpiresAt} today={today} />
                </AccessRow>
              ))}
            </ul>
          </CardContent>
        </Card>
      </div>
      {showServerStatus && isDesktopApp() && <EventServerControlCard />}
      <AccessFilterDialog
        open={isFiltering}
        onOpenChange={setIsFiltering}
        feed={feed}
        now={now}
        today={today}
        openerOf={openerOf}
      />
    </div>
  );
}
