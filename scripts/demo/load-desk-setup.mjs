/** Loaded only for a new desk, since it starts Vite. */
export async function loadDeskSetup() {
  const { importSource } = await import('../import-source.mjs');
  return /** @type {typeof import('./set-up-desk.mjs')} */ (await importSource('scripts/demo/set-up-desk.mjs'));
}
