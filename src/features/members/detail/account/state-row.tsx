/** One state of the account: what it is about, what it means, and its name. */
import type { ReactNode } from 'react';
import { Status, type StatusTone } from '@/common/ui/display/status';

export interface StateInfo {
  badge: string;
  tone: StatusTone;
  description: string;
}

export const StateRow = ({
  name,
  badge,
  tone,
  description,
  action,
}: StateInfo & { name: string; action?: ReactNode }) => (
  <div className="flex items-center gap-3">
    <div className="min-w-0 flex-1">
      <h3 className="font-medium">{name}</h3>
      <p className="text-sm text-secondary">{description}</p>
    </div>
    {action}
    <Status tone={tone}>{badge}</Status>
  </div>
);
