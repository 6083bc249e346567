/** One event of the calendar, under its views. */
import { X } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardTitle } from '@/common/ui/display/card';
import { ColorLabel } from './event-badge';
import { categoryLabel, type GymCalendarEvent, NOT_STORED, written } from './gym-events';

/**
 * The quotes make 'de' plain text; without them its letters would be read as parts of the date.
 * The time is also written for an event of the whole day, as in «sábado 12 de julio 2025, 00:00».
 */
const MOMENT = "EEEE d 'de' MMMM yyyy, HH:mm";

interface CalendarEventDetailsProps {
  event: GymCalendarEvent;
  /**
   * Has to remove this card and also put the focus somewhere, because the close button that holds
   * it disappears. CalendarViews sends it back to the badge.
   */
  onClose: () => void;
}

/**
 * The focus goes to the close button when the card is mounted, not when its event changes. The
 * caller must therefore give it a new key for another event, as CalendarViews does.
 */
export function CalendarEventDetails({ event, onClose }: CalendarEventDetailsProps) {
  // endDate and description may be missing, and their paragraphs are then left out. The colour is
  // the event's own and is not looked up among the categories of the page.
  const { title, category, color, allDay, date, endDate, description } = event;
  // The row of buttons has `empty:hidden`, so it leaves no gap when neither guard renders a
  // button.
  return (
    <Card aria-label={title} className="gap-3 p-4">
      <header className="flex flex-wrap items-center gap-2">
        <CardTitle>{title}</CardTitle>
        <ColorLabel color={color}>{categoryLabel(category)}</ColorLabel>
        {allDay && <Badge>Todo el día</Badge>}
        <IconButton
          className="ml-auto"
          // It shows below the calendar, where only the focus leads by keyboard.
          autoFocus
          icon={<X aria-hidden />}
          label="Cerrar los detalles"
          onClick={onClose}
        />
      </header>
      <div className="text-sm">
        <p>Fecha: {written(date, MOMENT)}</p>
        {endDate && <p>Hasta: {written(endDate, MOMENT)}</p>}
        {description && (
          <>
            <p className="mt-2 font-medium">Descripción:</p>
            <p>{description}</p>
          </>
        )}
      </div>
      <div className="flex gap-2 empty:hidden">
        <PermissionGuard access="settings.calendar.edit">
          <Button variant="neutral" size="small" disabledReason={NOT_STORED}>
            Editar
          </Button>
        </PermissionGuard>
        <PermissionGuard access="settings.calendar.delete">
          <Button variant="danger" outline size="small" disabledReason={NOT_STORED}>
            Eliminar
          </Button>
        </PermissionGuard>
      </div>
    </Card>
  );
}
