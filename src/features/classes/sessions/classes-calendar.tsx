/** The class sessions of a day, a week or a month; a click on one opens it. */
import { useMemo } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { groupBy } from '@/common/group-by';
import { capitalized } from '@/common/text/words';
import { mergeClassNames } from '@/common/ui/class-names';
import { DataView } from '@/common/ui/feedback/data-view';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import {
  calendarDaysOf,
  calendarTitle,
  type CalendarView,
  useCalendarDay,
} from '@/features/classes/calendar/public/calendar-days';
import { blockPosition } from '@/features/classes/calendar/public/calendar-layout';
import { CalendarToolbar } from '@/features/classes/calendar/public/calendar-toolbar';
import {
  type BlockTone,
  type EventBlock,
  eventBlockClass,
  TimeGrid,
} from '@/features/classes/calendar/public/time-grid';
import { useCalendarHours } from '@/features/classes/calendar/public/use-calendar-hours';
import { filterSessions, useClassCalendarFilters } from './calendar-filters';
import { ClassSessionDialog } from './class-session-dialog';
import { type ClassSession, useClassSessionsInRange } from './public/class-sessions';
import { SessionCards } from './session-cards';

const HOURS_KEY = 'classes-calendar-hours-config';
/**
 * Apply until the user sets other hours in the toolbar. The start hour is also the zero point from
 * which the blocks in the time grid are placed.
 */
const DEFAULT_HOURS = { startHour: 6, endHour: 22 };

/**
 * A busier day ends in a count: of five sessions, three are drawn and the cell adds «+2 más».
 */
const MONTH_CELL_MAX_SESSIONS = 3;

/**
 * Holds the statuses that stand out. Both grids colour by it, so a status added here changes the
 * week and the month alike.
 */
const TONES: Readonly<Record<string, BlockTone>> = { completed: 'success', cancelled: 'danger' };
/**
 * A status without an entry falls back to the accent tone, so a new or unexpected one is still
 * drawn.
 */
const toneOf = ({ status }: ClassSession): BlockTone => TONES[status] ?? 'accent';

/** An empty calendar is still a calendar. */
const isNeverEmpty = () => false;

/**
 * Turns the selected day into the days of the view, reads a range around them, and narrows the
 * result in steps: to the visible period, then by the filters, then into groups by day for the
 * grid. A click in either grid hands the session to the dialog, which sits outside the data view
 * so that a change there does not take it away.
 */
export function ClassesCalendar({ view = 'week' }: { view?: CalendarView }) {
  const day = useCalendarDay(view);
  // Kept while the view and the selected day stay the same, so the grids get the same array on
  // other renders.
  const days = useMemo(() => calendarDaysOf(view, day.selected), [view, day.selected]);
  const [hours, setHours] = useCalendarHours(HOURS_KEY, DEFAULT_HOURS);
  const filters = useClassCalendarFilters((state) => state.filters);
  // Relies on the days being in order and on there being at least one. Both values are strings, so
  // the memo below compares them by content.
  const [first, last] = [days[0]!, days.at(-1)!];
  // With the weeks beside it, so that the next click on an arrow shows its sessions at once.
  const margin = view === 'month' ? 0 : 7;
  // For the week of 2 - 8 March this reads 23 February to 15 March. The instructor is part of the
  // read itself, so choosing another one asks for data anew, while the other filters work on what
  // has already been read.
  const read = useClassSessionsInRange(addDaysToDay(first, -margin), addDaysToDay(last, margin), {
    instructorId: filters.instructorId,
  });
  // The key is passed on to the dialog, and React builds a new one when it changes, so nothing
  // typed for one session carries over under another key.
  const { subject, key, show, dialog } = useDialogFor<ClassSession>();
  // Removes the neighbouring weeks again. Without this, an empty week beside a full one would not
  // be recognised as empty. Year-month-day strings sort like dates, so plain comparison is enough,
  // and both ends are included.
  const sessions = useMemo(
    () => (read.data ?? []).filter(({ date }) => date >= first && date <= last),
    [read.data, first, last],
  );
  // Kept apart from the unfiltered list because the messages compare the two: none in the period
  // is a different case from none that matches. The current day is passed in, so the filtering is
  // redone when it changes.
  const shown = useMemo(() => filterSessions(sessions, filters, day.today), [sessions, filters, day.today]);
  // A day without sessions gets no entry, which the readers of the map have to allow for.
  const byDay = useMemo(() => groupBy(shown, ({ date }) => date), [shown]);

  // The hint about an empty period requires that no instructor is selected, because the read then
  // leaves out other people's classes and an empty result proves little. The grid is drawn under
  // either message, and the month gets no hours because it has no time axis.
  return (
    <div className="flex flex-col gap-3">
      <CalendarToolbar
        title={calendarTitle(view, days)}
        day={day}
        hours={view === 'month' ? undefined : hours}
        onHoursChange={setHours}
        read={read}
      />
      <DataView
        read={read}
        what="las clases"
        isEmpty={isNeverEmpty}
        empty={null}
        loading={<Skeleton className="h-96 w-full" />}
      >
        {() => (
          <SessionCards sessions={shown} isBusy={read.isFetching}>
            {sessions.length === 0 && !filters.instructorId && (
              <p role="status" className="pb-3 text-secondary">
                Sin clases en este periodo.
                <PermissionGuard access="classes.group_classes.new_class">
                  {' '}
                  Prográmalas con «Nueva Clase».
                </PermissionGuard>
              </p>
            )}
            {sessions.length > 0 && shown.length === 0 && (
              <p role="status" className="pb-3 text-secondary">
                Ninguna clase de este periodo coincide con los filtros activos.
              </p>
            )}
            {view === 'month' ? (
              <MonthGrid days={days} today={day.today} sessionsByDay={byDay} onOpen={show} />
            ) : (
              <TimeGrid
                label="Horario de clases"
                days={days}
                hours={hours}
                today={day.today}
                picked={day.picked}
                returns={day.returns}
                eventsByDay={byDay}
                positionOf={({ startTime, endTime }) => blockPosition(startTime, endTime, hours.startHour)}
                renderBlock={(block) => <SessionBlock key={block.event.id} {...block} onOpen={show} />}
              />
            )}
          </SessionCards>
        )}
      </DataView>
      <ClassSessionDialog key={key} session={subject} {...dialog} />
    </div>
  );
}

