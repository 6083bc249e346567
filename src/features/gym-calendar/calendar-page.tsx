/** The gym's holidays, promotions and other special days. */
import { CalendarDays, CalendarPlus, Clock, Filter, Tags } from 'lucide-react';
import { useState } from 'react';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { TabSection } from '@/common/page/tab-section';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Alert } from '@/common/ui/feedback/alert';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import { AddCalendarEventDialog } from './add-calendar-event-dialog';
import { CalendarCategoriesTab, FIRST_STATE } from './calendar-categories-tab';
import { CalendarViews } from './calendar-views';
import { NOT_STORED } from './gym-events';
import { UpcomingEventsTab } from './upcoming-events-tab';

/**
 * The state and hooks sit in the inner component, so they start when the guard renders its
 * children and not for a user who is refused.
 */
export const CalendarPage = () => (
  <SettingsGuard
    access="settings.calendar"
    refusal="No tienes permisos para ver el calendario"
    description="Necesitas permisos de lectura en el módulo de Configuración para acceder a esta sección."
  >
    <GymCalendar />
  </SettingsGuard>
);

/**
 * Each tab has a right of its own beside the one for the whole page. The keys must match those of
 * `content` in GymCalendar, which is looked up by them.
 */
const TABS = [
  { key: 'calendar', access: 'settings.calendar.calendar', label: 'Calendario', icon: CalendarDays },
  { key: 'upcoming', access: 'settings.calendar.upcoming', label: 'Próximos Eventos', icon: Clock },
  { key: 'categories', access: 'settings.calendar.categories', label: 'Categorías', icon: Tags },
] as const;

/**
 * The calendar tab keeps its view, day and open event inside CalendarViews, so it depends on
 * `keepMounted`: unmounting it would start it again at the month of today. The dialog stands
 * outside the tabs and can be opened from whichever is active.
 */
function GymCalendar() {
  const [isAdding, setAdding] = useState(false);
  // Lives in memory: changes to the categories last until the page is left, and then FIRST_STATE
  // applies again.
  const [categories, setCategories] = useState(FIRST_STATE);
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(TABS);
  // Elements are made for all three tabs, and the visible ones pick theirs by key below. The
  // change of categories is merged in an updater function, so two changes in quick succession add
  // up instead of the second undoing the first.
  const content = {
    calendar: (
      <TabSection
        title="Calendario de Eventos"
        description="Visualiza y gestiona todos los eventos programados del gimnasio"
      >
        <CalendarViews />
      </TabSection>
    ),
    upcoming: <UpcomingEventsTab />,
    categories: (
      <CalendarCategoriesTab
        state={categories}
        onChange={(change) => setCategories((before) => ({ ...before, ...change }))}
      />
    ),
  };
  // The action for a new event names the right it needs, and a role without that right does not
  // get the button.
  return (
    <SettingsPage
      title="Calendario"
      subtitle="Gestiona días festivos, promociones y eventos especiales del gimnasio"
      actions={[
        { label: 'Filtrar', icon: <Filter aria-hidden />, variant: 'neutral', disabledReason: NOT_STORED },
        {
          label: 'Nuevo Evento',
          icon: <CalendarPlus aria-hidden />,
          access: 'settings.calendar.create',
          onClick: () => setAdding(true),
        },
      ]}
    >
      <Alert>{NOT_STORED}</Alert>
      <DynamicTabs
        // A look at another tab must not lead back to today.
        tabs={tabs.map((tab) => ({ ...tab, keepMounted: true, content: content[tab.key] }))}
        value={activeTab ?? ''}
        onValueChange={(key) => setActiveTab(key)}
        contentClassName="py-4"
      />
      <AddCalendarEventDialog open={isAdding} onOpenChange={setAdding} />
    </SettingsPage>
  );
}
