/** How an appointment's status is shown. */
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import type { AppointmentStatus } from '@main/powersync/tables/enums';

export const APPOINTMENT_STATUS_LABELS: Readonly<Record<AppointmentStatus, string>> = {
  pending: 'Pendiente',
  confirmed: 'Confirmada',
  completed: 'Completada',
  cancelled: 'Cancelada',
  'no-show': 'No Presentado',
};

const COLORS: Readonly<Record<AppointmentStatus, BadgeColor>> = {
  pending: 'yellow',
  confirmed: 'green',
  completed: 'blue',
  cancelled: 'red',
  'no-show': 'default',
};

interface AppointmentStatusPillProps {
  /** A newer server may send others, which show as they are. */
  status: AppointmentStatus;
  /** The list's word for it differs. */
  noShowLabel?: string;
}

export const AppointmentStatusPill = ({ status, noShowLabel }: AppointmentStatusPillProps) => (
  <Badge color={COLORS[status]}>
    {(status === 'no-show' && noShowLabel) || (APPOINTMENT_STATUS_LABELS[status] ?? status)}
  </Badge>
);