interface OpensSession {
  /**
   * Receives the whole session, which the dialog then shows as its subject.
   */
  onOpen: (session: ClassSession) => void;
}

/**
 * A low block has room for one line, so it keeps the class name and drops the instructor, the
 * count and the extra padding. The style places the block within its day and comes from the time
 * grid, so it has to reach the button.
 */
const SessionBlock = ({ event: session, isLow, style, onOpen }: EventBlock<ClassSession> & OpensSession) => (
  <button
    type="button"
    data-session={session.id}
    style={style}
    className={eventBlockClass(toneOf(session), 'absolute flex flex-col', !isLow && 'py-0.5 leading-3.5')}
    onClick={() => onOpen(session)}
  >
    <span className="w-full shrink-0 truncate font-semibold">{session.className}</span>
    {!isLow && (
      <>
        <span className="w-full shrink-0 truncate">{session.instructorName}</span>
        <span className="shrink-0 whitespace-nowrap tabular-nums">
          {session.currentEnrollment}/{session.maxCapacity}
        </span>
      </>
    )}
  </button>
);

interface MonthGridProps extends OpensSession {
  /** Whole weeks. */
  days: readonly DayString[];
  today: DayString;
  sessionsByDay: ReadonlyMap<DayString, readonly ClassSession[]>;
}

/**
 * The first seven days double as the column headings, and the cells then fill the rows of seven in
 * order. Both depend on the list being made of whole weeks; otherwise the days would stand under
 * the wrong weekday.
 */
function MonthGrid({ days, today, sessionsByDay, onOpen }: MonthGridProps) {
  // The edges may belong to other months, but the middle day does not. In a grid from 23 February
  // to 5 April, 42 days, index 21 is 16 March, which gives '2026-03'; days that do not start with
  // it are greyed.
  const month = days[Math.floor(days.length / 2)]!.slice(0, 7);
  return (
    <div className="grid grid-cols-7 gap-px overflow-hidden rounded-control border border-line bg-line">
      {days.slice(0, 7).map((day) => (
        <div key={day} className="bg-bar px-2 py-1.5 text-xs text-secondary">
          {capitalized(formatDayLocale(day, { weekday: 'short' }))}
        </div>
      ))}
      {days.map((day) => {
        const sessions = sessionsByDay.get(day) ?? [];
        // Negative when the cell has room to spare: two sessions give -1, so the count is drawn
        // only above zero.
        const more = sessions.length - MONTH_CELL_MAX_SESSIONS;
        return (
          <div
            key={day}
            aria-current={day === today ? 'date' : undefined}
            className={mergeClassNames(
              'flex min-h-24 min-w-0 flex-col gap-0.5 bg-bar p-1',
              day === today && 'inset-ring-2 inset-ring-accent-tone',
            )}
          >
            <span
              className={mergeClassNames(
                'px-1 text-sm tabular-nums',
                !day.startsWith(month) && 'text-secondary',
                day === today && 'font-bold text-accent-tone',
              )}
            >
              {Number(day.slice(8))}
            </span>
            {sessions.slice(0, MONTH_CELL_MAX_SESSIONS).map((session) => (
              <button
                key={session.id}
                type="button"
                data-session={session.id}
                onClick={() => onOpen(session)}
                className={eventBlockClass(toneOf(session), 'w-full shrink-0 truncate')}
              >
                {session.startTime} {session.className}
              </button>
            ))}
            {more > 0 && <span className="px-1 text-xs text-secondary">+{more} más</span>}
          </div>
        );
      })}
    </div>
  );
}
