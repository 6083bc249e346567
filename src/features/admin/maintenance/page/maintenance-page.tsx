/** The gym's equipment, the orders for its maintenance, and who carries them out. */
import { BookUser, ClipboardList, Dumbbell, HardHat, Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import type { Read } from '@/common/async/read';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { TabSection } from '@/common/page/tab-section';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { FigureTile, type FigureTileProps } from '@/common/ui/display/figure-tile';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DirectoryDialog } from '@/features/people/provider-access/public/directory-dialog';
import { AddEquipmentDialog } from '../equipment/equipment-dialogs';
import { EquipmentTable } from '../equipment/equipment-table';
import { MaintenanceOrdersTable } from '../orders/list/orders-table';
import { OrderDetailSheet } from '../orders/sheet/order-detail-sheet';
import { AddProviderDialog } from '../providers/provider-dialogs';
import { ProvidersTable } from '../providers/providers-table';
import { FUENTE_DE_TECNICOS } from '../providers/use-provider-portal';
import { type MaintenanceUrgencies, useMaintenanceUrgencies } from '../public/equipment-due';
import { useOpenOrdersCount } from '../public/orders';
import { MaintenanceDueCard } from './maintenance-due-card';
import { OrderAttentionList } from './order-attention-list';

/**
 * Spread into both the header and the refusal, so the way back is the same with or without
 * permission.
 */
const BACK = { backTo: ROUTES.ADMIN.RESOURCES, backLabel: 'Inventario y Recursos' };

/**
 * The hooks that read data sit in Maintenance, a component of its own, so they run when the guard
 * renders it and not while the refusal is shown.
 */
export const MaintenancePage = () => (
  <PermissionGuard
    access="resources.maintenance"
    fallback={<PermissionDenied {...BACK} description="No tienes permisos para ver el mantenimiento de los equipos" />}
  >
    <Maintenance />
  </PermissionGuard>
);

/**
 * Holds what is open on the page: the two dialogs for adding, the directory and the order sheet.
 * They are mounted beside the tabs rather than inside them, because the directory and the sheet
 * are opened from more than one place.
 */
