/** The list of a person's appointments and classes. */
import { CalendarDays, Dumbbell, History } from 'lucide-react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { esDiaValido, storedDay } from '@/common/days/calendar-days';
import { formatDay } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { ROUTES } from '@/common/routing/routes';
import { PageLink } from '@/common/ui/controls/page-link';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { type ActivityEntry, useUserActivity } from '../user-activity';

/**
 * A Map gives undefined for a status that it doesn't know, and ActivityRow then shows the stored
 * word in the tone off. A new status therefore appears untranslated until it gets an entry here.
 */
const ACTIVITY_STATUS_LABELS = new Map<string, [label: string, tone: StatusTone]>([
  ['pending', ['Pendiente', 'warning']],
  ['confirmed', ['Confirmada', 'accent']],
  ['completed', ['Completada', 'ok']],
  ['cancelled', ['Cancelada', 'off']],
  ['no-show', ['No asistió', 'danger']],
  ['attended', ['Asistió', 'ok']],
]);

interface UserActivityHistoryProps {
  /**
   * May be missing, as for a record that has no account; the value goes to useUserActivity as it
   * is.
   */
  userId: string | null | undefined;
  limit?: number;
  emptyLabel?: string;
  /** For the page of that appointment. */
  excludeAppointmentId?: string;
}

/**
 * Reads the entries and gives every row the gym's time zone, looked up once here. The key of a row
 * joins kind and id, because an appointment and a class come from different records and could
 * share an id.
 */
export function UserActivityHistory(props: UserActivityHistoryProps) {
  const { emptyLabel = 'Todavía no tiene citas ni clases registradas.' } = props;
  const activity = useUserActivity(props.userId, props.limit, props.excludeAppointmentId);
  const zone = useGymTimeZone();
  return (
    <DataView
      read={activity}
      what="las citas y clases"
      loading={<p className="p-4 text-secondary">Cargando historial…</p>}
      empty={{ icon: <History aria-hidden />, title: emptyLabel }}
    >
      {(entries) => (
        <ul className="divide-y divide-line">
          {entries.map((entry) => (
            <ActivityRow key={entry.kind + entry.id} entry={entry} zone={zone} />
          ))}
        </ul>
      )}
    </DataView>
  );
}

/**
 * The stored value is turned into a day of the gym's time zone before it is formatted. A value
 * that gives no valid day is shown as it was stored, and an empty one as a dash, so a bad date
 * never hides the entry.
 */
function dateText(stored: string, zone: string): string {
  const day = storedDay(stored, zone);
  return esDiaValido(day) ? formatDay(day) : stored || '—';
}

/**
 * Only appointments have a page to open. Their link stretches over the whole row through its
 * after:absolute layer, which needs the relative on the li; without that it would cover a larger
 * area. The price is left out only when null, so a price of 0 is shown.
 */
function ActivityRow({ entry, zone }: { entry: ActivityEntry; zone: string }) {
  const isClass = entry.kind === 'class';
  const Icon = isClass ? Dumbbell : CalendarDays;
  const title = entry.title || (isClass ? 'Clase' : 'Cita');
  // An unknown status falls back to its own text, and an empty one to a dash.
  const [status, tone] = ACTIVITY_STATUS_LABELS.get(entry.status) ?? [entry.status || '—', 'off'];
  // The time is cut to hours and minutes, '18:30:00' to '18:30'. Parts that are missing or empty
  // are filtered out before joining, so no separator is left without text beside it.
  const details = [dateText(entry.date, zone), entry.startTime?.slice(0, 5), entry.personName, entry.branchName];
  return (
    <li className="relative flex items-center gap-3 px-4 py-2 has-[a:hover]:bg-hovered">
      <Icon aria-hidden className="size-4 shrink-0 text-secondary" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2 font-medium">
          {isClass ? (
            <span className="truncate">{title}</span>
          ) : (
            <PageLink href={ROUTES.APPOINTMENTS.DETAIL(entry.id)} className="truncate after:absolute after:inset-0">
              {title}
            </PageLink>
          )}
          <Status tone={tone}>{status}</Status>
        </div>
        <p className="truncate text-sm text-secondary">{details.filter(Boolean).join(' · ')}</p>
      </div>
      {entry.price !== null && <span className="tabular-nums">{formatMoney(entry.price)}</span>}
    </li>
  );
}
