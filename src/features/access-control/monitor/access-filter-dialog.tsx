/** Finds a person among today's entries, by time of entry or by name. */
import { useRef, useState, type RefObject } from 'react';
import type { Read } from '@/common/async/read';
import type { DayString } from '@/common/days/calendar-days';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { Input } from '@/common/ui/fields/input';
import { useSearchText } from '@/common/ui/fields/search-picker';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { AccessRow } from './access-row';
import { MembershipExpiryText } from './membership-expiry-text';
import {
  DEFAULT_TIME_WINDOW,
  feedMonitorEntry,
  MONITOR_TIME_WINDOWS,
  type MonitorEntry,
  selectEntries,
} from './monitor-entries';
import { FEED_FAILED_TEXT, FEED_LIMIT, useTodayAccessSearch } from './use-today-access-feed';

interface FilterProps {
  feed: Read<MonitorEntry[]>;
  /**
   * Epoch milliseconds, the same unit as the time of an entry; the windows and the ages of the
   * rows are both measured back from it.
   */
  now: number;
  today: DayString;
  /**
   * Gives the action of a row's click, or undefined to leave that row disabled.
   */
  openerOf: (entry: MonitorEntry) => (() => void) | undefined;
}

interface EmptyStateProps {
  search: string;
  /**
   * Completes a sentence after "en": "hoy" or "los últimos 30 min".
   */
  windowPhrase: string;
  /**
   * Taken from the feed before filtering, so that an empty window can be told from an empty day.
   */
  hasEntriesToday: boolean;
  onClearSearch: () => void;
}

/**
 * A search text is considered first, because clearing it may be enough to bring rows back. Without
 * one, the choice is between advising a wider window and saying that nobody has come yet.
 */
function AccessFilterEmptyState({ search, windowPhrase, hasEntriesToday, onClearSearch }: EmptyStateProps) {
  if (search) {
    const clear = (
      <Button variant="neutral" size="small" onClick={onClearSearch}>
        Limpiar búsqueda
      </Button>
    );
    return <EmptyNotice title={`Ningún acceso coincide con «${search}» en ${windowPhrase}.`} action={clear} />;
  }
  return hasEntriesToday ? (
    <EmptyNotice
      title="Sin accesos en esta ventana"
      description={`Nadie ha entrado en ${windowPhrase}. Prueba con una ventana más amplia.`}
    />
  ) : (
    <EmptyNotice
      title="Aún no hay accesos hoy"
      description="Los accesos aparecerán aquí conforme los socios pasen por el torniquete."
    />
  );
}

