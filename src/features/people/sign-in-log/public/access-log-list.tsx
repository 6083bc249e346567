/** One page of the sign-in log, with the closing of other computers' sessions. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { getInstallationId, useAuthStore } from '@/common/session/session';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card, CardFooter } from '@/common/ui/display/card';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { TurnButton } from '@/common/ui/lists/list-paginator';
import { Table, TableBody, TableHead, TableHeader } from '@/common/ui/lists/table';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { AccessLogEntry } from '../access-log-entry';
import { AccessLogRow } from '../access-log-row';
import {
  ACCESS_LOG_FORBIDDEN,
  type AccessLogFilters,
  type AccessLogListing,
  useAccessLog,
  useCloseAccessLogSession,
} from '../use-access-log';

interface AccessLogListProps {
  /** The right to read it. */
  access: AccessKey;
  /**
   * Also carries the page to read. The list keeps no page of its own.
   */
  filtros: AccessLogFilters;
  /**
   * Gets the number of the wanted page, counted from 1. The table turns only once the parent hands
   * that number back in `filtros.page`.
   */
  onPage: (page: number) => void;
  mostrarPersona?: boolean;
  /** The right to close sessions; without one the list offers no closing. */
  accionCerrar?: AccessKey;
}

/**
 * Reads one page and shows exactly one of five states inside the same card: forbidden, failed,
 * loading, empty or the table. What isn't needed for reading travels on to `Entries` through
 * `...table`.
 */
export function AccessLogList({ access, filtros, onPage, ...table }: AccessLogListProps) {
  const { data: listing, error, isFetching, refetch } = useAccessLog(access, filtros);

  function content() {
    // Compares by identity, which works because the hook and the request both use the one shared
    // error object. It has to come before the general failure, whose retry button can't help
    // somebody who lacks the right.
    if (error === ACCESS_LOG_FORBIDDEN) return <Notice title={error.message} />;
    if (error)
      return (
        <FailedNotice
          title="No se pudo consultar la bitácora."
          message={error.message}
          retry={refetch}
          retrying={isFetching}
        />
      );
    // Reached on the first load only, as long as an earlier page is there to stand in: while
    // another page or filter loads, the hook keeps handing out the previous listing.
    if (!listing)
      return (
        <div className="p-4">
          <SkeletonLines />
        </div>
      );
    if (listing.data.length === 0)
      return (
        <EmptyNotice title={filtros.onlyFlagged ? 'Nada raro en estas fechas.' : 'Sin accesos en estas fechas.'} />
      );
    // `isFetching` is also true during a refresh in the background, so the table dims then too,
    // with its old rows still in place.
    return (
      <>
        <Entries {...table} listing={listing} isStale={isFetching} />
        <Totals listing={listing} onPage={onPage} />
      </>
    );
  }

  return <Card className="min-h-52 overflow-hidden">{content()}</Card>;
}

interface EntriesProps extends Pick<AccessLogListProps, 'mostrarPersona' | 'accionCerrar'> {
  listing: AccessLogListing;
  isStale: boolean;
}

/**
 * Mounted only when there are rows. It works out the action of every row before it renders,
 * because the header has to know whether the column of actions exists at all.
 */
