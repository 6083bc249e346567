/** Shows an amount as the session may see it: in full, as asterisks, or not at all. */
import type { ReactNode } from 'react';
import type { FigureKey } from '../access/access-tree';
import type { FigureMode } from '../access/effective-access';
import { figureModeFor } from '../access/session-access';
import { useAuthStore } from '../session/session';
import { MaskedFigure } from '../ui/display/masked-figure';

export const useFigure = (figure: FigureKey): FigureMode => useAuthStore((state) => figureModeFor(state, figure));

interface SensitiveValueProps {
  figure: FigureKey;
  /** The amount as it shows in full. */
  children: ReactNode;
}

export function SensitiveValue({ figure, children }: SensitiveValueProps) {
  const mode = useFigure(figure);
  if (mode === 'show') return children;
  return mode === 'mask' ? <MaskedFigure figure={figure} /> : null;
}
