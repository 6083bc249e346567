/** The next appointments that somebody still has to receive. */
import { CalendarPlus, RefreshCw } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { mapRead } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { DAY_MINUTES, minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { ROUTES } from '@/common/routing/routes';
import { OPEN_APPOINTMENT_STATUSES } from '@/common/rules/appointments/appointment-states';
import { compareTexts } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import { Button } from '@/common/ui/controls/button';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { Input } from '@/common/ui/fields/input';
import type { Appointment } from '../public/appointment-reads';
import { AppointmentStatusPill } from '../public/appointment-status';
import { useAppointments } from '../use-appointments';
import type { PageFilters } from './page-filters';

/** Of a list that isn't searched. */
const LIMIT = 50;

/**
 * Day and time as one text, year first and padded with zeros, so comparing texts compares moments:
 * "2026-03-09 20:00" comes before "2026-03-10 18:30".
 */
const startOf = ({ date, startTime }: Appointment) => `${date} ${startTime}`;

/**
 * The filters narrow the rows in two steps: first as criteria of the read, then by type of
 * specialist and by name over the rows that came back. Typing in the search box therefore changes
 * no criteria.
 */
export function AppointmentsUpcomingList({ filters }: { filters: PageFilters }) {
  const today = useTodayDateString();
  const [search, setSearch] = useState('');
  // By default the read covers open appointments from today on. The filters are spread last, so a
  // `dateFrom` or `status` among them replaces the default; a key present with the value undefined
  // would do so too. A new day changes `today` and with it the criteria. The memo keeps the same
  // object while the user types.
  const criteria = useMemo(
    () => ({ dateFrom: today, status: OPEN_APPOINTMENT_STATUSES, ...filters }),
    [today, filters],
  );
  // The unchanged read is kept beside `shown` because the refresh button needs its `refetch` and
  // `isFetching`.
  const read = useAppointments(criteria);
  const { specialistType } = filters;
  // Type and name are checked before the cut to LIMIT, so the limit counts matches only. A search
  // lifts it, which lets somebody far in the future be found; a search of nothing but spaces
  // doesn't. Once a type is chosen, an appointment whose specialist wasn't found drops out.
  const shown = useMemo(
    () =>
      mapRead(read, ({ appointments }) =>
        appointments
          .filter(({ specialist }) => !specialistType || specialist?.specialtyType === specialistType)
          .filter(({ clientName, specialistName }) => matchesSearch([clientName, specialistName], search))
          .slice(0, search.trim() ? undefined : LIMIT)
          .sort((a, b) => compareTexts(startOf(a), startOf(b))),
      ),
    [read, specialistType, search],
  );

  // The search box and the refresh button stand outside DataView, so they stay usable while the
  // list loads, fails or is empty.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-2">
        <Input
          type="search"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onClear={() => setSearch('')}
          placeholder="Buscar por nombre..."
          aria-label="Buscar por nombre"
          className="max-w-80"
        />
        <Button
          variant="neutral"
          outline
          size="small"
          aria-label="Actualizar"
          icon={<RefreshCw aria-hidden />}
          isLoading={read.isFetching}
          onClick={() => void read.refetch()}
          className="ml-auto"
        />
      </div>
      <DataView
        read={shown}
        what="las próximas citas"
        loading={<SkeletonRows rows={6} columns={4} />}
        empty={{
          title: emptyText(search, filters),
          action: (
            <PermissionGuard access="classes.appointments.new">
              <Button icon={<CalendarPlus aria-hidden />} linkTo={ROUTES.APPOINTMENTS.NEW}>
                Crear Nueva Cita
              </Button>
            </PermissionGuard>
          ),
        }}
      >
        {(appointments) => (
          <ul className="divide-y divide-line">
            {appointments.map((one) => (
              <AppointmentRow key={one.id} appointment={one} />
            ))}
          </ul>
        )}
      </DataView>
    </div>
  );
}

function emptyText(search: string, { dateFrom, status }: PageFilters): string {
  // The search is asked first: with filters on as well, it is the narrower reason and the quicker
  // one to undo.
  if (search) return 'Ninguna cita coincide con esa búsqueda';
  if (dateFrom || status) return 'No hay citas con los filtros aplicados';
  // Reached without a search, a day or a status. It points to the calendar because the default
  // criteria leave out attended appointments.
  return 'No hay citas próximas pendientes ni confirmadas. Las ya atendidas se ven en el Calendario.';
}

function AppointmentRow({ appointment }: { appointment: Appointment }) {
  // The default for the specialist's name applies to undefined only, whereas the client's fallback
  // below also covers an empty name. A missing branch is filtered out, so no separator is left
  // dangling.
  const {
    id,
    clientName,
    specialistName = 'Especialista',
    branchName,
    date,
    startTime,
    duration,
    status,
  } = appointment;
  // Worked out from start and length, and wrapped at midnight: 23:30 is minute 1410, plus 60 gives
  // 1470, and the remainder of 1440 is 30, so the row shows 00:30. The calendar shows the same end
  // as 24:30.
  const end = timeOfMinutes((minutesOfTime(startTime) + duration) % DAY_MINUTES);
  // Names may be cut with an ellipsis, the date may not: it gets the larger share of the width and
  // may wrap, while the time range stays together on one line.
  return (
    <li className="flex min-h-12 items-center gap-4 py-1.5">
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{clientName || 'Cliente'}</span>
        <span className="block truncate text-sm text-secondary">
          {[specialistName, branchName].filter(Boolean).join(' · ')}
        </span>
      </span>
      <span className="min-w-0 flex-[1.5] tabular-nums">
        {formatWeekdayLong(date)},{' '}
        <span className="whitespace-nowrap">
          {startTime} - {end}
        </span>
      </span>
      <span className="w-28">
        <AppointmentStatusPill status={status} noShowLabel="No asistió" />
      </span>
      <Button
        variant="neutral"
        size="small"
        linkTo={ROUTES.APPOINTMENTS.DETAIL(id)}
        aria-label={`Detalles de la cita de ${clientName}`}
      >
        Detalles
      </Button>
    </li>
  );
}