function Entries({ listing, isStale, mostrarPersona = true, accionCerrar }: EntriesProps) {
  const zone = useGymTimeZone();
  const ownId = useAuthStore(({ user }) => user?.id);
  const { hasAccess: mayClose } = usePermissionGuard({ access: accionCerrar });
  const closing = useCloseAccessLogSession();
  // Holds the entry whose closing is being confirmed. The dialog stays mounted as long as there is
  // a subject, so confirming checks `dialog.open` as well: a click that comes after the dialog has
  // closed sends nothing.
  const question = useDialogFor<AccessLogEntry>();

  // Gives null for a session that isn't active, a label for the session in use here, and otherwise
  // the button, or false without the right to close. The label is decided before the right is
  // looked at, so it also shows to people who can't close anything.
  function actionFor(entry: AccessLogEntry) {
    if (entry.status !== 'active') return null;
    // Both halves are needed. The same person on another computer, or another person on this one,
    // is a different session and may be closed.
    if (entry.userId === ownId && entry.installationId === getInstallationId())
      return <span className="text-sm text-secondary">Este equipo</span>;
    // One mutation serves the whole table, so while a closing is under way the buttons of all rows
    // are disabled, not just the one that was clicked.
    return (
      mayClose && (
        <Button
          variant="neutral"
          size="small"
          className="max-xl:h-auto max-xl:w-20 max-xl:px-1 max-xl:py-1 max-xl:whitespace-normal"
          disabled={closing.isPending}
          onClick={() => question.show(entry)}
        >
          Cerrar esta sesión
        </Button>
      )
    );
  }

  const rows = listing.data.map((entry) => ({ entry, action: actionFor(entry) }));
  // Null and false don't count as actions. With at least one real action, every row passes its own
  // value on and gets a cell; with none, every row passes undefined and the column goes, header
  // included. A page of nothing but failed sign-ins therefore has six columns, or five without the
  // person.
  const hasActions = rows.some(({ action }) => action);

  // The order has to match the cells of `AccessLogRow`. The texts double as React keys, so no two
  // may be equal.
  const headers = ['Cuándo', ...(mostrarPersona ? ['Quién'] : []), 'Equipo', 'Red', 'Estado', 'Lo raro'];
  // The table is keyed by the page in the answer, not by the one asked for. It stays mounted and
  // dimmed while the next page loads, and is built afresh, without its old scroll position, when
  // the new rows arrive.
  return (
    <>
      <Table
        key={listing.page}
        aria-busy={isStale}
        // All columns fit beside the menu of a small window.
        className="max-xl:text-sm max-xl:[&_:is(td,th):not(:first-child,:last-child)]:px-1.5"
        containerClassName={mergeClassNames(
          'min-h-0 flex-1 overflow-y-auto transition-opacity',
          isStale && 'opacity-70',
        )}
      >
        <TableHeader>
          <tr>
            {headers.map((header) => (
              <TableHead key={header}>{header}</TableHead>
            ))}
            {hasActions && (
              <TableHead pinned>
                <span className="sr-only">Acciones</span>
              </TableHead>
            )}
          </tr>
        </TableHeader>
        <TableBody>
          {rows.map(({ entry, action }) => (
            <AccessLogRow
              key={entry.id}
              entry={entry}
              zone={zone}
              showsPerson={mostrarPersona}
              action={hasActions ? action : undefined}
            />
          ))}
        </TableBody>
      </Table>
      {question.subject && (
        <ConfirmDialog
          {...question.dialog}
          title="¿Cerrar esta sesión?"
          description={`${question.subject.userName} en ${question.subject.device}: ese equipo volverá a pedir la contraseña en cuanto hable con el servidor. Si sospechas que alguien más conoce la contraseña, cámbiala también: cerrar la sesión no la cambia.`}
          actionLabel="Cerrar esta sesión"
          variant="danger"
          onConfirm={() => question.dialog.open && closing.mutate(question.subject!.id)}
        />
      )}
    </>
  );
}

/**
 * Shows the count for the whole filter, not for this page, and the buttons for turning only where
 * there is more than one page.
 */
function Totals({ listing, onPage }: Pick<AccessLogListProps, 'onPage'> & { listing: AccessLogListing }) {
  // `page` is the one on screen. Until the next one arrives the buttons count from it, so two
  // quick clicks on page 2 both ask for page 3 and skip nothing.
  const { total, page, limit, locationAvailable } = listing;
  // Divides by the limit that the answer reports. With 50 to a page, 101 entries make 3 pages and
  // 50 make 1; the lower bound of 1 covers a total of 0.
  const pages = Math.max(1, Math.ceil(total / limit));
  return (
    <CardFooter className="tabular-nums">
      <p className="flex-1">
        {countOf(total, 'acceso', 'accesos')}
        {locationAvailable && ' · Ubicación aproximada por DB-IP (db-ip.com, CC BY 4.0)'}
      </p>
      {pages > 1 && (
        <>
          <TurnButton disabled={page <= 1} onClick={() => onPage(page - 1)}>
            Anterior
          </TurnButton>
          {page} de {pages}
          <TurnButton disabled={page >= pages} onClick={() => onPage(page + 1)}>
            Siguiente
          </TurnButton>
        </>
      )}
    </CardFooter>
  );
}
