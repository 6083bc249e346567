/** One machine: its data, photo and maintenance state, and all that was done to it. */
import { History, Info, Wrench } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay } from '@/common/days/date-texts';
import { MaintenanceStatusBadge } from '@/common/orders/maintenance-status-badge';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import type { Equipment } from '@main/powersync/tables/row-types';
import { OrderDetailSheet } from '../orders/sheet/order-detail-sheet';
import { dueLabel, type EquipmentDueStatus, useMaintenanceUrgencies } from '../public/equipment-due';
import { useOpenOrderEquipmentIds } from '../public/orders';
import { RequestMaintenanceDialog } from '../public/request-maintenance-dialog';
import { useEquipmentById } from './equipment';
import { EquipmentHistoryList } from './equipment-history-list';
import { CATEGORIAS_DE_EQUIPO, ESTADOS_DE_EQUIPO } from './equipment-labels';
import { EquipmentPhotoCard } from './equipment-photo-card';

/**
 * One access key for money in both places: the history list gets the figure read with it, and the
 * order sheet gets the key itself. Changing it in one place only would let the two disagree.
 */
const COSTS = 'resources.maintenance.equipment_detail.history.costs';

/**
 * The keys must match those of `contents` in Machine; `as const` keeps them literal, so the
 * compiler catches a tab without content. Each tab has its own access, apart from that of the
 * page.
 */
const EQUIPMENT_DETAIL_TABS = [
  { key: 'informacion', label: 'Información', icon: Info, access: 'resources.maintenance.equipment_detail.info' },
  { key: 'historial', label: 'Historial', icon: History, access: 'resources.maintenance.equipment_detail.history' },
] as const;

/**
 * Shared by the page header and the notice of denied access, so that both lead back to the same
 * list.
 */
const BACK = { backTo: ROUTES.MAINTENANCE.LIST, backLabel: 'Mantenimiento' };

/**
 * The data is read in the inner component, not here, so the read belongs to what the guard lets
 * through. The key remounts the page for another id; without it, an open dialog or a chosen order
 * would carry over to the next machine.
 */
export const EquipmentDetailPage = ({ id }: { id: string }) => (
  <PermissionGuard
    access="resources.maintenance.equipment_detail"
    fallback={<PermissionDenied {...BACK} description="No tienes permisos para ver la ficha del equipo" />}
  >
    <EquipmentPage key={id} id={id} />
  </PermissionGuard>
);

/**
 * The header stands outside the DataView, so the title and the way back remain while the machine
 * is loading, can't be read or doesn't exist. The title is the name once known, "Cargando…" during
 * the read and "Equipo" otherwise. An empty location becomes undefined, so no blank subtitle is
 * passed.
 */
function EquipmentPage({ id }: { id: string }) {
  const read = useEquipmentById(id);
  return (
    <Page>
      <PageHeader
        {...BACK}
        title={read.data?.name ?? (read.isLoading ? 'Cargando…' : 'Equipo')}
        subtitle={read.data?.location || undefined}
      />
      <DataView read={read} what="los datos del equipo" empty={{ title: 'No encontramos este equipo.' }}>
        {(machine) => <Machine machine={machine} />}
      </DataView>
    </Page>
  );
}

/**
 * Joins the machine's row with two separate reads, the due states and the open orders. Either can
 * still be missing or have failed while the machine is shown, so what is taken from them has to
 * allow for undefined.
 */
