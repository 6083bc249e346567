/** One entry of the sign-in log. */
import type { ReactNode } from 'react';
import { formatMoment } from '@/common/days/date-texts';
import { ROUTES } from '@/common/routing/routes';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { TableCell, TableRow } from '@/common/ui/lists/table';
import {
  ACCESS_LOG_FLAGS,
  type AccessLogEntry,
  accessLogStatusBadge,
  approximateLocation,
  clientTypeLabel,
} from './access-log-entry';

interface AccessLogRowProps {
  entry: AccessLogEntry;
  zone: string;
  /**
   * Adds the cell with the person and their branch, so it must agree with the header row of the
   * table around it.
   */
  showsPerson: boolean;
  /** Undefined where the table has no actions. */
  action: ReactNode;
}

/** A value with its notes under it. */
const Cell = ({ notes, children }: { notes: (string | false | null | undefined)[]; children: ReactNode }) => (
  <TableCell className="py-1.5">
    {children}
    {notes.filter(Boolean).map((note, index) => (
      <p key={index} className="text-xs text-secondary max-xl:whitespace-normal">
        {note}
      </p>
    ))}
  </TableCell>
);

/**
 * Lays out the cells in the order of the headers that `Entries` builds: time, person, device,
 * network, status, flags, action. A cell that is added, dropped or moved here needs the same
 * change there, or values end up under the wrong titles. Only an undefined `action` drops the last
 * cell; null or false still renders an empty one, which keeps the row as wide as its neighbours.
 */
export function AccessLogRow({ entry, zone, showsPerson, action }: AccessLogRowProps) {
  // `lastSeenAt` becomes a note unless the attempt failed, and `lastIp` only where the entry is
  // flagged with `movedNetwork`.
  const { lastSeenAt, lastIp, appVersion, userName } = entry;
  const status = accessLogStatusBadge(entry);
  // Filters the catalogue, not the entry: the badges keep the catalogue's order, and a flag that
  // the catalogue lacks shows nothing. An entry without `flags` gives an empty list, which shows
  // as a dash.
  const flags = ACCESS_LOG_FLAGS.filter(({ flag }) => entry.flags?.[flag]);
  return (
    <TableRow>
      <Cell notes={[lastSeenAt && entry.status !== 'failed' && `Última señal: ${formatMoment(lastSeenAt, zone)}`]}>
        <span className="block max-xl:min-w-20 max-xl:whitespace-normal">{formatMoment(entry.startedAt, zone)}</span>
      </Cell>
      {showsPerson && (
        <Cell notes={[entry.branchName]}>
          <span className="block min-w-32 font-medium whitespace-normal max-xl:min-w-20">
            <PageLink href={ROUTES.USERS.DETAIL(entry.userId)} className="hover:underline">
              {userName}
            </PageLink>
          </span>
        </Cell>
      )}
      <Cell notes={[clientTypeLabel(entry.clientType) + (appVersion ? ` · ${appVersion}` : '')]}>
        <p className="max-w-40 truncate max-xl:max-w-22" title={entry.device}>
          {entry.device}
        </p>
      </Cell>
      <Cell notes={[approximateLocation(entry), entry.flags?.movedNetwork && lastIp && `Después: ${lastIp}`]}>
        {entry.ip ?? '—'}
      </Cell>
      <TableCell>
        <Status tone={status.tone} className="h-auto min-h-5 max-w-36 whitespace-normal">
          {status.text}
        </Status>
      </TableCell>
      <TableCell className="py-1.5">
        <div className="flex flex-wrap gap-1">
          {flags.length === 0 && '—'}
          {flags.map(({ flag, label, color }) => (
            <Badge key={flag} color={color}>
              {label}
            </Badge>
          ))}
        </div>
      </TableCell>
      {action !== undefined && <TableCell pinned>{action}</TableCell>}
    </TableRow>
  );
}
