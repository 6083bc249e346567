/** Whether a count has reached the server and what is still to be decided about it. */
import { Status } from '@/common/ui/display/status';
import type { InventoryCount } from '@main/powersync/tables/row-types';
import { COUNT_STATUS_LABELS } from '../records/count-texts';

interface CountStatusChipProps {
  status: InventoryCount['status'];
  isSynced?: boolean;
}

export function CountStatusChip({ status, isSynced = true }: CountStatusChipProps) {
  if (status === 'SUBMITTED' || !isSynced) {
    return (
      <span title="Guardado en este equipo, aún sin enviar">
        <Status tone="warning">{COUNT_STATUS_LABELS.SUBMITTED}</Status>
      </span>
    );
  }
  return status === 'PENDING_REVIEW' ? (
    <Status tone="warning">{COUNT_STATUS_LABELS.PENDING_REVIEW}</Status>
  ) : (
    <Status>{COUNT_STATUS_LABELS.APPLIED}</Status>
  );
}
