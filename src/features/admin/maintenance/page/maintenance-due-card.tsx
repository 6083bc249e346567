/** The machines whose service is overdue or about to be. */
import { Wrench } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Read } from '@/common/async/read';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import type { MaintenanceUrgencies } from '../public/equipment-due';
import { MaintenanceDueList } from '../public/maintenance-due-list';
import { RequestMaintenanceDialog } from '../public/request-maintenance-dialog';
import { useRequestMaintenance } from '../public/use-request-maintenance';

/**
 * Used twice below: it guards the button for the whole list and goes to MaintenanceDueList as
 * solicitar, so both ways of asking depend on the same permission.
 */
const REQUEST = 'resources.maintenance.equipment.request';

/**
 * The card takes the read from its parent instead of starting one. DataView gets that whole read,
 * with isEmpty fixed to false, so its children are rendered for an empty list too and
 * MaintenanceDueList decides what to show then.
 */
export function MaintenanceDueCard({ read }: { read: Read<MaintenanceUrgencies> }) {
  const request = useRequestMaintenance();
  // While there is no data this is an empty array, which also hides the button in the header.
  // Statuses other than these two are dropped, so the tone below needs just two cases: danger for
  // overdue, warning for critical.
  const items = (read.data?.urgencies ?? []).filter(({ status }) => status === 'overdue' || status === 'critical');
  return (
    <Card>
      <CardHeader className="items-center justify-between">
        <CardTitle>Requieren mantenimiento</CardTitle>
        {items.length > 0 && (
          <PermissionGuard access={REQUEST}>
            <Button variant="neutral" size="small" icon={<Wrench aria-hidden />} onClick={() => request.openFor(items)}>
              Avisar de los {items.length}
            </Button>
          </PermissionGuard>
        )}
      </CardHeader>
      <CardContent>
        <DataView read={read} what="los equipos" isEmpty={() => false} empty={null}>
          {() => (
            <MaintenanceDueList
              items={items}
              solicitar={REQUEST}
              toneFor={(status) => (status === 'overdue' ? 'danger' : 'warning')}
              onRequest={request.openFor}
            />
          )}
        </DataView>
      </CardContent>
      <RequestMaintenanceDialog open={request.open} onOpenChange={request.setOpen} targets={request.targets} />
    </Card>
  );
}
