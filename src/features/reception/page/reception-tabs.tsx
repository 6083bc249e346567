/** What is on today, in tabs whose counts come from the same reads as their lists. */
import { Bell, Cake, CalendarClock, CalendarX2, DoorOpen, Dumbbell, Receipt, Wallet } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { calendarDay } from '@/common/days/calendar-days';
import { ROUTES } from '@/common/routing/routes';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { AccessMonitorContent } from '@/features/access-control/public/access-monitor-content';
import { useOrdersToSettle } from '@/features/admin/maintenance/public/orders';
import { useTodayClassSessions } from '@/features/classes/sessions/public/class-sessions';
import { useOverdueExpensesCount, useScheduledExpensesWindow } from '@/features/finance/expenses/public/use-expenses';
import { WagesTab } from '@/features/staff/wages/public/wages-tab';
import { useReceptionExpenseWindow } from '../expenses/expense-window';
import { ReceptionExpensesTab } from '../expenses/reception-expenses-tab';
import { BirthdayGreetingNote, RenewalReminderNote } from '../members/automatic-notice-note';
import { BirthdaysList } from '../members/birthdays-list';
import { ExpirationsList } from '../members/expirations-list';
import { useExpiringMemberships, useTodayBirthdays } from '../members/use-reception-members';
import { TodayAppointmentsList, useTodayAppointments } from '../today/today-appointments-list';
import { TodayClassesCard } from '../today/today-classes-card';

/**
 * Already carries a query string, so whatever is added must start with &, as the notify link does
 * with accion=avisar.
 */
const EXPIRING = `${ROUTES.MEMBERS.LIST}?membershipStatus=EXPIRING_SOON`;

/** What reception still has to pay: due by today, and jobs to review. */
function useExpensesCount(): number {
  // The scheduled and overdue expenses are those of this branch; the orders to settle are asked
  // for without one.
  const { branchId } = useGymContext();
  const { hoy, desde, hasta } = useReceptionExpenseWindow();
  // A read without data counts as nothing here and in the two below, so the sum is complete only
  // once all three have arrived.
  const inWindow = useScheduledExpensesWindow(branchId, desde, hasta).data ?? [];
  // The window also reaches past today, and what is due later isn't counted yet. With one expense
  // due yesterday and one due tomorrow, only the first adds to the tab, though both are in the
  // window.
  const due = inWindow.filter(({ dueDate }) => {
    // An expense whose due date gives no day is left out, since it can't be said to be due.
    const day = calendarDay(dueDate);
    return day !== null && day <= hoy;
  });
  // Takes up where the window begins: these are the expenses due before desde. The two parts
  // therefore don't overlap, and no expense is counted twice.
  const overdue = useOverdueExpensesCount(branchId, desde).data ?? 0;
  const toSettle = useOrdersToSettle().data?.length ?? 0;
  // With one expense due in the window, two before it and one repair to settle, the tab shows 4.
  return due.length + overdue + toSettle;
}

/**
 * Runs the reads here, above the tabs, because the counts are needed for tabs that aren't open.
 * Hooks can't be called conditionally, so they run whatever the role may see, and the rights are
 * applied afterwards by useVisibleTabs.
 */
