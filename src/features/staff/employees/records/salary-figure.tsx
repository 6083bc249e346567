/** A salary as the viewer may see it. Everybody sees their own. */
import type { ReactNode } from 'react';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureKey } from '@/common/access/access-tree';
import { useAuthStore } from '@/common/session/session';

type UserId = string | null | undefined;

const useIsOwn = (employeeUserId: UserId): boolean =>
  useAuthStore(({ user }) => Boolean(employeeUserId) && user?.id === employeeUserId);

/** Whether a form may hold it. */
export function useSeesSalary(figure: FigureKey, employeeUserId: UserId): boolean {
  const isOwn = useIsOwn(employeeUserId);
  return useFigure(figure) === 'show' || isOwn;
}

interface SalaryFigureProps {
  figure: FigureKey;
  employeeUserId: UserId;
  /** The salary as it shows in full. */
  children: ReactNode;
}

export function SalaryFigure({ figure, employeeUserId, children }: SalaryFigureProps) {
  const isOwn = useIsOwn(employeeUserId);
  return isOwn ? children : <SensitiveValue figure={figure}>{children}</SensitiveValue>;
}
