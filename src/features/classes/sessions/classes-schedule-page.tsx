/** The class calendar by day, week or month, with its filters. */
import { Funnel } from 'lucide-react';
import { useState } from 'react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PageHeaderActions } from '@/common/page/page-header-parts';
import { BACK_TO_DASHBOARD } from '@/common/page/ways-back';
import { Button } from '@/common/ui/controls/button';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import type { CalendarView } from '@/features/classes/calendar/public/calendar-days';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { ClassesCalendar } from './classes-calendar';
import { NEW_CLASS_ACTION } from './classes-page';
import { ScheduleFiltersPanel } from './schedule-filters-panel';

/**
 * The tabs and their panels are both built from these entries, so a view added here gets both, in
 * the order written. `satisfies` makes the type check fail if a `CalendarView` has no label.
 */
const VIEWS = { day: 'Día', week: 'Semana', month: 'Mes' } satisfies Record<CalendarView, string>;

/**
 * Holds just the chosen view and whether the filter card shows. The filter values don't pass
 * through here: `ScheduleFiltersPanel` keeps them through its own hook, and `ClassesCalendar` is
 * handed nothing but the view.
 */
export function ClassesSchedulePage() {
  // The cast in `onValueChange` holds because every trigger takes its value from a key of `VIEWS`.
  // A trigger written by hand with another value would break it unnoticed.
  const [view, setView] = useState<CalendarView>('week');
  // This may only drive the `hidden` attribute. Rendering the card conditionally would unmount
  // `ScheduleFiltersPanel`, whose cleanup resets the filters, so closing the card would also clear
  // what was chosen.
  const [hasFilters, setHasFilters] = useState(true);
  return (
    <ClassesGuard
      access="classes.group_classes.calendar"
      subtitle="No tienes permisos para ver el horario de clases"
      {...BACK_TO_DASHBOARD}
    >
      <Page>
        <PageHeader
          title="Horario de Clases"
          subtitle="Visualiza y gestiona el horario completo de clases"
          rightContent={
            <>
              <Button
                variant="neutral"
                icon={<Funnel aria-hidden />}
                aria-expanded={hasFilters}
                onClick={() => setHasFilters(!hasFilters)}
              >
                Filtros
              </Button>
              <PageHeaderActions actions={[NEW_CLASS_ACTION]} />
            </>
          }
        />
        {/* Hidden, not removed: the filters hold while one looks at the calendar. */}
        <Card hidden={!hasFilters}>
          <CardHeader>
            <CardTitle>Filtros</CardTitle>
            <CardDescription>Personaliza la visualización del horario</CardDescription>
          </CardHeader>
          <CardContent className="pt-2 pb-2">
            <ScheduleFiltersPanel />
          </CardContent>
        </Card>
        <Card className="p-4">
          <Tabs value={view} onValueChange={(next) => setView(next as CalendarView)}>
            <TabsList className="mb-3">
              {Object.entries(VIEWS).map(([key, label]) => (
                <TabsTrigger key={key} value={key}>
                  {label}
                </TabsTrigger>
              ))}
            </TabsList>
            {(Object.keys(VIEWS) as CalendarView[]).map((key) => (
              <TabsContent key={key} value={key}>
                <ClassesCalendar view={key} />
              </TabsContent>
            ))}
          </Tabs>
        </Card>
      </Page>
    </ClassesGuard>
  );
}
