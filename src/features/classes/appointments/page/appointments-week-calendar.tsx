/** A week of appointments that take their specialists' time, with the details of the one that is pressed. */
import { CalendarPlus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import { groupBy } from '@/common/group-by';
import { ROUTES } from '@/common/routing/routes';
import { OCCUPYING_APPOINTMENT_STATUSES } from '@/common/rules/appointments/appointment-states';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { Popover, PopoverContent, PopoverTitle } from '@/common/ui/overlays/popover';
import { useCalendarDay, weekDaysOf, weekRangeLabel } from '@/features/classes/calendar/public/calendar-days';
import { clippedBlockPosition } from '@/features/classes/calendar/public/calendar-layout';
import { CalendarToolbar } from '@/features/classes/calendar/public/calendar-toolbar';
import {
  type BlockTone,
  type EventBlock,
  eventBlockClass,
  TimeGrid,
} from '@/features/classes/calendar/public/time-grid';
import { useCalendarHours } from '@/features/classes/calendar/public/use-calendar-hours';
import type { AppointmentStatus } from '@main/powersync/tables/enums';
import type { Appointment } from '../public/appointment-reads';
import { useAppointmentsInRange } from '../use-appointments';
import { type PageFilters, passesInCalendar } from './page-filters';

const STORAGE_KEY = 'calendar-hours-config';
const DEFAULT_HOURS = { startHour: 5, endHour: 23 };

/**
 * Pending has no entry here: AppointmentBlock gives 'warning' to it and to a status this map
 * doesn't know.
 */
const TONES: Partial<Record<AppointmentStatus, BlockTone>> = {
  confirmed: 'success',
  completed: 'accent',
  cancelled: 'danger',
  'no-show': 'off',
};

/** An empty calendar is still a calendar. */
const isNeverEmpty = () => false;

/** Hours go on after midnight. */
const lastMinuteText = ({ startTime, duration }: Appointment) => timeOfMinutes(minutesOfTime(startTime) + duration);

/** The stored end of an appointment over midnight lies before its start. */
const drawn = (one: Appointment): Appointment =>
  one.endTime > one.startTime ? one : { ...one, endTime: lastMinuteText(one) };

/**
 * The read asks for the days of the selected week and the statuses that take time. The page
 * filters are applied afterwards, in memory, so changing one redraws the blocks without changing
 * the arguments of the read.
 */
export function AppointmentsWeekCalendar({ filters }: { filters: PageFilters }) {
  const day = useCalendarDay('week');
  const [hours, changeHours] = useCalendarHours(STORAGE_KEY, DEFAULT_HOURS);
  const days = useMemo(() => weekDaysOf(day.selected), [day.selected]);
  // Follows the selected week at once, even while the grid below still draws the week that was
  // read last.
  const title = weekRangeLabel(days[0]!, days[6]!);
  const read = useAppointmentsInRange(days[0]!, days[6]!, OCCUPYING_APPOINTMENT_STATUSES);
  const { data, isFetching } = read;
  // Until another week is read the last one stays: drawing an empty week in between would take as long again.
  const drawnDay = isFetching ? data?.[0]?.date : undefined;
  // While a read runs, the first row tells which week the rows belong to: one dated 2026-12-23
  // puts the grid on the week of Monday 2026-12-21. With no rows, or once the read is done, the
  // selected week is used. Taking the selected week throughout would put the old blocks on days
  // that they don't belong to.
  const drawnMonday = drawnDay ? weekDaysOf(drawnDay)[0]! : days[0]!;
  // Filtering comes first, then the end times are made drawable. One that starts at 23:30 and
  // lasts 60 minutes is stored as ending at 00:30; here it ends at 24:30, so its end lies after
  // its start.
  const shown = useMemo(() => (data ?? []).filter((one) => passesInCalendar(one, filters)).map(drawn), [data, filters]);
  // The key is the day of the start, so an appointment over midnight appears under that day alone.
  const eventsByDay = useMemo(() => groupBy(shown, ({ date }) => date), [shown]);
  /** One popover for all blocks: one for each would make every change of week slow. It stays while it fades out. */
  const [pressed, setPressed] = useState({ id: '', block: null as HTMLElement | null, open: false });
  // Looked up by id on each render instead of being kept in the state, so the popover shows the
  // row as last read. When a filter or another week takes the row out of `shown`, this becomes
  // undefined and the popover closes.
  const appointment = shown.find(({ id }) => id === pressed.id);
  // With a filter on one specialist the name would be the same on each block, so it is left out.
  const showsSpecialist = !filters.specialistId;
  // Taken out of `day` so that the memo below depends on these three values and not on the object
  // that holds them.
  const { today, picked, returns } = day;
  // One element for as long as it shows the same, so that the press on an arrow doesn't draw the old week once more.
  const { grid, outside } = useMemo(() => {
    // A falsy result means that the appointment has no place within the chosen hours. The count
    // and the grid use the same function, so the number in the warning follows the rule by which
    // the blocks are placed.
    const positionOf = (one: Appointment) =>
      clippedBlockPosition(one.startTime, one.endTime, hours.startHour, hours.endHour);
    // `pressed` is not among the dependencies, so opening or closing the popover leaves the grid
    // element as it is. `setPressed` can be left out because React keeps a state setter the same
    // between renders. Anything else that the blocks come to use has to be added to the list, or
    // they go on showing its old value.
    return {
      outside: shown.filter((one) => !positionOf(one)).length,
      grid: (
        <TimeGrid
          label="Citas de la semana"
          days={weekDaysOf(drawnMonday)}
          {...{ hours, eventsByDay, positionOf, today, picked, returns }}
          renderBlock={(block) => (
            <AppointmentBlock
              key={block.event.id}
              {...block}
              showsSpecialist={showsSpecialist}
              onPress={(target) => setPressed({ id: block.event.id, block: target, open: true })}
            />
          )}
        />
      ),
    };
  }, [drawnMonday, hours, shown, eventsByDay, today, picked, returns, showsSpecialist]);

  // The first two alerts exclude each other: one needs rows of which none passes the filters, the
  // other needs a finished read without rows. In both cases the grid is drawn all the same,
  // because DataView is told that it is never empty.
  return (
    <div className="flex flex-col gap-3">
      <CalendarToolbar title={title} day={day} hours={hours} onHoursChange={changeHours} read={read} />
      {data && data.length > 0 && shown.length === 0 && (
        <Alert>Ninguna cita de esta semana coincide con los filtros activos.</Alert>
      )}
      {data?.length === 0 && !isFetching && (
        <Alert
          action={
            <PermissionGuard access="classes.appointments.new">
              <Button
                size="small"
                variant="neutral"
                icon={<CalendarPlus aria-hidden />}
                linkTo={ROUTES.APPOINTMENTS.NEW}
              >
                Agendar cita
              </Button>
            </PermissionGuard>
          }
        >
          Sin citas del {title}.
        </Alert>
      )}
      {outside > 0 && (
        <Alert kind="warning">
          {outside === 1
            ? '1 cita queda fuera del rango horario mostrado.'
            : `${outside} citas quedan fuera del rango horario mostrado.`}{' '}
          Amplía el horario del calendario para verlas.
        </Alert>
      )}
      <DataView
        read={read}
        what="las citas de la semana"
        isEmpty={isNeverEmpty}
        empty={null}
        loading={<Skeleton className="h-96" />}
      >
        {() => grid}
      </DataView>
      <Popover
        open={pressed.open && appointment !== undefined}
        onOpenChange={(open) => setPressed((last) => ({ ...last, open }))}
      >
        <PopoverContent
          side="right"
          anchor={pressed.block}
          // A press elsewhere has moved the focus already: taking it back would close what it opened.
          finalFocus={(closedBy) => closedBy === 'keyboard' && pressed.block}
          className="w-72"
        >
          {appointment && <AppointmentFacts appointment={appointment} />}
        </PopoverContent>
      </Popover>
    </div>
  );
}

interface AppointmentBlockProps extends EventBlock<Appointment> {
  showsSpecialist: boolean;
  /**
   * Receives the button itself, which the calendar keeps as the anchor of the shared popover and
   * as the place where the focus returns after closing it by keyboard.
   */
  onPress: (block: HTMLElement) => void;
}

/**
 * `event`, `isLow` and `style` come from the grid through renderBlock. The element is positioned
 * absolutely, so `style` has to be passed on for the block to land in its place.
 */
function AppointmentBlock(props: AppointmentBlockProps) {
  const { event, isLow, style, showsSpecialist, onPress } = props;
  // The end is worked out from start and duration: 10:00 with 45 minutes reads "10:00 - 10:45",
  // and 23:30 with 60 reads "23:30 - 24:30". A low block has no room for this second line and
  // shows the client alone.
  const time = `${event.startTime} - ${lastMinuteText(event)}`;
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      onClick={({ currentTarget }) => onPress(currentTarget)}
      data-cita={event.id}
      style={style}
      className={eventBlockClass(TONES[event.status] ?? 'warning', 'absolute flex flex-col justify-start')}
    >
      <span className="truncate font-medium">{event.clientName || 'Cliente'}</span>
      {!isLow && (
        <span className="truncate tabular-nums">
          {time}
          {showsSpecialist && event.specialistName && ` · ${event.specialistName}`}
        </span>
      )}
    </button>
  );
}

/**
 * Branch, service and reason are left out when they are empty. The specialist's line stays, with a
 * fallback text, since the name is undefined once the specialist is deleted.
 */
function AppointmentFacts({ appointment }: { appointment: Appointment }) {
  const { id, clientName, specialistName, branchName, startTime, duration, serviceName, reason } = appointment;
  return (
    <>
      <PopoverTitle className="text-base font-semibold">{clientName || 'Sin nombre'}</PopoverTitle>
      <Facts className="my-1">
        <Fact name="Especialista:">{specialistName ?? 'Sin especialista'}</Fact>
        {branchName && <Fact name="Sucursal:">{branchName}</Fact>}
        <Fact name="Horario:">
          {startTime} - {lastMinuteText(appointment)}
        </Fact>
        <Fact name="Duración:">{duration} min</Fact>
        {serviceName && <Fact name="Servicio:">{serviceName}</Fact>}
        {reason && <Fact name="Motivo:">{reason}</Fact>}
      </Facts>
      <Button size="small" linkTo={ROUTES.APPOINTMENTS.DETAIL(id)} className="w-full">
        Ver Detalle
      </Button>
    </>
  );
}