/** Mounted at each opening, which resets its filters. */
function FilteredEntries(props: FilterProps & { searchField: RefObject<HTMLInputElement | null> }) {
  const { feed, now, today, openerOf, searchField } = props;
  const [timeWindow, setTimeWindow] = useState(DEFAULT_TIME_WINDOW);
  // The typed text changes at once and filters the rows at hand; the settled one may lag behind it
  // and is what the table is asked for.
  const { typed: search, setTyped: setSearch, settled } = useSearchText();
  const text = search.trim();
  // A feed with exactly the limit of rows may have left out earlier entries, so a name missing
  // from it proves nothing. A shorter one holds the whole day and is searched without asking the
  // table.
  const isFeedFull = feed.data?.length === FEED_LIMIT;
  const found = useTodayAccessSearch(settled.trim(), isFeedFull);
  const asksTable = isFeedFull && text !== '';
  // While the settled text lags, the result still belongs to the previous search and is ignored.
  // With "José" typed and "nunez 77" settled, this is null.
  const answer = asksTable && text === settled.trim() ? found : null;
  // A failure of the feed goes before one of the search, and the latter counts only if it concerns
  // the text now typed. Whatever is chosen has an error, on which the notice below relies.
  const failed = feed.error ? feed : answer?.error ? answer : null;
  // True from the first keystroke, not just from the request, until there is an answer or an
  // error. Without that stretch the dialog would briefly claim that nobody matches.
  const isSearching = asksTable && !answer?.data && !failed;
  // Until the table answers, the rows of the feed stand in, so a match among the recent ones
  // appears immediately.
  const entries = answer?.data?.map(feedMonitorEntry) ?? feed.data;
  // Rows found by the table pass through the same window and text as those of the feed, so
  // changing the window needs no new search.
  const selected = entries && selectEntries(entries, timeWindow, text, now);
  // Both lengths must reach the limit: the source was full and the filters removed nothing. If 300
  // were read and 40 remain, the footer gives the count of 40 instead.
  const isCut = entries?.length === FEED_LIMIT && selected?.length === FEED_LIMIT;
  const windowPhrase = timeWindow.minutes === null ? 'hoy' : `los últimos ${timeWindow.label}`;

  // Clearing the text removes the button that was pressed, so the focus is moved to the field
  // rather than lost.
  function clearSearch() {
    setSearch('');
    searchField.current?.focus();
  }
  // Restores the shared default object itself, since the footer compares by identity to decide
  // whether there is anything to clear.
  function clearFilters() {
    setTimeWindow(DEFAULT_TIME_WINDOW);
    clearSearch();
  }

  // A failure notice may stand above rows that are still valid. The loading notice for a search
  // waits until no row is left to show, and the footer gives no figure during a search or after a
  // failure, when it could be incomplete.
  return (
    <>
      <div className="flex flex-col gap-3 px-6 pb-3">
        <fieldset aria-label="Hora de entrada" className="flex flex-wrap gap-1">
          {MONITOR_TIME_WINDOWS.map((option) => (
            <Button
              key={option.label}
              variant={option === timeWindow ? 'primary' : 'neutral'}
              size="small"
              rounded
              aria-pressed={option === timeWindow}
              onClick={() => setTimeWindow(option)}
            >
              {option.label}
            </Button>
          ))}
        </fieldset>
        <Input
          ref={searchField}
          type="search"
          aria-label="Buscar acceso"
          placeholder="Buscar por nombre o número de socio"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      <div className="flex h-96 min-h-0 flex-col overflow-y-auto px-6">
        {failed && <FailedNotice title={FEED_FAILED_TEXT} message={failed.error!.message} retry={failed.refetch} />}
        {(feed.isLoading || (isSearching && selected?.length === 0)) && <Notice title="Cargando accesos..." />}
        {selected?.length === 0 && !isSearching && !failed && (
          <AccessFilterEmptyState
            search={text}
            windowPhrase={windowPhrase}
            hasEntriesToday={Boolean(feed.data?.length)}
            onClearSearch={clearSearch}
          />
        )}
        <ul>
          {selected?.map((entry) => {
            // Without a member number, both the line in the row and the text under the enlarged
            // photo are left out.
            const caption = entry.memberNumber ? `Socio #${entry.memberNumber}` : undefined;
            const badge = entry.typeLabel && <Badge color="blue">{entry.typeLabel}</Badge>;
            return (
              <AccessRow
                key={entry.key}
                entry={entry}
                now={now}
                caption={caption}
                badge={badge}
                onOpen={openerOf(entry)}
              >
                {caption && <span>{caption}</span>}
                <MembershipExpiryText form="days" expiresAt={entry.membershipExpiresAt} today={today} />
              </AccessRow>
            );
          })}
        </ul>
      </div>
      <DialogFooter
        hint={
          selected &&
          !isSearching &&
          !failed &&
          (isCut
            ? `Los ${FEED_LIMIT} accesos más recientes. Busca a la persona para ver otros.`
            : `${countOf(selected.length, 'acceso', 'accesos')} en ${windowPhrase}`)
        }
      >
        {(timeWindow !== DEFAULT_TIME_WINDOW || search !== '') && (
          <Button variant="neutral" text onClick={clearFilters}>
            Limpiar
          </Button>
        )}
        <DialogCancel>Cerrar</DialogCancel>
      </DialogFooter>
    </>
  );
}

/**
 * The reference to the search field is created here because the dialog content needs it for the
 * initial focus, while the field itself is rendered further down, where it is also focused after
 * clearing.
 */
export function AccessFilterDialog(props: FilterProps & { open: boolean; onOpenChange: (open: boolean) => void }) {
  const { open, onOpenChange, ...filter } = props;
  const searchField = useRef<HTMLInputElement>(null);
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent initialFocus={searchField} className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title="Accesos al gimnasio"
          description="Filtra por hora de entrada para localizar rápido a un socio. El torniquete no registra salidas, así que sólo se muestra a qué hora entró cada quien."
        />
        <FilteredEntries {...filter} searchField={searchField} />
      </DialogContent>
    </Dialog>
  );
}
