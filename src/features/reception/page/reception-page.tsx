/** The front desk's page, which stays open all day. Every part has a right of its own, so that it serves every role. */
import { CalendarDays, ConciergeBell, DoorOpen, Receipt, ShoppingCart, UserPlus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { isDesktopApp } from '@/common/desktop-app';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Separator } from '@/common/ui/display/separator';
import { OrdersToReceiveCard } from '../alerts/orders-to-receive-card';
import { ReceptionAlertsCard } from '../alerts/reception-alerts-card';
import { QuickExpenseDialog } from '../expenses/quick-expense-dialog';
import { PendingTasksPanel } from '../tasks/pending-tasks-panel';
import { TerminalFullBanner } from '../visitors/terminal-full-banner';
import { VisitorAccessDialog } from '../visitors/visitor-access-dialog';
import { type QuickAction, QuickActionsCard } from './quick-actions-card';
import { ReceptionTabs } from './reception-tabs';

/**
 * Keeps the guard outside Reception, so that the state and the reads of the page belong to a
 * component that is mounted only behind it.
 */
export const ReceptionPage = () => (
  <PermissionGuard
    access="reception"
    fallback={
      <PermissionDenied
        icon={<ConciergeBell aria-hidden />}
        subtitle="No tienes permisos para acceder a Recepción"
        description="Necesitas permisos de lectura en el módulo de Recepción para acceder a esta página."
        backTo={ROUTES.HOME}
        backLabel="Volver a Inicio"
      />
    }
  >
    <Reception />
  </PermissionGuard>
);

/**
 * Holds the two flags that join the quick actions to their dialogs: an action sets its flag to
 * true, and the dialog reads it and sets it back through onOpenChange.
 */
function Reception() {
  const [isSpending, setSpending] = useState(false);
  const [isLettingIn, setLettingIn] = useState(false);
  // The function runs once, on mount, so the list keeps its identity across renders. That works
  // because the paths are constants and React keeps state setters stable; an action that depended
  // on a changing value would stay with the first one.
  const [actions] = useState((): QuickAction[] => [
    {
      title: 'Nuevo Socio',
      description: 'Registrar socio',
      icon: UserPlus,
      access: 'members.new',
      does: ROUTES.MEMBERS.NEW,
    },
    {
      title: 'Punto de Venta',
      description: 'Vender productos',
      icon: ShoppingCart,
      access: 'sales.pos',
      does: ROUTES.SALES.LIST,
    },
    {
      title: 'Horario Clases',
      description: 'Ver clases del día',
      icon: CalendarDays,
      access: 'classes.group_classes',
      does: ROUTES.CLASSES.LIST,
    },
    // Only the desktop program reaches the turnstile.
    ...(isDesktopApp()
      ? [
          {
            title: 'Dar Acceso',
            description: 'Proveedor o visita',
            icon: DoorOpen,
            access: 'reception.grant_visitor' as const,
            // The dialog that this opens is rendered under the same two conditions, the desktop
            // program and reception.grant_visitor. They have to change together, or the button
            // would open nothing.
            does: () => setLettingIn(true),
          },
        ]
      : []),
    {
      title: 'Registrar Gasto',
      description: 'Salida de dinero',
      icon: Receipt,
      access: 'reception.quick_expense',
      // Its dialog below is guarded by the same access key as this action.
      does: () => setSpending(true),
    },
  ]);
  // The dialogs stand beside the cards, not inside the action that opens them, and stay mounted
  // while closed. In the grid, QuickActionsCard may render nothing; the alerts card is then the
  // only child, and only:col-span-full gives it the whole row.
  return (
    <Page>
      <PageHeader title="Recepción" showGreeting />
      <TerminalFullBanner />
      <div className="grid items-start gap-3 md:grid-cols-2 xl:grid-cols-3">
        <QuickActionsCard actions={actions} />
        <ReceptionAlertsCard className="xl:col-span-2 only:col-span-full" />
      </div>
      <OrdersToReceiveCard />
      <ReceptionTabs />
      <Separator />
      <PendingTasksPanel />
      <PermissionGuard access="reception.quick_expense">
        <QuickExpenseDialog open={isSpending} onOpenChange={setSpending} />
      </PermissionGuard>
      {isDesktopApp() && (
        <PermissionGuard access="reception.grant_visitor">
          <VisitorAccessDialog open={isLettingIn} onOpenChange={setLettingIn} />
        </PermissionGuard>
      )}
    </Page>
  );
}
