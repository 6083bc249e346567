/**
 * Loaded only for a new desk, since it starts Vite.
 * @param {typeof import('../import-source.mjs')} [loader] for callers that can't import later: a bench area's module
 * runner is closed once the area is loaded
 */
export async function loadDeskSetup(loader) {
  const { importSource } = loader ?? (await import('../import-source.mjs'));
  return /** @type {typeof import('./set-up-desk.mjs')} */ (await importSource('scripts/demo/set-up-desk.mjs'));
}
