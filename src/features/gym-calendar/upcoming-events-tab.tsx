/** What comes next, in the order in which the events are stored. */
import { useTodayDate } from '@/common/clock/use-today';
import { TabSection } from '@/common/page/tab-section';
import { Card, CardTitle } from '@/common/ui/display/card';
import { Notice } from '@/common/ui/feedback/notice';
import { ColorLabel } from './event-badge';
import { categoryLabel, upcomingEvents, written } from './gym-events';

/**
 * The quotes keep "de" as plain text, because a bare `d` or `e` is a pattern letter to date-fns.
 * With the Spanish locale it gives "4 de marzo, 2027".
 */
const DAY = "d 'de' MMMM, yyyy";

/**
 * Nothing is sorted or filtered here: the cards keep the order that `upcomingEvents` returns.
 */
export function UpcomingEventsTab() {
  // The dates are counted from today, so they move on with it. On 1 March 2027 the first card
  // reads "4 de marzo, 2027 - 11 de marzo, 2027", from its offsets 3 and 10.
  const events = upcomingEvents(useTodayDate());
  return (
    <TabSection title="Próximos Eventos" description="Lista de eventos programados para los próximos días">
      {events.length === 0 && (
        <Card>
          <Notice title="No hay eventos próximos programados" />
        </Card>
      )}
      {events.map(({ id, title, date, endDate, description, category, color }) => (
        <Card key={id} aria-label={title} style={{ borderLeft: `3px solid ${color}` }} className="gap-1 px-4 py-3">
          <header className="flex flex-wrap items-center justify-between gap-2">
            <CardTitle>{title}</CardTitle>
            <ColorLabel color={color}>{categoryLabel(category)}</ColorLabel>
          </header>
          <p className="text-sm text-secondary">
            {written(date, DAY)}
            {endDate && ` - ${written(endDate, DAY)}`}
          </p>
          {description && <p className="text-sm">{description}</p>}
        </Card>
      ))}
    </TabSection>
  );
}
