/** The categories whose suggested look the gym has declined, remembered on this computer. */
import { isPreviewActive } from '@/common/preview/preview-writes';

const keyOf = (gymId: string) => `inventory:category-style-dismissed:${gymId}`;

export function readDismissedStyles(gymId: string): ReadonlySet<string> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(keyOf(gymId)) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

/** A preview leaves no trace, and a full storage is no reason to bother the user. */
export function saveDismissedStyles(gymId: string, ids: ReadonlySet<string>): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(keyOf(gymId), JSON.stringify([...ids]));
  } catch (error) {
    console.warn('[Categories] The declined looks could not be remembered:', error);
  }
}
