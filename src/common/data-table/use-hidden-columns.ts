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

/** A table narrower than this has no room for the columns that yield. */
const FULL_WIDTH = 980;

/**
 * Without a key nothing is kept. In a narrow table the columns that yield are hidden until the user asks for them, which
 * is not kept. `layout` tells two choices apart.
 */
export function useHiddenColumns<Row extends DataTableRow>(
  columns: readonly DataTableColumn<Row>[],
  tableWidth: number | undefined,
  storageKey?: string,
) {
  const hideable = useMemo(() => hideableColumnsOf(columns), [columns]);
  const hideableIds = hideable.map(({ id }) => id);
  const [chosen, setChosen] = useState<ReadonlySet<string>>(
    () => new Set(storageKey ? readHiddenColumns(storageKey, hideableIds) : []),
  );
  const kept = JSON.stringify(hideableIds.filter((id) => chosen.has(id)));
  const ids = hideableIds.join();
  useEffect(() => {
    if (storageKey) storeHiddenColumns(storageKey, JSON.parse(kept));
  }, [storageKey, kept, ids]);

  const [wanted, setWanted] = useState<ReadonlySet<string>>(new Set());
  const isNarrow = tableWidth !== undefined && tableWidth < FULL_WIDTH;
  const yielding = hideable.filter(({ id, yields }) => isNarrow && yields && !wanted.has(id)).map(({ id }) => id);
  const hidden: ReadonlySet<string> = new Set([...chosen, ...yielding]);
  const setHidden = (next: ReadonlySet<string>) => {
    setChosen(new Set([...next].filter((id) => chosen.has(id) || !yielding.includes(id))));
    setWanted(new Set([...wanted, ...yielding].filter((id) => !next.has(id))));
  };
  return { hideable, hidden, setHidden, layout: [...hidden].join() };
}