function Machine({ machine }: { machine: Equipment }) {
  const { id, name, location, photoR2Key } = machine;
  // Governs only the photo card here; requesting maintenance has its own access.
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.maintenance.equipment_detail.edit' });
  const { tabs } = useVisibleTabs(EQUIPMENT_DETAIL_TABS);
  const urgencies = useMaintenanceUrgencies();
  const openOrders = useOpenOrderEquipmentIds();
  const costos = useFigure(COSTS);
  const zone = useGymTimeZone();
  // The dialog and the sheet are both part of the output from the start; this state and orderId
  // decide when they open.
  const [isRequesting, setRequesting] = useState(false);
  // Holds the chosen order and also stands for whether the sheet is open. The history list sets
  // it, and closing the sheet puts back null.
  const [orderId, setOrderId] = useState<string | null>(null);
  // The read covers many machines, so this one is picked by id. It is undefined before the data
  // arrives and when the machine isn't in it.
  const due = urgencies.data?.urgencies.find((one) => one.id === id);
  // False until the orders have been read. It drives the note in the card and also goes to the
  // request dialog with the machine.
  const hasOpenOrder = openOrders.data?.has(id) ?? false;
  // Both contents are created as elements, but only those of the visible tabs are handed on, so a
  // hidden tab's history is never mounted.
  const contents = {
    informacion: <Information machine={machine} due={due} />,
    historial: (
      <Card>
        <EquipmentHistoryList equipmentId={id} onOpenOrder={setOrderId} costos={costos} />
      </Card>
    ),
  };
  // The badge waits for the due states, as otherwise a machine would seem to have no schedule
  // while they load. Once they are there, a missing status goes in as null without a label; a
  // machine due tomorrow gets its status and "Vence mañana". If the read fails, its notice appears
  // in this card alone and the rest of the page stays usable.
  return (
    <div className="grid items-start gap-3 lg:grid-cols-[minmax(0,1fr)_19rem]">
      <DynamicTabs tabs={tabs.map((tab) => ({ ...tab, content: contents[tab.key] }))} contentClassName="pt-3 pb-0" />
      <div className="flex flex-col gap-3">
        <EquipmentPhotoCard equipmentId={id} photoR2Key={photoR2Key} canEdit={mayEdit} />
        <Card>
          <CardHeader className="items-center justify-between">
            <CardTitle>Mantenimiento</CardTitle>
            {urgencies.data && (
              <MaintenanceStatusBadge
                status={due?.status ?? null}
                label={due?.status ? dueLabel(due.daysUntilDue) : undefined}
              />
            )}
          </CardHeader>
          <CardContent className="gap-2 pt-2">
            {urgencies.error && (
              <FailedNotice what="los mantenimientos" message={urgencies.error.message} retry={urgencies.refetch} />
            )}
            {due?.nextDueAt && (
              <Facts>
                <Fact name="Fecha objetivo">{formatDay(due.nextDueAt, zone)}</Fact>
              </Facts>
            )}
            {hasOpenOrder && <p className="text-sm text-secondary">Ya hay una orden abierta para este equipo.</p>}
            <PermissionGuard access="resources.maintenance.equipment_detail.request">
              <Button icon={<Wrench aria-hidden />} onClick={() => setRequesting(true)}>
                Solicitar mantenimiento
              </Button>
            </PermissionGuard>
          </CardContent>
        </Card>
      </div>
      <RequestMaintenanceDialog
        open={isRequesting}
        onOpenChange={setRequesting}
        targets={[{ id, name, daysUntilDue: due?.daysUntilDue ?? null, location, hasOpenOrder }]}
      />
      <OrderDetailSheet orderId={orderId} onOpenChange={(open) => open || setOrderId(null)} cifraDeCostos={COSTS} />
    </div>
  );
}

/**
 * The keys are the possible values of lastServiceSource. The note for 'created' matters most: the
 * date above it is then the day the machine was registered, not a service.
 */
const SOURCE_NOTES = {
  order: 'Del historial de órdenes',
  baseline: 'Capturado a mano en la ficha',
  created: 'Nunca se le ha registrado uno: el ciclo corre desde el alta',
};

/**
 * Shows the record as it is stored, except for the last service, which comes from the due
 * calculation. Without `due`, or for a machine without a schedule, there is no such date and no
 * note on its source, even if the record holds an earlier service.
 */
function Information({ machine, due }: { machine: Equipment; due: EquipmentDueStatus | undefined }) {
  // Dates are written in the gym's zone, the one its calendar runs on, so a late evening service
  // keeps its day.
  const zone = useGymTimeZone();
  // Empty text gets a dash just as null does, hence `||` and not `??`. A category or status
  // without a label appears with its stored value instead of vanishing. An interval of 0 reads as
  // no schedule, which agrees with how computeDueStatus treats it. The notes keep their line
  // breaks, and long words wrap inside the card.
  return (
    <div className="grid gap-3 xl:grid-cols-2">
      <Card className="px-4 py-2">
        <Facts>
          <Fact name="Categoría">{CATEGORIAS_DE_EQUIPO[machine.category] ?? machine.category}</Fact>
          <Fact name="Marca">{machine.brand || '—'}</Fact>
          <Fact name="Modelo">{machine.model || '—'}</Fact>
          <Fact name="Número de serie">{machine.serialNumber || '—'}</Fact>
        </Facts>
      </Card>
      <Card className="px-4 py-2">
        <Facts>
          <Fact name="Ubicación">{machine.location || '—'}</Fact>
          <Fact name="Estado">{ESTADOS_DE_EQUIPO[machine.status] ?? machine.status}</Fact>
          <Fact name="Periodicidad">
            {machine.maintenanceIntervalDays ? `Cada ${machine.maintenanceIntervalDays} días` : 'Sin programa'}
          </Fact>
          <Fact name="Último mantenimiento">
            {formatDay(due?.lastServiceAt, zone)}
            {due?.lastServiceSource && (
              <span className="block text-xs text-secondary">{SOURCE_NOTES[due.lastServiceSource]}</span>
            )}
          </Fact>
        </Facts>
      </Card>
      {machine.notes && (
        <Card className="px-4 py-3 xl:col-span-2">
          <h3 className="text-sm font-medium">Notas</h3>
          <p className="wrap-anywhere whitespace-pre-wrap">{machine.notes}</p>
        </Card>
      )}
    </div>
  );
}
