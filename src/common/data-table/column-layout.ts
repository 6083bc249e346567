/** Which columns of a table are hidden on this computer. */
import { isPreviewActive } from '@/common/preview/preview-writes';

/** A layout that would hide every column, or that can't be read, hides none; columns that are gone don't count. */
export function readHiddenColumns(storageKey: string, hideable: readonly string[]): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '[]');
    const hidden = Array.isArray(stored) ? hideable.filter((id) => stored.includes(id)) : [];
    return hidden.length < hideable.length ? hidden : [];
  } catch {
    return [];
  }
}

export function storeHiddenColumns(storageKey: string, hidden: readonly string[]): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(storageKey, JSON.stringify(hidden));
  } catch {
    // The layout then lasts as long as the screen.
  }
}
