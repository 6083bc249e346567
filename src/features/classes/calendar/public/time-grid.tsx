/** One column for each day with an hour scale at its left, where a calendar draws its events. */
import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { DayString } from '@/common/days/calendar-days';
import { minutesOfTime, twoDigits } from '@/common/days/clock-times';
import { formatDayLocale } from '@/common/days/date-texts';
import { capitalized } from '@/common/text/words';
import { mergeClassNames } from '@/common/ui/class-names';
import { type BlockPosition, HOUR_HEIGHT_PX, layoutOverlappingEvents, type TimedEvent } from './calendar-layout';
import type { CalendarHours } from './use-calendar-hours';

/** Lower blocks have room for one line only. */
const LOW_BLOCK_PX = 40;

/** One background is drawn much faster than an element for each hour of each day. */
const HOUR_LINES: CSSProperties = {
  backgroundImage: 'linear-gradient(var(--line-faint) 1px, transparent 1px)',
  backgroundSize: `100% ${HOUR_HEIGHT_PX}px`,
};

export interface EventBlock<Event> {
  event: Event;
  isLow: boolean;
  /** Its place in the day column; hand it to the element. */
  style: CSSProperties;
}

interface TimeGridProps<Event extends TimedEvent> {
  /** The accessible name. */
  label: string;
  days: readonly DayString[];
  hours: CalendarHours;
  today: DayString;
  /** The day chosen in the date picker. */
  picked: DayString | null;
  /** Counts the presses on "Hoy": each brings today into view. */
  returns: number;
  eventsByDay: ReadonlyMap<DayString, readonly Event[]>;
  /** Null for an event that isn't drawn. */
  positionOf: (event: Event) => BlockPosition | null;
  /** With a key. */
  renderBlock: (block: EventBlock<Event>) => ReactNode;
}

function blocksOf<Event extends TimedEvent>(
  events: readonly Event[],
  positionOf: TimeGridProps<Event>['positionOf'],
): { event: Event; position: BlockPosition; style: CSSProperties }[] {
  const slots = layoutOverlappingEvents(events);
  const slotOf = ({ id }: Event) => slots.get(id) ?? { left: 0, width: 100 };
  // The Tab key goes through them in this order.
  const inTime = events.toSorted(
    (a, b) => minutesOfTime(a.startTime) - minutesOfTime(b.startTime) || slotOf(a).left - slotOf(b).left,
  );
  return inTime.flatMap((event) => {
    const position = positionOf(event);
    if (!position) return [];
    const { left, width } = slotOf(event);
    return [{ event, position, style: { ...position, left: `${left}%`, width: `${width}%` } }];
  });
}

type ShownDays = Pick<TimeGridProps<never>, 'days' | 'today' | 'picked' | 'returns'>;

/** A narrow window has no room for the whole week. New data never moves it, so that everybody keeps their place. */
function useDayInView(scroller: RefObject<HTMLElement | null>, { days, today, picked, returns }: ShownDays) {
  const [first] = days;
  useLayoutEffect(() => {
    const wanted = [picked, today].find((day) => day !== null && days.includes(day));
    const [hours, ...columns] = scroller.current!.firstElementChild!.children as Iterable<HTMLElement>;
    const { offsetLeft, offsetWidth } = columns[wanted ? days.indexOf(wanted) : 0]!;
    const { clientWidth, scrollLeft } = scroller.current!;
    // The hours cover the left edge.
    const [leftmost, rightmost] = [offsetLeft + offsetWidth - clientWidth, offsetLeft - hours!.offsetWidth];
    scroller.current!.scrollTo({ left: Math.min(rightmost, Math.max(leftmost, scrollLeft)) });
    // oxlint-disable-next-line react/exhaustive-deps -- another week or a chosen day, not midnight
  }, [first, picked, returns]);
}

