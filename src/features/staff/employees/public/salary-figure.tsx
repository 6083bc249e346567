/** A salary as the viewer may see it. Everybody sees their own. */
import type { ReactNode } from 'react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import type { FigureKey } from '@/common/access/access-tree';
import { useAuthStore } from '@/common/session/session';

interface SalaryFigureProps {
  figure: FigureKey;
  employeeUserId: string | null | undefined;
  /** The salary as it shows in full. */
  children: ReactNode;
}

export function SalaryFigure({ figure, employeeUserId, children }: SalaryFigureProps) {
  const isOwn = useAuthStore(({ user }) => Boolean(employeeUserId) && user?.id === employeeUserId);
  return isOwn ? children : <SensitiveValue figure={figure}>{children}</SensitiveValue>;
}
