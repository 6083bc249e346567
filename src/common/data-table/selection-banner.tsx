/** What a screen shows above its table while rows can be marked. */
import type { RowSelectionState } from '@tanstack/react-table';
import { type ReactNode, useState } from 'react';

export interface SelectionBannerInfo {
  selectedCount: number;
  pageRowCount: number;
  isAllPageRowsSelected: boolean;
  rowCount: number;
  /** Marks every row that matches, on whatever page it is. */
  seleccionarTodoElCriterio?: () => Promise<void>;
  resolviendoCriterio: boolean;
}

interface SelectionBannerProps extends Omit<SelectionBannerInfo, 'seleccionarTodoElCriterio' | 'resolviendoCriterio'> {
  render: (info: SelectionBannerInfo) => ReactNode;
  resolveIds: (() => Promise<readonly string[] | null>) | undefined;
  onResolved: (selection: RowSelectionState) => void;
}

export function SelectionBanner({ render, resolveIds, onResolved, ...info }: SelectionBannerProps) {
  const [resolviendoCriterio, setResolving] = useState(false);
  const selectAll = async () => {
    if (!resolveIds || resolviendoCriterio) return;
    setResolving(true);
    try {
      const ids = await resolveIds();
      // Only null leaves the marks alone; an empty list clears them. The ids ['a', 'b'] become {
      // a: true, b: true }, which the table takes as its whole selection, not as an addition.
      if (ids) onResolved(Object.fromEntries(ids.map((id) => [id, true as const])));
    } catch (error) {
      // A failed lookup ends here: the marks stay and the caller's promise still resolves.
      console.error('[Selección] No se pudo resolver el criterio:', error);
    } finally {
      // Runs after null or a failure too; otherwise the check at the top would refuse every later
      // attempt.
      setResolving(false);
    }
  };
  // Without resolveIds the key is absent, so the banner can tell whether to offer it.
  return render({ ...info, resolviendoCriterio, ...(resolveIds && { seleccionarTodoElCriterio: selectAll }) });
}
