/** The counter's page of lockers: who has which, what is free, and what ends soon. */
import { CircleAlert, Lock, LockOpen, type LucideIcon, Users } from 'lucide-react';
import { useCallback } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_DASHBOARD } from '@/common/page/ways-back';
import { useGymContext } from '@/common/session/use-gym-context';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { LockerDetailDialog } from './locker-detail-dialog';
import type { DisplayedLocker, LockerFilter } from './locker-display';
import { LockerGrid } from './locker-grid';
import { LockerStatsCards } from './locker-stats-cards';
import { RefreshButton } from './refresh-button';
import { RentLockerDialog } from './rent-locker-dialog';
import { useDisplayedLockers } from './use-lockers';

interface LockerTab {
  key: string;
  label: string;
  icon: LucideIcon;
  /**
   * Undefined until the figures are read, and the tab then shows its bare label. A count of 0 is
   * shown as (0).
   */
  count: number | undefined;
  title: string;
  description: string;
  filter: LockerFilter;
}

/**
 * Checks the branch, then the permission, before anything is read: `Lockers` holds the other hooks
 * and runs only once the guard renders it, always with a branch.
 */
export function LockersPage() {
  const { branchId } = useGymContext();
  if (!branchId) return <p className="m-auto text-secondary">Selecciona una sucursal para continuar.</p>;
  return (
    <PermissionGuard
      access="sales.lockers"
      fallback={
        <PermissionDenied
          subtitle="No tienes permisos para ver los casilleros"
          description="Necesitas permisos de lectura en el módulo de Casilleros para acceder a esta sección."
          {...BACK_TO_DASHBOARD}
        />
      }
    >
      <Lockers branchId={branchId} />
    </PermissionGuard>
  );
}

/**
 * One read feeds the figures and the grid of every tab, so they can't disagree. Clicking a door
 * goes through `choose`, which opens one of two dialogs, each keeping its own subject.
 */
function Lockers({ branchId }: { branchId: string }) {
  const read = useDisplayedLockers(branchId);
  const renting = useDialogFor<DisplayedLocker>();
  const details = useDialogFor<DisplayedLocker>();
  // Taken out of the hooks' results so that `choose` depends on the two functions and not on which
  // dialog is open.
  const [rent, show] = [renting.show, details.show];
  // Only a door displayed as available opens the rental form. Reserved, rented, expired and
  // maintenance doors all open the details, where they can be managed.
  const choose = useCallback(
    (locker: DisplayedLocker) => (locker.displayStatus === 'available' ? rent : show)(locker),
    [rent, show],
  );

  const stats = read.data?.stats;
  const tabs: LockerTab[] = [
    {
      key: 'todos',
      label: 'Todos',
      icon: Lock,
      count: stats?.total,
      title: 'Todos los Casilleros',
      description: 'Vista general de todos los casilleros disponibles',
      filter: 'all',
    },
    {
      key: 'disponibles',
      label: 'Disponibles',
      icon: LockOpen,
      count: stats?.available,
      title: 'Casilleros Disponibles',
      description: 'Casilleros listos para ser rentados por los socios',
      filter: 'available',
    },
    {
      key: 'ocupados',
      label: 'Ocupados',
      icon: Users,
      count: stats && stats.occupied + stats.reserved,
      title: 'Casilleros Ocupados',
      description: 'Casilleros actualmente rentados por los socios',
      filter: 'occupied',
    },
    {
      key: 'vencidos',
      label: 'Por vencer',
      icon: CircleAlert,
      count: stats?.expiringSoon,
      title: 'Casilleros por Vencer o Vencidos',
      description: 'Casilleros que requieren atención inmediata',
      filter: 'expiring',
    },
  ];
  // A new key makes React start a dialog afresh, without entries from the door before. The detail
  // dialog gets the locker as it was when clicked and `current`, its row in the latest read:
  // undefined while there is no data, null once the door is no longer listed. That difference is
  // how it can tell that a locker changed or vanished while it was open.
  return (
    <Page>
      <PageHeader
        title="Gestión de Casilleros"
        subtitle="Administra las rentas de casilleros del gimnasio"
        rightContent={<RefreshButton refetch={read.refetch} />}
      />
      <LockerStatsCards read={read} />
      <DynamicTabs
        defaultValue="todos"
        contentClassName="py-3"
        tabs={tabs.map(({ key, label, icon, count, title, description, filter }) => ({
          key,
          label: count === undefined ? label : `${label} (${count})`,
          icon,
          content: (
            <Card>
              <CardHeader>
                <CardTitle>{title}</CardTitle>
                <CardDescription>{description}</CardDescription>
              </CardHeader>
              <CardContent>
                <LockerGrid filter={filter} read={read} onChoose={choose} />
              </CardContent>
            </Card>
          ),
        }))}
      />
      {renting.subject && <RentLockerDialog key={renting.key} locker={renting.subject} {...renting.dialog} />}
      {details.subject && (
        <LockerDetailDialog
          key={details.key}
          locker={details.subject}
          branchId={branchId}
          current={read.data && (read.data.lockers.find(({ id }) => id === details.subject!.id) ?? null)}
          {...details.dialog}
        />
      )}
    </Page>
  );
}
