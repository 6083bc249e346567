/** Products that run out or expire, and machines whose service is due. */
import { Dumbbell, Package, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import type { Read } from '@/common/async/read';
import { PermissionDenied } from '@/common/page/permission-denied';
import { countOf } from '@/common/text/counts';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import {
  type EquipmentDueStatus,
  type MaintenanceUrgencies,
  useMaintenanceUrgencies,
} from '@/features/admin/maintenance/public/equipment-due';
import { MaintenanceDueList } from '@/features/admin/maintenance/public/maintenance-due-list';
import { RequestMaintenanceDialog } from '@/features/admin/maintenance/public/request-maintenance-dialog';
import { useRequestMaintenance } from '@/features/admin/maintenance/public/use-request-maintenance';
import { ACCESOS_DE_ALERTAS_RECEPCION } from '@/features/stock/purchase-orders/public/alert-access';
import { ListaDeAlertas, useAlertasDeInventario } from '@/features/stock/purchase-orders/public/inventory-alerts-list';
import { useTodayBirthdays } from '../members/use-reception-members';
import { ReadFailure } from '../page/read-failure';

/**
 * Limits the rows, not the count in the tab: with six machines due, the label says 6 and the
 * closing line speaks of the 2 left out.
 */
const RECEPTION_EQUIPMENT_ALERT_LIMIT = 4;

/**
 * Each of these rights is used twice, to enable the read and to show the tab, so a tab that stays
 * hidden costs no read.
 */
const INVENTORY = 'reception.alerts_inventory';
const EQUIPMENT = 'reception.alerts_equipment';

/**
 * Zero gives the bare label, so a tab shows no '(0)' while its data is still on the way.
 */
const countedLabel = (label: string, count: number) => (count > 0 ? `${label} (${count})` : label);

/**
 * Applied before counting and limiting, so machines in other states neither raise the number nor
 * take up a row.
 */
const needsAttention = ({ status }: EquipmentDueStatus) =>
  status === 'overdue' || status === 'critical' || status === 'warning';

/**
 * Reads both kinds of alert, each under its own right, and turns them into tabs. The stock read
 * also waits for the birthday read, which is used here purely as a signal. Without a visible tab
 * the card explains which rights are needed.
 */
export function ReceptionAlertsCard({ className }: { className?: string }) {
  const { hasAccess: seesInventory } = usePermissionGuard({ access: INVENTORY });
  const { hasAccess: seesEquipment } = usePermissionGuard({ access: EQUIPMENT });
  // The stock's projection takes long: read first, it would hold up the lists of the day.
  const dayList = useTodayBirthdays();
  // Once true it stays true, so a later reload of the day's list does not switch the stock alerts
  // off again.
  const [isDayRead, setDayRead] = useState(false);
  // Set during render, which makes React render again at once; the check on isDayRead keeps that
  // from looping. A failed day list counts as read too, or the stock alerts would wait for ever.
  if (!isDayRead && (dayList.data || dayList.error)) setDayRead(true);
  const projected = useAlertasDeInventario({ enabled: seesInventory && isDayRead });
  // While the stock read is held back it has nothing to show, so the wait is reported as loading;
  // otherwise the list could look as if there were no alerts.
  const alerts = { ...projected, isLoading: projected.isLoading || !isDayRead };
  const urgencies = useMaintenanceUrgencies({ enabled: seesEquipment });
  // Without data this is an empty list, and the tab's label then has no number.
  const due = (urgencies.data?.urgencies ?? []).filter(needsAttention);
  const { tabs } = useVisibleTabs([
    {
      key: 'inventario',
      label: countedLabel('Inventario', alerts.data?.totalAlerts ?? 0),
      icon: Package,
      access: INVENTORY,
      content: <ListaDeAlertas data={alerts} nodos={ACCESOS_DE_ALERTAS_RECEPCION} />,
    },
    {
      key: 'equipos',
      label: countedLabel('Equipos', due.length),
      icon: Dumbbell,
      access: EQUIPMENT,
      content: <DueEquipment read={urgencies} due={due} />,
    },
  ]);
  return (
    <Card className={className}>
      <CardHeader className="items-center gap-x-2">
        <TriangleAlert aria-hidden className="size-4 text-warning" />
        <CardTitle>Alertas</CardTitle>
      </CardHeader>
      <CardContent className="pt-1">
        {tabs.length > 0 ? (
          <DynamicTabs tabs={tabs} defaultValue="inventario" contentClassName="max-h-80 overflow-y-auto pt-3 pb-0" />
        ) : (
          <PermissionDenied
            variant="section"
            title="Alertas no disponibles"
            description="Necesitas permisos de lectura en Inventario o en Mantenimiento para ver estas alertas."
          />
        )}
      </CardContent>
    </Card>
  );
}

/**
 * Takes the read for its loading and error states, and the filtered machines for the rows. The
 * request dialog is rendered outside that choice, so a read that fails while someone is filling it
 * in does not close it. A row's press passes through the shared request state, which supplies the
 * dialog's targets.
 */
function DueEquipment({ read, due }: { read: Read<MaintenanceUrgencies>; due: EquipmentDueStatus[] }) {
  const request = useRequestMaintenance();
  return (
    <>
      {read.error ? (
        <ReadFailure what="los equipos" read={read} />
      ) : (
        <MaintenanceDueList
          items={due}
          isLoading={read.isLoading}
          limit={RECEPTION_EQUIPMENT_ALERT_LIMIT}
          solicitar="reception.alerts_equipment.request"
          onRequest={request.openFor}
          emptyLabel="Ningún equipo pide atención ahora mismo."
          moreLabel={(hidden) => `y ${countOf(hidden, 'equipo', 'equipos')} más en Mantenimiento.`}
        />
      )}
      <RequestMaintenanceDialog open={request.open} onOpenChange={request.setOpen} targets={request.targets} />
    </>
  );
}
