/** Shows an amount as the session may see it: in full, as asterisks, or not at all. */
import type { ReactNode } from 'react';
import type { FigureKey } from '../access/access-tree';
import { figureModeIn, type FigureMode } from '../access/effective-access';
import { evaluateAccess, figureModeFor, ownAccessState } from '../access/session-access';
import { EditHereToggle, useEditHereGrants } from '../preview/edit-here';
import { useAuthStore } from '../session/session';
import { MaskedFigure } from '../ui/display/masked-figure';

export const useFigure = (figure: FigureKey): FigureMode => useAuthStore((state) => figureModeFor(state, figure));

/** What the viewer may see of a figure, whatever role is previewed. */
const useOwnFigureMode = (figure: FigureKey): FigureMode =>
  useAuthStore((state) => figureModeFor(ownAccessState(state), figure));

interface SensitiveValueProps {
  figure: FigureKey;
  /** The amount as it shows in full. */
  children: ReactNode;
}

export function SensitiveValue({ figure, children }: SensitiveValueProps) {
  const mode = useFigure(figure);
  const ownMode = useOwnFigureMode(figure);
  const editedGrants = useEditHereGrants();
  if (editedGrants && ownMode !== 'hide') {
    // A figure that the role hides keeps its place, but never shows more than the viewer may see.
    const roleMode = figureModeIn(evaluateAccess(editedGrants).effective, figure);
    return (
      <span className="inline-flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className={roleMode === 'hide' ? 'line-through opacity-50' : undefined}>
          {roleMode === 'mask' || ownMode === 'mask' ? <MaskedFigure figure={figure} /> : children}
        </span>
        <EditHereToggle k={figure} />
      </span>
    );
  }
  if (mode === 'show') return children;
  return mode === 'mask' ? <MaskedFigure figure={figure} /> : null;
}
