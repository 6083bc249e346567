/** Which columns of a table are hidden on this computer. */
import { useEffect, useMemo, useState } from 'react';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { type DataTableColumn, type DataTableRow, hideableColumnsOf } from './table-columns';

/** A layout that would hide every column, or that can't be read, hides none; columns that are gone don't count. */
function readHiddenColumns(storageKey: string, hideable: readonly string[]): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '[]');
    const hidden = Array.isArray(stored) ? hideable.filter((id) => stored.includes(id)) : [];
    return hidden.length < hideable.length ? hidden : [];
  } catch {
    return [];
  }
}

function storeHiddenColumns(storageKey: string, hidden: readonly string[]): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(storageKey, JSON.stringify(hidden));
  } catch {
    // The layout then lasts as long as the screen.
  }
}

/** Without a key nothing is kept. `layout` tells two choices apart. */
export function useHiddenColumns<Row extends DataTableRow>(
  columns: readonly DataTableColumn<Row>[],
  storageKey?: string,
) {
  const hideable = useMemo(() => hideableColumnsOf(columns), [columns]);
  const hideableIds = hideable.map(({ id }) => id);
  const [hidden, setHidden] = useState<ReadonlySet<string>>(
    () => new Set(storageKey ? readHiddenColumns(storageKey, hideableIds) : []),
  );
  const layout = JSON.stringify(hideableIds.filter((id) => hidden.has(id)));
  const ids = hideableIds.join();
  useEffect(() => {
    if (storageKey) storeHiddenColumns(storageKey, JSON.parse(layout));
  }, [storageKey, layout, ids]);
  return { hideable, hidden, setHidden, layout };
}