export function TimeGrid<Event extends TimedEvent>(props: TimeGridProps<Event>) {
  const { days, hours, today, picked, eventsByDay, positionOf, renderBlock } = props;
  const rows = Array.from({ length: hours.endHour - hours.startHour + 1 }, (_, index) => hours.startHour + index);
  const height = rows.length * HOUR_HEIGHT_PX;
  const columns = days.map((day) => ({ day, blocks: blocksOf(eventsByDay.get(day) ?? [], positionOf) }));
  const positions = columns.flatMap(({ blocks }) => blocks.map(({ position }) => position));
  // Room for the events outside the hours, which would otherwise cover the headings.
  const above = Math.max(0, ...positions.map(({ top }) => -top));
  const below = Math.max(0, ...positions.map((position) => position.top + position.height - height));
  // It opens at the first event, not at an empty morning.
  const [firstTop] = useState(() => (positions.length > 0 ? Math.min(...positions.map(({ top }) => top)) + above : 0));
  const scroller = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    scroller.current!.scrollTop = firstTop - LOW_BLOCK_PX;
  }, [firstTop]);
  useDayInView(scroller, props);

  return (
    <div
      ref={scroller}
      role="group"
      aria-label={props.label}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- without events only the keyboard's focus lets it scroll
      tabIndex={0}
      className="relative isolate max-h-[max(24rem,calc(100dvh-16rem))] overflow-auto rounded-control border border-line -outline-offset-2"
    >
      <div className={mergeClassNames('flex w-full', days.length > 1 && 'min-w-220')}>
        <div className="sticky left-0 z-2 w-14 shrink-0 bg-bar">
          <div className="sticky top-0 z-1 h-12 border-b border-line bg-bar" />
          <div aria-hidden style={{ paddingTop: above, paddingBottom: below }}>
            {rows.map((hour) => (
              <div
                key={hour}
                style={{ height: HOUR_HEIGHT_PX }}
                className="pt-1 pr-2 text-right text-xs text-secondary tabular-nums"
              >
                {twoDigits(hour)}:00
              </div>
            ))}
          </div>
        </div>
        {columns.map(({ day, blocks }) => (
          <section key={day} className="min-w-0 flex-1 border-l border-line">
            <DayHeading day={day} isToday={day === today} isPicked={day === picked} />
            <div style={{ paddingTop: above, paddingBottom: below }}>
              <div className="relative" style={{ height, ...HOUR_LINES }}>
                {blocks.map(({ event, position, style }) =>
                  renderBlock({ event, style, isLow: position.height < LOW_BLOCK_PX }),
                )}
              </div>
            </div>
          </section>
        ))}
      </div>
    </div>
  );
}

const DayHeading = ({ day, isToday, isPicked }: { day: DayString; isToday: boolean; isPicked: boolean }) => (
  <h4 aria-current={isToday ? 'date' : undefined} className="sticky top-0 z-1 h-12 border-b border-line bg-bar">
    <span
      className={mergeClassNames(
        'flex h-full flex-col justify-center px-2 text-sm text-secondary',
        (isToday || isPicked) && 'font-bold text-accent-tone',
        isPicked && 'bg-accent-soft',
      )}
    >
      <span>{capitalized(formatDayLocale(day, { weekday: 'long' }))}</span>
      <span className="text-xs tabular-nums">{formatDayLocale(day, { day: 'numeric', month: 'short' })}</span>
    </span>
  </h4>
);

const BLOCK_TONES = {
  accent: 'text-accent-tone',
  success: 'text-success',
  warning: 'text-warning',
  danger: 'text-danger line-through',
  off: 'text-secondary',
};

export type BlockTone = keyof typeof BLOCK_TONES;

/** The look of an event, for a button placed by `TimeGrid` (`absolute`) or in a month's cell. */
export const eventBlockClass = (tone: BlockTone, ...more: (string | false)[]): string =>
  mergeClassNames(
    'overflow-hidden rounded-sm border border-l-3 border-current/30 border-l-current bg-tint px-1.5 text-left text-xs hover:border-current/60 focus-visible:z-1',
    BLOCK_TONES[tone],
    ...more,
  );
