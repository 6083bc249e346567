/** Appointments with specialists: the week, who comes next, and whom members can book. */
import { CalendarDays, CalendarPlus, List, Plus, Stethoscope } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { type HeaderAction, PageHeaderActions } from '@/common/page/page-header-parts';
import { BACK_TO_DASHBOARD } from '@/common/page/ways-back';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { AppointmentsGuard } from '@/features/classes/calendar/public/appointments-guard';
import { AppointmentFiltersPopover } from './appointment-filters-popover';
import { AppointmentsUpcomingList } from './appointments-upcoming-list';
import { AppointmentsWeekCalendar } from './appointments-week-calendar';
import { NO_FILTERS, usePageFilters } from './page-filters';
import { SpecialistsDirectory } from './specialists-directory';

/**
 * The keys must match those of `contents` in `Appointments`, and "calendario" is also the default
 * tab. `as const` keeps them as literal types, so a key without content fails to compile. Every
 * tab has an access right of its own besides that of the page.
 */
const APPOINTMENT_PAGE_TABS = [
  { key: 'calendario', label: 'Calendario', icon: CalendarDays, access: 'classes.appointments.calendar' },
  { key: 'lista', label: 'Lista de Citas', icon: List, access: 'classes.appointments.list' },
  { key: 'especialistas', label: 'Especialistas', icon: Stethoscope, access: 'classes.appointments.specialists' },
] as const;

/**
 * The right travels with the action, so the header can decide whether to show it. The empty list
 * offers the same link under the same right.
 */
const NEW_APPOINTMENT: HeaderAction = {
  label: 'Nueva Cita',
  icon: <CalendarPlus aria-hidden />,
  href: ROUTES.APPOINTMENTS.NEW,
  access: 'classes.appointments.new',
};

/**
 * The content is a component of its own so that its state, hooks and reads start only when the
 * guard renders it.
 */
export const AppointmentPage = () => (
  <AppointmentsGuard
    access="classes.appointments"
    subtitle="No tienes permisos para ver las citas"
    {...BACK_TO_DASHBOARD}
  >
    <Appointments />
  </AppointmentsGuard>
);

function Appointments() {
  // Lives above the tabs because the calendar, the list and the popover share it; filters set on
  // one tab therefore hold on the other. The directory of specialists takes none.
  const [applied, setApplied] = useState(NO_FILTERS);
  // The popover edits the plain state, while the calendar and the list get what this hook makes of
  // it.
  const filters = usePageFilters(applied);
  const { tabs } = useVisibleTabs(APPOINTMENT_PAGE_TABS);
  // Building all three costs little: an element runs nothing until it is rendered, and those of
  // tabs the user may not see are never picked below.
  const contents = {
    calendario: (
      <TabCard title="Calendario de Citas">
        <AppointmentsWeekCalendar filters={filters} />
      </TabCard>
    ),
    lista: (
      <TabCard title="Próximas Citas" note="Listado de citas programadas">
        <AppointmentsUpcomingList filters={filters} />
      </TabCard>
    ),
    especialistas: (
      <TabCard
        title="Especialistas"
        note="Gestiona los especialistas disponibles"
        action={
          <PermissionGuard access="classes.appointments.specialists.new">
            <Button variant="neutral" size="small" icon={<Plus aria-hidden />} linkTo={ROUTES.CLASSES.SPECIALISTS.NEW}>
              Nuevo Especialista
            </Button>
          </PermissionGuard>
        }
      >
        <SpecialistsDirectory />
      </TabCard>
    ),
  };
  // The header sits outside the tabs, so the filter button stays in reach on each of them, even on
  // the one for specialists, which the filters don't touch.
  return (
    <Page>
      <PageHeader
        title="Citas con Especialistas"
        subtitle="Gestiona citas con nutriologos, fisioterapeutas y especialistas"
        showDate
        rightContent={
          <>
            <AppointmentFiltersPopover applied={applied} onApply={setApplied} />
            <PageHeaderActions actions={[NEW_APPOINTMENT]} />
          </>
        }
      />
      <DynamicTabs
        tabs={tabs.map((tab) => ({ ...tab, content: contents[tab.key] }))}
        defaultValue="calendario"
        contentClassName="pt-3 pb-0"
      />
    </Page>
  );
}

interface TabCardProps {
  title: string;
  /**
   * Left out for the calendar, whose card then has no description line.
   */
  note?: string;
  action?: ReactNode;
  children: ReactNode;
}

/**
 * The common frame of the three tabs. `ml-auto` pushes an action to the far end of the header, and
 * without one no empty wrapper is left there.
 */
const TabCard = ({ title, note, action, children }: TabCardProps) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      {note && <CardDescription>{note}</CardDescription>}
      {action && <span className="ml-auto">{action}</span>}
    </CardHeader>
    <CardContent className="pt-3">{children}</CardContent>
  </Card>
);
