/** The events by month, week or day. All three share one current day. */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useRef, useState } from 'react';
import { type DayString, parseDay } from '@/common/days/calendar-days';
import { capitalized } from '@/common/text/words';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Card, CardContent } from '@/common/ui/display/card';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { calendarDaysOf, type CalendarView, useCalendarDay } from '@/features/classes/calendar/public/calendar-days';
import { CalendarEventDetails } from './calendar-event-details';
import { EventBadge } from './event-badge';
import { eventsAt, type GymCalendarEvent, HOURS, written } from './gym-events';

/**
 * The arrow buttons hold nothing but an icon, so previous and next are their accessible names and
 * have to change with the view.
 */
const VIEWS: { key: CalendarView; label: string; previous: string; next: string }[] = [
  { key: 'month', label: 'Mes', previous: 'Ir al mes anterior', next: 'Ir al mes siguiente' },
  { key: 'week', label: 'Semana', previous: 'Semana anterior', next: 'Semana siguiente' },
  { key: 'day', label: 'Día', previous: 'Día anterior', next: 'Día siguiente' },
];

/**
 * A DayString is text such as '2025-07-02' and has to be parsed before it can be written by a
 * pattern.
 */
const textOf = (day: DayString, pattern: string) => written(parseDay(day), pattern);

/**
 * A Record over CalendarView, so a new kind of view does not compile until it has a title. The
 * names of months and weekdays come in lower case, hence `capitalized`: «julio 2025» becomes
 * «Julio 2025».
 */
const TITLES: Record<CalendarView, (day: DayString) => string> = {
  month: (day) => capitalized(textOf(day, 'MMMM yyyy')),
  // Made from the two ends of the week, whichever of its days is current: 2 July 2025 gives «30
  // jun - 6 jul 2025». The year stands once and is that of the last day, so the week from 29
  // December 2025 ends in 2026 and shows 2026.
  week(day) {
    const week = calendarDaysOf('week', day);
    return `${textOf(week[0]!, 'd MMM')} - ${textOf(week.at(-1)!, 'd MMM yyyy')}`;
  },
  day: (day) => capitalized(textOf(day, "EEEE d 'de' MMMM yyyy")),
};

/**
 * The view and the selected day give the list of days, and the grid or table asks eventsAt for the
 * events of each cell. A pressed badge comes back through open with its event, which then appears
 * in the card below. Changing the view or moving leaves that card as it is, because only close
 * clears it.
 */
export function CalendarViews() {
  const [view, setView] = useState<CalendarView>('month');
  // `selected` stays when the view changes, while the view decides how far move goes: from 2 July,
  // move(1) leads to 9 July in the week view.
  const { selected, today, move } = useCalendarDay(view);
  const [chosen, setChosen] = useState<GymCalendarEvent | null>(null);
  // A ref and not state, because remembering the badge needs no new render.
  const openedFrom = useRef<HTMLElement>(null);
  // The search always succeeds: the view starts as 'month' and is otherwise set from the options
  // of VIEWS.
  const { previous, next } = VIEWS.find(({ key }) => key === view)!;
  // For a month these are whole weeks, so days of the months before and after can be among them.
  const days = calendarDaysOf(view, selected);

  function open(event: GymCalendarEvent, badge: HTMLElement) {
    openedFrom.current = badge;
    setChosen(event);
  }
  // The focus moves while the details are still on the page, since React removes them after the
  // handler. Otherwise it would vanish with the close button and a keyboard user would have to
  // start from the top.
  function close() {
    setChosen(null);
    openedFrom.current?.focus();
  }

  // The key of the details is the moment of the event, so an event of another moment mounts the
  // card anew and its close button takes the focus again. The month goes to the grid as the first
  // seven characters of the day: '2025-07-02' gives '2025-07'.
  return (
    <>
      <Card aria-label="Calendario de Eventos">
        <CardContent className="gap-3">
          <div className="flex flex-wrap items-center gap-2">
            <ToggleGroup label="Vista" options={VIEWS} isPressed={(key) => key === view} onPress={setView} />
            <h3 aria-live="polite" className="ml-auto text-base font-semibold">
              {TITLES[view](selected)}
            </h3>
            <Button
              variant="neutral"
              size="small"
              aria-label={previous}
              icon={<ChevronLeft aria-hidden />}
              onClick={() => move(-1)}
            />
            <Button
              variant="neutral"
              size="small"
              aria-label={next}
              icon={<ChevronRight aria-hidden />}
              onClick={() => move(1)}
            />
          </div>
          {view === 'month' ? (
            <CalendarMonthView days={days} month={selected.slice(0, 7)} today={today} onOpen={open} />
          ) : (
            <HourTable days={days} today={today} onOpen={open} />
          )}
        </CardContent>
      </Card>
      {chosen && <CalendarEventDetails key={chosen.date.getTime()} event={chosen} onClose={close} />}
    </>
  );
}

