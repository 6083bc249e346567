/**
 * Every `<name>.dispatcher.ts` is found here; its default export is its list of dispatchers. Local changes to a table
 * that has no dispatcher and is no inline child are not uploaded.
 */
/// <reference types="vite/types/importMeta.d.ts" />
import type { UploadDispatcher } from '../upload-dispatcher';

export const uploadDispatchers: readonly UploadDispatcher[] = Object.values(
  import.meta.glob<UploadDispatcher[]>('./*.dispatcher.ts', { eager: true, import: 'default' }),
).flat();

/** By exact name: letter case counts. */
export const dispatchersByTable: ReadonlyMap<string, UploadDispatcher> = new Map(
  uploadDispatchers.map((dispatcher) => [dispatcher.table, dispatcher]),
);
