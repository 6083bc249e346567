/** How near a machine's next service is. */
import { Status, type StatusTone } from '@/common/ui/display/status';

const STATUSES = {
  overdue: { label: 'Vencido', tone: 'danger' },
  critical: { label: 'Crítico', tone: 'danger' },
  warning: { label: 'Próximo', tone: 'warning' },
  good: { label: 'Al día', tone: 'ok' },
  unscheduled: { label: 'Sin programa', tone: 'off' },
} satisfies Record<string, { label: string; tone: StatusTone }>;

interface MaintenanceStatusBadgeProps {
  /** Null for a machine without a schedule. */
  status: keyof typeof STATUSES | null;
  /** In place of the status's own. */
  label?: string;
  className?: string;
}

export function MaintenanceStatusBadge({ status, label, className }: MaintenanceStatusBadgeProps) {
  const look = STATUSES[status ?? 'unscheduled'];
  return (
    <Status tone={look.tone} className={className}>
      {label ?? look.label}
    </Status>
  );
}