interface ViewProps {
  /**
   * The month grid needs full weeks in order, since its heading takes the weekday names from the
   * first seven.
   */
  days: readonly DayString[];
  /**
   * Does more than mark the current day: eventsAt also needs it to work out the events of a cell.
   */
  today: DayString;
  /**
   * The badge is passed along with the event so that closing the details can give it the focus
   * back.
   */
  onOpen: (event: GymCalendarEvent, badge: HTMLElement) => void;
}

/**
 * Days of other months become blank cells that keep the columns in line: July 2025 begins on a
 * Tuesday, so its first cell, 30 June, is blank because '2025-06-30' does not start with
 * '2025-07'. The lines of the grid are its background showing through the gaps of one pixel, which
 * is why the blank cells need a background too. The number is cut from the text, '02' giving 2.
 * Cells have a fixed height, and a day with many events scrolls inside its own. Without an hour,
 * eventsAt is asked for the whole day; HourTable passes one for each row.
 */
const CalendarMonthView = ({ days, month, today, onOpen }: ViewProps & { month: string }) => (
  <div className="grid grid-cols-7 gap-px overflow-hidden rounded-control border border-line bg-line">
    {days.slice(0, 7).map((day) => (
      <div key={day} className="bg-bar px-2 py-1.5 text-xs text-secondary">
        {capitalized(textOf(day, 'EEE'))}
      </div>
    ))}
    {days.map((day) =>
      day.startsWith(month) ? (
        <div
          key={day}
          aria-current={day === today ? 'date' : undefined}
          className={mergeClassNames(
            'flex h-20 min-w-0 flex-col gap-0.5 bg-bar p-1',
            day === today && 'inset-ring-2 inset-ring-accent-tone',
          )}
        >
          <span className={mergeClassNames('px-1 text-sm tabular-nums', day === today && 'font-bold text-accent-tone')}>
            {Number(day.slice(8))}
          </span>
          <div className="flex min-h-0 flex-col gap-0.5 overflow-y-auto">
            {eventsAt(day, today).map((event) => (
              <EventBadge key={event.id} event={event} onOpen={onOpen} />
            ))}
          </div>
        </div>
      ) : (
        <div key={day} className="h-20 bg-bar" />
      ),
    )}
  </div>
);

/** One column for each day, one row for each hour. */
const HourTable = ({ days, today, onOpen }: ViewProps) => (
  <Table className="table-fixed">
    <TableHeader>
      <TableRow>
        <TableHead className="w-16">Hora</TableHead>
        {days.map((day) => (
          <TableHead
            key={day}
            aria-current={day === today ? 'date' : undefined}
            className={mergeClassNames(day === today && 'font-bold text-accent-tone')}
          >
            {capitalized(textOf(day, 'EEE d'))}
          </TableHead>
        ))}
      </TableRow>
    </TableHeader>
    <TableBody>
      {HOURS.map((hour) => (
        <TableRow key={hour}>
          <TableCell className="text-secondary tabular-nums">{hour}:00</TableCell>
          {days.map((day) => (
            <TableCell key={day}>
              {eventsAt(day, today, hour).map((event) => (
                <EventBadge key={event.id} event={event} onOpen={onOpen} />
              ))}
            </TableCell>
          ))}
        </TableRow>
      ))}
    </TableBody>
  </Table>
);
