/** The group classes: their calendar, the recurring classes behind it, and the instructors. */
import { CalendarDays, Plus, Repeat, UserRound } from 'lucide-react';
import type { ComponentType } from 'react';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import type { HeaderAction } from '@/common/page/page-header-parts';
import { BACK_TO_DASHBOARD } from '@/common/page/ways-back';
import { ROUTES } from '@/common/routing/routes';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { InstructorsTab } from '@/features/classes/instructors/public/instructors-tab';
import { ClassTemplatesTab } from '@/features/classes/templates/public/class-templates-tab';
import { ClassesCalendar } from './classes-calendar';

/**
 * Exported so that the same action can be offered elsewhere. It uses the same right as the hint in
 * the empty calendar, so whoever is told to plan a class can also find the button.
 */
export const NEW_CLASS_ACTION: HeaderAction = {
  label: 'Nueva Clase',
  icon: <Plus aria-hidden />,
  href: ROUTES.CLASSES.NEW,
  access: 'classes.group_classes.new_class',
};

/**
 * Tabs are drawn without props, so this wrapper is where the weekly view is fixed.
 */
const CalendarTab = () => (
  <Card>
    <CardHeader>
      <CardTitle>Calendario de Clases</CardTitle>
    </CardHeader>
    <CardContent>
      <ClassesCalendar view="week" />
    </CardContent>
  </Card>
);

/**
 * Each tab names its own right, so the selection can differ from user to user. The contents are
 * components, not elements, and are turned into elements when the page draws its tabs. The cast
 * lets the instructors' tab fit that use without props.
 */
const CLASSES_PAGE_TABS = [
  {
    key: 'calendar',
    label: 'Horario',
    access: 'classes.group_classes.calendar',
    icon: CalendarDays,
    Content: CalendarTab,
  },
  {
    key: 'templates',
    label: 'Clases',
    access: 'classes.group_classes.templates',
    icon: Repeat,
    Content: ClassTemplatesTab,
  },
  {
    key: 'instructors',
    label: 'Instructores',
    access: 'classes.group_classes.instructors',
    icon: UserRound,
    Content: InstructorsTab as ComponentType,
  },
] as const;

export const ClassesPage = () => (
  <ClassesGuard
    access="classes.group_classes"
    subtitle="No tienes permisos para ver las clases grupales"
    {...BACK_TO_DASHBOARD}
  >
    <GroupClasses />
  </ClassesGuard>
);

/**
 * Separate from the page so that its hook runs inside the guard and not before it.
 */
function GroupClasses() {
  // There may be no active tab, for instance when no tab is visible; the control then gets an
  // empty value and stays a controlled one.
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(CLASSES_PAGE_TABS);
  // Takes the component out of each tab and puts the drawn element in its place; the other fields
  // pass through unchanged.
  return (
    <Page>
      <PageHeader
        title="Clases Grupales"
        subtitle="Administra clases, horarios e instructores"
        actions={[NEW_CLASS_ACTION]}
      />
      <DynamicTabs
        value={activeTab ?? ''}
        onValueChange={setActiveTab}
        contentClassName="py-3"
        tabs={tabs.map(({ Content, ...tab }) => ({ ...tab, content: <Content /> }))}
      />
    </Page>
  );
}