function Maintenance() {
  // There is no record to be about when adding, so the subject is just true. The dialog is mounted
  // while there is a subject and takes its key from the hook, since AddProviderDialog sets up its
  // state, password included, on mount.
  const addingEquipment = useDialogFor<true>();
  const addingProvider = useDialogFor<true>();
  // Opened by the button in the providers tab and also by AddProviderDialog, when the server
  // answers that the person belongs to the directory.
  const [isDirectoryOpen, setDirectoryOpen] = useState(false);
  // Both the orders table and the attention list write this id, and one sheet shows it. Null means
  // closed: the sheet's onOpenChange acts on closing alone, because opening takes an id.
  const [orderId, setOrderId] = useState<string | null>(null);
  // Read once here and handed to the summary tiles and the due card, so both work from the same
  // result and retrying from either refreshes the two.
  const urgencies = useMaintenanceUrgencies();
  // Each tab carries its own access key, and the buttons inside are guarded by narrower ones, so
  // somebody may see a list without being able to add to it.
  const { tabs } = useVisibleTabs([
    {
      key: 'equipos',
      label: 'Equipos',
      icon: Dumbbell,
      access: 'resources.maintenance.equipment',
      content: (
        <TabSection
          title="Equipos"
          buttons={
            <PermissionGuard access="resources.maintenance.equipment.create">
              <Button icon={<Plus aria-hidden />} onClick={() => addingEquipment.show(true)}>
                Agregar equipo
              </Button>
            </PermissionGuard>
          }
        >
          <EquipmentTable />
        </TabSection>
      ),
    },
    {
      key: 'ordenes',
      label: 'Órdenes',
      icon: ClipboardList,
      access: 'resources.maintenance.orders',
      content: (
        <TabSection title="Órdenes de mantenimiento">
          <MaintenanceOrdersTable onOpenOrder={setOrderId} />
        </TabSection>
      ),
    },
    {
      key: 'proveedores',
      label: 'Proveedores',
      icon: HardHat,
      access: 'resources.maintenance.providers',
      content: (
        <TabSection
          title="Personal y proveedores"
          buttons={
            <PermissionGuard access="resources.maintenance.providers.create">
              <Button variant="neutral" icon={<BookUser aria-hidden />} onClick={() => setDirectoryOpen(true)}>
                Agregar del directorio
              </Button>
              <Button icon={<Plus aria-hidden />} onClick={() => addingProvider.show(true)}>
                Agregar proveedor
              </Button>
            </PermissionGuard>
          }
        >
          <ProvidersTable />
        </TabSection>
      ),
    },
  ]);
  // OrderAttentionList renders null when no order waits. The due card is then the only child of
  // the grid, and the only:col-span-2 class lets it fill both columns instead of leaving a gap.
  return (
    <Page>
      <PageHeader
        {...BACK}
        title="Mantenimiento de equipos"
        subtitle="Programa preventivo, órdenes de trabajo y proveedores"
      />
      <MaintenanceSummaryCards urgencies={urgencies} />
      <div className="grid items-start gap-3 xl:grid-cols-2 xl:*:only:col-span-2">
        <OrderAttentionList onOpenOrder={setOrderId} />
        <MaintenanceDueCard read={urgencies} />
      </div>
      <DynamicTabs tabs={tabs} defaultValue="equipos" contentClassName="py-3" />
      {addingEquipment.subject && <AddEquipmentDialog key={addingEquipment.key} {...addingEquipment.dialog} />}
      {addingProvider.subject && (
        <AddProviderDialog
          key={addingProvider.key}
          {...addingProvider.dialog}
          onOpenDirectory={() => setDirectoryOpen(true)}
        />
      )}
      <DirectoryDialog open={isDirectoryOpen} onOpenChange={setDirectoryOpen} fuente={FUENTE_DE_TECNICOS} />
      <OrderDetailSheet
        orderId={orderId}
        onOpenChange={(open) => open || setOrderId(null)}
        cifraDeCostos="resources.maintenance.orders.costs"
      />
    </Page>
  );
}

/**
 * Three tiles come from the urgencies and the fourth from a count of open orders. Each tile
 * carries the error and retry of its own source, so a failure in one source leaves the other's
 * figures standing.
 */
function MaintenanceSummaryCards({ urgencies }: { urgencies: Read<MaintenanceUrgencies> }) {
  const openOrders = useOpenOrdersCount();
  // Undefined until the urgencies have data. The values below then stay undefined too, which keeps
  // a figure that isn't known yet apart from a real zero.
  const summary = urgencies.data?.summary;
  const ofUrgencies = { error: urgencies.error, onRetry: () => void urgencies.refetch() };
  // "Próximos" adds two counts: 2 critical and 3 warning give 5. The check on summary before the
  // sum avoids adding undefined values, which would give NaN. In "Al día", machines without a
  // schedule are mentioned in the note and not added to the value; with zero of them the note
  // falls back to the general text.
  const cards: FigureTileProps[] = [
    {
      label: 'Vencidos',
      value: summary?.overdueCount,
      note: 'Ya pasó la fecha de servicio',
      tone: 'danger',
      ...ofUrgencies,
    },
    {
      label: 'Próximos',
      value: summary && summary.criticalCount + summary.warningCount,
      note: 'Toca pronto',
      tone: 'warning',
      ...ofUrgencies,
    },
    {
      label: 'Al día',
      value: summary?.goodCount,
      note: summary?.unscheduledCount ? `${summary.unscheduledCount} sin programa aparte` : 'Dentro de su ciclo',
      tone: 'success',
      ...ofUrgencies,
    },
    {
      label: 'Órdenes abiertas',
      value: openOrders.data,
      note: 'Solicitadas o en proceso',
      tone: 'accent',
      error: openOrders.error,
      // Refetches just the order count; the other three tiles share the retry of the urgencies.
      onRetry: () => void openOrders.refetch(),
    },
  ];
  // The label serves as key, so two tiles can't share one.
  return (
    <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-4">
      {cards.map((card) => (
        <FigureTile key={card.label} {...card} />
      ))}
    </div>
  );
}