export function ReceptionTabs() {
  const expirations = useExpiringMemberships();
  const birthdays = useTodayBirthdays();
  const appointments = useTodayAppointments();
  const classes = useTodayClassSessions();
  const expensesCount = useExpensesCount();
  // Decides whether the classes card gets a path to the schedule; without the right it gets
  // undefined.
  const { hasAccess: mayOpenSchedule } = usePermissionGuard({ access: 'classes.group_classes' });
  // This right disables the button for notifying many and doesn't hide it, so a role that may
  // notify one by one reads how to do it. Hiding is left to reception.expirations.notify.
  const { hasAccess: mayNotifyMany } = usePermissionGuard({ access: 'members.notify_many' });

  // Each tab is shown by its own access key, and a role without the default tab starts on one that
  // it may see. The counts are data?.length, so a read that is loading or has failed gives
  // undefined and not 0, which would look like an empty day. Accesos and Sueldos have no count. In
  // Vencimientos the two footer buttons have separate rights, so the footer can end up empty, and
  // empty:hidden then removes it.
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(
    [
      {
        key: 'vencimientos',
        label: 'Vencimientos',
        icon: CalendarX2,
        access: 'reception.expirations',
        count: expirations.data?.length,
        content: (
          <Card>
            <CardHeader>
              <CardTitle>Vencimientos próximos</CardTitle>
              <CardDescription>Membresías que están por vencer</CardDescription>
              <RenewalReminderNote />
            </CardHeader>
            <CardContent className="py-2">
              <ExpirationsList read={expirations} />
            </CardContent>
            <CardFooter className="empty:hidden">
              <PermissionGuard access="members">
                <Button variant="neutral" outline className="flex-1" linkTo={EXPIRING}>
                  Ver todos los vencimientos
                </Button>
              </PermissionGuard>
              <PermissionGuard access="reception.expirations.notify">
                <Button
                  variant="neutral"
                  outline
                  className="flex-1"
                  icon={<Bell aria-hidden />}
                  linkTo={`${EXPIRING}&accion=avisar`}
                  disabledReason={!mayNotifyMany && 'Tu rol avisa a uno por uno, con la campana de cada socio.'}
                >
                  Avisar a los que vencen
                </Button>
              </PermissionGuard>
            </CardFooter>
          </Card>
        ),
      },
      {
        key: 'cumpleanos',
        label: 'Cumpleaños',
        icon: Cake,
        access: 'reception.birthdays',
        count: birthdays.data?.length,
        content: (
          <Card>
            <CardHeader>
              <CardTitle>Cumpleaños del Día</CardTitle>
              <CardDescription>Socios que cumplen años hoy</CardDescription>
              <BirthdayGreetingNote />
            </CardHeader>
            <CardContent className="py-2">
              <BirthdaysList read={birthdays} />
            </CardContent>
          </Card>
        ),
      },
      {
        key: 'citas',
        label: 'Citas Hoy',
        icon: CalendarClock,
        access: 'reception.appointments',
        count: appointments.data?.length,
        content: (
          <Card>
            <CardHeader>
              <CardTitle>Citas del Día</CardTitle>
              <CardDescription>Citas programadas para hoy</CardDescription>
            </CardHeader>
            <CardContent className="py-2">
              <TodayAppointmentsList read={appointments} />
            </CardContent>
            <PermissionGuard access="classes.appointments">
              <CardFooter>
                <Button variant="neutral" outline className="flex-1" linkTo={ROUTES.APPOINTMENTS.LIST}>
                  Ver todas las citas
                </Button>
              </CardFooter>
            </PermissionGuard>
          </Card>
        ),
      },
      {
        key: 'clases',
        label: 'Clases Hoy',
        icon: Dumbbell,
        access: 'reception.classes',
        count: classes.data?.length,
        content: <TodayClassesCard read={classes} schedulePath={mayOpenSchedule ? ROUTES.CLASSES.LIST : undefined} />,
      },
      {
        key: 'accesos',
        label: 'Accesos al gimnasio',
        icon: DoorOpen,
        access: 'reception.access',
        content: <AccessMonitorContent showServerStatus={false} />,
      },
      {
        key: 'gastos',
        label: 'Gastos',
        icon: Receipt,
        access: 'reception.expenses',
        count: expensesCount,
        content: <ReceptionExpensesTab />,
      },
      {
        key: 'sueldos',
        label: 'Sueldos',
        icon: Wallet,
        access: 'reception.payroll_payout',
        content: <WagesTab />,
      },
    ],
    { defaultTab: 'vencimientos' },
  );
  // With no tab permitted there is none to activate, and the whole block is left out.
  if (!activeTab) return null;
  // The active tab is controlled from here, so the choice that useVisibleTabs makes by rights is
  // also the one shown.
  return <DynamicTabs tabs={tabs} value={activeTab} onValueChange={setActiveTab} contentClassName="pt-3 pb-0" />;
}
