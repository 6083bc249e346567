/** How near a machine's next service is. */
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';

const STATUSES = {
  overdue: { label: 'Vencido', color: 'red' },
  critical: { label: 'Crítico', color: 'red' },
  warning: { label: 'Próximo', color: 'orange' },
  good: { label: 'Al día', color: 'green' },
  unscheduled: { label: 'Sin programa', color: 'default' },
} satisfies Record<string, { label: string; color: BadgeColor }>;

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
    <Badge color={look.color} className={mergeClassNames('border-transparent', className)}>
      {label ?? look.label}
    </Badge>
  );
}
