/** The state of the dialog that asks for maintenance, for screens that list machines. */
import { useState } from 'react';
import type { EquipmentDueStatus } from './equipment-due';
import type { MaintenanceRequestTarget } from './request-maintenance-dialog';

export function useRequestMaintenance() {
  const [targets, setTargets] = useState<MaintenanceRequestTarget[]>([]);
  const [open, setOpen] = useState(false);
  return {
    /** They stay while the dialog fades out. */
    targets,
    open,
    setOpen,
    openFor(items: readonly Pick<EquipmentDueStatus, 'id' | 'name' | 'daysUntilDue' | 'hasOpenOrder'>[]) {
      setTargets(items.map(({ id, name, daysUntilDue, hasOpenOrder }) => ({ id, name, daysUntilDue, hasOpenOrder })));
      setOpen(true);
    },
  };
}
