/** How an appointment's status is shown. */
import { Status, type StatusTone } from '@/common/ui/display/status';
import type { AppointmentStatus } from '@main/powersync/tables/enums';

export const APPOINTMENT_STATUS_LABELS: Readonly<Record<AppointmentStatus, string>> = {
  pending: 'Pendiente',
  confirmed: 'Confirmada',
  completed: 'Completada',
  cancelled: 'Cancelada',
  'no-show': 'No Presentado',
};

const TONES: Readonly<Record<AppointmentStatus, StatusTone>> = {
  pending: 'warning',
  confirmed: 'ok',
  completed: 'accent',
  cancelled: 'danger',
  'no-show': 'off',
};

interface AppointmentStatusPillProps {
  /** A newer server may send others, which show as they are. */
  status: AppointmentStatus;
  /** The list's word for it differs. */
  noShowLabel?: string;
}

export const AppointmentStatusPill = ({ status, noShowLabel }: AppointmentStatusPillProps) => (
  <Status tone={TONES[status]}>
    {(status === 'no-show' && noShowLabel) || (APPOINTMENT_STATUS_LABELS[status] ?? status)}
  </Status>
);
