/** One state of the account: what it is about, what it means, and its badge. */
import type { ReactNode } from 'react';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';

export interface StateInfo {
  badge: string;
  color: BadgeColor;
  description: string;
}

export const StateRow = ({
  name,
  badge,
  color,
  description,
  action,
}: StateInfo & { name: string; action?: ReactNode }) => (
  <div className="flex items-center gap-3">
    <div className="min-w-0 flex-1">
      <h3 className="font-medium">{name}</h3>
      <p className="text-sm text-secondary">{description}</p>
    </div>
    {action}
    <Badge color={color}>{badge}</Badge>
  </div>
);
